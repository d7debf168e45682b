/*
 * Turns the player's stick into walking or into a direction for the side view, and decides from
 * his style and animation whether he may block or evade by the stick. The functions work from
 * their arguments and the current game state and keep nothing between calls.
 */
#include "game/combat/moves/EvasionInput.h"

#include "engine/scene/CZypCamera.h"
#include "game/Game.h"
#include "game/animation/CPlayerControl.h"
#include "game/combat/CTargetingSystem.h"
#include "game/combat/styles/CStyleTreeStorage.h"
#include "game/player/CPlayerCreature.h"

namespace {

// This style always evades by the stick, but can neither evade nor block during these animations.
constexpr int SpecialStyle = 76;
constexpr int FirstSpecialAnimation = 194;
constexpr int LastSpecialAnimation = 196;

} // namespace

void Steer(CPlayerCreature& player, float x, float y) {
    if (CPlayerControl* control = player.m_pPlayerControl.get()) {
        control->UpDown(-y);
        control->LeftRight(x);
    }
}

Vector TurnForSideView(CPlayerCreature& player, float x, float y) {
    const Vector stick{x, y, 0};
    const CGameObject* target = FindObject(player.m_TargetingSystem->GetMainCombatTarget());
    if (!target) {
        const float cameraYaw = MainCamera() ? Yaw(MainCamera()->GetOrientation()) : 0;
        // When camera and player have the same yaw, only the quarter turn is left: stick up, (0,
        // 1), becomes (1, 0), and stick right, (1, 0), becomes (0, -1).
        return normalize(YawPitchRoll(cameraYaw - Yaw(player.GetOrientation()), 0, 0) * Vector{y, -x, 0});
    }
    CPlayerControlCamRelative* control =
        player.m_pPlayerControl ? player.m_pPlayerControl->AsCPlayerControlCamRelative() : nullptr;
    const Vector toTarget = target->GetPosition() - player.GetPosition();
    // With a target the axes aren't turned. Without a camera-relative control the stick comes back
    // unchanged.
    return control && control->IsReversedInSideView(Yaw(toTarget)) ? -stick : stick;
}

bool IsBlockDisabled(const CCreature& player) {
    const int animation = player.GetCurrentAnimation();
    return player.GetCurrentStyle() == SpecialStyle && animation >= FirstSpecialAnimation &&
           animation <= LastSpecialAnimation;
}

bool MayEvadeByStick(const CCreature& player) {
    const CStyleGroup* group = FindStyleGroup(player.GetCurrentStyle());
    return (group && group->m_bStickEvade) ||
           (player.GetCurrentStyle() == SpecialStyle && !IsBlockDisabled(player));
}
