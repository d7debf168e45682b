/*
 * Implements the pieces of a state block, each of which reads what one setter sets from the device
 * and gives it back through that setter. StateValueRecord serves setters with a matching getter
 * and a single value, ConstantsRecord serves the shader constants, and the palette, the streams
 * and the transforms have classes of their own. The aliases at the end tie the templates to the
 * device's methods and to a kind number. The state block creates the records with their keys,
 * writes recorded values into their public members or through Store, and calls Capture and Apply.
 */
#pragma once

// The records that state blocks are made of: one class for each setter of the device.

#include <algorithm>
#include <array>
#include <cstring>
#include <list>
#include <tuple>
#include <type_traits>

#include "direct3d/Held.h"
#include "direct3d/device/Device.h"
#include "direct3d/device/RegisterRanges.h"
#include "direct3d/device/StateBlock.h"

// A reference of one's own on an object that somebody else holds too.
template <class Object>
Held<Object> Share(Object* object) {
    // The reference is added before the handle is built, so the handle has one to itself and the
    // caller keeps its own. Null gives an empty handle.
    if (object)
        object->AddRef();
    return Held<Object>(object);
}

// A state that the device has a getter and a setter for. The keys are the arguments that both start with.
template <int Kind, class Value, auto Setter, auto Getter, class... Keys>
class StateValueRecord final : public StateRecord {
public:
    // Part of the key under which the state block finds the record, so no two record classes may
    // share a number. 1 and 7 aren't taken by any class here.
    static constexpr int KindNumber = Kind;

    explicit StateValueRecord(Keys... keys)
        : m_keys(keys...) {}

    HRESULT Apply(IDirect3DDevice_Mac* device) override {
        // Unpacks the keys in front of the value: a sampler state record with the keys 2 and
        // D3DSAMP_ADDRESSU and the value 3 calls SetSamplerState(2, D3DSAMP_ADDRESSU, 3).
        return std::apply([&](Keys... keys) { return (device->*Setter)(keys..., Give(value)); }, m_keys);
    }
    void Capture(IDirect3DDevice_Mac* device) override {
        // The same call with the getter, which writes straight into value. Its result isn't looked
        // at.
        std::apply([&](Keys... keys) { (device->*Getter)(keys..., Take(value)); }, m_keys);
    }

    // Public because the state block writes recorded values here. Until then, or until a capture,
    // it is zero or an empty handle.
    Value value{};

private:
    // Scalars are passed to a setter by value, structures by pointer.
    template <class Object>
    static Object* Give(const Held<Object>& held) {
        // The setter gets the bare pointer, and the record keeps its reference, so a block can be
        // applied again and again.
        return held.get();
    }
    // A Held matches this template too, but the overload above is more specialized and wins.
    // Otherwise a handle, being a class, would be passed as a pointer to the handle.
    template <class Plain>
    static auto Give(const Plain& plain) {
        if constexpr (std::is_class_v<Plain>)
            return &plain;
        else
            return plain;
    }
    template <class Object>
    static Into<Object> Take(Held<Object>& held) {
        // The getter wants the address of an object pointer, which Into provides for the handle.
        // The temporary lives until the getter has returned.
        return Into(held);
    }
    template <class Plain>
    static Plain* Take(Plain& plain) {
        return &plain;
    }

    std::tuple<Keys...> m_keys;
};

// Constant registers, and which of them the block sets. Each has Width components.
template <int Kind, class Component, UINT Width, UINT Count, auto Constants, auto Registers, auto Setter>
class ConstantsRecord final : public StateRecord {
public:
    static constexpr int KindNumber = Kind;

    // Registers behind the last one are ignored.
    void Store(UINT start, const Component* data, UINT count) {
        // Has to come before the subtraction below: the numbers are unsigned, and Count - start
        // would wrap around for a start behind the end.
        if (start >= Count || count == 0)
            return;
        // With a Count of 16, a start of 14 and a count of 5 this leaves 2 registers.
        count = std::min(count, Count - start);
        MacAddDirtyRange(m_ranges, start, start + count);
        // Registers become components here: with a Width of 4, a start of 10 and a count of 2,
        // eight components go to m_values[40] and up, and the range is 10 to 12, its end not
        // included.
        std::copy_n(data, count * Width, &m_values[start * Width]);
    }

