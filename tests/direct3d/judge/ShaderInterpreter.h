#pragma once

// Runs Direct3D 9 shader byte code on the processor, one vertex or pixel at a time, to judge what the
// graphics driver makes of its translation.
//
// It reads the published token format by itself and shares nothing with the translator. It knows the
// instructions that the translator accepts, but derivatives; anything else throws.

#include <array>
#include <cstdint>
#include <functional>
#include <span>
#include <vector>

namespace judge {

using Float4 = std::array<float, 4>;

// As tokens number them.
enum class File : uint32_t {
    Temporary = 0,
    Input = 1,
    Constant = 2,
    Address = 3,
    Texture = 3,      // In pixel shaders: the texture coordinates.
    RasterOutput = 4, // Position, fog, point size.
    ColorOutput = 5,
    CoordinateOutput = 6, // In version 3 every output of a vertex shader.
    IntegerConstant = 7,
    PixelColor = 8, // Versions 1 leave theirs in r0; a run copies it here.
    PixelDepth = 9,
    BooleanConstant = 14,
    Miscellaneous = 17, // Position and face of a pixel.
};

struct Constants {
    std::array<Float4, 256> floats{};
    std::array<std::array<int, 4>, 16> integers{};
    std::array<bool, 16> booleans{};
};

// Every register of one run but the constants: set what the shader reads, run it, look at what it wrote.
struct Registers {
    Float4& At(File file, unsigned number) { return m_files.at(static_cast<uint32_t>(file)).at(number); }

    bool discarded = false;
    // How near the run came to a point where its results jump and rounding alone decides.
    float margin = 1e9F;

private:
    std::array<std::array<Float4, 16>, 18> m_files{};
};

// The colour of a sampler's texture at coordinates that are already divided by w.
using Texture = std::function<Float4(unsigned sampler, const Float4& coordinates)>;

// A parameter's token with that of the register it is relative to, 0 without one.
struct Parameter {
    uint32_t token;
    uint32_t address;
};

struct Instruction {
    uint32_t opcode;
    uint32_t control;
    std::vector<Parameter> parameters;
};

class Shader {
public:
    explicit Shader(std::span<const uint32_t> code);

    void Run(Registers& registers, const Constants& constants, const Texture& texture = {}) const;

private:
    friend class ShaderRun;

    uint32_t m_version; // 0x104 for 1.4.
    bool m_isPixelShader;
    std::vector<Instruction> m_instructions;
    std::vector<std::pair<unsigned, Float4>> m_floats;
    std::vector<std::pair<unsigned, std::array<int, 4>>> m_integers;
};

} // namespace judge
