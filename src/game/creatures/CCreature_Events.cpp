/*
 * Receives the events sent to a creature and turns them into state changes and script runs.
 * CCreature::EventHandler drops everything while the creature has no area, takes over the payload
 * that the event calls for, and passes script events on to OnScriptEvent. Death arrives there as
 * two events, Died and Dead; either may start the fade of the corpse, and Dead may also book a
 * body bag that comes back later as an event of its own. Talk can be posted again while voices
 * load, with one retry counter in the creature for conversations and one-liners.
 */
#include "core/base/CExoDebug.h"
#include "core/base/Log.h"
#include "game/Game.h"
#include "game/ai/CAIMaster.h"
#include "game/ai/CForcedAction.h"
#include "game/ai/CGameObject_AI.h"
#include "game/app/CAppBase.h"
#include "game/commands/CScriptEvent.h"
#include "game/creatures/Surroundings.h"
#include "game/effects/visual/CDyingEffects.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "game/world/things/CGroundPile.h"

namespace {

// At a delay of 1 millisecond, 300 retries ask for 300 milliseconds of waiting in all.
constexpr int MostVoiceOverRetries = 300;
constexpr uint32_t VoiceOverRetryDelay = 1; // in milliseconds
constexpr uint32_t BodyBagDelay = 6000;
constexpr int NoHead = 7; // the row of the table of heads for a beheaded creature

// Of the table "dyingType". The times are milliseconds.
enum class FadeColumn { BodyStays = 1, Delay = 2, Duration = 3, StartsWithDying = 6 };

// Cancels the actions of the given group whatever the forced action is, but moves the creature
// just when that succeeds and the action is MoveToPoint. The action is freed on return, so
// ForceMoveToPoint must not keep the reference.
void RunForcedAction(CCreature& creature, std::unique_ptr<CForcedAction> action) {
    if (!action) {
        CExoDebug::Assert(
            __LINE__, __FILE__,
            "CCreature::EventHandler processing an event without a CForcedAction when one is expected.");
    } else if (creature.m_pAI->CancelAction(action->m_nGroupId) &&
               action->m_nActionId == ActionId::MoveToPoint) {
        creature.ForceMoveToPoint(*action);
    }
}

// True when the event has been posted again, to give the voices of that object's conversation time to load.
bool WaitForVoices(CCreature& creature, CGameObject* speaker, const CScriptEvent& event, CObjectId caller) {
    const CGameObject_AI* ai = speaker ? speaker->GetCGameObject_AI() : nullptr;
    if (ai && ai->IsWaitingForVoiceOver()) {
        if (creature.m_nVoiceOverRetries < MostVoiceOverRetries) {
            // The event comes back under the same caller and runs its handler from the top. A
            // handler must therefore return at once on true, before it has changed anything.
            AIMaster().SignalEvent(caller, creature.GetId(), event, VoiceOverRetryDelay);
            ++creature.m_nVoiceOverRetries;
            return true;
        }
        const CExoString message =
            "Please tell the voice-over programmer. Sound bank still NOT primed after " +
            CExoString(MostVoiceOverRetries) + " attempts, continuing without VO.";
        CExoDebug::Assert(__LINE__, __FILE__, message.CStr());
    }
    // Ready voices and used-up retries both end here. Without the reset, the next talk would start
    // with the spent count.
    creature.m_nVoiceOverRetries = 0;
    return false;
}

// Integer 0 of the event picks whose voices are awaited: the caller's if it is not 0, else the
// creature's own. The request is accepted before the script runs.
void OnConversation(CCreature& creature, const CScriptEvent& event, CObjectId caller) {
    const bool callersConversation = event.GetInteger(0) != 0;
    if (WaitForVoices(creature, callersConversation ? FindObject(caller) : &creature, event, caller))
        return;
    creature.m_pAI->AcceptConversationRequest(caller, event);
    if (creature.GetScript(ScriptSlot::OnConversation))
        creature.RunScript(ScriptSlot::OnConversation);
    else
        creature.RunScript(DefaultConversationScript);
}

void OnOneLiner(CCreature& creature, const CScriptEvent& event, CObjectId caller) {
    if (WaitForVoices(creature, &creature, event, caller))
        return;
    creature.m_pAI->m_bDelayedConversation = false;
    creature.m_pAI->RunConversationOneLiner(event.GetString(0), Player() ? Player()->GetId() : CObjectId(),
                                            event.GetInteger(0) != 0);
}

// A creature's way of dying says whether its body fades, and from which of the two events on.
void StartCorpseFade(CCreature& creature, bool dying) {
    const TableRow appearance = creature.GetAppearanceRow();
    if (!appearance.Has("DeathType"))
        return;
    const CDyingEffects::Row way = App().m_pDyingEffects->GetRow(appearance.Int("DeathType"));
    // With StartsWithDying at 1, the call from OnDied passes and the one from RemoveCorpse
    // returns; at 0 it is the other way round. So a row starts its fade from one of the two
    // events, not from both.
    if (way[FadeColumn::BodyStays] != 0 || (way[FadeColumn::StartsWithDying] != 0) != dying)
        return;
    creature.m_bDeathFade = true;
    // At world time 10000, a delay of 2000 and a duration of 3000 give a fade from 12000 to 15000.
    creature.m_nDeathFadeStartMs = WorldMilliseconds() + way[FadeColumn::Delay];
    creature.m_nDeathFadeEndMs = creature.m_nDeathFadeStartMs + way[FadeColumn::Duration];
}

void OnDied(CCreature& creature, CObjectId killer) {
    creature.m_oidLastKiller = killer;
    // The pile is in place before the OnDeath script runs. GetArea needs no check here, because
    // EventHandler has turned away creatures without an area.
    if (!creature.IsPlayer() && creature.m_cInventory.GetCount() > 0) {
        CGroundPile& pile = creature.GetArea()->AddGroundPile();
        pile.Init(&creature.m_cInventory, creature.GetPosition(), creature.GetOrientation());
        pile.Activate();
    }
    creature.RunScript(ScriptSlot::OnDeath);
    // Read after the script, so a change that OnDeath makes to the flag still counts for this
    // death.
    if (creature.m_bUseDefaultDeath)
        StartCorpseFade(creature, true);
}

// A fade that began with dying is still marked in m_bDeathFade, since StartCorpseFade then returns
// without touching it. So a body that fades from either event gets no bag.
void RemoveCorpse(CCreature& creature) {
    StartCorpseFade(creature, false);
    const CExoString bodyBag = creature.GetAppearanceRow().Text("BodyBagModel");
    if (!creature.m_bDeathFade && !bodyBag.IsEmpty()) {
        AIMaster().AddEventDeltaTime(0, BodyBagDelay, creature.GetId(), creature.GetId(),
                                     EVENT_SPAWN_BODY_BAG,
                                     CAIVariantData(std::make_unique<CResRef>(bodyBag)));
    }
}

void OnDead(CCreature& creature) {
    const bool byDeathEffect = creature.GetStatus(Status::KilledByDeathEffect);
    creature.SetStatus(Status::KilledByDeathEffect, false);
    // A default death removes the corpse unless a death effect was the killer. Any other death
    // leaves the corpse alone unless the head is gone. The OnDead script runs in all these cases.
    if (creature.m_bUseDefaultDeath && !byDeathEffect) {
        RemoveCorpse(creature);
    } else if (!creature.m_bUseDefaultDeath && creature.m_nHeadType == NoHead) {
        LogLine("ON_DEAD: Fading out Headless bodies!\n");
        RemoveCorpse(creature);
    }
    creature.RunScript(ScriptSlot::OnDead);
}

// The player takes none of these.
void OnNonPlayerEvent(CCreature& creature, ScriptEventType type, CObjectId caller) {
    switch (type) {
    case ScriptEventType::Perceived:
        creature.RunScript(ScriptSlot::OnPerception);
        break;
    case ScriptEventType::LostSight:
        creature.RunScript(ScriptSlot::OnPerceptionVan);
        break;
    case ScriptEventType::Spawned:
        creature.RunScript(ScriptSlot::OnSpawn);
        creature.m_pAI->m_nPriorActivation = 1;
        break;
    case ScriptEventType::Clicked:
        if (Player() && caller == Player()->GetId() && Player()->GetIsInUseRange(creature.GetId()))
            creature.RunScript(ScriptSlot::OnClicked);
        break;
    case ScriptEventType::Blocked:
        creature.m_oidBlockingObject = caller;
        creature.RunScript(ScriptSlot::OnBlocked);
        break;
    default:
        break;
    }
}

} // namespace

