/*
 * Writes random shader programs and has a PointBench compare what they draw with what the
 * interpreter makes of them. Writer builds a program line by line: it tries a line, interprets all
 * that stands so far and takes the line back if the outcome hangs on rounding or grows large.
 * JudgeRandomPrograms does this 50 times for each dialect, each time with another seed, and hands
 * the programs of a dialect over together. A dialect limits its programs to the instructions, flow
 * control and relative reads that it lists.
 */
#include <algorithm>
#include <cmath>
#include <random>

#include "direct3d/judge/ARBPointBench.h"

using namespace judge;

namespace {

// What random programs may do in a version.
struct Dialect {
    const char* name;
    Version version;
    const char* address; // Writes the address register; null without one.
    bool hasFlow;
    std::vector<std::string> operations; // As many letters as sources; capitals are one component.
};

// Writes one program after its seed. Each line must keep all vertices away from values that grow out of hand
// and from decisions that rounding could turn, as the interpreter sees them.
class Writer {
public:
    // Bench and dialect are kept by reference and must outlive the writer.
    Writer(const PointBench& bench, const Dialect& dialect, unsigned seed)
        : m_bench(bench)
        , m_dialect(dialect)
        , m_random(seed) {}

    std::string Write() {
        const Version& version = m_dialect.version;
        m_text = "mov r0, " + version.a + "\nmov r1, " + version.b + "\nmov r2, " + version.u + "\nmov r3, " +
                 version.p + "\n";
        // Between 5 and 25 lines. One that fails ten times is left out, so a program can be
        // shorter.
        for (int lines = 5 + Choose(21); lines > 0; --lines) {
            for (int tries = 0; tries < 10 && !Add(); ++tries)
                ;
        }
        // Close may answer with an else and leave the block open, hence the loop. Such an else
        // stays empty and changes nothing that IsSteady has checked.
        while (!m_open.empty())
            Close();
        // Adds up all four registers, since only r0 is judged and an error in another would go
        // unseen.
        return m_text + "add r0, r0, r1\nadd r0, r0, r2\nadd r0, r0, r3";
    }

private:
    struct Block {
        std::string end; // The line that closes it.
        bool hasElse = false;
    };

    // Takes the numbers of the engine as they come: the standard fixes them for a seed, but not
    // those of its distributions. The count must be above 0.
    int Choose(int count) { return static_cast<int>(m_random() % count); }
    template <class List>
    auto ChooseFrom(const List& list) {
        return list[Choose(static_cast<int>(std::size(list)))];
    }

    // False when the line that it thought of won't do.
    bool Add() {
        // Text and open blocks are restored together if the line fails. The random numbers are not
        // wound back, so the next try differs.
        const std::string text = m_text;
        const std::vector<Block> open = m_open;
        const auto loops = std::ranges::count(m_open, "endrep", &Block::end);
        // Without flow the kind is 9, which none of the branches below takes. A kind whose
        // condition fails, such as 0 with three blocks open, ends up as a read or an operation.
        const int kind = m_dialect.hasFlow ? Choose(10) : 9;
        if (kind == 0 && m_open.size() < 3)
            Open("if_" + Comparison(), "endif");
        else if (kind == 1 && loops < 2)
            Open(ChooseFrom(std::vector<std::string>{"rep i0", "rep i1"}), "endrep");
        else if (kind == 2 && loops > 0)
            m_text += "break_" + Comparison() + '\n';
        else if (kind == 3 && !m_open.empty())
            Close();
        else if (m_dialect.address && Choose(6) == 0)
            m_text += RelativeRead();
        else
            m_text += Operation();
        if (IsSteady())
            return true;
        m_text = text;
        m_open = open;
        return false;
    }

    void Open(const std::string& line, const char* end) {
        m_text += line + '\n';
        m_open.push_back({end});
    }
    void Close() {
        Block& block = m_open.back();
        // An if gets its else half of the time, at most once, and then stays open for the lines of
        // the other branch.
        if (block.end == "endif" && !block.hasElse && Choose(2)) {
            m_text += "else\n";
            block.hasElse = true;
        } else {
            m_text += block.end + '\n';
            m_open.pop_back();
        }
    }

    std::string RelativeRead() {
        // The slt leaves 0 or 1, so the address is whole and the mad reads c41 or c42, both
        // defined in Floats.
        return "slt r3.w, " + Component() + ", " + Component() + '\n' + m_dialect.address +
               " a0.x, r3.w\nmad r" + std::to_string(Choose(4)) + ", " + Source() + ", c[a0.x + 41], " +
               Source() + '\n';
    }
    std::string Register() {
        const Version& version = m_dialect.version;
        // The temporaries stand twice, so that 8 of 12 picks read what earlier lines computed.
        return ChooseFrom(std::vector<std::string>{"r0", "r1", "r2", "r3", "r0", "r1", "r2", "r3", version.a,
                                                   version.b, "c2", "c40"});
    }
    std::string Component() { return Register() + '.' + "xyzw"[Choose(4)]; }
    std::string Source() {
        return (Choose(4) ? "" : "-") + Register() +
               ChooseFrom(std::vector<std::string>{"", "", ".x", ".w", ".yzxw", ".wzyx", ".xxyz"});
    }
    std::string Comparison() {
        return ChooseFrom(std::vector<std::string>{"gt", "ge", "lt", "le", "ne"}) + ' ' + Component() + ", " +
               Component();
    }
    std::string Operation() {
        // Turns a pattern into a line: "pow SS" may become "pow r2.xy, r0.x, r3.w". A small s may
        // also be negated and swizzled as a whole, a capital is always a plain component.
        std::string line = ChooseFrom(m_dialect.operations);
        const size_t name = line.find(' ');
        const std::string sources = line.substr(name + 1);
        line = line.substr(0, name) + " r" + std::to_string(Choose(4)) +
               ChooseFrom(std::vector<std::string>{"", "", "", ".x", ".w", ".xy", ".yzw", ".xz"});
        for (const char source : sources)
            line += ", " + (source == 's' ? Source() : Component());
        return line + '\n';
    }

