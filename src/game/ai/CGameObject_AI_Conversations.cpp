// How an object asks for a conversation, starts and ends it, and speaks in passing.

#include "core/base/CExoDebug.h"
#include "engine/scene/CZypCamera.h"
#include "game/Game.h"
#include "game/ai/CAIMaster.h"
#include "game/ai/CGameObject_AI.h"
#include "game/app/CWorldTimer.h"
#include "game/commands/CScriptEvent.h"
#include "game/conversation/CConversation.h"
#include "game/conversation/Speech.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/ObjectTemplate.h"

namespace {

// The parameters of the script event that asks for a conversation.
namespace Request {
// Strings and integers are numbered apart in an event, so both counts begin at 0.
// AIActionStartConversation writes these, and AcceptConversationRequest reads the dialogue and the
// bands.
enum { Dialogue = 0 };
enum { NotByPlayer = 0, Bands = 1 };
} // namespace Request

bool CanConverse(CGameObject* object) {
    return object && object->GetCGameObject_AI() && !object->GetDead() && object->IsActive();
}

CGameObject_AI* ConversationOwnerOf(const CGameObject_AI& participant) {
    CGameObject_AI* owner = FindAI(participant.m_oidConversationOwner);
    return owner && owner->GetConversation() ? owner : nullptr;
}

} // namespace

// Doesn't begin the talk itself: it brings the object within range and sends a request to the
// partner. When the action has to walk or wait first, its next turn starts again from the top, so
// the checks and the zoom are repeated.
int CGameObject_AI::AIActionStartConversation(CAIActionNode& node) {
    enum { Partner, Dialogue, Range, Delay, IgnoreWalls, Bands, Zoom };
    constexpr float ZoomedViewAngle = 55;
    const CObjectId self = m_pObject->GetId();
    const CObjectId partner = node.GetObjectID(Partner);
    if (CanConverse(m_pObject) && node.GetInteger(Zoom) && MainCamera())
        MainCamera()->SetViewAngle(ZoomedViewAngle);
    if (!CanConverse(m_pObject) || !CanConverse(FindObject(partner))) {
        SetLockOrientationToObject({});
        return ACTION_FAILED;
    }
    if (CConversation* own = GetConversation())
        own->Abort();
    const auto range = static_cast<float>(std::max(node.GetInteger(Range), 1));
    if (const auto result = Approach(node, partner, range, !node.GetInteger(IgnoreWalls)))
        return *result;

    CGameObject_AI* other = FindAI(partner);
    if (!other)
        return ACTION_FAILED;
    // A talk may follow a remark of the same script, but not a request for another talk.
    const auto isAboutToRemark = [](CObjectId speaker) {
        return AIMaster().HasEvent(speaker, ScriptEventType::OneLiner);
    };
    // The flag stands for remarks and talks alike, so the pending events tell which it is.
    // ACTION_IN_PROGRESS makes the action try again on its next turn.
    if (m_bDelayedConversation || other->m_bDelayedConversation)
        return isAboutToRemark(self) || isAboutToRemark(partner) ? ACTION_IN_PROGRESS : ACTION_FAILED;
    CResRef dialogue = node.GetString(Dialogue);
    const bool byPlayer = m_pObject->AsCPlayerCreature();
    // Only the player takes the partner's dialogue here. For others an empty name is sent as it
    // is, and StartConversation falls back to the template of the object that it is called on.
    if (byPlayer && !dialogue.IsValid())
        dialogue = other->GetConversationResref();
    if (byPlayer)
        Speech::Prepare(dialogue);

    CScriptEvent request(ScriptEventType::Conversation);
    request.SetString(Request::Dialogue, dialogue.GetResRefStr());
    request.SetInteger(Request::NotByPlayer, !byPlayer);
    request.SetInteger(Request::Bands, node.GetInteger(Bands));
    if (!AIMaster().SignalEvent(self, partner, std::move(request), node.GetInteger(Delay)))
        return ACTION_FAILED;
    // Set only once the request has been taken, since after a refused one no request would arrive
    // to clear the flags.
    m_bDelayedConversation = other->m_bDelayedConversation = true;
    return ACTION_COMPLETE;
}

// Pausing and resuming both set the count that holds the conversation.
int CGameObject_AI::AIActionHoldConversation(CAIActionNode& node) {
    // Any participant can hold the talk, but the count that matters is the owner's. Negative
    // numbers count as 0, which lets the talk go on.
    CGameObject_AI* owner = ConversationOwnerOf(*this);
    (owner ? owner : this)->m_nConversationWaitCount = std::max(node.GetInteger(0), 0);
    return ACTION_COMPLETE;
}

int CGameObject_AI::AIActionSpeakStrRef(CAIActionNode& node) {
    const CPlayerCreature* player = Player();
    DisplayFloatingText(CExoLocString(static_cast<uint32_t>(node.GetInteger(0))),
                        player ? player->GetId() : CObjectId(), player ? player->GetGender() : Gender::Male);
    return ACTION_COMPLETE;
}

