/*
 * Draws the touch controls that are shown and runs the clock by which a tutorial's control blinks.
 * DrawTouchControls first advances the clock, then walks through the control numbers, picks a
 * picture by the control's state and draws it in GUI units. The boxes are fractions of the screen
 * with y growing upwards, while the GUI counts from the top.
 */
#include "gui/TouchOverlay.h"

#include "engine/FrameGlobals.h"
#include "engine/gui/CZypGUIImage.h"
#include "engine/textures/CZypTexture.h"
#include "gui/Hooks.h"
#include "gui/ImageCache.h"
#include "input/touch/TouchControls.h"

#include <algorithm>
#include <cmath>
#include <string_view>

namespace {

constexpr std::string_view NoPicture = "blank";
constexpr int NoControl = -1;

float s_flipbookTime = 0;

void AdvanceTutorial(float dt) {
    constexpr float LongestFlipbookTime = 100;
    // A time that is already zero or less counts nothing down, so a g_TutorialControl set without
    // a time stays named until other code changes it.
    if (g_TutorialControlTime > 0) {
        g_TutorialControlTime -= dt;
        if (g_TutorialControlTime <= 0)
            g_TutorialControl = NoControl;
    }
    s_flipbookTime += dt;
    if (s_flipbookTime > LongestFlipbookTime)
        s_flipbookTime = 0;
}

bool IsLit(int control) {
    const int type = GetControlType(control);
    // Time 3.7 has the fraction 0.7 and lights the tutorial's control; at 3.2 the rules below
    // decide, so one that is touched stays lit without blinking.
    if (type == g_TutorialControl && s_flipbookTime - std::floor(s_flipbookTime) > 0.5f)
        return true;
    if (type == TOUCH_Y)
        return g_guiHooks.isFocusModeOn();
    if (type == TOUCH_BLACK)
        return g_guiHooks.isChiModeOn();
    return GetControlTouched(control);
}

// Null for a control that isn't drawn.
const char* PictureOf(int control, const TouchBox& box) {
    // The X control lies unseen over the minimap. While that is folded away, it shows an icon instead.
    constexpr float WidestMapIcon = 0.13f;
    const char* name = GetControlTexture(control, IsLit(control));
    if (!name)
        name = GetControlTexture(control, false);
    if (!name || !*name)
        return nullptr;
    if (name != NoPicture)
        return name;
    return GetControlType(control) == TOUCH_X && box.x1 - box.x0 < WidestMapIcon ? "mapicon" : nullptr;
}

// Around the middle of the control, whose own box may be wider or higher on other screens.
TouchBox WithShapeOfWideScreen(const TouchBox& box) {
    constexpr float WideScreen = 16.0f / 9;
    // On a 1024 by 768 screen stretch is 0.75, so an eighth of the height goes at the top and at
    // the bottom. A stretch of 2 takes a quarter of the width at each side.
    const float stretch =
        static_cast<float>(g_nScreenWidth) / static_cast<float>(std::max(g_nScreenHeight, 1)) / WideScreen;
    const float cutX = (box.x1 - box.x0) * std::max(1 - 1 / stretch, 0.0f) / 2;
    const float cutY = (box.y1 - box.y0) * std::max(1 - stretch, 0.0f) / 2;
    return {box.x0 + cutX, box.y0 + cutY, box.x1 - cutX, box.y1 - cutY};
}

void DrawPicture(const char* name, const TouchBox& place) {
    const TouchBox box = WithShapeOfWideScreen(place);
    CZypGUIImage* image = GetCachedGuiImage(name);
    ZypTextureMakeCurrent();
    ZypGUIDrawData data;
    // The top edge is 1 - y1: a box that reaches up to 0.25 starts at 0.75 of the virtual height.
    data.SetExtent(static_cast<int>(box.x0 * VirtualScreenWidth),
                   static_cast<int>((1 - box.y1) * VirtualScreenHeight),
                   static_cast<int>((box.x1 - box.x0) * VirtualScreenWidth),
                   static_cast<int>((box.y1 - box.y0) * VirtualScreenHeight));
    data.SetColor({1, 1, 1}, 1);
    image->Draw(data);
}

} // namespace

void DrawTouchControls(float dt) {
    AdvanceTutorial(dt);
    TouchBox box;
    for (int control = 0; GetControlName(control, &box.x0, &box.y0, &box.x1, &box.y1); ++control)
        if (const char* picture = IsTouchControlShown(control) ? PictureOf(control, box) : nullptr)
            DrawPicture(picture, box);
}
