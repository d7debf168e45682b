// The pump of the application object: events, work for the UI thread, focus and suspension.

#include "platform/app/Application.h"
#include "platform/app/WindowsEntry.h"

#include <SDL_events.h>
#include <SDL_timer.h>

#include <algorithm>
#include <cstdlib>
#include <deque>
#include <future>
#include <mutex>

namespace PLX {

static std::mutex sUITaskQMutex;
static std::deque<std::packaged_task<void()>> sUITaskQ;
// Below zero, events wait: two calls with false and one with true leave -1.
static std::atomic<int32_t> sProcessEvents = 0;

static std::vector<std::function<void()>>& ActivationObservers() {
    static std::vector<std::function<void()>> observers;
    return observers;
}

void PLX_ObserveActivation(std::function<void()> observer) {
    PLX_OnUIThread([&] { ActivationObservers().push_back(std::move(observer)); });
}

bool PLX_NeedsUIThread() {
    // Asked first because Inst() must not be entered again while it is still constructing the
    // object. Outside of a run nobody drains the queue, so a caller that waited would hang.
    if (!PLX_AppBase::smCreated)
        return false;
    const auto& app = Tovan::Tovan_AppIOS::Inst();
    return !app.IsUIThread() && app.IsRunning();
}

bool PLX_AppBase::IsUIThread() const {
    return pthread_equal(pthread_self(), m_uiThread);
}

void PLX_AppBase::AddEventHandler(EventHandler handler, void* userData, bool front) {
    PLX_OnUIThread([&] {
        // A later handler at the front goes before an earlier one there.
        const auto place = front ? m_eventHandlers.begin() : m_eventHandlers.end();
        m_eventHandlers.emplace(place, handler, userData);
    });
}

void PLX_AppBase::RemoveEventHandler(EventHandler handler, void* userData) {
    PLX_OnUIThread([&] {
        // Handler and user data must both match. Only the first match goes, so a pair that was
        // added twice needs two removals.
        const auto found =
            std::find(m_eventHandlers.begin(), m_eventHandlers.end(), std::pair(handler, userData));
        if (found != m_eventHandlers.end())
            m_eventHandlers.erase(found);
    });
}

void PLX_AppBase::InternalDoUITask(const std::function<void()>& work) {
    std::packaged_task<void()> task(work);
    auto done = task.get_future();
    std::unique_lock lock(sUITaskQMutex);
    // The run may have ended since the caller asked PLX_NeedsUIThread. Exit clears m_running
    // before it drains the queue under this mutex, so a task is either seen by that drain or run
    // here.
    if (m_running) {
        sUITaskQ.push_back(std::move(task));
        lock.unlock();
    } else {
        // The UI thread no longer drains the queue, so the task runs here.
        lock.unlock();
        task();
    }
    // Waits, and throws again what the task threw. On the UI thread during a run this would wait
    // for itself.
    done.get();
}

// The lock isn't held while a task runs. Tasks that are queued meanwhile wait for the next call.
void PLX_AppBase::RunUITasks() {
    std::unique_lock lock(sUITaskQMutex);
    // A task may call RunUITasks itself and empty the queue. If the first of three does, the count
    // is still 2 afterwards, and only the check for an empty queue ends the loop.
    for (size_t count = sUITaskQ.size(); count > 0 && !sUITaskQ.empty(); --count) {
        auto task = std::move(sUITaskQ.front());
        sUITaskQ.pop_front();
        lock.unlock();
        task();
        lock.lock();
    }
}

void PLX_AppBase::ProcessEvents() {
    if (!IsUIThread())
        std::abort();
    // Comes before the check below, so other threads get their work done even while events are
    // held back.
    RunUITasks();
    if (sProcessEvents < 0)
        return;
    DispatchEvents();

    constexpr int PollMilliseconds = 10;
    while (m_lostFocus && !m_askedToClose) {
        // The flag is cleared before the call, so many exposures in one round cost one repaint.
        if (std::exchange(m_needsRepaint, false) && m_repaint)
            m_repaint();
        SDL_Delay(PollMilliseconds);
        RunUITasks();
        DispatchEvents();
    }
}

std::function<void()> PLX_AppBase::SetRepainter(std::function<void()> repaint) {
    return std::exchange(m_repaint, std::move(repaint));
}

static bool IsWindowEvent(const SDL_Event& event, SDL_WindowEventID kind) {
    return event.type == SDL_WINDOWEVENT && event.window.event == kind;
}

void PLX_AppBase::DispatchEvents() {
    SDL_PumpEvents();
    for (SDL_Event event; SDL_PeepEvents(&event, 1, SDL_GETEVENT, SDL_FIRSTEVENT, SDL_LASTEVENT) > 0;) {
        // Noted before the handlers run, so a handler that consumes the event can't keep the wait
        // in ProcessEvents from ending.
        if (event.type == SDL_QUIT || IsWindowEvent(event, SDL_WINDOWEVENT_CLOSE))
            m_askedToClose = true;
        if (IsWindowEvent(event, SDL_WINDOWEVENT_EXPOSED) ||
            IsWindowEvent(event, SDL_WINDOWEVENT_SIZE_CHANGED))
            m_needsRepaint = true;
        // A handler may run the tasks of other threads, and those may add handlers.
        const auto handlers = m_eventHandlers;
        // The loop goes over the copy, so a handler that is removed during this event may still
        // receive it.
        for (const auto& [handler, userData] : handlers)
            if (!handler(event, userData))
                break;
    }
}

void PLX_AppBase::EnableEventProcessing(bool enable) {
    sProcessEvents += enable ? 1 : -1;
}

void PLX_AppBase::InternalFocus(bool focused) {
    // Focus implies that the suspension is over, and that is reported first. InternalSuspend keeps
    // the mirrored order: focus lost, then suspended.
    if (focused && m_suspended.exchange(false))
        OnSuspensionChange(false);
    if (m_focused.exchange(focused) == focused)
        return;
    m_lostFocus = !focused;
    // An old request to close would otherwise keep the next loss of focus from stopping the game.
    if (focused)
        m_askedToClose = false;
    OnFocusChange(focused);
    PLX_EmuFocus(focused);
    if (focused)
        for (const auto& observer : ActivationObservers())
            observer();
}

void PLX_AppBase::InternalSuspend(bool suspended) {
    if (suspended)
        InternalFocus(false);
    // Resuming doesn't bring back the focus; that takes a call of InternalFocus.
    if (m_suspended.exchange(suspended) != suspended)
        OnSuspensionChange(suspended);
}

} // namespace PLX
