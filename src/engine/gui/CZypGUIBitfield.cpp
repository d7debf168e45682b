/*
 * Stores a grid of two-valued cells as a 16-bit texture with one texel for each cell, and draws it
 * as a GUI image. ResizeArray makes the texture, and the getters and setters lock it through
 * ForEachCell and translate between texels and the caller's format. The texture is the only copy
 * of the cells, so reading them takes a lock too. Drawing hands the device texture to the image
 * base class in place of a material.
 */
#include "engine/gui/CZypGUIBitfield.h"

#include "direct3d/Held.h"
#include "engine/backend/D3DRender.h"
#include "engine/gui/CZypGUIImageInternal.h"

namespace {

// In A1R5G5B5 this is full white with the alpha bit set, and 0 is black with the alpha bit off.
constexpr uint16_t WhiteCell = 0xFFFF;
constexpr uint16_t ClearCell = 0;
constexpr int BitsPerWord = 32;

constexpr unsigned BitOf(int column) {
    // The remainder is taken before the shift. Column 37 is bit 5 of word 1, so its mask is 32.
    return 1u << column % BitsPerWord;
}

// The cells are the texels of a texture.
class CZypGUIBitfieldInternal : public CZypGUIImageInternal, public CZypGUIBitfield {
public:
    // CZypGUIImage is inherited twice, once through each base, so these overrides serve calls
    // through either one. The name is ignored because the picture comes from the cells.
    void SetTexture(const char*) override {}
    int GetImageHeight() override { return m_rows; }
    int GetImageWidth() override { return m_columns; }
    int GetNumX() override { return 1; }
    int GetNumY() override { return 1; }
    int GetImageTID() override { return -1; }
    void Draw(float alpha) override { CZypGUIImageInternal::Draw(alpha); }
    void Draw(const ZypGUIDrawData& data) override { CZypGUIImageInternal::Draw(data); }
    // The batch is keyed by a material and its texture id, which the grid doesn't have, so a
    // buffered draw happens at once.
    void DrawBuffered(const ZypGUIDrawData& data) override { DrawUnbuffered(data); }
    void DrawUnbuffered(const ZypGUIDrawData& data) override;

    int GetArrayWidth() override { return m_columns; }
    int GetArrayHeight() override { return m_rows; }
    void ResizeArray(int width, int height) override;
    void GetBits(int* cells) override;
    void SetBits(const int* cells) override;
    void GetBitsToBitfield(unsigned int* const* rows) override;
    void SetBitsFromBitfield(const unsigned int* const* rows) override;
    void SetBitsFromBitfield(const unsigned int* const* rows, int left, int top, int right,
                             int bottom) override;

private:
    RECT Whole() const { return {0, 0, m_columns, m_rows}; }

    // Calls visit(texel, column, row) for the cells that lie in the rectangle.
    template <class Visit>
    void ForEachCell(const RECT& part, DWORD lockFlags, Visit visit) {
        D3DLOCKED_RECT locked;
        // Without a texture or a lock, visit is never called: getters leave the caller's memory
        // untouched, and setters change nothing.
        if (!m_cells || FAILED(m_cells->LockRect(0, &locked, nullptr, lockFlags)))
            return;
        // The rectangle is clipped to the grid. With 4 columns, a part from -2 to 9 visits columns
        // 0 to 3.
        for (int row = std::max(part.top, 0); row < std::min(part.bottom, m_rows); row++) {
            // Pitch counts bytes and may exceed the width of a row, so rows are stepped by it: a
            // pitch of 16 is 8 texels, even if only 5 are cells.
            uint16_t* texels = static_cast<uint16_t*>(locked.pBits) + row * (locked.Pitch / sizeof(uint16_t));
            for (int column = std::max(part.left, 0); column < std::min(part.right, m_columns); column++)
                visit(texels[column], column, row);
        }
        m_cells->UnlockRect(0);
    }

    Held<IDirect3DTexture9> m_cells;
    int32_t m_columns = 0;
    int32_t m_rows = 0;
};

void CZypGUIBitfieldInternal::DrawUnbuffered(const ZypGUIDrawData& data) {
    if (m_cells)
        DrawAtOnce(data, nullptr, m_cells.get());
}

void CZypGUIBitfieldInternal::ResizeArray(int width, int height) {
    m_cells.reset();
    // The sizes go to zero together with the texture, so that the early return leaves an empty
    // grid.
    m_columns = m_rows = 0;
    if (width < 1 || height < 1)
        return;
    m_columns = width;
    m_rows = height;
    // In the managed pool Direct3D keeps a copy in system memory, so the cells outlast a device
    // reset. If there is no texture, the sizes still stand, but drawing and cell access do
    // nothing.
    D3DRender::cm_lpd3dDevice->CreateTexture(width, height, 1, 0, D3DFMT_A1R5G5B5, D3DPOOL_MANAGED,
                                             Into(m_cells), nullptr);
}

void CZypGUIBitfieldInternal::GetBits(int* cells) {
    ForEachCell(Whole(), D3DLOCK_READONLY, [&](uint16_t texel, int column, int row) {
        // The array needs width times height numbers. With 10 columns, column 3 of row 2 is entry
        // 23.
        cells[row * m_columns + column] = texel != ClearCell;
    });
}

void CZypGUIBitfieldInternal::SetBits(const int* cells) {
    ForEachCell(Whole(), 0, [&](uint16_t& texel, int column, int row) {
        texel = cells[row * m_columns + column] ? WhiteCell : ClearCell;
    });
}

void CZypGUIBitfieldInternal::GetBitsToBitfield(unsigned int* const* rows) {
    ForEachCell(Whole(), D3DLOCK_READONLY, [&](uint16_t texel, int column, int row) {
        unsigned& word = rows[row][column / BitsPerWord];
        // Only the bit of this cell changes. With 40 columns, the upper 24 bits of the second word
        // stay as the caller had them.
        word = texel == ClearCell ? word | BitOf(column) : word & ~BitOf(column);
    });
}

void CZypGUIBitfieldInternal::SetBitsFromBitfield(const unsigned int* const* rows) {
    SetBitsFromBitfield(rows, 0, 0, m_columns, m_rows);
}

void CZypGUIBitfieldInternal::SetBitsFromBitfield(const unsigned int* const* rows, int left, int top,
                                                  int right, int bottom) {
    ForEachCell({left, top, right, bottom}, 0, [&](uint16_t& texel, int column, int row) {
        // The rows are indexed by position in the grid, not in the rectangle, so a partial update
        // takes the same arrays as a full one.
        texel = rows[row][column / BitsPerWord] & BitOf(column) ? ClearCell : WhiteCell;
    });
}

} // namespace

CZypGUIBitfield* NewCZypGUIBitfield() {
    return new CZypGUIBitfieldInternal;
}
