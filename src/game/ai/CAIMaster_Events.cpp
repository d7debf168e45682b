// The queue of timed events.

#include "core/base/Log.h"
#include "core/script/CVirtualMachine.h"
#include "game/Game.h"
#include "game/ai/CAIMaster.h"
#include "game/ai/CGameObject_AI.h"
#include "game/app/CWorldTimer.h"
#include "game/commands/CScriptEvent.h"
#include "game/world/CGameObject.h"
#include "game/world/SavedFields.h"

#include <algorithm>

namespace {

// In milliseconds from the start of day 0.
uint64_t Now() {
    uint32_t day = 0, milliseconds = 0;
    WorldTimer().GetWorldTime(&day, &milliseconds);
    // The day is widened before it is multiplied. With days of 1,000,000 milliseconds, 32 bits
    // would overflow after some 4,294 days.
    return uint64_t{day} * WorldTimer().GetMillisecondsInDay() + milliseconds;
}

ScriptEventType SignalOf(CAIVariantData& payload) {
    if (payload.GetKind() != CAIVariantData::Kind::ScriptEvent)
        return ScriptEventType::None;
    // The payload gives its event away only by release, so the event is taken out, read and put
    // into a new payload. It can't be null here, as a payload without an object has the kind None.
    std::unique_ptr<CScriptEvent> event = payload.ReleaseAsCScriptEvent();
    const ScriptEventType type = event->m_nType;
    payload = CAIVariantData(std::move(event));
    return type;
}

bool IsRequestToSpeak(ScriptEventType signal) {
    return signal == ScriptEventType::Conversation || signal == ScriptEventType::OneLiner;
}

} // namespace

bool CAIMaster::AddEventDeltaTime(uint32_t days, uint32_t milliseconds, CObjectId caller, CObjectId target,
                                  uint32_t eventId, CAIVariantData payload) {
    const uint64_t dayLength = WorldTimer().GetMillisecondsInDay();
    if (milliseconds >= dayLength)
        return false;
    const ScriptEventType signal = SignalOf(payload);
    // What a script posts may run it again, and then it posts more. What comes once of its kind, such as a death,
    // is kept.
    const auto isAlike = [&](const Event& other) {
        return other.target == target && other.id == eventId && other.signal == signal;
    };
    // The queue is searched only when it is full and a script is running. Events that the engine
    // posts outside scripts, and the first of a kind for a target, are added even beyond the
    // limit.
    if (m_lstEvents.size() >= MostEvents && Scripts().IsRunning() &&
        std::ranges::any_of(m_lstEvents, isAlike)) {
        if (!std::exchange(m_bToldOfFlood, true))
            LogLine("Scripts post events faster than these can run. Some are dropped.\n");
        return false;
    }
    const uint64_t due = Now() + days * dayLength + milliseconds;
    // The upper bound lies behind all events that are due at the same time. With events due at
    // 100, 200, 200 and 300, a new one for 200 goes in before 300. The queue thus stays sorted,
    // and delivery can stop at the first event that isn't due.
    m_lstEvents.insert(std::ranges::upper_bound(m_lstEvents, due, {}, &Event::due),
                       Event{due, m_nNextSerial++, caller, target, eventId, signal, std::move(payload)});
    return true;
}

bool CAIMaster::SignalEvent(CObjectId caller, CObjectId target, CScriptEvent event, uint32_t milliseconds) {
    return AddEventDeltaTime(0, milliseconds, caller, target, EVENT_SIGNAL_EVENT,
                             CAIVariantData(std::make_unique<CScriptEvent>(std::move(event))));
}

// What the handlers post waits for the next frame, so that two objects can't keep each other busy for ever.
void CAIMaster::DeliverEvents() {
    const uint64_t now = Now();
    // Serials from this one on belong to events posted during delivery. If it is 50 and a handler
    // posts an event without delay, that event gets 50 or more and ends the loop when it reaches
    // the front. As long as the world's clock doesn't run back, it stands behind all older events
    // that are due.
    const uint64_t firstNew = m_nNextSerial;
    while (!m_lstEvents.empty() && m_lstEvents.front().due <= now && m_lstEvents.front().serial < firstNew) {
        // The event leaves the queue before its handler runs, because the handler may post or
        // clear events and so change the queue.
        Event event = std::move(m_lstEvents.front());
        m_lstEvents.pop_front();
        Deliver(std::move(event));
    }
}

void CAIMaster::Deliver(Event event) {
    CGameObject* target = FindObject(event.target);
    // The click is tested last, since the test itself may start a dead time. A click on an object
    // that is gone starts none.
    if (target && target->GetIsObjectValid() && !IsDeadClick(event))
        target->EventHandler(static_cast<AIEventId>(event.id), event.caller, std::move(event.payload));
    // The payload has been moved away by now, but the ids and the signal noted at posting are
    // still in the event.
    ReleaseSpeakers(event);
}

