/*
 * Translates one source line at a time into fields of a GFF struct. The line's first word and the
 * kind of object select a handler: the table of traits with a method of their own is searched
 * first, then the table of those that fill a single field. Both reach their target through
 * FieldAt, which creates what is absent, so that separate lines can share nested structs. Words
 * that name texts, table rows or other resources go through the reader's Job or the helpers built
 * on it.
 */
#include "kit/world/Traits.h"

#include <algorithm>

namespace kit::world {

namespace {

constexpr unsigned Any = ~0u;
constexpr int64_t Unlimited = 255;

// Tells ReadSimple how a line becomes a value. Set and Cleared forbid a second word, the others
// allow one. Number and Word share a branch there, in which the type of the field decides how the
// word is read.
enum class Value {
    Set,     // no value: the field becomes 1
    Cleared, // no value: the field becomes 0
    Number,
    Text,
    Row,       // of the table `source`
    Reference, // to something of the kind `source`
    Word,
};

// A trait that is one field.
struct SimpleTrait {
    unsigned kinds;
    std::string_view word;
    std::string_view path;
    GffType type;
    Value value;
    const char* source = nullptr;
};

using enum GffType;

// The first row that fits counts.
constexpr SimpleTrait SimpleTraits[] = {
    {Creature, "name", "FNameText", Localized, Value::Text},
    {Any, "name", "Name", Localized, Value::Text},
    {Any, "inactive", "Active", Int, Value::Cleared},
    {Any, "untargetable", "Untargetable", Int, Value::Set},
    {Any, "unselectable", "Unselectable", Int, Value::Set},
    {Any, "plot", "PlotObject", Int, Value::Set},
    {Creature | Placeable, "conversation", "Conversation", Name, Value::Reference, "conversation"},
    {Placeable | Trigger, "caption", "Text", Localized, Value::Text},

    {Creature, "appearance", "Appearance", Int, Value::Row, "appearance"},
    {Creature, "head", "HeadType", Int, Value::Row, "heads"},
    {Creature, "female", "Gender", Byte, Value::Set},
    {Creature, "health", "HealthBase", DWord, Value::Number},
    {Creature, "chi", "ChiBase", DWord, Value::Number},
    {Creature, "focus", "FocusBase", DWord, Value::Number},
    {Creature, "minimum_health", "Stats.MinimumHealth", Int, Value::Number},
    {Creature, "tactics", "Other.CombatTemplate", Word, Value::Row, "combatai"},
    {Creature, "aggressiveness", "Other.Aggressiveness", Word, Value::Number},
    {Creature, "team", "Other.CombatTeam", Word, Value::Number},
    {Creature, "takes_powerups", "Other.ObtainPowerUp", Byte, Value::Set},
    {Creature, "experience", "ExperienceValue", DWord, Value::Number},
    {Creature, "rank", "Rank", Int, Value::Row, "ranks"},
    {Creature, "voice", "SoundSet", String, Value::Reference, "soundset"},
    {Creature, "quest_giver", "PlotGiver", Byte, Value::Set},
    {Creature, "travel_giver", "TravelGiver", Byte, Value::Set},

    {Placeable | Crowd, "model", "Model", Name, Value::Reference, "model"},
    {Placeable, "machine", "Machine", Name, Value::Reference, "machine"},
    {Placeable, "state", "StartState", String, Value::Word},
    {Placeable, "locked", "Locked", Byte, Value::Set},
    {Placeable, "key", "KeyName", Int, Value::Row, "items"},
    {Placeable, "silver", "Gold", Int, Value::Number},
    {Placeable, "hit_points", "HitPoints", Int, Value::Number},
    {Placeable, "indestructible", "Indestructible", Int, Value::Set},
    {Placeable, "opaque", "Transparent", Byte, Value::Cleared},
    {Placeable, "takes_input", "TakesInput", Int, Value::Set},

    {Trigger, "offers", "GameOffer", Int, Value::Number},
    {Trigger, "camera", "InitialCamAngle", Float, Value::Number},
    {Trigger, "music", "CombatMusicState", Int, Value::Number},
    {Trigger, "follower_spot", "FollowerData", Int, Value::Set},

    {Waypoint, "icon", "MapNoteType", Int, Value::Row, "mapnotes"},
    {Waypoint, "note_hidden", "MapNoteDisplay", Int, Value::Cleared},
    {Store, "buy", "BuyMultiplier", Float, Value::Number},
    {Store, "sell", "SellMultiplier", Float, Value::Number},
    {Sound, "cue", "Cue", String, Value::Reference, "cue"},
    {Sound, "volume", "Volume", Float, Value::Number},
    {Sound, "tied_to", "TiedTo", String, Value::Reference, "tag"},
    {Crowd, "count", "Count", Int, Value::Number},
    {Crowd, "radius", "Radius", Float, Value::Number},
    {Crowd, "animation", "Animation", String, Value::Reference, "animation"},
    {Camera, "view", "FieldOfView", Float, Value::Number},
    {Camera, "microphone", "MicDistance", Float, Value::Number},

    {Area, "layout", "Layout", Name, Value::Reference, "place"},
    {Area, "rewards", "RewardTable", Name, Value::Reference, "table"},
    {Area, "treasure", "TreasureTable", Name, Value::Reference, "table"},
};

template <class T>
using Named = std::pair<std::string_view, T>;

// ReadScript puts the label under the struct Scripts. Words that look alike can differ: `lock`
// gives OnLock, but `locked` gives OnFailToOpen.
constexpr Named<std::string_view> Events[] = {
    {"enter", "OnEnter"},
    {"exit", "OnExit"},
    {"user", "OnUserDefined"},
    {"damaged", "OnDamaged"},
    {"death", "OnDeath"},
    {"dead", "OnDead"},
    {"open", "OnOpen"},
    {"close", "OnClose"},
    {"lock", "OnLock"},
    {"unlock", "OnUnlock"},
    {"locked", "OnFailToOpen"},
    {"used", "OnUsed"},
    {"clicked", "OnClicked"},
    {"conversation", "OnConversation"},
    {"perceived", "OnPerception"},
    {"lost_sight", "OnPerceptionVan"},
    {"spawn", "OnSpawn"},
    {"blocked", "OnBlocked"},
    {"store_open", "OnStoreOpen"},
    {"store_close", "OnStoreClose"},
    {"combat_start", "OnCombatStart"},
    {"combat_end", "OnCombatEnd"},
    {"fight_start", "OnSubCombatStart"},
    {"fight_end", "OnSubCombatEnd"},
};
constexpr Named<int> Factions[] = {{"player", 0}, {"neutral", 5}, {"followers", 7}, {"hostile", 8}};
constexpr Named<int> CombatStates[] = {{"off", 0}, {"on", 1}, {"held", 2}};
// Only types that SetFromWord can fill from one word belong here. Another type would reach its
// default branch and be read as a signed integer.
constexpr Named<GffType> FieldTypes[] = {{"BYTE", Byte}, {"WORD", Word},   {"DWORD", DWord},
                                         {"INT", Int},   {"FLOAT", Float}, {"STRING", String}};
constexpr Named<std::string_view> RewardAmounts[] = {
    {"experience", "RRewardXP"}, {"silver", "RRewardSilver"}, {"treasure", "RRewardTreasure"}};

// Looks up the word at `index` and gives its partner. A miss fails with the full list, so `combat
// maybe` ends in: "maybe" is none of: off on held. No return follows Fail, so this relies on Fail
// not coming back.
template <class T, size_t count>
T Choose(const Named<T> (&choices)[count], const SourceLine& line, size_t index) {
    const auto chosen = std::ranges::find(choices, line.Word(index), &Named<T>::first);
    if (chosen != std::end(choices))
        return chosen->second;
    std::string names;
    for (const auto& choice : choices)
        names += " " + std::string(choice.first);
    line.Fail("\"" + line.Word(index) + "\" is none of:" + names);
}

// Looks at the first character only: 12x counts as a number and is left to Integer to judge, while
// -1 doesn't. The cast matters because isdigit is undefined for negative char values.
bool IsNumber(const std::string& word) {
    return std::isdigit(static_cast<unsigned char>(word[0]));
}

// The field at a path such as "Other.CombatTeam". It and the structs on the way are added if need be.
GffField& FieldAt(GffStruct& fields, std::string_view path, GffType type) {
    const size_t dot = path.find('.');
    if (dot != path.npos) {
        GffField& inner = FieldAt(fields, path.substr(0, dot), Struct);
        // Adds the one child struct if it is absent and otherwise keeps it, so that
        // Other.CombatTeam and Other.Aggressiveness end up side by side in the same struct.
        inner.children.resize(1, GffStruct(0));
        return FieldAt(inner.children[0], path.substr(dot + 1), type);
    }
    const auto found = std::ranges::find(fields.fields, path, &GffField::label);
    GffField& field = found != fields.fields.end() ? *found : fields.fields.emplace_back();
    // A new field has no label yet. One found with another type is started afresh, which drops its
    // old value. With the same type it keeps its content, and that lets lists grow from line to
    // line.
    if (field.label.empty() || field.type != type)
        field = {std::string(path), type};
    return field;
}

GffStruct& Append(GffStruct& fields, std::string_view list) {
    return FieldAt(fields, list, List).children.emplace_back(0);
}

// The field's type picks both the member that is written and the range that Integer is given, so
// the type must be set beforehand, as FieldAt does. A Byte takes 0 to 255, for instance.
void SetFromWord(GffField& field, const SourceLine& line, size_t index) {
    switch (field.type) {
    case Float:
        field.floats[0] = line.Float(index);
        break;
    case String:
        field.text = line.Word(index);
        break;
    case Byte:
        field.number = line.Integer(index, 0, UINT8_MAX);
        break;
    case Word:
        field.number = line.Integer(index, 0, UINT16_MAX);
        break;
    case DWord:
        field.number = line.Integer(index, 0, UINT32_MAX);
        break;
    default:
        field.number = line.Integer(index, INT32_MIN, INT32_MAX);
    }
}

GffStruct Point(float x, float y) {
    return GffStruct(0).Float("X", x).Float("Y", y);
}

// Reads pairs of coordinates from the second word on: `outline 0 0 4 0 4 3` gives the corners (0,
// 0), (4, 0) and (4, 3). Fewer than three are refused, as they enclose no area.
std::vector<GffStruct> Corners(const SourceLine& line) {
    constexpr size_t Fewest = 3;
    std::vector<GffStruct> corners;
    for (size_t index = 1; index < line.words.size(); index += 2)
        corners.push_back(Point(line.Float(index), line.Float(index + 1)));
    if (corners.size() < Fewest)
        line.Fail("an outline needs three corners");
    return corners;
}

} // namespace

void TraitReader::Read(Kind kind, const SourceLine& line, GffStruct& fields) {
    struct Compound {
        unsigned kinds;
        std::string_view word;
        void (TraitReader::*read)(const SourceLine&, GffStruct&);
    };
    static constexpr Compound Compounds[] = {
        {Any, "on", &TraitReader::ReadScript},
        {Any, "field", &TraitReader::ReadField},
        {Creature, "faction", &TraitReader::ReadFaction},
        {Creature, "style", &TraitReader::ReadStyle},
        {Creature | Placeable | Store, "item", &TraitReader::ReadItem},
        {Store, "price", &TraitReader::ReadPrice},
        {Creature | Trigger, "reward", &TraitReader::ReadReward},
        {Placeable | Trigger, "leads", &TraitReader::ReadWay},
        {Placeable, "walk_to", &TraitReader::ReadWalkTo},
        {Placeable, "passable", &TraitReader::ReadPassable},
        {Trigger, "box", &TraitReader::ReadBox},
        {Trigger, "outline", &TraitReader::ReadOutline},
        {Trigger, "combat", &TraitReader::ReadCombat},
        {Waypoint, "note", &TraitReader::ReadNote},
        {Area, "map", &TraitReader::ReadMap},
        {Area, "sound", &TraitReader::ReadSoundEnvironment},
    };
    // The kind counts as well as the word, so a word can be a trait of one kind and be refused for
    // another. These rows win over a simple trait of the same name.
    for (const Compound& trait : Compounds)
        if ((trait.kinds & kind) && trait.word == line.Word(0))
            return (this->*trait.read)(line, fields);
    if (!ReadSimple(kind, line, fields))
        line.Fail("\"" + line.Word(0) + "\" means nothing here: see kit/world/README.md");
}

bool TraitReader::ReadSimple(Kind kind, const SourceLine& line, GffStruct& fields) {
    // The order of the rows matters for `name`: a creature meets its own row first and fills
    // FNameText, while the other kinds go on to the general row and fill Name.
    const auto trait = std::ranges::find_if(
        SimpleTraits, [&](const SimpleTrait& row) { return (row.kinds & kind) && row.word == line.Word(0); });
    if (trait == std::end(SimpleTraits))
        return false;
    GffField& field = FieldAt(fields, trait->path, trait->type);
    const bool hasValue = trait->value != Value::Set && trait->value != Value::Cleared;
    line.EndsAfter(hasValue ? 2 : 1);
    if (!hasValue)
        field.number = trait->value == Value::Set;
    else if (trait->value == Value::Text)
        field.number = m_texts.FindAlone(line);
    else if (trait->value == Value::Row)
        field.number = m_rows.Find(line, trait->source, line.Word(1));
    else if (trait->value == Value::Reference)
        field.text = m_job.Reference(line, trait->source);
    else
        SetFromWord(field, line, 1);
    return true;
}

void TraitReader::ReadScript(const SourceLine& line, GffStruct& fields) {
    line.EndsAfter(3);
    // For `on death fall` the field Scripts.OnDeath gets the text fall. A second line for the same
    // event replaces it.
    FieldAt(fields, "Scripts." + std::string(Choose(Events, line, 1)), Name).text = line.Word(2);
    m_job.Refer(line, "script", line.Word(2));
}

void TraitReader::ReadField(const SourceLine& line, GffStruct& fields) {
    line.EndsAfter(4);
    SetFromWord(FieldAt(fields, line.Word(2), Choose(FieldTypes, line, 1)), line, 3);
}

void TraitReader::ReadFaction(const SourceLine& line, GffStruct& fields) {
    line.EndsAfter(2);
    // A leading digit decides between a plain number and a word from the table, so `faction 8` and
    // `faction hostile` store the same.
    FieldAt(fields, "AI.Faction", Int).number =
        IsNumber(line.Word(1)) ? line.Integer(1, 0, UINT8_MAX) : Choose(Factions, line, 1);
}

void TraitReader::ReadStyle(const SourceLine& line, GffStruct& fields) {
    line.EndsAfter(3);
    const auto style = static_cast<uint32_t>(m_rows.Find(line, "styles", line.Word(1)));
    const auto level = static_cast<uint8_t>(line.words.size() > 2 ? line.Integer(2, 1, UINT8_MAX) : 1);
    auto& styles = FieldAt(fields, "Stats.Styles", List).children;
    styles.push_back(GffStruct(0).DWord("StyleId", style).Byte("StyleLevel", level).List("ResistList", {}));
    // The style is already in the list here, so a size of 1 means that it is the first. Later
    // styles leave the current one alone.
    if (styles.size() == 1)
        FieldAt(fields, "Stats.CurrentStyleId", DWord).number = style;
}

void TraitReader::ReadItem(const SourceLine& line, GffStruct& fields) {
    // An item comes as `item X`, `item X 5`, `item X if G` or `item X 5 if G`. A third word other
    // than `if` is taken as the count.
    const bool hasCount = line.words.size() > 2 && line.Word(2) != "if";
    GffStruct& item = Append(fields, "Items");
    item.Word("ItemID", static_cast<uint16_t>(m_rows.Find(line, "items", line.Word(1))));
    item.Byte("Count", static_cast<uint8_t>(hasCount ? line.Integer(2, 1, Unlimited) : 1));
    // The index at which a condition may start: 3 after a count, else 2. In `item X 5 if G` the
    // name G is word 4, and nothing may follow these five words.
    const size_t rest = hasCount ? 3 : 2;
    if (line.words.size() > rest && line.Word(rest) == "if") {
        line.EndsAfter(rest + 2);
        item.String("ConditionName", line.Word(rest + 1));
        m_rows.Find(line, "globals", line.Word(rest + 1));
    } else {
        line.EndsAfter(rest);
    }
}

void TraitReader::ReadPrice(const SourceLine& line, GffStruct& fields) {
    line.EndsAfter(3);
    Append(fields, "Prices")
        .Word("ItemID", static_cast<uint16_t>(m_rows.Find(line, "items", line.Word(1))))
        .Int("Price", static_cast<int32_t>(line.Integer(2, 0, INT32_MAX)));
}

void TraitReader::ReadReward(const SourceLine& line, GffStruct& fields) {
    FieldAt(fields, "RRewardActive", Int).number = 1;
    // Becomes 1 for the bare word `reward` and 0 as soon as anything follows it. Amounts set by an
    // earlier line stay.
    FieldAt(fields, "RRewardRefresh", Int).number = line.words.size() == 1;
    for (size_t index = 1; index < line.words.size(); index += 2) {
        if (line.Word(index) == "powerup") {
            // A powerup takes three words where the amounts take two, hence the extra step. In
            // `reward silver 50 powerup X 25 experience 10` the index goes from 1 to 3, moves to 4
            // for the class, reads the chance at 5 and goes on at 6.
            FieldAt(fields, "RRewardPUpClass", String).text = line.Word(++index);
            FieldAt(fields, "RRewardPUpChance", Int).number = line.Integer(index + 1, 0, 100);
        } else {
            SetFromWord(FieldAt(fields, Choose(RewardAmounts, line, index), Int), line, index + 1);
        }
    }
}

void TraitReader::ReadWay(const SourceLine& line, GffStruct& fields) {
    line.EndsAfter(3);
    FieldAt(fields, "ToArea", String).text = line.Word(1);
    FieldAt(fields, "ToWaypoint", String).text = line.Word(2);
    m_job.Refer(line, "waypoint", line.Word(1) + " " + line.Word(2));
}

void TraitReader::ReadWalkTo(const SourceLine& line, GffStruct& fields) {
    line.EndsAfter(3);
    Append(fields, "WalkTo") = Point(line.Float(1), line.Float(2));
}

void TraitReader::ReadPassable(const SourceLine& line, GffStruct& fields) {
    line.EndsAfter(2);
    Append(fields, "Passable").String("State", line.Word(1));
}

void TraitReader::ReadBox(const SourceLine& line, GffStruct& fields) {
    line.EndsAfter(3);
    // Half sizes put the middle of the box at the origin: `box 4 2` gives (-2, -1), (2, -1), (2,
    // 1) and (-2, 1), in order round the edge. The assignment below drops the points of an earlier
    // box or outline.
    const float x = line.Float(1) / 2, y = line.Float(2) / 2;
    FieldAt(fields, "Points", List).children = {Point(-x, -y), Point(x, -y), Point(x, y), Point(-x, y)};
}

void TraitReader::ReadOutline(const SourceLine& line, GffStruct& fields) {
    FieldAt(fields, "Points", List).children = Corners(line);
}

void TraitReader::ReadCombat(const SourceLine& line, GffStruct& fields) {
    line.EndsAfter(2);
    FieldAt(fields, "CombatArea", Int).number = 1;
    // A bare `combat` counts as `on`. With `combat off` CombatArea is still 1, and only
    // CombatActive becomes 0.
    FieldAt(fields, "CombatActive", Byte).number = line.words.size() > 1 ? Choose(CombatStates, line, 1) : 1;
}

void TraitReader::ReadNote(const SourceLine& line, GffStruct& fields) {
    FieldAt(fields, "MapNote", Localized).number = m_texts.FindAlone(line);
    FieldAt(fields, "MapNoteEnabled", Int).number = 1;
}

void TraitReader::ReadMap(const SourceLine& line, GffStruct& fields) {
    line.EndsAfter(4);
    FieldAt(fields, "AreaMap", Name).text = line.Word(1);
    m_job.Refer(line, "texture", line.Word(1));
    if (line.words.size() > 2) {
        SetFromWord(FieldAt(fields, "AreaMapWidth", Int), line, 2);
        SetFromWord(FieldAt(fields, "AreaMapHeight", Int), line, 3);
    }
}

void TraitReader::ReadSoundEnvironment(const SourceLine& line, GffStruct& fields) {
    static constexpr Named<std::string_view> Parts[] = {
        {"music", "Music"}, {"combat", "CombatMusic"}, {"reverb", "Reverb"}, {"ambience", "Ambient"}};
    const auto value = static_cast<int32_t>(line.Integer(1, 0, UINT8_MAX));
    GffStruct environment = GffStruct(0).Int("Value", value);
    for (size_t index = 2; index < line.words.size(); index += 2) {
        const std::string_view label = Choose(Parts, line, index);
        if (label != "Ambient") {
            SetFromWord(FieldAt(environment, label, Word), line, index + 1);
            continue;
        }
        // Ambience takes all the words that are left, so it has to come last: `ambience wind music
        // 5` would make cues of music and 5 as well. The outer loop then ends, as the index is
        // past the last word.
        while (++index < line.words.size()) {
            Append(environment, label).String("Cue", line.Word(index));
            m_job.Refer(line, "cue", line.Word(index));
        }
    }
    Append(fields, "SoundEnvs") = environment;
    for (const SourceLine& child : line.children) {
        if (child.Word(0) != "outline")
            child.Fail("\"outline\" is expected here");
        // The repeated value is what links an outline to its entry in SoundEnvs. One environment
        // can have several outlines, each with an entry of its own.
        Append(fields, "EnvTriggers").Int("Value", value).List("Points", Corners(child));
    }
}

} // namespace kit::world
