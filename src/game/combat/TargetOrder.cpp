#include "game/combat/TargetOrder.h"

#include <optional>
#include <tuple>

namespace {

// Compared member by member, these give the order counter-clockwise from the +x axis.
using Rank = std::tuple<float, float, float, float, float, size_t>;

Rank RankOf(const Vector& offset, size_t index) {
    const float angle = std::atan2(offset.y, offset.x);
    const float direction = angle < 0 ? angle + 2 * HalfTurn : angle;
    return {direction, offset.x * offset.x + offset.y * offset.y, offset.z, offset.x, offset.y, index};
}

} // namespace

size_t GetNextTarget(std::span<const CCombatTargetInfo> candidates, size_t current, const Vector& origin,
                     bool firstInOrder, float radius) {
    const Rank start = RankOf(candidates[current].m_vPosition - origin, current);

    // Those that rank before the current one come a full turn later.
    std::optional<std::pair<bool, Rank>> best;
    size_t next = current;
    for (size_t index = 0; index < candidates.size(); ++index) {
        const Vector offset = candidates[index].m_vPosition - origin;
        if (index == current || magnitudesqr(offset) > radius * radius)
            continue;
        const Rank rank = RankOf(offset, index);
        const std::pair place{rank < start, rank};
        if (!best || (place < *best) == firstInOrder) {
            best = place;
            next = index;
        }
    }
    return next;
}
