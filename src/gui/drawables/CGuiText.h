#pragma once

// A text, broken into lines that fit the width of its extent. It shows nothing before it is initialised,
// loaded or assigned to.

#include "core/resources/CResRef.h"
#include "engine/gui/CZypGUIString.h"
#include "gui/drawables/CGuiDrawable.h"

#include <memory>

struct GuiTextValues {
    static constexpr uint32_t NoStrRef = 0xFFFFFFFF;

    // Only the setters may change these five.
    CExoString m_sText;
    uint32_t m_nStrRef = NoStrRef;
    CResRef m_Font = "fnt_console";
    Vector m_Color = CGuiDrawable::White;
    uint8_t m_nAlignment = TextAlignment::TopLeft;

    float m_fAlpha = 1;
    bool m_bPulsing = false;
};

class CGuiTextParams : public GuiTextValues {
public:
    CGuiTextParams() = default;
    CGuiTextParams(const CGuiTextParams& other)
        : GuiTextValues(other) {}
    CGuiTextParams& operator=(const CGuiTextParams& other);

    void SetFont(const CResRef& font);
    // Takes the text from the talk table, with its tokens replaced. NoStrRef keeps the text.
    void SetStrRef(uint32_t strRef);
    void SetText(const CExoString& text);
    void SetAlignment(int alignment);
    void SetColor(const Vector& color);
    void SetTextObject(CGuiText* text);

private:
    friend class CGuiText;

    // Null while the record is detached or its text shows nothing.
    CZypGUIString* String() const;
    void ShowText();

    CGuiText* m_pText = nullptr;
};

class CGuiText : public CGuiDrawable {
public:
    CGuiText() { m_Params.m_pText = this; }
    // Takes the other's text and look, but not its place.
    CGuiText& operator=(const CGuiText& other);

    void Initialize(const CGuiExtent& extent, const CGuiTextParams& params);
    bool Load(CResGFF* layout, CResStruct& owner, const CExoString& name) override;
    void SetExtent(const CGuiExtent& extent) override;
    void Draw(float dt) override;
    CGuiText* AsCGuiText() override { return this; }

    using CGuiDrawable::GetIdealHeight;
    // The height of the text at that width, or at CZypGUIString::OwnWidth.
    int GetIdealHeight(int width) { return m_pString ? m_pString->GetIdealPixelHeight(width) : 0; }
    // The least width at which the text takes no more lines than that.
    int GetIdealWidth(int lines) { return m_pString ? m_pString->GetIdealPixelWidth(lines) : 0; }
    int GetFontHeight() const { return m_pString ? m_pString->GetFontPixelHeight() : 0; }

    std::unique_ptr<CZypGUIString> m_pString;
    CGuiTextParams m_Params;

private:
    friend class CGuiTextParams;

    void Wrap();
};
