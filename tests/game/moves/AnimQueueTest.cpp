/*
 * Makes the same random calls on the ring and on a plain deque, and compares the two after each
 * call. The deque states the rules in their simplest form: EndOfRun finds where a protected run
 * behind the head stops, and Erase drops what a test selects from there on. Elements are told
 * apart by their move row, which holds the number of the call that made them. Contents reads those
 * numbers from the ring in playing order.
 */
#include "game/combat/moves/CCombatAdvAnimQueue.h"
#include "game/support/GameBench.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <deque>
#include <random>

namespace {

using Element = CCombatAnimationElement;
using Model = std::deque<Element>;

// Where the run of elements directly behind the head ends.
Model::iterator EndOfRun(Model& model, bool Element::*flag) {
    // The model must not be empty, or begin() + 1 is out of range. The head's own flag doesn't
    // matter: with flags 0, 1, 1, 0, 1 the result is the fourth element.
    return std::find_if(model.begin() + 1, model.end(), [&](const Element& e) { return !(e.*flag); });
}

void Erase(Model& model, Model::iterator from, auto test) {
    model.erase(std::remove_if(from, model.end(), test), model.end());
}

std::vector<int> Contents(const CCombatAdvAnimQueue& ring) {
    std::vector<int> numbers;
    // Starts at the head and wraps round, so with the head in the last slot, place 1 is slot 0.
    // Slots that aren't live are passed over, so gaps between elements make no difference.
    for (int place = 0; place < ring.Size; ++place) {
        if (const Element& element = ring.m_aElements[(ring.m_nHead + place) % ring.Size]; element.IsLive())
            numbers.push_back(element.m_nMoveRow);
    }
    return numbers;
}

} // namespace

TEST(AnimQueue, BehavesAsAListOfTenThroughRandomCalls) {
    const GameBench game;
    constexpr ElementKind Kinds[] = {ElementKind::Move, ElementKind::Move, ElementKind::Block,
                                     ElementKind::Evasion, ElementKind::Meta};
    // The seed is fixed and the numbers are used without a distribution, so a failure comes back
    // at the same call in the next run.
    std::mt19937 random(1);
    const auto coin = [&] { return random() % 2 == 0; };
    CCombatAdvAnimQueue ring;
    Model model;
    size_t longest = 0;

    for (int call = 0; call < 100'000; ++call) {
        const ElementKind kind = Kinds[random() % std::size(Kinds)];
        const bool first = coin(), second = coin(), third = coin();
        const auto ofKind = [&](const Element& e) { return e.m_nKind == kind; };
        // All branches but the last need a head, so an empty model gets 99, which adds. Otherwise
        // 9 to 23, that is 15 of 24 choices, add an element, which lets the queue fill up.
        const unsigned choice = model.empty() ? 99 : random() % 24;

        if (choice < 3) {
            ring.AdvanceQueue();
            model.pop_front();
        } else if (choice == 3) {
            ring.RemoveAllExceptHead(first);
            Erase(model, model.begin() + 1, [&](const Element& e) { return first || !e.IsMeta(); });
        } else if (choice == 4) {
            ring.RemoveAllExceptHeadAndFollowUps(first);
            Erase(model, EndOfRun(model, &Element::m_bFollowUp),
                  [&](const Element& e) { return first || !e.IsMeta(); });
        } else if (choice == 5) {
            ring.RemoveAllOfTypeButHead(kind);
            Erase(model, model.begin() + 1, ofKind);
        } else if (choice == 6) {
            // Here first lets the head go too if it is of another kind, second spares the
            // follow-ups directly behind the head, and third spares meta elements.
            ring.RemoveAllNotOfType(kind, first, second, third);
            Erase(model, second ? EndOfRun(model, &Element::m_bFollowUp) : model.begin() + 1,
                  [&](const Element& e) { return !ofKind(e) && !(third && e.IsMeta()); });
            // The head goes last, because the erasing above counts from it.
            if (first && !ofKind(model.front()))
                model.pop_front();
        } else if (choice == 7) {
            ring.RemoveAllNonComboNonBlockExceptHead();
            Erase(model, EndOfRun(model, &Element::m_bCombo),
                  [](const Element& e) { return e.m_nKind != ElementKind::Block && !e.IsMeta(); });
        } else if (choice == 8) {
            // The result tells whether the head is input based, not whether anything was removed.
            ASSERT_EQ(ring.RemoveLastInputBasedMoveAndFollowUpButNotHead(), model.front().m_bInputBased);
            // The search runs from the back and stops short of the head. With head, a (input
            // based), b (follow-up), c, it finds a; then a and b go and c stays.
            const auto last =
                std::find_if(model.rbegin(), model.rend() - 1, [](auto& e) { return e.m_bInputBased; });
            if (last != model.rend() - 1)
                model.erase(last.base() - 1,
                            std::find_if(last.base(), model.end(), [](auto& e) { return !e.m_bFollowUp; }));
        } else {
            const Element element{.m_nAnimation = 1,
                                  .m_nMoveRow = call,
                                  .m_nKind = kind,
                                  .m_bInputBased = first,
                                  .m_bCombo = second,
                                  .m_bFollowUp = third};
            ring.AddToQueue(element);
            // An eleventh element is refused, and so is a block while another one is queued, even
            // if that one is the head.
            if (model.size() < 10 && !(kind == ElementKind::Block && std::ranges::any_of(model, ofKind)))
                model.push_back(element);
        }

        std::vector<int> expected;
        for (const Element& element : model)
            expected.push_back(element.m_nMoveRow);
        // Ends the test at the first difference, since ring and model would drift further apart
        // with each later call.
        ASSERT_EQ(Contents(ring), expected) << "call " << call << ", choice " << choice;
        ASSERT_EQ(ring.m_Current.m_nMoveRow, model.empty() ? -1 : expected.front());
        ASSERT_EQ(ring.AfterHead().m_nMoveRow, model.size() < 2 ? -1 : expected[1]);
        ASSERT_EQ(ring.Holds(kind), std::ranges::any_of(model, ofKind));
        longest = std::max(longest, model.size());
    }
    // Shows that the random calls did fill the queue, without which the limit of ten would not
    // have been tried.
    EXPECT_EQ(longest, 10u);

    // No call above marks the head, so none leaves a ring whose slots are all marked.
    for (Element& element : ring.m_aElements)
        element = {.m_nAnimation = 1, .m_bRemoved = true};
    // The search for the next head has to end although there is no unmarked slot to find.
    ring.AdvanceQueue();
    EXPECT_EQ(ring.NumberOfAnimsPlaying(), 0);
}
