#pragma once

// How far a creature's feet slide over the ground.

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