void CGameObject_AI::AcceptConversationRequest(CObjectId requester, const CScriptEvent& request) {
    m_bDelayedConversation = false;
    if (CGameObject_AI* other = FindAI(requester))
        other->m_bDelayedConversation = false;
    m_oidLastSpeaker = requester;
    m_rConversation = request.GetString(Request::Dialogue);
    m_bConversationBands = request.GetInteger(Request::Bands) != 0;
}

bool CGameObject_AI::StartConversation(CObjectId partner, const CResRef& dialogue, int, bool bands) {
    CGameObject_AI* other = FindAI(partner);
    // Cleared before the checks, so a start that fails doesn't leave the object waiting and
    // blocked for new requests.
    m_bDelayedConversation = false;
    if (!other)
        return false;
    other->m_bDelayedConversation = false;
    // The first test also finds a one-liner that this object is still saying, since that is stored
    // in m_pConversation as well.
    if (GetConversation() || IsInConversation() || other->IsInConversation())
        return false;

    if (!dialogue.IsValid())
        CExoDebug::Warning(__LINE__, __FILE__,
                           "CGameObject_AI::StartConversation() - No conversation resref specified");
    const CResRef name = dialogue.IsValid() ? dialogue : GetConversationResref();
    std::unique_ptr<ConversationTree> tree = ConversationTree::Load(name);
    if (!tree)
        return false;
    const auto conversation =
        std::make_shared<CConversation>(name, std::move(tree), m_pObject->GetId(), partner, bands);
    // m_pConversation is only a weak pointer, so something else must own the conversation after
    // this method returns.
    AIMaster().AddConversation(conversation);
    m_pConversation = conversation;
    // A hold left from an earlier talk would stop this one, so it is reset before Start.
    m_nConversationWaitCount = 0;
    conversation->m_bAutoFace = m_bAutoFace;
    return conversation->Start();
}

void CGameObject_AI::StopConversation() {
    // The owner must be found first, because the lookup reads the id that the next line clears.
    const CGameObject_AI* owner = GetConversation() ? this : ConversationOwnerOf(*this);
    SetConversationOwner({});
    if (owner)
        owner->GetConversation()->Abort();
}

CConversation* CGameObject_AI::GetConversation() const {
    const std::shared_ptr<CConversation> conversation = m_pConversation.lock();
    // An ended conversation counts as none even while it still exists. The plain pointer doesn't
    // keep it alive, so it must not be stored.
    return conversation && !conversation->HasEnded() ? conversation.get() : nullptr;
}

bool CGameObject_AI::IsInConversation() const {
    const CGameObject_AI* owner = FindAI(m_oidConversationOwner);
    // An owner names itself as owner while its talk lasts. Once it clears that, as
    // StopConversation does, those who still hold its id are out of the talk too.
    return owner && owner->m_oidConversationOwner == m_oidConversationOwner;
}

CResRef CGameObject_AI::GetConversationResref() const {
    const bool speaks = m_pObject->AsCCreature() || m_pObject->AsCArtPlaceable();
    return speaks && m_pObject->m_pTemplate ? m_pObject->m_pTemplate->m_conversation : CResRef();
}

bool CGameObject_AI::GetConversationAlienVOSkip() const {
    const CConversation* conversation = GetConversation();
    return conversation && conversation->IsSayingLine() && conversation->GetCurrentEntry()->alienVoice;
}

bool CGameObject_AI::IsWaitingForVoiceOver() const {
    return GetConversation() && GetConversation()->IsWaitingForVoiceOver();
}

void CGameObject_AI::RunConversationOneLiner(const CExoString& dialogue, CObjectId listener, bool show) {
    m_bDelayedConversation = false;
    // While the object owns a running conversation the tree stays null, and no remark is made.
    std::unique_ptr<ConversationTree> tree = GetConversation() ? nullptr : ConversationTree::Load(dialogue);
    if (!tree)
        return;
    // The scripts of the line may ask about their conversation.
    const auto conversation =
        std::make_shared<CConversation>(dialogue, std::move(tree), m_pObject->GetId(), listener, false);
    // Not given to the AI master, unlike a full conversation: the local pointer keeps it alive
    // while the line is said, and GetConversation finds it through this member.
    m_pConversation = conversation;
    conversation->SayOneLiner(show);
}

float CGameObject_AI::DisplayFloatingText(const CExoLocString& text, CObjectId listener, uint8_t gender,
                                          const CExoString& voice, bool show) {
    const Speech::Line line{.speaker = m_pObject->GetId(), .text = text, .gender = gender, .voice = voice};
    return Speech::SayInPassing(line, listener, show);
}

bool CGameObject_AI::IsFloatingTextPlaying() const {
    // With an end at 5000000, the text is playing at 4999999 and over at 5000000. The starting
    // value of 0 means no text.
    return WorldTimer().GetSnapshotTime() < m_nFloatingTextEnd;
}
