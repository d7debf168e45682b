#pragma once

// The effects on one creature or placeable: which take hold, when they pulse and end, and how they are saved.
// What an effect does is the business of the handlers of its type (CEffectListHandler). Effects for a
// creature go through CCreature::ApplyEffect first.
//
// Handlers apply and remove effects on this very list while it is at work, their own included. So a removed
// effect is only taken off the list, and is freed when the next update begins: a pointer to an effect is
// valid until then, and its `m_bRemoving` tells that it has ended.

#include "game/effects/EffectType.h"
#include "game/world/CObjectId.h"

#include <functional>
#include <memory>
#include <vector>

class CGameEffect;
class CGameObject;
class CResGFF;
struct CResStruct;

class CGameObject_Effects {
public:
    static constexpr int AnyRow = -1;

    CGameObject_Effects();
    ~CGameObject_Effects();

    // False when the effect is refused; true when it is stored, delayed or has done its work at once.
    // `loading` tells that it comes from a save, and `radius` that a script gives it to everyone around.
    bool ApplyEffect(std::unique_ptr<CGameEffect> effect, bool loading = false, bool radius = false);

    // --- Removing. An effect whose removal is under way is passed over.

    // True when an applied effect was removed. Otherwise a delayed one goes, unless `appliedOnly` is set.
    bool RemoveEffectById(uint64_t id, bool appliedOnly = false);
    // Null, and an effect that isn't applied here, do nothing.
    void RemoveEffect(CGameEffect* effect);
    void RemoveEffectByCreator(CObjectId creator);
    // Forgets the target, unless it still holds an effect that this list's owner made.
    void RemoveEffectTarget(CObjectId target);
    void DiscardDelayedEffects();

    // Expires, pulses and releases effects, each by its own timer.
    void UpdateEffectList();

    // --- Finding among the applied effects, which are ordered by type and then by age.

    int GetEffectCount() const { return static_cast<int>(m_applied.size()); }
    // Null for an index outside the list.
    CGameEffect* GetEffect(int index) const;
    // A copy of the list, for a walk during which it may change.
    std::vector<CGameEffect*> GetEffects() const;
    CGameEffect* FindEffect(EffectType type, int rowIndex = AnyRow) const;
    // Looks for what this row of the table of effects makes of the value.
    CGameEffect* Find2DAEffect(int effectsRow, int value) const;
    bool HasSpellEffectApplied(uint32_t spellId) const;
    // The objects that hold an effect which this list's owner made.
    const std::vector<CObjectId>& GetEffectTargets() const { return m_targets; }

    // --- Saves. Delayed effects aren't saved; loaded ones wait for Activate.

    int Save(CResGFF* file, CResStruct* owner) const;
    int Load(CResGFF* file, CResStruct* owner);
    void Activate();
    // Applied effects that the owner's ClearAllEffects keeps stay.
    void Clean();
    // Drops every effect without running its handler, for an owner that becomes another object.
    void Reset();

    CGameObject* m_pOwner = nullptr;     // set by CGameObject::SetParents
    uint16_t m_nEffectListPosition = 0;  // where a script's walk over the effects goes on
    bool m_bRadiusApplication = false;   // while a script gives linked effects to everyone around
    bool m_bMultipleApplication = false; // while set, a timed effect doesn't drive out the others
    bool m_bDeathsOwnEffects = false;    // while set, a dying creature takes every effect

private:
    using Effects = std::vector<std::unique_ptr<CGameEffect>>;

    struct Resistance {
        bool resisted = false;
        bool showsFeedback = false;
    };

    Resistance MeetResistance(const CGameEffect& effect);
    bool Admits(const CGameEffect& effect) const;
    void ShowResistance(const CGameEffect& effect) const;
    void DriveOutTimedEffects(const CGameEffect& newcomer);
    void Store(std::unique_ptr<CGameEffect> effect);
    void DelayEffect(std::unique_ptr<CGameEffect> effect);

    bool Remove(CGameEffect* effect);
    bool RemoveEach(const std::function<bool(const CGameEffect&)>& matches);

    static bool HasEffectExpired(const CGameEffect& effect);
    static bool HasDelayExpired(const CGameEffect& effect);
    // True when a pulse is due.
    bool UpdateHeartbeatEffect(CGameEffect& effect);
    void PulseHeartbeatEffect(CGameEffect& effect);
    void ReleaseDelayedEffects();

    Effects m_applied;
    Effects m_pending;
    Effects m_delayed;
    Effects m_removed;
    std::vector<CObjectId> m_targets;
};
