#include "gui/CGuiMouseInfo.h"

#include "core/formats/CResTGA.h"
#include "core/resources/CResHelper.h"
#include "engine/backend/RenderSystem.h"
#include "platform/app/Cursors.h"
#include "platform/win32/user/User.h"

#include <cstring>

namespace {

// The picture "ui_pointer", whose tip is its top left corner. It has 32 bits a pixel, and its bottom row
// first.
class PointerPicture : public CResHelper<CResTGA, RESTYPE_TGA> {
public:
    PointerPicture() { SetResRef("ui_pointer"); }

    // Null without such a picture.
    HCURSOR MakeCursor() {
        if (!m_resource->Demand())
            return nullptr;
        uint32_t width = 0, height = 0;
        uint8_t bits = 0;
        m_resource->GetTGAAttrib(&width, &height, &bits);
        const size_t rowSize = width * sizeof(uint32_t);
        HCURSOR cursor = nullptr;
        if (bits == 32 && m_resource->GetTGASize() >= rowSize * height) {
            std::vector<uint32_t> pixels(size_t{width} * height);
            for (size_t row = 0; row < height; ++row)
                std::memcpy(pixels.data() + row * width,
                            m_resource->GetTGADataPtr() + (height - 1 - row) * rowSize, rowSize);
            cursor = PLX::Cursor::Create(pixels, static_cast<int>(width));
        }
        m_resource->Release();
        return cursor;
    }
};

WORD CursorResourceForDisplay() {
    enum : WORD { Smallest = 131, Small = 130, Medium = 112, Large = 2 };
    const RenderSettings& display = RenderSystem::r_settings;
    if (display.m_nHeight <= 480)
        return Smallest;
    if (display.m_nHeight <= 600)
        return Small;
    return display.m_nHeight <= 800 && display.m_nWidth != 1152 ? Medium : Large;
}

// Setting no cursor would hide it, so without any of our own the system's arrow stays.
void SetGameCursor() {
    static const HCURSOR fromPicture = PointerPicture().MakeCursor();
    if (const HCURSOR fromProgram = LoadCursorA(nullptr, MAKEINTRESOURCEA(CursorResourceForDisplay())))
        SetCursor_Win32(fromProgram);
    else if (fromPicture)
        SetCursor_Win32(fromPicture);
}

} // namespace

void SetMorvCursor() {
    if (GetCursor_Win32())
        SetGameCursor();
}

void CGuiMouseInfo::ShowMouseCursor() {
    while (ShowCursor_Win32(TRUE) < 0) {
    }
    SetGameCursor();
}

void CGuiMouseInfo::HideMouseCursor() {
    while (ShowCursor_Win32(FALSE) >= 0) {
    }
}
