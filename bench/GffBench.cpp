/*
 * Reads the same tree of creatures from a GFF resource and from JSON text, and compares the time.
 * The tree is built once and written in both formats, the GFF into a resource image that the
 * resource manager then serves. Each reader goes through all creatures and their effects, fetches
 * the fields by name and adds them to one number. Those numbers are compared for equality before
 * the timing starts, so both readers have to take the same fields in the same order.
 */
#include "bench/Measure.h"
#include "bench/Workplace.h"
#include "core/base/CExoBase.h"
#include "core/formats/CResGFF.h"
#include "core/resources/CExoResMan.h"
#include "kit/formats/Containers.h"
#include "kit/formats/Gff.h"

#include <charconv>
#include <random>
#include <rapidjson/document.h>
#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>

namespace {

// With four effects each, these make 28,000 effects.
constexpr int Creatures = 7'000;
constexpr int EffectsOfEach = 4;

// Creatures with their effects, as a saved area holds them.
kit::GffStruct MakeTree() {
    // The fixed seed gives the same tree in every run. Both formats are written from the one
    // finished tree, so the order in which the random numbers are drawn can't set them apart.
    std::minstd_rand random(1);
    const auto number = [&] { return static_cast<uint32_t>(random()); };
    const auto coordinate = [&] { return std::uniform_real_distribution<float>(-200, 200)(random); };
    std::vector<kit::GffStruct> creatures;
    for (int i = 0; i < Creatures; ++i) {
        std::vector<kit::GffStruct> effects;
        // The Id stays below 2 to the power of 51, because random numbers here have 31 bits. It
        // therefore fits the signed 64-bit number that WriteJson writes, and a double holds it
        // exactly.
        for (int effect = 0; effect < EffectsOfEach; ++effect)
            effects.push_back(kit::GffStruct(effect)
                                  .DWord64("Id", uint64_t{number()} << 20 | number())
                                  .Word("Type", number() % 120)
                                  .Float("Duration", coordinate())
                                  .DWord("ExpireTime", number())
                                  .DWord("Creator", number())
                                  .Byte("Exposed", effect % 2));
        // Appearance runs from -1 to 298, so it's the one whole number here that can be negative,
        // and both readers fetch it as signed.
        creatures.push_back(kit::GffStruct(i)
                                .String("Tag", "creature_of_the_quay_" + std::to_string(i))
                                .Name("Template", "creature" + std::to_string(i))
                                .Byte("Level", i % 40)
                                .Int("Appearance", i % 300 - 1)
                                .Float("Health", coordinate())
                                .Vector("Position", coordinate(), coordinate(), coordinate())
                                .Struct("Stats", kit::GffStruct(1)
                                                     .Int("Charm", i % 18)
                                                     .Int("Intuition", i % 17)
                                                     .DWord("Experience", number()))
                                .List("Effects", std::move(effects)));
    }
    return kit::GffStruct().List("Creatures", std::move(creatures));
}

using JsonWriter = rapidjson::Writer<rapidjson::StringBuffer>;

// With as many digits as a float needs.
void WriteFloat(JsonWriter& out, float value) {
    // Without a precision, to_chars writes the shortest text that gives the same float again, and
    // 32 characters are enough for any. RawValue puts that text into the JSON unchanged.
    char text[32];
    const char* end = std::to_chars(text, std::end(text), value).ptr;
    out.RawValue(text, end - text, rapidjson::kNumberType);
}

// Calls itself for nested structs and for the elements of lists, and keeps the fields in the order
// of the tree.
void WriteJson(JsonWriter& out, const kit::GffStruct& tree) {
    out.StartObject();
    for (const auto& field : tree.fields) {
        out.Key(field.label.c_str());
        switch (field.type) {
        case kit::GffType::Float:
            WriteFloat(out, field.floats[0]);
            break;
        case kit::GffType::Vector:
            out.StartArray();
            for (int i = 0; i < 3; ++i)
                WriteFloat(out, field.floats[i]);
            out.EndArray();
            break;
        case kit::GffType::String:
        case kit::GffType::Name:
            out.String(field.text.c_str());
            break;
        // A struct field holds its one struct as the first child, while a list may have any
        // number, or none.
        case kit::GffType::Struct:
            WriteJson(out, field.children[0]);
            break;
        case kit::GffType::List:
            out.StartArray();
            for (const auto& element : field.children)
                WriteJson(out, element);
            out.EndArray();
            break;
        // All whole numbers end here, from Byte to DWord64, since the tree keeps them in the same
        // member.
        default:
            out.Int64(field.number);
        }
    }
    out.EndObject();
}

// Both sides read every field by its name, as a loader does, and add up what they read.
// Resource names come in upper case from one side, so the case doesn't count.
double Sum(char first, size_t length) {
    // The lower five bits are the same for both cases of a letter: 'C' and 'c' both give 3. The
    // tag "creature_of_the_quay_7" has 22 characters and so counts 3 + 22 = 25.
    return (first & 0x1F) + static_cast<double>(length);
}
double Sum(const CExoString& text) {
    return Sum(text[0], text.GetLength());
}
double Sum(const CResRef& name) {
    return Sum(name.GetResRef()[0], name.GetLength());
}
double Sum(const rapidjson::Value& text) {
    return Sum(text.GetString()[0], text.GetStringLength());
}

// The fields are added in the same order as in the JSON version below. Doubles round, so another
// order could give another sum and fail the test for equality in the measurement.
double ReadEffect(const CResGFF& gff, const CResStruct& effect) {
    int found = 0;
    return static_cast<double>(gff.ReadFieldDWORD64(&effect, "Id", found, 0)) +
           gff.ReadFieldWORD(&effect, "Type", found, 0) + gff.ReadFieldFLOAT(&effect, "Duration", found, 0) +
           gff.ReadFieldDWORD(&effect, "ExpireTime", found, 0) +
           gff.ReadFieldDWORD(&effect, "Creator", found, 0) + gff.ReadFieldBYTE(&effect, "Exposed", found, 0);
}

double ReadCreature(const CResGFF& gff, const CResStruct& creature) {
    int found = 0;
    double sum = Sum(gff.ReadFieldCExoString(&creature, "Tag", found, "")) +
                 Sum(gff.ReadFieldCResRef(&creature, "Template", found, "")) +
                 gff.ReadFieldBYTE(&creature, "Level", found, 0) +
                 gff.ReadFieldINT(&creature, "Appearance", found, 0) +
                 gff.ReadFieldFLOAT(&creature, "Health", found, 0);
    // The coordinates are added as floats before they join the sum, just as on the JSON side, so
    // both round alike.
    const Vector position = gff.ReadFieldVector(&creature, "Position", found, {});
    sum += position.x + position.y + position.z;
    CResStruct stats, effect;
    gff.GetStructFromStruct(&stats, &creature, "Stats");
    sum += gff.ReadFieldINT(&stats, "Charm", found, 0) + gff.ReadFieldINT(&stats, "Intuition", found, 0) +
           gff.ReadFieldDWORD(&stats, "Experience", found, 0);
    CResList effects;
    gff.GetList(&effects, &creature, "Effects");
    // The loop has no count of its own: it ends when GetListElement finds no element at index i.
    // The one effect is filled anew each time.
    for (uint32_t i = 0; gff.GetListElement(&effect, &effects, i); ++i)
        sum += ReadEffect(gff, effect);
    return sum;
}

double ReadGff() {
    // Made anew in every call, so opening the resource belongs to the measured time. The global
    // resource manager has to be set and the image added before.
    const CResGFF gff(RESTYPE_SAV, "SAV ", "tree");
    CResStruct top, creature;
    CResList creatures;
    gff.GetTopLevelStruct(&top);
    gff.GetList(&creatures, &top, "Creatures");
    double sum = 0;
    for (uint32_t i = 0; gff.GetListElement(&creature, &creatures, i); ++i)
        sum += ReadCreature(gff, creature);
    return sum;
}

// RapidJSON finds a member by comparing names one after the other, and its getters insist on the
// right kind of number. They have to suit what WriteJson wrote.
double ReadEffect(const rapidjson::Value& effect) {
    return static_cast<double>(effect["Id"].GetUint64()) + effect["Type"].GetUint() +
           effect["Duration"].GetFloat() + effect["ExpireTime"].GetUint() + effect["Creator"].GetUint() +
           effect["Exposed"].GetUint();
}

double ReadCreature(const rapidjson::Value& creature) {
    double sum = Sum(creature["Tag"]) + Sum(creature["Template"]) + creature["Level"].GetUint() +
                 creature["Appearance"].GetInt() + creature["Health"].GetFloat();
    const auto& position = creature["Position"];
    sum += position[0].GetFloat() + position[1].GetFloat() + position[2].GetFloat();
    const auto& stats = creature["Stats"];
    sum += stats["Charm"].GetInt() + stats["Intuition"].GetInt() + stats["Experience"].GetUint();
    for (const auto& effect : creature["Effects"].GetArray())
        sum += ReadEffect(effect);
    return sum;
}

// Parses the whole text in every call, so building the document counts as part of reading. The
// text itself stays unchanged for the next round.
double ReadJson(const std::string& text) {
    rapidjson::Document document;
    document.Parse(text.data(), text.size());
    double sum = 0;
    for (const auto& creature : document["Creatures"].GetArray())
        sum += ReadCreature(creature);
    return sum;
}

} // namespace

