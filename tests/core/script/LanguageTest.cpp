// The kit's script language, proved on the real machine.

#include "core/script/ScriptGame.h"
#include "tests/kit/BakerBench.h"

#include <gtest/gtest.h>

namespace {

// The numbers after `=` are those of ScriptGame's commands. The five that tell share 0, since Tell
// finds out by itself what kind of cell lies on top.
constexpr char Commands[] = R"(
    void Tell(int value) = 0;
    void TellFloat(float value) = 0;
    void TellText(string value = "usual") = 0;
    void TellObject(object value) = 0;
    void Later(int number, action work) = 7;
    void Show(string:model name) = 0;
    effect NewEffect() = 8;
    use "common.include";
)";

SourceTexts Sources(const std::string& script) {
    return {{"game.commands", Commands},
            {"a.script", script},
            {"shared.include", "use \"shared.include\"; const float HALF = 0.5;"},
            {"common.include", "const int ONE = 1;"},
            {"styles.table", "columns A\ndefines style\n7 pole\n"},
            {"a.texts", "late 12 \"Late\"\n"}};
}

// Runs the script, then each action that it has deferred.
std::string Play(const std::string& script) {
    ScriptGame game;
    std::vector<CVirtualMachineScript*> deferred;
    // The number lies on top of the action, so command 0 tells the number first and the action is
    // popped after it. The pop gives 1 when it succeeds, hence the -1: a command answers 0 for
    // success.
    game.commands[7] = [&] {
        game.commands[0]();
        return game.machine->StackPopCommand_Internal(&deferred.emplace_back()) - 1;
    };
    game.commands[8] = [&] { return game.machine->StackPushEngineStructure(0, nullptr) - 1; };
    game.WriteFile("a", BakeTexts(Sources(script)).at("a.ncs"));
    EXPECT_EQ(game.Run("a"), 1);
    int type;
    void* result;
    if (game.machine->GetRunScriptReturnValue(&type, &result))
        game.Add("= " + std::to_string(reinterpret_cast<intptr_t>(result)));
    // Goes by index and asks for the size anew, since an action that runs can defer another and
    // make the vector grow. The other object, 0x99, shows that an action runs on the object it is
    // given.
    for (size_t i = 0; i < deferred.size(); ++i)
        EXPECT_EQ(game.machine->RunScriptSituation(deferred[i], 0x99, 1), 1);
    return game.told;
}

// -7 % 4 is -3 and is taken away, so the first case is 2 + 12 - 3 + 3, which is 14. && and ||
// leave the right side alone when the left decides, so Loud(5) and Loud(6) tell nothing.
TEST(ScriptLanguage, ProgramsDoWhatTheySay) {
    // An action keeps the variables as they were when it was deferred. In the case that ends in 6,
    // the first action tells i as 1; the second has i as 2 and j as 4, so the action it defers
    // tells 6, though i is 3 when main ends.
    const std::pair<const char*, const char*> cases[] = {
        {"int main() { return 2 + 3 * 4 - 10 / 3 - -7 % 4; }", "= 14"},
        {"void main() { Tell(6 & 3 | 0x10); Tell(!5); Tell(1 < 2 == 2.5 >= 2); }", "18 0 1"},
        {R"(void main() { TellText("a\"" + "b"); TellText(); Tell("A" == "a"); })", R"("a"b" "usual" 1)"},
        {"void main() { TellObject(self); Tell(self != nobody); Tell(NewEffect() == NewEffect()); }",
         "#7f 1 1"},
        {"void main() { int i = 3; vector v = i * [1, 2, 3] / 2 - [0, 0, i]; TellFloat(v.x); TellFloat(v.z);"
         "Tell(v == [1.5, 3, 1.5]); TellFloat(i / 2.0); }",
         "1.5 1.5 1 1.5"},
        {"int Loud(int i) { Tell(i); return i; }"
         "void main() { Tell(Loud(0) && Loud(5)); Tell(Loud(2) || Loud(6)); Tell(Loud(3) && Loud(4)); }",
         "0 0 2 1 3 4 1"},
        {"void main() { for (int i = 0; i < 9; i++) { string s; if (i == 1) continue; else if (i > 3) break;"
         "int j = i; while (j > 1) j -= 2; Tell(j); } Tell(9); }",
         "0 0 1 9"},
        {"int main() { return Fib(10); } int Fib(int n) { if (n < 2) return n; return Fib(n - 1) + Fib(n - "
         "2); }",
         "= 55"},
        {"use \"shared.include\"; vector Mix(vector a, vector b, float t = HALF) { return a + (b - a) * t; }"
         "void main() { Mix([0, 0, 0], [0, 0, 0]); TellFloat(Mix([0, 1, 0], [0, 4, 0]).y); }",
         "2.5"},
        {"void main() { Tell(text.late); Tell(styles.pole); }", "12 7"},
        {"void main() { int i = 1; Later(0, Tell(i)); i++;"
         "Later(0, { int j = i * 2; TellObject(self); Later(0, Tell(i + j)); }); i++; Tell(i); }",
         "0 0 3 1 #99 0 6"},
        {"int Inner(int i) { Later(1, Tell(i)); return 2; } void main() { Later(Inner(8), Tell(9)); }",
         "1 2 8 9"},
        {"use \"common.include\"; int main() { if (ONE) return 0xFFFFFFFE; else return 2; }", "= -2"},
        {R"(void Use(string:style name) { TellText(name + "#;\\"); } void main() { Use("pole"); })",
         R"("pole#;\")"},
    };
    for (const auto& [script, told] : cases)
        EXPECT_EQ(Play(script), told) << script;
}

