#pragma once

// What each faction thinks of each other one, from 0 (it attacks) to 100 (it helps). Scripts change that, and
// the campaign's save keeps it.

#include <array>
#include <cstdint>
#include <functional>
#include <vector>

class CResGFF;
struct CResStruct;

namespace Faction {
enum : int { Player = 0, Neutral = 5, Followers = 7, Hostile = 8, Count = 9 };

// A number that is no faction counts as neutral too.
constexpr bool IsNeutral(int faction) {
    return faction == Neutral || faction < 0 || faction >= Count;
}
} // namespace Faction

namespace Reputation {
enum : int { Enemy = 0, Indifferent = 50, Friend = 100 };
}

class CFactions {
public:
    using Listener = std::function<void(int faction, int toward)>;

    CFactions() { SetBuiltInValues(); }

    // The values of a new game. The table "factions", with a row and a column for each, may change any of the
    // built-in ones.
    void Reset();

    // Indifferent when either is no faction.
    int GetReputation(int faction, int toward) const;
    // Does nothing when either is no faction. The other direction stays as it is.
    void SetReputation(unsigned faction, unsigned toward, signed char value);
    // The listener is called after each SetReputation, for as long as this object lives.
    void AddListener(Listener listener) { m_listeners.push_back(std::move(listener)); }

    int Save(CResGFF* gff, CResStruct* owner) const;
    // A save without reputations gives those of a new game.
    int Load(CResGFF* gff, CResStruct* owner);

private:
    void SetBuiltInValues();
    void Store(int faction, int toward, int value);

    std::array<uint8_t, Faction::Count * Faction::Count> m_reputations; // a row for each faction
    std::vector<Listener> m_listeners;
};
