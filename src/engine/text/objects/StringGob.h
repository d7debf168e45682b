#pragma once

// The scene object behind CZypString. Its letters keep their size on the screen: each line is drawn from the
// pixel at which its place in the world is seen.

#include "engine/objects/Gob.h"
#include "engine/text/CZypFont.h"
#include "engine/text/objects/CZypString.h"

#include <functional>

class StringGob : public Gob, public CZypString {
public:
    // A negative limit means none, and a text of one line doesn't wrap. It starts with the first loaded font.
    explicit StringGob(int lineLimit);
    ~StringGob() override;

    // As a scene object
    CZypObject* AsCZypObject() override { return nullptr; }
    CZypString* AsString() override { return this; }
    void Render() override;
    CZypObject* HitCheck(Vector start, Vector end, Vector* hit, CHitInfo* query) override;
    using Gob::GetMinimumBoundingBox;
    void GetMinimumBoundingBox() override {}

    // Placement
    using Gob::AttachToObject;
    using Gob::AttachToPart;
    CZypBehavior* AttachToObject(CZypObject* target, const char* partName, int flags) override;
    CZypBehavior* AttachToPart(CZypObject* target, CZypPart* part, int flags) override;
    int AttachCornersToObjects(CZypObject* target, const char* firstPart, const char* secondPart) override;
    int SetPositionOffset(Vector offset) override;
    void SetPosition(Vector position) override { m_position = position; }
    void AttachModel(CZypObject* model, int line) override { m_lines[line]->m_model = model; }
    CZypObject* GetAttachedModel(int line) override;
    void* GetExternalData() const override { return Gob::GetExternalData(); }
    void SetExternalData(void* data) override { Gob::SetExternalData(data); }

    // The font
    int SetFont(const char* name) override;
    int SetFontPassword(const char* name, char mask) override;
    int GetCurrentFontIndex() override { return m_font ? m_font->GetListIndex() : -1; }
    int SuggestDeleteCurrentFont() override;
    virtual const char* GetFontName() const { return m_font ? m_font->m_name.c_str() : ""; }

    // The box
    void SetAlignment(float share) override { m_alignment = share; }
    void SetAlignmentVertical(float share) override { m_verticalAlignment = share; }
    virtual float GetAlignment() const { return m_alignment; }
    virtual float GetAlignmentVertical() const { return m_verticalAlignment; }
    void SetMaxWidth(float width) override { m_maxWidth = width; }
    void SetMaxHeight(float height) override { m_maxHeight = height; }
    void SetTextWrapping(bool wraps) override { m_wraps = wraps; }

    // Colours
    void SetColorDefault(float red, float green, float blue, float alpha) override;
    void SetColorSelected(float red, float green, float blue, float alpha) override;
    void SetIndexedColor(int index, float red, float green, float blue, float alpha) override;
    virtual CStringColor GetColorDefault() const { return m_colors[DefaultColor]; }
    int GetNumColors() const override { return static_cast<int>(m_colors.size()); }
    void SetLineColor(int line, int index) override { m_lines[line]->m_colorIndex = index; }
    int GetLineColor(int line) const override { return m_lines[line]->m_colorIndex; }

    // The window of visible lines
    int ScrollToLine(int line) override;
    int ScrollToPixel(int pixel) override;
    float GetLinePixelWidth(int line) const override { return m_lines[line]->m_visibleWidth / PixelSize; }
    float GetLinePixelHeight(int line) const override { return m_lines[line]->m_height / PixelSize; }
    void SetLinePixelHeight(int line, float pixels) override { m_lines[line]->m_height = pixels * PixelSize; }
    void RefreshDisplay() override { RecalcDisplayData(); }
    const StringDisplayInfo* GetDisplayInfo() const override { return &m_display; }

    // The text
    void SetText(const char* text) override;
    void AddText(const char* text) override;
    void AddLine(const char* text) override;
    void InsertLine(const char* text, int line) override;
    void DeleteLine(int line) override;
    void SetLine(int line, const char* text) override;
    const char* GetTextLine(int line) const override { return m_lines[line]->Text().c_str(); }
    int GetTextLineCount() const override { return static_cast<int>(m_lines.size()); }
    Lines& GetStringsArray() override { return m_lines; }
    int GetLineState(int line) const override { return m_lines[line]->m_state; }
    void SetLineState(int line, int state) override { m_lines[line]->m_state = state; }

    // The caret
    int InsertTextAtCaret(const char* text) override;
    int DeleteTextAtCaret(int count) override;
    int GetCaretLinePos() const override { return m_caret.line; }
    int SetCaretLinePos(int line) override;
    int GetCaretColumnPos() const override { return m_caret.column; }
    int SetCaretColumnPos(int column) override;
    int MoveCaretTo(Vector worldPoint) override;
    void SetCaretVisible(bool visible) override { m_caretVisible = visible; }

private:
    static constexpr float PixelSize = 0.01f;
    static constexpr int DefaultColor = 0, SelectionColor = 1;
    // As a column and as a caret's x, this lies beyond the end of any line.
    static constexpr int FarRight = 1000000;

    void UseFont(CZypFont* font);

    bool IsLine(int line) const { return line >= 0 && line < GetTextLineCount(); }
    CStringItem& NewLine(const char* text, int at);
    void Measure(CStringItem& line);
    void MeasureAfresh(CStringItem& line);
    int WrapLines(int first);
    void UnWrapLines(int line);

    void RecalcDisplayData();
    void ShowAsManyLinesAsYouCan_Temp();
    float HeightLimit() const;
    int EndOfWindow() const;
    float RoomAbove() const { return (m_maxHeight - m_visibleHeight) * m_verticalAlignment; }
    float RoomLeftOf(int line) const;

    // Moves the caret along a line to x, or to the column if that comes first.
    void PlaceCaret(int line, int column, float x, bool passNewlines);
    void PlaceCaretAtStart(int line);

    // Calls visit(line, origin) in the object's own frame, and returns the origin of a line below the last.
    Vector ForEachVisibleLine(const std::function<void(int, const Vector&)>& visit) const;
    void RenderLine(int index, const Vector& origin);
    void RenderCaret(const Vector& lineOrigin);

    bool m_wraps;
    SafePointer<CZypFont> m_font;
    CCaret m_caret;
    bool m_caretVisible = false;
    float m_alignment = 0;
    float m_verticalAlignment = 0;
    Lines m_lines;
    int32_t m_lineLimit;
    std::vector<CStringColor> m_colors{CStringColor()};
    StringDisplayInfo m_display;
    float m_maxWidth = 0;
    float m_maxHeight = -0.00001f;
    float m_totalHeight = 0;
    float m_visibleHeight = 0;
    float m_pixelOffset = 0; // How much of the first visible line is scrolled away.
    bool m_scrollsByPixel = false;
    float m_pixelLineHeight = 0;
};
