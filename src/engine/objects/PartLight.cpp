/*
 * Gives a light part its own copy of its node's values, so that they can change without touching
 * the node, and a reset copies them afresh.
 */
#include "engine/objects/PartLight.h"

#include "engine/backend/D3DRender.h"
#include "engine/models/MdlNodeKinds.h"
#include "engine/objects/Gob.h"

MdlNodeLight* PartLight::LightNode() const {
    return static_cast<MdlNodeLight*>(m_node);
}

// Needs m_object to be set already, since it marks the owning object as having effect parts.
void PartLight::OnGobCreated() {
    m_object->m_hasEffectParts = true;
}

// The priority, the world position and the fields kept by the light manager and lens flares are
// not copied from the node and keep their values here.
void PartLight::ResetDefaultValues() {
    Part::ResetDefaultValues();
    const MdlNodeLight& node = *LightNode();
    m_color = node.color;
    m_radius = node.radius;
    m_shadow = node.shadow;
    m_shadowRadius = node.shadowradius;
    m_shadowColor = node.shadowcolor;
    m_shadowAlpha = node.shadowalpha;
    m_verticalDisplacement = node.verticaldisplacement;
    m_ambientOnly = node.ambientonly;
    m_affectType = node.nAffectType;
    m_multiplier = node.multiplier;
    m_sceneAmbientOnly = node.nSceneAmbientOnly;
    m_rimLightColor = node.rimlightColor;
    m_shadowFadeStart = node.shadowfadestart;
    m_shadowFadeEnd = node.shadowfadeend;
}

void PartLight::printMemory() {
    Part::printMemory();
    PrintMemberPlaces("PartLight: ",
                      {&m_color, &m_radius, &m_shadow, &m_shadowRadius, &m_shadowColor, &m_shadowAlpha,
                       &m_verticalDisplacement, &m_ambientOnly, &m_affectType, &m_lightPriority,
                       &m_ambientFade, &m_sortKey, &m_flareWeight, &m_multiplier, &m_sceneAmbientOnly,
                       &m_worldPosition, &m_rimLightColor, &m_shadowFadeStart, &m_shadowFadeEnd});
}

// Makes the light's colour the current one, with full alpha.
void PartLight::Mat() {
    D3DRender::SetColor4f(m_color.x, m_color.y, m_color.z, 1);
}
