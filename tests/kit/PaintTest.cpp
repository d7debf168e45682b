/*
 * Formulas written as text become pictures whose bytes are compared, and faulty picture sources
 * are judged by the complaint they raise. Paint parses one formula, binds it to the name colour
 * and paints 16 by 16 pixels without the baker. The refusals go through ComplaintAbout instead,
 * since they need a file name and a line to report.
 */
#include "BakerBench.h"
#include "kit/paint/Painting.h"

#include <gtest/gtest.h>

namespace {

kit::Image Paint(const std::string& colour, int cubeFace = -1) {
    const auto formula = kit::shapes::ParseFormula(colour);
    // The definitions hold the address of the formula, so it must live until the painting is done.
    const kit::paint::Definitions definitions{{"colour", {&formula, {}}}};
    kit::paint::Painting painting(16, 16, definitions, nullptr);
    if (cubeFace >= 0)
        painting.SetCubeFace(cubeFace);
    return painting.Paint({});
}

} // namespace

TEST(Paint, GivesBlueGreenRedFromTheBottomRowUp) {
    const kit::Image image = Paint("u>0.5,v>0.5,0.2");
    // Pixel 15 of row 0 has a high u and a low v: blue 0.2 * 255 = 51 = 0x33, green 0, red 255.
    // Row 15 swaps green and red, which shows that v grows with the row.
    EXPECT_EQ(kit::ToText(image.pixels).substr(15 * 4, 4), std::string("\x33\0\xFF\xFF", 4));
    EXPECT_EQ(kit::ToText(image.pixels).substr(15 * 16 * 4, 4), std::string("\x33\xFF\0\xFF", 4));
}

TEST(Paint, PatternsRepeatWithoutASeam) {
    for (const std::string pattern : {"noise(@,(2,4),3,1)", "courses(@,(2,4),1,1)", "pebbles(@,4,1,1)"}) {
        const auto at = [&](const char* place) {
            return Paint(std::string(pattern).replace(pattern.find('@'), 1, place)).pixels;
        };
        // Whole steps in u and v must change nothing; the half step below proves that the pattern
        // isn't simply flat.
        EXPECT_EQ(at("at"), at("at+(1,-2)")) << pattern;
        EXPECT_NE(at("at"), at("at+(0.5,0)")) << pattern;
    }
}

TEST(Paint, IsRefusedWithFileAndLine) {
    const std::pair<const char*, const char*> cases[] = {
        {"picture a size=4\n    let colour=grey", "x.paint:2: \"grey\" isn't defined"},
        {"let a=colour\npicture a size=4\n    let colour=a", "x.paint:1: \"colour\" depends on itself"},
        {"picture a size=4\n    let colour=(1,2)*(1,2,3)", "x.paint:2: lists of different lengths meet"},
        {"picture a size=4\n    let colour=noise(at,u,1,1)",
         "x.paint:2: counts and seeds are the same for the whole picture"},
        {"picture a size=4\n    let colour=0/0", "x.paint:1: a formula comes to no number"},
        {"picture a size=5\n    let colour=1",
         "x.paint:1: the sides of a picture are powers of two, up to 4096"},
        {"picture a size=4 like=a", "x.paint:1: no picture \"a\" stands above"},
    };
    for (const auto& [text, complaint] : cases)
        EXPECT_EQ(ComplaintAbout({{"x.paint", text}}), complaint);
}