    HRESULT Apply(IDirect3DDevice_Mac* device) override {
        HRESULT result = S_OK;
        // One call for each range, so registers that the block doesn't set keep what the device
        // has.
        for (const RegisterRange& range : m_ranges)
            result = (device->*Setter)(range.first, &m_values[range.first * Width], range.last - range.first);
        return result;
    }
    void Capture(IDirect3DDevice_Mac* device) override {
        // Reads as (device->*Constants).*Registers: first the constants of the pixel or the vertex
        // shader, then the array of one register kind in them.
        const auto& registers = device->*Constants.*Registers;
        // Goes register by register, so the device's elements needn't be laid out like the flat
        // array here. The first Width components of each are taken.
        for (UINT i = 0; i < Count; ++i)
            std::memcpy(&m_values[i * Width], &registers[i], Width * sizeof(Component));
        // One range now stands for all registers, so the next Apply makes a single call.
        m_ranges = {{0, Count}};
    }

private:
    // Register r starts at r * Width. What lies outside m_ranges isn't applied.
    std::array<Component, Width * Count> m_values{};
    std::list<RegisterRange> m_ranges;
};

// Apart from StateValueRecord because the device may have no palette selected. NoPalette is a mark
// and not a palette number, so Apply must not pass it to the setter.
class SetCurrentTexturePaletteRecord final : public StateRecord {
public:
    static constexpr int KindNumber = 2;

    HRESULT Apply(IDirect3DDevice_Mac* device) override {
        return value == IDirect3DDevice_Mac::NoPalette ? S_OK : device->SetCurrentTexturePalette(value);
    }
    void Capture(IDirect3DDevice_Mac* device) override { value = device->m_currentPalette; }

    // Not 0, which would be a real palette number.
    UINT value = IDirect3DDevice_Mac::NoPalette;
};

// Apart from StateValueRecord because the setter and the getter handle three values at once.
class SetStreamSourceRecord final : public StateRecord {
public:
    static constexpr int KindNumber = 15;

    explicit SetStreamSourceRecord(UINT stream)
        : m_stream(stream) {}

    HRESULT Apply(IDirect3DDevice_Mac* device) override {
        return device->SetStreamSource(m_stream, buffer.get(), offset, stride);
    }
    void Capture(IDirect3DDevice_Mac* device) override {
        device->GetStreamSource(m_stream, Into(buffer), &offset, &stride);
    }

    Held<IDirect3DVertexBuffer9> buffer;
    UINT offset = 0;
    UINT stride = 0;

private:
    UINT m_stream;
};

// Matrices that the device doesn't keep stay as they were recorded.
class SetTransformRecord final : public StateRecord {
public:
    static constexpr int KindNumber = 19;

    explicit SetTransformRecord(D3DTRANSFORMSTATETYPE state)
        : m_state(state) {}

    HRESULT Apply(IDirect3DDevice_Mac* device) override { return device->SetTransform(m_state, &value); }
    void Capture(IDirect3DDevice_Mac* device) override {
        // Looks the matrix up directly, as a missing one gives null here. The value then stays
        // what it was: the recorded matrix, or the identity in a record that was never written.
        if (const D3DMATRIX* matrix = device->m_transforms.Find(m_state))
            value = *matrix;
    }

    // An identity and not zeros, since a zero matrix would collapse all geometry if it were
    // applied.
    D3DMATRIX value = Transforms::Identity;

private:
    D3DTRANSFORMSTATETYPE m_state;
};

using LightEnableRecord =
    StateValueRecord<0, BOOL, &IDirect3DDevice_Mac::LightEnable, &IDirect3DDevice_Mac::GetLightEnable, DWORD>;
using SetFVFRecord = StateValueRecord<3, DWORD, &IDirect3DDevice_Mac::SetFVF, &IDirect3DDevice_Mac::GetFVF>;
using SetIndicesRecord = StateValueRecord<4, Held<IDirect3DIndexBuffer9>, &IDirect3DDevice_Mac::SetIndices,
                                          &IDirect3DDevice_Mac::GetIndices>;
using SetLightRecord =
    StateValueRecord<5, D3DLIGHT9, &IDirect3DDevice_Mac::SetLight, &IDirect3DDevice_Mac::GetLight, DWORD>;
