#pragma once

// One running visual effect: a model that plays its impact, duration and cessation, perhaps a change of its
// carrier's look, and a shake, a rumble and a sound. Only its list (CGameObject_VisualEffects) uses it, which
// loads, shows and starts it, in that order. All times are milliseconds.

#include "game/animation/CAnimBase.h"
#include "game/effects/visual/EffectLodability.h"
#include "sound/CSoundCue.h"

class CGameObject_VisualEffects;

// The changes of a carrier's look that need no model of their own.
enum class HardCodedEffect : uint8_t {
    TextureReplace = 1,
    EnvironmentMap = 2,
    Beam = 3,
    BumpedOutShell = 5,
    MotionBlur = 6,
    None = 255,
};

// Holds the model of an effect that stands by itself in an area.
class CAnimBaseVisualEffect : public CAnimBase {
public:
    CAnimBaseVisualEffect()
        : CAnimBase(ModelKind::VisualEffect) {}

    bool LoadModel(const CResRef& name, ModelPart part = ModelPart::Body) override;
};

class CVisualEffect {
public:
    struct Request {
        uint16_t id;
        bool instant;
        uint32_t duration;
        EffectLodability lodability;
        CObjectId carrier;
        CObjectId source;
        CExoString sourceNode;
        CExoString carrierNode;
        Vector areaPosition{};
    };

    explicit CVisualEffect(CGameObject_VisualEffects& owner);
    ~CVisualEffect();

    // False when the effect can't exist.
    bool LoadVisualEffect(const Request& request);
    void ShowVisualEffect(bool force);
    void StartVisualEffect();
    void Update();
    bool IsDone() const;
    // Unless forced, a permanent effect ends only with the stop of its last application.
    void StopVisualEffect(bool force);
    void KillVisualEffect();
    // False when the effect is too early or too late in its run to take another application.
    bool Reapply_IncrementReferenceCount(uint32_t duration);

    void DetachVisualEffect();
    void ReAttachVisualEffect();
    void SetDeletedByLod();
    Vector GetPosition() const;
    // Null for an effect without one.
    CZypObject* GetModel() const { return m_pAnimBase ? m_pAnimBase->GetModel() : m_pModel.get(); }

    uint16_t m_nVisualEffectId = 0;
    CExoString m_sCarrierNode;
    HardCodedEffect m_nHardCodedType = HardCodedEffect::None;
    uint8_t m_nHardCodedPriority = 0; // Effects of one kind compete unless it is 0. The lowest wins.
    bool m_bHasDuration = false;
    bool m_bAttached = false;
    bool m_bStopped = false;
    std::unique_ptr<CAnimBaseVisualEffect> m_pAnimBase; // only in an area

private:
    enum class Stage : uint16_t { Loaded = 400, Impact = 401, Duration = 402, Cessation = 403 };
    enum class LookState : uint8_t { None = 0, Timed = 1, Continuous = 2 };

    // An instant effect changes a look for this long, and so long is an impact that has no animation.
    static constexpr uint32_t InstantLength = 1000;

    // --- Loading (CVisualEffect.cpp).
    CExoString ReadRow();
    bool LoadInArea(const CExoString& model, const Vector& position);
    void LoadOnObject(const CExoString& model);
    void UnloadVisualEffect();
    void AttachVFXModelToTargetModel(CZypObject& target);
    void ReportEffectLodability();
    void LeaveLodList();

    // --- The stages (CVisualEffect_Stages.cpp).
    bool PlayStage(Stage stage, const char* animation);
    void BeginDuration();
    void EndStage();
    void Linger();
    void PlaySound(uint32_t variation);
    void PlayRumble();
    void UpdateShake();
    void UpdateLook();
    // True when the timer has run out. It is 0 then.
    bool CountDown(uint32_t& timer) const;

    // --- Looks (CVisualEffect_Looks.cpp).
    static CAnimBase* BodyOf(CObjectId object);
    static CZypObject* ModelOf(CObjectId object);
    // Null when the model is missing.
    static std::unique_ptr<CZypObject> NewGlowingModel(const CExoString& model, const char* name);
    // Off its carrier and out of the scene. The model may be null.
    static void TakeOut(CZypObject* model);
    void ApplyHardCodedVisualEffect();
    void RemoveHardCodedVisualEffect();
    void UnloadHardCodedVisualEffect();
    void EndLook();
    void ApplySurface();
    void RemoveSurface();
    void LoadBeam();
    void AttachBeam();
    void ApplyMotionBlur();
    static void RemoveMotionBlur();
    void UpdateMotionBlur();

    static inline int16_t m_nMotionBlurVFXCount = 0;

    CGameObject_VisualEffects* m_pOwner;
    CObjectId m_oidCarrier;
    CObjectId m_oidSource;
    CExoString m_sSourceNode;
    CExoString m_sProgModel;
    CExoString m_sProgTexture;
    std::unique_ptr<CZypObject> m_pModel; // on an object
    std::unique_ptr<CZypObject> m_pBeamModel;
    Vector m_vAreaPosition{};

    Stage m_nStage = Stage::Loaded;
    uint32_t m_nStageTimer = 0; // 0 while the stage has no end
    uint32_t m_nDuration = 0;   // of the middle stage; 0 is unlimited
    uint32_t m_nRefCount = 0;   // the permanent applications
    uint32_t m_nLingerTimer = 0;
    uint32_t m_nFrameMs = 0;
    bool m_bShown = false;
    bool m_bStartPending = false;
    bool m_bLingering = false; // The last particles are dying away.
    bool m_bDone = false;      // The model's part is over, or there is no model.

    LookState m_nHardCodedState = LookState::None;
    uint32_t m_nHardCodedTimer = 0;
    bool m_bHardCodedApplied = false;

    int32_t m_nShakeType = 0;
    int32_t m_nShakeDelay = 0;
    int32_t m_nShakeDuration = 0;
    bool m_bCameraShake = false; // The effect is there for its shake, and needs no model.
    int32_t m_nRumblePattern = -1;
    float m_fRumbleRadius = 0;
    bool m_bRumblePlayed = false;
    CExoString m_sSound;
    CSoundCue m_oSoundCue;
    bool m_bSilent = false;

    EffectLodability m_eLodability = EffectLodability::Unset;
    bool m_bInLodList = false;
    bool m_bLodArmed = false; // not during the pruning that its own coming starts
};
