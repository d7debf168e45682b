/*
 * Runs the stunts and props of cutscenes. A stunt lends an animation set to the models of an
 * object in the world, while a prop is a model with an animation base of its own; both are records
 * in one list, stunts looked up by owner and props by tag. AddStuntModel plays an animation and
 * may hold the conversation, Update counts the animation's length down and lets the conversation
 * go, and the removing methods undo the rest. They take a record out of the list first and let it
 * live until they return, so its destructor, which takes the set off the models, runs last.
 */
#include "game/animation/CCutsceneStuntModelManager.h"

#include "core/base/CExoDebug.h"
#include "engine/animation/AnimRun.h"
#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/animation/CAnimBase.h"
#include "game/app/CAppBase.h"
#include "game/campaign/CCampaign.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/creatures/CCreature.h"
#include "game/world/CArea.h"

#include <algorithm>

namespace {

// Takes null, so the result of FindObject can be passed straight in. Null also comes back for an
// object without an animation base.
CZypObject* BodyOf(CGameObject* object) {
    return object && object->GetAnimBase() ? object->GetAnimBase()->GetModel() : nullptr;
}

bool Play(CZypObject& model, const char* animation, int flags) {
    return model.PlayAnimation(animation, 1, flags, 0, DefaultTransition, nullptr);
}

int StuntFlags(bool loop) {
    return loop ? AnimFlag::NoFadeIn : AnimFlag::NoFadeIn | AnimFlag::PlayOnce | AnimFlag::NeverReuse;
}

// 0 for an animation that the model doesn't have.
float LengthOf(CZypObject& model, const CExoString& animation) {
    float length = 0;
    model.GetAnimation(animation.CStr(), nullptr, &length);
    // A negative length becomes 0, which Update treats as already over, so a missing animation
    // can't hold the conversation.
    return std::max(length, 0.0f);
}

void LoadStuntAnimations(CZypObject& model, const CExoString& animationSet) {
    model.RemoveAddInAnimations(nullptr);
    model.LoadAddInAnimations(animationSet.CStr(), 0);
    model.EndLookAtAnimate();
    model.EnableAlwaysRender();
    model.EnableInCutscene();
    model.SetNeedsSpecialAnimReset();
    model.SetOverrideAnimScale(0);
}

void PrepareOwner(CGameObject& owner, float height) {
    if (CCreature* creature = owner.AsCCreature()) {
        if (height != CCutsceneStuntModelManager::KeepHeight) {
            // The reset comes first so that the new height isn't worked out from one that an
            // earlier stunt left behind. Remove resets it again.
            creature->ResetHeight();
            creature->NormalizeHeight(height);
        }
        creature->StopLipSync();
        creature->SetEmotion(ECreatureEmotions::All);
    }
    // A lock or a waiting action could otherwise turn or move the owner in the middle of the
    // stunt.
    if (CGameObject_AI* ai = owner.GetCGameObject_AI()) {
        ai->SetLockOrientationToObject({});
        ai->ClearAllActions();
    }
    owner.SetFlag(GameObjectFlag::Stunt, true);
}

void PlayStunt(CCutsceneStuntModel& stunt, const CExoString& animation, bool loop) {
    for (CZypObject* model : stunt.GetOwnerModels()) {
        // Each model is sent to its pause first, so one that then refuses the stunt isn't left in
        // whatever it played before.
        Play(*model, "pause", 0);
        // Only the body has to know the animation. A head that lacks it is passed over without a
        // message.
        if (Play(*model, animation.CStr(), StuntFlags(loop)) || model != stunt.GetModel())
            continue;
        const CExoString message = CExoString("Animator Cutscene: Model: ") + stunt.m_sAnimationSet +
                                   " Animation: " + animation + " NOT FOUND!";
        CExoDebug::Assert(__LINE__, __FILE__, message.CStr());
    }
}

void ReleaseConversation(CCutsceneStuntModel& stunt, CGameObject* speaker) {
    CGameObject_AI* ai = speaker ? speaker->GetCGameObject_AI() : nullptr;
    // The exchange stands first so that the flag is cleared even without a speaker. Each hold is
    // thus given back at most once, and the count can't fall below 0.
    if (std::exchange(stunt.m_bHoldsConversation, false) && ai && ai->m_nConversationWaitCount > 0)
        --ai->m_nConversationWaitCount;
}

void Warn(const char* text, const CResRef& model) {
    CExoDebug::Warning(__LINE__, __FILE__, (CExoString(text) + model.GetResRefStr()).CStr());
}

} // namespace

