/*
 * Carries each glyph through two reads, driven by one ordered queue. RequestGlyph queues the read
 * of a record, ProcessRequests issues it, and fnIOComplete passes the bytes to DoCallBack, which
 * either finishes the glyph or queues the read of its picture. Completion routines run only while
 * this thread waits in SleepEx, so the queue and the count of outstanding reads need no lock. A
 * read that fails takes the same path with no bytes.
 */
#include "engine/text/packed/CResourceLoader.h"

#include "engine/resources/Refusals.h"
#include "engine/text/packed/CFontCache.h"
#include "engine/text/packed/FontFiles.h"
#include "platform/ByteReader.h"
#include "platform/win32/threads/Threads.h"

#include <optional>
#include <set>
#include <vector>

namespace {

// What the information file says of one character.
struct GlyphRecord {
    uint32_t bitmapOffset;
    uint8_t plane;
    GlyphMetrics metrics;
};
// Records are read from the file straight into this struct, so its layout is the file's.
static_assert(sizeof(GlyphRecord) == 8);

constexpr int PlaneCount = 4;

// How far the loading of one glyph has come.
struct Callback {
    enum class Stage { Information, Bitmap };

    const char* FileName() const {
        return stage == Stage::Information ? MetaFontCollection::GetFontInfoLocation(pair)
                                           : MetaFontCollection::GetFontBitmapLocation(pair);
    }

    CFontCache* cache;
    CharPair pair;
    Stage stage = Stage::Information;
    GlyphRecord record{};
};

struct Resource {
    uint64_t offset;
    uint32_t size;
    Callback callback;
};

struct ResComp {
    bool operator()(const Resource& a, const Resource& b) const {
        return CompareCharPair()(a.callback.pair, b.callback.pair);
    }
};

// Deriving from OVERLAPPED lets fnIOComplete get back from the system's pointer to the whole
// request. The buffer and the file's handle live here because both must last until the read
// completes.
struct PendingRead : OVERLAPPED {
    Resource request;
    FontFile file;
    std::vector<std::byte> sectors;
};

// Holds a value only between ResourceQueueInit and ResourceQueueClose.
std::optional<std::multiset<Resource, ResComp>> m_pResourceMap;

void Finish(CharInfo& glyph, const GlyphMetrics& metrics) {
    glyph.metrics = metrics;
    glyph.status = CharInfo::Status::Usable;
}

void Refuse(const Callback& callback, CharInfo& glyph, const char* reason) {
    if (const char* file = callback.FileName())
        ReportRefusal(file, "", reason);
    // Empty metrics with the status Usable make the glyph a blank instead of one that still waits.
    Finish(glyph, {});
}

void CallbackFontInfo(Callback callback, CharInfo& glyph, ByteReader in) {
    const GlyphRecord& record = callback.record = in.Read<GlyphRecord>();
    const auto [lead, width, trail] = record.metrics;
    const CFontCache& cache = *callback.cache;
    if (!in.Ok()) {
        Refuse(callback, glyph, "it lacks the record of a character");
    } else if (lead == 0 && width == 0 && trail == 0) {
        Finish(glyph, {});
    } else if (record.plane >= PlaneCount || width < 0 || width > static_cast<int>(cache.GetCellWidth())) {
        Refuse(callback, glyph, "the record of a character is damaged");
    } else {
        callback.stage = Callback::Stage::Bitmap;
        // The record travels along in the callback, since CallbackBitmap needs its plane and
        // metrics. The new request only joins the queue; a later ProcessRequests issues it.
        m_pResourceMap->insert({record.bitmapOffset, cache.GetCellWidth() * cache.GetCellHeight(), callback});
    }
}

void CallbackBitmap(const Callback& callback, CharInfo& glyph, ByteReader in) {
    if (!in.Ok())
        return Refuse(callback, glyph, "it lacks the picture of a character");
    callback.cache->WriteCell(glyph, in.Bytes(in.Size()), callback.record.plane);
    Finish(glyph, callback.record.metrics);
}

// `sectors` is what could be read, from the start of the sector in which the request begins.
void DoCallBack(const Resource& request, std::span<const std::byte> sectors) {
    const Callback& callback = request.callback;
    // The glyph is looked up again by its pair, because the cache may no longer have it when the
    // read completes. The result is then dropped.
    CharInfo* glyph = callback.cache->FindChar(callback.pair);
    if (!glyph)
        return;
    const ByteReader in = ByteReader(sectors).Part(request.offset % g_dwSectorSize, request.size);
    if (callback.stage == Callback::Stage::Information)
        CallbackFontInfo(callback, *glyph, in);
    else
        CallbackBitmap(callback, *glyph, in);
}

void fnIOComplete(DWORD status, DWORD count, OVERLAPPED* overlapped) {
    const std::unique_ptr<PendingRead> read(static_cast<PendingRead*>(overlapped));
    CFontCache::m_iOutstandingResourceRequests--;
    DoCallBack(read->request, std::span(read->sectors).first(status == ERROR_SUCCESS ? count : 0));
}

// False when the read couldn't be issued.
bool Game_ResourceLoad(const Resource& request) {
    const char* name = request.callback.FileName();
    auto read =
        std::make_unique<PendingRead>(PendingRead{{}, request, name ? GlyphSource(name) : nullptr, {}});
    // Unbuffered files are read in whole sectors, so the request is widened at both ends. For
    // offset 1000 and size 100, start is 0 and (1100 + 1023) / 1024 gives 2 sectors; DoCallBack
    // then cuts out the 100 bytes at 1000 % 1024.
    const uint64_t start = request.offset / g_dwSectorSize * g_dwSectorSize;
    const uint64_t sectors = (request.offset + request.size - start + g_dwSectorSize - 1) / g_dwSectorSize;
    read->Offset = static_cast<DWORD>(start);
    read->OffsetHigh = static_cast<DWORD>(start >> 32);
    read->sectors.resize(sectors * g_dwSectorSize);
    if (!read->file ||
        !ReadFileEx(read->file.get(), read->sectors.data(), read->sectors.size(), read.get(), fnIOComplete))
        return false;
    read.release(); // The completion routine owns it now.
    CFontCache::m_iOutstandingResourceRequests++;
    return true;
}

bool HasQueuedRequests() {
    return m_pResourceMap && !m_pResourceMap->empty();
}

void WaitForReads() {
    // The wait must be alertable: a plain Sleep would never run the completion routines, and the
    // count would stay above 0.
    while (CFontCache::m_iOutstandingResourceRequests > 0)
        SleepEx(1, TRUE);
}

} // namespace