using SetMaterialRecord =
    StateValueRecord<6, D3DMATERIAL9, &IDirect3DDevice_Mac::SetMaterial, &IDirect3DDevice_Mac::GetMaterial>;
using SetPixelShaderRecord =
    StateValueRecord<8, Held<IDirect3DPixelShader9>, &IDirect3DDevice_Mac::SetPixelShader,
                     &IDirect3DDevice_Mac::GetPixelShader>;
using SetRenderStateRecord = StateValueRecord<12, DWORD, &IDirect3DDevice_Mac::SetRenderState,
                                              &IDirect3DDevice_Mac::GetRenderState, D3DRENDERSTATETYPE>;
using SetSamplerStateRecord =
    StateValueRecord<13, DWORD, &IDirect3DDevice_Mac::SetSamplerState, &IDirect3DDevice_Mac::GetSamplerState,
                     DWORD, D3DSAMPLERSTATETYPE>;
using SetScissorRectRecord =
    StateValueRecord<14, RECT, &IDirect3DDevice_Mac::SetScissorRect, &IDirect3DDevice_Mac::GetScissorRect>;
using SetStreamSourceFreqRecord = StateValueRecord<16, UINT, &IDirect3DDevice_Mac::SetStreamSourceFreq,
                                                   &IDirect3DDevice_Mac::GetStreamSourceFreq, UINT>;
using SetTextureRecord = StateValueRecord<17, Held<IDirect3DBaseTexture9>, &IDirect3DDevice_Mac::SetTexture,
                                          &IDirect3DDevice_Mac::GetTexture, DWORD>;
using SetTextureStageStateRecord =
    StateValueRecord<18, DWORD, &IDirect3DDevice_Mac::SetTextureStageState,
                     &IDirect3DDevice_Mac::GetTextureStageState, DWORD, D3DTEXTURESTAGESTATETYPE>;
using SetViewportRecord =
    StateValueRecord<20, D3DVIEWPORT9, &IDirect3DDevice_Mac::SetViewport, &IDirect3DDevice_Mac::GetViewport>;
using SetVertexDeclarationRecord =
    StateValueRecord<21, Held<IDirect3DVertexDeclaration9>, &IDirect3DDevice_Mac::SetVertexDeclaration,
                     &IDirect3DDevice_Mac::GetVertexDeclaration>;
using SetVertexShaderRecord =
    StateValueRecord<22, Held<IDirect3DVertexShader9>, &IDirect3DDevice_Mac::SetVertexShader,
                     &IDirect3DDevice_Mac::GetVertexShader>;

using SetPixelShaderConstantBRecord =
    ConstantsRecord<9, BOOL, 1, ShaderConstants::BooleanCount, &IDirect3DDevice_Mac::m_pixelConstants,
                    &ShaderConstants::booleans, &IDirect3DDevice_Mac::SetPixelShaderConstantB>;
using SetPixelShaderConstantFRecord =
    ConstantsRecord<10, float, 4, ShaderConstants::FloatCount, &IDirect3DDevice_Mac::m_pixelConstants,
                    &ShaderConstants::floats, &IDirect3DDevice_Mac::SetPixelShaderConstantF>;
using SetPixelShaderConstantIRecord =
    ConstantsRecord<11, int, 4, ShaderConstants::IntegerCount, &IDirect3DDevice_Mac::m_pixelConstants,
                    &ShaderConstants::integers, &IDirect3DDevice_Mac::SetPixelShaderConstantI>;
using SetVertexShaderConstantBRecord =
    ConstantsRecord<23, BOOL, 1, ShaderConstants::BooleanCount, &IDirect3DDevice_Mac::m_vertexConstants,
                    &ShaderConstants::booleans, &IDirect3DDevice_Mac::SetVertexShaderConstantB>;
using SetVertexShaderConstantFRecord =
    ConstantsRecord<24, float, 4, ShaderConstants::FloatCount, &IDirect3DDevice_Mac::m_vertexConstants,
                    &ShaderConstants::floats, &IDirect3DDevice_Mac::SetVertexShaderConstantF>;
using SetVertexShaderConstantIRecord =
    ConstantsRecord<25, int, 4, ShaderConstants::IntegerCount, &IDirect3DDevice_Mac::m_vertexConstants,
                    &ShaderConstants::integers, &IDirect3DDevice_Mac::SetVertexShaderConstantI>;