// Turns real seconds into the animation's own: speeds of 1.5 and 1 make 0.04 s into 0.06 s. A
// product under 0.05, such as 0.2 * 0.1 = 0.02, is ignored and the plain seconds count, so a
// countdown goes on for a model that stands almost still.
float AnimationStep(const CZypObject& model, float seconds) {
    constexpr float LeastSpeed = 0.05f;
    const float speed = model.GetAnimationSpeed() * model.GetBaseAnimationSpeed();
    return speed < LeastSpeed ? seconds : speed * seconds;
}

CCutsceneStuntModel::CCutsceneStuntModel() = default;

CCutsceneStuntModel::~CCutsceneStuntModel() {
    // The set of a style also has the animation in which he falls or lies.
    const CCreature* performer = FindCreature(m_oidOwner);
    if (!performer || !performer->IsDeadOrDying())
        for (CZypObject* model : GetOwnerModels())
            model->RemoveAddInAnimations(m_sAnimationSet.CStr());
    if (CGameObject* owner = m_bKeepOwnerActive ? nullptr : FindObject(m_oidOwner))
        owner->Deactivate(0);
}

// The owner is looked up by id each time, so a body that was replaced or deleted leaves no stale
// pointer here. For a stunt the answer can be null.
CZypObject* CCutsceneStuntModel::GetModel() const {
    return IsProp() ? m_pPropAnimBase->GetModel() : BodyOf(FindObject(m_oidOwner));
}

// The body comes first, then the head if it is a model of its own; otherwise each call would reach
// the same model twice. Empty for a prop and for an owner that is gone or has no body.
std::vector<CZypObject*> CCutsceneStuntModel::GetOwnerModels() const {
    CGameObject* owner = IsProp() ? nullptr : FindObject(m_oidOwner);
    CZypObject* body = BodyOf(owner);
    if (!body)
        return {};
    CZypObject* head = owner->GetAnimBase()->GetModel(ModelPart::Head);
    return head && head != body ? std::vector{body, head} : std::vector{body};
}

// --- Stunts

void CCutsceneStuntModelManager::AddStuntModel(CObjectId owner, const CExoString& animationSet,
                                               const CExoString& animation, CGameObject* speaker, bool loop,
                                               bool resetPlacement, bool holdConversation, float height) {
    CGameObject* object = IsCutsceneRunning() ? FindObject(owner) : nullptr;
    CZypObject* body = BodyOf(object);
    if (!body)
        return;
    CCutsceneStuntModel* stunt = FindStuntModelByOwner(owner);
    // One owner has one record, so a second stunt takes over the first one's set and its hold on
    // the conversation.
    if (!stunt) {
        stunt = m_records.emplace_back(std::make_unique<CCutsceneStuntModel>()).get();
        stunt->m_oidOwner = owner;
    }
    // A body that has been replaced since the last stunt has lost the set.
    if (stunt->m_sAnimationSet != animationSet || !body->IsAddInAnimationLoaded(animationSet.CStr())) {
        for (CZypObject* model : stunt->GetOwnerModels())
            LoadStuntAnimations(*model, animationSet);
    }
    stunt->m_sAnimationSet = animationSet;
    PrepareOwner(*object, height);
    if (resetPlacement) {
        // Only the model's placement is cleared. The owner's own position isn't touched here.
        body->SetPositionFar({});
        body->SetOrientation(Quaternion());
    }
    // Measured after the set has been loaded, since the animation may come from it. For a loop
    // this is the length of a single run.
    stunt->m_fHoldTime = LengthOf(*body, animation);
    // The exchange stands last, so the flag is raised only when a hold is really wanted. Two
    // holding stunts in a row for one owner pause the conversation once, which matches the single
    // release.
    if (speaker && holdConversation && !std::exchange(stunt->m_bHoldsConversation, true))
        Campaign()->CutscenePauseConversation();
    PlayStunt(*stunt, animation, loop);
}

CCutsceneStuntModel* CCutsceneStuntModelManager::FindStuntModelByOwner(CObjectId owner) const {
    // Props are passed over, so an id that names nobody can't find one of them.
    const auto found = std::ranges::find_if(
        m_records, [&](const auto& record) { return !record->IsProp() && record->m_oidOwner == owner; });
    return found == m_records.end() ? nullptr : found->get();
}

