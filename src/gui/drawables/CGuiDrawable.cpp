/*
 * Advances the opacity that pulsing drawables share, and turns a picture's name into an image that
 * the caller owns.
 */
#include "gui/drawables/CGuiDrawable.h"

#include "core/resources/CResRef.h"
#include "engine/gui/CZypGUIImage.h"
#include "gui/drawables/Pulse.h"

float CGuiDrawable::UpdatePulsing(float dt) {
    constexpr float LeastAlpha = 0.4f;
    // Static, so each call goes on from where the last one stopped.
    static Pulse pulse(LeastAlpha);
    return m_fPulsingAlpha = pulse.Advance(dt);
}

std::unique_ptr<CZypGUIImage> LoadGuiImage(const CResRef& name) {
    if (!name.IsValid())
        return nullptr;
    CExoString text;
    name.CopyToString(text);
    return std::unique_ptr<CZypGUIImage>(NewCZypGUIImage(text.CStr()));
}
