#pragma once

// The AI master delivers the events that game objects and scripts post to one another, lets each object work
// on its actions, and runs the conversations. It also owns the handler of the game's effects.
//
// Events are timed by the world timer, so none comes due while the game is paused. Events that are due at the
// same time arrive in the order in which they were posted.

#include "game/ai/AIEvents.h"
#include "game/ai/CAIVariantData.h"
#include "game/world/CObjectId.h"

#include <deque>
#include <memory>
#include <vector>

class CConversation;
class CEffectListHandler;
class CGameObject;

class CAIMaster {
public:
    CAIMaster();
    ~CAIMaster();

    // The AI's step of a frame: events, conversations, and then the objects.
    void UpdateState();
    // Levels run from 0 to 4 (AILevel).
    void SetAILevel(CGameObject* object, int level);

    // --- Events.

    // False when the event is dropped: for milliseconds that are a whole day or more, and for what a running script
    // posts while too many events wait and one of its kind already waits for the same target.
    bool AddEventDeltaTime(uint32_t days, uint32_t milliseconds, CObjectId caller, CObjectId target,
                           uint32_t eventId, CAIVariantData payload = {});
    // The same for a script event (EVENT_SIGNAL_EVENT).
    bool SignalEvent(CObjectId caller, CObjectId target, CScriptEvent event, uint32_t milliseconds = 0);
    // Drops the deferred actions of scripts that wait for this object.
    void ClearTimedEvents(CObjectId target);
    // Whether any of them wait.
    bool HasTimedEvents(CObjectId target) const;
    // Drops every event that waits for this object, and its own requests to speak, which would keep it
    // waiting.
    void ClearEvents(CObjectId object);
    void ClearAllEvents();
    // Whether such a script event is on its way to the object.
    bool HasEvent(CObjectId target, ScriptEventType signal) const;
    // Clicks that come due within this time are dropped.
    void SetOnClickDeadTime(uint32_t milliseconds);
    // The list "Events", with the time that each has left. Loading adds to the queue.
    void SaveEvents(CResGFF* file, CResStruct* owner) const;
    void LoadEvents(CResGFF* file, CResStruct* owner);

    // --- Effects. Each gives the handler's answer, STORE_EFFECT or DELETE_EFFECT.

    int OnEffectApplied(CGameObject* object, CGameEffect* effect, bool loading);
    int OnEffectRemoved(CGameObject* object, CGameEffect* effect);
    int OnEffectPulsed(CGameObject* object, CGameEffect* effect);

    // Updates the conversation until it has ended, even if its owner is deleted.
    void AddConversation(std::shared_ptr<CConversation> conversation);

private:
    static constexpr size_t MostEvents = 4000;

    struct Event {
        uint64_t due;    // milliseconds of world time, days included
        uint64_t serial; // counts the events as they are posted
        CObjectId caller;
        CObjectId target;
        uint32_t id;
        ScriptEventType signal; // None unless the payload is a script event
        CAIVariantData payload;
    };

    void DeliverEvents();
    void Deliver(Event event);
    bool IsDeadClick(const Event& event);
    template <class Condition>
    void DropEvents(Condition condition);
    void ReleaseSpeakers(const Event& event) const;
    void UpdateConversations();
    void UpdateObjects();
    void LookAround(const std::vector<CObjectId>& objects);

    std::deque<Event> m_lstEvents; // in the order of delivery
    uint64_t m_nNextSerial = 0;
    bool m_bToldOfFlood = false;
    uint64_t m_nClickDeadUntil = 0;
    size_t m_nNextToLook = 0;
    std::vector<std::shared_ptr<CConversation>> m_lstConversations;
    std::unique_ptr<CEffectListHandler> m_pEffectListHandler;
};
