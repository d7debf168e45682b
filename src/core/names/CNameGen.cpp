/*
 * Builds random names as lists of letter numbers and spells them out at the end. A name starts
 * with three letters drawn together, then grows or shrinks by one letter a round until an end
 * letter fits or it reaches its greatest length. Names found in the filter table are thrown away
 * and drawn again, with one budget of rounds for all attempts. The letter table stays loaded
 * between calls and is replaced only when another one is asked for.
 */
#include "core/names/CNameGen.h"

#include "core/base/CExoBase.h"
#include "core/formats/C2DA.h"

#include <cctype>
#include <vector>

namespace {

constexpr size_t LongestName = 63;
// A limit for tables that never yield a name, or only filtered ones. A usual name takes some ten rounds.
constexpr int MostRounds = 10'000;

using Letters = std::vector<int>;

float Draw() {
    constexpr float highest = 32767;
    return static_cast<float>(g_pExoBase->Random()) / highest;
}

// The first three letters, or none when the random draw selects no letter.
Letters StartName(const CResLTR& table) {
    const int first = table.Pick(Draw(), CResLTR::Start, {});
    if (first < 0)
        return {};
    const int second = table.Pick(Draw(), CResLTR::Start, {first});
    if (second < 0)
        return {};
    const int third = table.Pick(Draw(), CResLTR::Start, {first, second});
    return third < 0 ? Letters() : Letters{first, second, third};
}

// Adds a letter or, where none fits, takes one away. True when the name has got its last letter.
bool ContinueName(const CResLTR& table, Letters& name) {
    constexpr int surelyLong = 12;
    const auto add = [&](CResLTR::Place place, float draw) {
        const int letter = table.Pick(draw, place, {name[name.size() - 2], name.back()});
        if (letter >= 0)
            name.push_back(letter);
        return letter >= 0;
    };
    // One draw serves both attempts below, so a failed end letter doesn't use up another random
    // number. Changing the number or order of draws changes the names that a seed gives.
    const float draw = Draw();
    // The longer the name, the more random results pass this test, so an ending gets likelier with
    // each letter.
    if (g_pExoBase->Random(surelyLong) <= name.size() && add(CResLTR::End, draw))
        return true;
    if (!add(CResLTR::Middle, draw)) {
        name.pop_back();
        // A name is either empty or has at least three letters. Falling from three to two empties
        // it, and MakeName starts afresh.
        if (name.size() < 3)
            name.clear();
    }
    return name.size() == LongestName;
}

Letters MakeName(const CResLTR& table, int& rounds) {
    Letters name;
    // The caller's counter runs on across calls. Once it is used up, an unfinished name is dropped
    // and the result is empty.
    while (rounds-- > 0) {
        if (name.empty())
            name = StartName(table);
        else if (ContinueName(table, name))
            return name;
    }
    return {};
}

CExoString Spell(const Letters& letters) {
    constexpr int apostrophe = 26, hyphen = 27;
    std::string name;
    // The letters 0, 26, 11 become "a'l" here and "A'l" below.
    for (const int letter : letters)
        name += letter == apostrophe ? '\'' : letter == hyphen ? '-' : static_cast<char>('a' + letter);
    if (!name.empty())
        name[0] = static_cast<char>(std::toupper(static_cast<unsigned char>(name[0])));
    return name.c_str();
}

// Empty for what doesn't exist.
CExoString NameTable(uint16_t table, uint8_t kind) {
    constexpr const char* peoples[] = {"china", "japan"};
    constexpr const char* kinds[] = {"m", "f", "l"};
    if (table == CNameGen::TableFamiliar)
        return "familiar";
    if (table == CNameGen::TableAnimal)
        return "animal";
    if (table >= std::size(peoples) || kind >= std::size(kinds))
        return {};
    // Table 1 with kind 2 gives "japanl".
    return CExoString(peoples[table]) + kinds[kind];
}

bool IsRefused(const C2DA& filter, const CExoString& name) {
    CExoString refused;
    for (int row = 0; row < filter.GetNumRows(); ++row)
        if (filter.GetCExoStringEntry(row, "Name", &refused) && refused.CompareNoCase(name))
            return true;
    return false;
}

} // namespace

int CNameGen::LoadNameTable(const CExoString& name) {
    // The old resource must be released before SetResRef changes which one this object refers to.
    Unload();
    SetResRef(name);
    m_bLoaded = m_resource && m_resource->Demand();
    return m_bLoaded;
}

void CNameGen::Unload() {
    if (m_bLoaded)
        m_resource->Release();
    m_bLoaded = false;
}

CExoString CNameGen::GetRandomName(uint16_t table, uint8_t kind) {
    const CExoString name = NameTable(table, kind);
    // After a failed load m_bLoaded is false, so the next call tries again even for the same name.
    if (!m_bLoaded || !(m_name == CResRef(name)))
        LoadNameTable(name);
    return GetRandomName();
}

CExoString CNameGen::GetRandomName() {
    if (!m_bLoaded)
        return {};
    C2DA filter("NameFilter");
    filter.Load2DArray();
    int rounds = MostRounds;
    CExoString name;
    do {
        // An empty name means that the rounds have run out, and it has to end the loop.
        name = Spell(MakeName(*m_resource, rounds));
    } while (!name.IsEmpty() && IsRefused(filter, name));
    return name;
}
