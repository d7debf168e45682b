// The compilers of quests, conversations and state machines. What they accept is tested with the game's
// readers.

#include "BakerBench.h"

#include <gtest/gtest.h>

TEST(StorySources, AreRefusedWithFileAndLine) {
    const std::string quest = "name \"Q\"\ngroup 1\n  task 1 \"T\"\n";
    const struct {
        const char* file;
        std::string source;
        const char* complaint;
    } cases[] = {
        {"a.quest", quest + "    next 2", "4: there is no group 2"},
        {"a.quest", quest + "    next 2\ngroup 2\n  task 2 \"U\"",
         "5: the quest can't be finished: its last group needs \"next end\""},
        {"a.quest", quest + "group 2\n  task 1 \"U\"", "5: there is a task 1 already"},
        {"a.quest", quest + "group 2", "4: a group needs a task"},
        {"a.quest", quest + "summary lost", "4: there is no text \"lost\""},
        {"a.quest", quest + "    after \"A\"\n      next end",
         "5: only variants of its words may stand under \"after\""},
        {"a.conversation", "say \"A\"\n  if lost\n  do lost", "2: there is no script \"lost\""},
        {"a.conversation", "say \"A\"\n  speaker lost", "2: there is no tag \"lost\""},
        {"a.conversation", "say \"A\"\n  voice lost", "2: there is no sound \"lost\""},
        {"a.conversation", "say \"A\"\n  goto lost", "2: there is no label \"lost\""},
        {"a.conversation", "say \"A\"\n  es \"B\"",
         "2: \"es\" means nothing here, and is none of the languages"},
        {"a.conversation", "reply \"A\"",
         "1: the player can't reply here: somebody must say something first"},
        {"a.conversation", "bark \"A\"\n  reply \"B\"", "2: a \"bark\" has no \"reply\""},
        {"a.conversation", "say \"A\"\n  reply \"B\"\n  say \"C\"",
         "3: a line is followed either by replies or by more lines, not by both"},
        {"a.machine", "state a\n  on open b", "2: there is no state \"b\""},
        {"a.machine", "state a\n  on open a\n  on OPEN a", "3: this state has a move on \"OPEN\" already"},
        {"a.machine", "state a\n  on open a\n    script lost", "3: there is no script \"lost\""},
        {"a.machine", "state a\n  animation lost", "2: there is no animation \"lost\""},
        {"a.texts", "a 910050 \"A\"\n  sound 1", "2: a text with so high a number can't have a sound"},
        {"a.texts", "a \"A\"\n  de \"\u0141\"", "2: there is no letter \"\u0141\" in any font"},
        {"a.texts", "a \"<< <CUSTOM12> <Name>\"\n  female \"<name>\"",
         "2: there is no token \"<name>\" in the table stringtokens"},
        {"a.texts", "a \"1 < 2\"", "1: there is no token \"< 2\" in the table stringtokens"},
    };
    // All cases share the same surroundings: one extra language, de, no fonts, and Name as the
    // only token in the table. Names of moves ignore case, as "on OPEN" clashes with "on open",
    // but tokens don't, as <name> is refused beside <Name>.
    for (const auto& [file, source, complaint] : cases)
        EXPECT_EQ(ComplaintAbout({{file, source},
                                  {"dialog.talk", "languages de"},
                                  {"no.fonts", ""},
                                  {"stringtokens.table", "columns Token\n0 - Name"}}),
                  std::string(file) + ":" + complaint);
}

TEST(StorySources, AConditionMustGiveAnAnswer) {
    const auto complaintAbout = [](const char* script) {
        return ComplaintAbout({{"a.conversation", "say \"A\"\n  if b\n  do b"},
                               {"b.script", script},
                               {"game.commands", ""},
                               {"dialog.talk", ""}});
    };
    EXPECT_EQ(complaintAbout("int main() { return 1; }"), "accepted");
    EXPECT_EQ(complaintAbout("void main() {}"),
              "a.conversation:2: the script \"b\" gives no answer: it must begin at \"int main()\"");
}

