#pragma once

// The engine's growable array: 8 slots at first, then doubling, without bounds checks. New slots hold the
// element's default value. A caller who shrinks the storage with allocate() must set the count too.

#include <algorithm>
#include <cstdint>
#include <utility>

template <class T>
class List {
public:
    List() = default;
    List(const List& other) { *this = other; }
    List(List&& other) noexcept { *this = std::move(other); }
    ~List() { delete[] items; }

    List& operator=(const List& other) {
        if (this != &other) {
            count = 0;
            allocate(other.count);
            count = other.count;
            for (int i = 0; i < count; ++i)
                items[i] = other.items[i];
        }
        return *this;
    }

    List& operator=(List&& other) noexcept {
        std::swap(items, other.items);
        std::swap(count, other.count);
        std::swap(capacity, other.capacity);
        return *this;
    }

    T& operator[](int index) { return items[index]; }
    const T& operator[](int index) const { return items[index]; }

    T* begin() { return items; }
    T* end() { return items + count; }
    const T* begin() const { return items; }
    const T* end() const { return items + count; }

    // Storage for exactly n elements, with as many of the old ones as fit. The count stays.
    void allocate(int n) {
        T* storage = n > 0 ? new T[n]() : nullptr;
        if (const int kept = std::min({n, count, capacity}); storage && kept > 0)
            std::move(items, items + kept, storage);
        delete[] items;
        items = storage;
        capacity = n;
    }

    void EnsureCapacity(int n) {
        if (capacity >= n)
            return;
        int larger = capacity ? capacity * 2 : 8;
        while (larger < n)
            larger *= 2;
        allocate(larger);
    }

    void Add(T element) {
        EnsureCapacity(count + 1);
        items[count++] = std::move(element);
    }

    void AddUnique(const T& element) {
        if (IndexOf(element) < 0)
            Add(element);
    }

    void Insert(T element, int index) {
        Add(std::move(element));
        std::rotate(items + index, items + count - 1, items + count);
    }

    // The first equal element, or -1.
    int IndexOf(const T& element) const {
        const T* found = std::find(begin(), end(), element);
        return found == end() ? -1 : static_cast<int>(found - begin());
    }

    void Remove(const T& element) {
        if (const int index = IndexOf(element); index >= 0)
            DelIndex(index);
    }

    void DelIndex(int index) {
        std::move(items + index + 1, items + count, items + index);
        count--;
    }

    T* items = nullptr;
    int32_t count = 0;
    int32_t capacity = 0;
};
