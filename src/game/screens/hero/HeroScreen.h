#pragma once

// A screen of the running game that shows the hero's model. It draws the shared view itself, over its own
// controls, so that the view lies in its layer.

#include "game/hud/Captions.h"
#include "game/screens/CExplainedPanel.h"

class CManagerVorlings;
class CPanelModelView;

class HeroScreen : public CExplainedPanel {
public:
    void SetExtent(const CGuiExtent& extent) override;
    void Draw(float dt) override;
    void SetToBeDeleted(RemovalTime time) override;

protected:
    using CExplainedPanel::CExplainedPanel;

    // Becomes the view's topmost parent. A view that has to be made shows the hero as he looks now.
    void GrabModelView();
    // Shows or hides the view's own labels, whenever this screen has come to the top.
    virtual void PlaceModelView(CPanelModelView& view) = 0;

    Captions m_captions;
    CGuiLabel m_modelPlace; // is hidden, and gives the view its extent and the picture of its border

private:
    // Null unless this screen is its topmost parent.
    CPanelModelView* OwnModelView();
};
