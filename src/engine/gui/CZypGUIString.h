#pragma once

// A block of text in the GUI, broken into lines that fit its rectangle.
//
// Texts are UTF-8. Places and sizes are virtual pixels of the current GUI viewport, which also clips the
// text; the rectangle doesn't. A string whose x and width are both 0 hasn't been placed, and neither wraps
// nor draws. One without a usable font has no lines and no size. The caller deletes what NewCZypGUIString
// returns.

#include "engine/gui/ZypGUI.h"

namespace TextAlignment {
enum : uint8_t {
    Left = 1,
    Centre = 2,
    Right = 4,
    Top = 8,
    Middle = 16,
    Bottom = 32,

    HorizontalBits = Left | Centre | Right,
    VerticalBits = Top | Middle | Bottom,
    TopLeft = Top | Left,
};
}

class CZypGUIString {
public:
    // As a width to wrap at: that of the rectangle.
    static constexpr int OwnWidth = -1;
    static constexpr short NoCursor = -1;

    virtual ~CZypGUIString() = default;

    virtual Vector GetColor() const = 0;
    virtual void SetColor(const Vector& color) = 0;
    // The scale starts as the global one. It sizes the letters, but not the distance between lines.
    virtual void SetScale(float scale) = 0;
    virtual float GetScale() const = 0;

    // In characters. The terminator counts too, except after SetStringSize.
    virtual short GetStringSize() const = 0;
    // Cuts the text, and returns how many characters are left.
    virtual short SetStringSize(short size) = 0;
    virtual void SetString(const char* text) = 0;

    virtual void SetAlignment(unsigned char alignment) = 0;
    virtual unsigned char GetAlignment() const = 0;
    virtual void SetAlignmentVertical(unsigned char alignment) = 0;
    virtual unsigned char GetAlignmentVertical() const = 0;
    virtual void SetAlignmentHorizontal(unsigned char alignment) = 0;
    virtual unsigned char GetAlignmentHorizontal() const = 0;

    // The cursor is only kept for the caller, and never drawn.
    virtual void SetCursorIndex(short index) = 0;
    virtual short GetCursorIndex() const = 0;
    virtual void DisableCursor() = 0;

    // The font's name, or null. Setting it returns the font's slot, or -1.
    virtual const char* GetFontTexture() const = 0;
    virtual int SetFontTexture(const char* fontName) = 0;
    // The distance between lines.
    virtual int GetFontPixelHeight() const = 0;

    // A new text or font drops the lines, and the next draw makes them again. A new rectangle doesn't.
    virtual void WrapStrings(int width) = 0;
    // These two leave the lines as they are. The ideal width is the least, within 5, for that many lines.
    virtual int GetIdealPixelHeight(int width) = 0;
    virtual int GetIdealPixelWidth(int maxLines) = 0;
    virtual int GetNumLines() const = 0;

    // The forms with floats work in fractions of the current viewport.
    virtual void GetPositionBoundingRect(int& x, int& y) const = 0;
    virtual void SetPositionBoundingRect(int x, int y) = 0;
    virtual void GetPositionBoundingRect(float& x, float& y) const = 0;
    virtual void SetPositionBoundingRect(float x, float y) = 0;
    virtual void GetSizeBoundingRect(int& width, int& height) const = 0;
    virtual void SetSizeBoundingRect(int width, int height) = 0;
    virtual void GetSizeBoundingRect(float& width, float& height) const = 0;
    virtual void SetSizeBoundingRect(float width, float height) = 0;

    virtual void Draw() = 0;
    virtual void Draw(float alpha) = 0;
};

// A null text is an empty one.
CZypGUIString* NewCZypGUIString(const char* text, const char* fontName, const Vector& color);

// Waits until no glyph is being read.
void ZypFinishGuiStringAsynchReads();