TEST(StorySources, AScriptNamesTasksThatTheQuestHas) {
    // The types in game.commands, such as string:quest and int:task, tell the compiler which
    // arguments name parts of a quest. The quest here holds just group 2 with task 20.
    const auto complaintAbout = [](const std::string& arguments) {
        return ComplaintAbout(
            {{"a.quest", "name \"Q\"\ngroup 2\n  task 20 \"T\"\n  next end"},
             {"b.script", "const int LAST = 21; void main() { Complete(" + arguments + "); }"},
             {"game.commands", "void Complete(string:quest quest, int:group group, int:task task) = 1;"},
             {"dialog.talk", ""}});
    };
    EXPECT_EQ(complaintAbout("\"A\", 2, 20"), "accepted");
    // Accepted although the quest has neither a group 0 nor a task 19, while the same sum beside
    // group 3 is refused for its group.
    EXPECT_EQ(complaintAbout("\"A\", 0, 10 + 9"), "accepted");
    EXPECT_EQ(complaintAbout("\"A\", 3, 10 + 9"), "b.script:1: there is no group \"a 3\"");
    EXPECT_EQ(complaintAbout("\"C\", 2, 20"), "b.script:1: there is no quest \"c\"");
    // A named constant is followed to its value, 21, before the task is looked up. The complaint
    // names the quest in small letters, then the group and the task.
    EXPECT_EQ(complaintAbout("\"A\", 2, LAST"), "b.script:1: there is no task \"a 2 21\"");
}

// Saved games hold these numbers, so they must also outlast changes of the baker.
TEST(StorySources, KeepTheNumbersOfTheirTextsWhenOthersAreAdded) {
    // The sources are taken by value, because the text file that every bake here needs is added to
    // them.
    const auto numbered = [](SourceTexts sources) {
        sources["dialog.talk"] = "";
        return kit::ToText(BakeTexts(sources).at("dialog.tlk_touch"));
    };
    const std::string named = "late \"Late\"\n touch \"named\"\n";
    const std::string said = "say \"Hm.\"\n touch \"said\"\n";
    // The lines are ordered by number, not by file or name. These numbers are fixed on purpose: if
    // they have to be edited to make the test pass, the numbering has changed.
    const std::string expected = R"(139157,"named"
170564,"said"
193139,"done"
)";
    EXPECT_EQ(numbered({{"b.texts", named},
                        {"b.conversation", said},
                        {"b.quest", "name \"Q\"\ngroup 1\n task 7 \"T\"\n"
                                    "  after \"A\"\n   touch \"done\"\n next end"}}),
              expected);
    // Nearly everything around the three texts changes: files are renamed or moved to a folder,
    // other texts come before them, a second "Hm." follows, and the quest's group becomes 2 and
    // its words "Reworded". Task 7 and the names of the texts stay, and so must the numbers.
    EXPECT_EQ(
        numbered({{"a.texts", "early \"Early\"\n" + named},
                  {"b.conversation", "bark \"Ho.\"\n" + said + " say \"Hm.\""},
                  {"moved/b.quest", "name \"Q\"\ngroup 2\n task 8 \"U\"\n  after \"B\"\n"
                                    " task 7 \"T\"\n  after \"Reworded\"\n   touch \"done\"\n next end"}}),
        expected);
}

// By chance two names may give the same number.
TEST(StorySources, ThousandsOfTextsMoveNoOtherThanTheOneInWhosePlaceTheyCome) {
    // Bakes count texts, each with its own number as words and as touch name, and returns which
    // number each was given.
    const auto numbersOf = [](int first, int count) {
        std::string texts;
        for (int text = first; text < first + count; ++text)
            texts += "t" + std::to_string(text) + " \"" + std::to_string(text) + "\"\n touch \"" +
                     std::to_string(text) + "\"\n";
        std::istringstream lines(
            kit::ToText(BakeTexts({{"dialog.talk", ""}, {"a.texts", texts}}).at("dialog.tlk_touch")));
        std::map<std::string, std::string> numbers;
        for (std::string line; std::getline(lines, line);)
            numbers[line.substr(line.find(','))] = line.substr(0, line.find(','));
        // The keys keep the comma and the quotes, as in ,"1623", and the values are the digits in
        // front of the comma.
        return numbers;
    };
    const auto all = numbersOf(0, 10000), allButOne = numbersOf(1, 9999);
    EXPECT_EQ(all.size(), 10000u);
    // Without text 0, at most one other text may change its number, namely one that had to give
    // way to it. Every key of allButOne is also in all, so at() can't throw.
    EXPECT_LE(
        std::ranges::count_if(allButOne, [&](const auto& text) { return all.at(text.first) != text.second; }),
        1);
    // Baked alone, text 1623 gets the number that it would have without company. In the larger
    // bake it comes before text 8000, which must then be given a different one.
    EXPECT_NE(numbersOf(1623, 1).at(",\"1623\""), numbersOf(0, 8001).at(",\"8000\"")) << "these two collide";
}
