// NAME.curves: colour curves for the whole picture, as NAME.amp. That file holds 256 bytes each for red,
// green and blue: what every level of the channel becomes.
//
// Each line of the source is a point of the curves, which run straight from one point to the next.
//
//     0    0   0   10      a level, and what it becomes in red, green and blue
//     64   96  80  70      the levels rise from 0 to 255
//     255  255 255 240

#include "kit/baker/Compiler.h"

#include <cmath>
#include <span>

namespace kit {

namespace {

constexpr int Levels = 256;
constexpr size_t Channels = 3;

} // namespace

void CompileCurves(Job& job) {
    std::vector<uint8_t> curves(Channels * Levels);
    int last = -1;
    for (const SourceLine& line : job.Lines()) {
        line.EndsAfter(1 + Channels);
        const int level = static_cast<int>(line.Integer(0, last + 1, last < 0 ? 0 : Levels - 1));
        for (size_t channel = 0; channel < Channels; ++channel) {
            uint8_t* curve = &curves[channel * Levels];
            curve[level] = static_cast<uint8_t>(line.Integer(1 + channel, 0, Levels - 1));
            for (int i = last + 1; i < level; ++i)
                curve[i] = static_cast<uint8_t>(
                    std::lround(std::lerp(curve[last], curve[level], double(i - last) / (level - last))));
        }
        last = level;
    }
    if (last != Levels - 1)
        job.Place().Fail("the curves must end at the level 255");
    const auto bytes = std::as_bytes(std::span(curves));
    job.Write(job.Name() + ".amp", Bytes(bytes.begin(), bytes.end()));
}

} // namespace kit
