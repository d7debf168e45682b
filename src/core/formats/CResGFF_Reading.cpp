// Finding structs, lists and fields, and reading their values.

#include "core/base/CExoDebug.h"
#include "core/formats/CResGFF.h"
#include "platform/ByteReader.h"

const GffStruct* CResGFF::Find(const CResStruct* handle) const {
    return handle ? m_structs.Find(handle->index) : nullptr;
}

// A single field has no block: data is its index, and the span views that member, so it lives no
// longer than owner. From two fields on, data is the offset of a block of indices. Callers compare
// the size with fieldCount to notice a block that can't be read.
std::span<const GffWord> CResGFF::FieldsOf(const GffStruct& owner) const {
    if (owner.fieldCount <= 1)
        return {&owner.data, owner.fieldCount};
    return m_fieldIndices.Words(owner.data, owner.fieldCount);
}

// Searches in the struct's order, so the first of several fields with one label wins.
CResGFF::Place CResGFF::FindByLabel(const CResStruct* owner, GffLabel label) const {
    const GffStruct* entry = Find(owner);
    if (!entry)
        return {};
    const auto fields = FieldsOf(*entry);
    for (uint32_t position = 0; position < fields.size(); ++position) {
        const GffField* field = m_fields.Find(fields[position]);
        const GffLabel* found = field ? m_labels.Find(field->label) : nullptr;
        // A bad field or label index ends the search, and the fields after it aren't looked at.
        if (!found)
            break;
        if (*found == label)
            return {position, field};
    }
    return {};
}

// Only a field that exists with another type causes a warning; a missing one is an ordinary
// result.
CResGFF::Place CResGFF::FindTyped(const CResStruct* owner, GffLabel label, uint32_t type) const {
    const Place place = FindByLabel(owner, label);
    if (!place.field || place.field->type == type)
        return place;
    CExoDebug::Warning(__LINE__, __FILE__, "CResGFF: The field has another type");
    return {};
}

// A list handle holds its owner and the field's position, not an offset. Looking the field up each
// time keeps the handle good after the list's block has moved.
const GffField* CResGFF::FindList(const CResList* list) const {
    const GffField* field = list ? GetField(&list->owner, list->field) : nullptr;
    return field && field->type == GffType::List ? field : nullptr;
}

std::span<const GffWord> CResGFF::ElementsOf(const GffField& list) const {
    const auto count = m_listIndices.Words(list.data, 1);
    if (count.empty())
        return {};
    // The elements start one word after the count. The sum is made in 64 bits so that an offset
    // near the 32-bit limit can't wrap round to the start of the section.
    return m_listIndices.Words(uint64_t{list.data} + sizeof(GffWord), count[0]);
}

std::span<const GffWord> CResGFF::ChildrenOf(const GffField* field) const {
    if (field && field->type == GffType::List)
        return ElementsOf(*field);
    // A struct field's data is the index of its one child, so it is viewed as a span of one. The
    // bool serves as the length, 1 or 0.
    return {field ? &field->data : nullptr, field && field->type == GffType::Struct};
}

int CResGFF::GetTopLevelStruct(CResStruct* top) const {
    if (!top)
        return 0;
    // The top-level struct has index 0, which is why CreateGFFFile adds it before any other.
    top->index = 0;
    return 1;
}

int CResGFF::GetStructFromStruct(CResStruct* out, const CResStruct* parent, GffLabel label) const {
    const GffField* field = FindTyped(parent, label, GffType::Struct).field;
    // Without a matching field, NotFound makes Give invalidate the handle and return 0.
    return Give(out, field ? field->data : GffWord(NotFound));
}

// An index outside the structs makes the handle invalid.
int CResGFF::Give(CResStruct* out, uint32_t index) const {
    if (!out)
        return 0;
    const bool exists = m_structs.Find(index);
    out->index = exists ? index : NotFound;
    return exists;
}

int CResGFF::GetList(CResList* out, const CResStruct* owner, GffLabel label) const {
    if (!out)
        return 0;
    *out = {};
    const auto [position, field] = FindTyped(owner, label, GffType::List);
    // A list whose count can't be read is treated as missing.
    if (!field || m_listIndices.Words(field->data, 1).empty())
        return 0;
    *out = {*owner, position};
    return 1;
}

// Counts the elements that can be read, which needn't be the count stored in the block.
uint32_t CResGFF::GetListCount(const CResList* list) const {
    const GffField* field = FindList(list);
    return field ? static_cast<uint32_t>(ElementsOf(*field).size()) : 0;
}

int CResGFF::GetListElement(CResStruct* out, const CResList* list, uint32_t index) const {
    const GffField* field = FindList(list);
    const auto elements = field ? ElementsOf(*field) : std::span<const GffWord>();
    return Give(out, index < elements.size() ? elements[index] : GffWord(NotFound));
}

int CResGFF::GetFieldCount(const CResStruct* owner) const {
    const GffStruct* entry = Find(owner);
    // An invalid handle gives -1, so it differs from a struct without fields, which gives 0.
    return entry ? static_cast<int>(FieldsOf(*entry).size()) : -1;
}

const GffField* CResGFF::GetField(const CResStruct* owner, uint32_t position) const {
    const GffStruct* entry = Find(owner);
    if (!entry)
        return nullptr;
    const auto fields = FieldsOf(*entry);
    return position < fields.size() ? m_fields.Find(fields[position]) : nullptr;
}

uint32_t CResGFF::GetFieldByLabel(const CResStruct* owner, GffLabel label) const {
    return FindByLabel(owner, label).position;
}

uint32_t CResGFF::GetFieldType(const CResStruct* owner, GffLabel label, uint32_t position) const {
    // The position matters only when the label is null.
    const GffField* field = label.IsNull() ? GetField(owner, position) : FindByLabel(owner, label).field;
    return field ? field->type : uint32_t{GffType::None};
}
