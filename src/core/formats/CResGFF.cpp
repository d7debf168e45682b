/*
 * Loads GFF data, checks its links and decides who owns the bytes. Borrow points the sections into
 * the given bytes; when their links don't form a proper tree, Untangle replaces the structs,
 * fields and index blocks with rebuilt ones. InitializeForWriting then turns borrowed sections
 * into own ones, after which the resource is no longer needed. m_state tells these stages apart,
 * so that freeing the resource empties a borrowed object but leaves an owned one alone. m_demanded
 * notes that the constructor's binding and demand are still to be undone.
 */
#include "core/formats/CResGFF.h"

#include "core/base/CExoDebug.h"
#include "core/base/Log.h"
#include "core/resources/CExoResMan.h"
#include "platform/ByteReader.h"

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <memory>
#include <utility>

namespace {

// The initial capacities of a new file.
constexpr size_t FirstStructs = 110;
constexpr size_t FirstFields = 646;
constexpr size_t FirstLabels = 98;
constexpr size_t FirstDataBytes = 1836;
constexpr size_t FirstIndexBytes = 4052;

// So many structs, fields and list elements are read in no time, however small the file is that yields them.
constexpr size_t FewEntries = 100'000;

// The size is computed in 64 bits: 0x40000000 elements of 12 bytes would wrap to 0 in 32 bits and
// pass as a section that fits.
template <class T>
bool BorrowSection(GffSection<T>& section, const ByteReader& file, GffHeader::Section place) {
    // An empty section may have any offset.
    ByteReader bytes =
        place.count ? file.Part(place.offset, uint64_t{place.count} * sizeof(T)) : ByteReader();
    section.Borrow(bytes.Bytes(bytes.Left()));
    return bytes.Ok();
}

bool HoldsStructs(const GffField& field) {
    return field.type == GffType::Struct || field.type == GffType::List;
}

struct CloseFile {
    void operator()(FILE* file) const { std::fclose(file); }
};
using File = std::unique_ptr<FILE, CloseFile>;

// -1 when it is unknown.
long SizeOf(FILE* file) {
    // This leaves the file at its end, so it has to be rewound before reading.
    return std::fseek(file, 0, SEEK_END) == 0 ? std::ftell(file) : -1;
}

} // namespace

CResGFF::CResGFF(const char* fileType) {
    // A shorter type is filled up with NULs and a longer one is cut. No NUL need follow the four
    // characters, so they are compared by length.
    if (fileType)
        std::memcpy(m_fileType, fileType, strnlen(fileType, sizeof(m_fileType)));
}

CResGFF::CResGFF(RESTYPE type, const char* fileType, const CResRef& name)
    : CResGFF(fileType) {
    // A resource is bound to one object. When somebody else has it, this one reads a copy of the bytes.
    if (CRes* other = g_pExoResMan->GetResObject(name, type)) {
        if (const void* data = other->Demand()) {
            const ByteReader file(data, other->GetSize());
            // Copy doesn't compare the file type, so that has to happen before it.
            if (HasFileType(file))
                Copy(file);
            // The sections are copies by now, or empty after a failure, so none points into the
            // bytes that are given back.
            other->Release();
        }
        g_pExoResMan->ReleaseResObject(other);
        return;
    }
    g_pExoResMan->SetResObject(name, type, this);
    m_demanded = CRes::Demand() != nullptr;
    // After a failed demand only the binding has to be undone; m_demanded stays false, so
    // LetGoOfResource won't do it again.
    if (!m_demanded)
        g_pExoResMan->ReleaseResObject(this);
}

CResGFF::~CResGFF() {
    LetGoOfResource();
}

void* CResGFF::Demand() {
    // Owned data doesn't depend on the resource. The header's address merely serves as a pointer
    // that isn't null.
    return m_state == State::Owned ? &m_header : CRes::Demand();
}