MEASURE(Gff) {
    const Workplace workplace;
    const kit::GffStruct tree = MakeTree();
    const kit::Bytes bytes = kit::WriteGff("SAV ", tree);
    // The image is saved as tree.rim and holds one resource, tree.sav, which ReadGff asks for by
    // the name "tree".
    Workplace::Write("tree.rim", kit::WriteResourceImage({{"tree.sav", bytes}}));
    rapidjson::StringBuffer json;
    JsonWriter writer(json);
    WriteJson(writer, tree);
    const std::string text(json.GetString(), json.GetSize());

    // Both read from memory: the one from a resource image that is loaded, the other from the text.
    CExoBase base;
    // The globals point to local objects of this function. The base is set before the resource
    // manager is made, and both pointers are cleared again before the objects go.
    g_pExoBase = &base;
    CExoResMan resources(uint64_t{1} << 30);
    g_pExoResMan = &resources;
    resources.AddResourceImageFile("HD0:tree", 0, 0, 1);
    // Compared before the timing, since a ratio would mean little if one side skipped a field.
    if (ReadGff() != ReadJson(text))
        Report("GFF", "both sides read different values");
    // Adding up the results keeps the compiler from dropping the reads as unused.
    double sum = 0;
    Compare({
        .what = "reading every field of a GFF of " + std::to_string(bytes.size() >> 10) + " KB",
        .against = "RapidJSON, " + std::to_string(text.size() >> 10) + " KB of JSON",
        .ours = [&] { sum += ReadGff(); },
        .theirs = [&] { sum += ReadJson(text); },
        .aim = 3,
    });
    if (sum == 0)
        Report("GFF", "nothing was read");

    // Runs while both globals are still set; only then are the pointers cleared, and the local
    // objects are destroyed last.
    resources.DumpAll();
    g_pExoResMan = nullptr;
    g_pExoBase = nullptr;
}
