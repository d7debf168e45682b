#pragma once

// One section of a GFF: borrowed from the bytes of a file, or, once something is written, memory of its own.

#include "core/formats/GffRecords.h"

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

template <class T>
class GffSection {
public:
    static_assert(alignof(T) == 1, "a borrowed section may start anywhere");

    uint32_t Count() const { return static_cast<uint32_t>(m_items.size()); }
    std::span<const std::byte> Bytes() const { return std::as_bytes(m_items); }

    // Null outside the section.
    const T* Find(uint32_t index) const { return index < m_items.size() ? &m_items[index] : nullptr; }

    void Borrow(std::span<const std::byte> bytes) {
        m_own = {};
        m_items = {reinterpret_cast<const T*>(bytes.data()), bytes.size() / sizeof(T)};
    }

    // Copies what was borrowed, with room for so many more. The functions below need this first.
    void MakeOwn(size_t room) {
        std::vector<T> own;
        own.reserve(m_items.size() + room);
        own.assign(m_items.begin(), m_items.end());
        Replace(std::move(own));
    }

    void Replace(std::vector<T> own) {
        m_own = std::move(own);
        m_items = m_own;
    }

    // The same entry, to be changed.
    T& Edit(const T* item) { return m_own[item - m_own.data()]; }
    std::span<T> Edit() { return m_own; }

    // Pointers into the section end with the next call.
    T* Extend(size_t count) {
        m_own.resize(m_own.size() + count);
        m_items = m_own;
        return m_own.data() + m_own.size() - count;
    }

private:
    std::span<const T> m_items;
    std::vector<T> m_own;
};

// A section that holds blocks of indices. A block that grows may have to move, and then leaves a hole.
class GffBlocks : public GffSection<std::byte> {
public:
    // The numbers from the offset on: as many as are wanted and stand inside the section.
    std::span<const GffWord> Words(uint64_t offset, uint32_t count) const {
        if (offset >= Count())
            return {};
        const auto bytes = Bytes().subspan(offset);
        return {reinterpret_cast<const GffWord*>(bytes.data()),
                std::min<size_t>(count, bytes.size() / sizeof(GffWord))};
    }

    // Adds a number to a block of `size` bytes: in place when it is the last one, else to a copy at the end.
    // Gives the block's new offset.
    uint32_t Append(uint32_t offset, uint32_t size, GffWord number);
    uint32_t AddBlock(GffWord number) { return Append(Count(), 0, number); }

    // Compacts the section to these blocks, in their order, and updates the offset of each.
    struct Block {
        GffWord* offset;
        uint32_t size;
    };
    void Pack(std::span<const Block> blocks);

    uint32_t unused = 0;
};