CCutsceneStuntModel* CCutsceneStuntModelManager::FindStuntModelByStuntTag(const CExoString& tag) const {
    const auto found = std::ranges::find(m_records, tag, &CCutsceneStuntModel::m_sStuntTag);
    return found == m_records.end() ? nullptr : found->get();
}

void CCutsceneStuntModelManager::DeleteStuntModelByStuntTag(const CExoString& tag) {
    const auto last = std::find_if(m_records.rbegin(), m_records.rend(),
                                   [&](const auto& record) { return record->m_sStuntTag == tag; });
    if (last == m_records.rend())
        return;
    // Moved out before the erase, which would otherwise destroy the record while its models are
    // still to be reset.
    const std::unique_ptr<CCutsceneStuntModel> record = std::move(*last);
    // A reverse iterator's base lies one place behind its element. For the last of three records
    // base() is place 3, and that of the next one is place 2, the record itself.
    m_records.erase(std::next(last).base());
    ReleaseConversation(*record, Campaign()->GetCutsceneObject());
    if (CGameObject* owner = FindObject(record->m_oidOwner))
        owner->SetFlag(GameObjectFlag::Stunt, false);
    // A prop gives no models here. It goes when its record, which owns its base, is destroyed at
    // the end.
    for (CZypObject* model : record->GetOwnerModels()) {
        Play(*model, "pause", AnimFlag::NeverReuse);
        model->DisableAlwaysRender();
        model->DisableInCutscene();
    }
}

// An animation of 1 s at double speed loses 0.2 s in a frame of 0.1 s, so the conversation is let
// go after about five frames. The record itself stays, and later releases do nothing because its
// flag is cleared.
void CCutsceneStuntModelManager::Update(CGameObject* speaker) {
    for (const auto& record : m_records) {
        if (record->m_fHoldTime > 0) {
            const CZypObject* model = record->GetModel();
            // Without a model the plain frame time counts, so the hold ends even when the owner
            // has vanished.
            record->m_fHoldTime -= model ? AnimationStep(*model, App().m_fFrameTime) : App().m_fFrameTime;
        }
        if (record->m_fHoldTime <= 0)
            ReleaseConversation(*record, speaker);
    }
}

void CCutsceneStuntModelManager::Clean(CGameObject* speaker) {
    while (!m_records.empty())
        Remove(m_records.begin(), speaker);
}

void CCutsceneStuntModelManager::CleanOwner(CObjectId owner, CGameObject* speaker) {
    const auto found = std::ranges::find(m_records, owner, &CCutsceneStuntModel::m_oidOwner);
    // Props are searched too, and the test for a valid id keeps a call without an owner from
    // removing one.
    if (owner.IsValid() && found != m_records.end())
        Remove(found, speaker);
}

void CCutsceneStuntModelManager::Remove(Records::iterator position, CGameObject* speaker) {
    // Out of the list before anything else is called. Since the record lives until the return, its
    // destructor also runs after the early return for a missing owner.
    const std::unique_ptr<CCutsceneStuntModel> record = std::move(*position);
    m_records.erase(position);
    ReleaseConversation(*record, speaker);
    // The fall of one who is dying has taken the stunt's place, and must come to its end.
    const CCreature* performer = FindCreature(record->m_oidOwner);
    const bool isFalling = performer && performer->GetStatus(Status::Dying);
    for (CZypObject* model : record->GetOwnerModels()) {
        if (!isFalling)
            Play(*model, nullptr, 0);
        model->DisableAlwaysRender();
        model->SetOverrideAnimScale(0);
    }
    CGameObject* owner = FindObject(record->m_oidOwner);
    if (!owner)
        return;
    owner->SetFlag(GameObjectFlag::Stunt, false);
    if (CCreature* creature = owner->AsCCreature()) {
        creature->SetPositionFar(creature->GetPosition(), true);
        creature->LoadSharedCombatStuntmodel();
        creature->SetPauseAnimation();
        creature->ResetHeight();
        // Comes after SetPauseAnimation, which would otherwise replace the pose of a dead
        // creature.
        if (creature->GetDead() && creature->m_pCombatAnimation)
            creature->m_pCombatAnimation->PlayDeadAnimation();
    }
}

// --- Props

