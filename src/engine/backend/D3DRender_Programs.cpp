// The slots that hold the device objects of the vertex programs.

#include "engine/backend/D3DRender.h"

#include "direct3d/Held.h"
#include "direct3d/d3dx9.h"

#include <span>

namespace {

// Fills, binds and empties the slots in cm_listShaderObjects, whose objects own a vertex
// declaration and a vertex shader. LoadProgramNV assembles text and passes the result to
// LoadByteCodeProgramNV, which needs an object to be in the slot already. BindVertexProgram puts a
// slot's contents on the device and records in cm_bProgramLoaded whether there was an object.
constexpr bool debugvertexshaders = false;

ZyphraShaderObject* ObjectIn(uint32_t slot) {
    const auto& slots = D3DRender::cm_listShaderObjects;
    // A negative slot becomes a huge unsigned number, -1 turning into 4294967295, so this one
    // comparison rejects it too.
    return slot < static_cast<uint32_t>(slots.count) ? slots[static_cast<int>(slot)] : nullptr;
}

} // namespace

ZyphraShaderObject::~ZyphraShaderObject() {
    ReleaseAndClear(declaration);
    ReleaseAndClear(shader);
}

int D3DRender::LoadByteCodeProgramNV(uint32_t slot, const void* byteCode, int,
                                     const D3DVERTEXELEMENT9* elements) {
    ZyphraShaderObject* object = ObjectIn(slot);
    if (!object)
        return 0;
    // Loading into a used slot replaces its contents, so the former objects are released before
    // their pointers are overwritten.
    ReleaseAndClear(object->declaration);
    ReleaseAndClear(object->shader);
    // If the declaration fails, the shader is not attempted and stays null.
    return SUCCEEDED(cm_lpd3dDevice->CreateVertexDeclaration(elements, &object->declaration)) &&
           SUCCEEDED(
               cm_lpd3dDevice->CreateVertexShader(static_cast<const DWORD*>(byteCode), &object->shader));
}

int D3DRender::LoadProgramNV(uint32_t slot, int length, const unsigned char* text,
                             const D3DVERTEXELEMENT9* elements) {
    constexpr DWORD Flags = D3DXSHADER_SKIPVALIDATION | (debugvertexshaders ? D3DXSHADER_DEBUG : 0);
    Held<ID3DXBuffer> code, errors;
    D3DXAssembleShader(reinterpret_cast<LPCSTR>(text), length, nullptr, nullptr, Flags, Into(code),
                       Into(errors));
    // When the text does not assemble there is no code buffer, and the result is 0.
    return code && LoadByteCodeProgramNV(slot, code->GetBufferPointer(), 0, elements);
}

// Tells whether the slot has an object, even if nothing has been loaded into it yet.
bool D3DRender::IsProgramNV(uint32_t slot) {
    return ObjectIn(slot) != nullptr;
}

void D3DRender::DeleteProgramsNV(uint32_t count, const uint32_t* slots) {
    for (const uint32_t slot : std::span(slots, count)) {
        // Empty and unknown slots are passed over. The deleted entry becomes null and stays in the
        // list, so other slots keep their numbers and a repeated deletion does no harm.
        if (IsProgramNV(slot))
            delete std::exchange(cm_listShaderObjects[static_cast<int>(slot)], nullptr);
    }
}

void D3DRender::BindVertexProgram(int slot) {
    const ZyphraShaderObject* object = ObjectIn(slot);
    cm_bProgramLoaded = object != nullptr;
    if (!object)
        return;
    if (object->declaration)
        cm_lpd3dDevice->SetVertexDeclaration(object->declaration);
    cm_lpd3dDevice->SetVertexShader(object->shader);
}
