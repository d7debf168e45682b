// NAME.area and NAME.objects: an area with all that stands in it, and templates by themselves.
// kit/world/README.md tells their form.

#include "kit/world/Traits.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <zlib.h>

namespace kit {

namespace {

// Turns an area's lines into an ".are" file, and lines that describe objects into template files.
// An ObjectCompiler first gathers the templates of all .objects sources, then makes one of two
// passes over the job's own lines. In an area, a line that KindOf knows becomes an entry in the
// list of its kind, and the rest are read as traits of the area itself. An object with traits of
// its own gets a separate template, built by the same WriteTemplate as the named ones.
constexpr size_t LongestName = 16;

struct ObjectKind {
    std::string_view word;
    world::Kind kind;
    std::string_view list;
    std::string_view extension; // empty for a kind without templates
    std::string_view fileType;
};

// Crowds and cameras leave out the last two columns, which are then empty; Place takes that as the
// sign to read their traits straight into the area's entry.
constexpr ObjectKind ObjectKinds[] = {
    {"creature", world::Creature, "Creatures", "cre", "CRE "},
    {"placeable", world::Placeable, "Placeables", "pla", "PLA "},
    {"trigger", world::Trigger, "Triggers", "trg", "TRG "},
    {"waypoint", world::Waypoint, "Waypoints", "way", "WAY "},
    {"store", world::Store, "Stores", "sto", "STO "},
    {"sound", world::Sound, "Sounds", "snd", "SND "},
    {"crowd", world::Crowd, "Crowds"},
    {"camera", world::Camera, "CameraPoints"},
};

// Null for a line that is no object. An area's own "sound" is followed by a number.
const ObjectKind* KindOf(const SourceLine& line) {
    const auto kind = std::ranges::find(ObjectKinds, line.Word(0), &ObjectKind::word);
    // The test for a digit holds for every kind, so no object's tag can begin with one: "sound 35"
    // goes to the area's traits, while "sound bell at 1 2 0" is an object.
    if (kind == std::end(ObjectKinds) || std::isdigit(static_cast<unsigned char>(line.Word(1)[0])))
        return nullptr;
    return kind;
}

// The first line of an object: KIND TAG [from TEMPLATE] [at X Y Z] [facing DEGREES].
struct Heading {
    // The parts are optional, but their order is fixed, since next moves on only when the expected
    // word stands there. In "creature guard from soldier at 1 2 0 facing 90" it goes from 2 to 4
    // after the template, to 8 after the place and to 10 after the angle, where the line must end.
    explicit Heading(const SourceLine& line) {
        size_t next = 2;
        const auto takes = [&](std::string_view word) {
            return next < line.words.size() && line.Word(next) == word && ++next;
        };
        if (takes("from"))
            base = LowerCase(line.Word(next++));
        if (takes("at")) {
            position = {line.Float(next), line.Float(next + 1), line.Float(next + 2)};
            next += 3;
        }
        if (takes("facing"))
            degrees = line.Float(next++);
        line.EndsAfter(next);
    }

    std::string base;
    // Tells a placed object from a template: CompileTemplates refuses a line that has it, Place
    // one that lacks it.
    std::optional<std::array<float, 3>> position;
    float degrees = 0;
};

float Radians(float degrees) {
    return degrees * std::numbers::pi_v<float> / 180;
}

class ObjectCompiler {
public:
    // Reads the templates of every .objects source, not just the job's own, so that "from" can
    // lead into another file. Where a kind and name occur twice, try_emplace keeps the first.
    explicit ObjectCompiler(Job& job)
        : m_job(job)
        , m_traits(job) {
        for (const Source& source : job.ReadAll(".objects"))
            for (SourceLine& line : source.Lines())
                m_templates.try_emplace({line.Word(0), LowerCase(line.Word(1))}, std::move(line));
    }

    void CompileTemplates() {
        for (const SourceLine& line : m_job.Lines()) {
            const ObjectKind* kind = KindOf(line);
            if (!kind || kind->extension.empty() || Heading(line).position)
                line.Fail(
                    "a creature, placeable, trigger, waypoint, store or sound without a place is expected");
            if (line.Word(1).size() > LongestName)
                line.Fail("a template's name has at most 16 characters");
            WriteTemplate(*kind, line, LowerCase(line.Word(1)));
            m_job.Define("tag", line.Word(1));
        }
    }

