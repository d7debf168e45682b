// Conversations, and single lines that are spoken in passing.

#include "core/base/CExoDebug.h"
#include "game/Game.h"
#include "game/ai/CAIMaster.h"
#include "game/ai/CGameObject_AI.h"
#include "game/app/CAppBase.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/commands/CScriptEvent.h"
#include "game/commands/families/Families.h"
#include "game/conversation/CConversation.h"
#include "game/conversation/Speech.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "game/world/CRules.h"

namespace {

// Also used by FindOwner as its fallback. Without a player it yields a default id.
CObjectId ExecuteCommandGetPlayerConversationOwner() {
    return Player() ? Player()->m_pAI->m_oidConversationOwner : CObjectId();
}

// No object stands for the owner of the player's conversation.
CGameObject_AI* FindOwner(CObjectId owner) {
    // The lookup may find nothing, for instance when the player isn't in a conversation, so
    // callers have to test the result.
    return FindAI(owner.IsValid() ? owner : ExecuteCommandGetPlayerConversationOwner());
}

// Null goes in and null comes out, which lets callers pass the result of FindOwner or SelfAI
// straight in and test once at the end.
CConversation* ConversationOf(const CGameObject_AI* ai) {
    return ai ? ai->GetConversation() : nullptr;
}

// --- Actions

void ExecuteCommandActionStartConversation(CommandCall& call, CObjectId partner, const CExoString& dialogue,
                                           int32_t range, int32_t delay, int32_t ignoreWalls, bool noBands,
                                           int32_t zoom, std::optional<int32_t> extra) {
    CGameObject_AI* ai = call.CommandableAI();
    // Find gives the position of the text, so a script whose name contains it anywhere has its
    // request dropped, just as if there were no commandable AI.
    if (!ai || call.ScriptName().Find("J04_EUD_LIVDEM") >= 0)
        return;
    // An object at the queue-only level is raised to the low level before the action is added.
    // Objects at other levels keep theirs.
    if (ai->m_nAILevel == AI_LEVEL_QUEUE_ONLY)
        AIMaster().SetAILevel(ai->m_pObject, AI_LEVEL_LOW);
    // The order of these values is what the action will read, so it must not change on one side
    // alone. Negative range and delay become 0, noBands is turned round into an integer 1 or 0 for
    // "with bands", and a missing last argument counts as 1.
    ai->AddAction(ActionId::StartConversation, NewActionGroup, partner, dialogue, std::max(range, 0),
                  std::max(delay, 0), ignoreWalls, int32_t{!noBands}, zoom, extra.value_or(1));
}

// These are command numbers, not modes. Both are registered for
// ExecuteCommandActionPauseConversation, which tells them apart by call.Number().
enum PauseCommand { PauseAtOnce = 36, PauseInTurn = 205 };

// Leaving out the owner means the calling object. Passing an invalid owner is different: FindOwner
// then picks the owner of the player's conversation.
void ExecuteCommandActionPauseConversation(CommandCall& call, int32_t pause, std::optional<CObjectId> owner) {
    CGameObject_AI* ai = owner ? FindOwner(*owner) : call.SelfAI();
    // Command 36 writes the wait count directly, even on an AI that isn't commandable, and a pause
    // of -5 becomes 0. Command 205 queues an action instead, needs a commandable AI, and passes
    // the pause on unclamped.
    if (ai && call.Number() == PauseAtOnce)
        ai->m_nConversationWaitCount = std::max(pause, 0);
    else if (ai && ai->m_bCommandable)
        ai->AddAction(ActionId::PauseConversation, NewActionGroup, pause);
}

// Resuming has just the queued form, so it waits its turn behind actions added earlier, and it
// needs a commandable AI.
void ExecuteCommandActionResumeConversation(CommandCall& call, int32_t value) {
    if (CGameObject_AI* ai = call.CommandableAI())
        ai->AddAction(ActionId::ResumeConversation, NewActionGroup, value);
}

void ExecuteCommandActionSpeakStrRef(CommandCall& call, int32_t text) {
    if (CGameObject_AI* ai = call.CommandableAI())
        ai->AddAction(ActionId::SpeakStrRef, NewActionGroup, text);
}

// --- Starting and stopping

bool CanConverse(const CGameObject_AI* ai) {
    // The life check applies to players alone; for other objects, having an AI is enough. A null
    // AI leaves player null and fails in the return below.
    const CPlayerCreature* player = ai ? ai->m_pObject->AsCPlayerCreature() : nullptr;
    return ai && !(player && player->IsDeadOrDying());
}

// Does nothing outside a fight, so Begin can call it without asking first.
void BreakOffPlayersFight() {
    if (!App().IsPlayerInCombatState())
        return;
    App().DeactivatePlayerCombatAreas();
    if (Player()->m_pCombatAnimation)
        Player()->m_pCombatAnimation->Reset();
}

// The player never owns a conversation: of the two, the other one does.
bool Begin(CGameObject_AI& self, CGameObject_AI& partner, const CResRef& dialogue) {
    // Both sides lose their queued actions and the fight ends before the conversation is started.
    // If StartConversation then fails, none of this is put back.
    self.ClearAllActions();
    partner.ClearAllActions();
    BreakOffPlayersFight();
    // Testing the partner is enough. If the partner is the player, self owns; otherwise the
    // partner does, which covers a player as self as well as two objects of which neither is the
    // player.
    const bool withPlayer = partner.m_pObject->AsCPlayerCreature();
    CGameObject_AI& owner = withPlayer ? self : partner;
    const CGameObject_AI& other = withPlayer ? partner : self;
    // The dialogue and the bands come from self even when the partner is the owner. With a blank
    // name, self.m_rConversation is used, so that field has to be set beforehand.
    return owner.StartConversation(other.m_pObject->GetId(), dialogue.IsValid() ? dialogue : self.m_rConversation,
                                   0, self.m_bConversationBands);
}

// Returns true once the conversation has started. Every other way out, save for a missing AI on
// the caller, first releases the orientation locks.
bool ExecuteCommandBeginConversation(CommandCall& call, CObjectId partnerId, const CResRef& dialogue) {
    // A name is reported but not discarded: it is still handed to Begin, which prefers it to the
    // stored conversation.
    if (dialogue.IsValid())
        CExoDebug::Assert(__LINE__, __FILE__,
                          "You can no longer pass a nonblank resref in the script command BeginConversation()");
    CGameObject_AI* self = call.SelfAI();
    if (!self)
        return false;
    // Without a partner, the one who last spoke to this object is taken. That id may be invalid
    // too, in which case CanConverse refuses the null AI.
    if (!partnerId.IsValid())
        partnerId = self->m_oidLastSpeaker;
    CGameObject_AI* partner = FindAI(partnerId);
    // The order matters: Begin takes references, and the two checks before it rule out null.
    if (CanConverse(self) && CanConverse(partner) && Begin(*self, *partner, dialogue))
        return true;
    // After a failure neither side should stay turned towards the other. The AIs are looked up by
    // id, so a partner that doesn't exist is simply skipped.
    for (const CObjectId id : {call.SelfId(), partnerId})
        if (CGameObject_AI* ai = FindAI(id))
            ai->SetLockOrientationToObject({});
    return false;
}

void ExecuteCommandStopConversation(CommandCall& call) {
    if (CGameObject_AI* ai = call.SelfAI())
        ai->StopConversation();
}

// --- Single lines

void ExecuteCommandSpeakOneLinerConversation(CommandCall& call, CResRef dialogue, std::optional<bool> show) {
    CGameObject_AI* ai = call.SelfAI();
    // One line at a time: while an earlier one is pending, or while the object owns its own
    // conversation, the request is dropped.
    if (!ai || ai->m_bDelayedConversation || ai->m_oidConversationOwner == call.SelfId())
        return;
    if (!dialogue.IsValid())
        dialogue = ai->GetConversationResref();
    // This return comes before the pending flag is set. Otherwise an object without a dialogue
    // would block its later lines.
    if (!dialogue.IsValid())
        return;
    ai->m_bDelayedConversation = true;
    Speech::Prepare(dialogue);
    // The line isn't spoken in this call. The object signals itself an event with the dialogue's
    // name as string 0 and the show switch as integer 0, which is 1 when the script leaves it out.
    CScriptEvent event(ScriptEventType::OneLiner);
    event.SetString(0, dialogue.GetResRefStr());
    event.SetInteger(0, show.value_or(true));
    AIMaster().SignalEvent(call.SelfId(), call.SelfId(), std::move(event));
}

// The area says what its object can't.
void ExecuteCommandBarkString(CGameObject* speaker, int32_t text) {
    // An object without an AI gives way to its area, and a missing object to the active area.
    if (!speaker || !speaker->GetCGameObject_AI())
        speaker = speaker ? speaker->GetArea() : ActiveArea();
    const CPlayerCreature* player = Player();
    // The fallback may have found no area, so the speaker is tested again. The player is needed
    // for the id and gender that go with the text.
    if (speaker && player)
        speaker->GetCGameObject_AI()->DisplayFloatingText(CExoLocString(static_cast<uint32_t>(text)),
                                                          player->GetId(), player->GetGender());
}

// A missing speaker answers true, unlike in GetIsInConversation, where a missing object answers
// false.
bool ExecuteCommandBarkStringPlaying(CGameObject_AI* speaker) {
    return !speaker || speaker->IsFloatingTextPlaying();
}

// The game has no such box. Scripts that ask for it run on.
void ExecuteCommandDialogBox(int32_t, int32_t, const CExoString&, const CExoString&) {}

// --- Asking

bool ExecuteCommandGetIsInConversation(CGameObject_AI* ai) {
    return ai && ai->IsInConversation();
}

// Names the conversation that is running, so it is blank when the owner has none.
// GetObjectConversationResref asks the AI instead and needs no running conversation.
CExoString ExecuteCommandGetConversationResref(CObjectId owner) {
    const CConversation* conversation = ConversationOf(FindOwner(owner));
    return conversation ? conversation->GetResRef().GetResRefStr() : "";
}

CExoString ExecuteCommandGetObjectConversationResref(CObjectId owner) {
    const CGameObject_AI* ai = FindOwner(owner);
    return ai ? ai->GetConversationResref().GetResRefStr() : "";
}

// Reads the same field that Begin falls back on when it is given no dialogue.
CExoString ExecuteCommandGetLastConversation(CommandCall& call) {
    const CGameObject_AI* ai = call.SelfAI();
    return ai ? ai->m_rConversation.GetResRefStr() : "";
}

CObjectId ExecuteCommandGetLastSpeaker(CommandCall& call) {
    const CGameObject_AI* ai = call.SelfAI();
    return ai ? ai->m_oidLastSpeaker : CObjectId();
}

CObjectId ExecuteCommandGetOneLinerSpeaker(CommandCall& call) {
    const CConversation* conversation = ConversationOf(call.SelfAI());
    return conversation ? conversation->m_oidSpeaker : CObjectId();
}

// The object argument is ignored; the number comes from the calling object's conversation, and is
// 0 without one.
int32_t ExecuteCommandGetConversationNumber(CommandCall& call, CObjectId) {
    const CConversation* conversation = ConversationOf(call.SelfAI());
    return conversation ? conversation->m_nDesignerNumber : 0;
}

CObjectId ExecuteCommandGetConversationOwnerForCamera(CommandCall& call) {
    const CGameObject_AI* ai = call.SelfAI();
    const CConversation* conversation = ConversationOf(ai);
    // A running conversation decides alone, even if its camera owner is invalid. The value stored
    // on the AI counts just when there is no conversation.
    const CObjectId owner = conversation ? conversation->GetOwnerForCamera() : ai ? ai->m_oidCameraOwner : CObjectId();
    // An invalid owner is replaced by the calling object, as long as that exists.
    return owner.IsValid() || !call.Self() ? owner : call.SelfId();
}

int32_t ExecuteCommandGetEmotions(CGameObject_AI* target, std::optional<CGameObject_AI*> judge) {
    // A missing target stands for the player's faction. A judge that is left out or null is
    // replaced by the target's own faction, so the faction is then asked about itself.
    const int faction = target ? target->m_nFaction : Faction::Player;
    return g_pRules->m_factions.GetReputation(judge && *judge ? (*judge)->m_nFaction : faction, faction);
}

// --- Staging

void ExecuteCommandSetConversationAutoFace(CommandCall& call, bool on) {
    CGameObject_AI* ai = call.SelfAI();
    // The switch goes to one place: the running conversation if there is one, otherwise the AI. A
    // change made during a conversation thus leaves the AI's own setting alone.
    if (CConversation* conversation = ConversationOf(ai))
        conversation->m_bAutoFace = on;
    else if (ai)
        ai->m_bAutoFace = on;
}

void ExecuteCommandSetConversationOwnerForCamera(CommandCall& call, CObjectId owner) {
    CGameObject_AI* ai = call.SelfAI();
    // The same choice as in GetConversationOwnerForCamera, so a value set here is read back from
    // the same place while the conversation's state is unchanged.
    if (CConversation* conversation = ConversationOf(ai))
        conversation->SetOwnerForCamera(owner);
    else if (ai)
        ai->m_oidCameraOwner = owner;
}

void ExecuteCommandSetCreatureEmotionalState(CCreature* creature, ECreatureEmotions emotion) {
    if (creature)
        creature->SetEmotion(emotion, 1);
}

// A missing creature gives -1 rather than 0, so that it isn't taken for an emotion numbered 0.
int32_t ExecuteCommandGetCreatureEmotionalState(CCreature* creature) {
    return creature ? static_cast<int32_t>(creature->m_nEmotion) : -1;
}

} // namespace

