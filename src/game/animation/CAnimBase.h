#pragma once

// The holder of a game object's model: it loads, places, animates, tints and fades it.
//
// The anim base owns its models. A function that needs a model which isn't loaded does nothing and returns
// false. The flags of an animation are the engine's (AnimFlag, in engine/animation/AnimRun.h).

#include "core/base/CExoString.h"
#include "core/math/Quaternion.h"
#include "core/resources/CResRef.h"
#include "engine/objects/CZypObject.h"
#include "game/animation/AnimationId.h"
#include "game/world/CObjectId.h"

#include <memory>

class CResGFF;
class CZypScene;
class CReplayAnimState;
struct CResStruct;

enum class ModelPart : uint8_t { Head = 254, Body = 255 };

// Chooses the name that the engine's object gets.
enum class ModelKind : uint8_t {
    Unknown = 0,
    Door = 1,
    VisualEffect = 2,
    Body = 3,
    Placeable = 4,
    Projectile = 5,
    Trigger = 6,
    Creature = 8,
};

class CAnimBase {
public:
    explicit CAnimBase(ModelKind kind = ModelKind::Unknown)
        : m_nModelKind(kind) {}
    virtual ~CAnimBase();

    // Models. This class has only the body, and gives and loads it for any part.
    virtual bool LoadModel(const CResRef& name, ModelPart part = ModelPart::Body);
    virtual void UnloadModel(ModelPart part = ModelPart::Body);
    virtual CZypObject* GetModel(ModelPart part = ModelPart::Body) const;
    bool AttachToScene(CZypScene* scene);

    // Placement. The "far" forms are for jumps. A direction without a length is refused.
    bool SetPosition(const Vector& position);
    bool SetPositionFar(const Vector& position);
    bool SetOrientation(const Vector& direction);
    bool SetOrientationFar(const Vector& direction);
    bool SetOrientation(const Quaternion& orientation);
    Vector GetPosition() const;
    // The direction in which the model faces.
    Vector GetOrientation() const;

    // Animations by their row. These go straight to the body, past the animation system.
    bool SetAnimation(AnimationId id, float speed, int flags, float startTime = 0);
    bool SetAnimation(AnimationId id, float speed, int flags, ModelPart part);
    CExoString GetAnimationName(AnimationId id) const;
    // In milliseconds.
    float GetAnimationLength(AnimationId id) const;
    bool IsAnimationPlaying(AnimationId id) const;
    // Starts the lips, or stops them when the weights or the visemes are null.
    virtual bool SetAnimationVisemes(const float* weights, const uint8_t* visemes, const float* times,
                                     int count, float duration, bool cutscene);

    // Adds the struct "AnimState" to the object's struct.
    virtual bool SaveModelAnimState(CResGFF* file, CResStruct* object) const;
    virtual bool LoadModelAnimState(const CReplayAnimState& state);

    // A persistent highlight comes back when a passing one ends.
    bool Hilite(const Vector& color, bool persistent);
    bool UnHilite(bool persistent);
    void LockHilite() { m_bHiliteLocked = true; }
    void UnlockHilite() { m_bHiliteLocked = false; }
    bool SetAlpha(float alpha);
    virtual bool FadeAlpha(float target, float seconds);
    virtual bool SetDecalTint(const Vector& color);

    // What is remembered is what the two restoring functions go back to.
    bool ReplaceTexture(const CResRef& from, const CResRef& to, bool remember,
                        ModelPart part = ModelPart::Body);
    bool SetEnvMap(bool on, bool remember, const CResRef& map, ModelPart part = ModelPart::Body);
    virtual bool RestoreTexture();
    virtual bool RestoreEnvMap();

    virtual bool EnableBumpedOutShell(const CResRef& texture, float thickness);
    virtual bool DisableBumpedOutShell();
    virtual bool EnableDistortion();
    virtual bool DisableDistortion();

    Vector m_vHiliteSaved{};
    Vector m_vHilite{}; // zero while none is shown
    float m_fAlpha = 1;
    bool m_bHiliteSaved = false;
    bool m_bHiliteLocked = false;
    ModelKind m_nModelKind;
    CObjectId m_oidOwner;

protected:
    // A model, with the looks that are remembered for it.
    struct Slot {
        bool Load(const CResRef& name, const char* objectName);
        bool RestoreTexture();
        bool RestoreEnvMap();
        bool SetVisemes(const float* weights, const uint8_t* visemes, const float* times, int count,
                        float duration, bool cutscene);
        bool FadeAlpha(float target, float seconds);

        std::unique_ptr<CZypObject> m_pModel;
        CResRef m_cTextureName;
        CResRef m_cEnvMap;
        bool m_bEnvMapOn = false;
    };

    // Null for a part that this kind of anim base doesn't have.
    virtual Slot* GetSlot(ModelPart part);

    CZypObject* Body() const { return m_body.m_pModel.get(); }

    Slot m_body;

private:
    // False without a body.
    template <class Action>
    bool WithBody(Action action) {
        if (!Body())
            return false;
        action(*Body());
        return true;
    }
    bool ShowHilite(const Vector& color);
};
