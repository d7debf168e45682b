#pragma once

// A track with a thumb, for a whole number from 0 to a maximum. It is vertical when it is higher than wide.
//
// The directions along it change the value by one, without an event of their own. When the pointer changes
// it, the parent and the slider's handler get ValueChanged.

#include "gui/controls/CGuiNavigable.h"
#include "gui/drawables/CGuiBorder.h"
#include "gui/drawables/CGuiImage.h"

class CGuiSlider : public CGuiNavigable {
public:
    void Initialize(const CGuiExtent& extent, const CGuiBorderParams& border, const CGuiBorderParams& hilight,
                    const CResRef& thumb);
    void Initialize(const CGuiExtent& extent, const CGuiSlider* other);
    using CGuiNavigable::Load;
    void Load(CResGFF* layout, CResStruct& fields) override;

    // A negative maximum is ignored. The value isn't cut to a new one.
    void SetMaxValue(int maximum);
    void SetCurValue(int value);
    // The position lies along the slider, in the coordinates of its extent.
    int GetValueFromPosition(int position) const;

    void SetExtent(const CGuiExtent& extent) override;
    void HandleInputEvent(GuiEvent id, long value) override;
    void Draw(float dt) override;
    CGuiSlider* AsSlider() override { return this; }

    int32_t m_nMaxValue = 0;
    int32_t m_nCurValue = 0;
    GuiSound m_nChangeSound = GuiSound::Move;
    CGuiBorder m_Border;
    CGuiBorder m_Hilight; // This is never drawn.
    CGuiImage m_Thumb;

private:
    void HandlePointer(GuiEvent id);
    void FollowPointer();
    void Step(GuiEvent direction);
};