int CResGFF::OnResourceServiced() {
    const ByteReader file(GetData(), GetSize());
    // HasFileType gets its own copy of the reader, so Borrow still starts at the first byte.
    return HasFileType(file) && Borrow(file);
}

int CResGFF::OnResourceFreed() {
    // Borrowed sections point into the bytes that are about to go.
    if (m_state == State::Borrowed)
        Forget();
    return 1;
}

void CResGFF::ReleaseResource() {
    if (m_state == State::Borrowed)
        Forget();
    LetGoOfResource();
}

void CResGFF::LetGoOfResource() {
    // Clearing the flag makes further calls harmless, such as the destructor's after
    // ReleaseResource or InitializeForWriting.
    if (!std::exchange(m_demanded, false) || !g_pExoResMan)
        return;
    Release();
    g_pExoResMan->ReleaseResObject(this);
}

bool CResGFF::HasFileType(ByteReader file) const {
    if (file.Text(sizeof(m_fileType)) == std::string_view(m_fileType, sizeof(m_fileType)))
        return true;
    CExoDebug::Warning(__LINE__, __FILE__,
                       m_fileType[0]
                           ? "CResGFF::OnResourceServiced() File type does not match"
                           : "CResGFF::OnResourceServiced() File type not set before demanding GFF");
    return false;
}

bool CResGFF::Borrow(ByteReader file) {
    Forget();
    const auto header = file.Read<GffHeader>();
    // The order matters: the link checks use the sections borrowed before them, and Untangle runs
    // only when one of those checks fails. An ordinary file is thus used in place.
    const bool good =
        file.Ok() && std::memcmp(header.version, GffVersion, sizeof(GffVersion)) == 0 &&
        BorrowSection(m_structs, file, header.structs) && BorrowSection(m_fields, file, header.fields) &&
        BorrowSection(m_labels, file, header.labels) && BorrowSection(m_fieldData, file, header.fieldData) &&
        BorrowSection(m_fieldIndices, file, header.fieldIndices) &&
        BorrowSection(m_listIndices, file, header.listIndices) &&
        ((IsTree() && HasWholeLinks()) || Untangle());
    if (!good) {
        CExoDebug::Warning(__LINE__, __FILE__, "CResGFF::OnResourceServiced() GFF is invalid version");
        Forget();
        return false;
    }
    m_header = header;
    m_state = State::Borrowed;
    return true;
}

// Marks each struct when a parent claims it and fails on a second claim. As struct 0 is marked
// from the start and others have one parent at most, no circle can be reached from the top.
bool CResGFF::IsTree() const {
    // Overlapping blocks could yield far more links than the file has index entries, so the work is bounded
    // by that number. Each struct may have two links that need no entry: from its parent, and to its only
    // field.
    int64_t links =
        2 * int64_t{m_structs.Count()} + (m_fieldIndices.Count() + m_listIndices.Count()) / sizeof(GffWord);
    std::vector<char> hasPlace(m_structs.Count());
    if (!hasPlace.empty())
        hasPlace[0] = true; // at the top
    const auto isFree = [&](uint32_t index) {
        // A number beyond the structs counts as free here; HasWholeLinks deals with it.
        return index >= hasPlace.size() || !std::exchange(hasPlace[index], true);
    };
    for (uint32_t i = 0; i < m_structs.Count(); ++i) {
        const auto fields = FieldsOf(*m_structs.Find(i));
        // Ten structs and 80 bytes of index entries allow 2 * 10 + 80 / 4 = 40 links. Once these
        // are used up, no more children are visited.
        links -= static_cast<int64_t>(fields.size());
        for (size_t k = 0; links >= 0 && k < fields.size(); ++k) {
            const GffField* field = m_fields.Find(fields[k]);
            if (!field || !HoldsStructs(*field))
                continue;
            const auto children = ChildrenOf(field);
            links -= static_cast<int64_t>(children.size());
            if (links >= 0 && !std::ranges::all_of(children, isFree))
                return false;
        }
    }
    return links >= 0;
}

