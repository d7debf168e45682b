#pragma once

// The string behind CZypGUIString. It waits for its glyphs before it measures or draws.

#include "engine/gui/CZypGUIString.h"
#include "engine/text/CZypFont.h"

#include <string>
#include <vector>

class CZypGUIStringInternal : public CZypGUIString {
public:
    CZypGUIStringInternal(const char* text, const char* fontName, const Vector& color);

    Vector GetColor() const override { return m_color; }
    void SetColor(const Vector& color) override { m_color = color; }
    void SetScale(float scale) override { m_scale = scale; }
    float GetScale() const override { return m_scale; }

    short GetStringSize() const override { return static_cast<short>(m_reportedSize); }
    short SetStringSize(short size) override;
    void SetString(const char* text) override;

    void SetAlignment(unsigned char alignment) override { m_alignment = alignment; }
    unsigned char GetAlignment() const override { return m_alignment; }
    void SetAlignmentVertical(unsigned char vertical) override {
        m_alignment = GetAlignmentHorizontal() | vertical;
    }
    unsigned char GetAlignmentVertical() const override { return m_alignment & TextAlignment::VerticalBits; }
    void SetAlignmentHorizontal(unsigned char horizontal) override {
        m_alignment = GetAlignmentVertical() | horizontal;
    }
    unsigned char GetAlignmentHorizontal() const override {
        return m_alignment & TextAlignment::HorizontalBits;
    }

    void SetCursorIndex(short index) override { m_cursor = index; }
    short GetCursorIndex() const override { return m_cursor; }
    void DisableCursor() override { m_cursor = NoCursor; }

    const char* GetFontTexture() const override { return m_cCacheFontManager->GetFontName(m_font); }
    int SetFontTexture(const char* fontName) override;
    int GetFontPixelHeight() const override;

    void WrapStrings(int width) override;
    int GetIdealPixelHeight(int width) override;
    int GetIdealPixelWidth(int maxLines) override;
    int GetNumLines() const override { return static_cast<int>(m_lines.size()); }

    void GetPositionBoundingRect(int& x, int& y) const override;
    void SetPositionBoundingRect(int x, int y) override;
    void GetPositionBoundingRect(float& x, float& y) const override;
    void SetPositionBoundingRect(float x, float y) override;
    void GetSizeBoundingRect(int& width, int& height) const override;
    void SetSizeBoundingRect(int width, int height) override;
    void GetSizeBoundingRect(float& width, float& height) const override;
    void SetSizeBoundingRect(float width, float height) override;

    void Draw() override { Draw(1); }
    void Draw(float alpha) override;

    // Waits for the glyphs of the text. 0 without a usable font.
    int ForceLoad();
    static void ForceAsynchReadsToFinish() { CZypFont::ForceAsynchReadsToFinish(); }
    static void CleanFontManager() { g_csForceLoad.reset(); }

    static inline CCacheFontManager* const m_cCacheFontManager = &CZypFont::m_cCacheFontManager;

private:
    struct Line {
        size_t start;  // The index of its first character.
        int32_t width; // In virtual pixels.
    };
    using Lines = std::vector<Line>;

    static constexpr int32_t NoWrapWidth = -1;

    bool HasTextAndPlace() const { return (m_x != 0 || m_width != 0) && !m_text.empty(); }
    const CMetaFont* MetaFont() const { return m_cCacheFontManager->GetMetaFont(m_font); }

    // These need the glyphs. An advance is in virtual pixels; a glyph that isn't loaded has none.
    std::optional<float> Advance(wchar_t character) const;
    // A character without a width of its own, such as a newline, counts as half as wide as the line is high.
    std::optional<float> AdvanceInLine(wchar_t character) const;
    float AdvanceFrom(size_t start) const;
    Lines BreakIntoLines(int width) const;
    int SearchWidth(int least, int most, size_t maxLines);

    // The lines that a wrap at this width would leave.
    Lines LinesAt(int width);
    float VerticalOffset() const;
    int HorizontalOffset(const Line& line) const;
    void DrawLines(const ZypGUIViewport& box, int bottom, uint32_t color) const;

    int32_t m_x = 0, m_y = 0, m_width = 0, m_height = 0;
    float m_scale;
    std::wstring m_text;
    size_t m_reportedSize = 0;
    int32_t m_font;
    Vector m_color;
    Lines m_lines;
    int16_t m_cursor = NoCursor;
    uint8_t m_alignment = TextAlignment::TopLeft;
    int32_t m_lastWrapWidth = NoWrapWidth;
};
