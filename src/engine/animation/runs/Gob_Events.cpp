// The callbacks of an object, and the event keys of its animations.

#include "engine/animation/AnimRun.h"
#include "engine/models/Model.h"
#include "engine/objects/Gob.h"
#include "platform/text/Ascii.h"

#include <vector>

namespace {

// Keeps the callbacks registered on an object, calls them for named or numbered events, and turns
// the event keys passed by an animation into named events. Registration stamps each callback with
// a rising serial number, by which Dispatch finds its way through a list that changes during the
// calls. AnimateEvents first collects the keys between two clock times and then sends them one by
// one through DoStringEvent.
constexpr float Forever = 1e9f;

uint64_t nextSerial = 0;

template <class CallBack>
CallBack* Register(List<CallBack*>& list, CallBack callback) {
    // New entries go to the end with the highest serial, so the serials in a list rise with the
    // index. Dispatch depends on this order.
    callback.serial = nextSerial++;
    list.Add(new CallBack(std::move(callback)));
    return list[list.count - 1];
}

template <class CallBack>
void Deregister(List<CallBack*>& list, CallBack* handle) {
    // The list owns its entries, and a handle that isn't in it is ignored.
    if (const int index = list.IndexOf(handle); index >= 0) {
        list.DelIndex(index);
        delete handle;
    }
}

// Goes by serial numbers, because a callback can change the list in any way. Entries only ever move toward
// the front, so the next one is never behind the place of the last.
template <class CallBack, class Call>
void Dispatch(Gob* object, const List<CallBack*>& list, Call call) {
    if (list.count == 0)
        return;
    const SafePointer<Gob> alive = object;
    // Callbacks registered during the dispatch get this number or a higher one, so they wait for
    // the next event.
    uint64_t lastCalled = nextSerial;
    // The newest callback is called first. If the list holds serials 3, 5 and 8, and 8 removes 3,
    // the next index is 1, where 8 is skipped by its number, and then 5 is called at index 0.
    for (int i = list.count - 1; i >= 0; i = std::min(i, list.count) - 1) {
        if (list[i]->serial >= lastCalled)
            continue;
        // The serial is saved before the call, because the callback may delete its own entry.
        lastCalled = list[i]->serial;
        call(*list[i]);
        if (!alive)
            return;
    }
}

// A window includes the time at which it ends, and not the one at which it begins.
void CollectKeys(const Animation& animation, bool backwards, float begin, float end,
                 std::vector<AnimationEventKey>& passed) {
    const int count = animation.m_events.count;
    for (int i = 0; i < count; i++) {
        const AnimationEventKey& key = animation.m_events[backwards ? count - 1 - i : i];
        // Windows that follow each other share a border, and leaving out the beginning makes a key
        // on it fire once. Forward, a key at 0.5 belongs to the window from 0 to 0.5 and not to
        // the one from 0.5 to 1.
        if (backwards ? end <= key.time && key.time < begin : begin < key.time && key.time <= end)
            passed.push_back(key);
    }
}

} // namespace

StringCallBack* Gob::RegisterStringCallBack(StringEventFunction function, const char* event, void* userData,
                                            float value, bool flag) {
    // A null name is stored as an empty one, and DoStringEvent passes each event to such a
    // callback.
    const std::string name(std::string_view(event ? event : "").substr(0, StringCallBack::LongestName));
    return Register(m_stringCallBacks, {name, function, userData, value, flag, 0});
}

IDCallBack* Gob::RegisterIDCallBack(IDEventFunction function, ZyphraEvent event, void* userData, float value,
                                    bool flag) {
    return Register(m_idCallBacks, {event, function, userData, value, flag, 0});
}

void Gob::DeregisterStringCallback(StringCallBack* handle) {
    Deregister(m_stringCallBacks, handle);
}

void Gob::DeregisterIDCallback(IDCallBack* handle) {
    Deregister(m_idCallBacks, handle);
}

void Gob::DoStringEvent(const char* event, void* data) {
    Dispatch(this, m_stringCallBacks, [&](const StringCallBack& callback) {
        if (callback.name.empty() || callback.name == "*" || EqualsIgnoringCase(callback.name, event))
            callback.function(this, event, callback.user, data);
    });
}

void Gob::DoIDEvent(ZyphraEvent event, void* data) {
    Dispatch(this, m_idCallBacks, [&](const IDCallBack& callback) {
        if (callback.event == ZyphraEvent::Any || callback.event == event)
            callback.function(this, event, callback.user, data);
    });
}

void AnimateEvents(Gob* object, Animation* animation, uint32_t flags, float previous, float current) {
    const bool backwards = flags & AnimStep::Backwards;
    const float start = backwards ? Forever : -Forever;

    // The keys are copied, because a callback may unload the animation.
    std::vector<AnimationEventKey> passed;
    if (flags & AnimStep::SpansAnimation) {
        CollectKeys(*animation, backwards, start, -start, passed);
    } else if (backwards ? previous < current : previous > current) {
        // The clock has wrapped, so the rest of the old round comes before the beginning of the
        // new one. Going from 1.9 to 0.1 first takes a key at 1.95 and then one at 0.05. Since the
        // second window begins at minus Forever, a key at time 0 is included.
        CollectKeys(*animation, backwards, previous, -start, passed);
        CollectKeys(*animation, backwards, start, current, passed);
    } else {
        CollectKeys(*animation, backwards, previous, current, passed);
    }
    if (passed.empty())
        return;

    const SafePointer<Gob> alive = object;
    for (const AnimationEventKey& key : passed) {
        // The key's number itself travels in the data pointer, so a callback must convert it back
        // and not follow it. If an event deletes the object, the remaining keys are dropped.
        if (alive)
            object->DoStringEvent(key.name.c_str(), reinterpret_cast<void*>(intptr_t{key.value}));
    }
}
