/*
 * Gives effects short ways to reach the rules table, a model's animations, the camera, the colour
 * curves and the controller. What needs an area, a player, a camera or the rumble object does
 * nothing, or answers false, while that is missing.
 */
#include "game/effects/visual/EffectModels.h"

#include "engine/objects/CZypObject.h"
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/cameras/CBehaviourCamera.h"
#include "game/effects/CAmpEffect.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "game/world/CRules.h"
#include "input/CControllerRumble.h"

TableRow VisualEffectRow(int id) {
    return {RulesTable::VisualEffects, g_pRules->GetVisualEffectRowIndex(id)};
}

bool PlayEffectAnimation(CZypObject& model, const char* name, int flags) {
    constexpr float OwnTransition = -1;
    return model.PlayAnimation(name, 1, flags, 0, OwnTransition, nullptr);
}

void ShowAmpEffect(const CExoString& file, float blendTime) {
    if (!file.IsEmpty() && ActiveArea())
        CAmpEffect::Create(ActiveArea()->GetScene(), file, blendTime);
}

void ShakeUnlessShaking(CBehaviourCamera* camera, int type, int delay, int duration) {
    // Only a shake that is past its delay and has time left counts as running; one still waiting
    // is replaced.
    if (camera && (camera->m_nShakeDelay != 0 || camera->m_nShakeTimeLeft == 0))
        camera->Shake(type, delay, duration);
}

bool IsPlayerInReach(float distanceSquared, float reach) {
    if (!Player())
        return false;
    // Comparing squares saves a root: reach 5 and personal space 0.5 give 5.5, so 30 passes and
    // 30.25 doesn't.
    const double limit = reach + Player()->GetPersonalSpace();
    return distanceSquared < limit * limit;
}

void Rumble(int pattern, int count, bool force) {
    if (App().m_pRumble)
        App().m_pRumble->PlayRumblePattern(pattern, count, force);
}
