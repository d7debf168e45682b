// NAME.txi: the settings of the picture NAME.tga, or of a procedural texture, which needs no picture.
//
// The engine passes over every line that it can't read. So each is checked here, and written without its
// comment.

#include "kit/baker/Compiler.h"

#include <algorithm>

namespace kit {
namespace {

// Says how a setting's value is checked. Count is a decimal from 1 and Small one from 0, while
// Vector is three numbers on the setting's own line. Numbers and Vectors are lists, whose rows of
// one or three numbers stand on the lines after it.
enum class Shape { Flag, Count, Small, Number, Vector, Procedure, Numbers, Vectors };

// A row without procedures holds settings that need no proceduretype before them.
struct Keywords {
    Shape shape;
    std::string_view words;
    // The procedures that read them. Such lines must follow the one that names the procedure.
    std::string_view procedures{};
};

constexpr std::string_view Procedures = "water life perlin vindel wave cycle random ringtexdistort";

constexpr Keywords KeywordsOfSettings[] = {
    {Shape::Procedure, "proceduretype"},
    {Shape::Flag,
     "m_biscompressed mipmap maptexelstopixels isdiffusebumpmap isspecularbumpmap cube temporary "
     "isenvironmentmapped m_bis3dtexture"},
    {Shape::Count, "numx numy defaultwidth defaultheight"},
    {Shape::Small, "filerange downsamplemax downsamplemin mipmaplevels filter clamp isbumpmap numchars"},
    {Shape::Number,
     "gamma alphamean m_fbytemean bumpmapscaling bumpintensity envmapalpha diffusebumpintensity "
     "specularbumpintensity fontheight baselineheight texturewidth spacingr spacingb"},
    {Shape::Vector, "specularcolor"},
    {Shape::Vectors, "upperleftcoords lowerrightcoords"},

    {Shape::Small, "distort distortangle", Procedures},
    {Shape::Number,
     "distortionamplitude speed channelscale0 channelscale1 channelscale2 channelscale3 "
     "channeltranslate0 channeltranslate1 channeltranslate2 channeltranslate3",
     Procedures},
    {Shape::Numbers, "channelscale channeltranslate", Procedures},
    {Shape::Count, "waterwidth waterheight", "water"},
    {Shape::Number, "forcecyclespeed anglecyclespeed", "water"},
    {Shape::Count, "vindelwidth vindelheight", "vindel"},
    {Shape::Number, "fps", "cycle"},
    {Shape::Flag, "loop", "cycle"},
};

// The added spaces let only whole words match: "channelscale" isn't found in "channelscale0", and
// an empty word isn't found in a list with single spaces.
bool IsAmong(const std::string& word, std::string_view words) {
    return (' ' + std::string(words) + ' ').find(' ' + word + ' ') != std::string::npos;
}

// The engine reads only decimal numbers.
int64_t Decimal(const SourceLine& line, size_t index, int64_t least) {
    if (line.Word(index).find_first_of("xX") != std::string::npos)
        line.Fail("the number must be decimal");
    return line.Integer(index, least, INT16_MAX);
}

// The numbers themselves aren't kept, as the lines are later written from their words.
void CheckNumbers(const SourceLine& line, size_t first, size_t count) {
    for (size_t i = first; i < first + count; ++i)
        line.Float(i);
    line.EndsAfter(first + count);
}

// The constructor does the whole check, after which the public fields hold what the compiler needs
// to know. Only a view of the lines is kept, so they must outlive the checker.
class Checker {
public:
    explicit Checker(std::span<const SourceLine> lines)
        : m_rest(lines) {
        while (!m_rest.empty())
            CheckLine(Take());
    }

    std::string procedure;
    int64_t fileRange = 0;

private:
    // Both callers first make sure that a line is left. The reference stays good when the view
    // shrinks, since it points at the caller's line.
    const SourceLine& Take() {
        const SourceLine& line = m_rest.front();
        m_rest = m_rest.subspan(1);
        return line;
    }

