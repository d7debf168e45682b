#pragma once

// The application object: the root of the platform layer and the one object that lives as long as the
// process.
//
// It is created on the main thread, which thereby becomes the UI thread; the game runs on that thread too. It
// owns the SDL event handlers, the focus and suspension state and the work that other threads hand to the UI
// thread. Everything reaches it through Tovan::Tovan_AppIOS::Inst(). Code that may run before it exists asks
// PLX_AppBase::smCreated first.

#include "platform/app/Languages.h"

#include <atomic>
#include <functional>
#include <optional>
#include <string>
#include <type_traits>
#include <utility>
#include <vector>

#include <pthread.h>

union SDL_Event;

namespace PLX {

struct PLX_DisplayMode;

class PLX_AppBase {
public:
    // True passes the event on to the next handler, false consumes it.
    using EventHandler = bool (*)(const SDL_Event& event, void* userData);

    // False until the object exists and AfterConstruct has run.
    static std::atomic<bool> smCreated;

    PLX_AppBase(const PLX_AppBase&) = delete;
    PLX_AppBase& operator=(const PLX_AppBase&) = delete;

    virtual bool AfterConstruct();
    virtual void UpdateDisplayModes(int display, std::vector<PLX_DisplayMode>& modes);
    virtual void BeforeRun(std::vector<std::string>& extraArgs);
    virtual void OnFocusChange(bool focused);
    virtual void OnSuspensionChange(bool suspended);
    virtual void AfterRun();
    virtual void BeforeExit(int code, bool fast);

    // Starts the platform, runs the game and exits the process.
    [[noreturn]] void Run(std::vector<std::string>&& args);

    // Shuts the platform down and ends the process, from any thread. With a name to relaunch, the program of
    // that name beside this one takes over the process, with the same arguments.
    [[noreturn]] void Exit(int code, bool fast, const char* relaunch);

    bool IsUIThread() const;
    // From the start of Run until the game's WinMain returns.
    bool IsRunning() const { return m_running; }
    bool IsFocused() const { return m_focused; }
    const std::vector<std::string>& Arguments() const { return m_arguments; }
    // Most preferred first; English is always among them.
    const std::vector<PLX_Language>& Languages() const { return m_languages; }

    // The handlers see each event in the order of the list. They must not change the list while they are
    // called.
    void AddEventHandler(EventHandler handler, void* userData, bool front);
    void RemoveEventHandler(EventHandler handler, void* userData);

    // UI thread only: runs what other threads have queued, then hands every waiting event to the handlers.
    // While the player is in another window it goes on doing so and doesn't return, so that the game stands
    // still. A request to close ends that wait.
    void ProcessEvents();
    // The game goes on after a request to close, and waits for the player again.
    void StayOpen() { m_askedToClose = false; }
    // Sets what shows the last picture again while the game stands still. Returns the function that it
    // replaces.
    std::function<void()> SetRepainter(std::function<void()> repaint);
    // Nests: events wait while there were more calls with false than with true.
    void EnableEventProcessing(bool enable);

    // Runs only what other threads have queued. UI thread only.
    void RunUITasks();
    // Queues the work for the UI thread and waits until it has run; what it throws, this throws.
    void InternalDoUITask(const std::function<void()>& work);

    void InternalFocus(bool focused);
    void InternalSuspend(bool suspended);

protected:
    PLX_AppBase();
    ~PLX_AppBase() = default;

    std::vector<PLX_Language> m_languages;

private:
    void DispatchEvents();

    pthread_t m_uiThread;
    std::vector<std::string> m_arguments;
    std::atomic<bool> m_focused = false;
    std::atomic<bool> m_suspended = true;
    std::atomic<bool> m_running = false;
    std::atomic<bool> m_lostFocus = false; // unlike !m_focused, false before the first focus
    std::atomic<bool> m_askedToClose = false;
    bool m_needsRepaint = false;
    std::function<void()> m_repaint;
    std::vector<std::pair<EventHandler, void*>> m_eventHandlers;
};

class PLX_AppMac : public PLX_AppBase {
public:
    void BeforeRun(std::vector<std::string>& extraArgs) override;

protected:
    PLX_AppMac();
};

class PLX_AppIOS : public PLX_AppMac {};

// PLX_AppBase::Exit as a free function.
[[noreturn]] void PLX_Exit(int code, bool fast, const char* relaunch);

// Calls back on each return of the focus. Observers stay for the life of the process.
void PLX_ObserveActivation(std::function<void()> observer);

} // namespace PLX

namespace Tovan {

class Tovan_AppBase : public PLX::PLX_AppIOS {
public:
    void BeforeRun(std::vector<std::string>& extraArgs) override;
    void OnFocusChange(bool focused) override;
    void OnSuspensionChange(bool suspended) override;
};

class Tovan_AppMac : public Tovan_AppBase {};

class Tovan_AppIOS final : public Tovan_AppMac {
public:
    // The single instance, created on the first call.
    static Tovan_AppIOS& Inst();

    void BeforeRun(std::vector<std::string>& extraArgs) override;

private:
    Tovan_AppIOS() = default;
};

// Replacement texts for the few shaders whose translation loses precision; null leaves the text as it is.
const char* MorvTranslationOverrideProc(const char* first, const char* shaderName, bool flag,
                                        const char* glsl);

} // namespace Tovan

namespace PLX {

// Whether this thread has to leave SDL's window functions to the UI thread.
bool PLX_NeedsUIThread();

// Calls the function on the UI thread and gives its result. Before the game runs, after it has ended, and on
// the UI thread itself the call is made directly.
template <class Function>
std::invoke_result_t<Function&> PLX_OnUIThread(Function&& function) {
    using Result = std::invoke_result_t<Function&>;
    if (!PLX_NeedsUIThread())
        return function();
    auto& app = Tovan::Tovan_AppIOS::Inst();
    if constexpr (std::is_void_v<Result>) {
        app.InternalDoUITask([&] { function(); });
    } else {
        std::optional<Result> result;
        app.InternalDoUITask([&] { result.emplace(function()); });
        return std::move(*result);
    }
}

} // namespace PLX

using PLX::PLX_Exit;
