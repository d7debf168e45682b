/*
 * Keeps a text's values in a record that can be linked to the CGuiText showing it. The setters
 * store a value and, when an engine string exists, pass it on, wrapping again where the line
 * breaks may change. SetTextObject makes the string if there is none and applies all the values at
 * once, so Initialize, Load and assignment end there.
 */
#include "gui/drawables/CGuiText.h"

#include "core/base/CExoBase.h"
#include "core/formats/CTlkTable.h"
#include "gui/LayoutFields.h"

namespace {

CExoString TextOf(const CResRef& name) {
    CExoString text;
    name.CopyToString(text);
    return text;
}

CExoString FetchText(uint32_t strRef) {
    constexpr uint8_t FirstGender = 0;
    STR_RES entry;
    if (CTlkTable* table = g_pExoBase ? g_pExoBase->m_pTalkTable : nullptr) {
        table->m_nGender = FirstGender;
        table->FetchInternal(strRef, entry, true, true);
    }
    return entry.m_sText;
}

} // namespace

// The link isn't copied: this record stays with its own text, whose string is then made or updated
// from the new values.
CGuiTextParams& CGuiTextParams::operator=(const CGuiTextParams& other) {
    GuiTextValues::operator=(other);
    SetTextObject(m_pText);
    return *this;
}

CZypGUIString* CGuiTextParams::String() const {
    return m_pText ? m_pText->m_pString.get() : nullptr;
}

void CGuiTextParams::SetFont(const CResRef& font) {
    m_Font = font;
    if (String() && font.IsValid()) {
        String()->SetFontTexture(TextOf(font).CStr());
        m_pText->Wrap();
    }
}

void CGuiTextParams::SetStrRef(uint32_t strRef) {
    m_nStrRef = strRef;
    if (strRef != NoStrRef) {
        // SetText would reset m_nStrRef, so the text is stored directly.
        m_sText = FetchText(strRef);
        ShowText();
    }
}

void CGuiTextParams::SetText(const CExoString& text) {
    m_sText = text;
    m_nStrRef = NoStrRef;
    ShowText();
}

void CGuiTextParams::ShowText() {
    if (String()) {
        String()->SetString(m_sText.CStr());
        m_pText->Wrap();
    }
}

void CGuiTextParams::SetAlignment(int alignment) {
    m_nAlignment = alignment & (TextAlignment::HorizontalBits | TextAlignment::VerticalBits);
    if (String()) {
        String()->SetAlignment(m_nAlignment);
        m_pText->Wrap();
    }
}

void CGuiTextParams::SetColor(const Vector& color) {
    m_Color = color;
    if (String())
        String()->SetColor(color);
}

void CGuiTextParams::SetTextObject(CGuiText* text) {
    m_pText = text;
    if (!text)
        return;
    const CExoString font = TextOf(m_Font);
    if (!text->m_pString)
        text->m_pString.reset(NewCZypGUIString(nullptr, m_Font.IsValid() ? font.CStr() : nullptr, m_Color));
    else if (m_Font.IsValid())
        String()->SetFontTexture(font.CStr());
    String()->SetString(m_sText.CStr());
    String()->SetAlignment(m_nAlignment);
    String()->SetColor(m_Color);
    // Gives the string the extent, which a new one doesn't have yet, and wraps it.
    text->SetExtent(text->m_Extent);
}

CGuiText& CGuiText::operator=(const CGuiText& other) {
    m_Params = other.m_Params;
    return *this;
}

void CGuiText::Initialize(const CGuiExtent& extent, const CGuiTextParams& params) {
    // Dropping the string makes the assignment below build a new one. The extent must be set
    // before that, since the assignment wraps to it.
    m_pString.reset();
    m_Extent = extent;
    m_Params = params;
}

bool CGuiText::Load(CResGFF* layout, CResStruct& owner, const CExoString& name) {
    const auto fields = LayoutFields(layout, owner).Struct(name.CStr());
    if (!fields)
        return false;
    const GuiTextValues defaults;
    // Without a string the setters only store, and SetTextObject builds and wraps once at the end.
    m_pString.reset();
    m_Params.SetFont(fields->Name("FONT", defaults.m_Font));
    m_Params.SetColor(fields->Color("COLOR", defaults.m_Color));
    // TEXT goes before STRREF: a valid reference replaces the text, while SetText would wipe the
    // reference.
    m_Params.SetText(fields->Text("TEXT"));
    m_Params.SetStrRef(fields->Dword("STRREF", defaults.m_nStrRef));
    m_Params.SetAlignment(fields->Int("ALIGNMENT", defaults.m_nAlignment));
    m_Params.m_bPulsing = fields->Flag("PULSING");
    m_Params.SetTextObject(this);
    return true;
}

void CGuiText::SetExtent(const CGuiExtent& extent) {
    m_Extent = extent;
    if (!m_pString)
        return;
    m_pString->SetPositionBoundingRect(extent.left, extent.top);
    m_pString->SetSizeBoundingRect(extent.width, extent.height);
    Wrap();
}

// Needs a string, which the callers check. An extent without width or height is left unwrapped.
void CGuiText::Wrap() {
    if (m_Extent.width != 0 && m_Extent.height != 0)
        m_pString->WrapStrings(CZypGUIString::OwnWidth);
}

void CGuiText::Draw(float dt) {
    CGuiDrawable::Draw(dt);
    const float alpha = m_Params.m_bPulsing ? m_fPulsingAlpha : m_Params.m_fAlpha;
    if (m_pString && alpha > 0)
        m_pString->Draw(alpha);
}
