// Cut-scene mode: what it takes from the player, and what scripts can do in it.

#include "game/campaign/CCampaign.h"

#include "core/base/CExoDebug.h"
#include "core/math/Scalars.h"
#include "core/script/CVirtualMachine.h"
#include "engine/FrameGlobals.h"
#include "engine/animation/AnimRun.h"
#include "engine/backend/Zyphra.h"
#include "engine/objects/Gob.h"
#include "engine/scene/CZypCamera.h"
#include "engine/scene/CZypScene.h"
#include "engine/scene/LightManager.h"
#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/animation/CCutsceneStuntModelManager.h"
#include "game/animation/CPlayerControl.h"
#include "game/app/AppTexts.h"
#include "game/app/CAppBase.h"
#include "game/cameras/CCamTransitionManager.h"
#include "game/cameras/CCameraKingdom.h"
#include "game/campaign/CampaignParts.h"
#include "game/conversation/CConversation.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/hud/floaties/CFloatyManager.h"
#include "game/hud/overlays/Prompts.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "game/world/CObjectStorage.h"
#include "game/world/aspects/CGameObject_SoundSource.h"
#include "sound/CExoSound.h"

#include <bit>
#include <cmath>

namespace {

// This area has so many figures that it keeps their levels of detail even in a cut-scene.
constexpr const char* CrowdedArea = "j04_city_core";
constexpr int CutsceneSoundSetMask = 31;

// The player gets his own call because his object type is PlayerCreature, not the Creature type
// that the loop asks for. StartCutscene comes here with CutsceneSoundSetMask, EndCutsceneMode with
// AllEntries.
void RestrictSoundSets(int mask) {
    for (CGameObject* creature : Objects().GetAll(ObjectType::Creature))
        creature->GetCGameObject_SoundSource()->DisableSoundSet(mask);
    Player()->m_pSoundSource->DisableSoundSet(mask);
}

void ShowGameplay(bool show) {
    Gui().ShowAllInGameGUIs(show, HudHiding::Cutscene);
    CFloatyManager::ShowAllElements(show, FloatyHiding::Cutscene);
    // While gameplay is shown, the area isn't asked at all. In a scene the levels of detail go off
    // unless the area's tag is CrowdedArea, so hiding needs an active area, which StartCutscene
    // checks beforehand.
    ZypSetGobLODEnabled(show || ActiveArea()->GetTag() == CrowdedArea);
    ZypSetRimLightFadeEnabled(show);
}

void MarkControl(bool inCutscene) {
    if (const auto& control = Player()->m_pPlayerControl)
        control->AsCPlayerControlCamRelative()->m_bCutsceneRunning = inCutscene;
}

// The angles are in degrees.
void TurnCamera(CZypCamera& camera, CPlayerCreature& player, float yaw, float tolerance) {
    const Vector centre = player.GetPosition();
    Vector offset = camera.GetPosition() - centre;
    offset.z = 0;
    // The remainder folds the difference into -180 to 180, so that angles on both sides of north
    // count as close. A camera at 350 with a wanted yaw of 10 gives 340, which becomes -20; with a
    // tolerance of 60 that is under 30, and the camera stays.
    if (std::abs(std::remainder(Yaw(offset) - yaw, 360.0f)) < tolerance / 2)
        return;

    Vector position = centre + YawPitchRoll(yaw, 0, 0) * Vector{0, magnitude(offset), 0};
    const auto& cameras = player.m_pCamTransitionManager;
    // The offset was flattened above, so the height has to come from elsewhere: from the kingdom
    // camera if the player has one, otherwise from where the camera is now.
    position.z = cameras && cameras->m_pKingdomCamera
                     ? cameras->m_pKingdomCamera->GetDesiredCameraHeight(false)
                     : camera.GetPosition().z;
    constexpr Vector Chest{0, 0, 1.4f};
    camera.SetPosition(position);
    camera.SetOrientation(CZypCamera::GetLookAtOrientation(centre + Chest - position, zaxis));
}

// The AI that runs the cut-scene's conversation, or null.
CGameObject_AI* ConversationOwner(CGameObject* object) {
    CGameObject_AI* ai = object ? object->GetCGameObject_AI() : nullptr;
    return ai && ai->GetConversation() ? ai : nullptr;
}

// Gives back one pause taken by CutscenePauseConversation. It is a count because the wait for
// sound and the hold of an animated camera can overlap, and each may return only its own. The test
// for more than zero keeps a surplus call from driving it negative.
void ResumeConversation(CGameObject* object) {
    if (CGameObject_AI* ai = ConversationOwner(object); ai && ai->m_nConversationWaitCount > 0)
        --ai->m_nConversationWaitCount;
}

} // namespace