void CCreature::EventHandler(AIEventId event, CObjectId caller, CAIVariantData payload) {
    if (!GetArea())
        return;
    switch (event) {
    case EVENT_TIMED_EVENT:
        CGameObject::EventHandler(event, caller, std::move(payload));
        break;
    case EVENT_DESTROY_OBJECT:
        // The base class doesn't get this event for the player, so it can't destroy him.
        if (!IsPlayer())
            CGameObject::EventHandler(event, caller, std::move(payload));
        break;
    case EVENT_FORCED_ACTION:
        RunForcedAction(*this, payload.ReleaseAsCForcedAction());
        break;
    case EVENT_SPAWN_BODY_BAG:
        if (const std::unique_ptr<CResRef> model = payload.ReleaseAsCResRef(); model && model->IsValid())
            SpawnBodyBag(*model);
        break;
    case EVENT_SIGNAL_EVENT:
        if (const std::unique_ptr<CScriptEvent> signal = payload.ReleaseAsCScriptEvent()) {
            OnScriptEvent(*signal, caller);
        } else {
            CExoDebug::Assert(
                __LINE__, __FILE__,
                "CCreature::EventHandler processing an event without a CScriptEvent when one is expected.");
        }
        break;
    default:
        break;
    }
}

void CCreature::OnScriptEvent(const CScriptEvent& event, CObjectId caller) {
    switch (event.m_nType) {
    case ScriptEventType::Damaged:
        m_oidLastDamager = caller;
        RunScript(ScriptSlot::OnDamaged);
        break;
    case ScriptEventType::UserDefined:
        m_pAI->m_nUserDefinedEventNumber = event.GetInteger(0);
        RunScript(ScriptSlot::OnUserDefined);
        break;
    case ScriptEventType::ItemAcquired: {
        // The item's script asks for the item that it belongs to, though others may have followed since.
        const int32_t item = event.GetInteger(0), newest = std::exchange(m_nAcquiredItem, item);
        // With 7 stored and an event for item 5, the field holds 5 while the script runs and 7
        // again afterwards. If the script's run has stored a 9, the field no longer equals 5 and
        // the 9 stays.
        RunScript(event.GetString(0));
        if (m_nAcquiredItem == item)
            m_nAcquiredItem = newest;
        break;
    }
    case ScriptEventType::RunScript:
        RunScript(event.GetString(0));
        break;
    case ScriptEventType::Conversation:
        OnConversation(*this, event, caller);
        break;
    case ScriptEventType::OneLiner:
        OnOneLiner(*this, event, caller);
        break;
    case ScriptEventType::Died:
        OnDied(*this, caller);
        break;
    case ScriptEventType::Dead:
        OnDead(*this);
        break;
    default:
        if (!IsPlayer())
            OnNonPlayerEvent(*this, event.m_nType, caller);
    }
}
