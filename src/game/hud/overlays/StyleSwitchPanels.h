#pragma once

#include "core/resources/CResRef.h"
#include "game/hud/Panel.h"
#include "gui/CGuiPanel.h"

class CManagerVorlings;

// The icon of a new style, which flies from the style cross to the hero's head.
class CPanelStyleFlash : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::StyleFlash;
    explicit CPanelStyleFlash(CManagerVorlings* manager);

    // The panel goes at once when the head can't be seen, and else when the icon has arrived.
    void Flash(const CResRef& image, const CGuiExtent& from);
};

// Covers a game that was paused for it, until the trigger is released. Any press closes it too, since a mouse
// and fingers have no trigger.
class CPanelStyleSwitchBig : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::StyleSwitchBig;
    explicit CPanelStyleSwitchBig(CManagerVorlings* manager);

    void SetToBeDeleted(RemovalTime time) override;

private:
    void OnTriggerRelease(CGuiControl* control, long value);
    void OnPress(CGuiControl* control, long value);
};
