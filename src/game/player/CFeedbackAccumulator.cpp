/*
 * Lets gathered experience out as one number, setting the store to 0 before that number is shown.
 */
#include "game/player/CFeedbackAccumulator.h"

#include "game/creatures/CCreature.h"
#include "game/player/Gains.h"

void CFeedbackAccumulator::ProcessFeedback(CCreature* owner) {
    if (m_nExperience > 0 && owner->IsInCombatMode())
        ShowExperienceGained(*owner, std::exchange(m_nExperience, 0));
}
