#pragma once

// The name of what the player has selected or targets. The GUI manager keeps it as m_pSelectedObject.

#include "game/world/CObjectId.h"
#include "gui/CGuiPanel.h"
#include "gui/controls/CGuiLabel.h"

class CGameObject;
class CManagerVorlings;

class CPanelCurrentSelectedObject : public CGuiPanel {
public:
    explicit CPanelCurrentSelectedObject(CManagerVorlings* manager);

    // Null for nothing.
    void SetCurrentSelectedObject(CGameObject* object);
    // Brightens the name for some seconds.
    void Pulse();

    void SetExtent(const CGuiExtent& extent) override;
    void Draw(float dt) override;

    CGuiLabel m_lName;

private:
    CObjectId m_nShownObjectId;
};
