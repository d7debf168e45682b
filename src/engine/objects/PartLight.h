#pragma once

// A light. Its values start as its node's, and animation may change them. The scene's light manager decides
// whom it lights, and watches it through weak pointers.

#include "engine/objects/Part.h"

class MdlNodeLight;

class PartLight : public Part {
public:
    using Part::Part;

    PartLight* AsPartLight() override { return this; }
    MdlNodeLight* LightNode() const;

    void OnGobCreated() override;
    void ResetDefaultValues() override;
    void printMemory() override;
    void Mat() override;

    Vector m_color{};
    float m_radius = 0;
    int32_t m_shadow = 0;
    float m_shadowRadius = -1;
    Vector m_shadowColor{};
    float m_shadowAlpha = 1;
    float m_verticalDisplacement = 0;
    int32_t m_ambientOnly = 0;
    int32_t m_affectType = 0;
    int32_t m_lightPriority = 0; // the object's priority, which overrides the node's

    // The light manager and the lens flares keep these.
    float m_ambientFade = 1;
    float m_sortKey = 0;
    float m_flareWeight = 0;

    float m_multiplier = 1;
    int32_t m_sceneAmbientOnly = 0;
    Vector m_worldPosition{};
    Vector m_rimLightColor{};
    float m_shadowFadeStart = 0;
    float m_shadowFadeEnd = 0;
};
