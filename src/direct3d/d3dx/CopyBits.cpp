// Copies images between formats and sizes.

#include <algorithm>
#include <cstring>

#include "direct3d/d3dx/PixelConversion.h"
#include "direct3d/resources/Formats.h"

namespace {

template <size_t count>
bool IsIn(const D3DFORMAT (&formats)[count], D3DFORMAT format) {
    return std::ranges::find(formats, format) != std::end(formats);
}

bool HasPalette(D3DFORMAT format) {
    return format == D3DFMT_P8 || format == D3DFMT_A8P8;
}

// Whether the pixels can be taken as they are.
bool FormatsMatch(D3DFORMAT source, D3DFORMAT destination) {
    struct Pair {
        D3DFORMAT source, destination;
    };
    // A pair counts only in the listed direction: X1R5G5B5 to A1R5G5B5 is absent, so it goes
    // through the conversion, which sets the alpha bit because the source has none.
    constexpr Pair Alike[] = {{D3DFMT_A8R8G8B8, D3DFMT_X8R8G8B8},
                              {D3DFMT_X8R8G8B8, D3DFMT_A8R8G8B8},
                              {D3DFMT_A8, D3DFMT_L8},
                              {D3DFMT_A1R5G5B5, D3DFMT_X1R5G5B5},
                              {D3DFMT_A4R4G4B4, D3DFMT_X4R4G4B4}};
    // Indices mean something only with their own palette, so even equal palette formats don't
    // match.
    if (HasPalette(source))
        return false;
    return source == destination || std::ranges::any_of(Alike, [=](const Pair& pair) {
               return pair.source == source && pair.destination == destination;
           });
}

// Whether images in the format are scaled without a conversion.
bool ScalesAsBytes(D3DFORMAT format, DWORD filter) {
    constexpr D3DFORMAT Always[] = {D3DFMT_A8R8G8B8, D3DFMT_X8R8G8B8, D3DFMT_R8G8B8};
    constexpr D3DFORMAT WithoutSmoothing[] = {D3DFMT_A8, D3DFMT_A8B8G8R8, D3DFMT_X8B8G8R8, D3DFMT_L8,
                                              D3DFMT_A8L8};
    if (D3DUtils::IsCompressed(format))
        return false;
    return filter == D3DX_FILTER_NONE || IsIn(Always, format) ||
           ((filter == D3DX_FILTER_POINT || filter == D3DX_FILTER_BOX) && IsIn(WithoutSmoothing, format));
}

// 0 when there is no such filter.
DWORD ResolveFilter(DWORD filter, ImageSize source, ImageSize destination) {
    // The default is tested before the mask, which would turn it into 0xFFFF and have it refused
    // below. The low 16 bits name the filter; the others are flags and are dropped.
    filter = filter == D3DX_DEFAULT ? D3DX_FILTER_TRIANGLE : filter & 0xFFFF;
    if (filter > D3DX_FILTER_BOX)
        return 0;
    // Box stays only when both sides are halved exactly: 256x128 to 128x64 keeps it, while 5x4 to
    // 2x2 becomes linear because 2 * 2 isn't 5.
    const bool isHalf = source == ImageSize{destination.width * 2, destination.height * 2};
    return filter == D3DX_FILTER_BOX && !isHalf ? D3DX_FILTER_LINEAR : filter;
}

// Copies rowSize bytes per row but steps by each image's own pitch, so padding in the destination
// stays untouched.
void CopyRaw(D3DFORMAT format, const D3DLOCKED_RECT& source, const D3DLOCKED_RECT& destination,
             ImageSize size) {
    const auto* from = static_cast<const BYTE*>(source.pBits);
    auto* to = static_cast<BYTE*>(destination.pBits);
    UINT rows = size.height;
    size_t rowSize = size_t{size.width} * D3DUtils::GetD3DFORMATBytesPerPixel(format);
    if (IsIn({FormatPVR0, FormatPVR1, FormatPVR2, FormatPVR3}, format)) {
        // The rows are contiguous, so they are copied at once.
        rows = 1;
        rowSize = D3DUtils::GetD3DFORMATSize(format, size.width, size.height, 1);
    } else if (D3DUtils::IsCompressed(format)) {
        // A row here is a row of 4x4 blocks: a height of 10 pixels makes (10 + 3) / 4 = 3 rows.
        rows = (size.height + 3) / 4;
        rowSize = D3DUtils::GetD3DFORMATSize(format, size.width, 1, 1);
    }
    for (; rows > 0; --rows, from += source.Pitch, to += destination.Pitch)
        std::memcpy(to, from, rowSize);
}

// A view of the vector, not a copy: the vector has to outlive it and keep its size.
template <typename T>
D3DLOCKED_RECT Whole(std::vector<T>& image, size_t pitch) {
    return {static_cast<INT>(pitch), image.data()};
}

} // namespace

// Tries the cheapest way first: a raw copy, then scaling the bytes as they are, then a detour
// through 32-bit words. Unsupported formats and colour keys give D3DERR_NOTFOUND, wrong palettes
// or filters D3DERR_INVALIDCALL. Each of these returns comes before the first write to the
// destination.
HRESULT PLXCopyBits(const D3DLOCKED_RECT& source, const D3DLOCKED_RECT& destination, ImageSize sourceSize,
                    ImageSize destSize, D3DFORMAT sourceFormat, D3DFORMAT destFormat,
                    const PALETTEENTRY* sourcePalette, const PALETTEENTRY* destPalette, DWORD filter,
                    D3DCOLOR colorKey) {
    if (colorKey != 0)
        return D3DERR_NOTFOUND;
    if (HasPalette(sourceFormat) != (sourcePalette != nullptr) ||
        HasPalette(destFormat) != (destPalette != nullptr))
        return D3DERR_INVALIDCALL;

    const bool scales = sourceSize != destSize;
    const bool formatsMatch = FormatsMatch(sourceFormat, destFormat);
    if (scales) {
        filter = ResolveFilter(filter, sourceSize, destSize);
        if (filter == 0)
            return D3DERR_INVALIDCALL;
    }
    if (formatsMatch && !scales) {
        CopyRaw(destFormat, source, destination, sourceSize);
        return S_OK;
    }
    if (formatsMatch && ScalesAsBytes(destFormat, filter)) {
        PLXScaleImage_8BitCmp(D3DUtils::GetD3DFORMATBytesPerPixel(destFormat), filter, source, destination,
                              sourceSize, destSize);
        return S_OK;
    }

    auto words = ConvertTo8888(sourceFormat, sourcePalette, source, sourceSize);
    if (!words)
        return D3DERR_NOTFOUND;
    if (scales) {
        // Scaling happens between the two conversions, where each channel fills a whole byte; in a
        // packed format such as R5G6B5 a byte mixes channels.
        std::vector<uint32_t> scaled(size_t{destSize.width} * destSize.height);
        PLXScaleImage_8BitCmp(4, filter, Whole(*words, size_t{sourceSize.width} * 4),
                              Whole(scaled, size_t{destSize.width} * 4), sourceSize, destSize);
        words = std::move(scaled);
    }
    auto pixels = ConvertFrom8888(destFormat, *words, destSize);
    if (!pixels)
        return D3DERR_NOTFOUND;
    // The converted rows have no padding, so their pitch is the size of an image one pixel high.
    CopyRaw(destFormat, Whole(*pixels, D3DUtils::GetD3DFORMATSize(destFormat, destSize.width, 1, 1)),
            destination, destSize);
    return S_OK;
}