    // Objects of one kind keep the order of their lines, and a kind that doesn't occur adds no
    // list.
    void CompileArea() {
        GffStruct area;
        std::map<std::string_view, std::vector<GffStruct>> lists;
        for (const SourceLine& line : m_job.Lines()) {
            if (const ObjectKind* kind = KindOf(line))
                lists[kind->list].push_back(Place(*kind, line));
            else
                m_traits.Read(world::Area, line, area);
        }
        // Must wait until all lines are read, because any of them may have set the layout. Without
        // one, the area uses the place of its own name.
        if (!area.Find("Layout")) {
            area.Name("Layout", m_job.Name());
            m_job.Refer(m_job.Place(), "place", m_job.Name());
        }
        for (auto& [label, objects] : lists)
            area.List(label, std::move(objects));
        m_job.Write(m_job.Name() + ".are", WriteGff("ARE ", area.String("Tag", m_job.Name())));
        m_job.Define("tag", m_job.Name());
    }

private:
    GffStruct Place(const ObjectKind& kind, const SourceLine& line) {
        const Heading heading(line);
        if (!heading.position)
            line.Fail("\"at X Y Z\" is missing");
        const std::string tag = LowerCase(line.Word(1));
        m_job.Define("tag", tag);
        // The area's name is part of the key, as a campaign's "start" names both, such as "quay
        // start".
        if (kind.kind == world::Waypoint)
            m_job.Define("waypoint", m_job.Name() + " " + tag);

        GffStruct entry(0);
        float tilt = 0;
        // Three cases: a kind without templates holds its traits in the entry, an object with
        // traits gets a derived template, and one with only "from" shares the named template. An
        // object with neither has no Template field.
        if (kind.extension.empty()) {
            for (const SourceLine& trait : line.children) {
                if (kind.kind == world::Camera && trait.Word(0) == "tilt")
                    tilt = Radians(trait.Float(1));
                else
                    m_traits.Read(kind.kind, trait, entry);
            }
        } else if (!line.children.empty()) {
            const std::string name = DerivedName(kind, tag);
            WriteTemplate(kind, line, name);
            entry.Name("Template", name);
        } else if (!heading.base.empty()) {
            // Called only for its check that the template exists; the result isn't needed.
            FindTemplate(line, heading.base);
            entry.Name("Template", heading.base);
        }
        const auto [x, y, z] = *heading.position;
        const float turn = Radians(heading.degrees);
        // The direction has length 1 and turns counterclockwise from the Y axis: 0 degrees gives
        // (0, 1, 0), and 90 gives (-1, 0, 0). Only a camera can have a tilt; at 30 degrees it
        // turns the first into (0, 0.87, 0.5).
        return entry.String("Tag", tag)
            .Float("PositionX", x)
            .Float("PositionY", y)
            .Float("PositionZ", z)
            .Float("OrientationX", -std::sin(turn) * std::cos(tilt))
            .Float("OrientationY", std::cos(turn) * std::cos(tilt))
            .Float("OrientationZ", std::sin(tilt));
    }

    // Saves hold the name, so it depends on no other object, but for earlier ones of the same tag.
    std::string DerivedName(const ObjectKind& kind, const std::string& tag) {
        // Seven letters, the underscore and eight hex digits make exactly LongestName characters.
        constexpr int LettersOfTag = 7;
        std::string key = m_job.Name() + " " + std::string(kind.word) + " " + tag;
        // The count is looked up under the key without its number, so the first "quay creature
        // guard" is hashed with " 0" and the next with " 1". Each call counts up, so call this
        // once per object; a new object put before others of its kind and tag changes their names.
        key += " " + std::to_string(m_usesOfKeys[key]++);
        char name[LongestName + 1];
        std::snprintf(
            name, sizeof(name), "%.*s_%08x", LettersOfTag, tag.c_str(),
            static_cast<uint32_t>(crc32_z(0, reinterpret_cast<const Bytef*>(key.data()), key.size())));
        return name;
    }

    void WriteTemplate(const ObjectKind& kind, const SourceLine& line, const std::string& name) {
        GffStruct fields;
        fields.String("Tag", LowerCase(line.Word(1)));
        ReadTraits(kind, line, fields, 0);
        ReferToStates(line, fields);
        // Comes after ReadTraits, so that hit points from a template further up count too.
        if (kind.kind == world::Placeable && !fields.Find("HitPoints") && !fields.Find("Untargetable"))
            fields.Int("Untargetable", 1);
        m_job.Write(name + "." + std::string(kind.extension), WriteGff(kind.fileType, fields));
    }

    // Only here is it known whose states a placeable's traits name: its template may bring the machine.
    void ReferToStates(const SourceLine& line, const GffStruct& fields) {
        const GffField* machine = fields.Find("Machine");
        if (!machine)
            return;
        if (const GffField* start = fields.Find("StartState"))
            m_job.Refer(line, "state", machine->text + " " + start->text);
        if (const GffField* passable = fields.Find("Passable"))
            for (const GffStruct& entry : passable->children)
                m_job.Refer(line, "state", machine->text + " " + entry.Find("State")->text);
    }

    // Goes up to the base first and reads the line's own traits last, so the farthest template
    // comes first and the object itself has the last word.
    void ReadTraits(const ObjectKind& kind, const SourceLine& line, GffStruct& fields, size_t depth) {
        // A chain without repeats visits each template once at most, so a greater depth proves a
        // circle. With two templates that name each other, depth 3 fails.
        if (depth > m_templates.size())
            line.Fail("this template starts from itself");
        if (const std::string base = Heading(line).base; !base.empty())
            ReadTraits(kind, FindTemplate(line, base), fields, depth + 1);
        for (const SourceLine& trait : line.children)
            m_traits.Read(kind.kind, trait, fields);
    }

    // The key holds the user's kind, so a creature can start only from a creature. The reference
    // stays good, because m_templates doesn't change after the constructor.
    const SourceLine& FindTemplate(const SourceLine& user, const std::string& name) const {
        const auto found = m_templates.find({user.Word(0), name});
        if (found == m_templates.end())
            user.Fail("there is no " + user.Word(0) + " \"" + name + "\" in any .objects file");
        return found->second;
    }

    Job& m_job;
    world::TraitReader m_traits;
    std::map<std::pair<std::string, std::string>, SourceLine> m_templates; // by kind and name
    // How often DerivedName has met each area, kind and tag. It starts empty for every job, which
    // keeps the names the same from one build to the next.
    std::map<std::string, int> m_usesOfKeys;
};

} // namespace

void CompileArea(Job& job) {
    ObjectCompiler(job).CompileArea();
}

void CompileObjects(Job& job) {
    ObjectCompiler(job).CompileTemplates();
}

} // namespace kit
