#pragma once

// The box with a line that is spoken outside a conversation. Deleting it stops the voice.

#include "game/hud/Panel.h"
#include "game/world/CObjectId.h"
#include "gui/CGuiPanel.h"
#include "gui/controls/CGuiLabel.h"

class CExoLocString;
class CManagerVorlings;

class CPanelFloatingText : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::FloatingText;

    explicit CPanelFloatingText(CManagerVorlings* manager);

    // Tokens in the text speak of the token object.
    void SetText(CObjectId speaker, const CExoLocString& text, CObjectId tokenObject, unsigned char gender,
                 bool showName);
    void ResizeForCurrentText();
    void Update(float dt) override;
    void Draw(float dt) override;
    void SetToBeDeleted(RemovalTime time) override;

    CGuiLabel m_lText;

private:
    int GetTop();

    CGuiLabel m_lClose;
    CGuiExtent m_layoutExtent;
    SafePointer<CGuiPanel> m_lesson; // the text of a lesson, which this stands on
};
