/*
 * Copies kit trees into a CResGFF struct and reads them back out through the same class. WriteTree
 * passes the fields of a struct to WriteField one by one, and WriteField goes back to WriteTree
 * for a nested struct or a list element. ReadTree and ReadField call each other in the same way,
 * but the tree they are given is only a pattern that says which labels and types to ask for.
 * Integers travel in the number of a field, floats in its array, and strings, names and raw bytes
 * in its text.
 */
#include "core/formats/GffTrees.h"

#include <algorithm>

namespace {

// Struct and List recurse through WriteTree, and every level has its own handles, so an inner
// struct can't overwrite the handle of an outer one.
void WriteField(CResGFF& gff, const CResStruct& owner, const kit::GffField& field) {
    const char* label = field.label.c_str();
    // The names stand for the places 0 to 3. A float uses the first, a vector the first three.
    const auto& [x, y, z, w] = field.floats;
    CResStruct child;
    CResList list;
    switch (field.type) {
    case kit::GffType::Byte:
        // The casts cut the number down to the width of the field: 300 would be stored as the byte
        // 44 and come back as 44.
        gff.WriteFieldBYTE(&owner, static_cast<uint8_t>(field.number), label);
        break;
    case kit::GffType::Char:
        gff.WriteFieldCHAR(&owner, static_cast<int8_t>(field.number), label);
        break;
    case kit::GffType::Word:
        gff.WriteFieldWORD(&owner, static_cast<uint16_t>(field.number), label);
        break;
    case kit::GffType::DWord:
        gff.WriteFieldDWORD(&owner, static_cast<uint32_t>(field.number), label);
        break;
    case kit::GffType::Int:
        gff.WriteFieldINT(&owner, static_cast<int32_t>(field.number), label);
        break;
    case kit::GffType::DWord64:
        gff.WriteFieldDWORD64(&owner, static_cast<uint64_t>(field.number), label);
        break;
    case kit::GffType::Float:
        gff.WriteFieldFLOAT(&owner, x, label);
        break;
    case kit::GffType::String:
        gff.WriteFieldCExoString(&owner, field.text.c_str(), label);
        break;
    case kit::GffType::Name:
        gff.WriteFieldCResRef(&owner, field.text.c_str(), label);
        break;
    case kit::GffType::Void:
        // The size is passed along, so zero bytes inside the text are part of the data.
        gff.WriteFieldVOID(&owner, field.text.data(), static_cast<uint32_t>(field.text.size()), label);
        break;
    case kit::GffType::Quaternion:
        gff.WriteFieldQuaternion(&owner, {x, y, z, w}, label); // the file's order is w, x, y, z
        break;
    case kit::GffType::Vector:
        gff.WriteFieldVector(&owner, {x, y, z}, label);
        break;
    case kit::GffType::Localized: {
        CExoLocString text(static_cast<uint32_t>(field.number));
        text.m_sText = field.text.c_str();
        gff.WriteFieldCExoLocString(&owner, text, label);
        break;
    }
    case kit::GffType::Struct:
        // The child has to be added first, since this call fills the handle that WriteTree then
        // writes to. A Struct field needs at least one entry in its children.
        gff.AddStructToStruct(&child, &owner, label, field.children[0].id);
        WriteTree(gff, child, field.children[0]);
        break;
    case kit::GffType::List:
        // The list is added even when the field has no children, which leaves an empty list in the
        // file.
        gff.AddList(&list, &owner, label);
        for (const auto& element : field.children) {
            // One handle serves for all elements: by the time it is set again, the tree of the
            // element before is complete.
            gff.AddListElement(&child, &list, element.id);
            WriteTree(gff, child, element);
        }
        break;
    }
}

// `found` tells whether the struct has the field; its children are read after the pattern of the given one.
kit::GffField ReadField(const CResGFF& gff, const CResStruct& owner, const kit::GffField& like, int& found) {
    const char* label = like.label.c_str();
    // Label and type are set before anything is read, so a field that was found can equal its
    // pattern as a whole.
    kit::GffField field{.label = like.label, .type = like.type};
    const auto child = [&](const CResStruct& handle, const kit::GffStruct& pattern) {
        field.children.push_back(ReadTree(gff, handle, pattern));
    };
    CResStruct handle;
    CResList list;
    switch (like.type) {
    case kit::GffType::Byte:
        field.number = gff.ReadFieldBYTE(&owner, label, found, 0);
        break;
    case kit::GffType::Char:
        field.number = gff.ReadFieldCHAR(&owner, label, found, 0);
        break;
    case kit::GffType::Word:
        field.number = gff.ReadFieldWORD(&owner, label, found, 0);
        break;
    case kit::GffType::DWord:
        field.number = gff.ReadFieldDWORD(&owner, label, found, 0);
        break;
    case kit::GffType::Int:
        field.number = gff.ReadFieldINT(&owner, label, found, 0);
        break;
    case kit::GffType::DWord64:
        // The cast keeps the bits: a value from 2^63 upwards becomes negative here, and WriteField
        // turns it back with the opposite cast.
        field.number = static_cast<int64_t>(gff.ReadFieldDWORD64(&owner, label, found, 0));
        break;
    case kit::GffType::Float:
        field.floats[0] = gff.ReadFieldFLOAT(&owner, label, found, 0);
        break;
    case kit::GffType::String:
        field.text = gff.ReadFieldCExoString(&owner, label, found, "").CStr();
        break;
    case kit::GffType::Name:
        // Names are compared in lower case, so a pattern needs lower case names to equal what is
        // read.
        field.text =
            CExoString(gff.ReadFieldCResRef(&owner, label, found, "").GetResRefStr()).LowerCase().CStr();
        break;
    case kit::GffType::Void:
        // The text must have its full size before the next call, which writes straight into its
        // buffer.
        field.text.resize(gff.GetFieldVOIDSize(&owner, label));
        gff.ReadFieldVOID(&owner, field.text.data(), static_cast<uint32_t>(field.text.size()), label, found,
                          nullptr);
        break;
    case kit::GffType::Quaternion: {
        const Quaternion q = gff.ReadFieldQuaternion(&owner, label, found, {});
        // The first place holds w, which matches the order in which WriteField passes the four
        // floats on.
        field.floats = {q.w, q.x, q.y, q.z};
        break;
    }
    case kit::GffType::Vector: {
        const Vector v = gff.ReadFieldVector(&owner, label, found, {});
        field.floats = {v.x, v.y, v.z};
        break;
    }
    case kit::GffType::Localized: {
        const CExoLocString text = gff.ReadFieldCExoLocString(&owner, label, found, CExoLocString(7u));
        // By way of int32_t the reference 0xFFFFFFFF comes back as -1, and WriteField makes
        // 0xFFFFFFFF of -1 again.
        field.number = static_cast<int32_t>(text.m_dwStringReference);
        field.text = text.m_sText.CStr();
        break;
    }
    case kit::GffType::Struct:
        found = gff.GetStructFromStruct(&handle, &owner, label);
        // The child is read before anyone looks at `found`; ReadTree drops the whole field if that
        // is 0.
        child(handle, like.children[0]);
        break;
    case kit::GffType::List:
        found = gff.GetList(&list, &owner, label);
        // The count comes from the file, so surplus elements show up as a difference. They are
        // read after the last pattern: with two patterns and four elements, the patterns 0, 1, 1,
        // 1 are used. Without patterns nothing is read.
        for (uint32_t i = 0; i < gff.GetListCount(&list) && !like.children.empty(); ++i) {
            gff.GetListElement(&handle, &list, i);
            child(handle, like.children[std::min<size_t>(i, like.children.size() - 1)]);
        }
        break;
    }
    return field;
}

} // namespace

void WriteTree(CResGFF& gff, const CResStruct& owner, const kit::GffStruct& tree) {
    for (const auto& field : tree.fields)
        WriteField(gff, owner, field);
}

kit::GffStruct ReadTree(const CResGFF& gff, const CResStruct& owner, const kit::GffStruct& tree) {
    // The id is taken from the pattern, not asked from the struct.
    kit::GffStruct read(tree.id);
    for (const auto& field : tree.fields) {
        // Starts at 0 for each field, so that the result of the field before can't count for this
        // one.
        int found = 0;
        auto value = ReadField(gff, owner, field, found);
        if (found)
            read.fields.push_back(std::move(value));
    }
    return read;
}
