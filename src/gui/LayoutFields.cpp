/*
 * Reads the fields of one layout struct through CResGFF and guards what comes back. The readers
 * pass their default down, and m_found only takes the parser's report of whether the field was
 * there; nothing here looks at it. Struct wraps a child in a reader of its own, so nested structs
 * are read in the same way.
 */
#include "gui/LayoutFields.h"

#include <algorithm>
#include <cmath>

std::optional<CResStruct> LayoutFields::FindStruct(GffLabel label) const {
    CResStruct child;
    return m_layout->GetStructFromStruct(&child, &m_fields, label) ? std::optional(child) : std::nullopt;
}

std::optional<LayoutFields> LayoutFields::Struct(GffLabel label) const {
    const auto child = FindStruct(label);
    return child ? std::optional(LayoutFields(m_layout, *child)) : std::nullopt;
}

int32_t LayoutFields::Int(GffLabel label, int32_t otherwise) const {
    return m_layout->ReadFieldINT(&m_fields, label, m_found, otherwise);
}

int32_t LayoutFields::Units(GffLabel label) const {
    // A value of 40000 comes back as 32767, so that sums of a few such numbers stay far inside 32
    // bits.
    return std::clamp<int32_t>(Int(label), INT16_MIN, INT16_MAX);
}

uint32_t LayoutFields::Dword(GffLabel label, uint32_t otherwise) const {
    return m_layout->ReadFieldDWORD(&m_fields, label, m_found, otherwise);
}

uint8_t LayoutFields::Byte(GffLabel label, uint8_t otherwise) const {
    return m_layout->ReadFieldBYTE(&m_fields, label, m_found, otherwise);
}

float LayoutFields::Float(GffLabel label, float otherwise) const {
    const float value = m_layout->ReadFieldFLOAT(&m_fields, label, m_found, otherwise);
    return std::isfinite(value) ? value : otherwise;
}

Vector LayoutFields::Color(GffLabel label, const Vector& otherwise) const {
    const Vector color = m_layout->ReadFieldVector(&m_fields, label, m_found, otherwise);
    const auto limit = [](float channel) { return std::clamp(channel, -1.0f, 1.0f); };
    // A NaN gives the whole default, because clamp would let it through, while an infinite channel
    // just ends at 1 or -1.
    return IsNan(color) ? otherwise : Vector{limit(color.x), limit(color.y), limit(color.z)};
}

CResRef LayoutFields::Name(GffLabel label, const CResRef& otherwise) const {
    return m_layout->ReadFieldCResRef(&m_fields, label, m_found, otherwise);
}

CExoString LayoutFields::Text(GffLabel label) const {
    return m_layout->ReadFieldCExoString(&m_fields, label, m_found, {});
}
