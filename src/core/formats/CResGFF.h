#pragma once

// GFF: the tree of named fields that templates, saves, layouts and dialogues are stored in.
//
// A GFF is read from a resource or a file, written from nothing, or read, added to and written again. Structs
// and lists are addressed by small handles, which stay good while the object lives. Labels are texts of up to
// 16 characters, which mind the case; longer ones are cut.
//
// Reading never fails loudly: a field that is missing, of another type or damaged gives the default that the
// caller passes, with `found` 0; a struct or list that isn't there gives 0 and an invalid handle. Reads of an
// invalid handle do the same, so a loader needs no checks of its own.
//
// Writing a field always adds one. When a struct has two fields of one label, reads find the first. The first
// write to a GFF that was read from a resource copies it, so the resource's own bytes never change.

#include "core/base/CExoLocString.h"
#include "core/base/CExoString.h"
#include "core/formats/GffRecords.h"
#include "core/formats/GffSection.h"
#include "core/math/Quaternion.h"
#include "core/math/Vector.h"
#include "core/resources/CRes.h"
#include "core/resources/CResRef.h"

#include <array>
#include <initializer_list>

class ByteReader;
class CExoFile;

// The types of fields, as GetFieldType tells them.
namespace GffType {
enum : uint32_t {
    Byte = 0,
    Char = 1,
    Word = 2,
    DWord = 4,
    Int = 5,
    DWord64 = 6,
    Float = 8,
    String = 10,
    Name = 11,
    Void = 13,
    Struct = 14,
    List = 15,
    Quaternion = 16,
    Vector = 17,
    Localized = 18,
    None = 0xFFFFFFFF,
};
}

struct CResStruct {
    uint32_t index = 0xFFFFFFFF;
};

struct CResList {
    CResStruct owner;
    uint32_t field = 0xFFFFFFFF; // its position among the owner's fields
};

class CResGFF : public CRes {
public:
    static constexpr uint32_t NotFound = 0xFFFFFFFF;

    // Empty, for CreateGFFFile or GetFileData.
    CResGFF() = default;
    // Loads a resource whose file type ("GUI ") must match. Without it the object stays empty.
    CResGFF(RESTYPE type, const char* fileType, const CResRef& name);
    ~CResGFF() override;

    // Loads a file by its path. 0: loaded; 1: can't be opened; 2: can't be read; 4: no GFF, or this object
    // isn't empty.
    int GetFileData(const char* path);
    // Whether there is anything to read. GetData() doesn't tell this, since a GFF may own a copy of its
    // bytes.
    bool IsLoaded() const { return m_state != State::Empty; }
    // Null without data to read.
    void* Demand() override;
    // Makes the object empty when it reads from its resource.
    void ReleaseResource();
    int OnResourceFreed() override;
    int OnResourceServiced() override;

    // --- Structs and lists. 1 when there is one.
    int GetTopLevelStruct(CResStruct* top) const;
    int GetStructFromStruct(CResStruct* out, const CResStruct* parent, GffLabel label) const;
    int GetList(CResList* out, const CResStruct* owner, GffLabel label) const;
    int GetListElement(CResStruct* out, const CResList* list, uint32_t index) const;
    uint32_t GetListCount(const CResList* list) const;

    // --- Fields by their position in the struct, or by label.
    int GetFieldCount(const CResStruct* owner) const; // -1 for an invalid handle
    const GffField* GetField(const CResStruct* owner, uint32_t position) const;
    uint32_t GetFieldByLabel(const CResStruct* owner, GffLabel label) const; // or NotFound
    // One of GffType. The position counts when the label is null.
    uint32_t GetFieldType(const CResStruct* owner, GffLabel label, uint32_t position = 0) const;

    // --- Values.
    uint8_t ReadFieldBYTE(const CResStruct* owner, GffLabel label, int& found, uint8_t otherwise) const;
    int8_t ReadFieldCHAR(const CResStruct* owner, GffLabel label, int& found, int8_t otherwise) const;
    uint16_t ReadFieldWORD(const CResStruct* owner, GffLabel label, int& found, uint16_t otherwise) const;
    uint32_t ReadFieldDWORD(const CResStruct* owner, GffLabel label, int& found, uint32_t otherwise) const;
    int32_t ReadFieldINT(const CResStruct* owner, GffLabel label, int& found, int32_t otherwise) const;
    uint64_t ReadFieldDWORD64(const CResStruct* owner, GffLabel label, int& found, uint64_t otherwise) const;
    float ReadFieldFLOAT(const CResStruct* owner, GffLabel label, int& found, float otherwise) const;
    CResRef ReadFieldCResRef(const CResStruct* owner, GffLabel label, int& found,
                             const CResRef& otherwise) const;
    CExoString ReadFieldCExoString(const CResStruct* owner, GffLabel label, int& found,
                                   const CExoString& otherwise) const;
    CExoLocString ReadFieldCExoLocString(const CResStruct* owner, GffLabel label, int& found,
                                         const CExoLocString& otherwise) const;
    Quaternion ReadFieldQuaternion(const CResStruct* owner, GffLabel label, int& found,
                                   const Quaternion& otherwise) const;
    Vector ReadFieldVector(const CResStruct* owner, GffLabel label, int& found,
                           const Vector& otherwise) const;
    // Copies what fits, and gives the buffer.
    void* ReadFieldVOID(const CResStruct* owner, void* buffer, uint32_t bufferSize, GffLabel label,
                        int& found, void* otherwise) const;
    // The bytes that a VOID field holds; 0 without one.
    uint32_t GetFieldVOIDSize(const CResStruct* owner, GffLabel label) const;

