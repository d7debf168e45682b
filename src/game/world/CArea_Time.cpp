// How fast time runs in an area, and what a save keeps of that.

#include "game/world/CArea.h"

#include "core/math/Scalars.h"
#include "engine/scene/CZypScene.h"
#include "game/Game.h"
#include "game/ai/CAIMaster.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CObjectStorage.h"
#include "game/world/SavedFields.h"
#include "game/world/triggers/CTriggerList.h"
#include "sound/CExoSound.h"

#include <cmath>

namespace {

// A power of two, so that stopping and restoring leave every factor exactly as it was.
constexpr float StoppedTime = 1.0f / 128;

} // namespace

// The scene comes first, since a creature's animation speed is set against the scene's.
void CArea::ScaleTime(float factor) {
    m_pScene->MultiplySceneSpeed(factor, SceneSpeed_Both, true);
    for (CGameObject* creature : Objects().GetAll(ObjectType::Creature))
        creature->AsCCreature()->SetTimeFactorOverall(factor);
    if (Player())
        Player()->SetTimeFactorOverall(factor);
}

void CArea::MultiplyGameSpeed(float factor, CObjectId setter) {
    ScaleTime(factor);
    m_gameSpeeds.try_emplace(setter, 1.0f).first->second *= factor;
    float all = 1;
    for (const auto& [object, share] : m_gameSpeeds)
        all *= share;
    if (IsAboutOne(all)) // One object may have put right what another did.
        m_gameSpeeds.clear();
    SlowSound(Player()->m_fTimeFactor);
}

void CArea::RestoreGameSpeedForJourney() {
    const auto restore = [this](const auto& speed) {
        if (AIMaster().HasTimedEvents(speed.first))
            return false;
        ScaleTime(1 / speed.second);
        return true;
    };
    if (std::erase_if(m_gameSpeeds, restore))
        SlowSound(Player()->m_fTimeFactor);
}

void CArea::SlowSound(float speed) {
    if (!g_pExoSound)
        return;
    if (speed < 1)
        g_pExoSound->ActivateSlowMode(speed, false, false);
    else if (speed == 1)
        g_pExoSound->DeactivateSlowMode(false, false);
}

// Who comes while time is stopped begins with the scene's speed, and so is freed with the others.
void CArea::StopTime(bool stop) {
    if (stop != std::exchange(m_bTimeStopped, stop))
        ScaleTime(stop ? StoppedTime : 1 / StoppedTime);
}

// The script for entering an area or a trigger runs again after a load, for a player who is still there. What it has
// done to the speed would then count twice, unless a delayed call that undoes it is saved as well.
bool CArea::SetsGameSpeedAgain(CObjectId setter) const {
    const CPlayerCreature* player = Player();
    const bool isEnteredAgain =
        setter == GetId() || (player && player->m_pTriggerList && player->m_pTriggerList->Contains(setter));
    return isEnteredAgain && !AIMaster().HasTimedEvents(setter);
}

void CArea::SaveGameSpeed(SavedFields& fields) const {
    std::vector<std::pair<CObjectId, float>> lasting;
    for (const auto& [setter, factor] : m_gameSpeeds)
        if (factor != 1 && !SetsGameSpeedAgain(setter))
            lasting.emplace_back(setter, factor);
    auto speed = lasting.begin();
    for (SavedFields& entry : fields.AddList("GameSpeeds", lasting.size(), 0)) {
        entry.Write("Object", speed->first);
        entry.Write("Factor", speed++->second);
    }
}

// The creatures and the player, who are made later, begin with the scene's speed.
void CArea::LoadGameSpeed(const SavedFields& fields) {
    for (const SavedFields& entry : fields.GetList("GameSpeeds")) {
        const float factor = entry.Value("Factor", 1.0f);
        if (!(factor > 0) || !std::isfinite(factor))
            continue;
        m_gameSpeeds[entry.Value<CObjectId>("Object")] = factor;
        m_pScene->MultiplySceneSpeed(factor, SceneSpeed_Both, true);
    }
}
