#pragma once

// The pieces that panels and controls are drawn with: borders, images, texts and 3D scenes.
//
// The look of each is a record of parameters. The record inside a drawable is attached to it: its setters,
// and assigning to it, change the drawable at once. A copy of it is detached, and only keeps values.

#include "engine/gui/ZypGUI.h"
#include "gui/CGuiEventScheduler.h"
#include "gui/CGuiExtent.h"

#include <memory>

class CGuiBorder;
class CGuiText;
class CResRef;
class CZypGUIImage;

// Whether a picture is loaded again although its name is the same.
enum GuiReload : bool { IfChanged = false, Always = true };

class CGuiDrawable {
public:
    static constexpr Vector NO_COLOURING = NoGuiColor;
    static constexpr Vector White{1, 1, 1};

    CGuiDrawable() = default;
    CGuiDrawable(const CGuiDrawable&) = delete;
    CGuiDrawable& operator=(const CGuiDrawable&) = delete;
    virtual ~CGuiDrawable() = default;

    virtual void SetExtent(const CGuiExtent& extent) { m_Extent = extent; }
    virtual int GetIdealHeight() { return m_Extent.height; }
    virtual void Draw(float dt) { m_EventScheduler.Update(this, dt); }
    // Reads the struct of that name. Without one nothing changes, and the result is false.
    virtual bool Load(CResGFF* layout, CResStruct& owner, const CExoString& name) = 0;
    virtual CGuiBorder* AsCGuiBorder() { return nullptr; }
    virtual CGuiText* AsCGuiText() { return nullptr; }

    // All that pulses shares this opacity, and so blinks in step. The manager advances it once a frame.
    static float UpdatePulsing(float dt);
    static inline float m_fPulsingAlpha = 1;

    CGuiExtent m_Extent;
    CGuiEventScheduler m_EventScheduler;
};

// Null for the empty name.
std::unique_ptr<CZypGUIImage> LoadGuiImage(const CResRef& name);
