/*
 * Bakes a small conversation from its text source and checks that the loaded tree keeps its shape.
 * The tree holds entries and replies in two separate lists joined by index: starts lead to
 * entries, an entry's links to replies, and a reply's links back to entries. The first test walks
 * such links by hand. The second damages the baked file and checks that no link of a tree that
 * still loads points outside its list.
 */
#include "game/conversation/ConversationTree.h"

#include "game/BakedResources.h"

class Conversations : public BakedResources {
protected:
    void SetUp() override {
        SourceTexts sources = {{"words.texts", "leave \"Good night.\""},
                               {"teveth.objects", "waypoint teveth\n"},
                               {"teveth.conversation", R"(
bark "Off with you."
    if has_pole
say "Late, lad."
    female "Late, lass."
    de "Zu spät."
    label late
    speaker Teveth
    camera Close Left
    emotion 2
    seconds 1.5
    reply "What now?"
        number 7
        say "Three lamps."
            do give_pole
            say "Be quick."
    reply "Again?"
        goto late
            if has_pole
    reply leave
end give_pole
)"}};
        AddScripts(sources, {"has_pole", "give_pole"});
        Bake(sources);
    }

    // Takes an entry or a reply, since both have a text. Gender 1 gives the words after "female"
    // in the source.
    static std::string Words(const auto& line, unsigned char gender = 0) { return line.text.GetString(gender).CStr(); }
};

TEST_F(Conversations, ComeFromTheirTreeWithTheirWords) {
    const auto tree = ConversationTree::Load("teveth");
    ASSERT_TRUE(tree);
    ASSERT_EQ(tree->starts.size(), 2u);
    EXPECT_TRUE(tree->starts[0].oneLiner && tree->starts[0].condition == "has_pole");
    EXPECT_FALSE(tree->starts[1].oneLiner || tree->starts[1].condition.IsValid());
    EXPECT_TRUE(tree->endScript == "give_pole");

    const ConversationEntry& late = tree->entries[tree->starts[1].index];
    EXPECT_EQ(Words(late), "Late, lad.");
    EXPECT_EQ(Words(late, 1), "Late, lass.");
    EXPECT_NE(kit::ToText(baked.at("de/dialog.tlk")).find("Zu spät."), std::string::npos);
    EXPECT_STREQ(late.speaker.CStr(), "teveth");
    EXPECT_STREQ(late.cameraEntry.CStr(), "close left");
    // The source names no animation, so that field stays at -1.
    EXPECT_EQ(std::tuple(late.emotion, late.animation, late.minimumSeconds), std::tuple(2, -1, 1.5f));
    ASSERT_EQ(late.replies.size(), 3u);
    EXPECT_EQ(late.replies[0].designerNumber, 7);

    // The choice counts within the entry's own links, and the link's index then finds the reply in
    // the tree. A choice that isn't there makes at() throw, which fails the test.
    const auto reply = [&](const ConversationEntry& entry, int choice) -> const ConversationReply& {
        return tree->replies[entry.replies.at(choice).index];
    };
    const ConversationLink& answer = reply(late, 0).entries.at(0);
    EXPECT_TRUE(answer.action == "give_pole");
    // A say directly below another say has no reply between them in the source, so the tree joins
    // them by one without words.
    const ConversationReply& silence = reply(tree->entries[answer.index], 0);
    EXPECT_EQ(Words(silence), "");
    EXPECT_EQ(Words(tree->entries[silence.entries.at(0).index]), "Be quick.");

    // The goto becomes a link to the labelled entry itself, with a condition of its own, so the
    // index equals that of the second start.
    const ConversationLink& back = reply(late, 1).entries.at(0);
    EXPECT_TRUE(back.index == tree->starts[1].index && back.condition == "has_pole");
    EXPECT_EQ(Words(reply(late, 2)), "Good night.");
    EXPECT_TRUE(reply(late, 2).entries.empty());
    EXPECT_FALSE(ConversationTree::Load("missing"));
}

TEST_F(Conversations, NeverLeadNowhereWhenDamaged) {
    int refused = 0;
    ForEachDamaged("teveth.dlg", [&] {
        const auto tree = ConversationTree::Load("teveth");
        refused += !tree;
        if (!tree)
            return;
        // The cast would turn a negative index into a huge one, so a single comparison covers both
        // ends.
        const auto expectInside = [](const std::vector<ConversationLink>& links, const auto& lines) {
            for (const ConversationLink& link : links)
                EXPECT_LT(static_cast<size_t>(link.index), lines.size());
        };
        expectInside(tree->starts, tree->entries);
        for (const ConversationEntry& entry : tree->entries)
            expectInside(entry.replies, tree->replies);
        for (const ConversationReply& reply : tree->replies)
            expectInside(reply.entries, tree->entries);
    });
    // If nothing were refused, the damage might not have reached anything that Load checks.
    EXPECT_GT(refused, 0);
}
