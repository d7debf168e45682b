#pragma once

// The game's growable array. It holds its elements by value and grows to 16 slots, then doubles.
//
// A bad index or size raises an assertion, after which the program goes on: a bad index gives a dummy
// element, a bad size changes nothing. Allocate() may leave the capacity below the count; every operation
// then stays within the capacity.

#include "core/base/CExoDebug.h"

#include <algorithm>
#include <cstdint>
#include <memory>
#include <utility>

template <class T>
class CExoArrayList {
public:
    CExoArrayList() = default;
    CExoArrayList(const CExoArrayList& other) { *this = other; }
    CExoArrayList(CExoArrayList&& other) noexcept { *this = std::move(other); }

    // Assignment keeps the capacity.
    CExoArrayList& operator=(const CExoArrayList& other) {
        if (this != &other) {
            m_nCount = 0;
            for (const T& element : other)
                Add(element);
        }
        return *this;
    }

    CExoArrayList& operator=(CExoArrayList&& other) noexcept {
        std::swap(m_nCount, other.m_nCount);
        std::swap(m_nCapacity, other.m_nCapacity);
        std::swap(m_pData, other.m_pData);
        return *this;
    }

    int GetCount() const { return m_nCount; }
    int GetCapacity() const { return m_nCapacity; }
    T* GetData() { return m_pData.get(); }
    const T* GetData() const { return m_pData.get(); }

    T* begin() { return m_pData.get(); }
    T* end() { return m_pData.get() + Usable(); }
    const T* begin() const { return m_pData.get(); }
    const T* end() const { return m_pData.get() + Usable(); }

    T& operator[](int index) {
        if (!IsIndex(index))
            return Spare();
        return m_pData[index];
    }
    const T& operator[](int index) const { return const_cast<CExoArrayList&>(*this)[index]; }

    void Add(T element) {
        if (m_nCount > m_nCapacity) {
            Fail();
            m_nCount = m_nCapacity;
        }
        if (m_nCount == m_nCapacity)
            Allocate(m_nCapacity ? m_nCapacity * 2 : 16);
        m_pData[m_nCount++] = std::move(element);
    }

    void AddUnique(const T& element) {
        if (!Contains(element))
            Add(element);
    }

    // Makes the capacity n and leaves the count as it is.
    void Allocate(int n) {
        if (n <= 0)
            return Fail();
        auto data = std::make_unique<T[]>(n);
        std::move(begin(), begin() + std::min(n, Usable()), data.get());
        m_pData = std::move(data);
        m_nCapacity = n;
    }

    // 0 frees the array.
    void SetSize(int n) {
        if (n == 0) {
            m_pData.reset();
            m_nCapacity = 0;
        } else if (n > 0) {
            Allocate(n);
        } else {
            return Fail();
        }
        m_nCount = n;
    }

    // Before the element at the index; the count as index appends.
    void Insert(T element, int index) {
        if (index < 0 || index > Usable())
            return Fail();
        Add(std::move(element));
        std::rotate(begin() + index, end() - 1, end());
    }

    void DelIndex(int index) {
        if (!IsIndex(index))
            return;
        std::move(begin() + index + 1, end(), begin() + index);
        m_nCount = Usable() - 1;
    }

    // Removes the first equal element, and asserts unless there is exactly one.
    void Remove(T element) {
        const T* found = std::find(begin(), end(), element);
        if (found == end())
            return Fail();
        DelIndex(static_cast<int>(found - begin()));
        for (int more = Contains(element); more > 0; more--)
            Fail();
    }

    // How many elements are equal to this one.
    int Contains(const T& element) const { return static_cast<int>(std::count(begin(), end(), element)); }

    // Appends to `out` what the other list lacks. True when `out` then holds anything.
    bool Difference(const CExoArrayList& other, CExoArrayList& out) const {
        for (const T& element : *this) {
            if (!other.Contains(element))
                out.Add(element);
        }
        return out.m_nCount > 0;
    }

private:
    static void Fail() { CExoDebug::Assert(__LINE__, __FILE__, nullptr); }

    static T& Spare() {
        static T spare;
        return spare = T();
    }

    int Usable() const { return std::min(m_nCount, m_nCapacity); }

    bool IsIndex(int index) const {
        if (index >= 0 && index < Usable())
            return true;
        Fail();
        return false;
    }

    int32_t m_nCount = 0;
    int32_t m_nCapacity = 0;
    std::unique_ptr<T[]> m_pData;
};