    bool IsSteady() const {
        std::string text = m_dialect.version.start + m_text;
        // Ends the open blocks on a copy, innermost first, so that half a program can be assembled
        // too.
        for (auto end = m_open.rbegin(); end != m_open.rend(); ++end)
            text += end->end + '\n';
        for (Registers& run : m_bench.Interpret(AssembleShader(text))) {
            // Ten times the default tolerance of PointBench, so a drawn value may be off by that
            // much without turning a decision.
            if (run.margin < 1e-3F)
                return false;
            for (int i = 0; i < 4; ++i)
                for (const float value : run.At(File::Temporary, i))
                    if (!(std::abs(value) < 8))
                        return false;
        }
        return true;
    }

    const PointBench& m_bench;
    const Dialect& m_dialect;
    std::mt19937 m_random;
    std::string m_text;
    std::vector<Block> m_open;
};

// Version comes by value, so the shared constants such as Vertex11 stay as they are. The
// definitions end up ahead of the instructions because they extend the start.
Version With(const std::string& definitions, Version version) {
    version.start += definitions;
    return version;
}

const std::string Floats = "def c40, 0.5, -0.25, 1, 2\ndef c41, -1, 0.75, 0.125, 1\n"
                           "def c42, 0.25, 1, -0.5, -2\n";
const std::string Counts = "defi i0, 3, 0, 0, 0\ndefi i1, 2, 0, 0, 0\n";

const std::vector<std::string> Common = {"add ss", "sub ss", "mul ss", "mad sss", "mov s", "dp3 ss", "dp4 ss",
                                         "min ss", "max ss", "rcp S",  "exp S",   "log S", "frc s"};

std::vector<std::string> operator+(std::vector<std::string> some, const std::vector<std::string>& more) {
    some.insert(some.end(), more.begin(), more.end());
    return some;
}

const std::vector<std::string> VertexOnly = {"slt ss", "sge ss", "dst ss", "lit s"};
const std::vector<std::string> Since2 = {"lrp sss", "abs s", "pow SS"};
// The last source of dp2add is a capital because the instruction adds a single component.
const std::vector<std::string> PixelOnly = {"cmp sss", "dp2add ssS"};

void JudgeRandomPrograms(PointBench&& bench, const std::vector<Dialect>& dialects) {
    constexpr unsigned count = 50; // Of each version.
    if (!bench.IsReady())
        FAIL() << "The renderer draws no pixels of floats.";
    // Runs on over the dialects: the first gets seeds 0 to 49, the second 50 to 99. Each seed
    // heads its program as a comment, so that a failure shows which one to write again. Adding a
    // dialect in front shifts the seeds of those behind it.
    unsigned seed = 0;
    for (const Dialect& dialect : dialects) {
        SCOPED_TRACE(dialect.name);
        std::vector<std::string> programs;
        for (unsigned i = 0; i < count; ++i, ++seed)
            programs.push_back("// Seed " + std::to_string(seed) + '\n' +
                               Writer(bench, dialect, seed).Write());
        bench.Judge(dialect.version, programs);
    }
}

} // namespace

TEST(RandomPrograms, VerticesComeOutAsTheirByteCodeMeans) {
    JudgeRandomPrograms(
        PointBench(),
        {
            {"vs_1_1", With(Floats, Vertex11), "mov", false, Common + VertexOnly},
            {"vs_2_0", With(Floats + Counts, Vertex20), "mova", true, Common + VertexOnly + Since2},
            {"vs_3_0", With(Floats + Counts, Vertex30), "mova", true, Common + VertexOnly + Since2},
        });
}

TEST(RandomPrograms, PixelsComeOutAsTheirByteCodeMeans) {
    JudgeRandomPrograms(
        PointBench(),
        {
            {"ps_2_0", With(Floats, Pixel20), nullptr, false, Common + Since2 + PixelOnly},
            {"ps_3_0", With(Floats + Counts, Pixel30), nullptr, true, Common + Since2 + PixelOnly},
        });
}

// Those without branches, which need options of the driver.
TEST(RandomPrograms, ARBProgramsDoAsTheirByteCodeMeans) {
    // No dialect here has flow, so none needs the integers of Counts.
    JudgeRandomPrograms(ARBPointBench(),
                        {
                            {"vs_1_1", With(Floats, Vertex11), "mov", false, Common + VertexOnly},
                            {"vs_2_0", With(Floats, Vertex20), "mova", false, Common + VertexOnly + Since2},
                            {"ps_2_0", With(Floats, Pixel20), nullptr, false, Common + Since2 + PixelOnly},
                            {"ps_3_0", With(Floats, Pixel30), nullptr, false, Common + Since2 + PixelOnly},
                        });
}
