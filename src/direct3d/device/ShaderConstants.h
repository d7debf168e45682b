#pragma once

#include <array>
#include <cstring>

#include "direct3d/device/RegisterRanges.h"
#include "direct3d/resources/Formats.h"

// Registers of one type. Each remembers when it changed last, so that a program is given only what is new to
// it. Times are counted by the device; at time 0 all registers are zero.
template <class Register, UINT Count>
class ConstantRegisters {
public:
    const Register& operator[](UINT index) const { return m_registers[index]; }

    // Registers behind the last one are ignored.
    void Set(UINT start, const void* data, UINT count, uint64_t now) {
        const auto* source = static_cast<const Register*>(data);
        for (UINT i = start; i < Count && i - start < count; ++i, ++source) {
            if (std::memcmp(&m_registers[i], source, sizeof(Register)) == 0)
                continue;
            std::memcpy(&m_registers[i], source, sizeof(Register));
            m_changes[i] = m_lastChange = now;
        }
    }

    // The part of the range that holds everything that changed after the time.
    RegisterRange FindChanges(RegisterRange range, uint64_t time) const {
        if (m_lastChange <= time)
            return {range.first, range.first};
        while (range.first < range.last && m_changes[range.first] <= time)
            ++range.first;
        while (range.first < range.last && m_changes[range.last - 1] <= time)
            --range.last;
        return range;
    }

private:
    std::array<Register, Count> m_registers{};
    std::array<uint64_t, Count> m_changes{};
    uint64_t m_lastChange = 0;
};

// The registers of one kind of shader. They keep their values when the shader changes.
struct ShaderConstants {
    static constexpr UINT FloatCount = 1024;
    static constexpr UINT IntegerCount = 16;
    static constexpr UINT BooleanCount = 16;

    ConstantRegisters<D3D_SHADER_VECTOR, FloatCount> floats;
    ConstantRegisters<D3D_SHADER_VECTOR_INT, IntegerCount> integers;
    ConstantRegisters<BOOL, BooleanCount> booleans;
    UINT usableFloats = 0; // How many float registers programs may set.
};
