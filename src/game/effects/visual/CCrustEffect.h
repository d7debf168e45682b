#pragma once

// A crust dresses a creature with several effect models at once, such as flames on both hands. A row of the
// table "visualcrusts" names the models and their nodes. A crust without an owner is one model at a point.
//
// The class keeps all crusts, and deletes each when it has ended. Others know a crust by its owner and row,
// or by its id, which does no harm once the crust is gone. Durations are milliseconds.

#include "core/base/CExoString.h"
#include "core/math/Vector.h"
#include "core/resources/CResRef.h"
#include "game/effects/visual/EffectLodability.h"
#include "game/world/CObjectId.h"

#include <memory>
#include <vector>

class CCreature;
class CCrustVisualEffect;
class CSoundCue;

struct CrustId {
    explicit operator bool() const { return number != 0; }
    bool operator==(const CrustId&) const = default;

    uint32_t number = 0;
};

class CCrustEffect {
public:
    static constexpr int DurationOfAnimation = -1;
    static constexpr int UntilFinished = -2;
    static constexpr int MaximumCount = 500;

    // Starts the owner's crust of that row anew if it is running. None for a row below 2, for an owner that
    // isn't active, and when crusts are switched off or too many. The flags make the models follow the
    // owner's alpha and the speed of its animations.
    static CrustId Create(int row, CObjectId owner, EffectLodability lodability, int duration,
                          bool inheritAlpha = true, bool inheritSpeed = false, int rumbleCount = 1);
    static CrustId CreateFireAndForget(const CResRef& model, const Vector& position,
                                       EffectLodability lodability, int duration, const Vector& direction);
    static CrustId IsEffectActive(CObjectId owner, int row, bool skipFinishing);

    // To finish is to play the closing animation first. With `now`, and when destroyed, a crust just ends.
    static void Finish(CrustId crust, bool now);
    static void Finish(CObjectId owner, int row, bool now);
    static void FinishWithAnimation(CObjectId owner, int row, const CExoString& animation, bool now);
    static void FinishAllEffects(CObjectId owner) { FinishAll(owner, false); }
    static void DestroyAllEffects(CObjectId owner) { FinishAll(owner, true); }
    static void Destroy(CrustId crust);

    // While a creature changes its form, its crusts wait for the new body.
    static void PostponeAllEffects(CObjectId owner);
    static void RestorePostponedEffects(CObjectId owner);

    // Once at start-up, when the rules are loaded.
    static void InitializeColumnIndexLUTs();
    static void UpdateCrustEffects(float seconds);
    // Does nothing: the models stand still with their scene while the game is paused.
    static void UpdateAnimationSpeeds() {}
    // Destroys all crusts. It must be called before their scene goes.
    static void Clean();
    // Postponed crusts count too.
    static int GetCount();

    ~CCrustEffect();
    // Strips the models and the sound. The crust runs on to its end.
    void SetDeletedByLod();

private:
    enum class State { Activated = 1, ImpactStarted = 2, Impact = 3, Duration = 4, Cessation = 5, Ended = 6 };
    using List = std::vector<std::unique_ptr<CCrustEffect>>;

    CCrustEffect(int row, CObjectId owner);
    static bool CanCreate();
    static CCrustEffect* Find(CrustId crust);
    static void FinishAll(CObjectId owner, bool now);

    // --- Building.
    void AddParts(CCreature& creature);
    void AddPart(CCreature& creature, int visualEffect, int material, CExoString node, bool positional);
    void AddVisualEffect(CCreature& creature, int visualEffect, int material, const CExoString& node);
    void Reposition(CCreature& creature);

    // --- Running.
    bool IsFinishing() const { return m_nState >= State::Cessation; }
    void Activate(int rumbleCount);
    void Deactivate();
    void FinishNowOrLater(bool now);
    void Update(int milliseconds);
    void SetState(State state);
    CExoString CurrentAnimation() const;
    void PlayAnimation();
    void PlaySoundA();
    bool AnimationDone() const;
    int GetLongestAnimation() const;
    bool IsInRumbleReach(const CCrustVisualEffect& part) const;
    void UpdateCamShake();
    void ReportEffectLodability();
    void LeaveLodList();

    static List m_lstActiveEffects;
    static List m_lstPostponedEffects;

    CrustId m_id;
    std::vector<std::unique_ptr<CCrustVisualEffect>> m_lstCrustVisualEffects;
    int m_nRow; // -1 without an owner
    int m_nTimeLeft = 0;
    State m_nState = State::Activated;
    CObjectId m_oidOwner;
    bool m_bPostponeable = true;
    bool m_bPositional = false; // Some part stands at a point instead of hanging on a node.
    bool m_bTimeFromAnimation = false;
    EffectLodability m_eLodability = EffectLodability::Unset;
    CExoString m_sEndAnimation;
    uint32_t m_nEndSoundVariation = 0;
    uint32_t m_nAttachFlags = 0;
    CExoString m_sSound;
    std::unique_ptr<CSoundCue> m_oSoundCue;
    bool m_bInLodList = false;
    bool m_bDeletedByLod = false;
};
