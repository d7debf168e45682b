#pragma once

// The aspect that lets a game object take orders and speak: its queue of actions, its faction, and its part
// in conversations. The AI master runs it once a frame.
//
//     ai.AddAction(ActionId::Wait, NewActionGroup, 2.f, CGameObject_AI::NoSignalLimit);
//
// A handler may run scripts, and these may clear the queue, end the conversation or delete the object.

#include "core/base/CExoLocString.h"
#include "core/resources/CResRef.h"
#include "game/ai/CAIActionNode.h"

#include <list>
#include <optional>

class CConversation;
class CGameObject;
class CResGFF;
class CScriptEvent;
struct CResStruct;

// How often the AI master lets an object look around. Scripts may set any number.
enum AILevel : int32_t {
    AI_LEVEL_QUEUE_ONLY = 0,
    AI_LEVEL_LOW = 1,
    AI_LEVEL_CREATURE = 3,
    AI_LEVEL_PLAYER = 4, // in every frame
};

class CGameObject_AI {
public:
    static constexpr int32_t DefaultFaction = 5;
    // For a wait that only its time ends.
    static constexpr int32_t NoSignalLimit = INT32_MAX;

    CGameObject_AI();
    ~CGameObject_AI();
    CGameObject_AI& operator=(CGameObject_AI&&) = default;

    // Makes the aspect as good as new for the next object in its slot. The owner and the AI level stay.
    void Clean();
    // The struct "AI" and the list "Actions". What a struct lacks stays as it is, so a save can be loaded
    // over a template. Both give 1.
    int Save(CResGFF* file, CResStruct* owner) const;
    int Load(CResGFF* file, CResStruct* owner);

    // Tells a creature by script events when it first sees the player, and when the player has left its area.
    void AIUpdate();
    // Call it before a new faction is stored: a fighter's neutral behaviour follows the change.
    void UpdateObjectState(int oldFaction, int newFaction);
    // A creature turns its head if it can, and anything else its body. No object releases the lock.
    void SetLockOrientationToObject(CObjectId target);

    // --- The queue. An object that isn't commandable takes no new actions, except from its running action.

    void AddAction(CAIActionNode node);
    void AddActionToFront(CAIActionNode node);
    template <class... Values>
    void AddAction(ActionId action, uint16_t group, Values... values) {
        AddAction(CAIActionNode(action, group, std::move(values)...));
    }
    template <class... Values>
    void AddActionToFront(ActionId action, uint16_t group, Values... values) {
        AddActionToFront(CAIActionNode(action, group, std::move(values)...));
    }
    // True when the group had any actions.
    bool CancelAction(uint16_t group);
    void ClearAllActions();
    // The action that is running, or else the one that is next.
    ActionId GetCurrentActionId() const;
    // What scripts see as the current action: the last one of the first group.
    ActionId GetCurrentOrderId() const;
    // The running action isn't in it.
    const std::list<CAIActionNode>& GetActions() const { return m_lstActions; }
    // Gives the first action its turn.
    void RunActions();

    // --- Conversations.

    // Notes a request (ScriptEventType::Conversation) for the object's conversation script, which the caller
    // runs next. No start is pending afterwards on either side.
    void AcceptConversationRequest(CObjectId requester, const CScriptEvent& request);
    // False when a conversation is running already, or the partner or all that could be said is missing.
    bool StartConversation(CObjectId partner, const CResRef& dialogue, int, bool bands);
    // Breaks off the conversation that this object takes part in.
    void StopConversation();
    void SetConversationOwner(CObjectId owner) { m_oidConversationOwner = owner; }
    // The one that this object owns, or null. It is safe to use until the frame ends.
    CConversation* GetConversation() const;
    bool IsInConversation() const;
    // The dialogue of a creature's or placeable's template.
    CResRef GetConversationResref() const;
    bool GetConversationAlienVOSkip() const;
    // True while the voices of this object's conversation aren't ready to be played.
    bool IsWaitingForVoiceOver() const;
    // Says the first of the dialogue's one-liners whose condition holds. Tokens speak of `listener`.
    void RunConversationOneLiner(const CExoString& dialogue, CObjectId listener, bool show);
    // Says a line in passing, and gives the seconds that it takes. A line with a voice is written out only
    // with `show`, or when the player's options ask for it.
    float DisplayFloatingText(const CExoLocString& text, CObjectId listener, uint8_t gender,
                              const CExoString& voice = {}, bool show = true);
    bool IsFloatingTextPlaying() const;

