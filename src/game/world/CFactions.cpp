/*
 * Keeps a square table of reputations, one byte for each pair of factions. The values come in
 * layers: the built-in ones, then those of the table "factions", then those of a save. Single
 * values pass through Store, which clamps them, while Load copies the whole block and limits it
 * afterwards. Only SetReputation tells the listeners; Reset and Load change values silently.
 */
#include "game/world/CFactions.h"

#include "core/formats/C2DA.h"
#include "core/formats/CResGFF.h"

#include <algorithm>

// Unsigned, so that one comparison also turns away negative numbers: -1 becomes a huge value.
static bool IsFaction(unsigned faction) {
    return faction < Faction::Count;
}

static int BuiltInReputation(int faction, int toward) {
    const auto involves = [&](int one) { return faction == one || toward == one; };
    // Equality is tested first, or the hostile faction would be its own enemy below. Hostile
    // toward Player gives Enemy, Hostile toward Neutral gives Indifferent, and so does 1 toward 2.
    if (faction == toward || (involves(Faction::Player) && involves(Faction::Followers)))
        return Reputation::Friend;
    // Onlookers, and a follower who only gives support, are left alone.
    return involves(Faction::Hostile) && !involves(Faction::Neutral) ? Reputation::Enemy
                                                                     : Reputation::Indifferent;
}

void CFactions::SetBuiltInValues() {
    for (int faction = 0; faction < Faction::Count; ++faction)
        for (int toward = 0; toward < Faction::Count; ++toward)
            Store(faction, toward, BuiltInReputation(faction, toward));
}

void CFactions::Reset() {
    // The built-in values go in first, so a missing table or an unreadable cell leaves a usable
    // value behind.
    SetBuiltInValues();
    if (!g_pExoResMan->Exists("factions", RESTYPE_2DA))
        return;
    C2DA table("factions");
    table.Load2DArray();
    for (int faction = 0; faction < Faction::Count; ++faction)
        for (int toward = 0; toward < Faction::Count; ++toward)
            if (int value; table.GetINTEntry(faction, toward, &value))
                Store(faction, toward, value);
}

int CFactions::GetReputation(int faction, int toward) const {
    if (!IsFaction(faction) || !IsFaction(toward))
        return Reputation::Indifferent;
    return m_reputations[faction * Faction::Count + toward];
}

void CFactions::SetReputation(unsigned faction, unsigned toward, signed char value) {
    if (!IsFaction(faction) || !IsFaction(toward))
        return;
    // The value is clamped, so -5 is stored as 0 and 120 as 100. Listeners are called even when
    // nothing changed, and must read the new value themselves.
    Store(faction, toward, value);
    for (const Listener& listener : m_listeners)
        listener(faction, toward);
}

void CFactions::Store(int faction, int toward, int value) {
    m_reputations[faction * Faction::Count + toward] =
        std::clamp<int>(value, Reputation::Enemy, Reputation::Friend);
}

int CFactions::Save(CResGFF* gff, CResStruct* owner) const {
    // The bytes are saved as they lie in memory, 81 for 9 factions. The order of the factions is
    // thus part of the save format.
    return gff->WriteFieldVOID(owner, m_reputations.data(), sizeof(m_reputations), "Reputation");
}

int CFactions::Load(CResGFF* gff, CResStruct* owner) {
    Reset();
    // A missing field or one for another number of factions is passed over, which leaves the
    // values from Reset. That isn't an error.
    if (gff->GetFieldVOIDSize(owner, "Reputation") != sizeof(m_reputations))
        return 1;
    int found;
    gff->ReadFieldVOID(owner, m_reputations.data(), sizeof(m_reputations), "Reputation", found, nullptr);
    // The block didn't go through Store. A byte can't be below 0, so only the upper end needs a
    // limit.
    for (uint8_t& value : m_reputations)
        value = std::min<uint8_t>(value, Reputation::Friend);
    return 1;
}
