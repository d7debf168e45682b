#pragma once

// Buttons: a caption in a border, which changes while the button has the focus. Their owners bind handlers to
// Accept, AlternateAccept and Click. A button plays its own sound.

#include "gui/controls/CGuiNavigable.h"
#include "gui/drawables/CGuiBorder.h"
#include "gui/drawables/CGuiText.h"

class CGuiButton : public CGuiNavigable {
public:
    virtual void Initialize(const CGuiExtent& extent, const CGuiTextParams& text,
                            const CGuiBorderParams& border, const CGuiBorderParams& hilight);
    // Takes the other's caption and look.
    virtual void Initialize(const CGuiExtent& extent, const CGuiButton* other);
    using CGuiNavigable::Load;
    void Load(CResGFF* layout, CResStruct& fields) override;

    void SetExtent(const CGuiExtent& extent) override;
    void HandleInputEvent(GuiEvent id, long value) override;
    void Draw(float dt) override;
    void ResChangeUpdate() override { m_Text.Initialize(m_Text.m_Extent, m_Text.m_Params); }
    CGuiButton* AsButton() override { return this; }

    CGuiBorder m_Border;
    CGuiBorder m_Hilight;
    CGuiText m_Text;

private:
    bool Accepts(GuiEvent id) const;
};

// A button that is on or off. Its handlers already see the new state.
class CGuiButtonToggle : public CGuiButton {
public:
    using CGuiButton::Initialize;
    void Initialize(const CGuiExtent& extent, const CGuiTextParams& text, const CGuiBorderParams& border,
                    const CGuiBorderParams& hilight, const CGuiBorderParams& selected,
                    const CGuiBorderParams& hilightSelected);
    void Initialize(const CGuiExtent& extent, const CGuiButtonToggle* other);
    using CGuiButton::Load;
    void Load(CResGFF* layout, CResStruct& fields) override;

    void SetExtent(const CGuiExtent& extent) override;
    void HandleInputEvent(GuiEvent id, long value) override;
    void Draw(float dt) override;
    CGuiButtonToggle* AsButtonToggle() override { return this; }

    CGuiBorder m_Selected;
    CGuiBorder m_HilightSelected;
    GuiEvent m_nToggleEvent = GuiEvent::Accept; // A click toggles too.
    bool m_bSelected = false;
};

// A button with a square icon to the left of its border, for rows of items.
class CGuiIconTextButton : public CGuiButton {
public:
    void Initialize(const CGuiText& text, const CGuiBorder& border, const CGuiBorder& hilight, int width,
                    int height, bool pulse);
    void InitializeIcon(const CResRef& icon, const CResRef& hilight, bool pulse);
    void InitializeIcon(const CResRef& overlay, const CResRef& hilight, const CResRef& icon, bool pulse,
                        FillStyle fillStyle);

    void SetExtent(const CGuiExtent& extent) override;
    // This doesn't advance the button's own scheduler.
    void Draw(float dt) override;

    CGuiBorder m_Icon;
    CGuiBorder m_IconHilight; // over the icon while the button is active
    CGuiBorder m_IconOverlay; // over the icon at all times
    bool m_bFixedIconSize = false;

private:
    // These two know nothing of the icon, and only assert.
    void Initialize(const CGuiExtent&, const CGuiTextParams&, const CGuiBorderParams&,
                    const CGuiBorderParams&) override;
    void Initialize(const CGuiExtent&, const CGuiButton*) override;
};
