/*
 * Gathers and adjusts the lights among an object's parts, and pairs the parts with those of a
 * separate shadow model. GraftShadowModel makes the pairs, and SetupShadowGraftBones then copies
 * the poses across them, so it does nothing until a graft exists.
 */
#include "engine/objects/Gob.h"

#include "engine/models/MdlNode.h"
#include "engine/objects/PartLight.h"
#include "engine/objects/PartTree.h"
#include "engine/scene/Shadows.h"
#include "platform/text/Ascii.h"

// The lights that an object carries, and the model that casts its shadow.

void Gob::CollectLights(List<PartLight*>& lights) {
    // The list is refilled, not added to, with lights nearer the root first.
    lights.count = 0;
    for (Part* part : PartsBreadthFirst(m_root))
        if (PartLight* light = part->AsPartLight())
            lights.Add(light);
}

float Gob::GetMaximumLightRadius() {
    float largest = 0;
    ForEachPart(m_root, &Part::AsPartLight,
                [&](PartLight* light) { largest = std::max(largest, light->m_radius); });
    return largest;
}

void Gob::SetLightPriority(int priority) {
    ForEachPart(m_root, &Part::AsPartLight, [&](PartLight* light) { light->m_lightPriority = priority; });
}

void Gob::GraftShadowModel(const char* modelName) {
    // The old graft is given up first. An empty name or "NULL" thus ends with no graft, and the
    // walk below clears the partners.
    g_pShadowGraftManager->DeleteReference(std::exchange(m_shadowGraft, nullptr));
    if (modelName && *modelName && !EqualsIgnoringCase(modelName, "NULL"))
        m_shadowGraft = g_pShadowGraftManager->GetShadowGraft(this, modelName);

    ForEachPart(m_root, [&](Part* part) {
        // The name index only proposes a partner; the names must match as well, or the part gets
        // none.
        Part* const partner =
            m_shadowGraft ? m_shadowGraft->GetShadowPart(part->m_node->m_nameIndex) : nullptr;
        part->m_shadowPartner =
            partner && EqualsIgnoringCase(partner->Name(), part->Name()) ? partner : nullptr;
    });
}

void Gob::SetupShadowGraftBones() {
    if (!m_shadowGraft)
        return;
    ForEachPart(m_root, [](Part* part) {
        if (Part* partner = part->m_shadowPartner) {
            partner->m_position = part->m_position;
            partner->m_orientation = part->m_orientation;
        }
    });
}