    CGameObject* m_pObject = nullptr; // set by CGameObject::SetParents
    int32_t m_nAILevel = AI_LEVEL_QUEUE_ONLY;
    int32_t m_nFaction = DefaultFaction;
    int32_t m_nPriorActivation = 0; // 1 once the spawn script has run
    // The aspect is enabled: the object takes orders, and a creature's combat AI may act.
    bool m_bCommandable = true;
    bool m_bPlayerSeen = false;
    int32_t m_nUserDefinedEventNumber = 0;
    int32_t m_nWaitSignalCount = 0; // The running wait ends when this reaches 0.
    CObjectId m_oidLookAtTarget;
    CObjectId m_oidLockOrientationToObject;
    int32_t m_nLastSpellId = -1;
    CObjectId m_oidLastSpellTarget;
    Vector m_vLastSpellTarget{};

    CObjectId m_oidConversationOwner;
    int32_t m_nConversationWaitCount =
        0; // The conversation that this object owns holds while this is above 0.
    bool m_bDelayedConversation = false; // A request for a conversation or a one-liner is on its way.
    // Of the last request. With bands, the speakers' animations go on following their movement.
    CObjectId m_oidLastSpeaker;
    CResRef m_rConversation;
    bool m_bConversationBands = true;
    uint64_t m_nFloatingTextEnd = 0; // in microseconds of world time
    // For the next conversation.
    CObjectId m_oidCameraOwner;
    bool m_bAutoFace = true;

private:
    // --- The queue.
    bool Admit(CAIActionNode& node);
    uint16_t NewGroup();
    int RunAction(CAIActionNode& node);
    int RunCreatureAction(CAIActionNode& node);

    // --- The handlers of the actions that any object can run.
    int AIActionPlayAnimation(CAIActionNode& node);
    float StartAnimation(const CAIActionNode& node);
    int AIActionWait(CAIActionNode& node);
    int AIActionDoCommand(CAIActionNode& node);
    int AIActionPlaySound(CAIActionNode& node);
    int AIActionOpenDoor(CAIActionNode& node);
    int AIActionCloseDoor(CAIActionNode& node);
    int AIActionOpenLock(CAIActionNode& node) { return ChangeLock(node, false); }
    int AIActionLock(CAIActionNode& node) { return ChangeLock(node, true); }
    int AIActionInteractObject(CAIActionNode& node);
    int AIActionGiveItem(CAIActionNode& node);
    int AIActionTakeItem(CAIActionNode& node);
    int AIActionStartConversation(CAIActionNode& node);
    int AIActionHoldConversation(CAIActionNode& node);
    int AIActionSpeakStrRef(CAIActionNode& node);
    // Nothing while the object is near enough to act. Otherwise the action's result for now.
    std::optional<int> Approach(CAIActionNode& node, CObjectId target, float range = 0,
                                bool testSight = true);
    int ChangeLock(CAIActionNode& node, bool locked);

    std::list<CAIActionNode> m_lstActions;
    const CAIActionNode* m_pRunningAction = nullptr;
    bool m_bRunningActionCancelled = false;
    uint16_t m_nNextGroup = 0;
    uint16_t m_nLastGroup = 0;

    std::weak_ptr<CConversation> m_pConversation; // The AI master keeps it alive.
};

// Null for an object that is gone or has no such aspect.
CGameObject_AI* FindAI(CObjectId id);
