/*
 * Checks the script debugger by running a small script whose code and debug info are written by
 * hand. The script's command 1 asks for the debugger, and DebuggedGame plays the window: it hands
 * over queued keys as answers and decodes what it is sent into lines of text. The tests queue the
 * keys, run the script and then look for messages by their first three characters. The last test
 * reads the same debug info straight from bytes, whole and damaged.
 */
#include "core/script/ScriptDebugInfo.h"
#include "core/script/ScriptGame.h"
#include "kit/formats/DebugInfo.h"
#include "support/DamagedFiles.h"

#include <gtest/gtest.h>

#include <deque>

namespace {

// A window that writes down what it is sent: G1D(4), G3L(2, 0, "count", 0, "5").
class DebuggedGame : public ScriptGame {
public:
    int DebugGUIStart() override { return 1; }
    void DebugGUIStop() override { shown += "closed"; }
    void DebugGUISendMessageTo(char* data, int length) override {
        const std::string_view message(data, length);
        shown += message.substr(0, 3);
        std::string arguments;
        size_t at = 3;
        // Reads four bytes, highest first, and moves on past them: 0 0 0 5 gives 5. A message that
        // ends too early makes at() throw, which fails the test.
        const auto number = [&] {
            int value = 0;
            for (int i = 0; i < 4; ++i)
                value = value << 8 | static_cast<uint8_t>(message.at(at++));
            return value;
        };
        while (message.at(at) != 'e') {
            arguments += arguments.empty() ? "" : ", ";
            if (message.at(at++) == 'i') {
                arguments += std::to_string(number());
            } else {
                const int size = number();
                (arguments += "'") += std::string(message.substr(at, size)) + "'";
                at += size;
            }
        }
        shown += "(" + arguments + ")\n";
    }
    // The length comes in as the room in the buffer and goes out as the characters copied, with no
    // NUL after them. An empty queue gives 0.
    int DebugGUIGetMessageFrom(char** data, int* length) override {
        if (keys.empty())
            return 0;
        *length = static_cast<int>(keys.front().copy(*data, *length));
        keys.pop_front();
        return 1;
    }
    void GetObjectWatchView(uint32_t object, int* count, CExoString** names, CExoString** values) override {
        *count = 1;
        names[0] = new CExoString("tag");
        values[0] = new CExoString(static_cast<int>(object));
    }

    // The messages of one kind, since the last call.
    std::string Shown(std::string_view kind) {
        // Leaves `shown` as it is, so a test that runs the script twice clears it in between. The
        // final "closed" has no line end and is not found here.
        std::string found;
        for (size_t start = 0, end; (end = shown.find('\n', start)) != std::string::npos; start = end + 1) {
            if (std::string_view(shown).substr(start).starts_with(kind))
                found += shown.substr(start, end - start) + " ";
        }
        return found;
    }