    // --- Writing. 1 on success.
    // Starts a new file. The type has four characters: "SAV ".
    int CreateGFFFile(CResStruct* top, const CExoString& fileType);
    int AddStructToStruct(CResStruct* out, const CResStruct* parent, GffLabel label, uint32_t id);
    int AddList(CResList* out, const CResStruct* owner, GffLabel label);
    int AddListElement(CResStruct* out, const CResList* list, uint32_t id);
    int WriteFieldBYTE(const CResStruct* owner, uint8_t value, GffLabel label);
    int WriteFieldCHAR(const CResStruct* owner, int8_t value, GffLabel label);
    int WriteFieldWORD(const CResStruct* owner, uint16_t value, GffLabel label);
    int WriteFieldDWORD(const CResStruct* owner, uint32_t value, GffLabel label);
    int WriteFieldINT(const CResStruct* owner, int32_t value, GffLabel label);
    int WriteFieldDWORD64(const CResStruct* owner, uint64_t value, GffLabel label);
    int WriteFieldFLOAT(const CResStruct* owner, float value, GffLabel label);
    int WriteFieldCResRef(const CResStruct* owner, const CResRef& value, GffLabel label);
    int WriteFieldCExoString(const CResStruct* owner, const CExoString& value, GffLabel label);
    int WriteFieldCExoLocString(const CResStruct* owner, const CExoLocString& value, GffLabel label);
    int WriteFieldQuaternion(const CResStruct* owner, const Quaternion& value, GffLabel label);
    int WriteFieldVector(const CResStruct* owner, const Vector& value, GffLabel label);
    int WriteFieldVOID(const CResStruct* owner, const void* bytes, uint32_t size, GffLabel label);

    // --- Output.
    uint32_t GetTotalSize() const;
    // Takes out the unused bytes, when there are more than `minimum` and more than `percent` of the whole.
    void Pack(uint8_t percent, uint32_t minimum);
    int WriteGFFData(CExoFile& file, uint32_t& size) const;
    // The file is replaced only by a complete one: on failure the old file stays as it was.
    int WriteGFFFile(const CExoString& name, RESTYPE type);
    // The caller frees the block with delete[], as an array of char.
    int WriteGFFToPointer(void** block, int& size);

protected:
    // Empty, for a subclass that the resource manager loads later. The resource must have this file type.
    explicit CResGFF(const char* fileType);

private:
    enum class State {
        Empty,
        Borrowed, // the sections lie in the bytes of the resource, but for those that had to be untangled
        Owned,
    };

    // --- Loading.
    bool HasFileType(ByteReader file) const;
    bool Borrow(ByteReader file);
    // Whether each struct has at most one parent.
    bool IsTree() const;
    // Whether every link leads to something that is there, and no two lists share a block.
    bool HasWholeLinks() const;
    // Gives each place of the tree a struct, fields and blocks of its own, and cuts the links that lead
    // nowhere. Otherwise adding to one place would change others. False when the links lead in a circle, on
    // which a loader would never come to an end.
    bool Untangle();
    bool Copy(ByteReader file);
    void Forget();
    void LetGoOfResource();
    int InitializeForWriting();

    // --- Finding.
    struct Place {
        uint32_t position = NotFound;
        const GffField* field = nullptr;
    };
    const GffStruct* Find(const CResStruct* handle) const;
    Place FindByLabel(const CResStruct* owner, GffLabel label) const;
    Place FindTyped(const CResStruct* owner, GffLabel label, uint32_t type) const;
    const GffField* FindList(const CResList* list) const;
    // The numbers of a struct's fields and of a list's structs; fewer than announced in a damaged file.
    std::span<const GffWord> FieldsOf(const GffStruct& owner) const;
    std::span<const GffWord> ElementsOf(const GffField& list) const;
    std::span<const GffWord> ChildrenOf(const GffField* field) const;
    int Give(CResStruct* out, uint32_t index) const;

    // --- Reading values.
    template <class T>
    T ReadInline(const CResStruct* owner, GffLabel label, uint32_t type, int& found, T otherwise) const;
    // A reader at the field's value in the field data. It starts out failed when there is no such field.
    ByteReader FindData(const CResStruct* owner, GffLabel label, uint32_t type) const;
    template <class T>
    T ReadData(const CResStruct* owner, GffLabel label, uint32_t type, int& found, const T& otherwise) const;

    // --- Writing.
    uint32_t AddStruct(uint32_t id);
    uint32_t AddLabel(GffLabel label);
    GffField* AddField(const CResStruct* owner, GffLabel label, uint32_t type);
    int WriteInline(const CResStruct* owner, GffLabel label, uint32_t type, uint32_t value);
    // The parts follow one another in the field data.
    int WriteData(const CResStruct* owner, GffLabel label, uint32_t type,
                  std::initializer_list<std::span<const std::byte>> parts);
    void PackFieldIndices();
    void PackListIndices();
    // The whole file; the header must live as long as the result.
    std::array<std::span<const std::byte>, 7> LayOut(GffHeader& header) const;

    char m_fileType[4] = {}; // which the resource must have
    State m_state = State::Empty;
    bool m_demanded = false; // by the constructor, which also bound the object to the resource
    GffHeader m_header{};    // its sections are filled in for the output
    GffSection<GffStruct> m_structs;
    GffSection<GffField> m_fields;
    GffSection<GffLabel> m_labels;
    GffSection<std::byte> m_fieldData;
    GffBlocks m_fieldIndices;
    GffBlocks m_listIndices;
};
