#include "support/DamagedFiles.h"

#include <algorithm>
#include <memory>
#include <random>

namespace {

constexpr size_t MOST_CUTS = 400;
constexpr int CHANGED_COPIES = 4000;

// Values that parsers like to trust.
constexpr unsigned char NASTY_BYTES[] = {0x00, 0x01, 0x7F, 0x80, 0xFF, '\n', '"', '%'};

} // namespace

void ForEachDamagedCopy(std::span<const std::byte> file,
                        const std::function<void(std::span<const std::byte>)>& read) {
    const auto copy = [&](size_t size) {
        auto bytes = std::make_unique<std::byte[]>(size);
        std::copy_n(file.begin(), size, bytes.get());
        return bytes;
    };
    const size_t step = file.size() / MOST_CUTS + 1;
    for (size_t size = 0; size < file.size(); size += step)
        read({copy(size).get(), size});

    std::mt19937 random(1);
    // Half of the changes hit the first bytes, where the headers stand.
    const auto place = [&] {
        return random() % (random() % 2 ? file.size() : std::min<size_t>(file.size(), 64));
    };
    for (int i = 0; i < CHANGED_COPIES && !file.empty(); ++i) {
        const auto bytes = copy(file.size());
        for (unsigned changes = random() % 4 + 1; changes > 0; --changes)
            bytes[place()] = random() % 2 ? std::byte(NASTY_BYTES[random() % std::size(NASTY_BYTES)])
                                          : std::byte(random());
        read({bytes.get(), file.size()});
    }
}