CGameObject* CCampaign::GetCutsceneObject() const {
    return FindObject(m_oidCutsceneObject);
}

// Null without a player or without his transition manager. The camera still belongs to that
// manager, so callers mustn't keep or delete it.
CCutsceneCamera* CCampaign::GetCutsceneCameraBehavior() const {
    const bool hasCameras = m_pPlayer && m_pPlayer->m_pCamTransitionManager;
    return hasCameras ? m_pPlayer->m_pCamTransitionManager->m_pCutsceneCamera.get() : nullptr;
}

int CCampaign::GetDialogShotConstraintMinLength() const {
    constexpr int FirstLengthBit = 6;
    // The lengths are the eight bits from bit 6 upwards, and the lowest one set is the answer. For
    // 0x300 the shift leaves binary 1100, which gives 2. Zero is tested apart, because countr_zero
    // would return 8 for an empty byte.
    const auto lengths = static_cast<uint8_t>(m_nDialogShotConstraint >> FirstLengthBit);
    return lengths ? std::countr_zero(lengths) : 0;
}

// Scenes can nest: each call raises the count, and EndCutscene has to be called once for each.
// Only the first enters the mode; the rest of the body runs for every call, so an inner scene can
// change bands, panels and input.
void CCampaign::StartCutscene(CObjectId owner, bool bands, bool fromScript, float yaw, float tolerance,
                              bool quiet) {
    if (!m_pPlayer || !ActiveArea())
        return;
    // This has to come before the new owner is stored, since the models of the previous scene are
    // cleaned up with the object they were playing for.
    if (m_pStuntModels)
        m_pStuntModels->Clean(GetCutsceneObject());
    else
        m_pStuntModels = std::make_unique<CCutsceneStuntModelManager>();
    m_oidCutsceneObject = owner;
    m_nScriptCutsceneCount += fromScript;
    // Only the step from 0 to 1 may enter the mode. A nested scene would otherwise store the view
    // angle of the scene around it as the one to return to.
    if (++m_nCutsceneCount == 1)
        BeginCutsceneMode();

    CConversation::SetBandHeight(bands ? CConversation::ConversationBandHeight
                                       : CConversation::CutsceneBandHeight);
    if (bands && ++m_nLetterboxCount == 1)
        CConversation::ModifyNonConversationGUIs(false);
    if (!quiet)
        CConversation::ShowPanels();
    // Only a scene that is neither quiet nor banded takes the input away. EndCutsceneMode gives it
    // back without asking which kind of scene it was.
    if (!quiet && !bands) {
        App().EnableCombatInput(false);
        // The GUI has to get the input, so that a press can skip the cut-scene.
        m_pCutscene->input = std::make_unique<CInputTypeManager>(INPUT_GUI);
        m_pPlayer->SetStatus(Status::EvadeInput, true);
    }

    // AnyAngle in either argument leaves the camera where it is. The turn comes before the switch
    // to the cut-scene behaviour, so that the behaviour takes over from the new position.
    if (yaw != AnyAngle && tolerance != AnyAngle)
        TurnCamera(*m_pCamera, *m_pPlayer, yaw, tolerance);
    m_pPlayer->SetCameraBehavior(CameraType::Cutscene);
    m_pPlayer->SetStatus(Status::FocusMode, false);
    m_pPlayer->SetStatus(Status::HealingWithChi, false);
    m_pPlayer->SetStatus(Status::StatsChanged, true);
    ActiveArea()->ShowAllGroundPiles(0);
    RestrictSoundSets(CutsceneSoundSetMask);
    MarkControl(true);
}

float CCampaign::GetViewAngleBeforeCutscene() const {
    return m_pCutscene->viewAngle;
}

// Runs for the outermost scene only, with player and area already checked by StartCutscene. What
// is changed here and has to come back is restored in EndCutsceneMode.
void CCampaign::BeginCutsceneMode() {
    m_pPlayer->m_pAI->ClearAllActions();
    m_pPlayer->ClearPassiveSelection(true);
    m_pPlayer->RemoveBreadcrumbs();
    m_pPlayer->ResetPhysicalStates();
    m_pPlayer->StopHeartbeatFeedback();
    // Taken before the scene can change it, as CutsceneCameraAnimation may do. EndCutsceneMode
    // puts this value back.
    m_pCutscene->viewAngle = m_pCamera->GetViewAngle();
    ShowGameplay(false);
    // A hint would come back after the scene, which has changed what it was about.
    Gui().DeletePanel(Panel::TextAndImages);
}

