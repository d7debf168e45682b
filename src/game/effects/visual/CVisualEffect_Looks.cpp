// The changes of a carrier's look: another texture, a shine, a shell, a beam, or the blur of speed.

#include "engine/backend/Zyphra.h"
#include "engine/objects/CZypObject.h"
#include "game/Game.h"
#include "game/effects/visual/CVisualEffect.h"
#include "game/effects/visual/EffectModels.h"
#include "game/player/CPlayerCreature.h"

// Null when the object is gone or has no body. Callers rely on that, since a carrier or source can
// vanish while the effect runs.
CAnimBase* CVisualEffect::BodyOf(CObjectId id) {
    CGameObject* object = FindObject(id);
    return object ? object->GetAnimBase() : nullptr;
}

CZypObject* CVisualEffect::ModelOf(CObjectId id) {
    const CAnimBase* body = BodyOf(id);
    return body ? body->GetModel() : nullptr;
}

std::unique_ptr<CZypObject> CVisualEffect::NewGlowingModel(const CExoString& modelName, const char* name) {
    constexpr int LightPriority = 3;
    std::unique_ptr<CZypObject> model(NewCZypObject(modelName.CStr(), name));
    if (model) {
        model->SetLightPriority(LightPriority);
        model->DisableFog();
    }
    return model;
}

// Leaves the model itself alive, so it can be attached again; its owner releases it.
void CVisualEffect::TakeOut(CZypObject* model) {
    if (!model)
        return;
    model->AttachToObject(nullptr, nullptr, AttachKind::Plain, AttachFlag::All);
    model->AttachToScene(nullptr, AttachFlag::All);
}

void CVisualEffect::ApplyHardCodedVisualEffect() {
    if (!m_bShown || m_bHardCodedApplied || m_nHardCodedType == HardCodedEffect::None)
        return;
    // Set even if the carrier has no body at the moment. It pairs each application with one
    // removal, which keeps the motion blur count balanced.
    m_bHardCodedApplied = true;
    if (m_nHardCodedType == HardCodedEffect::MotionBlur)
        ApplyMotionBlur();
    else if (m_nHardCodedType == HardCodedEffect::Beam)
        AttachBeam();
    else
        ApplySurface();
}

void CVisualEffect::RemoveHardCodedVisualEffect() {
    if (!std::exchange(m_bHardCodedApplied, false))
        return;
    if (m_nHardCodedType == HardCodedEffect::MotionBlur)
        RemoveMotionBlur();
    else if (m_nHardCodedType == HardCodedEffect::Beam)
        TakeOut(m_pBeamModel.get());
    else
        RemoveSurface();
}

void CVisualEffect::UnloadHardCodedVisualEffect() {
    TakeOut(m_pBeamModel.get());
    m_pBeamModel.reset();
}

// Removes the look while the beam model still exists, then releases that. The state None at the
// end is what lets IsDone become true.
void CVisualEffect::EndLook() {
    RemoveHardCodedVisualEffect();
    UnloadHardCodedVisualEffect();
    m_nHardCodedState = LookState::None;
}

void CVisualEffect::ApplySurface() {
    constexpr uint8_t ShellPriority = 20;
    constexpr float ShellThickness = 0.02f;
    CAnimBase* body = BodyOf(m_oidCarrier);
    if (!body)
        return;
    if (m_nHardCodedType == HardCodedEffect::TextureReplace) {
        body->ReplaceTexture({}, m_sProgTexture, false);
    } else if (m_nHardCodedType == HardCodedEffect::EnvironmentMap) {
        // The texture replacement is reset before the environment map is set, and RemoveSurface
        // undoes both in turn.
        body->ReplaceTexture({}, {}, false);
        body->SetEnvMap(true, false, m_sProgTexture);
    } else if (m_nHardCodedType == HardCodedEffect::BumpedOutShell) {
        // Gives the shell its place in the contest of priorities. This happens during
        // ShowVisualEffect, before the list settles who is attached.
        m_nHardCodedPriority = ShellPriority;
        body->EnableBumpedOutShell(m_sProgTexture, ShellThickness);
    }
}

void CVisualEffect::RemoveSurface() {
    CAnimBase* body = BodyOf(m_oidCarrier);
    if (!body)
        return;
    // No else follows, because an environment map needs its texture restored as well, in the last
    // branch.
    if (m_nHardCodedType == HardCodedEffect::EnvironmentMap)
        body->RestoreEnvMap();
    if (m_nHardCodedType == HardCodedEffect::BumpedOutShell)
        body->DisableBumpedOutShell();
    else
        body->RestoreTexture();
}

void CVisualEffect::LoadBeam() {
    if (m_nHardCodedType == HardCodedEffect::Beam)
        m_pBeamModel = NewGlowingModel(m_sProgModel, "fxbeam");
}

// The beam hangs on the source, and its far end on the carrier.
void CVisualEffect::AttachBeam() {
    CZypObject* source = ModelOf(m_oidSource);
    CZypObject* carrier = ModelOf(m_oidCarrier);
    // A beam needs both ends. If one is missing, it is left as it is.
    if (!m_pBeamModel || !source || !carrier)
        return;
    m_pBeamModel->AttachToObject(source, m_sSourceNode.CStr(), AttachKind::Plain, 0);
    m_pBeamModel->ReattachReference(carrier, m_sCarrierNode.CStr());
    PlayEffectAnimation(*m_pBeamModel, "cast01", 0);
}

void CVisualEffect::ApplyMotionBlur() {
    constexpr float BlurRatio = 0.75f;
    // The count goes up before the player is checked, so it rises for other carriers too, and
    // RemoveMotionBlur can count down without asking whose blur it was.
    if (++m_nMotionBlurVFXCount == 1 && (!Player() || Player()->GetId() == m_oidCarrier)) {
        ZypSetSpeedBlurRatio(BlurRatio);
        ZypEnableSpeedBlur();
    }
}

// It counts down for a carrier that is gone too, or the blur would never end again.
void CVisualEffect::RemoveMotionBlur() {
    // With two blurs the first removal leaves 1 and returns, and the second reaches 0 and switches
    // the blur off. The count is then set to 0, so that it can't stay negative.
    if (--m_nMotionBlurVFXCount > 0)
        return;
    m_nMotionBlurVFXCount = 0;
    ZypDisableSpeedBlur();
}

// Runs each frame, so a blur follows a change of the player's creature: it comes on for the new
// one and goes for the old. The m_bHardCodedApplied guard makes the repeated calls harmless.
// Without a player nothing changes.
void CVisualEffect::UpdateMotionBlur() {
    if (Player() && Player()->GetId() == m_oidCarrier)
        ApplyHardCodedVisualEffect();
    else if (Player())
        RemoveHardCodedVisualEffect();
}
