// NAME.screen: the layout of a panel, which becomes NAME.gui. kit/screens/README.md describes the form.

#include "kit/screens/ControlWriter.h"

#include <algorithm>

namespace kit {
namespace {

// As a neighbour it means that the direction leads nowhere. As an id it may be shared by several
// controls.
constexpr int32_t NoControl = -1;
constexpr int32_t LargestId = 4095;

// The order must match both arrays below, which are indexed by direction.
enum Direction { Up, Down, Left, Right, DirectionCount };
constexpr const char* DirectionWords[] = {"up", "down", "left", "right"};
constexpr const char* DirectionFields[] = {"UP", "DOWN", "LEFT", "RIGHT"};

// A word of a line that names a control.
struct Mention {
    SourceLine line;
    size_t word;
};

struct Control {
    std::string tag;
    int32_t id;
    ScreenArea area;
    GffStruct fields;
    // Kept as mentions and looked up only in Finish, so a control may name a neighbour that stands
    // further down.
    std::array<std::optional<Mention>, DirectionCount> neighbours{};
};

// Reads left, top, width and height from four words in a row. A size is at least 1, and the 16-bit
// bounds keep sums such as left + width far from overflowing.
ScreenArea ReadArea(const SourceLine& line, size_t first) {
    const auto number = [&](size_t offset, int64_t lowest) {
        return static_cast<int32_t>(line.Integer(first + offset, lowest, INT16_MAX));
    };
    return {number(0, INT16_MIN), number(1, INT16_MIN), number(2, 1), number(3, 1)};
}

class ScreenCompiler {
public:
    explicit ScreenCompiler(Job& job)
        : m_job(job)
        , m_theme(job)
        , m_writer(job, m_theme) {}

    // The panel comes first because ReadControl measures each control against its area. Rows and
    // columns are linked as they are met, so the controls they name must stand above them.
    GffStruct Compile() {
        const std::vector<SourceLine> lines = m_theme.Learn(m_job.Lines());
        if (lines.empty() || lines.front().Word(0) != "panel")
            (lines.empty() ? m_job.Place() : SourcePlace(lines.front()))
                .Fail("a screen begins with: panel LEFT TOP WIDTH HEIGHT");
        GffStruct panel = ReadPanel(lines.front());
        for (const SourceLine& line : std::span(lines).subspan(1)) {
            if (line.Word(0) == "row")
                Link(line, Left, Right);
            else if (line.Word(0) == "column")
                Link(line, Up, Down);
            else
                ReadControl(line);
        }
        std::vector<GffStruct> controls;
        for (const Control& control : m_controls)
            controls.push_back(Finish(control));
        return panel.List("CONTROLS", std::move(controls));
    }

private:
    GffStruct ReadPanel(const SourceLine& line) {
        Settings settings;
        settings.place = line;
        m_area = ReadArea(line, 1);
        m_theme.ApplyRest(settings, line, 5);
        return m_writer.Panel(std::move(settings), m_area);
    }

    void ReadControl(const SourceLine& line) {
        Settings settings;
        settings.place = line;
        m_theme.ApplyStyle(settings, line, 0);
        ScreenArea area = ReadArea(line, 2);
        // Left and top count from the panel's corner, not the screen's: in a panel 400 wide, a
        // control at 300 may be 100 wide but not 101.
        if (area.left < 0 || area.top < 0 || area.left + area.width > m_area.width ||
            area.top + area.height > m_area.height)
            line.Fail("the control reaches out of its panel, which would cut it off");
        m_theme.ApplyRest(settings, line, 6);
        if (const auto shape = settings.Take("keeps_shape")) {
            shape->EndsAfter(2);
            // Without a tag the control keeps its own middle; with one it takes that of a control
            // above it, since this one isn't in m_controls yet. A left of 10 and a width of 101
            // give 10 + 50 = 60.
            const ScreenArea whole = shape->words.size() > 1 ? Find({*shape, 1}).area : area;
            area.middleX = whole.left + whole.width / 2;
            area.middleY = whole.top + whole.height / 2;
        }

        // The id defaults to the count of controls before this one, so the third gets 2. It fails
        // if an earlier control claimed 2 for itself.
        Control control{
            line.Word(1),
            settings.TakeNumber("id", static_cast<int32_t>(m_controls.size()), NoControl, LargestId), area,
            GffStruct()};
        for (const Control& other : m_controls)
            if (other.tag == control.tag || (other.id == control.id && control.id != NoControl))
                line.Fail("\"" + other.tag + "\" has this tag or id already");
        for (size_t direction = 0; direction < DirectionCount; ++direction) {
            if (const auto neighbour = settings.Take(DirectionWords[direction])) {
                neighbour->EndsAfter(2);
                control.neighbours[direction] = {*neighbour, 1};
            }
        }
        // The settings are given away here, so the id, the shape and the neighbours have to be
        // taken out before.
        control.fields = m_writer.Control(std::move(settings), area);
        m_controls.push_back(std::move(control));
    }

    // The reference points into a vector that still grows while controls are read, so it must not
    // be kept past the next ReadControl.
    Control& Find(const Mention& mention) {
        const std::string& tag = mention.line.Word(mention.word);
        const auto found = std::ranges::find(m_controls, tag, &Control::tag);
        if (found == m_controls.end())
            mention.line.Fail("there is no control \"" + tag + "\"");
        return *found;
    }

    // Joins each tag to the next in both directions, replacing what was set before: "row a b c"
    // leads a right to b and b right to c, and back again. The outer ends are left alone; "row a b
    // c a" closes the ring. At least one pair is looked up, so a row of a single tag doesn't pass
    // in silence.
    void Link(const SourceLine& line, Direction backwards, Direction forwards) {
        for (size_t word = 2; word < std::max<size_t>(line.words.size(), 3); ++word) {
            const Mention before{line, word - 1}, after{line, word};
            Find(before).neighbours[forwards] = after;
            Find(after).neighbours[backwards] = before;
        }
    }

    // Every direction is written, since a missing one would lead to the first control.
    GffStruct Finish(const Control& control) {
        GffStruct moves(0);
        for (size_t direction = 0; direction < DirectionCount; ++direction) {
            const auto& neighbour = control.neighbours[direction];
            moves.Int(DirectionFields[direction], neighbour ? Find(*neighbour).id : NoControl);
        }
        return GffStruct(control.fields)
            .String("TAG", control.tag)
            .Int("ID", control.id)
            .Struct("MOVETO", moves);
    }

    Job& m_job;
    // Must be declared before the writer, which is given the theme when it is constructed.
    Theme m_theme;
    ControlWriter m_writer;
    ScreenArea m_area{};
    std::vector<Control> m_controls;
};

} // namespace

void CompileScreen(Job& job) {
    job.Write(job.Name() + ".gui", WriteGff("GUI ", ScreenCompiler(job).Compile()));
}

} // namespace kit
