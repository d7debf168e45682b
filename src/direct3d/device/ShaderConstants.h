#pragma once

#include <array>

#include "direct3d/resources/Formats.h"

// The registers of one kind of shader. They keep their values when the shader changes.
struct ShaderConstants {
    static constexpr UINT FloatCount = 1024;
    static constexpr UINT IntegerCount = 16;
    static constexpr UINT BooleanCount = 16;

    std::array<D3D_SHADER_VECTOR, FloatCount> floats{};
    std::array<D3D_SHADER_VECTOR_INT, IntegerCount> integers{};
    std::array<BOOL, BooleanCount> booleans{};
    UINT usableFloats = 0; // How many float registers programs may set.
};
