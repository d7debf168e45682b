#pragma once

// How far a creature's feet slide over the ground, and how far they are dragged.

#include "engine/objects/Gob.h"
#include "game/creatures/CCreature.h"
#include "game/support/GameBench.h"
#include "game/world/ground/FlatGeometry.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

// The heel and the toe of the left foot, and then those of the right one.
inline std::array<Vector, 4> FindSoles(const CCreature& creature) {
    std::array<Vector, 4> points{};
    auto point = points.begin();
    for (const char* part : {"heelL", "toeL", "heelR", "toeR"})
        creature.GetBodyModel()->GetPartPosition(part, &*point++, nullptr);
    return points;
}

// How far the stillest part of a sole moves in a frame, during the frames of the next second in which it
// moves least. A foot that carries the body stands still.
inline float MeasureSliding(GameBench& game, const CCreature& creature) {
    std::vector<float> slides;
    for (int frame = 0; frame < GameBench::FramesPerSecond; ++frame) {
        const auto before = FindSoles(creature);
        game.Step();
        const auto after = FindSoles(creature);
        float least = INFINITY;
        for (size_t i = 0; i < after.size(); ++i)
            least = std::min(least, FlatDistance(before[i], after[i]));
        slides.push_back(least);
    }
    std::ranges::sort(slides);
    return slides[slides.size() / 4];
}

// The longest way that a foot is dragged during that time, from when it comes down until it is lifted.
inline float MeasureDrag(GameBench& game, const CCreature& creature, float seconds) {
    constexpr float LowSole = 0.02f;
    float longest = 0, ground = creature.GetPosition().z;
    std::array<float, 2> ways{};
    auto before = FindSoles(creature);
    for (int frame = 0; frame < seconds * GameBench::FramesPerSecond; ++frame) {
        game.Step();
        const auto after = FindSoles(creature);
        const float groundBefore = std::exchange(ground, creature.GetPosition().z);
        for (size_t foot = 0; foot < ways.size(); ++foot) {
            float least = INFINITY;
            for (const size_t point : {2 * foot, 2 * foot + 1}) {
                if (before[point].z < groundBefore + LowSole && after[point].z < ground + LowSole)
                    least = std::min(least, FlatDistance(before[point], after[point]));
            }
            ways[foot] = least < INFINITY ? ways[foot] + least : 0;
            longest = std::max(longest, ways[foot]);
        }
        before = after;
    }
    return longest;
}
