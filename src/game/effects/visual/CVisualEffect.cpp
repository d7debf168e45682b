// Loading an effect, and hanging it on its carrier.

#include "game/effects/visual/CVisualEffect.h"

#include "core/base/CExoDebug.h"
#include "engine/objects/CZypObject.h"
#include "game/Game.h"
#include "game/app/CGameOptions.h"
#include "game/effects/visual/CEffectLodManager.h"
#include "game/effects/visual/CGameObject_VisualEffects.h"
#include "game/effects/visual/EffectModels.h"
#include "game/world/CArea.h"

namespace {

constexpr const char* Root = "root";

// An entry that matches none of the letters gives None, and then the effect has no look to apply
// or remove.
HardCodedEffect KindOf(const CExoString& letter) {
    using enum HardCodedEffect;
    static constexpr std::pair<const char*, HardCodedEffect> Kinds[] = {
        {"T", TextureReplace}, {"E", EnvironmentMap}, {"B", Beam}, {"M", BumpedOutShell}, {"R", MotionBlur}};
    for (const auto& [name, kind] : Kinds)
        if (letter == name)
            return kind;
    return None;
}

// Without a model there is nothing to check against, and the node keeps its name.
void FallBackToRoot(CExoString& node, CZypObject* model) {
    if (model && !model->GetPart(node.CStr()))
        node = Root;
}

} // namespace

bool CAnimBaseVisualEffect::LoadModel(const CResRef& name, ModelPart) {
    if (!name.IsValid() || !m_body.Load(name, "visualeffect"))
        return false;
    GetModel()->DisableFog();
    return true;
}

CVisualEffect::CVisualEffect(CGameObject_VisualEffects& owner)
    : m_pOwner(&owner) {}

// The look is not taken off here. It has to be ended before: IsDone stays false until EndLook has
// run for a started look, and KillVisualEffect calls it directly.
CVisualEffect::~CVisualEffect() {
    LeaveLodList();
    UnloadVisualEffect();
}

bool CVisualEffect::LoadVisualEffect(const Request& request) {
    // Counts 1 for a lasting effect with the duration 0, and 0 for an instant one or one of, say,
    // 5000 ms.
    m_nRefCount = !request.instant && request.duration == 0;
    m_nVisualEffectId = request.id;
    // Holds for an effect without a model, which then waits only for its look and its shake.
    // Loading a model clears it.
    m_bDone = true;
    m_eLodability = request.lodability;
    m_oidCarrier = request.carrier;
    m_oidSource = request.source;
    m_sSourceNode = request.sourceNode;
    m_sCarrierNode = request.carrierNode;
    m_bHasDuration = !request.instant;
    CGameObject* carrier = FindObject(m_oidCarrier);
    if (!carrier)
        return false;

    const CExoString model = ReadRow();
    if (!carrier->AsCArea())
        LoadOnObject(model);
    else if (!LoadInArea(model, request.areaPosition))
        return false;
    m_nDuration = m_bHasDuration ? request.duration : 0;
    // An instant look is timed from here. A lasting one gets 0, because its end comes from
    // StopVisualEffect.
    m_nHardCodedTimer = m_bHasDuration ? 0 : InstantLength;
    m_bStartPending = true;
    // The first of two reports; StartVisualEffect makes the second. Each moves the lodability one
    // step, so a Lodable effect registers here and a UsuallyLodable one only at its start.
    ReportEffectLodability();
    return true;
}

// Gives the name of the model.
CExoString CVisualEffect::ReadRow() {
    const TableRow row = VisualEffectRow(m_nVisualEffectId);
    m_nHardCodedType = KindOf(row.Text("Type"));
    m_sProgModel = row.Text("ProgModel");
    m_sProgTexture = row.Text("ProgTexture");
    m_nShakeType = row.Int("ShakeType");
    m_nShakeDelay = row.Int("ShakeDelay");
    // The effect waits for the end of its shake, which never comes for one that doesn't start.
    m_nShakeDuration = m_nShakeType != 0 ? row.Int("ShakeDuration") : 0;
    m_nRumblePattern = row.Int("RumblePattern", NoRumblePattern);
    m_fRumbleRadius = row.Float("RumbleRadius");
    m_bCameraShake = row.Int("CameraShake") != 0;
    m_sSound = row.Text("Sound");
    // With gore on the name stays empty, and so the ordinary model is taken. The same happens for
    // a row that has no tame one.
    const CExoString tame = Options().m_bGore ? CExoString() : row.Text("LowGoreModel");
    return tame.IsEmpty() ? row.Text("Model") : tame;
}

bool CVisualEffect::LoadInArea(const CExoString& model, const Vector& position) {
    m_oidSource = {};
    m_pAnimBase = std::make_unique<CAnimBaseVisualEffect>();
    m_bDone = !m_pAnimBase->LoadModel(model);
    m_vAreaPosition = position;
    m_pAnimBase->SetPosition(position);
    // A camera shake may run without a model. Anything else in an area is refused then.
    return !m_bDone || m_bCameraShake;
}

