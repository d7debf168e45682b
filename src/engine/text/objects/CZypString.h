#pragma once

// Editable lines of text in a box in the 3D world, with a caret and a window of lines that scrolls.
//
// The box hangs from the object's position, to the right and down in its plane z = 0. Sizes are world units,
// and a pixel is a hundredth of one. Calls that name a line or a colour expect one that exists. Calls that
// return an int give 1 on success, unless they say otherwise. Main thread only.

#include "engine/text/objects/CStringItem.h"

#include <memory>
#include <vector>

struct StringDisplayInfo {
    int32_t firstVisibleLine = 0;
    int32_t visibleLineCount = 0;
    // The visible lines, and those above them that the box has room for.
    int32_t fittingLineCount = 0;
};

class CZypString {
public:
    using Lines = std::vector<std::unique_ptr<CStringItem>>;

    virtual ~CZypString() = default;

    // The text takes the part's position and orientation, and from then on follows only its position.
    virtual CZypBehavior* AttachToObject(CZypObject* target, const char* partName, int flags) = 0;
    virtual CZypBehavior* AttachToPart(CZypObject* target, CZypPart* part, int flags) = 0;
    // The box takes the size between two parts, and follows the first.
    virtual int AttachCornersToObjects(CZypObject* target, const char* firstPart, const char* secondPart) = 0;
    // Only for a text that has the behaviour CZypBehaviorAttachTranslate.
    virtual int SetPositionOffset(Vector offset) = 0;
    virtual void SetPosition(Vector position) = 0;
    virtual void AttachModel(CZypObject* model, int line) = 0;
    virtual CZypObject* GetAttachedModel(int line) = 0;
    virtual void* GetExternalData() const = 0;
    virtual void SetExternalData(void* data) = 0;

    // These give an index into CZypFont::s_LoadedFontList, or -1 without a font.
    virtual int SetFont(const char* name) = 0;
    virtual int SetFontPassword(const char* name, char mask) = 0;
    virtual int GetCurrentFontIndex() = 0;
    // Lets go of the font, and deletes it unless somebody else uses it.
    virtual int SuggestDeleteCurrentFont() = 0;

    // The share of the free room that lies left of a line, and above the text.
    virtual void SetAlignment(float share) = 0;
    virtual void SetAlignmentVertical(float share) = 0;
    // A width of 0 and a negative height set no limit.
    virtual void SetMaxWidth(float width) = 0;
    virtual void SetMaxHeight(float height) = 0;
    virtual void SetTextWrapping(bool wraps) = 0;

    // The table of colours grows as needed. Its first two are the default and that of a selection.
    virtual void SetColorDefault(float red, float green, float blue, float alpha) = 0;
    virtual void SetColorSelected(float red, float green, float blue, float alpha) = 0;
    virtual void SetIndexedColor(int index, float red, float green, float blue, float alpha) = 0;
    virtual int GetNumColors() const = 0;
    virtual void SetLineColor(int line, int index) = 0;
    virtual int GetLineColor(int line) const = 0;

    // The first gives the new first visible line, and the second always -1.
    virtual int ScrollToLine(int line) = 0;
    virtual int ScrollToPixel(int pixel) = 0;
    virtual float GetLinePixelWidth(int line) const = 0;
    virtual float GetLinePixelHeight(int line) const = 0;
    virtual void SetLinePixelHeight(int line, float pixels) = 0;
    // Measures all lines anew.
    virtual void RefreshDisplay() = 0;
    virtual const StringDisplayInfo* GetDisplayInfo() const = 0;

    // Of these, InsertLine and SetLine don't wrap.
    virtual void SetText(const char* text) = 0;
    virtual void AddText(const char* text) = 0;
    virtual void AddLine(const char* text) = 0;
    virtual void InsertLine(const char* text, int line) = 0;
    virtual void DeleteLine(int line) = 0;
    virtual void SetLine(int line, const char* text) = 0;
    virtual const char* GetTextLine(int line) const = 0;
    virtual int GetTextLineCount() const = 0;
    virtual Lines& GetStringsArray() = 0;
    virtual int GetLineState(int line) const = 0;
    virtual void SetLineState(int line, int state) = 0;

    virtual int InsertTextAtCaret(const char* text) = 0;
    virtual int DeleteTextAtCaret(int count) = 0;
    virtual int GetCaretLinePos() const = 0;
    virtual int SetCaretLinePos(int line) = 0;
    virtual int GetCaretColumnPos() const = 0;
    // A column outside the caret's line counts on into its neighbours.
    virtual int SetCaretColumnPos(int column) = 0;
    virtual int MoveCaretTo(Vector worldPoint) = 0;
    virtual void SetCaretVisible(bool visible) = 0;
};
