// What creatures, scripts and blows do to a placeable.

#include "game/Game.h"
#include "game/campaign/CCampaign.h"
#include "game/combat/projectiles/CProjectile.h"
#include "game/commands/CScriptEvent.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "game/world/CObjectStorage.h"
#include "game/world/things/CGroundPile.h"
#include "game/world/things/CResPlaceable.h"
#include "input/CActionTrigger.h"
#include "input/CInputTypeManager.h"

namespace {

// Ties a button to an input of the state machine by name, so a placeable whose machine lacks that
// input in its present state just ignores the button.
struct ButtonInput {
    int action;
    const char* input;
};
constexpr ButtonInput ButtonInputs[] = {
    {ExplorationAction::Use, "USE"},         {ExplorationAction::StyleLeft, "LEFT"},
    {ExplorationAction::StyleRight, "RIGHT"}, {ExplorationAction::StyleUp, "UP"},
    {ExplorationAction::StyleDown, "DOWN"},
};

// Exists only while a placeable has the player's buttons. The entry lives and ends with it, and
// the placeable is kept by id because it may be deleted in the meantime.
struct InputHold {
    CObjectId placeable;
    CInputTypeManager entry{INPUT_PLACEABLE};
};
std::unique_ptr<InputHold> g_inputHold;

// A state may have no tag. IsOpen builds a string_view from the result, which must not be done
// with a null pointer.
const char* OrEmpty(const char* text) {
    return text ? text : "";
}

// Blows and keys have inputs that a hand doesn't give.
bool IsForHand(int input) {
    return input != DoorAction::Bash && input != DoorAction::Lock && input != DoorAction::Unlock;
}

} // namespace

void CArtPlaceable::EventHandler(AIEventId event, CObjectId caller, CAIVariantData payload) {
    if (event == EVENT_OPEN_OBJECT || event == EVENT_CLOSE_OBJECT)
        Use(event == EVENT_OPEN_OBJECT ? DoorAction::Open : DoorAction::Close, caller);
    else
        CGameObject::EventHandler(event, caller, std::move(payload));
}

void CArtPlaceable::OnScriptEvent(const CScriptEvent& event, CObjectId caller) {
    // A script may name somebody else as the actor in the event's first object. Without a valid
    // one, the caller counts.
    const CObjectId actor = event.GetObjectID(0).IsValid() ? event.GetObjectID(0) : caller;
    switch (event.m_nType) {
    case ScriptEventType::Clicked:
        // Only the player has to be in range. A click in the name of another creature goes through
        // from anywhere.
        if (!Player() || actor != Player()->GetId() || Player()->GetIsInUseRange(GetId()))
            Interact(actor);
        return;
    case ScriptEventType::Damaged:
        return OnHit(caller);
    case ScriptEventType::LockedDoorUsed:
        m_oidLastUser = actor;
        return RunScript(ScriptSlot::OnFailToOpen);
    case ScriptEventType::Locked:
        m_oidLastLocker = actor;
        return RunScript(ScriptSlot::OnLock);
    case ScriptEventType::Unlocked:
        m_oidLastUnlocker = actor;
        return RunScript(ScriptSlot::OnUnlock);
    default:
        CGameObject::OnScriptEvent(event, caller);
    }
}

bool CArtPlaceable::CanUse(const char* input) const {
    const CFSM* machine = Template().m_pMachine.get();
    return machine && CanUse(machine->FindInput(input));
}

bool CArtPlaceable::CanUse(int input) const {
    const CFSM* machine = Template().m_pMachine.get();
    // An input is usable only if a move leads out of the present state on it, so the same input
    // can be refused in one state and taken in another.
    return machine && machine->FindMove(m_nState, input);
}

bool CArtPlaceable::Use(const char* input, CObjectId user) {
    const CFSM* machine = Template().m_pMachine.get();
    return machine && Use(machine->FindInput(input), user);
}

bool CArtPlaceable::Use(int input, CObjectId user) {
    if (!CanUse(input))
        return false;
    // CanUse has just found both the machine and this move, so neither pointer is null here.
    const CFSM::Move& move = *Template().m_pMachine->FindMove(m_nState, input);
    m_oidLastUser = user;
    // The state changes before animation and scripts, so a script that asks sees the new one. With
    // a move from state 2 to state 5, GetState speaks of 5 and GetPreviousState of 2.
    m_nPreviousState = std::exchange(m_nState, move.to);
    ToggleHexGridPatch(1);
    PutPlayerBeside();
    PlayStateAnimation(move.animation);
    if (input == DoorAction::Open)
        GiveContents(user);
    // The move's own script runs before the general one for opening or closing, and both run after
    // the contents have been handed over.
    RunScript(move.script.GetResRefStr());
    if (input == DoorAction::Open || input == DoorAction::Close)
        RunScript(input == DoorAction::Open ? ScriptSlot::OnOpen : ScriptSlot::OnClose);
    return true;
}

