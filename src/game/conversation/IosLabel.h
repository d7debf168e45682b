#pragma once

// The controls of conversations write with the platform's TrueType font, which wraps and shrinks a text until
// it fits its box. Boxes are in GUI units, and font sizes in pixels.

#include "core/base/CExoString.h"
#include "gui/controls/CGuiControl.h"

class CZypGUIImage;

// With `flatten` each line end becomes two spaces; otherwise at most two in a row are kept. Those at the end
// are dropped, and so is what doesn't fit into `size` bytes with a terminator.
CExoString FilterString(bool flatten, const CExoString& text, size_t size = 2048);

class IosControl : public CGuiControl {
protected:
    struct TextStyle {
        int fontSize;
        GuiPoint padding;
        int maximumLines;
        bool centred;
    };

    // An image may be null.
    static void DrawImage(CZypGUIImage* image, const CGuiExtent& box, float alpha = 1);
    static void DrawTextWrapped(const CExoString& text, const CGuiExtent& box, const TextStyle& style);
    // The size at which the text is drawn into the box, with its padding; 0 when it can't be.
    static int GetFittingFontSize(const CExoString& text, const CGuiExtent& box, const TextStyle& style);
    // With `clip`, nothing is drawn above or below the current GUI viewport.
    static void DrawTextWithBackground(bool clip, CZypGUIImage* image, const CExoString& text,
                                       const CGuiExtent& box, const TextStyle& style);
};

class IosLabel : public IosControl {
public:
    IosLabel();
    ~IosLabel() override;

    // Null for none.
    void SetImage(const char* name);
    void SetFontSize(int size, float padScaleX, float padScaleY);
    void SetString(const CExoString& text) { m_sString = FilterString(m_bFlattenNewlines, text); }
    // Makes the lines of the text about equally long, without adding any. A new text needs it anew.
    void BalanceLines();
    void Draw(float dt) override;
    void PlayClickSound();

    bool m_bTextFlag = true; // Each line is centred.
    int m_nTextOption = 12;  // the most lines
    int m_nFontSize = 24;
    bool m_bFlattenNewlines = true;
    float m_fPadScaleX = 1;
    float m_fPadScaleY = 1;
    std::unique_ptr<CZypGUIImage> m_pBackground;
    CExoString m_sString;

protected:
    static std::unique_ptr<CZypGUIImage> LoadPicture(const char* name);

private:
    TextStyle StyleWithIndent(int indent) const;

    int m_nIndent = 0; // on both sides, beyond the padding
};
