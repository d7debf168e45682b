/*
 * Writes true-colour images as TGA, raw or run-length encoded. WriteTga checks the sizes and
 * writes the header; with encoding, each row goes through WriteEncodedRow by itself, so packets
 * end with the row.
 */
#include "kit/formats/Image.h"

#include <algorithm>
#include <stdexcept>

namespace kit {

namespace {

// A packet stores its length less one in seven bits; the eighth, Run, marks a repeated pixel.
constexpr size_t LongestPacket = 128;
constexpr uint8_t Run = 0x80;

void WriteEncodedRow(ByteWriter& out, std::span<const std::byte> row, size_t pixelSize) {
    const size_t count = row.size() / pixelSize;
    const auto pixel = [&](size_t i) { return row.subspan(i * pixelSize, pixelSize); };
    const auto runAt = [&](size_t begin) {
        size_t length = 1;
        while (begin + length < count && length < LongestPacket &&
               std::ranges::equal(pixel(begin), pixel(begin + length)))
            ++length;
        return length;
    };
    // Pixels A A A B C become 0x82 A and 0x01 B C: a run of three, then two as they stand.
    for (size_t begin = 0; begin < count;) {
        if (const size_t run = runAt(begin); run > 1) {
            out.U8(Run | (run - 1)).Append(pixel(begin));
            begin += run;
            continue;
        }
        size_t length = 1;
        // Stops before the next pair of equal pixels, which start a run.
        while (begin + length < count && length < LongestPacket && runAt(begin + length) == 1)
            ++length;
        out.U8(length - 1).Append(row.subspan(begin * pixelSize, length * pixelSize));
        begin += length;
    }
}

} // namespace

Bytes WriteTga(const Image& image, bool runLength) {
    constexpr uint8_t rawTrueColour = 2, encodedTrueColour = 10;
    const size_t pixelSize = image.bits / 8, rowSize = image.width * pixelSize;
    // The size test also ensures that the rows cut out below lie within the pixels.
    if ((image.bits != 24 && image.bits != 32) || image.pixels.size() != rowSize * image.height)
        throw std::invalid_argument("the image's measures and its pixels don't agree");

    ByteWriter out;
    out.U8(0).U8(0).U8(runLength ? encodedTrueColour : rawTrueColour).Zeros(9);
    out.U16(image.width).U16(image.height).U8(image.bits).U8(image.bits == 32 ? 8 : 0); // bits of alpha
    if (!runLength)
        return out.Append(image.pixels).Take();
    for (size_t row = 0; row < image.height; ++row)
        WriteEncodedRow(out, std::span(image.pixels).subspan(row * rowSize, rowSize), pixelSize);
    return out.Take();
}

} // namespace kit