void CVisualEffect::LoadOnObject(const CExoString& model) {
    FallBackToRoot(m_sSourceNode, ModelOf(m_oidSource));
    // A carrier without a body can't be asked for its nodes, so the source's model is asked in its
    // place.
    FallBackToRoot(m_sCarrierNode, ModelOf(BodyOf(m_oidCarrier) ? m_oidCarrier : m_oidSource));
    // No model is no error here: m_bDone stays true, and the effect may still have a look, a shake
    // or a sound.
    if (model.IsEmpty())
        return;
    m_pModel = NewGlowingModel(model, "fxnode");
    m_bDone = !m_pModel;
    if (!m_pModel)
        CExoDebug::Warning(__LINE__, __FILE__,
                           "CVisualEffect::LoadVisualEffect: Failed to load visual effect.");
}

void CVisualEffect::UnloadVisualEffect() {
    UnloadHardCodedVisualEffect();
    m_pAnimBase.reset();
    m_pModel.reset();
}

void CVisualEffect::KillVisualEffect() {
    EndLook();
    UnloadVisualEffect();
    m_oSoundCue.Stop(1);
}

// Repeated calls do nothing unless forced. In an area the model goes into the active area's scene,
// on an object into the scene of its carrier.
void CVisualEffect::ShowVisualEffect(bool force) {
    if (m_bShown && !force)
        return;
    if (m_pAnimBase && ActiveArea()) {
        m_pAnimBase->AttachToScene(ActiveArea()->GetScene());
    } else if (CZypObject* target = ModelOf(m_oidCarrier)) {
        AttachVFXModelToTargetModel(*target);
        if (m_pBeamModel) {
            m_pBeamModel->AttachToScene(target->GetScene(), AttachFlag::All);
            m_pBeamModel->AttachToObject(target, Root, AttachKind::Plain, 0);
        }
    }
    // Set before the look is applied, since ApplyHardCodedVisualEffect does nothing for an effect
    // that isn't shown.
    m_bShown = m_bAttached = true;
    ApplyHardCodedVisualEffect();
}

void CVisualEffect::AttachVFXModelToTargetModel(CZypObject& target) {
    if (!m_pModel)
        return;
    const bool staysUpright = VisualEffectRow(m_nVisualEffectId).Int("OrientationOff") != 0;
    m_pModel->AttachToScene(target.GetScene(), AttachFlag::All);
    m_pModel->AttachToObject(&target, m_sCarrierNode.CStr(),
                             staysUpright ? AttachKind::NoOrientation : AttachKind::Plain, 0);
    Vector position;
    Quaternion orientation;
    // Writes the root's own position back with a default orientation, so only the turn is dropped
    // and the offset stays.
    if (staysUpright && m_pModel->GetPartPosition(Root, &position, &orientation))
        m_pModel->SetPartPosition(Root, position, Quaternion());
}

// Takes out the models only. A texture, shine or shell stays on the body, and m_bHardCodedApplied
// stays set, so that the look can still be removed properly at the end.
void CVisualEffect::DetachVisualEffect() {
    m_bAttached = false;
    TakeOut(m_pModel.get());
    TakeOut(m_pBeamModel.get());
}

void CVisualEffect::ReAttachVisualEffect() {
    CZypObject* target = ModelOf(m_oidCarrier);
    // m_bAttached stays false without a carrier's model, so the list tries again at its next
    // update.
    if (!target)
        return;
    m_bAttached = true;
    AttachVFXModelToTargetModel(*target);
    // Both are called past the m_bHardCodedApplied guard, because the look has to be set anew
    // after a rival's was removed. Each does nothing for a kind that isn't its own.
    AttachBeam();
    ApplySurface();
}

Vector CVisualEffect::GetPosition() const {
    if (m_pAnimBase)
        return m_vAreaPosition;
    const CGameObject* carrier = FindObject(m_oidCarrier);
    return carrier ? carrier->GetPosition() : Vector{};
}

void CVisualEffect::ReportEffectLodability() {
    if (m_bInLodList || !CEffectLodManager::IsEffectLodEnabled())
        return;
    m_bSilent = false;
    if (m_eLodability == EffectLodability::Unset) {
        m_eLodability = EffectLodability::Exempt;
    } else if (m_eLodability == EffectLodability::UsuallyLodable) {
        m_eLodability = EffectLodability::Lodable;
    } else if (m_eLodability == EffectLodability::Lodable) {
        CEffectLodManager::AddLodEffect(this);
        // If the pruning picks this very effect, SetDeletedByLod only clears m_bInLodList and the
        // effect plays on. From the next pruning on it can be stopped.
        m_bLodArmed = false;
        m_bInLodList = true;
        CEffectLodManager::PruneLodEffectList();
        m_bLodArmed = true;
    }
}

void CVisualEffect::LeaveLodList() {
    if (std::exchange(m_bInLodList, false))
        CEffectLodManager::RemoveLodEffect(this);
}

void CVisualEffect::SetDeletedByLod() {
    // The flag is cleared first, so when the stop reaches this effect LeaveLodList finds it false
    // and doesn't call back into the manager.
    if (!std::exchange(m_bInLodList, false) || !m_bLodArmed)
        return;
    m_bSilent = true;
    m_pOwner->Destroy(m_nVisualEffectId);
}