// Undoes one StartCutscene. The flags should match those of that start, but the last end clears
// both side counts whatever it is told, so that a mismatch can't carry over into the next scene.
void CCampaign::EndCutscene(bool bands, bool fromScript, bool snapBack) {
    if (!IsInCutscene())
        return;
    const bool isLast = m_nCutsceneCount == 1;
    if (m_nLetterboxCount > 0 && (bands || isLast)) {
        m_nLetterboxCount = isLast ? 0 : m_nLetterboxCount - 1;
        if (isLast)
            CConversation::ModifyNonConversationGUIs(true);
    }
    // The flag counts as 0 or 1, and the lower bound keeps an end by a script from taking away a
    // start that no script made.
    m_nScriptCutsceneCount = isLast ? 0 : std::max(m_nScriptCutsceneCount - fromScript, 0);
    // Has to be noted now, because unloading resets the model. Unloading also takes the behaviour
    // off the camera, so a scene that still goes on needs its cut-scene behaviour set again below.
    const bool hadAnimatedCamera = m_pCutscene->cameraModel != nullptr;
    UnloadAnimatedCamera();
    // Done while m_oidCutsceneObject still names the scene's owner; EndCutsceneMode clears it. The
    // manager exists here because StartCutscene made it.
    m_pStuntModels->Clean(GetCutsceneObject());
    if (--m_nCutsceneCount == 0)
        EndCutsceneMode(snapBack);
    else if (hadAnimatedCamera)
        m_pPlayer->SetCameraBehavior(CameraType::Cutscene);
}

void CCampaign::EndCutsceneMode(bool snapBack) {
    // Comes first because a conversation still waiting for sound is found through
    // m_oidCutsceneObject, which is cleared further down. Afterwards its pause could no longer be
    // given back.
    CutsceneWaitOnSoundReady(false);
    CConversation::SetBandHeight(0);
    ShowGameplay(true);
    ActiveArea()->ShowAllGroundPiles(1);
    RestrictSoundSets(CGameObject_SoundSource::AllEntries);

    // The flag has to be down before the room's default camera behaviour is restored below. With
    // snapBack it is left as it was.
    if (const auto& cameras = m_pPlayer->m_pCamTransitionManager; cameras && !snapBack)
        cameras->m_bMayRestorePosition = false;
    m_pPlayer->m_fDestAlpha = 1; // What has faded him ends with the scene.
    m_pCamera->SetViewAngle(m_pCutscene->viewAngle);
    m_pPlayer->RestoreDefRoomCameraBehavior();
    m_oidCutsceneObject = {};

    // The script isn't dropped at once, since the next scene or talk may follow directly.
    // ForgetEndedScript watches this copy and drops it later.
    m_pCutscene->endedScript = m_cRegisteredScript;
    m_pCutscene->input.reset();
    m_pPlayer->SetStatus(Status::EvadeInput, false);
    App().EnableCombatInput(true);
    MarkControl(false);
    m_pPlayer->UpdateHeartbeatFeedback();
}

// Each pass lowers the scene count by one, so the loop ends with EndCutsceneMode. The registered
// script goes last, because that function still copies it.
void CCampaign::EndAllCutscenes() {
    while (IsInCutscene())
        EndCutscene(true, true, true);
    CutsceneEnableAllTriggers(true);
    m_cRegisteredScript = CResRef();
}

// A story may go on from one scene or talk to the next, and is then skipped as a whole. Once the hero is free, the
// script that is left of it has nothing more to skip.
void CCampaign::Cutscene::ForgetEndedScript() {
    constexpr float SecondsToGoOn = 0.5f;
    const InputClass input = App().m_eInputClass;
    const bool isFree = (input == InputClass::Exploration || input == InputClass::Combat) &&
                        !IsCutsceneRunning() && !Player()->m_pAI->m_bDelayedConversation;
    // The time has to be unbroken. After 0.4 seconds of freedom a new scene or a pending
    // conversation sets it back to 0, and the full half second starts again.
    secondsFree = isFree ? secondsFree + DeltaT : 0;
    if (!endedScript.IsValid() || secondsFree < SecondsToGoOn)
        return;
    // Another scene may have registered a script of its own in the meantime. That one has to stay,
    // so only an unchanged name is cleared.
    if (Campaign()->m_cRegisteredScript == endedScript)
        Campaign()->m_cRegisteredScript = CResRef();
    endedScript = CResRef();
}