void CArtPlaceable::GiveContents(CObjectId user) {
    CCreature* creature = FindCreature(user);
    if (!creature)
        return;
    // The slots are emptied before the first item is handed over, so a second call in the meantime
    // can't give anything twice.
    for (const CInventorySlot& slot : std::exchange(m_cInventory.m_slots, {}))
        creature->AcquireItem(slot.m_nItem, slot.m_nCount, false);
    // Silver goes to the player alone. If another creature opens the placeable, it gets the items
    // and the silver stays inside.
    if (CPlayerCreature* player = creature->AsCPlayerCreature())
        GiveSilver(*player);
}

void CArtPlaceable::GiveSilver(CPlayerCreature& player) {
    if (m_nGold > 0)
        player.AddMoney(std::exchange(m_nGold, 0), true);
}

bool CArtPlaceable::HasKey(CGameObject* user) const {
    const CGameObject_Inventory* items = user ? user->GetCGameObject_Inventory() : nullptr;
    // A negative name means that no key fits. It must be ruled out before the cast, which would
    // turn -1 into item 65535.
    return items && m_nKeyName >= 0 && items->FindItem(static_cast<uint16_t>(m_nKeyName));
}

void CArtPlaceable::Interact(CObjectId user) {
    m_oidLastUser = m_oidEntering = user;
    RunScript(ScriptSlot::OnClicked);
    // The script may have deactivated the placeable, and then the click ends here.
    if (!IsActive())
        return;
    if (m_nLocked) {
        // Without the key the click ends with this event, whose handler runs OnFailToOpen. Neither
        // the machine nor OnUsed gets its turn.
        if (!HasKey(FindObject(user)))
            return PostScriptEvent(ScriptEventType::LockedDoorUsed, user);
        // With the key a single click does both: it unlocks, and then goes on to the ordinary use
        // below, from the state to which the Unlock move has led.
        m_nLocked = 0;
        Use(DoorAction::Unlock, user);
        PostScriptEvent(ScriptEventType::Unlocked, user);
    }
    if (const CFSM* machine = Template().m_pMachine.get()) {
        // Takes the first usable input that suits a hand. If the walk yields Bash and then Open,
        // Bash is passed over and Open is used.
        int input = machine->GetNextUsableInput(m_nState, CFSM::None);
        while (input != CFSM::None && !IsForHand(input))
            input = machine->GetNextUsableInput(m_nState, input);
        Use(input, user);
    }
    RunScript(ScriptSlot::OnUsed);
    if (IsActive() && user.GetType() == ObjectType::PlayerCreature)
        AnswerPlayer(user);
}

// Gives one answer at most, in this order: a journey to another area, the hold on the buttons, a
// conversation. A script for OnClicked takes the place of the conversation.
void CArtPlaceable::AnswerPlayer(CObjectId player) {
    if (!Template().m_sToArea.IsEmpty()) {
        Campaign()->SetPendingNewArea(Template().m_sToArea, Template().m_sToWaypoint);
    } else if (Template().m_bTakesInput) {
        g_inputHold = std::make_unique<InputHold>();
        g_inputHold->placeable = GetId();
    } else if (Template().m_conversation.IsValid() && !GetScript(ScriptSlot::OnClicked)) {
        m_cAI.StartConversation(player, Template().m_conversation, 0, true);
    }
}

