// The players' input, and the edges of the screen that hold their ships.

#include "game/minigame/CMiniGame.h"

#include "core/math/Plane.h"
#include "engine/scene/CZypCamera.h"
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/hud/CManagerVorlings.h"
#include "game/minigame/panels/CMGSpecials.h"
#include "input/CActionTrigger.h"

#include <algorithm>

namespace {

// Turns the players' triggers into steering, shots and panels, and keeps the ships within the
// camera's view. Each ship handles its own input first, is then pushed back inside the screen, and
// only then has its buttons read. While the game is paused the ships get nothing, and only the
// first list of triggers is looked at. The edges are the four side planes of the view volume, so
// they are only as current as the camera's last placement.
constexpr ViewPlane Edges[] = {ViewPlane_Left, ViewPlane_Right, ViewPlane_Top, ViewPlane_Bottom};

// The result is positive beyond the edge and negative on the visible side.
float DistanceOutside(const Plane& edge, const Vector& position) {
    return dot(edge.normal, position) + edge.d;
}

bool IsPressed(const CActionTrigger* triggers, int action) {
    return triggers[action].m_nValue == ACTION_PRESSED;
}

void SwitchSpecial(CMGPlayerShip& ship, int step) {
    ship.SwitchSpecial(step);
    // The panel keeps its own place in the row of specials, so it has to turn by the same step as
    // the ship.
    if (auto* panel = Gui().Find<CMGSpecials>())
        panel->Cycle(step);
}

} // namespace

void CMiniGame::HandleInputEvent(const std::array<const CActionTrigger*, 2>& triggers) {
    if (App().m_bGamePaused)
        return HandlePausedInput(triggers.front());

    for (size_t i = 0; i < m_ships.size(); ++i) {
        CMGPlayerShip& ship = *m_ships[i];
        // A ship that is neither on screen nor invulnerable ignores its player, as does one
        // without a list.
        if (!triggers[i] || (ship.m_eState != MGSTATE_ONSCREEN && !ship.IsInvulnerable()))
            continue;
        ship.HandleInputEvent(triggers[i]);
        // During the closing fade the ship still gets its input, but it may leave the screen and
        // its buttons are dead.
        if (m_bFadingOut)
            continue;
        Vector position = ship.GetPosition();
        ClampToScreen(position, ship.GetRadius());
        ship.SetPosition(position);
        HandleButtons(ship, triggers[i]);
    }
}

void CMiniGame::HandlePausedInput(const CActionTrigger* triggers) {
    if (IsPressed(triggers, MinigameAction::Options)) {
        // The banner is only hidden, not deleted, since the game is still paused beneath the
        // options.
        if (CGuiPanel* banner = Gui().GetPanel(Panel::Paused))
            banner->SetVisible(false);
        Gui().NewPanel(Panel::Options);
    } else if (IsPressed(triggers, MinigameAction::Pause)) {
        App().RequestPause(false);
    }
}

void CMiniGame::HandleButtons(CMGPlayerShip& ship, const CActionTrigger* triggers) {
    const CMGWeaponParams* gun = m_ObjManager.WeaponRow(ship.GetPrimaryWeapon());
    // A gun whose flag is set goes on firing while the button is held; the others need a new press
    // for each shot.
    const bool keepsFiring = gun && gun->m_nFlag && triggers[MinigameAction::Fire].m_nValue == ACTION_HELD;
    if (keepsFiring || IsPressed(triggers, MinigameAction::Fire))
        ship.FireAir();
    if (IsPressed(triggers, MinigameAction::Bomb) && CMGBomb::m_ReticleResRef.IsValid() &&
        FirstShip().m_ReticleResRef.IsValid())
        ship.FireGround();
    if (IsPressed(triggers, MinigameAction::Special))
        ship.FireSpecial();
    if (IsPressed(triggers, MinigameAction::PreviousSpecial))
        SwitchSpecial(ship, -1);
    if (IsPressed(triggers, MinigameAction::NextSpecial))
        SwitchSpecial(ship, +1);
    if (IsPressed(triggers, MinigameAction::Pause))
        App().RequestPause(true);
    if (IsPressed(triggers, MinigameAction::Options))
        Gui().NewPanel(Panel::Options);
}

bool CMiniGame::IsWithinEdges(const Vector& position, float margin) const {
    // The margin is how far beyond an edge the centre may lie. For a radius of 2, InScreen passes
    // 2 and accepts a sphere that just touches the screen, while FullyInScreen passes -2 and wants
    // the centre at least 2 inside every edge.
    return std::ranges::all_of(
        Edges, [&](ViewPlane edge) { return DistanceOutside(m_camera.GetViewVolume(edge), position) <= margin; });
}

void CMiniGame::ClampToScreen(Vector& position, float radius) const {
    for (const ViewPlane index : Edges) {
        const Plane edge = m_camera.GetViewVolume(index);
        const Vector& axis = index == ViewPlane_Left || index == ViewPlane_Right ? xaxis : yaxis;
        // The edges slant, so the push along the axis must be longer than the excess. With a
        // normal of (0.8, 0, 0.6) and an excess of 2 the ship moves 2.5 in x, which takes 0.8 *
        // 2.5 = 2 off the distance. The sign of the dot product gives the direction, and the
        // height is never touched.
        if (const float excess = DistanceOutside(edge, position) + radius; excess > 0)
            position -= axis * excess / dot(edge.normal, axis);
    }
}
