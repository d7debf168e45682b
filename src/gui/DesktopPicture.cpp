/*
 * Copies a 32-bit TGA resource into a picture of its own, turned so that the top row comes first.
 */
#include "gui/DesktopPicture.h"

#include "core/formats/CResTGA.h"
#include "core/resources/CResHelper.h"

#include <cstring>

namespace {

class TgaHelper : public CResHelper<CResTGA, RESTYPE_TGA> {
public:
    explicit TgaHelper(const char* name) { SetResRef(name); }

    DesktopPicture Read() {
        DesktopPicture picture;
        // A failed Demand returns at once, without the Release that a successful one needs.
        if (!m_resource->Demand())
            return picture;
        uint32_t width = 0, height = 0;
        uint8_t bits = 0;
        m_resource->GetTGAAttrib(&width, &height, &bits);
        const size_t rowSize = width * sizeof(uint32_t);
        // The size is checked before copying, so data that is too short gives an empty picture.
        // With a height of 3, row 0 is copied from row 2.
        if (bits == 32 && m_resource->GetTGASize() >= rowSize * height) {
            picture.width = static_cast<int>(width);
            picture.pixels.resize(size_t{width} * height);
            // The bottom row comes first.
            for (size_t row = 0; row < height; ++row)
                std::memcpy(picture.pixels.data() + row * width,
                            m_resource->GetTGADataPtr() + (height - 1 - row) * rowSize, rowSize);
        }
        m_resource->Release();
        return picture;
    }
};

} // namespace

DesktopPicture ReadDesktopPicture(const char* name) {
    return TgaHelper(name).Read();
}
