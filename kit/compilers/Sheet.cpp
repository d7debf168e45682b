// NAME.sheet.svg: many small pictures for screens in one drawing, so that they can share gradients and
// shapes.
//
// Each element <svg id="NAME" width="W" height="H"> inside the drawing, with its attributes in that order,
// becomes NAME.tga. The baker gives the pictures their places and the drawing its size. They get no mipmaps.

#include "kit/baker/Ffmpeg.h"

#include <algorithm>
#include <regex>

namespace kit {
namespace {

constexpr size_t PixelSize = 4;

struct Cell {
    std::string name;
    size_t top;
    uint16_t width, height;
};

struct Sheet {
    std::string drawing; // with the pictures below one another
    std::vector<Cell> cells;
};

Sheet Arrange(const Job& job) {
    static const std::regex picture(R"re( id="(\w+)" width="([1-9]\d{0,3})" height="([1-9]\d{0,3})")re");
    constexpr std::string_view tag = "<svg";
    Sheet sheet{job.Text()};
    std::string& text = sheet.drawing;
    const size_t root = text.find(tag);
    size_t width = 0, height = 0;
    for (size_t at = root; at != text.npos && (at = text.find(tag, at + 1)) != text.npos;) {
        const auto start = text.cbegin() + static_cast<ptrdiff_t>(at + tag.size());
        std::smatch match;
        if (!std::regex_search(start, text.cend(), match, picture, std::regex_constants::match_continuous))
            SourcePlace{job.Path(), static_cast<size_t>(std::count(text.cbegin(), start, '\n')) + 1}.Fail(
                "a picture begins with its id, width and height");
        const Cell cell{match[1], height, static_cast<uint16_t>(std::stoi(match[2])),
                        static_cast<uint16_t>(std::stoi(match[3]))};
        sheet.cells.push_back(cell);
        text.insert(at + tag.size(), " y=\"" + std::to_string(height) + "\"");
        width = std::max<size_t>(width, cell.width);
        height += cell.height;
    }
    if (sheet.cells.empty())
        job.Place().Fail("the sheet holds no picture");
    text.insert(root + tag.size(),
                " width=\"" + std::to_string(width) + "\" height=\"" + std::to_string(height) + "\"");
    return sheet;
}

Image Cut(const Image& whole, const Cell& cell) {
    Image image{cell.width, cell.height, whole.bits, {}};
    const size_t lowestRow = whole.height - cell.top - cell.height;
    for (size_t row = lowestRow; row < lowestRow + cell.height; ++row) {
        const auto pixels =
            std::span(whole.pixels).subspan(row * whole.width * PixelSize, cell.width * PixelSize);
        image.pixels.insert(image.pixels.end(), pixels.begin(), pixels.end());
    }
    return image;
}

} // namespace

void CompileSheet(Job& job) {
    const Sheet sheet = Arrange(job);
    const Image whole = RenderDrawing(job, {job.Path(), sheet.drawing});
    for (const Cell& cell : sheet.cells) {
        job.Write(cell.name + ".tga", WriteTga(Cut(whole, cell)));
        job.Write(cell.name + ".txi", ToBytes("mipmap 0\n"));
    }
}

} // namespace kit