    void CheckLine(const SourceLine& line) {
        const std::string word = LowerCase(line.Word(0));
        const auto keywords = std::ranges::find_if(
            KeywordsOfSettings, [&](const Keywords& row) { return IsAmong(word, row.words); });
        if (keywords == std::end(KeywordsOfSettings))
            line.Fail("a texture has no setting \"" + line.Word(0) + "\"");
        // The procedure is empty until a proceduretype is read, so a setting that comes before it
        // is refused. After "proceduretype cycle", "fps" passes but "waterwidth" doesn't.
        if (!keywords->procedures.empty() && !IsAmong(procedure, keywords->procedures))
            line.Fail("\"" + line.Word(0) + "\" must follow a proceduretype that knows it");
        CheckValue(line, keywords->shape);
        // The last filerange counts. CheckValue has already held it to 0 to 32767.
        if (word == "filerange")
            fileRange = line.Integer(1);
    }

    void CheckValue(const SourceLine& line, Shape shape) {
        // The limit includes the keyword. For a list, the second word is the count.
        line.EndsAfter(shape == Shape::Vector ? 4 : 2);
        switch (shape) {
        case Shape::Flag:
            if (!IsAmong(LowerCase(line.Word(1)), "0 1 false true"))
                line.Fail("the value must be 0, 1, false or true");
            break;
        case Shape::Count:
        case Shape::Small:
            Decimal(line, 1, shape == Shape::Count ? 1 : 0);
            break;
        case Shape::Number:
        case Shape::Vector:
            CheckNumbers(line, 1, shape == Shape::Vector ? 3 : 1);
            break;
        case Shape::Procedure:
            // Unlike the keyword, the procedure is compared as it is written, so "Water" is
            // refused.
            if (procedure = line.Word(1); !IsAmong(procedure, Procedures))
                line.Fail("the procedures are: " + std::string(Procedures));
            break;
        case Shape::Numbers:
        case Shape::Vectors:
            CheckList(line, shape == Shape::Vectors ? 3 : 1);
            break;
        }
    }

    // A list has a count, or ends at the line "endlist".
    void CheckList(const SourceLine& head, size_t numbers) {
        // Rows are taken from the same view that the constructor walks, so it goes on after the
        // list. "upperleftcoords 2" takes the next two lines, and a count of 0 takes none. A
        // counted list needs no "endlist": after its last row, that word would be refused as an
        // unknown setting.
        const bool counted = head.words.size() > 1;
        for (int64_t row = 0; !counted || row < Decimal(head, 1, 0); ++row) {
            if (m_rest.empty())
                head.Fail("the list is cut short");
            const SourceLine& line = Take();
            if (!counted && line.Word(0) == "endlist")
                return;
            CheckNumbers(line, 0, numbers);
        }
    }

    std::span<const SourceLine> m_rest;
};

} // namespace

void CompileTextureSettings(Job& job) {
    const std::vector<SourceLine> lines = ReadSource(job.Text(), job.Path());
    const Checker settings(lines);
    // A cycle still needs the picture of its own name, unless filerange gives it frames.
    const bool drawsItself = !settings.procedure.empty() && settings.procedure != "cycle";
    if (drawsItself || settings.fileRange > 0)
        job.Define("texture", job.Name());
    else
        job.Refer(job.Place(), "texture", job.Name());
    // Frames count from 0: with filerange 3, a texture "sea" refers to sea0, sea1 and sea2.
    for (int64_t frame = 0; frame < settings.fileRange; ++frame)
        job.Refer(job.Place(), "texture", job.Name() + std::to_string(frame));

    std::string text;
    // Comparing addresses finds a line's last word even if the same word stands earlier in it, so
    // the loop must go by reference.
    for (const SourceLine& line : lines)
        for (const SourceWord& word : line.words)
            text += word.text + (&word == &line.words.back() ? '\n' : ' ');
    job.Write(job.Name() + ".txi", ToBytes(text));
}

} // namespace kit
