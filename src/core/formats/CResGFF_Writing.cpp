// Adding structs, lists and fields.

#include "core/formats/CResGFF.h"

// Adds a word to a block and returns the block's offset, which callers must store because the
// block may move. With 20 bytes in the section, an 8-byte block at 0 is copied to 20, its old 8
// bytes become unused, and the number lands at 28.
uint32_t GffBlocks::Append(uint32_t offset, uint32_t size, GffWord number) {
    if (uint64_t{offset} + size != Count()) {
        std::byte* copy = Extend(size);
        // Bytes() is asked for only after Extend, which may move the buffer.
        std::memcpy(copy, Bytes().data() + offset, size);
        offset = Count() - size;
        unused += size;
    }
    std::memcpy(Extend(sizeof(number)), &number, sizeof(number));
    return offset;
}

int CResGFF::CreateGFFFile(CResStruct* top, const CExoString& fileType) {
    if (!top)
        return 0;
    *top = {};
    // Checked before Forget, so a type that is too short leaves the present content alone.
    if (fileType.GetLength() < static_cast<int>(sizeof(m_header.fileType)))
        return 0;
    Forget();
    InitializeForWriting();
    std::memcpy(m_header.fileType, fileType.CStr(), sizeof(m_header.fileType));
    std::memcpy(m_header.version, GffVersion, sizeof(m_header.version));
    return Give(top, AddStruct(0xFFFFFFFF));
}

uint32_t CResGFF::AddStruct(uint32_t id) {
    *m_structs.Extend(1) = {id, NotFound, 0};
    return m_structs.Count() - 1;
}

uint32_t CResGFF::AddLabel(GffLabel label) {
    // Equal labels share one entry. The search begins with the latest.
    for (uint32_t index = m_labels.Count(); index-- > 0;) {
        if (*m_labels.Find(index) == label)
            return index;
    }
    *m_labels.Extend(1) = label;
    return m_labels.Count() - 1;
}

GffField* CResGFF::AddField(const CResStruct* handle, GffLabel label, uint32_t type) {
    if (m_state == State::Borrowed)
        InitializeForWriting();
    if (!Find(handle) || label.IsNull())
        return nullptr;
    GffStruct& owner = m_structs.Edit(Find(handle));
    const uint32_t count = owner.fieldCount, index = m_fields.Count();
    if (FieldsOf(owner).size() < count)
        return nullptr;

    // The second field turns data from a field index into a block offset: with field 7 present and
    // 12 added, the block starts as {7} and Append makes it {7, 12}.
    if (count == 1)
        owner.data = m_fieldIndices.AddBlock(owner.data);
    if (count > 0)
        owner.data = m_fieldIndices.Append(owner.data, count * sizeof(GffWord), index);
    else
        owner.data = index;
    ++owner.fieldCount;

    GffField* field = m_fields.Extend(1);
    *field = {type, AddLabel(label), NotFound};
    return field;
}

int CResGFF::AddStructToStruct(CResStruct* out, const CResStruct* parent, GffLabel label, uint32_t id) {
    // Stores the index that AddStruct hands out next. If the field is refused, no struct is added.
    const int added = WriteInline(parent, label, GffType::Struct, m_structs.Count());
    return Give(out, added ? AddStruct(id) : NotFound);
}

int CResGFF::AddList(CResList* out, const CResStruct* owner, GffLabel label) {
    // The offset is where AddBlock puts the new block, which holds just a count of 0.
    if (!WriteInline(owner, label, GffType::List, m_listIndices.Count()))
        return 0;
    m_listIndices.AddBlock(0);
    return GetList(out, owner, label);
}

int CResGFF::AddListElement(CResStruct* out, const CResList* list, uint32_t id) {
    if (m_state == State::Borrowed)
        InitializeForWriting();
    const GffField* field = FindList(list);
    const auto count = field ? m_listIndices.Words(field->data, 1) : std::span<const GffWord>();
    if (count.empty() || ElementsOf(*field).size() < count[0])
        return Give(out, NotFound);

    // Copied out now, because count views the section that Append may move. The new count is also
    // the old block's length in words, as the count takes one itself.
    const GffWord newCount = count[0] + 1, index = AddStruct(id);
    GffWord& block = m_fields.Edit(field).data;
    block = m_listIndices.Append(block, newCount * sizeof(GffWord), index);
    // Append carried the old count along, so it is updated at the block's new place.
    std::memcpy(&m_listIndices.Edit()[block], &newCount, sizeof(newCount));
    return Give(out, index);
}
