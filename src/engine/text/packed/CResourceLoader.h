#pragma once

// Reads glyphs for the cache with overlapped reads: first a glyph's record, then its picture.
//
// Requests wait in a queue until ProcessRequests issues them, and complete inside an alertable SleepEx. A
// file that lacks what is asked of it is logged once, and the glyph becomes a blank. Main thread only.

#include "engine/text/packed/CMetaFont.h"

class CFontCache;

class CResourceLoader {
public:
    // Requests are taken only between these two. Closing drops those that haven't been issued.
    static void ResourceQueueInit();
    static void ResourceQueueClose();

    static void RequestGlyph(CFontCache& cache, const CharPair& pair);
    static void ProcessRequests();
    // Returns when nothing is queued or being read.
    static void FinishRequests();

    // The most reads that are outstanding at a time.
    static constexpr int m_iMaxLoad = 20;
};