// The two call each other, so having a caller is not enough: a function stays only if main leads
// to it. The baked files must be the same to the last byte.
TEST(ScriptLanguage, FunctionsThatNothingCallsAreLeftOut) {
    EXPECT_EQ(
        BakeTexts(Sources("void Idle() { Spare(); } void Spare() { Idle(); } void main() {}")).at("a.ncs"),
        BakeTexts(Sources("void main() {}")).at("a.ncs"));
}

TEST(ScriptLanguage, MistakesNameTheirFileAndLine) {
    // The body of an action is no part of the loop around it, so its `break` is refused. A
    // function that nothing calls is still checked, as `Unused` shows, although it would be left
    // out of the baked file.
    const std::pair<const char*, const char*> cases[] = {
        {"", "a.script:1: there is no function main"},
        {"// one\nvoid main() {\nTel(1); }", "a.script:3: there is no command or function \"Tel\""},
        {"void main() { Tell(1) }", "a.script:1: expected \";\" before \"}\""},
        {"void main() {", "a.script:1: expected a statement or \"}\" before the end"},
        {"void main() { Tell(0.5); }", "a.script:1: this is float, and must be int"},
        {"void main() { Tell(); }", "a.script:1: \"Tell\" lacks its argument \"value\""},
        {"void main() { Tell(1 + \"a\"); }", "a.script:1: \"+\" doesn't take int and string"},
        {"void main() { { int i; } i++; }", "a.script:1: there is no variable \"i\""},
        {"int main() { if (1) return 1; }", "a.script:1: \"main\" can end without a result"},
        {"void main() { while (1) Later(0, { break; }); }", "a.script:1: this stands in no loop"},
        {"const int A = A; void main() { Tell(A); }", "a.script:1: this value is defined by itself"},
        {"void main() { Show(\"lamp\"); }", "a.script:1: there is no model \"lamp\""},
        {"void Use(string:style name = \"bell\") {} void main() { Use(); }",
         "a.script:1: there is no style \"bell\""},
        {"void main() { int self = 1; }", "a.script:1: \"self\" is a word of the language"},
        {"void Unused(int a, int a) {} void main() {}", "a.script:1: \"a\" is defined twice"},
        {"void Both(action a, action b) = 9;", "a.script:1: a command takes one action at most"},
        {R"(void main() { TellText("\t"); })",
         "a.script:1: a backslash stands before n, a quote or a backslash"},
        {"void main() { Tell(styles.bell); }", "a.script:1: the table styles has no row \"bell\""},
    };
    for (const auto& [script, complaint] : cases)
        EXPECT_EQ(ComplaintAbout(Sources(script)), complaint);
}

} // namespace
