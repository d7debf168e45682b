/*
 * Spells instructions for each shader version in many combinations of write mask, source modifier,
 * swizzle and result modifier, and lets a bench compare the drawn results with the interpreter's.
 * The tables say what each version allows. Spell turns one entry into lines of assembly, with
 * SpellSource writing the operands, and JudgeSweeps hands all lines of a version to the bench at
 * once. The same sweep runs on PointBench and on ARBPointBench, and a smaller test covers
 * discarded pixels.
 */
#include <algorithm>
#include <array>
#include <sstream>

#include "direct3d/judge/ARBPointBench.h"

using namespace judge;

namespace {

// An instruction and its sources. a and b stand for registers with values of any sign, u within 0 and 1, p
// above 0, n for p or its negative; capitals for one component of them.
struct Operation {
    std::string text;
    // Used unless an operation names its own, as sincos and nrm do.
    std::vector<std::string> masks = {".x", ".w", ".yz", ".xyz", ""};
};

struct Sweep {
    const char* name;
    // Only bound while the tables are built. The versions are globals of another source file and
    // may not be constructed yet at that time, so their strings must not be read before the tests
    // run.
    const Version& version;
    // Has to begin with "R" and "-R", as SpellSource picks from the first one or two for p and n.
    std::vector<std::string> modifiers; // Around the register's name, which is the R.
    std::vector<std::string> results;
    std::vector<Operation> operations;
};

std::vector<Operation> operator+(std::vector<Operation> some, const std::vector<Operation>& more) {
    some.insert(some.end(), more.begin(), more.end());
    return some;
}

const std::vector<Operation> Everywhere = {
    {"mov a"}, {"add a b"}, {"sub a b"}, {"mul a b"}, {"mad a b u"}, {"dp3 a b"}, {"dp4 a b"},
};
const std::vector<Operation> PixelOnly = {{"lrp u a b"}, {"cmp a b u"}};
// The letters keep to what a function can take: rcp and log get no 0, and rsq only values above 0.
const std::vector<Operation> Functions = {
    {"min a b"}, {"max a b"}, {"rcp N"}, {"rsq P"}, {"exp A"}, {"log N"}, {"frc a"},
};
const std::vector<Operation> VertexOnly = {
    {"slt a b"}, {"sge a b"}, {"expp A"}, {"logp N"}, {"lit a"}, {"dst a b"},
};
const std::vector<Operation> Since2 = {{"lrp u a b"}, {"pow N A"}, {"abs a"}, {"nrm n", {".xyz", ""}}};
// The instruction sincos writes the cosine to x and the sine to y, and nothing else.
const std::vector<std::string> Angles = {".x", ".y", ".xy"};

// An operand of more than one letter, such as c1 or r0.a, goes into the line as it stands.
const Sweep Sweeps[] = {
    {"vs_1_1", Vertex11, {"R", "-R"}, {""}, Everywhere + Functions + VertexOnly},
    {"vs_2_0",
     Vertex20,
     {"R", "-R"},
     {""},
     Everywhere + Functions + VertexOnly + Since2 + std::vector<Operation>{{"sincos A c1 c2", Angles}}},
    {"vs_3_0",
     Vertex30,
     {"R", "-R", "R_abs", "-R_abs"},
     {"", "_sat"},
     Everywhere + Functions + VertexOnly + Since2 + std::vector<Operation>{{"sincos A", Angles}}},
    {"ps_1_1",
     Pixel11,
     {"R", "-R", "R_bias", "-R_bias", "R_bx2", "-R_bx2", "1-R"},
     {"", "_sat", "_x2", "_x4", "_d2", "_x2_sat"},
     Everywhere + PixelOnly + std::vector<Operation>{{"cnd r0.a a b"}}},
    {"ps_1_4",
     Pixel14,
     {"R", "-R", "R_bias", "-R_bias", "R_bx2", "-R_bx2", "1-R", "R_x2", "-R_x2"},
     {"", "_sat", "_x2", "_x4", "_x8", "_d2", "_d4", "_d8", "_x4_sat"},
     Everywhere + PixelOnly + std::vector<Operation>{{"cnd u a b"}}},
    {"ps_2_0",
     Pixel20,
     {"R", "-R"},
     {"", "_sat", "_pp"},
     Everywhere + PixelOnly + Functions + Since2 +
         std::vector<Operation>{{"dp2add a b A"}, {"sincos A c1 c2", Angles}}},
    {"ps_3_0",
     Pixel30,
     {"R", "-R", "R_abs", "-R_abs"},
     {"", "_sat", "_sat_pp"},
     Everywhere + PixelOnly + Functions + Since2 +
         std::vector<Operation>{{"dp2add a b A"}, {"sincos A", Angles}}},
};

constexpr std::array Swizzles = {"", ".y", ".w", ".zxyw", ".xxzy"};

// Letters as in an operation. The numbers choose among what the version allows.
std::string SpellSource(const Sweep& sweep, char letter, size_t modifier, size_t swizzle) {
    const char kind = static_cast<char>(std::tolower(letter));
    const Version& version = sweep.version;
    const std::string& name = kind == 'a'   ? version.a
                              : kind == 'b' ? version.b
                              : kind == 'u' ? version.u
                                            : version.p;
    // A p must stay above 0 and so gets only the plain register; an n may also be negated; the
    // others get all modifiers of the version.
    const size_t modifiers = kind == 'p' ? 1 : kind == 'n' ? 2 : sweep.modifiers.size();
    std::string source = sweep.modifiers[modifier % modifiers];
    // Puts the register into the pattern: "1-R" with c1 becomes "1-c1".
    source.replace(source.find('R'), 1, name);
    // A small letter takes any of the swizzles, a capital one a single component.
    return source +
           (kind == letter ? Swizzles[swizzle % Swizzles.size()] : std::string{'.', "xyzw"[swizzle % 4]});
}

// The instruction with all that the version can do to sources and results. Each mask meets each modifier,
// swizzle and result, and the swizzles move on with the masks, so that they meet each modifier and result
// too.
std::vector<std::string> Spell(const Sweep& sweep, const Operation& operation) {
    std::vector<std::string> lines;
    // The longest list sets the count and the shorter ones start over, so no entry is left out.
    // For ps_1_4 that is 9, and the 5 swizzles wrap around.
    const size_t count = std::max({Swizzles.size(), sweep.modifiers.size(), sweep.results.size()});
    for (size_t mask = 0; mask < operation.masks.size(); ++mask) {
        for (size_t i = 0; i < count; ++i) {
            std::istringstream words(operation.text);
            std::string line;
            words >> line;
            line += sweep.results[i % sweep.results.size()] + " r0" + operation.masks[mask];
            size_t source = 0;
            // For "mad a b u" in vs_1_1 with the mask .w and i = 1, the modifiers 1, 2 and 3 wrap
            // to -R, R and -R, and the swizzles are 2, 3 and 4: "mad r0.w, -v1.w, v2.zxyw,
            // -v3.xxzy".
            for (std::string word; words >> word; ++source)
                line += ", " + (word.size() == 1
                                    ? SpellSource(sweep, word[0], i + source, i + (source + 1) * mask)
                                    : word);
            lines.push_back(line);
        }
    }
    return lines;
}

// Takes the temporary by reference, so an ARBPointBench stays whole and isn't cut down to its
// base.
void JudgeSweeps(PointBench&& bench) {
    if (!bench.IsReady())
        FAIL() << "The renderer draws no pixels of floats.";
    for (const Sweep& sweep : Sweeps) {
        SCOPED_TRACE(sweep.name);
        std::vector<std::string> pieces;
        for (const Operation& operation : sweep.operations)
            for (const std::string& line : Spell(sweep, operation))
                pieces.push_back(line);
        bench.Judge(sweep.version, pieces);
    }
}

// The fourth component doesn't count; one vertex has only that one below 0.
void JudgeDiscarding(PointBench&& bench) {
    if (!bench.IsReady())
        FAIL() << "The renderer draws no pixels of floats.";
    // A pixel that survives shows c1, and a discarded one must keep the zeros of the cleared
    // target. In ps_1_4 the coordinate is first copied to r0, which texkill then tests.
    for (const char* program :
         {"ps_1_1\ntexkill t0\nmov r0, c1", "ps_1_4\ntexcrd r0.xyz, t0\ntexkill r0\nmov r0, c1",
          "ps_2_0\ndcl t0\ntexkill t0\nmov oC0, c1"})
        EXPECT_TRUE(bench.Agrees(AssembleShader(program)));
}

} // namespace

TEST(OpcodeSweep, DrawsWhatEachInstructionMeans) {
    JudgeSweeps(PointBench());
}

TEST(OpcodeSweep, ARBProgramsDrawTheSame) {
    JudgeSweeps(ARBPointBench());
}

TEST(OpcodeSweep, DiscardsPixels) {
    JudgeDiscarding(PointBench());
}

TEST(OpcodeSweep, ARBProgramsDiscardPixels) {
    JudgeDiscarding(ARBPointBench());
}
