/*
 * Starts, shares, ends and clears away the effects of one object or area. Creation loads an
 * effect, puts it at the end of the list, shows it and starts it, unless a lasting one on the same
 * node takes the application instead. Pixel flares and amp effects never enter the list, so they
 * can't be destroyed by id. A stopped effect stays in the list until its own parts are over, and
 * UpdateVisualEffectsList erases it then. Whenever an effect with a look comes or goes, the
 * priorities are settled again, which decides who is attached.
 */
#include "game/effects/visual/CGameObject_VisualEffects.h"

#include "engine/FrameGlobals.h"
#include "engine/objects/Gob.h"
#include "engine/scene/Scene.h"
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/effects/SceneParameters.h"
#include "game/effects/visual/CVisualEffect.h"
#include "game/effects/visual/EffectModels.h"
#include "game/world/CArea.h"

#include <algorithm>

namespace {

// Columns of the pixel flare table that are read by number. RestoreDefault is read by its name
// instead.
enum class FlareColumn { Red = 1, Green = 2, Blue = 3, Cutoff = 4, Seconds = 5, BlendType = 6 };

// The mark on the player's target moves on while the fight stands still.
void AnimateDuringCombatPause(const CVisualEffect& effect) {
    if (effect.m_nVisualEffectId != CGameObject_VisualEffects::TargetMark || !App().m_bCombatPaused ||
        !effect.GetModel())
        return;
    // The mark would move on the target to which it is attached as well, and a blow would play to its end.
    if (Gob* target = AsGob(effect.GetModel())->Carrier(); target && target->m_scene)
        target->m_lastAnimatedFrame = target->m_scene->m_nFrameCounter;
    effect.GetModel()->SetForceAnimate(true);
    effect.GetModel()->AnimateExternal(DeltaT);
}

} // namespace

// Defined here because the header only declares CVisualEffect, and the list of unique pointers
// needs the whole type.
CGameObject_VisualEffects::CGameObject_VisualEffects() = default;

CGameObject_VisualEffects::~CGameObject_VisualEffects() {
    KillAllVisualEffects();
}

bool CGameObject_VisualEffects::Create(uint16_t id, bool instant, EffectLodability lodability,
                                       uint32_t duration, int, CObjectId source, const CExoString& sourceNode,
                                       const CExoString& carrierNode, const Vector&) {
    if (m_pObject->AsCArea())
        return false;
    const TableRow row = VisualEffectRow(id);
    // A row with a positive flare or amp index is handed on whole: its model, look and sound are
    // not read, and nothing is left to stop later.
    if (row.Int("PixelFlare") > 0)
        return CreatePixelFlare(row.Int("PixelFlare"));
    if (row.Int("AmpEffect") > 0)
        return CreateAmpEffect(row.Int("AmpEffect"));
    // An instant effect is never shared, so two in a row play side by side.
    if (!instant && Reapply(id, carrierNode, duration))
        return true;

    auto effect = std::make_unique<CVisualEffect>(*this);
    if (!effect->LoadVisualEffect(
            {id, instant, duration, lodability, m_pObject->GetId(), source, sourceNode, carrierNode}))
        return false;
    Begin(std::move(effect));
    return true;
}

bool CGameObject_VisualEffects::CreateInArea(uint16_t id, bool instant, EffectLodability lodability,
                                             const Vector& position, uint32_t duration, int angle) {
    if (!m_pObject->AsCArea())
        return false;
    auto effect = std::make_unique<CVisualEffect>(*this);
    if (!effect->LoadVisualEffect(
            {id, instant, duration, lodability, m_pObject->GetId(), {}, {}, {}, position}))
        return false;
    // LoadInArea makes m_pAnimBase even when the model fails to load and only the camera shake
    // remains, so the pointer is set here.
    effect->m_pAnimBase->SetOrientation(Quaternion(zaxis, DegToRad(static_cast<float>(angle))));
    Begin(std::move(effect));
    return true;
}

// Hands the application to an effect that is running on that node already.
bool CGameObject_VisualEffects::Reapply(uint16_t id, const CExoString& carrierNode, uint32_t duration) {
    constexpr uint16_t NeverShared[] = {3, 4};
    if (std::ranges::count(NeverShared, id) > 0)
        return false;
    // The first match decides. If it refuses, being too early or too late in its run, Create
    // starts a second effect of the same id.
    for (const auto& effect : m_lstVisualEffects)
        if (effect->m_nVisualEffectId == id && effect->m_sCarrierNode == carrierNode &&
            effect->m_bHasDuration && !effect->m_bStopped)
            return effect->Reapply_IncrementReferenceCount(duration);
    return false;
}

void CGameObject_VisualEffects::Begin(std::unique_ptr<CVisualEffect> loaded) {
    // Adding at the back keeps the oldest first, on which Destroy and the tie between equal
    // priorities rely. The effects are held by pointer, so their addresses survive the growth of
    // the list.
    CVisualEffect& effect = *m_lstVisualEffects.emplace_back(std::move(loaded));
    effect.ShowVisualEffect(false);
    effect.StartVisualEffect();
    if (effect.m_nHardCodedType != HardCodedEffect::None) {
        // Detaching first makes the call below attach the winner afresh. A beam needs this:
        // ShowVisualEffect ran before StartVisualEffect had loaded the beam model, and the
        // reattachment is what calls AttachBeam with it.
        effect.DetachVisualEffect();
        ActivateHardCodedVisualWithHighestPriority(effect.m_nHardCodedType);
    }
}

