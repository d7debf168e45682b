// NAME.touch: the touch controls, which become the game's file uioverride/controls.txt. The form is that of
// src/input/touch/TouchLayout.h, except that a control names its pictures on its own line:
//
//     scheme combat normal
//         A 0.86 0.08 0.96 0.26 touch_strike       the picture while it is touched is touch_strike_on
//         X 0 0 0 0 blank placement 5              "blank" isn't drawn, and nor is a control without a picture

#include "kit/baker/Compiler.h"

namespace kit {
namespace {

constexpr size_t BoxEnd = 5;

std::string WriteControl(Job& job, const SourceLine& line) {
    std::string text = "control " + line.Word(0);
    for (size_t word = 1; word < BoxEnd; ++word) {
        if (line.Float(word) < 0 || line.Float(word) > 1)
            line.Fail("a box is four fractions of the screen");
        text += " " + line.Word(word);
    }
    size_t next = BoxEnd;
    const std::string picture = next < line.words.size() && line.Word(next) != "placement" ? line.Word(next++) : "";
    if (next < line.words.size() && line.Word(next) == "placement") {
        text += " placement " + std::to_string(line.Integer(next + 1, 0));
        next += 2;
    }
    line.EndsAfter(next);

    if (!picture.empty())
        text += "\ntexture 0 " + picture;
    if (!picture.empty() && picture != "blank") {
        job.Refer(line, "texture", picture);
        job.Refer(line, "texture", picture + "_on");
        text += "\ntexture 1 " + picture + "_on";
    }
    return text + "\n";
}

} // namespace

void CompileTouchControls(Job& job) {
    std::string text;
    for (const SourceLine& scheme : job.Lines()) {
        if (scheme.Word(0) != "scheme")
            scheme.Fail("controls stand below a line: scheme NAME VARIANT");
        scheme.EndsAfter(3);
        text += "scheme " + scheme.Word(1) + " " + scheme.Word(2) + "\n";
        for (const SourceLine& control : scheme.children)
            text += WriteControl(job, control);
    }
    job.WriteAt("uioverride/controls.txt", ToBytes(text));
}

} // namespace kit
