#pragma once

// A creature's focus: the pool that focus mode and the super-run drain. The pool is divided into packets, and
// a packet lasts a fixed time, so more packets make the same pool last longer.

#include "game/world/CObjectId.h"

class CResGFF;
struct CResStruct;

class CFocusInternal {
public:
    virtual ~CFocusInternal() = default;

    // The current value keeps its distance below the maximum.
    virtual void SetStatMax(float maximum);
    void SetStatCur(float current);
    void SetPacketsMax(int packets);

    int Load(CResGFF* file, CResStruct* fields);
    int Save(CResGFF* file, CResStruct* fields) const;

    // These are changed only by the functions above.
    float m_fStatMax = 0;
    float m_fStatCur = 0;
    float m_fPacketsMax = 0;
    float m_fPacketSize = 0;

private:
    void UpdatePacketSize();
};

class CFocus final : public CFocusInternal {
public:
    static constexpr float SecondsPerPacket = 5;
    static constexpr float SuperRunSecondsPerPacket = 100;

    void SetStatMax(float maximum) override;
    // With `applyRules`, the owner also gets the effects that the rules give for reaching this maximum: each
    // once, and none for what is only lent.
    void SetStat(float maximum, bool applyRules);
    // The maximum without what the gems that are set add to it.
    float GetLastingMax() const { return m_fStatMax - m_fLent; }
    // Drains for some seconds of focus mode, or else of the super-run. Gives what is left of the pool.
    float LowerTimeRemaining(float seconds, bool focusMode);

    int Load(CResGFF* file, CResStruct* fields);
    int Save(CResGFF* file, CResStruct* fields) const;

    CObjectId m_idOwner;

    // Effects change these, and saves keep them. Only the first two count, while the owner is in focus mode.
    float m_fFocusTimeFactor = 0.5f; // of everybody else
    float m_fDamage = 1;             // a factor of the health damage that the owner deals
    float m_fSwing = 0;
    float m_fDazed = 0;
    int32_t m_nInvulnerable = 0;
    int32_t m_nVulnerable = 0;

    // Set while a gem changes the maximum, which it will change back some day.
    bool m_bLends = false;

private:
    static void ForEachModifier(auto& focus, auto visit);
    // Up to this lasting maximum the rules have been applied. What a creature begins with needs none.
    float GetRewardedMax() const { return m_fRewarded > 0 ? m_fRewarded : GetLastingMax(); }

    float m_fLent = 0;
    float m_fRewarded = 0;
};
