// A frame of Lantern Quay with a fight of six figures, and how much of it is spent in our own code.

#include "bench/Measure.h"
#include "bench/RendererClock.h"
#include "platform/opengl/OpenGLES.h"
#include "sample/Actor.h"
#include "sample/PlaceBench.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <ctime>
#include <numeric>

namespace {

constexpr float FrameTime = 1.0f / 30;
constexpr int WarmingFrames = 30, MeasuredFrames = 150;

// The apprentice strikes again and again, amid five waders.
class Fight {
public:
    Fight() {
        // The waders stand on a circle of 3 units around Middle, at headings 100, 140, 180, 220
        // and 260. Each is set back along its own heading, so that its turned y axis points at the
        // middle.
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
        // A strike begins with the first frame and then every 30 frames, which is once a second at
        // this FrameTime.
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

    // Must stay ahead of m_hero, which is built on it.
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
    // Made after the warming frames, so that its total covers the same frames as times.
    RendererClock renderer;
    const std::clock_t start = std::clock();
    for (int i = 0; i < MeasuredFrames; ++i)
        times.push_back(fight.Frame());
    // When the frames add up to 3,000 ms and 2,700 of them pass inside OpenGL, the share is 0.1,
    // shown as 10 %.
    const double share = 1 - renderer.Take() / std::reduce(times.begin(), times.end());
    // The time of all threads is added up, so it can exceed the time that a frame takes.
    const double processor =
        1000.0 * static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC / MeasuredFrames;

    // Sorted for the median, which a few slow frames hardly move.
    std::ranges::sort(times);
    Report("a frame of the quay with six figures at 1280 x 720",
           Figure(times[times.size() / 2], " ms (aim: 33)"));
    Report("the processor time of that frame, on all cores", Figure(processor, " ms"));
    Report("our own code's share of that frame", Figure(share * 100, " % (aim: 10)"));
}
