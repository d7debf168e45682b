#pragma once

// Experience that the player has gained and that hasn't yet risen over him as a number.

#include <cstdint>

class CCreature;

class CFeedbackAccumulator {
public:
    // In a fight, shows what has gathered and starts again at 0. Otherwise it goes on gathering.
    void ProcessFeedback(CCreature* owner);

    int32_t m_nExperience = 0;
};
