/*
 * Shared helpers for placing, fading, measuring and naming what panels show. The geometric ones
 * copy an extent, change it and hand it back through SetExtent, so that overrides of it take part.
 * The text helpers set the gender on the application's one talk table before they use it, and that
 * setting remains afterwards.
 */
#include "game/hud/GuiHelpers.h"

#include "core/base/FormatText.h"
#include "core/math/Scalars.h"
#include "core/resources/CExoResMan.h"
#include "engine/FrameGlobals.h"
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/app/CVorTlkTable.h"
#include "game/hud/CManagerVorlings.h"
#include "game/player/CPlayerCreature.h"
#include "gui/CGuiObject.h"
#include "gui/controls/CGuiButton.h"
#include "gui/controls/CGuiLabel.h"
#include "gui/drawables/CGuiText.h"
#include "input/Language.h"
#include "platform/win32/user/User.h"

void UnstretchExtent(KeepCentred centred, CGuiExtent& extent) {
    // The factor applies to the present width, so a second call narrows again. With a factor of
    // 0.75, a width of 100 becomes 75, and centring moves the left edge by 25 / 2 = 12.
    const int width = FloatToInt(static_cast<float>(extent.width) * GetFontUnstretchWidth());
    if (centred)
        extent.left += (extent.width - width) / 2;
    extent.width = width;
}

void UnstretchDrawable(KeepCentred centred, CGuiDrawable& drawable) {
    CGuiExtent extent = drawable.m_Extent;
    UnstretchExtent(centred, extent);
    drawable.SetExtent(extent);
}

void UnstretchObject(KeepCentred centred, CGuiObject& object) {
    CGuiExtent extent = object.m_Extent;
    UnstretchExtent(centred, extent);
    object.SetExtent(extent);
}

void MoveTo(CGuiObject& object, int left, int top) {
    object.SetExtent({left, top, object.m_Extent.width, object.m_Extent.height});
}

void Resize(CGuiObject& object, int width, int height) {
    object.SetExtent({object.m_Extent.left, object.m_Extent.top, width, height});
}

void PutPointerAt(GuiPoint point) {
    // Scales from the GUI's screen to the real one. With whole numbers, dividing first would lose
    // the fraction.
    SetCursorPos(g_nScreenWidth * point.x / CManagerVorlings::ScreenWidth,
                 g_nScreenHeight * point.y / CManagerVorlings::ScreenHeight);
}

void SetAlphaAtOnce(CGuiEventScheduler& scheduler, float alpha) {
    // A fade between equal values that takes no time. Fades appended later follow on from it.
    scheduler.AddEventFade(alpha, alpha, 1, 0, 0, GuiEventType::Replace);
}

void ShowEnabled(CGuiButton& button, bool enabled) {
    button.m_Border.m_Params.m_fAlpha = button.m_Text.m_Params.m_fAlpha = enabled ? 1 : DisabledAlpha;
}

int WidthOfFewestLines(CGuiText& text, int limit) {
    constexpr int MostLines = 40;
    int width = text.GetIdealWidth(1);
    // Tries more lines until the width fits. With a limit of 200 and widths of 500, 260 and 180
    // for one, two and three lines, it stops at 180. If nothing fits, the narrowest width found is
    // returned, which exceeds the limit.
    for (int lines = 2; width > limit && lines <= MostLines; ++lines)
        width = std::min(width, text.GetIdealWidth(lines));
    return width;
}

int HeightOfText(CGuiText& text) {
    return text.GetIdealHeight(CZypGUIString::OwnWidth);
}

void ShowNumber(CGuiLabel& label, int number) {
    label.m_Text.m_Params.SetText(std::to_string(number).c_str());
}

CResRef LocalizedImage(const CExoString& name) {
    const CResRef own = FormatText(name, GetMorvCurrentLanguage());
    // Either format will do. The English name is returned without such a test.
    const bool exists =
        g_pExoResMan->Exists(own, RESTYPE_TGA, nullptr) || g_pExoResMan->Exists(own, RESTYPE_TXB, nullptr);
    return exists ? own : FormatText(name, "eng");
}

CExoString FetchText(uint32_t strRef) {
    CVorTlkTable& table = *App().m_pTalkTable;
    // Without a hero the male form is used.
    table.m_nGender = Player() ? Player()->GetGender() : Gender::Male;
    STR_RES text;
    table.FetchInternal(strRef, text, true, true);
    return text.m_sText;
}

CExoString ReplaceTokens(CExoString text) {
    CVorTlkTable& table = *App().m_pTalkTable;
    table.m_nGender = table.GetObjectGender();
    table.ParseStrInternal(text);
    return text;
}