// A click of the player's that gets through starts a dead time of its own. Others use things at their own pace.
bool CAIMaster::IsDeadClick(const Event& event) {
    constexpr uint32_t MillisecondsBetweenClicks = 500;
    if (event.signal != ScriptEventType::Clicked || !Player() || event.caller != Player()->GetId())
        return false;
    // After a click at 10,000 the dead time lasts until 10,500: one at 10,499 is dropped, and one
    // at 10,500 gets through. A dropped click doesn't prolong it.
    if (Now() < m_nClickDeadUntil)
        return true;
    SetOnClickDeadTime(MillisecondsBetweenClicks);
    return false;
}

void CAIMaster::SetOnClickDeadTime(uint32_t milliseconds) {
    // The new end replaces the old one even if it is earlier, so 0 ends a dead time at once.
    m_nClickDeadUntil = Now() + milliseconds;
}

// Whatever has become of a request to speak, both sides must be able to speak again.
void CAIMaster::ReleaseSpeakers(const Event& event) const {
    if (!IsRequestToSpeak(event.signal))
        return;
    for (const CObjectId speaker : {event.caller, event.target}) {
        // The request at hand is no longer in the queue, so it doesn't count as another. A speaker
        // with a second request waiting, on either side of it, stays marked.
        const bool hasAnother = std::ranges::any_of(m_lstEvents, [&](const Event& other) {
            return IsRequestToSpeak(other.signal) && (other.caller == speaker || other.target == speaker);
        });
        if (CGameObject_AI* ai = FindAI(speaker); ai && !hasAnother)
            ai->m_bDelayedConversation = false;
    }
}

bool CAIMaster::HasEvent(CObjectId target, ScriptEventType signal) const {
    return std::ranges::any_of(
        m_lstEvents, [&](const Event& event) { return event.target == target && event.signal == signal; });
}

template <class Condition>
void CAIMaster::DropEvents(Condition condition) {
    std::vector<Event> dropped;
    // The member is emptied first and then refilled in the old order, so the kept events remain
    // sorted.
    for (Event& event : std::exchange(m_lstEvents, {})) {
        if (condition(event))
            dropped.push_back(std::move(event));
        else
            m_lstEvents.push_back(std::move(event));
    }
    // Speakers are released only when the queue is whole again. Earlier, a request that was still
    // to be put back would be overlooked, and its speakers released too soon.
    for (const Event& event : dropped)
        ReleaseSpeakers(event);
}

void CAIMaster::ClearTimedEvents(CObjectId target) {
    DropEvents(
        [target](const Event& event) { return event.target == target && event.id == EVENT_TIMED_EVENT; });
}

bool CAIMaster::HasTimedEvents(CObjectId target) const {
    return std::ranges::any_of(m_lstEvents, [target](const Event& event) {
        return event.target == target && event.id == EVENT_TIMED_EVENT;
    });
}

void CAIMaster::ClearEvents(CObjectId object) {
    DropEvents([object](const Event& event) {
        return event.target == object || (event.caller == object && IsRequestToSpeak(event.signal));
    });
}

void CAIMaster::ClearAllEvents() {
    DropEvents([](const Event&) { return true; });
}

void CAIMaster::SaveEvents(CResGFF* file, CResStruct* owner) const {
    const uint64_t now = Now();
    const uint64_t dayLength = WorldTimer().GetMillisecondsInDay();
    auto event = m_lstEvents.begin();
    for (SavedFields& saved : SavedFields(file, owner).AddList("Events", m_lstEvents.size(), 0)) {
        // An overdue event has 0 left. Without the maximum, the unsigned difference would wrap
        // round to a huge delay.
        const uint64_t left = std::max(event->due, now) - now;
        // With days of 1,000,000 milliseconds, 2,500,000 left become day 2 and 500,000. The
        // remainder is shorter than a day, as AddEventDeltaTime demands.
        saved.Write("Day", static_cast<uint32_t>(left / dayLength));
        saved.Write("Ms", static_cast<uint32_t>(left % dayLength));
        saved.Write("Caller", event->caller, CObjectId());
        saved.Write("Target", event->target, CObjectId());
        saved.Write("Event", event->id);
        event++->payload.Save(file, saved.Struct(), Scripts());
    }
}

// An event whose target hasn't come back is dropped when it is due.
void CAIMaster::LoadEvents(CResGFF* file, CResStruct* owner) {
    for (SavedFields& saved : SavedFields(file, owner).GetList("Events")) {
        CAIVariantData payload;
        // The time left counts from the world's clock at loading, so the clock must be set before.
        // Events are posted in their saved order, which keeps those due together in sequence. One
        // whose payload fails to load is skipped, and the rest still load.
        if (payload.Load(file, saved.Struct(), Scripts()))
            AddEventDeltaTime(saved.Value<uint32_t>("Day"), saved.Value<uint32_t>("Ms"),
                              saved.Value("Caller", CObjectId()), saved.Value("Target", CObjectId()),
                              saved.Value<uint32_t>("Event"), std::move(payload));
    }
}
