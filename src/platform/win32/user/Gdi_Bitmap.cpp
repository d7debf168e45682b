/*
 * Keeps a bitmap's description in normalised form and reports it in the Windows structures. The
 * constructor copies header and colours, works out the row size and allocates pixels only on
 * request. Selecting ties a bitmap to one context at a time and is counted apart from the
 * references, so unselecting never deletes it; only Release does.
 */
#include "platform/win32/user/Gdi.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <cstring>
#include <utility>

namespace {

// Bitmaps with fewer bits in a pixel than this have a table of colours.
constexpr int DirectColourBits = 16;

// Except for DIB sections the height becomes negative, top row first: 480 turns into -480. Fields
// that aren't named here, such as the compression, are 0.
BITMAPINFOHEADER DescribeUncompressed(const BITMAPINFOHEADER& source, bool dibSection) {
    return {
        .biSize = sizeof(BITMAPINFOHEADER),
        .biWidth = source.biWidth,
        .biHeight = dibSection ? source.biHeight : -std::abs(source.biHeight),
        .biPlanes = source.biPlanes,
        .biBitCount = source.biBitCount,
        .biXPelsPerMeter = source.biXPelsPerMeter,
        .biYPelsPerMeter = source.biYPelsPerMeter,
    };
}

std::vector<RGBQUAD> CopyColours(const BITMAPINFO& info) {
    const BITMAPINFOHEADER& header = info.bmiHeader;
    if (header.biBitCount >= DirectColourBits)
        return {};
    std::vector<RGBQUAD> colours(size_t{1} << header.biBitCount);
    if (header.biCompression == 0) {
        // The table always has full size, 256 entries at 8 bits. A biClrUsed of 0 means all of
        // them; 16 copies the first 16 and leaves the rest zero.
        const size_t used = header.biClrUsed ? header.biClrUsed : colours.size();
        std::copy_n(info.bmiColors, std::min(used, colours.size()), colours.begin());
    }
    return colours;
}

} // namespace

// The stride rounds a row up to whole bytes and then to a multiple of 4: 10 pixels of 24 bits take
// 30 bytes, so 32. It reads `header`, which the class must therefore declare before it.
HBITMAP_Mac::HBITMAP_Mac(const BITMAPINFO& info, UINT itsUsage, bool withPixels, bool isDibSection)
    : usage(itsUsage)
    , header(DescribeUncompressed(info.bmiHeader, isDibSection))
    , colours(CopyColours(info))
    , stride(((header.biWidth * header.biBitCount + 7) / 8 + 3) & ~3)
    , dibSection(isDibSection) {
    if (withPixels)
        pixels.resize(size_t(stride) * std::abs(header.biHeight));
}

void HBITMAP_Mac::Release() {
    if (--references == 0)
        delete this;
}

HBITMAP_Mac* HBITMAP_Mac::SelectObject(HDC_Mac* context) {
    // Refuses a bitmap that is already selected somewhere, and a context that is finished.
    if (selections > 0 || !context->creating)
        return nullptr;
    HBITMAP_Mac* previous = context->bitmap;
    if (previous)
        previous->UnselectObject(context);
    context->bitmap = this;
    ++selections;
    return previous;
}

void HBITMAP_Mac::UnselectObject(HDC_Mac* context) {
    --selections;
    context->bitmap = nullptr;
}

int HBITMAP_Mac::GetObjectA(int size, void* out) const {
    // A DIB section whose caller has room for less than a DIBSECTION (104 bytes) is reported as a
    // plain BITMAP (32 bytes). Without a buffer the answer is the full size needed.
    const bool wantsSection = dibSection && (!out || size >= static_cast<int>(sizeof(DIBSECTION)));
    const int needed = wantsSection ? sizeof(DIBSECTION) : sizeof(BITMAP);
    if (!out)
        return needed;
    if (size < needed)
        return 0;

    DIBSECTION section{
        .dsBm =
            {
                .bmWidth = header.biWidth,
                .bmHeight = std::abs(header.biHeight),
                .bmWidthBytes = stride,
                .bmPlanes = 1,
                .bmBitsPixel = header.biBitCount,
                .bmBits = pixels.empty() ? nullptr : const_cast<BYTE*>(pixels.data()),
            },
        .dsBmih = header,
    };
    // Masks for red, green and blue: five bits each at 16 bits, eight each above. With a colour
    // table they stay 0.
    if (header.biBitCount == DirectColourBits)
        std::ranges::copy(std::to_array<DWORD>({0x7C00, 0x03E0, 0x001F}), section.dsBitfields);
    else if (header.biBitCount > DirectColourBits)
        std::ranges::copy(std::to_array<DWORD>({0xFF0000, 0x00FF00, 0x0000FF}), section.dsBitfields);
    // The BITMAP is the first member, so copying only its size yields a valid one.
    std::memcpy(out, &section, needed);
    return needed;
}

int HBITMAP_Mac::GetObjectW(int size, void* out) const {
    return GetObjectA(size, out);
}
