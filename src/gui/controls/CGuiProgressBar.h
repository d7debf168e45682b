#pragma once

// A frame with a bar inside that grows with a value. It is vertical when it is higher than wide, and full
// while the maximum is 0.

#include "gui/controls/CGuiControl.h"
#include "gui/drawables/CGuiBorder.h"

class CGuiProgressBar : public CGuiControl {
public:
    void Initialize(const CGuiExtent& extent, const CGuiBorderParams& border,
                    const CGuiBorderParams& progress);
    void Initialize(const CGuiExtent& extent, const CGuiProgressBar* other);
    using CGuiControl::Load;
    void Load(CResGFF* layout, CResStruct& fields) override;

    // A negative maximum is ignored.
    void SetMaxValue(int maximum);
    // The bar slides to its new length in that time.
    void SetCurValue(int value, float seconds = 0);

    void SetExtent(const CGuiExtent& extent) override { SetExtent(extent, 0); }
    virtual void SetExtent(const CGuiExtent& extent, float seconds);
    void Draw(float dt) override;
    CGuiProgressBar* AsProgressBar() override { return this; }

    int32_t m_nMaxValue = 0;
    int32_t m_nCurValue = 0;
    bool m_bStartFromLeft = true; // or from the top
    CGuiBorder m_Border;
    CGuiBorder m_Progress;
};
