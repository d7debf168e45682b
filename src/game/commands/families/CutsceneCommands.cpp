// Cut-scenes, with their props and stunts.

#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/animation/CAnimBase.h"
#include "game/animation/CAnimationSystem.h"
#include "game/campaign/CCampaign.h"
#include "game/combat/CCombat.h"
#include "game/combat/moves/CCutsceneMoveSystem.h"
#include "game/commands/families/Families.h"
#include "game/creatures/CCreature.h"
#include "sound/CExoSound.h"

#include <cmath>

namespace {

// Script commands that run the campaign's cut-scene mode, handle its props and steer the actors in
// it. AddCutsceneCommands() ties each handler to a command number, and a script's call then
// reaches the campaign, the sound system, combat's move system or the actor itself. The prop and
// stunt handlers do nothing unless a cut-scene is running, so a script has to start one before it
// loads props or moves actors. The handlers keep no state of their own: what they change lives in
// the campaign or on the object.
constexpr bool FromScript = true;

// --- The mode

void ExecuteCommandStartCutscene(CommandCall& call, CObjectId owner, std::optional<bool> bands,
                                 std::optional<float> yaw, std::optional<float> tolerance,
                                 std::optional<bool> quiet) {
    CCampaign* campaign = Campaign();
    if (!campaign)
        return;
    // This script starts its cut-scene inside another, which nothing else would end.
    if (call.ScriptName().Find("J03_EEN_CHUDACT") >= 0)
        campaign->EndCutscene(true, !FromScript, true);
    // A script that gives only the owner gets bands, no quiet, and AnyAngle for both yaw and
    // tolerance.
    campaign->StartCutscene(owner, bands.value_or(true), FromScript, yaw.value_or(CCampaign::AnyAngle),
                            tolerance.value_or(CCampaign::AnyAngle), quiet.value_or(false));
}

void ExecuteCommandEndCutscene(std::optional<bool> bands, std::optional<bool> snapBack) {
    // This check also guards the pointer. Campaign() is used untested after it, here and in the
    // handlers below, so IsCutsceneRunning() must stay false whenever there is no campaign.
    if (IsCutsceneRunning())
        Campaign()->EndCutscene(bands.value_or(true), FromScript, snapBack.value_or(true));
}

bool ExecuteCommandGetInCutsceneMode() {
    return IsCutsceneRunning();
}

// Reads the campaign's count, not the running state that ExecuteCommandGetInCutsceneMode() asks
// for, so the two answers come from different sources.
bool ExecuteCommandGetCutsceneFromScriptCommand() {
    return Campaign() && Campaign()->m_nScriptCutsceneCount > 0;
}

// Just 1 enables. Any other number, such as 0, 2 or -1, disables. It needs a campaign but no
// running cut-scene.
void ExecuteCommandCutsceneEnableAllTriggers(int32_t enable) {
    if (Campaign())
        Campaign()->CutsceneEnableAllTriggers(enable == 1);
}

void ExecuteCommandCutsceneWaitOnSoundReady(bool wait) {
    if (IsCutsceneRunning())
        Campaign()->CutsceneWaitOnSoundReady(wait);
}

// Has no check of the mode, so a script can start the sound before the cut-scene itself.
void ExecuteCommandStartCutsceneAudio(const CExoString& name) {
    g_pExoSound->PlayCutsceneAudio(name);
}

void ExecuteCommandCleanCutsceneMoveQueue() {
    Combat().m_pCutsceneMoveSystem->CleanCreatures();
    Combat().m_pCutsceneMoveSystem->Clear();
}

// --- Props

void ExecuteCommandCutscenePropLoad(const CResRef& model, const CExoString& tag) {
    // The tag given here is how the other prop commands name the prop, so loading comes before
    // them.
    if (IsCutsceneRunning())
        Campaign()->CutscenePropLoad(model, tag);
}

void ExecuteCommandCutscenePropUnload(const CExoString& tag) {
    if (IsCutsceneRunning())
        Campaign()->CutscenePropUnload(tag);
}

// The holder is named by text, like the prop, while the stunt commands take an object.
void ExecuteCommandCutscenePropAttach(const CExoString& tag, const CExoString& holder,
                                      const CExoString& node) {
    if (IsCutsceneRunning())
        Campaign()->CutscenePropAttach(tag, holder, node);
}

void ExecuteCommandCutscenePropDetach(const CExoString& tag) {
    if (IsCutsceneRunning())
        Campaign()->CutscenePropDetach(tag);
}

void ExecuteCommandCutscenePropSetPosition(const CExoString& tag, const Vector& position) {
    if (IsCutsceneRunning())
        Campaign()->CutscenePropSetPosition(tag, position);
}

void ExecuteCommandCutscenePropSetOrientation(const CExoString& tag, const Vector& degrees) {
    // The vector holds three angles, not a direction: x is yaw, y is pitch and z is roll. So (90,
    // 0, 0) is a yaw of 90 degrees.
    if (IsCutsceneRunning())
        Campaign()->CutscenePropSetOrientation(tag, YawPitchRoll(degrees.x, degrees.y, degrees.z));
}

void ExecuteCommandCutscenePropPlayAnimation(const CExoString& tag, const CExoString& animation, bool loop) {
    if (IsCutsceneRunning())
        Campaign()->CutscenePropPlayAnimation(tag, animation, loop);
}

// --- Stunts

// Null outside cut-scene mode too.
CZypObject* ModelInCutscene(CGameObject* actor, ModelPart part = ModelPart::Body) {
    // A missing actor, no running cut-scene, no models and a missing part all end in null, so
    // callers test only the result.
    const CAnimBase* models = actor && IsCutsceneRunning() ? actor->GetAnimBase() : nullptr;
    return models ? models->GetModel(part) : nullptr;
}

// The last number is taken from the script and ignored. A height that is left out counts as 1.
void ExecuteCommandCutsceneStuntAnimation(CObjectId actor, const CExoString& model,
                                          const CExoString& animation, bool loop, bool atOrigin, bool wait,
                                          std::optional<float> height, std::optional<float>) {
    if (IsCutsceneRunning())
        Campaign()->CutsceneStuntModelAnimation(actor, model, animation, loop, atOrigin, wait,
                                                height.value_or(1));
}

void ExecuteCommandCutsceneSetStuntPosition(CGameObject* actor, const Vector& position) {
    // A NaN or an infinity in one coordinate carries over into the squared length, so one test
    // covers all three. Coordinates so large that their squares overflow are refused too.
    if (actor && IsCutsceneRunning() && std::isfinite(magnitudesqr(position)))
        actor->SetPositionFar(position, 0);
}

void ExecuteCommandCutsceneSetStuntOrientation(CGameObject* actor, const Vector& direction) {
    if (!actor || !IsCutsceneRunning())
        return;
    // Creatures are tried first, since they need the second step below. Anything else with a
    // position is just turned, and an object that is neither stays as it is.
    if (CCreature* creature = actor->AsCCreature()) {
        // The dead, the dying and creatures whose orientation changes are switched off get this
        // step alone.
        creature->SetOrientation(direction, true);
        // A conversation's line makes its speakers face each other right after its script, and they would turn from
        // where they looked before.
        if (creature->m_bEnableOrientationChanges && !creature->IsDeadOrDying())
            creature->SetOrientationFar(creature->m_vDesiredOrientation);
    } else if (CGameObject_Positional* place = actor->GetCGameObject_Positional())
        place->SetOrientation(direction);
}

// Body and head are separate models, so each is switched on its own. A part the actor lacks is
// skipped.
void ExecuteCommandCutsceneForceAnimation(CGameObject* actor, bool on) {
    for (const ModelPart part : {ModelPart::Body, ModelPart::Head})
        if (CZypObject* model = ModelInCutscene(actor, part))
            on ? model->EnableInCutscene() : model->DisableInCutscene();
}

void ExecuteCommandCutsceneAnimScale(CGameObject* actor, float scale) {
    if (CZypObject* body = ModelInCutscene(actor))
        body->SetOverrideAnimScale(scale);
}

// The body's model serves only as the test for an actor in a cut-scene. The animation itself is
// looked up by actor, and 0 means there is none.
int32_t ExecuteCommandCutsceneGetObjectAnim(CGameObject* actor) {
    const CAnimation* animation = ModelInCutscene(actor) ? Animations().GetCurrentAnimation(actor) : nullptr;
    return animation ? static_cast<int32_t>(animation->m_nAnimationId) : 0;
}

float ExecuteCommandCutsceneGetObjectHeight(CGameObject* actor) {
    CZypObject* body = ModelInCutscene(actor);
    Vector hook{};
    return body && body->GetPartPosition("camerahook", &hook, nullptr) ? hook.z - actor->GetPosition().z : 0;
}

// --- Looking and facing

void ExecuteCommandSetLookAtObject(CGameObject* looker, CObjectId target) {
    constexpr float AnyDistance = 1000;
    if (!looker)
        return;
    // Only an invalid target reaches LookAt(). A valid one goes just to the orientation lock
    // below.
    if (CCreature* creature = looker->AsCCreature(); creature && !target.IsValid())
        creature->LookAt(target, AnyDistance);
    // Not an alternative to the step above: a creature with an invalid target goes through both.
    if (CGameObject_AI* ai = looker->GetCGameObject_AI())
        ai->SetLockOrientationToObject(target);
}

// Works outside cut-scenes too. While the flag is off, ExecuteCommandCutsceneSetStuntOrientation()
// leaves out its SetOrientationFar() step.
void ExecuteCommandEnableOrientationChanges(CCreature* creature, bool enable) {
    if (creature)
        creature->m_bEnableOrientationChanges = enable;
}

// --- These have no effect. Scripts that call them run on.

void ExecuteCommandCutsceneLoadRim(const CExoString&) {}
void ExecuteCommandCutsceneUnloadRim(const CExoString&) {}
void ExecuteCommandCutscenePlayAnimation(const CExoString&, const CExoString&) {}
void ExecuteCommandCutsceneResetZoomOnConversation(int32_t) {}

} // namespace

