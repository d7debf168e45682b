#pragma once

// The lights that shine on one object, each with the weight that its fade has reached.
//
// The light manager fills it, and it carries the fades from frame to frame. A light that dies reads null.

#include "core/base/SafePointer.h"

#include <array>

class PartLight;

class CZypObjectLightContainer {
public:
    static constexpr int m_capacity = 3;

    CZypObjectLightContainer();
    ~CZypObjectLightContainer();

    std::array<SafePointer<PartLight>, m_capacity> m_lights;
    std::array<float, m_capacity> m_weights{};
    int m_count = 0;

    SafePointer<PartLight> m_shadowLight;
    float m_shadowWeight = 0;
};