bool CGameObject_VisualEffects::CreatePixelFlare(int index) {
    using enum FlareColumn;
    CArea* area = ActiveArea();
    if (!area)
        return true;
    const TableRow row(RulesTable::PixelFlares, index);
    PixelFlare flare{{row.Float(Red), row.Float(Green), row.Float(Blue)}, row.Float(Cutoff)};
    const CRoom* room = m_pObject->GetArea() ? area->GetRooms().GetRoomAt(m_pObject->m_nRoom) : nullptr;
    // Without a room the colour and cutoff of the row itself stay in force.
    if (room && row.Int("RestoreDefault") > 0)
        flare = room->m_settings.pixelFlare;

    const auto [color, cutoff] = flare;
    const AnimatedScene where{*area->GetScene(), WorldTimer()};
    area->m_engineAnimations.Add(std::make_unique<CAnimateVector>(where, Scene_PixelFlareColor, color,
                                                                  row.Float(Seconds), row.Int(BlendType)));
    area->m_engineAnimations.Add(std::make_unique<CAnimateFloat>(where, Scene_PixelFlareCutoff, cutoff,
                                                                 row.Float(Seconds), row.Int(BlendType)));
    return true;
}

bool CGameObject_VisualEffects::CreateAmpEffect(int index) {
    const TableRow row(RulesTable::AmpEffects, index);
    ShowAmpEffect(row.Text("File"), row.Float("BlendTime"));
    return true;
}

bool CGameObject_VisualEffects::Destroy(uint16_t id) {
    for (const auto& effect : m_lstVisualEffects) {
        if (effect->m_nVisualEffectId != id || effect->m_bStopped)
            continue;
        // The rival has to be off before the stop, since the stop resets the carrier's surface. If
        // another permanent application remains, the effect runs on and the last call attaches
        // whichever of them wins.
        DetachVisualEffectsMatchingHardCodedClass(*effect);
        effect->StopVisualEffect(false);
        ActivateHardCodedVisualWithHighestPriority(effect->m_nHardCodedType);
        return true;
    }
    return false;
}

bool CGameObject_VisualEffects::HasVisualEffectApplied(uint32_t id) const {
    return std::ranges::count(m_lstVisualEffects, id, &CVisualEffect::m_nVisualEffectId) > 0;
}

void CGameObject_VisualEffects::UpdateVisualEffectsList() {
    for (const auto& effect : m_lstVisualEffects) {
        effect->Update();
        ActivateHardCodedVisualWithHighestPriority(effect->m_nHardCodedType);
        if (!effect->IsDone()) {
            AnimateDuringCombatPause(*effect);
        } else if (!effect->m_bHasDuration) {
            // An instant look runs out by its timer inside Update, without Destroy, so the rival's
            // look is put back here. A lasting look has been through Destroy by now.
            DetachVisualEffectsMatchingHardCodedClass(*effect);
            ActivateHardCodedVisualWithHighestPriority(effect->m_nHardCodedType);
        }
    }
    // Erased only after the loop, as erasing within it would invalidate its iterators.
    std::erase_if(m_lstVisualEffects, [](const auto& effect) { return effect->IsDone(); });
}

void CGameObject_VisualEffects::KillAllVisualEffects() {
    // The list is emptied first, so a call that comes back to this object during the killing finds
    // no effects.
    for (const auto& effect : std::exchange(m_lstVisualEffects, {}))
        effect->KillVisualEffect();
}

void CGameObject_VisualEffects::ActivateHardCodedVisualWithHighestPriority(HardCodedEffect kind) {
    if (kind == HardCodedEffect::None)
        return;
    std::vector<CVisualEffect*> rivals;
    const CVisualEffect* winner = nullptr;
    for (const auto& effect : m_lstVisualEffects) {
        if (effect->m_bStopped || effect->m_nHardCodedType != kind)
            continue;
        rivals.push_back(effect.get());
        const uint8_t priority = effect->m_nHardCodedPriority;
        // The lowest priority wins, and <= gives a tie to the newer effect: of two shells with 20
        // each, the second is attached and the first detached. Effects with 0 stay out of the
        // contest and are all shown.
        if (priority != 0 && (!winner || priority <= winner->m_nHardCodedPriority))
            winner = effect.get();
    }
    for (CVisualEffect* effect : rivals) {
        const bool shown = effect->m_nHardCodedPriority == 0 || effect == winner;
        if (shown && !effect->m_bAttached)
            effect->ReAttachVisualEffect();
        else if (!shown && effect->m_bAttached)
            effect->DetachVisualEffect();
    }
}

// The newest rival is detached, so that attaching it again puts its look back after this effect's is removed.
void CGameObject_VisualEffects::DetachVisualEffectsMatchingHardCodedClass(const CVisualEffect& effect) {
    // Ending a beam takes out only its own model and leaves the carrier's surface alone, so no
    // rival needs to be put back.
    if (effect.m_nHardCodedType == HardCodedEffect::Beam)
        return;
    const auto isRival = [&](const auto& other) {
        return other.get() != &effect && other->m_nHardCodedType == effect.m_nHardCodedType &&
               other->m_nHardCodedPriority != 0 && !other->m_bStopped;
    };
    // Searched from the back, because the newest is the one that wins among equals.
    const auto rival = std::find_if(m_lstVisualEffects.rbegin(), m_lstVisualEffects.rend(), isRival);
    if (rival != m_lstVisualEffects.rend() && (*rival)->m_bAttached)
        (*rival)->DetachVisualEffect();
}
