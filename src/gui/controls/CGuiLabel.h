#pragma once

// Labels show a text inside a border, or just a picture as the border's fill. They ignore the pointer.

#include "gui/controls/CGuiControl.h"
#include "gui/drawables/CGuiBorder.h"
#include "gui/drawables/CGuiText.h"

class CGuiLabel : public CGuiControl {
public:
    CGuiLabel() { IgnoreMouse(); }

    void Initialize(const CGuiExtent& extent, const CGuiTextParams& text, const CGuiBorderParams& border);
    // Takes the other's text and look.
    void Initialize(const CGuiExtent& extent, const CGuiLabel* other);
    using CGuiControl::Load;
    void Load(CResGFF* layout, CResStruct& fields) override;

    void SetExtent(const CGuiExtent& extent) override;
    void Draw(float dt) override;
    void ResChangeUpdate() override { m_Text.Initialize(m_Text.m_Extent, m_Text.m_Params); }
    CGuiLabel* AsLabel() override { return this; }

    CGuiBorder m_Border;
    CGuiText m_Text;
};

// A label with another border while it is active. Once initialised, it takes the pointer like a button.
class CGuiLabelHilight : public CGuiLabel {
public:
    void Initialize(const CGuiExtent& extent, const CGuiTextParams& text, const CGuiBorderParams& border,
                    const CGuiBorderParams& hilight);
    void Initialize(const CGuiExtent& extent, const CGuiLabelHilight* other);
    using CGuiLabel::Load;
    void Load(CResGFF* layout, CResStruct& fields) override;

    void SetExtent(const CGuiExtent& extent) override;
    void Draw(float dt) override;
    CGuiLabelHilight* AsLabelHilight() override { return this; }

    CGuiBorder m_Hilight;
};

// A long text that slides through a window. The label's extent lies inside that window.
class CGuiLabelScrolling : public CGuiLabel {
public:
    enum Direction : int32_t { Upwards = -1, Stopped = 0, Downwards = 1 };

    // These two make the label as high as its text, and put it at the top of the window.
    void SetStrRef(uint32_t strRef);
    void SetString(const CExoString& text);
    // The window lies in the parent.
    void SetViewPort(const CGuiExtent& window) { m_ViewPort = window; }
    const CGuiExtent& GetViewPort() const { return m_ViewPort; }

    // The handler is called once, when the text has gone by.
    template <class Owner>
    void AddEventDONESCROLL(std::type_identity_t<Owner>* target, GuiHandlerOf<Owner> handler) {
        m_done = {target, static_cast<GuiHandler>(handler)};
    }
    void OnDoneScroll();

    void Draw(float dt) override;
    CGuiLabelScrolling* AsLabelScrolling() override { return this; }

    float m_fScrollSpeed = 0; // lines a second
    float m_fScrollDelay = 0; // seconds before it starts
    Direction m_nScrollDirection = Stopped;
    int32_t m_nFontHeight = 0;
    int32_t m_nNumLines = 0;

private:
    void FitToText();
    bool HasFurtherToGo() const;
    void Scroll(float dt);

    CGuiExtent m_ViewPort;
    float m_fScrollFraction = 0;
    CGuiControlEvent m_done;
};
