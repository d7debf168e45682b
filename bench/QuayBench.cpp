// A frame of Lantern Quay with a fight of six figures, and how much of it is spent in our own code.

#include "bench/Measure.h"
#include "platform/opengl/OpenGLES.h"
#include "sample/Actor.h"
#include "sample/PlaceBench.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <ctime>
#include <ucontext.h>
#include <unistd.h>

// The linker's marks around the program's own code. The libraries and the driver lie elsewhere.
extern "C" char __executable_start, etext;

namespace {

constexpr float FrameTime = 1.0f / 30;
constexpr int WarmingFrames = 30, MeasuredFrames = 150;

// While it lives, a timer interrupts this thread and notes whether it was in the program's own code.
class Sampler {
public:
    Sampler() {
        s_all = s_own = 0;
        struct sigaction action {};
        action.sa_sigaction = Note;
        action.sa_flags = SA_SIGINFO | SA_RESTART;
        sigaction(SIGPROF, &action, nullptr);

        sigevent event{};
        event.sigev_notify = SIGEV_THREAD_ID;
        event.sigev_signo = SIGPROF;
        event._sigev_un._tid = gettid();
        const itimerspec often{{0, Nanoseconds}, {0, Nanoseconds}};
        timer_create(CLOCK_MONOTONIC, &event, &m_timer);
        timer_settime(m_timer, 0, &often, nullptr);
    }
    ~Sampler() { timer_delete(m_timer); }

    double OwnShare() const { return static_cast<double>(s_own) / std::max(s_all.load(), 1); }

private:
    static constexpr long Nanoseconds = 500'000;

    static void Note(int, siginfo_t*, void* context) {
        const mcontext_t& machine = static_cast<ucontext_t*>(context)->uc_mcontext;
#ifdef __aarch64__
        const auto* place = reinterpret_cast<const char*>(machine.pc);
#else
        const auto* place = reinterpret_cast<const char*>(machine.gregs[REG_RIP]);
#endif
        ++s_all;
        s_own += place >= &__executable_start && place < &etext;
    }

    static inline std::atomic<int> s_all, s_own;
    timer_t m_timer{};
};

// The apprentice strikes again and again, amid five waders.
class Fight {
public:
    Fight() {
        for (int i = 0; i < 5; ++i) {
            Actor wader(m_quay, Wader);
            const float heading = 100 + 40.0f * static_cast<float>(i);
            wader.Place(Middle - YawPitchRoll(heading, 0, 0) * yaxis * 3, heading);
            wader.Play(i % 2 ? "walk" : "ready");
        }
        m_quay.Follow(Middle, 0);
    }

    // Gives the milliseconds until the picture was finished.
    double Frame() {
        if (m_frames++ % FramesOfStrike == 0) {
            m_hero.Place(Middle, 0);
            m_hero.Play("m1");
            m_hero.ShowTrail(true);
        }
        const auto start = std::chrono::steady_clock::now();
        m_quay.RenderFrame(FrameTime);
        glFinish();
        return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
    }

private:
    static constexpr int FramesOfStrike = 30;
    static inline const Vector Middle{33, 33.5f, 0};

    PlaceBench m_quay{"quay", 1280, 720};
    Actor m_hero{m_quay, Apprentice};
    int m_frames = 0;
};

std::string Figure(double number, const char* rest) {
    char text[32];
    std::snprintf(text, sizeof text, "%.1f", number);
    return text + std::string(rest);
}

} // namespace

MEASURE(Quay) {
    Fight fight;
    for (int i = 0; i < WarmingFrames; ++i)
        fight.Frame();

    std::vector<double> times;
    const std::clock_t start = std::clock();
    const Sampler sampler;
    for (int i = 0; i < MeasuredFrames; ++i)
        times.push_back(fight.Frame());
    const double share = sampler.OwnShare();
    const double processor =
        1000.0 * static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC / MeasuredFrames;

    std::ranges::sort(times);
    Report("a frame of the quay with six figures at 1280 x 720",
           Figure(times[times.size() / 2], " ms (aim: 33)"));
    Report("the processor time of that frame, on all cores", Figure(processor, " ms"));
    Report("our own code's share of that frame", Figure(share * 100, " % (aim: 10)"));
}
