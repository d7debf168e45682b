/*
 * Checks that a pointer enters itself once in the watcher list of its target, leaves it when it is
 * pointed elsewhere or destroyed, and reads null after the target has died.
 */
#include "core/base/SafePointer.h"
#include "core/base/TightList.h"

#include <gtest/gtest.h>

#include <memory>

namespace {

struct Watched : SafePointerList<Watched> {};

} // namespace

TEST(SafePointer, StandsOnceInTheListOfWhatItWatches) {
    Watched first, second;
    {
        SafePointer<Watched> pointer = &first;
        pointer = &first;
        EXPECT_EQ(1, first.WatcherCount());
        pointer = &second;
        EXPECT_EQ(0, first.WatcherCount());
        EXPECT_EQ(1, second.WatcherCount());
    }
    EXPECT_EQ(0, second.WatcherCount());
}

TEST(SafePointer, ReadsNullAfterItsObjectHasDiedWhereverAListHasMovedIt) {
    auto object = std::make_unique<Watched>();
    TightList<SafePointer<Watched>> pointers;
    for (int count = 0; count < 3; ++count)
        pointers.Add(object.get());
    // Removing index 1 of 3 makes the pointer behind it move, and its entry with the object must
    // follow.
    pointers.DelIndex(1);
    EXPECT_EQ(2, object->WatcherCount());

    object.reset();
    for (const SafePointer<Watched>& pointer : pointers)
        EXPECT_EQ(nullptr, pointer.Get());
}
