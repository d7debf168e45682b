/*
 * Holds one body model for a game object and passes placement, animation, highlight, alpha,
 * texture and distortion calls on to it. The slot m_body owns the model along with the texture and
 * environment map remembered for it; highlight and alpha live in the anim base itself, so loading
 * another model doesn't clear them. Calls that name a part and change its looks find their slot
 * through the virtual GetSlot, which lets a derived class add models without rewriting them.
 */
#include "game/animation/CAnimBase.h"

#include "engine/animation/AnimRun.h"
#include "game/Game.h"
#include "game/animation/CReplayAnimState.h"
#include "game/animation/ExpectedAnimation.h"
#include "game/app/CAppBase.h"
#include "game/effects/CInterpManager.h"
#include "game/effects/Fades.h"
#include "game/world/CRules.h"
#include "game/world/SavedFields.h"

namespace {

// Normalizing a shorter vector would divide by almost nothing. (0.00005, 0, 0), for example, is
// refused and the model keeps its facing.
constexpr float ShortestDirection = 1e-4f;
constexpr int NotifyAttached = 1;
constexpr int VisemeBytes = 6;

const char* ObjectNameOf(ModelKind kind) {
    switch (kind) {
    case ModelKind::Door:
        return "door";
    case ModelKind::VisualEffect:
        return "visualeffect";
    case ModelKind::Placeable:
        return "placeable";
    case ModelKind::Projectile:
        return "projectile";
    case ModelKind::Trigger:
        return "trigger";
    default:
        return "body";
    }
}

CExoString LowerCase(const CResRef& name) {
    return CExoString(name.GetResRefStr()).LowerCase();
}

// Roll is fixed at 0, so the model turns and tilts but never leans sideways. Both callers first
// test that the direction has a length.
Quaternion Facing(const Vector& direction) {
    const Vector unit = normalize(direction);
    return YawPitchRoll(Yaw(unit), Pitch(unit), 0);
}

} // namespace

// --- One model

bool CAnimBase::Slot::Load(const CResRef& name, const char* objectName) {
    m_pModel.reset(NewCZypObject(CExoString(name.GetResRefStr()).CStr(), objectName));
    // A texture remembered for the previous model is forgotten here, while the environment map and
    // its switch stay, so RestoreEnvMap can put them on the new model.
    m_cTextureName = CResRef();
    return m_pModel != nullptr;
}

// Unless a replacement is remembered, each mesh gets its own texture back.
bool CAnimBase::Slot::RestoreTexture() {
    if (m_pModel && m_cTextureName.IsValid())
        m_pModel->ReplaceTexture("", LowerCase(m_cTextureName).CStr());
    else if (m_pModel)
        m_pModel->RestoreTexture();
    return m_pModel != nullptr;
}

bool CAnimBase::Slot::RestoreEnvMap() {
    if (m_pModel)
        m_pModel->SetEnvironmentMap(m_bEnvMapOn ? LowerCase(m_cEnvMap).CStr() : "");
    return m_pModel != nullptr;
}

bool CAnimBase::Slot::SetVisemes(const float* weights, const uint8_t* visemes, const float* times, int count,
                                 float duration, bool cutscene) {
    if (!m_pModel)
        return false;
    // Stopping goes by the same name as starting, so a caller must pass the same cutscene value
    // both times.
    const char* name = cutscene ? "CStalk" : "talk";
    if (weights && visemes)
        m_pModel->PlayWeightedOutOfOrderAnimation(name, weights, visemes, times, count, duration,
                                                  VisemeBytes);
    else
        m_pModel->StopOutOfOrderAnimation(name);
    return true;
}

bool CAnimBase::Slot::FadeAlpha(float target, float seconds) {
    if (!m_pModel)
        return false;
    // The fade starts at the alpha that the model has now, so one begun halfway through another
    // doesn't jump. m_fAlpha isn't changed by it.
    App().m_pInterpManager->AddOrReplace(std::make_unique<CSafeInterpNode<float, CZypObject>>(
        m_pModel->GetModAlpha(), target, seconds, FadeCZypObjectAlpha, m_pModel.get()));
    return true;
}

// --- Models