bool CResGFF::HasWholeLinks() const {
    for (uint32_t i = 0; i < m_structs.Count(); ++i) {
        const GffStruct& owner = *m_structs.Find(i);
        const auto fields = FieldsOf(owner);
        // FieldsOf gives fewer fields than announced when the block runs past its section.
        if (fields.size() < owner.fieldCount ||
            !std::ranges::all_of(fields, [&](uint32_t field) { return field < m_fields.Count(); }))
            return false;
    }
    // One mark for each byte of the section, as lists are addressed by byte offsets.
    std::vector<char> inBlock(m_listIndices.Count());
    for (uint32_t i = 0; i < m_fields.Count(); ++i) {
        const GffField& field = *m_fields.Find(i);
        if (!HoldsStructs(field))
            continue;
        const auto children = ChildrenOf(&field);
        if (!std::ranges::all_of(children, [&](uint32_t child) { return child < m_structs.Count(); }))
            return false;
        // A list with NotFound has no block that could overlap another.
        if (field.type != GffType::List || field.data == NotFound)
            continue;
        const auto count = m_listIndices.Words(field.data, 1);
        if (count.empty() || children.size() < count[0])
            return false;
        // A block is its count and its elements: a list at offset 8 with three elements marks the
        // bytes 8 to 23. The check above ensures that the block lies within the section, which
        // subspan requires.
        for (char& used : std::span(inBlock).subspan(field.data, sizeof(GffWord) + children.size_bytes()))
            if (std::exchange(used, true))
                return false;
    }
    return true;
}

bool CResGFF::Untangle() {
    // Links in a circle would go on for ever, and a few shared structs can stand for billions of places.
    const size_t entries = size_t{m_structs.Count()} + m_fields.Count() +
                           (m_fieldIndices.Count() + m_listIndices.Count()) / sizeof(GffWord);
    // With 1,000 entries the limit is FewEntries, with 60,000 it is 240,000.
    const size_t most = std::max(FewEntries, 4 * entries);

    std::vector<GffStruct> structs;
    std::vector<GffField> fields;
    std::vector<GffWord> fieldIndices, listIndices;
    std::vector<uint32_t> sources; // the struct of the file from which each new one is made
    // The new number is the place in the queue, and structs are built in the same order, so it is
    // also the index in the new section. A struct that is linked twice is queued twice and so gets
    // two copies. A link that leads nowhere becomes NotFound.
    const auto add = [&](uint32_t source) {
        if (source >= m_structs.Count())
            return GffWord(NotFound);
        sources.push_back(source);
        return GffWord(static_cast<uint32_t>(sources.size() - 1));
    };
    const auto endOf = [](const std::vector<GffWord>& words) {
        return static_cast<uint32_t>(words.size() * sizeof(GffWord));
    };

    add(0);
    // The queue grows while it is worked through, so it is walked by index. Children wait for
    // their turn instead of being built at once, which keeps the index block of each struct in one
    // piece.
    for (size_t i = 0; i < sources.size(); ++i) {
        const GffStruct& source = *m_structs.Find(sources[i]);
        const auto all = FieldsOf(source);
        // A search for a label ends at a field that isn't there.
        const auto end = std::ranges::find_if(all, [&](uint32_t field) { return field >= m_fields.Count(); });
        const auto count = static_cast<uint32_t>(end - all.begin());
        GffWord data = NotFound;
        if (count > 0)
            data = count == 1 ? static_cast<uint32_t>(fields.size()) : endOf(fieldIndices);
        structs.push_back({source.id, data, count});

        for (const uint32_t index : all.first(count)) {
            GffField field = *m_fields.Find(index);
            if (field.type == GffType::Struct) {
                field.data = add(field.data);
            } else if (field.type == GffType::List) {
                const bool exists = !m_listIndices.Words(field.data, 1).empty();
                const auto elements = ElementsOf(field);
                // The offset is taken before the count is written, as a list's block starts with
                // its count. That count is the number of elements really present, not the one
                // announced.
                field.data = exists ? endOf(listIndices) : NotFound;
                if (exists)
                    listIndices.push_back(static_cast<uint32_t>(elements.size()));
                // An element that leads nowhere stays as NotFound, so the others keep their
                // positions.
                std::ranges::transform(elements, std::back_inserter(listIndices), add);
            }
            if (count > 1)
                fieldIndices.push_back(static_cast<uint32_t>(fields.size()));
            fields.push_back(field);
            // A circle would queue structs without end, and this is where it stops.
            if (sources.size() + fields.size() + listIndices.size() > most)
                return false;
        }
    }

    const auto bytesOf = [](const std::vector<GffWord>& words) {
        const auto bytes = std::as_bytes(std::span(words));
        return std::vector(bytes.begin(), bytes.end());
    };
    // The loop reads the old sections, so they are replaced only after it. Labels and field data
    // stay as they are, because the copied fields keep their label numbers and data offsets.
    m_structs.Replace(std::move(structs));
    m_fields.Replace(std::move(fields));
    m_fieldIndices.Replace(bytesOf(fieldIndices));
    m_listIndices.Replace(bytesOf(listIndices));
    return true;
}