    std::deque<std::string> keys; // what the player does in the window
    std::string shown;
};

// Offsets:             0           2           8
constexpr char Code[] =
    "RESERVE int\n CALL main\n RETURN\n"
    // 10: line 3, 16: line 4, 21: line 5
    "main:\n CONST int 5\n COMMAND 1 0\n CALL twice\n"
    // 27: line 6
    "COPY_DOWN_SP -8 4\n MOVE_SP -4\n RETURN\n"
    // 43: line 1, 73: line 2
    "twice:\n COPY_TOP_SP -4 4\n CONST int 2\n MUL int int\n COPY_DOWN_SP -8 4\n MOVE_SP -4\n"
    "RETURN";

// The offsets repeat those of Code and must change with it. `count` lives from 16, when its
// constant has been pushed, to 41, when MOVE_SP drops it; it lies at 4, one cell above #result.
kit::DebugInfo Info() {
    return {
        .files = {"source"},
        .structures = {{"pair", {{"i", "first"}, {"o", "second"}}}},
        .functions = {{"#loader", 0, 10, "v"}, {"main", 10, 43, "i"}, {"twice", 43, 75, "v", {"i"}}},
        .variables = {{10, 43, 0, "i", "#result"}, {16, 41, 4, "i", "count"}, {43, 75, 0, "i", "value"}},
        .lines = {
            {0, 3, 10, 16}, {0, 4, 16, 21}, {0, 5, 21, 27}, {0, 6, 27, 43}, {0, 1, 43, 73}, {0, 2, 73, 75}}};
}

class ScriptDebugger : public testing::Test {
protected:
    ScriptDebugger() {
        game.library.data.Write("scripts/debugged.ndb", kit::WriteDebugInfo(Info()));
        // The three line ends differ, CR LF, LF and CR, yet the window must show four lines, one
        // of them empty.
        game.library.data.Write("scripts/source.nss",
                                "void twice(int value) {\r\n\n    value = value * 2; }\rint main() {");
        game.Write("debugged", Code);
        game.commands[1] = [this] {
            game.machine->RequestDebugger();
            return 0;
        };
    }
    DebuggedGame game;
};

TEST_F(ScriptDebugger, ShowsWhereTheScriptStands) {
    game.keys = {"D41e"};
    EXPECT_EQ(game.Run("debugged"), 1);
    EXPECT_EQ(game.Shown("G1K"), "G1K('effect') ");
    EXPECT_EQ(game.Shown("G1L"), "G1L(1, 'void twice(int value) {') G1L(2, '') "
                                 "G1L(3, '    value = value * 2; }') G1L(4, 'int main() {') ");
    EXPECT_EQ(game.Shown("G1D"), "G1D(5) ");
    EXPECT_EQ(game.Shown("G2L"), "G2L(1, 'int main() at line 5') G2L(2, '#loader') ");
    EXPECT_EQ(game.Shown("G3L"), "G3L('1', 1, 'OBJECT_SELF', 0, '0000007f') G3L('2', 0, '#result', 0, '0') "
                                 "G3L('3', 0, 'count', 0, '5') ");
    EXPECT_TRUE(game.shown.ends_with("closed"));
}

TEST_F(ScriptDebugger, StepsIntoAndOverCalls) {
    game.keys = {"D42e", "D42e", "D41e"};
    EXPECT_EQ(game.Run("debugged"), 1);
    EXPECT_EQ(game.Shown("G1D"), "G1D(5) G1D(1) G1D(2) ");
    EXPECT_NE(game.shown.find("'void twice(int value = 5) at line 1'"), std::string::npos);

    game.shown.clear();
    game.keys = {"D43e", "D43eD43e", "D41e"};
    EXPECT_EQ(game.Run("debugged"), 1);
    EXPECT_EQ(game.Shown("G1D"), "G1D(5) G1D(6) ");
    // The call takes main's own cell as its argument, and `twice` writes 5 * 2 back into it, so
    // `count` is 10 after the step over the call.
    EXPECT_NE(game.shown.find("G3L('3', 0, 'count', 1, '10')"), std::string::npos);
}

TEST_F(ScriptDebugger, OpensWhatIsExpanded) {
    // The lengths are given because the texts hold NUL bytes, at which a plain literal would end.
    // The first is cut in two, or "\1" and the "1" behind it would be read as one octal escape.
    game.keys = {std::string("D3Fs\0\0\0\1"
                             "1e",
                             10),
                 std::string("D2Fi\0\0\0\2e", 9), "nonsense", "D0Xe"};
    EXPECT_EQ(game.Run("debugged"), 1);
    EXPECT_NE(
        game.shown.find(
            "G3S('1')\nG3C()\nG3L('1', 2, 'OBJECT_SELF', 0, '0000007f')\nG3L('1.0', 0, 'tag', 0, '127')"),
        std::string::npos);
}

TEST(ScriptDebugInfo, RefusesDamagedFiles) {
    const kit::Bytes good = kit::WriteDebugInfo(Info());
    const auto read = [](std::span<const std::byte> file) {
        return ScriptDebugInfo::Read({reinterpret_cast<const char*>(file.data()), file.size()});
    };
    const auto info = read(good);
    ASSERT_TRUE(info);
    EXPECT_EQ(info->GenerateTypeSize("t0"), 8);
    EXPECT_EQ(info->variables.size(), 3u);
    // A damaged copy may be read or refused; it only has to come to an end without a crash.
    ForEachDamagedCopy(good, [&](std::span<const std::byte> file) { read(file); });
    EXPECT_FALSE(read(std::span(good).first(good.size() / 2)));
}

} // namespace
