#pragma once

// The sampler record of a texture id: the address and filter modes that the back end applies whenever the id
// is bound. A slot with a record is taken, even while it has no device texture.

#include "engine/backend/ZyphraEnums.h"

#include <cstdint>

struct TextureInfo {
    enum class MipFilter : int32_t { Point = 4, Linear = 5, None = 8 };

    static constexpr int32_t ProcessedKind = 4;

    int32_t m_kind = 0;
    bool m_processed = false;
    // A cube map is clamped, whatever its address modes say.
    bool m_cube = false;
    bool m_volume = false;
    Zyphra::ZyphraTexParamModes m_addressU = Zyphra::TexRepeat;
    Zyphra::ZyphraTexParamModes m_addressV = Zyphra::TexRepeat;
    Zyphra::ZyphraTexParamModes m_addressW = Zyphra::TexRepeat;
    MipFilter m_mipFilter = MipFilter::Linear;
    Zyphra::ZyphraTexParamModes m_magnification = Zyphra::TexLinear;
    Zyphra::ZyphraTexParamModes m_minification = Zyphra::TexLinear;
};