// Has no test for a running scene, because ForgetEndedScript does its work after the end of one.
void CCampaign::UpdateCutscene() {
    Cutscene& cutscene = *m_pCutscene;
    if (cutscene.soundDeadline && RealTimer().GetSnapshotTime() > *cutscene.soundDeadline)
        CutsceneWaitOnSoundReady(false);
    // The condition itself counts the hold down by the time the animation has advanced. A hold
    // implies a loaded model, since UnloadAnimatedCamera drops both together.
    if (cutscene.cameraHold && (*cutscene.cameraHold -= AnimationStep(*cutscene.cameraModel, DeltaT)) <= 0) {
        cutscene.cameraHold.reset();
        ResumeConversation(GetCutsceneObject());
    }
    if (m_pStuntModels)
        m_pStuntModels->Update(GetCutsceneObject());
    cutscene.ForgetEndedScript();
}

void CCampaign::CutscenePauseConversation() {
    if (CGameObject_AI* ai = ConversationOwner(GetCutsceneObject()))
        ++ai->m_nConversationWaitCount;
}

// The deadline is for audio that never starts.
void CCampaign::CutsceneWaitOnSoundReady(bool wait) {
    constexpr uint64_t Patience = 5'000'000; // microseconds
    std::optional<uint64_t>& deadline = m_pCutscene->soundDeadline;
    // The deadline doubles as the sign that a pause is held. Waiting twice therefore pauses once
    // and merely moves the deadline five seconds on, and a release without a wait gives nothing
    // back.
    if (wait && !deadline)
        CutscenePauseConversation();
    else if (!wait && deadline)
        ResumeConversation(GetCutsceneObject());
    deadline = wait ? std::optional(RealTimer().GetSnapshotTime() + Patience) : std::nullopt;
}

// Disabling notes the triggers that were active, and enabling wakes just those, so a trigger that
// was already off stays off. A second disabling finds only the ones still active and adds them to
// the list.
void CCampaign::CutsceneEnableAllTriggers(bool enable) {
    std::vector<CObjectId>& disabled = m_pCutscene->disabledTriggers;
    if (enable) {
        // The list is emptied before its triggers are woken. It holds ids rather than pointers,
        // because a trigger may have gone in the meantime and is then passed over.
        for (const CObjectId id : std::exchange(disabled, {}))
            if (CGameObject* trigger = FindObject(id))
                trigger->SetFlag(GameObjectFlag::Active, true);
        return;
    }
    for (CGameObject* trigger : Objects().GetAll(ObjectType::Trigger)) {
        if (trigger->HasFlag(GameObjectFlag::Active)) {
            trigger->SetFlag(GameObjectFlag::Active, false);
            disabled.push_back(trigger->GetId());
        }
    }
}

void CCampaign::CutsceneCameraAnimation(const CExoString& model, const CExoString& animation, float viewAngle,
                                        bool loop, bool wait) {
    if (!IsInCutscene())
        return;
    Cutscene& cutscene = *m_pCutscene;
    // The same model, whatever the case of its name, is kept and just plays the next animation. A
    // new one is loaded before the old is let go, so a failed load leaves the running camera as it
    // was.
    if (!cutscene.cameraModel || !cutscene.cameraModelName.CompareNoCase(model)) {
        std::unique_ptr<CZypObject> loaded(NewCZypObject(model.CStr(), ""));
        if (!loaded)
            return CExoDebug::Assert(
                __LINE__, __FILE__,
                "CCampaign:CutsceneCameraAnimation could not load animated camera model.");
        UnloadAnimatedCamera();
        loaded->AttachToScene(m_pScene.get(), AttachFlag::All);
        cutscene.cameraModel = std::move(loaded);
        cutscene.cameraModelName = model;
    }
    CZypObject& rig = *cutscene.cameraModel;
    static_cast<Gob&>(rig).SetForceAnimate(1);
    m_pCamera->AttachToObject(&rig, "camerahook", AttachKind::Plain, 0);
    rig.PlayAnimation(animation.CStr(), 1, AnimFlag::NoFadeIn | (loop ? 0 : AnimFlag::PlayOnce), 0, 0,
                      nullptr);
    // Zero or less means that the view angle stays as it is.
    if (viewAngle > 0)
        m_pCamera->SetViewAngle(viewAngle);
    if (wait) {
        // A hold that is still running already has its pause, and it will be given back only once.
        // A second pause would leave the conversation waiting for good.
        if (!cutscene.cameraHold)
            CutscenePauseConversation();
        // The hold becomes the length of the animation. It starts at 0, so if no length is filled
        // in, the next UpdateCutscene ends it. A looping animation also holds the conversation for
        // just one length.
        rig.GetAnimationInfo(animation.CStr(), &cutscene.cameraHold.emplace(0), nullptr);
    }
}