CAnimBase::~CAnimBase() {
    // A virtual call in a destructor can't reach a derived class any more, so a derived class has
    // to unload its own models.
    CAnimBase::UnloadModel(ModelPart::Body);
}

CAnimBase::Slot* CAnimBase::GetSlot(ModelPart part) {
    return part == ModelPart::Body ? &m_body : nullptr;
}

bool CAnimBase::LoadModel(const CResRef& name, ModelPart) {
    // The old body goes first, so a failed load leaves the object with no body at all. The class
    // name keeps a derived UnloadModel out of this.
    CAnimBase::UnloadModel(ModelPart::Body);
    return m_body.Load(name, ObjectNameOf(m_nModelKind));
}

void CAnimBase::UnloadModel(ModelPart part) {
    if (part != ModelPart::Body)
        return;
    AttachToScene(nullptr);
    m_body.m_pModel.reset();
}

CZypObject* CAnimBase::GetModel(ModelPart) const {
    return Body();
}

bool CAnimBase::AttachToScene(CZypScene* scene) {
    return WithBody([&](CZypObject& body) { body.AttachToScene(scene, AttachFlag::All); });
}

// --- Placement

bool CAnimBase::SetPosition(const Vector& position) {
    return WithBody([&](CZypObject& body) { body.SetPosition(position); });
}

bool CAnimBase::SetPositionFar(const Vector& position) {
    return WithBody([&](CZypObject& body) { body.SetPositionFar(position); });
}

bool CAnimBase::SetOrientation(const Vector& direction) {
    return magnitude(direction) > ShortestDirection && SetOrientation(Facing(direction));
}

bool CAnimBase::SetOrientationFar(const Vector& direction) {
    return magnitude(direction) > ShortestDirection &&
           WithBody([&](CZypObject& body) { body.SetOrientationFar(Facing(direction)); });
}

bool CAnimBase::SetOrientation(const Quaternion& orientation) {
    return WithBody([&](CZypObject& body) { body.SetOrientation(orientation); });
}

Vector CAnimBase::GetPosition() const {
    return Body() ? Body()->GetPosition() : Vector{};
}

Vector CAnimBase::GetOrientation() const {
    // An unrotated model faces along y, so its rotation is applied to that axis. Without a body
    // the answer is the x axis, which is still a usable direction.
    return Body() ? Body()->GetOrientation() * yaxis : xaxis;
}

// --- Animations

bool CAnimBase::SetAnimation(AnimationId id, float speed, int flags, float startTime) {
    // The table's speed scales the one asked for: 1.5 in the table and 2 from the caller give 3.
    const float pace = g_pRules->m_animations.GetAnimSpeed(id) * speed;
    return Body() && PlayExpectedAnimation(*Body(), GetAnimationName(id).CStr(), pace, flags, startTime,
                                           DefaultTransition);
}

bool CAnimBase::SetAnimation(AnimationId id, float speed, int flags, ModelPart part) {
    return part == ModelPart::Body && SetAnimation(id, speed, flags);
}

CExoString CAnimBase::GetAnimationName(AnimationId id) const {
    return g_pRules->m_animations.GetAnimName(id);
}

float CAnimBase::GetAnimationLength(AnimationId id) const {
    // Stays 0 without a body. A length of 1.5 seconds comes out as 1500, and a negative one as 0.
    float seconds = 0;
    if (Body())
        Body()->GetAnimation(GetAnimationName(id).CStr(), nullptr, &seconds);
    return std::max(seconds, 0.0f) * 1000;
}

bool CAnimBase::IsAnimationPlaying(AnimationId id) const {
    return Body() && Body()->GetAnimation(GetAnimationName(id).CStr(), nullptr, nullptr);
}

bool CAnimBase::SetAnimationVisemes(const float* weights, const uint8_t* visemes, const float* times,
                                    int count, float duration, bool cutscene) {
    return m_body.SetVisemes(weights, visemes, times, count, duration, cutscene);
}

