// What a ship loses and gains.

#include "game/minigame/objects/CMGPlayerShip.h"

#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/app/CGameOptions.h"
#include "game/hud/GuiHelpers.h"
#include "game/minigame/CMiniGame.h"
#include "game/minigame/Captions.h"
#include "input/CXbInput.h"
#include "platform/win32/runtime/Runtime.h"
#include "sound/CExoSound.h"

#include <algorithm>

namespace {

// One of the barks with the highest percentage that the damage has just passed, or 0.
uint32_t ChooseBark(int64_t percentBefore, int64_t percentNow) {
    int64_t highest = percentBefore;
    std::vector<uint32_t> texts;
    for (const auto& [percent, text] : g_pMiniGame->m_damageBarks) {
        // A mark counts when it lies above the old percentage and not above the new one. Going
        // from 20 to 60 with marks listed as 25, 50 and 50, the 25 is taken first, then dropped
        // for the 50, and one of the two texts at 50 is drawn.
        if (percent <= percentBefore || percent > percentNow || percent < highest)
            continue;
        if (std::exchange(highest, percent) != percent)
            texts.clear();
        texts.push_back(text);
    }
    return texts.empty() ? 0 : texts[rand_wincompatible() % texts.size()];
}

} // namespace

bool CMGPlayerShip::TakeDamage(int damage) {
    if (IsInvulnerable() || m_eState != MGSTATE_ONSCREEN)
        return false;
    const int hit = FloatToInt(static_cast<float>(damage) * Options().GetMinigameDamage());
    const int before = m_nDamageTaken;
    // The 64-bit sum can't overflow, and the clamp ends it at full damage: 900 + 300 of 1000
    // counts as 1000. Healing stops at 0.
    m_nDamageTaken = static_cast<int>(std::clamp<int64_t>(int64_t{before} + hit, 0, m_nHitPoints));
    if (hit > 0)
        Bark(before);

    if (GetHealth() <= 0) {
        StartSpiral();
    } else {
        if (hit > 0) {
            Flash();
            Rumble(hit);
        }
        PlayDamageAnimation();
    }
    UpdateStats();
    return m_eState == MGSTATE_DYING;
}

void CMGPlayerShip::Bark(int damageBefore) const {
    constexpr float SecondsPerCharacter = 0.075f, Opacity = 0.3f;
    const auto percent = [&](int64_t damage) { return m_nHitPoints > 0 ? damage * 100 / m_nHitPoints : 0; };
    const uint32_t text = ChooseBark(percent(damageBefore), percent(m_nDamageTaken));
    if (text == 0)
        return;
    // A text of 40 characters stays for 3 seconds, and after a fatal hit the fade-out time is set
    // to the same.
    const float seconds = static_cast<float>(FetchText(text).GetLength()) * SecondsPerCharacter;
    ShowMGCaption(text, seconds, Opacity);
    if (GetHealth() <= 0)
        g_pMiniGame->SetFadeOutTime(seconds);
}

void CMGPlayerShip::Rumble(int hit) const {
    constexpr int HeavyHit = 200;
    constexpr unsigned Milliseconds = 200;
    constexpr float OneMotor = 0.7f, BothMotors = 0.5f;
    CXbInput& input = *App().m_pInput;
    input.SetRumble(Controllers::LightMotor, hit < HeavyHit ? OneMotor : BothMotors, Milliseconds, m_nController);
    if (hit >= HeavyHit)
        input.SetRumble(Controllers::HeavyMotor, BothMotors, Milliseconds, m_nController);
}

void CMGPlayerShip::StartSpiral() {
    m_eState = MGSTATE_DYING;
    m_fTargetRoll = m_fSpiralTime = 0;
    // UpdateFlash runs only in Fly, so a flash in progress would last through the fall.
    m_pModel->DeleteLocalMaterial();
    ShowReticle(false);
    ++m_nDeaths;
    g_pMiniGame->SetFreezeDuration(0);
}

void CMGPlayerShip::PlayDamageAnimation() {
    const int stage = GetDamageStage();
    // The stage starts at -1, so the first life gets its loop even at stage 0. Later calls act
    // only on a change, so as not to restart the loop.
    if (std::exchange(m_nDamageStage, stage) == stage)
        return;
    StopAnimations();
    PlayLoop(stage == 0 ? "pause" : DamageAnimation(stage).CStr());
}

void CMGPlayerShip::PowerUp(MGPowerUpType type) {
    constexpr int HealingsToFull = 4;
    // A level rises by one until it is the last: with 3 levels, 1 becomes 2 and 2 stays.
    const auto raise = [&](int& level) { level += level + 1 < m_WeaponStyle.GetLevelCount(); };
    switch (type) {
    case MGPowerUpType::Health:
        // A quarter of 1000 hit points takes damage of 400 to 150, and 100 to 0. This bypasses
        // TakeDamage, so the difficulty doesn't scale it and an invulnerable ship heals too.
        m_nDamageTaken = std::max(m_nDamageTaken - m_nHitPoints / HealingsToFull, 0);
        PlayDamageAnimation();
        break;
    case MGPowerUpType::Weapon:
        raise(m_nWeaponLevel);
        break;
    case MGPowerUpType::Bomb:
        raise(m_nBombLevel);
        break;
    case MGPowerUpType::Life:
        ++m_nLives;
        break;
    case MGPowerUpType::None:
        break;
    }
    g_pExoSound->Play3DOneShotCue("mg_pickup1", GetPosition());
    UpdateStats();
}

// The last award may carry the chi beyond its full measure.
void CMGPlayerShip::AddScorePoints(int points) {
    const auto add = [points](int& sum) { sum = FloatToInt(static_cast<double>(sum) + points); };
    ++m_nKills;
    add(m_nScore);
    // From 990, an award of 50 gives 1040; the next adds nothing.
    if (m_nChi < FullChi)
        add(m_nChi);
}
