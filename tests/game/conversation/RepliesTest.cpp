/*
 * Tests the list of replies by itself, feeding it mouse and key events instead of running a
 * conversation. Asker offers five equal replies, notes the index of the chosen one and offers them
 * again at once, so a single gesture that answered twice would show in its answers. The aspect of
 * the screen decides the layout: two columns at 4:3, and at 16:9 a single one that has to scroll.
 */
#include "game/Game.h"
#include "game/conversation/IosDialogReplies.h"
#include "game/hud/CManagerVorlings.h"
#include "game/support/GameBench.h"

#include <gtest/gtest.h>

namespace {

constexpr float Square = 4.0f / 3, Wide = 16.0f / 9;

// Offers five replies again as soon as one is chosen.
class Asker : public CGuiPanel {
public:
    explicit Asker(float screenAspect)
        : CGuiPanel(&Gui())
        , aspect(screenAspect) {
        replies.m_pParent = this;
        replies.AddEvent(GuiEvent::Accept, this, &Asker::OnAnswer);
        Offer();
        replies.FitInto({20, 100, 600, 280});
    }

    void Offer() { replies.SetReplies(std::vector<CExoString>(5, "Yes."), aspect); }
    // The list is refilled while it is still reporting the last choice, so it has to bear that in
    // the middle of its own event.
    void OnAnswer(CGuiControl*, long) {
        answers.push_back(replies.m_nUserData);
        Offer();
    }
    // Presses 20 units inside the reply's corner. With down at 0 it is a plain tap, and a negative
    // value moves up.
    void Drag(int reply, int down) {
        const CGuiExtent box = replies.GetReplyExtent(true, reply);
        replies.HandleLMouseDown(box.left + 20, box.top + 20);
        replies.HandleMouseCapturedMovement(box.left + 20, box.top + 20 + down);
        replies.HandleLMouseUp();
    }

    float aspect;
    IosDialogReplies replies;
    std::vector<int64_t> answers;
};

TEST(Replies, GiveOneAnswerForEachTapOrAccept) {
    GameBench game;
    for (const float aspect : {Square, Wide}) {
        SCOPED_TRACE(aspect);
        Asker asker(aspect);
        // A movement of 10 units still counts as a tap, while 11 make a drag. So replies 1 and 2
        // are answered, and 0 is not.
        asker.Drag(1, 0);
        asker.Drag(2, -10);
        asker.Drag(0, -11);
        EXPECT_EQ(asker.replies.m_nScroll, aspect == Wide ? -11 : 0) << "Three rows fit, and five don't.";

        EXPECT_EQ(asker.replies.m_nSelected, 0) << "The keys go on where the mouse was.";

        asker.Offer();
        asker.replies.HandleLMouseDown(0, 0);
        asker.replies.HandleLMouseUp();
        EXPECT_EQ(asker.answers, (std::vector<int64_t>{1, 2})) << "A press beside them chooses none,";
        EXPECT_EQ(asker.replies.m_nSelected, 0) << "and leaves the one that looks chosen.";
        // One long press arrives as four events and may give just one answer, although the replies
        // are offered again at once.
        for (const long pressHoldRelease : {1, 3, 3, 2})
            asker.replies.HandleInputEvent(GuiEvent::Accept, pressHoldRelease);
        EXPECT_EQ(asker.answers, (std::vector<int64_t>{1, 2, 0}));
        EXPECT_TRUE(asker.replies.m_bActive);
    }

    using enum GuiEvent;
    // In two columns Down runs through 0, 2, 4, then 1, 3, and back to 0, while Left and Right
    // follow the numbers and wrap. A single column stops at both ends and ignores Left.
    const struct {
        float aspect;
        int from;
        GuiEvent direction;
        int to;
    } moves[] = {{Square, 4, Down, 1}, {Square, 1, Up, 4},    {Square, 3, Down, 0}, {Square, 0, Up, 3},
                 {Square, 0, Down, 2}, {Square, 4, Right, 0}, {Square, 0, Left, 4}, {Wide, 3, Down, 4},
                 {Wide, 4, Down, 4},   {Wide, 0, Up, 0},      {Wide, 2, Left, 2}};
    for (const auto& [aspect, from, direction, to] : moves) {
        Asker asker(aspect);
        asker.replies.m_nSelected = from;
        asker.replies.HandleInputEvent(direction, -1);
        EXPECT_EQ(asker.replies.m_nSelected, to) << "from " << from << " at " << aspect;
        const CGuiExtent box = asker.replies.GetReplyExtent(true, to);
        EXPECT_EQ(CGuiExtent::Intersection(box, asker.replies.GetContentFrame(true)), box)
            << to << " is in view";
    }
}

TEST(Replies, FilterTheirLineEnds) {
    // On one line each line end becomes two spaces, so three give six. Otherwise a run of three
    // shrinks to two, and one at the end is dropped.
    EXPECT_EQ(FilterString(true, "a\n\n\nb"), "a      b");
    EXPECT_EQ(FilterString(false, "a\n\n\nb\n"), "a\n\nb");
    // The result would be six characters long. Cut to fit into 5, it also loses the spaces that
    // would end it.
    EXPECT_EQ(FilterString(true, "abc\nd", 5), "abc");
}

} // namespace
