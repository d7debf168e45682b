/*
 * Holds the GLSL source of the helpers and appends those that a shader asked for. A helper's
 * number is both its bit in m_wanted and its index in Texts, so the array and the enumeration must
 * change together, and 32 bits limit their number. The two cmp entries define the same functions,
 * as do the two cnd entries, so a shader may want only one of each pair.
 */
#include "direct3d/shaders/glsl/HelperTexts.h"

#include <string_view>

namespace GLSLTranslator {

namespace {

// By Helper.
constexpr std::string_view Texts[] = {
    "\n#define imod_sat(a) clamp(a, 0.0, 1.0)\n",
    "\n#define imod_x2(a) (2.0 * (a))\n",
    "\n#define imod_x4(a) (4.0 * (a))\n",
    "\n#define imod_x8(a) (8.0 * (a))\n",
    "\n#define imod_d8(a) (0.125 * (a))\n",
    "\n#define imod_d4(a) (0.25 * (a))\n",
    "\n#define imod_d2(a) (0.5 * (a))\n",
    "\n#define textureNone vec4(1.0)\n",

    // From Direct3D's depth to that of a depth texture. Projected coordinates are divided by w afterwards.
    R"(
vec4 depthAdjustWrite(in vec4 arg)
{
return vec4(arg.xy, (arg.z + arg.w) * 0.5, arg.w);
}

vec3 depthAdjustWrite(in vec3 arg)
{
return vec3(arg.x, arg.y, arg.z * 0.5 + 0.5);
}
)",
    R"(
vec4 depthAdjustRead(in vec4 arg)
{
return arg * 2.0 - 1.0;
}
)",
    R"(
vec4 litfunc(in vec4 src0)
{
return vec4(1.0, src0.x < 0.0 ? 0.0 : src0.x, src0.x > 0.0 ? exp2(clamp(src0.w, -128.0, 128.0) * log2(src0.y < 0.0 ? 0.0 : src0.y)) : 0.0, 1.0);
}
)",
    "\n#define expp_vs_1_1(a) vec4(exp2(floor(a)), fract(a), exp2(a), 1.0)\n",
    "\n#define sincos(a) vec2(cos(a), sin(a))\n",
    R"(
vec4 cmp(in vec4 src0, in vec4 src1, in vec4 src2)
{
vec4 result;
result.x = src0.x >= 0.0 ? src1.x : src2.x;
result.y = src0.y >= 0.0 ? src1.y : src2.y;
result.z = src0.z >= 0.0 ? src1.z : src2.z;
result.w = src0.w >= 0.0 ? src1.w : src2.w;
return result;
}

float cmp(in float src0, in float src1, in float src2)
{
return (src0 >= 0.0) ? src1 : src2;
}
)",
    R"(
vec4 cmp(in vec4 src0, in vec4 src1, in vec4 src2)
{
return mix(src2, src1, vec4(greaterThanEqual(src0, vec4(0.0))));
}

float cmp(in float src0, in float src1, in float src2)
{
return mix(src2, src1, float(src0 >= 0.0));
}
)",
    R"(
vec4 cnd(in vec4 src0, in vec4 src1, in vec4 src2)
{
vec4 result;
result.x = src0.x > 0.5 ? src1.x : src2.x;
result.y = src0.y > 0.5 ? src1.y : src2.y;
result.z = src0.z > 0.5 ? src1.z : src2.z;
result.w = src0.w > 0.5 ? src1.w : src2.w;
return result;
}

float cnd(in float src0, in float src1, in float src2)
{
return src0 > 0.5 ? src1 : src2;
}
)",
    R"(
vec4 cnd(in vec4 src0, in vec4 src1, in vec4 src2)
{
return src0.x > 0.5 ? src1 : src2;
}

float cnd(in float src0, in float src1, in float src2)
{
return src0 > 0.5 ? src1 : src2;
}
)",
    R"(
void texkill(in vec4 arg)
{
if (any(lessThan(vec3(arg), vec3(0.0)))) discard;
}
)",
    // Without the extension, a depth that the shader writes is dropped.
    R"(
#ifdef GL_EXT_frag_depth
#define plxgl_FragDepth gl_FragDepthEXT
#else
float plxgl_FragDepth;
#endif
)",
};

} // namespace

// Must be called outside any function, since the texts define functions and macros. It leaves
// m_wanted as it is, and helpers come out in the order of their numbers, whatever order they were
// added in.
void HelperTexts::AppendTo(std::string& out) const {
    for (size_t i = 0; i < std::size(Texts); ++i) {
        // The shift binds before the &. With m_wanted at 0x201, bits 0 and 9 are set, which
        // appends imod_sat and depthAdjustRead.
        if (m_wanted >> i & 1) {
            // Each text begins with a newline of its own, which puts a # directive at the start of
            // a line; this one adds a blank line.
            out += '\n';
            out += Texts[i];
        }
    }
}

} // namespace GLSLTranslator