bool CAnimBase::SaveModelAnimState(CResGFF* file, CResStruct* object) const {
    SavedFields fields = SavedFields(file, object).AddStruct("AnimState", 0);
    if (!Body())
        return false;
    // Just the runs are copied; the position and orientation offsets keep their defaults, and
    // LoadModelAnimState sets none.
    const CReplayAnimState::ModelState runsOnly{.runs = CReplayAnimState::ModelState::Of(Body()).runs};
    runsOnly.Write(fields, "Base");
    return true;
}

bool CAnimBase::LoadModelAnimState(const CReplayAnimState& state) {
    return WithBody([&](CZypObject& body) { state.base.Replay(body); });
}

// --- Looks

bool CAnimBase::ShowHilite(const Vector& color) {
    // A lock freezes what is shown, yet the call still counts as a success. There must be a body:
    // Hilite and UnHilite test for it first.
    if (!m_bHiliteLocked) {
        m_vHilite = color;
        Body()->SetIllumination(color, NotifyAttached);
        // Colour and alpha travel in one call, so the current alpha goes along here and the
        // current highlight goes along in SetAlpha; otherwise either would undo the other.
        Body()->SetColorShifting(color, m_fAlpha, NotifyAttached);
    }
    return true;
}

bool CAnimBase::Hilite(const Vector& color, bool persistent) {
    // Remembered even without a body or under a lock, so a later UnHilite can show it. After a
    // persistent red and a passing white, UnHilite(false) brings red back and UnHilite(true) shows
    // zero.
    if (persistent) {
        m_vHiliteSaved = color;
        m_bHiliteSaved = true;
    }
    return Body() && ShowHilite(color);
}

bool CAnimBase::UnHilite(bool persistent) {
    if (persistent)
        m_bHiliteSaved = false;
    return Body() && ShowHilite(m_bHiliteSaved ? m_vHiliteSaved : Vector{});
}

bool CAnimBase::SetAlpha(float alpha) {
    // Kept even when no body is loaded; the next highlight then passes it on to the model.
    m_fAlpha = alpha;
    return WithBody([&](CZypObject& body) { body.SetColorShifting(m_vHilite, alpha, NotifyAttached); });
}

bool CAnimBase::FadeAlpha(float target, float seconds) {
    return m_body.FadeAlpha(target, seconds);
}

bool CAnimBase::SetDecalTint(const Vector& color) {
    return WithBody(
        [&](CZypObject& body) { body.SetLocalMaterialProperty(MaterialProperty::DecalMultiplier, color); });
}

bool CAnimBase::ReplaceTexture(const CResRef& from, const CResRef& to, bool remember, ModelPart part) {
    Slot* slot = GetSlot(part);
    if (!slot || !slot->m_pModel)
        return false;
    slot->m_pModel->ReplaceTexture(LowerCase(from).CStr(), LowerCase(to).CStr());
    // Just the new name is kept, not the one it replaced. Without remember, the change lasts until
    // RestoreTexture.
    if (remember)
        slot->m_cTextureName = to;
    return true;
}

bool CAnimBase::SetEnvMap(bool on, bool remember, const CResRef& map, ModelPart part) {
    Slot* slot = GetSlot(part);
    if (!slot || !slot->m_pModel)
        return false;
    slot->m_pModel->SetEnvironmentMap(on ? LowerCase(map).CStr() : "");
    if (remember) {
        slot->m_cEnvMap = map;
        slot->m_bEnvMapOn = on;
    }
    return true;
}

bool CAnimBase::RestoreTexture() {
    return m_body.RestoreTexture();
}

bool CAnimBase::RestoreEnvMap() {
    return m_body.RestoreEnvMap();
}

bool CAnimBase::EnableBumpedOutShell(const CResRef& texture, float thickness) {
    return WithBody(
        [&](CZypObject& body) { body.EnableRenderBumpedOut(LowerCase(texture).CStr(), thickness); });
}

bool CAnimBase::DisableBumpedOutShell() {
    return WithBody([](CZypObject& body) { body.DisableRenderBumpedOut(); });
}

bool CAnimBase::EnableDistortion() {
    return WithBody([](CZypObject& body) { body.EnableDistortion(); });
}

bool CAnimBase::DisableDistortion() {
    return WithBody([](CZypObject& body) { body.DisableDistortion(); });
}
