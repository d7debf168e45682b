/*
 * Two panels that accompany a change of style. The flash works out where the hero's head is on the
 * screen, hands a move and a fade to the event scheduler, and lets its own timer remove it. The
 * big one waits for a trigger release or a press, and lifts the game's pause as it is deleted.
 */
#include "game/hud/overlays/StyleSwitchPanels.h"

#include "core/math/Scalars.h"
#include "game/Game.h"
#include "game/animation/CCreatureAppearance.h"
#include "game/app/CAppBase.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/hud/ScreenPoints.h"
#include "game/player/CPlayerCreature.h"
#include "input/CActionTrigger.h"

namespace {

// Takes the point at the creature's height above its position. The result is empty without a
// player, a body model or an appearance, and also when the camera can't see that point.
std::optional<Vector> FindHeadOnScreen() {
    CPlayerCreature* player = Player();
    if (!player || !player->GetBodyModel() || !player->m_pAppearance)
        return std::nullopt;
    const Vector head = player->GetPosition() + zaxis * player->m_pAppearance->GetHeight();
    return IsHiddenFromCamera(*player, head) ? std::nullopt : ProjectToGui(head);
}

} // namespace

CPanelStyleFlash::CPanelStyleFlash(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    StartLoadFromLayout("styleflash");
    StopLoadFromLayout();
}

void CPanelStyleFlash::Flash(const CResRef& image, const CGuiExtent& from) {
    constexpr int Size = 100;
    constexpr float Seconds = 0.5f, FadeDelay = 0.2f, FirstAlpha = 0.5f, LastAlpha = 0.1f;
    const auto head = FindHeadOnScreen();
    if (!head)
        return Gui().DeletePanel(this);

    // The head becomes the middle of the icon: a head at 320, 200 gives a square of 100 with its
    // corner at 270, 150.
    const CGuiExtent target{FloatToInt(head->x) - Size / 2, FloatToInt(head->y) - Size / 2, Size, Size};
    SetExtent(from);
    m_EventScheduler.AddEventMove(from, target, Seconds, 0, GuiEventType::Replace);
    SetAlphaAtOnce(m_EventScheduler, FirstAlpha);
    // The fade waits 0.2 seconds and takes the other 0.3, so it ends together with the move and
    // the timer below. It is appended, since replacing would drop the move.
    m_EventScheduler.AddEventFade(FirstAlpha, LastAlpha, FadeStep, Seconds - FadeDelay, FadeDelay,
                                  GuiEventType::Append);
    m_fSelfDestroyTimer = Seconds;
    SetBackground(image);
}

CPanelStyleSwitchBig::CPanelStyleSwitchBig(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    StartLoadFromLayout("styleswitchbig");
    AddEvent(GuiEvent::RightTrigger, this, &CPanelStyleSwitchBig::OnTriggerRelease);
    AddEvent({GuiEvent::Accept, GuiEvent::Back, GuiEvent::LeftButtonDown}, this,
             &CPanelStyleSwitchBig::OnPress);
    StopLoadFromLayout();
}

// Other trigger values are ignored, so a trigger that is still held keeps the panel open.
void CPanelStyleSwitchBig::OnTriggerRelease(CGuiControl*, long value) {
    if (value == ACTION_RELEASED)
        Gui().DeletePanel(this);
}

void CPanelStyleSwitchBig::OnPress(CGuiControl*, long value) {
    if (IsPress(value))
        Gui().DeletePanel(this);
}

void CPanelStyleSwitchBig::SetToBeDeleted(RemovalTime time) {
    // Done here and not in the handlers, so that a deletion from elsewhere resumes the game too.
    App().SetGamePaused(false);
    CGuiPanel::SetToBeDeleted(time);
}
