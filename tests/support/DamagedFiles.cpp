/*
 * Feeds a reader damaged versions of one file, in three passes: cut short, one byte changed, then
 * one to four random changes. All go through tryWith, which copies the file, damages the copy and
 * calls the reader at once. The bytes live only for that call, so the reader must not keep them.
 */
#include "support/DamagedFiles.h"

#include <algorithm>
#include <memory>
#include <random>

namespace {

constexpr size_t MostCuts = 250;
constexpr size_t HeaderSize = 64;
constexpr size_t MostPlacesBehindHeader = 300;
constexpr int MixedCopies = 400;

// Values that parsers like to trust.
constexpr unsigned char NastyBytes[] = {0x00, 0x01, 0x7F, 0x80, 0xFF, '\n', '"', '%'};

} // namespace

void ForEachDamagedCopy(std::span<const std::byte> file,
                        const std::function<void(std::span<const std::byte>)>& read) {
    const auto tryWith = [&](size_t size, const auto& damage) {
        const auto bytes = std::make_unique<std::byte[]>(size);
        std::copy_n(file.begin(), size, bytes.get());
        damage(bytes.get());
        read({bytes.get(), size});
    };
    const auto tryByte = [&](size_t place, unsigned char value) {
        // A value already there would only repeat the undamaged file.
        if (file[place] != std::byte(value))
            tryWith(file.size(), [&](std::byte* bytes) { bytes[place] = std::byte(value); });
    };

    // 1000 bytes give a step of 5, so 200 cuts; below 250 bytes each length is tried.
    const size_t cutStep = file.size() / MostCuts + 1;
    for (size_t size = 0; size < file.size(); size += cutStep)
        tryWith(size, [](std::byte*) {});

    // One wrong byte reaches checks that a second one would hide.
    const size_t headerEnd = std::min(file.size(), HeaderSize);
    for (size_t place = 0; place < headerEnd; ++place)
        for (const unsigned char value : NastyBytes)
            tryByte(place, value);
    // The fixed seed repeats the sequence, which the last two passes share.
    std::mt19937 random(1);
    const auto nastyByte = [&] { return NastyBytes[random() % std::size(NastyBytes)]; };
    const size_t step = (file.size() - headerEnd) / MostPlacesBehindHeader + 1;
    for (size_t place = headerEnd; place < file.size(); place += step)
        tryByte(place, nastyByte());

    // An empty file would make the remainder below divide by zero.
    for (int i = 0; i < MixedCopies && !file.empty(); ++i)
        tryWith(file.size(), [&](std::byte* bytes) {
            for (unsigned changes = random() % 4 + 1; changes > 0; --changes) {
                const size_t place = random() % (random() % 2 ? file.size() : headerEnd);
                bytes[place] = std::byte(random() % 2 ? nastyByte() : random());
            }
        });
}
