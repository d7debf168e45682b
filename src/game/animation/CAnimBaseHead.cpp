/*
 * Adds a second model, the head, to the body that CAnimBase holds. Whichever of the two loads
 * second brings about the attachment, so either may come first. Fades, shells, distortion and
 * restored looks go to the head and then through the base class to the body, whose result is
 * returned. Saving and replaying also take in the weapon's model.
 */
#include "game/animation/CAnimBaseHead.h"

#include "engine/animation/AnimRun.h"
#include "game/animation/CReplayAnimState.h"
#include "game/world/SavedFields.h"

namespace {

using ModelState = CReplayAnimState::ModelState;

// A model without runs writes nothing. Queued runs keep their flags, since they haven't moved the
// model yet; the others get KeepGobPart for when ReplayRuns starts them again.
void SaveRuns(CZypObject* model, SavedFields& fields, const char* name) {
    ModelState state = ModelState::Of(model);
    if (state.runs.empty())
        return;
    // A run that goes on after the load must not undo the way that it has already moved the model.
    for (CReplayAnimState::Run& run : state.runs) {
        if (!(run.flags & AnimFlag::Queued))
            run.flags |= AnimFlag::KeepGobPart;
    }
    state.Write(fields, name);
}

void ReplayRuns(CZypObject* model, const ModelState& state) {
    if (!model || state.runs.empty())
        return;
    // The offsets hold how far the saved runs had already moved the model, so they are put back
    // before those runs go on.
    model->SetAnimatedGobPositionOffset(state.positionOffset);
    model->SetAnimatedGobOrientationOffset(state.orientationOffset);
    state.Replay(*model);
}

} // namespace

bool CAnimBaseCreature::SetSpeedOrAccel(int kind, float value) {
    // Kinds 0 to 3 are accepted; 4 equals the size of the array and is refused.
    if (kind < 0 || kind >= std::ssize(m_afSpeedOrAccel))
        return false;
    m_afSpeedOrAccel[kind] = value;
    return true;
}

CAnimBaseHead::~CAnimBaseHead() {
    // Runs before the base destructor, so the head lets go of the body while that still exists.
    CAnimBaseHead::UnloadModel(ModelPart::Head);
}

// Through this, ReplaceTexture and SetEnvMap of the base class reach the head as well.
CAnimBase::Slot* CAnimBaseHead::GetSlot(ModelPart part) {
    return part == ModelPart::Head ? &m_head : CAnimBase::GetSlot(part);
}

bool CAnimBaseHead::LoadModel(const CResRef& name, ModelPart part) {
    bool loaded = false;
    if (part == ModelPart::Head) {
        UnloadModel(part);
        loaded = m_head.Load(name, "head");
    } else if (part == ModelPart::Body) {
        loaded = CAnimBase::LoadModel(name);
    }
    // A new body needs this as much as a new head does, since the old attachment was to the
    // previous body.
    if (loaded)
        AttachHead();
    return loaded;
}

void CAnimBaseHead::AttachHead() {
    if (Head() && Body())
        Head()->AttachToObject(Body(), "SPINBONE3", AttachKind::NoOrientation, AttachFlag::All);
}

void CAnimBaseHead::UnloadModel(ModelPart part) {
    if (part != ModelPart::Head) {
        CAnimBase::UnloadModel(part);
    } else if (Head()) {
        // Detached before it is freed, so that the body isn't left with a destroyed model hanging
        // on it.
        Head()->AttachToObject(nullptr, nullptr, AttachKind::NoOrientation, AttachFlag::All);
        m_head.m_pModel.reset();
    }
}

CZypObject* CAnimBaseHead::GetModel(ModelPart part) const {
    return part == ModelPart::Head ? Head() : part == ModelPart::Body ? Body() : nullptr;
}

bool CAnimBaseHead::SetAnimationVisemes(const float* weights, const uint8_t* visemes, const float* times,
                                        int count, float duration, bool cutscene) {
    // A slot without a model skips the call and its result is dropped, so this returns true even
    // with nothing loaded.
    for (Slot* slot : {&m_body, &m_head})
        slot->SetVisemes(weights, visemes, times, count, duration, cutscene);
    return true;
}

bool CAnimBaseHead::SaveModelAnimState(CResGFF* file, CResStruct* object) const {
    SavedFields fields = SavedFields(file, object).AddStruct("AnimState", 0);
    SaveRuns(Head(), fields, "Head");
    SaveRuns(m_pWeaponModel, fields, "Weapon");
    SaveRuns(Body(), fields, "Base");
    return true;
}

bool CAnimBaseHead::LoadModelAnimState(const CReplayAnimState& state) {
    ReplayRuns(Body(), state.base);
    ReplayRuns(Head(), state.head);
    ReplayRuns(m_pWeaponModel, state.weapon);
    return true;
}

bool CAnimBaseHead::FadeAlpha(float target, float seconds) {
    // The head's result is dropped: a creature without a separate head still succeeds if its body
    // does.
    m_head.FadeAlpha(target, seconds);
    return CAnimBase::FadeAlpha(target, seconds);
}

bool CAnimBaseHead::SetDecalTint(const Vector& color) {
    if (Head())
        Head()->SetLocalMaterialProperty(MaterialProperty::DecalMultiplier, color);
    return Head() != nullptr;
}

bool CAnimBaseHead::EnableBumpedOutShell(const CResRef& texture, float thickness) {
    if (Head())
        Head()->EnableRenderBumpedOut(CExoString(texture.GetResRefStr()).LowerCase().CStr(), thickness);
    return CAnimBase::EnableBumpedOutShell(texture, thickness);
}

bool CAnimBaseHead::DisableBumpedOutShell() {
    if (Head())
        Head()->DisableRenderBumpedOut();
    return CAnimBase::DisableBumpedOutShell();
}

bool CAnimBaseHead::EnableDistortion() {
    if (Head())
        Head()->EnableDistortion();
    return CAnimBase::EnableDistortion();
}

bool CAnimBaseHead::DisableDistortion() {
    if (Head())
        Head()->DisableDistortion();
    return CAnimBase::DisableDistortion();
}

bool CAnimBaseHead::RestoreTexture() {
    m_head.RestoreTexture();
    return CAnimBase::RestoreTexture();
}

bool CAnimBaseHead::RestoreEnvMap() {
    m_head.RestoreEnvMap();
    return CAnimBase::RestoreEnvMap();
}
