#pragma once

// What changes the generated GLSL for the whole process. The device sets it when it is created.

struct PLXDisplay_t;

namespace GLSLTranslator {

// Each returns the value before.
bool SetPreventDivideByZero(bool on);
bool SetPreventDivideByZeroInverseSqrt(bool on);
bool SetZeroLengthVectorWorkaround(bool on);
bool SetWorkAroundFacingBug(bool on);
bool SetAvoidFacing(bool on);
bool SetAvoidFogFragCoord(bool on);
bool SetUseAlternateCMPImpl(bool on);
bool SetBindableUniforms(bool on);

// Sets the display whose capabilities the translation targets. The caller keeps the record, and must pass
// null before it is destroyed; the first display is then used.
void SetCurrentDisplayInfo(const PLXDisplay_t* display);

// Looks at each generated text; what it returns takes that text's place unless it is null. Null for no
// callback.
using SubstituteCallback = const char* (*)(const char* effectName, const char* shaderName, bool pixelShader,
                                           const char* glsl);
void SetSubstituteGLSLTranslationCallback(SubstituteCallback callback);

} // namespace GLSLTranslator
