/*
 * Builds the GFF fields of panels and controls from the settings gathered for them. Control picks
 * its way by the kind, and each helper takes the settings that it knows, so whatever is still
 * there at RefuseTheRest is a mistake; a new setting must be taken before that call. Pictures and
 * fonts are reported to the job as they are written. A list leads back into Control for its item
 * and into ScrollBar for its bar.
 */
#include "kit/screens/ControlWriter.h"

#include <algorithm>

namespace kit {
namespace {

struct Choice {
    std::string_view word;
    int32_t number;
};

// The numbers up to Slider are those by which a list names the kind of its rows.
enum Kind : int32_t { Label = 4, HilightLabel = 5, Button = 6, Toggle = 7, Slider = 8, Bar, ScrollBarKind, List, View };

// Control compares these numbers by range, so the order of the enum matters. Those after Slider
// only steer Control and aren't written to the layout.
constexpr Choice Kinds[] = {{"label", Label},   {"hilight_label", HilightLabel},
                            {"button", Button}, {"toggle", Toggle},
                            {"slider", Slider}, {"bar", Bar},
                            {"list", List},     {"scrollbar", ScrollBarKind},
                            {"view", View}};
// Those from KeptShapes on are stretched, and have a field of their own besides.
constexpr int Stretched = 2, KeptShapes = 3;
// One number carries two fields: "tall" is 3 + 2 = 5, which AddBorder writes as KEEPSHAPE 2, while
// "tile" and "centre" go into FILLSTYLE as they stand.
constexpr Choice FillStyles[] = {{"tile", 0},
                                 {"centre", 1},
                                 {"stretch", Stretched},
                                 {"cover", KeptShapes + 1},
                                 {"tall", KeptShapes + 2},
                                 {"tall_left", KeptShapes + 3},
                                 {"fit", KeptShapes + 4}};
constexpr Choice Pulses[] = {{"no", 0}, {"frame", 1}, {"fill", 2}, {"both", 3}};
// Across and Down share no bits, so that AddText can join one of each: "right bottom" is 4 | 32 =
// 36.
constexpr Choice Across[] = {{"left", 1}, {"centre", 2}, {"right", 4}};
constexpr Choice Down[] = {{"top", 8}, {"middle", 16}, {"bottom", 32}};
constexpr Choice Sides[] = {{"right", 0}, {"left", 1}};

// Fail doesn't return, so no value is needed after it. The complaint lists the words that would
// have been accepted.
int32_t Choose(const SourceLine& line, size_t word, std::span<const Choice> choices) {
    const auto found = std::ranges::find(choices, line.Word(word), &Choice::word);
    if (found != choices.end())
        return found->number;
    std::string words;
    for (const Choice& choice : choices)
        words += " " + std::string(choice.word);
    line.Fail("\"" + line.Word(word) + "\" is none of:" + words);
}

// Only for a line that ends with its choice.
int32_t ChooseLast(const SourceLine& line, size_t word, std::span<const Choice> choices) {
    line.EndsAfter(word + 1);
    return Choose(line, word, choices);
}

// The middle is written only when both of its coordinates are given; one alone is ignored.
GffStruct WithExtent(const ScreenArea& area) {
    GffStruct fields(0), extent(0);
    extent.Int("LEFT", area.left).Int("TOP", area.top).Int("WIDTH", area.width).Int("HEIGHT", area.height);
    if (area.middleX && area.middleY)
        extent.Int("MIDDLEX", *area.middleX).Int("MIDDLEY", *area.middleY);
    return fields.Struct("EXTENT", extent);
}

// The maximum is taken first because it limits the value. Without a maximum both are 0.
void AddRange(GffStruct& fields, Settings& settings) {
    const int32_t maximum = settings.TakeNumber("maximum", 0, 0, INT32_MAX);
    fields.Int("MAXVALUE", maximum).Int("CURVALUE", settings.TakeNumber("value", 0, 0, maximum));
}

} // namespace

// Opacity is given in percent: 75 becomes an ALPHA of 0.75, and without the setting it is 1.
GffStruct ControlWriter::Panel(Settings settings, const ScreenArea& area) {
    GffStruct fields = WithExtent(area);
    AddColour(fields, settings, "backdrop", "none");
    AddBorder(fields, "BORDER", settings.TakePart("border"));
    fields.Float("ALPHA", static_cast<float>(settings.TakeNumber("opacity", 100, 0, 100)) / 100);
    settings.RefuseTheRest("a panel");
    return fields;
}

GffStruct ControlWriter::Control(Settings settings, const ScreenArea& area) {
    // The kind decides which settings are taken below. A setting that belongs to another kind
    // stays behind and is refused at the end.
    const auto kindLine = settings.Take("kind");
    if (!kindLine)
        settings.place.Fail("nothing says what kind of control this is");
    const int32_t kind = ChooseLast(*kindLine, 1, Kinds);
    // ScrollBar refuses leftovers itself. The kind has been taken by now, so it isn't among them.
    if (kind == ScrollBarKind)
        return ScrollBar(std::move(settings), area);

    GffStruct fields = WithExtent(area);
    if (kind <= Slider)
        fields.Int("CONTROLTYPE", kind);
    // A view gets its extent and nothing else, so any further setting for it is refused.
    if (kind != View)
        AddBorder(fields, "BORDER", settings.TakePart("border"));
    if (kind <= Toggle)
        AddText(fields, settings);
    // This range leaves out the plain label, which has text but no highlighted border.
    if (kind >= HilightLabel && kind <= Toggle)
        AddBorder(fields, "HILIGHT", settings.TakePart("hilight"));

    if (kind == Toggle) {
        AddBorder(fields, "SELECTED", settings.TakePart("selected"));
        AddBorder(fields, "HILIGHTSELECTED", settings.TakePart("hilight_selected"));
        fields.Byte("ISSELECTED", settings.TakeFlag("on"));
    } else if (kind == Slider) {
        AddImage(fields, "THUMB", settings.Take("thumb"));
        AddRange(fields, settings);
    } else if (kind == Bar) {
        AddBorder(fields, "PROGRESS", settings.TakePart("progress"));
        AddRange(fields, settings);
        // The field has the opposite sense of the setting: a bar that doesn't mention "reversed"
        // gets 1.
        fields.Byte("STARTFROMLEFT", !settings.TakeFlag("reversed"));
    } else if (kind == List) {
        AddList(fields, settings, area);
    }
    settings.RefuseTheRest("a " + kindLine->Word(1));
    return fields;
}

void ControlWriter::AddColour(GffStruct& fields, Settings& settings, const std::string& name, const std::string& otherwise) {
    // The default is dressed up as a line, so that the theme resolves it just as it would a word
    // from the source.
    SourceLine fallback;
    fallback.words = {{name}, {otherwise}};
    const auto [red, green, blue] = m_theme.Colour(settings.Take(name).value_or(fallback));
    fields.Vector("COLOR", red, green, blue);
}

// For "none" neither the field nor the reference is made, so callers can test with Find whether
// there is a picture.
void ControlWriter::AddPicture(GffStruct& fields, std::string_view label, const SourceLine& line) {
    if (line.Word(1) == "none")
        return;
    m_job.Refer(line, "texture", line.Word(1));
    fields.Name(label, line.Word(1));
}

// An empty part still yields a border, with dimension and offset 0 and the tint FFFFFF.
void ControlWriter::AddBorder(GffStruct& fields, std::string_view label, Settings settings) {
    GffStruct border(0);
    for (const auto& [name, field] : {std::pair{"corner", "CORNER"}, {"edge", "EDGE"}}) {
        if (const auto line = settings.Take(name)) {
            line->EndsAfter(2);
            AddPicture(border, field, *line);
        }
    }
    // This looks at the fields and not at the settings: "edge none" needs no corner, and "corner
    // none" doesn't satisfy a real edge.
    if (border.Find("EDGE") && !border.Find("CORNER"))
        settings.place.Fail("a frame with an edge needs a corner");
    if (const auto fill = settings.Take("fill")) {
        AddPicture(border, "FILL", *fill);
        // The style is an optional third word. A fill without one is stretched, for which no field
        // is written.
        const int style = fill->words.size() > 2 ? ChooseLast(*fill, 2, FillStyles) : Stretched;
        if (style > KeptShapes)
            border.Byte("KEEPSHAPE", static_cast<uint8_t>(style - KeptShapes));
        else if (style != Stretched)
            border.Int("FILLSTYLE", style);
    }
    border.Int("DIMENSION", settings.TakeNumber("frame", 0, 0, INT16_MAX));
    // The sign is turned: an inset of 3 is written as -3. The lower limit is -INT16_MAX so that
    // the turned number still fits 16 bits.
    border.Int("INNEROFFSET", -settings.TakeNumber("inset", 0, -INT16_MAX, INT16_MAX));
    AddColour(border, settings, "tint", "FFFFFF");
    if (settings.TakeFlag("mirrored"))
        border.Byte("Obj_6VertexPoly", 1);
    if (const auto pulse = settings.Take("pulse"))
        border.Byte("PULSING", static_cast<uint8_t>(ChooseLast(*pulse, 1, Pulses)));
    settings.RefuseTheRest("a border");
    fields.Struct(label, border);
}

// Without the setting there is no struct at all, whereas "none" gives a struct without an image.
void ControlWriter::AddImage(GffStruct& fields, std::string_view label, const std::optional<SourceLine>& line) {
    if (!line)
        return;
    line->EndsAfter(2);
    GffStruct image(0);
    AddPicture(image, "IMAGE", *line);
    fields.Struct(label, image);
}

void ControlWriter::AddText(GffStruct& fields, Settings& settings) {
    GffStruct text(0);
    if (const auto font = settings.Take("font")) {
        font->EndsAfter(2);
        m_job.Refer(*font, "font", font->Word(1));
        text.Name("FONT", font->Word(1));
    }
    AddColour(text, settings, "ink", "FFFFFF");
    if (const auto words = settings.Take("text")) {
        words->EndsAfter(2);
        const std::string& word = words->Word(1);
        // A quoted word is the text itself. An unquoted one is looked up among the texts, and its
        // number is written instead.
        if (words->words[1].quoted)
            text.String("TEXT", word);
        else
            text.DWord("STRREF", (m_texts ? *m_texts : m_texts.emplace(m_job)).Find(*words, word));
    }
    // Both words are required, the one across first: "centre middle" is 2 | 16 = 18.
    if (const auto align = settings.Take("align"))
        text.Int("ALIGNMENT", Choose(*align, 1, Across) | ChooseLast(*align, 2, Down));
    if (settings.TakeFlag("pulse"))
        text.Byte("PULSING", 1);
    fields.Struct("TEXT", text);
}

void ControlWriter::AddList(GffStruct& fields, Settings& settings, const ScreenArea& area) {
    fields.Int("PADDING", settings.TakeNumber("padding", 0, 0, UINT8_MAX));
    fields.Byte("LOOPING", settings.TakeFlag("looping"));
    AddColour(fields, settings, "backdrop", "none");

    // Width and side have to leave the bar's settings here, since ScrollBar doesn't know them and
    // would refuse them.
    Settings bar = settings.TakePart("scrollbar");
    const int32_t barWidth = bar.TakeNumber("width", 0, 0, area.width);
    const auto side = bar.Take("side");
    fields.Byte("LEFTSCROLLBAR", side && ChooseLast(*side, 1, Sides));
    fields.Struct("SCROLLBAR", ScrollBar(std::move(bar), {0, 0, barWidth, area.height}));

    if (!settings.HasPart("item"))
        settings.place.Fail("a list needs an item, which its rows are made like");
    Settings item = settings.TakePart("item");
    // The item is moved into Control below, so its place is kept for the complaint.
    const SourcePlace itemPlace = item.place;
    // The lowest height allowed is 1, which leaves 0 to mean that none was given.
    const int32_t height = item.TakeNumber("height", 0, 1, INT16_MAX);
    // The row gets the width that the bar leaves: a list of 200 with a bar of 16 has rows of 184.
    const GffStruct prototype = Control(std::move(item), {0, 0, area.width - barWidth, height});
    // Control writes CONTROLTYPE only up to Slider, so its absence shows that a bar, list, view or
    // scroll bar was used as the item.
    if (height == 0 || !prototype.Find("CONTROLTYPE"))
        itemPlace.Fail("an item needs a height, and is a label, hilight_label, button, toggle or slider");
    fields.Struct("PROTOITEM", prototype);
}

GffStruct ControlWriter::ScrollBar(Settings settings, const ScreenArea& area) {
    GffStruct fields = WithExtent(area);
    AddBorder(fields, "BORDER", settings.TakePart("border"));
    AddImage(fields, "DIR", settings.Take("arrow"));
    AddImage(fields, "THUMB", settings.Take("thumb"));
    fields.Byte("DRAWMODE", settings.TakeFlag("arrows_only"));
    settings.RefuseTheRest("a scroll bar");
    return fields;
}

} // namespace kit
