#pragma once

// Translated texts for tests, from assembly.

#include <optional>
#include <string>

#include "direct3d/shaders/DefaultConstants.h"
#include "direct3d/shaders/ShaderNeeds.h"
#include "direct3d/shaders/ShaderTranslation.h"
#include "direct3d/shaders/TranslatorSwitches.h"
#include "platform/opengl/DisplayDevices.h"
#include "tests/direct3d/ShaderSamples.h"

// Makes translations independent of the machine's displays.
class PlainDisplay {
public:
    PlainDisplay() { GLSLTranslator::SetCurrentDisplayInfo(&m_display); }
    ~PlainDisplay() { GLSLTranslator::SetCurrentDisplayInfo(nullptr); }
    PlainDisplay(const PlainDisplay&) = delete;
    PlainDisplay& operator=(const PlainDisplay&) = delete;

    GLCaps& Caps() { return m_display.glCaps; }

private:
    PLXDisplay_t m_display = {};
};

// As the device translates it: with the table of constants that shaders without one get.
inline std::optional<std::string> TranslateShader(const std::string& assembly,
                                                  const PLXShaderMapKey& key = {.textureTypes = AllSamplers},
                                                  ShaderNeeds* needs = nullptr, const char* name = nullptr) {
    std::vector<DWORD> code = AssembleShader(assembly);
    HLSLUtils::PLX_InsertDefaultCTAB(code);
    return D3DShader_Translate(code.data(), key, false, nullptr, needs, nullptr, name);
}