// Scripts name a command by its number, so a number that changes here would send their calls to
// another handler.
void AddCutsceneCommands(CommandTable& table) {
    table.Add(181, ExecuteCommandStartCutscene);
    table.Add(182, ExecuteCommandEndCutscene);
    table.Add(120, ExecuteCommandGetInCutsceneMode);
    table.Add(115, ExecuteCommandGetCutsceneFromScriptCommand);
    table.Add(332, ExecuteCommandCutsceneEnableAllTriggers);
    table.Add(363, ExecuteCommandCutsceneWaitOnSoundReady);
    table.Add(431, ExecuteCommandStartCutsceneAudio);
    table.Add(990, ExecuteCommandCleanCutsceneMoveQueue);

    table.Add(166, ExecuteCommandCutscenePropLoad);
    table.Add(169, ExecuteCommandCutscenePropUnload);
    table.Add(172, ExecuteCommandCutscenePropAttach);
    table.Add(177, ExecuteCommandCutscenePropDetach);
    table.Add(178, ExecuteCommandCutscenePropSetPosition);
    table.Add(179, ExecuteCommandCutscenePropSetOrientation);
    table.Add(180, ExecuteCommandCutscenePropPlayAnimation);

    table.Add(256, ExecuteCommandCutsceneStuntAnimation);
    table.Add(258, ExecuteCommandCutsceneSetStuntPosition);
    table.Add(259, ExecuteCommandCutsceneSetStuntOrientation);
    table.Add(293, ExecuteCommandCutsceneForceAnimation);
    table.Add(362, ExecuteCommandCutsceneAnimScale);
    table.Add(353, ExecuteCommandCutsceneGetObjectAnim);
    table.Add(351, ExecuteCommandCutsceneGetObjectHeight);

    table.Add(146, ExecuteCommandSetLookAtObject);
    table.Add(164, ExecuteCommandEnableOrientationChanges);

    // Registered although they do nothing, so that a script's call still finds a handler with
    // fitting parameters.
    table.Add(333, ExecuteCommandCutsceneLoadRim);
    table.Add(334, ExecuteCommandCutsceneUnloadRim);
    table.Add(189, ExecuteCommandCutscenePlayAnimation);
    table.Add(224, ExecuteCommandCutsceneResetZoomOnConversation);
}