// A list of numbers in braces shares one function. The pause command looks at which number was
// called; GetEmotions treats its three alike.
void AddConversationCommands(CommandTable& table) {
    table.Add(204, ExecuteCommandActionStartConversation);
    table.Add({PauseAtOnce, PauseInTurn}, ExecuteCommandActionPauseConversation);
    table.Add(206, ExecuteCommandActionResumeConversation);
    table.Add(240, ExecuteCommandActionSpeakStrRef);
    table.Add(255, ExecuteCommandBeginConversation);
    table.Add(133, ExecuteCommandStopConversation);

    table.Add(417, ExecuteCommandSpeakOneLinerConversation);
    table.Add(671, ExecuteCommandBarkString);
    table.Add(672, ExecuteCommandBarkStringPlaying);
    table.Add(944, ExecuteCommandDialogBox);

    table.Add(445, ExecuteCommandGetIsInConversation);
    table.Add(116, ExecuteCommandGetPlayerConversationOwner);
    table.Add(503, ExecuteCommandGetConversationResref);
    table.Add(117, ExecuteCommandGetObjectConversationResref);
    table.Add(711, ExecuteCommandGetLastConversation);
    table.Add(254, ExecuteCommandGetLastSpeaker);
    table.Add(252, ExecuteCommandGetOneLinerSpeaker);
    table.Add(113, ExecuteCommandGetConversationNumber);
    table.Add(114, ExecuteCommandGetConversationOwnerForCamera);
    table.Add({235, 236, 237}, ExecuteCommandGetEmotions);

    table.Add(39, ExecuteCommandSetConversationAutoFace);
    table.Add(112, ExecuteCommandSetConversationOwnerForCamera);
    table.Add(282, ExecuteCommandSetCreatureEmotionalState);
    table.Add(283, ExecuteCommandGetCreatureEmotionalState);
}
