/*
 * Sends vertex shaders and their constants to the back end, and can skip a bind when the wanted
 * program is already in place. A created program holds a numbered slot until it is destroyed;
 * Enable binds that slot and loads the lights. The static cm_pLastProg remembers the last program
 * enabled, so the code here that binds anything else clears it.
 */
#include "engine/shading/VertexPrograms.h"

#include "engine/backend/D3DRender.h"
#include "engine/scene/LightManager.h"
#include "engine/scene/Scene.h"
#include "engine/shading/VertexDeclarations.h"

#include <cstring>

namespace {

constexpr size_t LongestName = 63;

// Makes a slot of the back end and binds it. Slot 0 stands for no program.
uint32_t TakeSlot() {
    List<ZyphraShaderObject*>& slots = D3DRender::cm_listShaderObjects;
    // Takes the first free slot from 1 on. With slots 1 and 2 in use and a count of 3, it is 3,
    // and the loop below grows the list to 4.
    int slot = 1;
    while (slot < slots.count && slots[slot])
        ++slot;
    while (slots.count <= slot)
        slots.Add(nullptr);
    slots[slot] = new ZyphraShaderObject;
    D3DRender::BindVertexProgram(slot);
    VertexProgram::SetCacheDirty();
    return slot;
}

} // namespace

void SetVertexConstant(unsigned reg, float x, float y, float z, float w) {
    const float values[] = {x, y, z, w};
    SetVertexConstants(reg, values, 1);
}

void SetVertexConstant(unsigned reg, const Vector& xyz, float w) {
    SetVertexConstant(reg, xyz.x, xyz.y, xyz.z, w);
}

void SetVertexConstants(unsigned firstRegister, const float* values, unsigned registerCount) {
    if (D3DRender::cm_lpd3dDevice)
        D3DRender::cm_lpd3dDevice->SetVertexShaderConstantF(firstRegister, values, registerCount);
}

VertexProgram::VertexProgram(const char* text, D3DVERTEXELEMENT9* declaration, const char* name, bool usesLights,
                             bool lightFlag, bool substitute)
    : m_text(text)
    , m_declaration(declaration)
    , m_usesLights(usesLights)
    , m_lightFlag(lightFlag)
    , m_substitute(substitute)
    , m_name(name, strnlen(name, LongestName)) {
    // Has to happen before a shader is created, since both loaders pass this declaration on to the
    // back end.
    AdjustDeclaration(declaration);
}

VertexProgram::~VertexProgram() {
    DestroyDeviceShader();
}

void VertexProgram::CreateDeviceShaderFromAscii() {
    if (m_created || !m_text || !*m_text)
        return;
    m_handle = TakeSlot();
    D3DRender::LoadProgramNV(m_handle, static_cast<int>(strlen(m_text)), reinterpret_cast<const unsigned char*>(m_text),
                             m_declaration);
    m_created = true;
}

int VertexProgram::CreateDeviceShaderFromAssembled(void* bytes, int length) {
    if (m_created)
        return 1;
    const uint32_t slot = TakeSlot();
    const int result = D3DRender::LoadByteCodeProgramNV(slot, bytes, length, m_declaration);
    // A failed load gives its slot back and leaves the handle at 0.
    m_created = result != 0;
    if (m_created)
        m_handle = slot;
    else
        D3DRender::DeleteProgramsNV(1, &slot);
    return result;
}

void VertexProgram::DestroyDeviceShader() {
    if (m_created && D3DRender::IsProgramNV(m_handle))
        D3DRender::DeleteProgramsNV(1, &m_handle);
    // A later program could lie at the same address and be taken for the one still bound.
    if (cm_pLastProg == this)
        SetCacheDirty();
    m_handle = 0;
    m_created = false;
}

void VertexProgram::Enable() {
    LightManager* lights = currentscene ? currentscene->m_pLightManager.get() : nullptr;
    // Stands before the early return because the scale can change while the program stays the
    // same.
    if (m_usesLights)
        SetVertexConstant(VertexRegister::LightScale, 0, 0, 0, lights ? lights->m_lightScale : 1);
    // A repeated program is still set up again when the lights report a change. They are asked
    // last, so a switch of program doesn't put the question to them.
    if (cm_bAllowVertexProgramCaching && cm_pLastProg == this && !(lights && lights->GetAndSetIsChanged()))
        return;

    cm_pLastProg = this;
    if (m_usesLights && lights)
        lights->SetupVertexProgramLightShaderConstants(m_lightCount, m_lightFlag, false);
    D3DRender::BindVertexProgram(static_cast<int>(m_handle));
}

// Forgets the last program as well, so the next Enable binds in full whichever way the switch
// goes.
void VertexProgram::EnableCache(bool allow) {
    cm_bAllowVertexProgramCaching = allow;
    SetCacheDirty();
}

void VertexProgram::SetCacheDirty() {
    cm_pLastProg = nullptr;
}

void VertexProgram::EnableNullShader() {
    SetCacheDirty();
    D3DRender::BindVertexProgram(0);
}

void TrackMatrices() {
    VertexProgram::EnableNullShader();
}
