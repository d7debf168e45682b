#pragma once

// An array whose storage is always exactly as long as its contents. Every change of the count allocates, so
// it suits the many small lists that are filled once, such as the children of a node.

#include <algorithm>
#include <cstdint>
#include <utility>

template <class T>
class TightList {
public:
    TightList() = default;
    TightList(const TightList& other) { *this = other; }
    TightList(TightList&& other) noexcept { *this = std::move(other); }
    ~TightList() { delete[] items; }

    TightList& operator=(const TightList& other) {
        if (this != &other) {
            allocate(other.count);
            std::copy(other.begin(), other.end(), items);
        }
        return *this;
    }

    TightList& operator=(TightList&& other) noexcept {
        std::swap(items, other.items);
        std::swap(count, other.count);
        return *this;
    }

    T& operator[](int index) { return items[index]; }
    const T& operator[](int index) const { return items[index]; }

    T* begin() { return items; }
    T* end() { return items + count; }
    const T* begin() const { return items; }
    const T* end() const { return items + count; }

    // Exactly n elements, of which as many as fit keep their values.
    void allocate(int n) {
        T* storage = n > 0 ? new T[n]() : nullptr;
        std::move(items, items + std::min(n, count), storage);
        delete[] items;
        items = storage;
        count = n;
    }

    void Add(T element) {
        allocate(count + 1);
        items[count - 1] = std::move(element);
    }

    void AddUnique(const T& element) {
        if (IndexOf(element) < 0)
            Add(element);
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
        allocate(count - 1);
    }

    T* items = nullptr;
    int32_t count = 0;
};