bool CResGFF::Copy(ByteReader file) {
    // Once this succeeds, the caller may free the bytes behind the reader.
    return Borrow(file) && InitializeForWriting();
}

void CResGFF::Forget() {
    m_structs.Borrow({});
    m_fields.Borrow({});
    m_labels.Borrow({});
    m_fieldData.Borrow({});
    m_fieldIndices.Borrow({});
    m_listIndices.Borrow({});
    m_fieldIndices.unused = m_listIndices.unused = 0;
    m_state = State::Empty;
}

int CResGFF::InitializeForWriting() {
    m_structs.MakeOwn(FirstStructs);
    m_fields.MakeOwn(FirstFields);
    m_labels.MakeOwn(FirstLabels);
    m_fieldData.MakeOwn(FirstDataBytes);
    m_fieldIndices.MakeOwn(FirstIndexBytes);
    m_listIndices.MakeOwn(FirstIndexBytes);
    // The sections and the state must both be changed before the resource is let go. If its bytes
    // were freed while the state was still Borrowed, OnResourceFreed would empty the object.
    m_state = State::Owned;
    LetGoOfResource();
    return 1;
}

int CResGFF::GetFileData(const char* path) {
    enum { Loaded = 0, NotOpened = 1, NotRead = 2, NotAccepted = 4 };

    if (IsLoaded()) {
        LogLine("Scratch (%s) file header is bad\n", path);
        return NotAccepted;
    }
    File file(std::fopen(path, "rb"));
    if (!file) {
        LogLine("Scratch (%s) file is not opened(%i)\n", path, errno);
        return NotOpened;
    }
    long size = SizeOf(file.get());
    if (size < 0) {
        LogLine("Scratch Save.sav file size is -1(%i)\n", errno);
        // The first handle is closed before the file is opened again in another mode.
        file.reset();
        file.reset(std::fopen(path, "r+b"));
        size = file ? SizeOf(file.get()) : -1;
    }
    if (size < 0) {
        LogLine("Scratch Save.sav file size is -1(%i) - 2\n", errno);
        return NotOpened;
    }

    // A folder opens like a file, and claims to be longer than any GFF can be.
    if (size > UINT32_MAX)
        return NotRead;
    std::rewind(file.get());
    // The block isn't zeroed, since fread has to fill all of it or the load fails.
    const auto bytes = std::make_unique_for_overwrite<std::byte[]>(size);
    if (std::fread(bytes.get(), 1, size, file.get()) != static_cast<size_t>(size))
        return NotRead;
    return Copy(ByteReader(bytes.get(), size)) ? Loaded : NotAccepted;
}
