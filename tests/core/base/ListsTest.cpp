/*
 * Checks the containers and the block allocator, mostly at their limits: growth, bad positions,
 * shrinking and running empty. The array tests share a fixture that collects assertions, so misuse
 * can be counted instead of failing the test. Make and Contents turn lists from and into plain
 * values for comparing.
 */
#include "core/base/CExoArrayList.h"
#include "core/base/CExoLinkedList.h"
#include "core/base/CExoString.h"
#include "core/base/CFastMemoryManager.h"
#include "core/base/List.h"
#include "support/Diagnostics.h"

#include <gtest/gtest.h>

namespace {

// A new collector for each test, alive from before its first line to its end.
struct CExoArrayListTest : testing::Test {
    ExpectedAssertions assertions;
};

template <class T>
CExoArrayList<T> Make(std::initializer_list<T> elements) {
    CExoArrayList<T> list;
    for (const T& element : elements)
        list.Add(element);
    return list;
}

template <class T>
std::vector<T> Contents(const CExoArrayList<T>& list) {
    return {list.begin(), list.end()};
}

} // namespace

TEST_F(CExoArrayListTest, GrowsWhileAddingItsOwnElements) {
    CExoArrayList<CExoString> list;
    list.Add("a text that is long enough for the heap");
    // The argument is a reference into the list's own storage, and the list grows several times on
    // the way. Each time the element must be copied before the old storage goes. One and 16 more
    // make 17, which need 32 slots.
    for (int i = 0; i < 16; i++)
        list.Add(list[0]);
    EXPECT_EQ(list.GetCapacity(), 32);
    EXPECT_EQ(list.Contains(list[0]), 17);
    list.AddUnique(list[0]);
    EXPECT_EQ(list.GetCount(), 17);
    EXPECT_EQ(assertions.texts.size(), 0u);
}

TEST_F(CExoArrayListTest, InsertsAndRemovesInPlace) {
    auto list = Make({1, 2, 3});
    // Step by step: 0,1,2,3, then 0,1,2,3,4, as the position equal to the count appends. Remove
    // takes a value and leaves 0,1,3,4, DelIndex takes a position and leaves 1,3,4.
    list.Insert(0, 0);
    list.Insert(4, 4);
    list.Remove(2);
    list.DelIndex(0);
    EXPECT_EQ(Contents(list), (std::vector{1, 3, 4}));
    CExoArrayList<int> missing;
    // Collects the elements of this list that the other one lacks.
    EXPECT_TRUE(list.Difference(Make({3}), missing));
    EXPECT_EQ(Contents(missing), (std::vector{1, 4}));
    EXPECT_EQ(assertions.texts.size(), 0u);
}

TEST_F(CExoArrayListTest, MisuseAssertsAndStaysInside) {
    auto list = Make({5, 5, 7});
    // Seven misuses follow, and each asserts once. The writes outside the list must not touch its
    // elements.
    list[3] = 1;
    list[-1] = 1;
    list.DelIndex(3);
    list.Insert(1, 4);
    list.Allocate(0);
    list.SetSize(-1);
    list.Remove(9);
    EXPECT_EQ(assertions.texts.size(), 7u);
    EXPECT_EQ(Contents(list), (std::vector{5, 5, 7}));
    // Removes the first 5 and asserts because a second one remains.
    list.Remove(5); // one more is left
    EXPECT_EQ(assertions.texts.size(), 8u);
}

TEST_F(CExoArrayListTest, KeepsToTheSlotsAfterShrinking) {
    auto list = Make({0, 1, 2, 3, 4, 5});
    // Takes away slots but leaves the count at 6. Walking, searching and indexing must then stop
    // at the four slots that exist.
    list.Allocate(4);
    EXPECT_EQ(list.GetCount(), 6);
    EXPECT_EQ(Contents(list), (std::vector{0, 1, 2, 3}));
    EXPECT_EQ(list.Contains(5), 0);
    list[4] = 9;
    EXPECT_EQ(assertions.texts.size(), 1u);
    // Removing brings the count in line with the slots: 0,2,3 remain, and the 8 lands right behind
    // them.
    list.DelIndex(1);
    list.Add(8);
    EXPECT_EQ(Contents(list), (std::vector{0, 2, 3, 8}));
}

TEST(List, CopiesDeeplyAndFillsNewSlots) {
    List<List<int>> lists;
    lists.Add({});
    lists[0].Add(1);
    // The inner lists must be copied too, or the 2 added below would show up in the original.
    List<List<int>> copy = lists;
    copy[0].Add(2);
    EXPECT_EQ(lists[0].count, 1);
    EXPECT_EQ(copy[0][1], 2);
    // Slot 7 was never added, but slots beyond the count hold zero.
    EXPECT_EQ(lists[0].items[7], 0);
    copy.EnsureCapacity(20);
    // A request for 20 is rounded up to 32.
    EXPECT_EQ(copy.capacity, 32);
    copy.allocate(0);
    EXPECT_EQ(copy.items, nullptr);
}

TEST(CExoLinkedList, WalksBothWaysAndUnlinks) {
    int values[] = {0, 1, 2, 3};
    CExoLinkedList list;
    CExoLinkedListNode* two = list.AddTail(&values[2]);
    list.AddHead(&values[0]);
    list.AddBefore(&values[1], two);
    list.AddTail(&values[3]);
    // Gives back the stored pointer, not the node, and joins 1 and 3 together.
    EXPECT_EQ(list.Remove(two), &values[2]);

    CExoLinkedListNode* at = list.GetHead();
    EXPECT_EQ(list.GetAtPos(at), &values[0]);
    // Moves the position along and gives the value found there. Stepping back from the head gives
    // null and leaves the position null.
    EXPECT_EQ(list.GetNext(at), &values[1]);
    EXPECT_EQ(list.GetNext(at), &values[3]);
    EXPECT_EQ(list.GetPrev(at), &values[1]);
    EXPECT_EQ(list.GetPrev(at), &values[0]);
    EXPECT_EQ(list.GetPrev(at), nullptr);
    EXPECT_EQ(at, nullptr);

    while (list.GetCount())
        list.RemoveHead();
    EXPECT_EQ(list.RemoveHead(), nullptr);
    EXPECT_TRUE(!list.GetHead() && !list.GetTail());
}

TEST(CFastMemoryManager, KeepsBlocksApart) {
    CFastMemoryManager memory;
    std::vector<char*> blocks;
    // Odd and large sizes are mixed, so the alignment to 8 can't come from the sizes themselves.
    for (const int size : {10, 2000, 3, 1020, 7}) {
        blocks.push_back(static_cast<char*>(memory.Malloc(size)));
        EXPECT_EQ(reinterpret_cast<uintptr_t>(blocks.back()) % 8, 0u);
        // Fills the block with its own number, 1 to 5. A later block laid over the start of an
        // earlier one would show in the last loop.
        std::fill_n(blocks.back(), size, static_cast<char>(blocks.size()));
    }
    EXPECT_STREQ(memory.Strdup("text"), "text");
    for (size_t i = 0; i < blocks.size(); i++)
        EXPECT_EQ(*blocks[i], static_cast<char>(i + 1));
}
