// save.campaign: the state in which a new game starts. It becomes "save.sav" and the hero's template
// "player.cre".
//
//     start quay start            the area and the waypoint
//     hour 20                     of the world's first day
//     hero "Lamplighter"          with a creature's traits (kit/world/README.md); the first five are needed
//         appearance apprentice
//         health 130
//         chi 120
//         focus 120
//         style quayside          each style goes to the next quick slot
//         attributes 3 2 2        body, mind and spirit
//         silver 20
//
// The character screen replaces the hero's name, looks, stats and styles.
//
// A file "SAV " holds, where they differ from their usual values:
//
//     Version                          1; the game refuses a later one
//     ActiveArea, AreaFrom             tags; the player's PendingArea and PendingWP come before ActiveArea
//     PlayerCreature                   the player's saved fields, and his Template
//     Chapter, PlayedTime, RandomSeed  the time is in microseconds
//     MinPerHour, WorldDay, WorldMs    the world's clock
//     CombatDay, CombatMs              the clock that focus slows
//     Difficulty, MinDifficulty        only master difficulty, 3, is taken from a save
//     Areas                            Tag, State and HintsUsed; an area's position is its number
//     VarTable, Reputation             the variables of scripts, and the factions
//     History                          Speaker, Text and Sound of the last lines spoken
//     Tutorials                        Key and Count
//     HeldTriggers                     those that a script has switched off until it switches all on again
//     CombatTimer                      the timer and the counter on the screen
//
// Beside them stand HintNum, HintOverride, DeathHint, InGameTab, CountYPound, RegScript, ShotMask,
// MinimapMode, AutoSaveDue, PlotSaveDue and PlotSaveName.

#include "kit/world/Traits.h"

#include <cmath>

namespace kit {

namespace {

constexpr const char* Template = "player";
constexpr uint32_t MillisecondsInHour = 3'600'000;
constexpr uint8_t NoFollower = 255;
constexpr float FocusInPacket = 40;

uint32_t Needed(const SourceLine& hero, const GffStruct& traits, const char* label, const char* trait) {
    const GffField* field = traits.Find(label);
    if (!field)
        hero.Fail(std::string("the hero needs the trait \"") + trait + "\"");
    return static_cast<uint32_t>(field->number);
}

// Takes a struct out of the fields. One that is missing is empty.
GffStruct TakeStruct(GffStruct& fields, std::string_view label) {
    const GffField* field = fields.Find(label);
    GffStruct taken = field ? field->children.at(0) : GffStruct(0);
    std::erase_if(fields.fields, [&](const GffField& each) { return each.label == label; });
    return taken;
}

GffStruct QuickSlots(const SourceLine& hero, const GffStruct& stats) {
    const GffField* styles = stats.Find("Styles");
    if (!styles)
        hero.Fail("the hero needs the trait \"style\"");
    GffStruct map(0);
    for (const GffStruct& style : styles->children)
        map.DWord("Map" + std::to_string(map.fields.size() + 1),
                  static_cast<uint32_t>(style.Find("StyleId")->number));
    return map;
}

GffStruct CompileHero(Job& job, const SourceLine& hero) {
    hero.EndsAfter(2);
    world::TraitReader reader(job);
    GffStruct player(0), own;
    player.String("Tag", Template);
    for (const SourceLine& trait : hero.children) {
        const auto number = [&](size_t index) { return static_cast<uint32_t>(trait.Integer(index, 0)); };
        if (trait.Word(0) == "attributes")
            own.DWord("Body", number(1)).DWord("Mind", number(2)).DWord("Spirit", number(3));
        else if (trait.Word(0) == "silver")
            own.DWord("Gold", number(1));
        else
            reader.Read(world::Creature, trait, player);
    }
    job.Write(std::string(Template) + ".cre", WriteGff("CRE ", player));
    job.Define("tag", Template);

    const uint32_t health = Needed(hero, player, "HealthBase", "health"),
                   chi = Needed(hero, player, "ChiBase", "chi");
    const auto focus = static_cast<float>(Needed(hero, player, "FocusBase", "focus"));
    const auto appearance = static_cast<int32_t>(Needed(hero, player, "Appearance", "appearance"));
    GffStruct stats = TakeStruct(player, "Stats");
    stats.fields.insert(stats.fields.end(), own.fields.begin(), own.fields.end());
    stats.Int("Appearance", appearance).DWord("HealthBase", health).DWord("ChiBase", chi);
    stats.Float("Health", static_cast<float>(health)).Float("Chi", static_cast<float>(chi));
    stats.Struct("Focus", GffStruct(0)
                              .Float("STAT_MAX", focus)
                              .Float("STAT_CUR", focus)
                              .Float("PACKETS", std::ceil(focus / FocusInPacket))
                              .Float("TIMEFACTOR", 0.5f)
                              .Float("DAMAGE", 1));

    GffStruct other = TakeStruct(player, "Other");
    const bool female = player.Find("Gender");
    return player.Name("Template", Template)
        .String("FirstName", hero.Word(1))
        .Byte("Level", 1)
        .Struct("Map", QuickSlots(hero, stats))
        .Struct("Stats", stats)
        .Struct("Other", other)
        .Struct("Looks", GffStruct(0).Byte("Gender", female))
        .Struct("Henchmen", GffStruct(0).Byte("Selected", NoFollower));
}

} // namespace

void CompileCampaign(Job& job) {
    GffStruct top;
    top.DWord("Version", 1);
    std::optional<GffStruct> player;
    std::optional<SourceLine> start;
    for (const SourceLine& line : job.Lines()) {
        if (line.Word(0) == "start") {
            line.EndsAfter(3);
            job.Refer(line, "waypoint", line.Word(1) + " " + line.Word(2));
            start = line;
        } else if (line.Word(0) == "hour") {
            top.DWord("WorldMs", static_cast<uint32_t>(line.Integer(1, 0, 23)) * MillisecondsInHour);
        } else if (line.Word(0) == "hero") {
            player = CompileHero(job, line);
        } else {
            line.Fail("\"start\", \"hour\" or \"hero\" is expected");
        }
    }
    if (!player || !start)
        job.Place().Fail("a campaign needs a \"start\" and a \"hero\"");
    player->String("PendingArea", LowerCase(start->Word(1))).String("PendingWP", LowerCase(start->Word(2)));
    job.Write(job.Name() + ".sav", WriteGff("SAV ", top.Struct("PlayerCreature", *player)));
}

} // namespace kit
