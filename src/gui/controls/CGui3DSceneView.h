#pragma once

// The control that shows a 3D scene in a panel. It ignores the pointer.

#include "gui/controls/CGuiControl.h"
#include "gui/drawables/CGuiScene.h"

class CGui3DSceneView : public CGuiControl {
public:
    CGui3DSceneView() { IgnoreMouse(); }

    void SetExtent(const CGuiExtent& extent) override;
    void Draw(float dt) override;

    const std::unique_ptr<CGuiScene> m_pScene = std::make_unique<CGuiScene>();

private:
    bool IsInFrontEnd();
};
