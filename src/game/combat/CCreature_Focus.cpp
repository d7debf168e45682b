/*
 * Expresses the focus pool in packets and seconds, and refills it.
 */
#include "game/combat/CFocus.h"
#include "game/creatures/CCreature.h"

int CCreature::GetFocusTimeMax() const {
    return FloatToInt(std::trunc(m_cFocus->m_fPacketsMax) * CFocus::SecondsPerPacket);
}

float CCreature::GetFocusTimeRemaining() const {
    return GetFocusPacketsRemaining() * CFocus::SecondsPerPacket;
}

float CCreature::GetFocusPacketsRemaining() const {
    // Only whole packets count: a half-full pool of 4.8 packets has 2 left, which is 10 seconds.
    return StatRatio(m_cFocus->m_fStatCur, m_cFocus->m_fStatMax) * std::trunc(m_cFocus->m_fPacketsMax);
}

void CCreature::HealFocusToFull() {
    m_cFocus->SetStatCur(m_cFocus->m_fStatMax);
}
