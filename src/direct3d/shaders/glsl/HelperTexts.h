#pragma once

// Macros and functions that generated shaders call where GLSL has no equivalent of an instruction.

#include <cstdint>
#include <string>

namespace GLSLTranslator {

// In the order in which a text defines them.
enum class Helper : uint8_t {
    imod_sat,
    imod_x2,
    imod_x4,
    imod_x8,
    imod_d8,
    imod_d4,
    imod_d2,
    textureNone,
    depthAdjustWrite,
    depthAdjustRead,
    litfunc,
    expp_vs_1_1,
    sincos,
    cmpPerComponent,
    cmpMix,
    cndPerComponent,
    cndFirstComponent,
    texkill,
    fragDepth,
};

class HelperTexts {
public:
    void Add(Helper helper) { m_wanted |= 1u << static_cast<unsigned>(helper); }
    void AppendTo(std::string& out) const;

private:
    uint32_t m_wanted = 0;
};

} // namespace GLSLTranslator