void CArtPlaceable::OnHit(CObjectId attacker) {
    m_oidLastDamager = attacker;
    // A blow costs one hit point, however strong it is. A placeable that starts with 0 hit points
    // can't be broken at all.
    const bool takesDamage = m_nHitPoints > 0 && !IsIndestructible() && !HasFlag(GameObjectFlag::Plot);
    // True only for the blow that takes the last point: from 3 the blows leave 2, 1 and 0, and the
    // third breaks it. Later blows find 0 and take nothing.
    const bool breaks = takesDamage && --m_nHitPoints == 0;
    RunScript(ScriptSlot::OnDamaged);
    if (!breaks || !IsActive())
        return;
    m_oidLastKiller = attacker;
    SetFlag(GameObjectFlag::Untargetable, true);
    m_triggerList.RemoveFromCombatAreas(0);
    // A pile on the ground holds no silver.
    if (const CCreature* breaker = FindCreature(attacker);
        breaker && Player() && (breaker->IsPlayer() || breaker->m_bIsHenchman))
        GiveSilver(*Player());
    // The pile takes the items out of the inventory. This comes before the scripts of the Bash
    // move and OnDeath, which therefore find it empty.
    if (m_cInventory.GetCount() > 0) {
        CGroundPile& pile = GetArea()->AddGroundPile();
        pile.Init(&m_cInventory, GetPosition(), GetOrientation());
        pile.Activate();
    }
    Use(DoorAction::Bash, attacker);
    RunScript(ScriptSlot::OnDeath);
}

// Walks through the usable inputs, one for each call, and keeps its place in m_nUseWalk. At the
// end the place stays on the last input, so further calls give NoUseLeft again until a restart.
const char* CArtPlaceable::GetUse(int restart) {
    const CFSM* machine = Template().m_pMachine.get();
    if (restart)
        m_nUseWalk = CFSM::None;
    const int next = machine ? machine->GetNextUsableInput(m_nState, m_nUseWalk) : CFSM::None;
    if (next == CFSM::None)
        return NoUseLeft;
    m_nUseWalk = next;
    return machine->GetInputTag(next);
}

const char* CArtPlaceable::GetState() const {
    return Template().m_pMachine ? OrEmpty(Template().m_pMachine->GetStateTag(m_nState)) : "";
}

const char* CArtPlaceable::GetPreviousState() const {
    return Template().m_pMachine ? OrEmpty(Template().m_pMachine->GetStateTag(m_nPreviousState)) : "";
}

bool CArtPlaceable::IsOpen() const {
    // Looks for the word anywhere in the tag, so a state called HALF_OPEN counts as open too.
    return std::string_view(GetState()).find("OPEN") != std::string_view::npos;
}

bool CArtPlaceable::IsIndestructible() const {
    return Template().m_bIndestructible;
}

bool CArtPlaceable::IsAreaTransition() const {
    return !Template().m_transitionText.GetString(Gender::Male).IsEmpty();
}

bool CArtPlaceable::SameCombatArea(CObjectId other) const {
    CCreature* creature = FindCreature(other);
    return creature && creature->SameCombatArea(GetId());
}

void CArtPlaceable::CastSpell(int spell, const Vector& point, CObjectId target, int effectRow, int effectValue) {
    const TableRow row(RulesTable::Spells, spell);
    CProjectile* projectile = row.Int("Projectile") != 0 ? Objects().CreateDynamicProjectile() : nullptr;
    if (!projectile)
        return;
    projectile->m_oidSource = GetId();
    projectile->m_oidDesiredTarget = target;
    projectile->m_nSpellId = spell;
    projectile->m_nEffectRow = effectRow;
    projectile->m_nEffectValue = effectValue;
    // A projectile that can't be set on its way is deleted at once, as it has already been created
    // in the object storage.
    if (projectile->ResolveBehaviorsNonCreatureOwner(row.Int("Projectile"), GetId(), point, target,
                                                     row.Float("Speed"), row.Float("Range")))
        projectile->Activate();
    else
        Objects().DeleteGameObject(projectile->GetId());
}

CArtPlaceable* CArtPlaceable::GetInputHolder() {
    CGameObject* holder = g_inputHold ? FindObject(g_inputHold->placeable) : nullptr;
    return holder ? holder->AsCArtPlaceable() : nullptr;
}

void CArtPlaceable::RelinquishInput() {
    g_inputHold.reset();
}

void CArtPlaceable::HandleInputEvent(CActionTrigger* actions) {
    // Comes first, so that Evade pressed together with another button only lets go of the input.
    if (actions[ExplorationAction::Evade].m_nValue == ACTION_PRESSED)
        return RelinquishInput();
    // Buttons pressed in the same frame are all tried in the order of the table, each from the
    // state to which the one before has led. The user is whoever used the placeable last.
    for (const auto& [action, input] : ButtonInputs)
        if (actions[action].m_nValue == ACTION_PRESSED)
            Use(input, m_oidLastUser);
}
