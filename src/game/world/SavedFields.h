#pragma once

// One struct of a save or a template, with the rule that all of them follow: a field that holds its usual
// value isn't written, and a field that is missing is read as its usual value.
//
// The type of the value chooses the type of the field: uint8_t is a BYTE, uint16_t a WORD, uint32_t and
// CObjectId a DWORD, int32_t and bool an INT, and an enumeration what its underlying type is.

#include "core/formats/CResGFF.h"
#include "game/world/CObjectId.h"

#include <type_traits>
#include <vector>

class SavedFields {
public:
    // The file must outlive this.
    SavedFields(CResGFF* file, const CResStruct* fields)
        : m_file(file)
        , m_struct(*fields) {}

    // The top-level struct. That of a file that isn't loaded has no fields.
    static SavedFields Top(CResGFF& file);

    CResGFF* File() const { return m_file; }
    CResStruct* Struct() { return &m_struct; }

    // False for a struct that is missing, or couldn't be added.
    bool Exists() const { return m_struct.index != CResStruct().index; }
    bool Has(GffLabel label) const { return m_file->GetFieldType(&m_struct, label) != GffType::None; }

    // The usual value unless another is given: 0 or empty. For an object's id too it is 0.
    template <class T>
    static T Zero() {
        return static_cast<T>(FieldOf<T>());
    }

    template <class T>
    void Write(GffLabel label, const T& value, const std::type_identity_t<T>& usual = Zero<T>()) {
        if (!(value == usual))
            Put(label, static_cast<FieldOf<T>>(value));
    }
    template <class T>
    void WriteAlways(GffLabel label, const T& value) {
        Put(label, static_cast<FieldOf<T>>(value));
    }
    template <class T>
    void Read(GffLabel label, T& value, const std::type_identity_t<T>& usual = Zero<T>()) const {
        value = Value<T>(label, usual);
    }
    template <class T>
    T Value(GffLabel label, const T& usual = Zero<T>()) const {
        return static_cast<T>(Get(label, static_cast<FieldOf<T>>(usual)));
    }
    // A text that has neither a reference nor words isn't written.
    void WriteText(GffLabel label, const CExoLocString& text);
    CExoLocString Text(GffLabel label) const;

    // For a class that lists its fields once, as calls of `visit(label, member)`, and both saves and loads by
    // that list.
    auto Writer() const {
        return [fields = *this](GffLabel label, const auto& value) mutable { fields.Write(label, value); };
    }
    auto Reader() const {
        return [fields = *this](GffLabel label, auto& value) { fields.Read(label, value); };
    }

    SavedFields AddStruct(GffLabel label, uint32_t structId);
    // Adds a list of this many structs, and gives them.
    std::vector<SavedFields> AddList(GffLabel label, size_t count, uint32_t structId);
    // A struct that is missing has no fields, and a list that is missing no elements.
    SavedFields GetStruct(GffLabel label) const;
    std::vector<SavedFields> GetList(GffLabel label) const;

    // A list whose structs hold one field each.
    template <class Values>
    void WriteValues(GffLabel list, uint32_t structId, GffLabel field, const Values& values) {
        auto value = values.begin();
        for (SavedFields& element : AddList(list, values.size(), structId))
            element.Write(field, *value++);
    }
    template <class T>
    std::vector<T> ReadValues(GffLabel list, GffLabel field) const {
        std::vector<T> values;
        for (const SavedFields& element : GetList(list))
            element.Read(field, values.emplace_back());
        return values;
    }

private:
    template <class T>
    static auto AsField() {
        if constexpr (std::is_enum_v<T>)
            return std::underlying_type_t<T>();
        else if constexpr (std::is_same_v<T, bool>)
            return int32_t();
        else if constexpr (std::is_same_v<T, CObjectId>)
            return uint32_t();
        else
            return T();
    }
    template <class T>
    using FieldOf = decltype(AsField<T>());

    void Put(GffLabel label, uint8_t value);
    void Put(GffLabel label, uint16_t value);
    void Put(GffLabel label, uint32_t value);
    void Put(GffLabel label, uint64_t value);
    void Put(GffLabel label, int32_t value);
    void Put(GffLabel label, float value);
    void Put(GffLabel label, const CExoString& value);
    void Put(GffLabel label, const CResRef& value);

    uint8_t Get(GffLabel label, uint8_t usual) const;
    uint16_t Get(GffLabel label, uint16_t usual) const;
    uint32_t Get(GffLabel label, uint32_t usual) const;
    uint64_t Get(GffLabel label, uint64_t usual) const;
    int32_t Get(GffLabel label, int32_t usual) const;
    float Get(GffLabel label, float usual) const;
    CExoString Get(GffLabel label, const CExoString& usual) const;
    CResRef Get(GffLabel label, const CResRef& usual) const;

    CResGFF* m_file;
    CResStruct m_struct;
};