CCutsceneStuntModel* CCutsceneStuntModelManager::FindProp(const CExoString& tag) const {
    // Gives null outside a cutscene and for a tag that belongs to a stunt, so the methods that use
    // it need no further test before they touch m_pPropAnimBase.
    CCutsceneStuntModel* record = IsCutsceneRunning() ? FindStuntModelByStuntTag(tag) : nullptr;
    return record && record->IsProp() ? record : nullptr;
}

bool CCutsceneStuntModelManager::LoadProp(const CResRef& model, const CExoString& tag) {
    // The area is needed for its scene. A tag that is already taken is refused, so the first prop
    // stays as it is.
    if (!IsCutsceneRunning() || !ActiveArea() || FindStuntModelByStuntTag(tag))
        return false;
    if (!model.IsValid()) {
        Warn("Invalid ResRef for stunt model prop: ", model);
        return false;
    }
    auto prop = std::make_unique<CCutsceneStuntModel>();
    prop->m_sStuntTag = tag;
    prop->m_pPropAnimBase = std::make_unique<CAnimBase>();
    if (!prop->m_pPropAnimBase->LoadModel(model)) {
        Warn("Failed to load model for stunt model prop ResRef : ", model);
        return false;
    }
    prop->GetModel()->EnableAlwaysRender();
    prop->m_pPropAnimBase->AttachToScene(ActiveArea()->GetScene());
    // Added only when everything has worked. On the earlier returns the unique_ptr deletes the
    // unfinished prop.
    m_records.push_back(std::move(prop));
    return true;
}

// True tells only that a cutscene is running, not that the tag was found.
bool CCutsceneStuntModelManager::UnloadProp(const CExoString& tag) {
    if (!IsCutsceneRunning())
        return false;
    DeleteStuntModelByStuntTag(tag);
    return true;
}

bool CCutsceneStuntModelManager::AttachProp(const CExoString& tag, const CExoString& targetTag,
                                            const CExoString& node) {
    CCutsceneStuntModel* prop = FindProp(tag);
    if (!prop)
        return false;
    CZypObject* carrier = nullptr;
    // Records go before objects of the world with the same tag. A record without a model ends the
    // search too, and the prop is then not attached.
    if (const CCutsceneStuntModel* record = FindStuntModelByStuntTag(targetTag))
        carrier = record->GetModel();
    else if (CGameObject* object = FindObject(Campaign()->FindObjectInTagLookup(targetTag.LowerCase())))
        carrier = BodyOf(object);
    else
        CExoDebug::Warning(__LINE__, __FILE__, "Could not find game object to attach prop!");
    // The second test is for a target tag that names the prop itself, which would hang the model
    // on itself.
    if (!carrier || carrier == prop->GetModel())
        return false;
    prop->GetModel()->AttachToObject(carrier, node.CStr(), AttachKind::Plain, AttachFlag::All);
    prop->m_sAttachNode = node;
    return true;
}

bool CCutsceneStuntModelManager::DetachProp(const CExoString& tag) {
    CCutsceneStuntModel* prop = FindProp(tag);
    if (!prop)
        return false;
    prop->GetModel()->AttachToObject(nullptr, nullptr, AttachKind::Plain, AttachFlag::All);
    prop->m_sAttachNode = "";
    return true;
}

bool CCutsceneStuntModelManager::SetPropPosition(const CExoString& tag, const Vector& position) {
    const CCutsceneStuntModel* prop = FindProp(tag);
    return prop && prop->m_pPropAnimBase->SetPositionFar(position);
}

bool CCutsceneStuntModelManager::SetPropOrientation(const CExoString& tag, const Quaternion& orientation) {
    const CCutsceneStuntModel* prop = FindProp(tag);
    return prop && prop->m_pPropAnimBase->SetOrientation(orientation);
}

// The result tells that the prop exists, not that its model knows the animation. The hold time is
// counted down by Update as for a stunt, but nothing here raises m_bHoldsConversation, so the
// conversation doesn't wait for it.
bool CCutsceneStuntModelManager::PlayPropAnimation(const CExoString& tag, const CExoString& animation,
                                                   bool loop) {
    CCutsceneStuntModel* prop = FindProp(tag);
    if (!prop)
        return false;
    // LoadProp keeps a prop only after its model has loaded, which is why the pointer is used
    // without a test.
    CZypObject& model = *prop->GetModel();
    model.EnableAlwaysRender();
    prop->m_fHoldTime = LengthOf(model, animation);
    Play(model, animation.CStr(), StuntFlags(loop));
    return true;
}