void CResourceLoader::ResourceQueueInit() {
    if (!m_pResourceMap)
        m_pResourceMap.emplace();
}

void CResourceLoader::ResourceQueueClose() {
    // Reads under way may still add picture requests, so the queue must exist until they are done.
    WaitForReads();
    m_pResourceMap.reset();
}

void CResourceLoader::RequestGlyph(CFontCache& cache, const CharPair& pair) {
    // The character's code is the index of its record: 'A' is 65, so its record begins at byte
    // 520.
    const uint64_t offset = uint64_t{static_cast<uint32_t>(pair.character)} * sizeof(GlyphRecord);
    if (m_pResourceMap)
        m_pResourceMap->insert({offset, sizeof(GlyphRecord), {&cache, pair}});
}

void CResourceLoader::ProcessRequests() {
    while (HasQueuedRequests() && CFontCache::m_iOutstandingResourceRequests < m_iMaxLoad) {
        // Taken out of the queue first, so that a read that can't be issued isn't tried again.
        const Resource request = m_pResourceMap->extract(m_pResourceMap->begin()).value();
        if (!Game_ResourceLoad(request))
            DoCallBack(request, {});
    }
}

void CResourceLoader::FinishRequests() {
    // A glyph with a picture takes two rounds, as its second request appears only during
    // WaitForReads.
    do {
        ProcessRequests();
        WaitForReads();
    } while (HasQueuedRequests());
}
