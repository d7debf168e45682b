/*
 * Places copies of a model evenly on a circle around the object and plays the same animation on
 * each, slightly shifted so that they don't move in step. Load and Save keep only the description
 * of the ring. The figures themselves are built by Activate and dropped by Deactivate, so a change
 * to the fields shows only after the next activation.
 */
#include "game/world/things/CCrowdObject.h"

#include "engine/animation/AnimRun.h"
#include "game/animation/CAnimBase.h"
#include "game/world/CArea.h"
#include "game/world/SavedFields.h"

#include <numbers>

namespace {

constexpr int MostFigures = 32;
// Each figure is this many seconds further into the animation than the one before, and a little faster.
constexpr float Lead = 0.37f;
constexpr float Haste = 0.02f;

} // namespace

CCrowdObject::CCrowdObject() = default;
// Defined here because the header only declares CAnimBase, and deleting the figures needs the
// whole type.
CCrowdObject::~CCrowdObject() = default;

int CCrowdObject::Load(CResGFF* file, CResStruct* owner) {
    const SavedFields fields(file, owner);
    fields.Read("Model", m_model);
    fields.Read("Animation", m_sAnimation);
    fields.Read("Count", m_nCount);
    fields.Read("Radius", m_fRadius);
    // A saved count of 50 becomes 32 and a negative one 0, which also keeps the division in
    // Activate to counts above zero.
    m_nCount = std::clamp(m_nCount, 0, MostFigures);
    return CGameObject::Load(file, owner);
}

int CCrowdObject::Save(CResGFF* file, CResStruct* owner) {
    SavedFields fields(file, owner);
    fields.Write("Model", m_model);
    fields.Write("Animation", m_sAnimation);
    fields.Write("Count", m_nCount);
    fields.Write("Radius", m_fRadius);
    return CGameObject::Save(file, owner);
}

int CCrowdObject::Activate() {
    const CArea* area = GetArea();
    m_figures.clear();
    for (int index = 0; area && index < m_nCount; ++index) {
        const auto place = static_cast<float>(index);
        // Four figures stand at 0, 90, 180 and 270 degrees from the object's own direction.
        const float angle = 2 * std::numbers::pi_v<float> * place / static_cast<float>(m_nCount);
        const Vector outward = Quaternion(zaxis, angle) * normalize(m_cPositional.m_vOrientation);
        Vector position = m_cPositional.m_vPosition + outward * m_fRadius;
        position.z = area->ComputeHeight(position);
        auto figure = std::make_unique<CAnimBase>(ModelKind::Body);
        // A figure without ground or model is left out, and the others don't close the gap.
        if (position.z == NoHeight || !figure->LoadModel(m_model))
            continue;
        figure->SetPositionFar(position);
        figure->SetOrientationFar(-outward);
        figure->AttachToScene(area->GetScene());
        // The figure with index 3 starts 1.11 seconds into the animation and plays it at 1.06
        // times the speed.
        figure->GetModel()->PlayAnimation(m_sAnimation.CStr(), 1 + place * Haste, 0, place * Lead,
                                          DefaultTransition, nullptr);
        m_figures.push_back(std::move(figure));
    }
    return CGameObject::Activate();
}

int CCrowdObject::Deactivate(int argument) {
    m_figures.clear();
    return CGameObject::Deactivate(argument);
}