void CCampaign::UnloadAnimatedCamera() {
    Cutscene& cutscene = *m_pCutscene;
    // The old value tells whether a pause was held. Without this, a scene cut short would leave
    // its conversation waiting.
    if (std::exchange(cutscene.cameraHold, std::nullopt))
        ResumeConversation(GetCutsceneObject());
    // The camera hangs on the model's hook, so it is released before the model is destroyed.
    if (cutscene.cameraModel)
        m_pCamera->SetBehavior(nullptr, false);
    cutscene.cameraModel.reset();
}

// The manager is made by the first StartCutscene. Calls before that are dropped without notice,
// here and in the prop methods below.
void CCampaign::CutsceneStuntModelAnimation(CObjectId owner, const CExoString& model,
                                            const CExoString& animation, bool loop, bool atOrigin,
                                            bool holdConversation, float height) {
    if (m_pStuntModels)
        m_pStuntModels->AddStuntModel(owner, model, animation, GetCutsceneObject(), loop, atOrigin,
                                      holdConversation, height);
}

void CCampaign::CutscenePropLoad(const CResRef& model, const CExoString& tag) {
    if (m_pStuntModels)
        m_pStuntModels->LoadProp(model, tag);
}

void CCampaign::CutscenePropUnload(const CExoString& tag) {
    if (m_pStuntModels)
        m_pStuntModels->UnloadProp(tag);
}

void CCampaign::CutscenePropAttach(const CExoString& prop, const CExoString& target, const CExoString& node) {
    if (m_pStuntModels)
        m_pStuntModels->AttachProp(prop, target, node);
}

void CCampaign::CutscenePropDetach(const CExoString& tag) {
    if (m_pStuntModels)
        m_pStuntModels->DetachProp(tag);
}

void CCampaign::CutscenePropSetPosition(const CExoString& tag, const Vector& position) {
    if (m_pStuntModels)
        m_pStuntModels->SetPropPosition(tag, position);
}

void CCampaign::CutscenePropSetOrientation(const CExoString& tag, const Quaternion& orientation) {
    if (m_pStuntModels)
        m_pStuntModels->SetPropOrientation(tag, orientation);
}

void CCampaign::CutscenePropPlayAnimation(const CExoString& tag, const CExoString& animation, bool loop) {
    if (m_pStuntModels)
        m_pStuntModels->PlayPropAnimation(tag, animation, loop);
}

// The script is taken off first, so that a second press doesn't skip the same sequence twice.
void CCampaign::RunRegisteredScript() {
    constexpr float NoticeSeconds = 1, FadeSeconds = 0.5f;
    if (!m_cRegisteredScript.IsValid() || !m_pPlayer)
        return;
    // The audio may be meant for several scenes, but not for what comes after them. An empty name only ends it.
    g_pExoSound->PlayCutsceneAudio("");
    // Up only while the script runs, so that code called from the script can tell a skip from an
    // ordinary run.
    m_bRunningRegisteredScript = true;
    // The member is emptied before the run, so a script that registers a successor keeps it. The
    // name goes into a local because RunScript takes a pointer to it.
    CExoString script = std::exchange(m_cRegisteredScript, CResRef()).GetResRefStr();
    Scripts().RunScript(&script, m_pPlayer->GetId(), 1);
    m_bRunningRegisteredScript = false;

    auto* notice = Gui().Open<CPanelCutsceneSkip>();
    notice->m_lXButton.m_Border.m_Params.SetFillImage("");
    notice->m_lXText.m_Text.m_Params.SetStrRef(AppText::SkipCutscene);
    // The notice removes itself after one second, while its fade to 0 takes half a second.
    notice->m_fSelfDestroyTimer = NoticeSeconds;
    notice->m_EventScheduler.AddEventFade(notice->m_fAlpha, 0, FadeStep, FadeSeconds, 0,
                                          GuiEventType::Replace);
}
