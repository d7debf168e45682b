/*
 * Loads the single models of which crusts are made and puts them into the world. The column
 * positions are shared by all parts and must be looked up before a part is loaded from a visual
 * effect's row. Such a load picks the model, builds the part through the load by model name, and
 * then adds the rumble, the shake and the amp effect from the row. The finished part is either
 * hung on a node of a body or placed at a point, and both ways can tilt it to the ground.
 */
#include "game/effects/visual/CCrustVisualEffect.h"

#include "core/formats/C2DA.h"
#include "engine/objects/CHitInfo.h"
#include "engine/scene/CZypScene.h"
#include "game/Game.h"
#include "game/app/CGameOptions.h"
#include "game/effects/CAmpEffect.h"
#include "game/effects/visual/EffectModels.h"
#include "game/world/CArea.h"
#include "game/world/CRules.h"

#include <optional>

namespace {

// Fights start many crusts, so the positions of their columns are looked up only once. A missing one is -1.
struct {
    int model, lowGoreModel, rumblePattern, rumbleRadius, shakeType, shakeDelay, shakeDuration, ampEffect,
        orientWithGround;
} m_pVisualEffectColumnIndexLUT;
struct {
    int file, blendTime;
} m_pAmpEffectColumnIndexLUT;

// The turn that lays something flat onto the ground above or below the point.
std::optional<Quaternion> SlopeAt(CZypScene* scene, const Vector& point) {
    // The ray runs from 10 above the point to 10 below: for a height of 5, from 15 down to -5.
    // Without a hit there the caller keeps its own orientation.
    constexpr Vector Reach{0, 0, 10};
    constexpr int StaticOnly = 1;
    CHitInfo hit(StaticOnly);
    if (!scene || scene->HitCheck(point + Reach, point - Reach, nullptr, &hit) == SceneHit_Nothing)
        return std::nullopt;
    return RotationArc(zaxis, hit.m_normal);
}

} // namespace

void CCrustVisualEffect::InitializeColumnIndexLUTs() {
    // The table is fetched once for each finder. If it is missing, every column gets -1, just like
    // a missing column.
    const auto finderFor = [](RulesTable which) {
        return [table = g_pRules->GetTable(which)](const char* label) {
            return table ? table->GetColumnIndex(label) : -1;
        };
    };
    const auto visual = finderFor(RulesTable::VisualEffects);
    // Filled by position, so the order here must be that of the struct's fields.
    m_pVisualEffectColumnIndexLUT = {
        visual("Model"),         visual("LowGoreModel"), visual("RumblePattern"),
        visual("RumbleRadius"),  visual("ShakeType"),    visual("ShakeDelay"),
        visual("ShakeDuration"), visual("AmpEffect"),    visual("OrientWithGround")};
    const auto amp = finderFor(RulesTable::AmpEffects);
    m_pAmpEffectColumnIndexLUT = {amp("File"), amp("BlendTime")};
}

bool CCrustVisualEffect::UsesLowGoreModel(int visualEffect) {
    return !Options().m_bGore &&
           !VisualEffectRow(visualEffect).Text(m_pVisualEffectColumnIndexLUT.lowGoreModel).IsEmpty();
}

std::unique_ptr<CCrustVisualEffect> CCrustVisualEffect::LoadVisualEffect(int visualEffect, int material) {
    const auto& column = m_pVisualEffectColumnIndexLUT;
    const TableRow row = VisualEffectRow(visualEffect);
    auto part = LoadVisualEffect(
        row.Text(UsesLowGoreModel(visualEffect) ? column.lowGoreModel : column.model), material);
    if (!part)
        return nullptr;
    // The default has to be NoRumblePattern, because that is the value by which a crust's
    // activation knows that a part doesn't rumble.
    part->m_nRumblePattern = row.Int(column.rumblePattern, NoRumblePattern);
    part->m_fRumbleRadius = row.Float(column.rumbleRadius);
    part->m_nShakeType = row.Int(column.shakeType);
    part->m_nShakeDelay = row.Int(column.shakeDelay);
    part->m_nShakeDuration = row.Int(column.shakeDuration);
    part->m_bOrientWithGround = row.Int(column.orientWithGround) != 0;
    if (const int index = row.Int(column.ampEffect); index > 0) {
        const TableRow amp(RulesTable::AmpEffects, index);
        const CExoString file = amp.Text(m_pAmpEffectColumnIndexLUT.file);
        // Kept so that the destructor can remove the effect by name. It is shown from loading on,
        // before the part has a place in the world.
        part->m_rAmpEffect = file;
        ShowAmpEffect(file, amp.Float(m_pAmpEffectColumnIndexLUT.blendTime));
    }
    return part;
}

std::unique_ptr<CCrustVisualEffect> CCrustVisualEffect::LoadVisualEffect(const CResRef& model, int material) {
    constexpr int MaterialNameColumn = 1;
    if (!model.IsValid())
        return nullptr;
    auto part = std::make_unique<CCrustVisualEffect>();
    part->m_pModel.reset(NewCZypObject(CExoString(model.GetResRefStr()).CStr(), "CrustEffect"));
    if (!part->m_pModel)
        return nullptr;
    const CExoString name = TableRow(RulesTable::EffectsMaterials, material).Text(MaterialNameColumn);
    if (!name.IsEmpty())
        part->m_pModel->SetLocalMaterial(name.CStr());
    return part;
}

CCrustVisualEffect::~CCrustVisualEffect() {
    if (m_rAmpEffect.IsValid())
        CAmpEffect::Remove(m_rAmpEffect);
}

bool CCrustVisualEffect::HangOn(CZypObject& body, const CExoString& node, uint32_t attachFlags, float scale) {
    // Looked up first, so that a missing node leaves the model untouched.
    CZypPart* hook = body.GetPart(node.CStr());
    if (!hook)
        return false;
    // Without the flag AnimationSpeeds the model joins the body's scene itself before it is hung
    // on the node.
    if (!(attachFlags & AttachFlag::AnimationSpeeds))
        m_pModel->AttachToScene(body.GetScene(), AttachFlag::All);
    if (!m_pModel->AttachToPart(&body, hook, AttachKind::Plain, static_cast<int>(attachFlags)))
        return false;
    m_pModel->SetObjectScale(scale, true);
    // The ground is sought at the body's position, not at the node, so a part on a raised hand
    // still follows the slope under the creature.
    if (const auto slope = m_bOrientWithGround ? SlopeAt(body.GetScene(), body.GetPosition()) : std::nullopt)
        m_pModel->SetOrientation(*slope);
    return true;
}

bool CCrustVisualEffect::Place(const Vector& position, const Quaternion& orientation) {
    if (!ActiveArea())
        return false;
    CZypScene* scene = ActiveArea()->GetScene();
    m_pModel->AttachToScene(scene, AttachFlag::All);
    m_pModel->SetPosition(position);
    const auto slope = m_bOrientWithGround ? SlopeAt(scene, position) : std::nullopt;
    // The slope is combined with the given orientation instead of replacing it, so the direction
    // in which the part was turned still counts.
    m_pModel->SetOrientation(slope ? *slope * orientation : orientation);
    return true;
}
