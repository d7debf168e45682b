#pragma once

// The same points, drawn with ARB programs.

#include "direct3d/judge/PointBench.h"

namespace judge {

class ARBPointBench : public PointBench {
public:
    ARBPointBench();

private:
    std::optional<std::string> Translate(std::vector<DWORD> code, const PLXShaderMapKey& key) const override;
    std::vector<Float4> Draw(const std::string& vertexText, const std::string& pixelText) const override;
};

} // namespace judge
