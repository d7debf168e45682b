#pragma once

// One running animation of an object.
//
// An object keeps its runs in a list whose front is the newest. Each frame poses them from the back to the
// front, so that newer runs blend over older ones. Any event may delete runs and the object itself: whoever
// keeps a run across one holds a SafePointer on it.

#include "core/base/SafePointer.h"

#include <cstdint>
#include <string>

class Animation;
class Gob;
class Model;

// The flags of PlayAnimation, which the run keeps.
namespace AnimFlag {
enum : int32_t {
    PlayOnce = 0x1,
    NoFadeIn = 0x2,
    LoopEvent = 0x4,
    Layer = 0x8,        // plays in front of the normal runs and leaves them alone
    Synchronize = 0x10, // takes the time of the run behind it, and keeps all runs
    Queued = 0x20,      // waits for the end of the run behind it
    NeverReuse = 0x40,
    Remove = 0x80, // deletes the runs of that name instead of playing
    Trace = 0x100, // reports the keys that it passes
    OutOfOrder = 0x200,
    Stop = 0x400,
    GameMark = 0x800, // means nothing to the engine
    RemoveQueued = 0x1000,
    Replaceable = 0x2000, // a layer that a newer layer ends
    KeepGobPart = 0x4000,

    Changeable = PlayOnce | NoFadeIn | GameMark | Replaceable, // by SetAnimationFlag
};
}

// Why PlayAnimation failed.
namespace PlayError {
enum : int32_t { NotFound = 1, RunDeleted = 2, ObjectDeleted = 3 };
}

// The kind of one step of a run's clock.
namespace AnimStep {
enum : uint32_t { Backwards = 0x1, SpansAnimation = 0x2 };
}

// As a transition time: the animation's own.
inline constexpr float DefaultTransition = -1;

enum class AnimRunState : int32_t {
    Dormant = 0,
    FadingIn = 1,
    Playing = 2,
    FadingOut = 3,
    Finished = 4,
    Deleted = 5,
};

class AnimRun : public SafePointerList<AnimRun> {
public:
    explicit AnimRun(Animation* animation)
        : m_pAnimation(animation) {}
    virtual ~AnimRun() = default;

    bool Has(int32_t flags) const { return (m_nFlags & flags) != 0; }
    bool IsFading() const {
        return m_eState == AnimRunState::FadingIn || m_eState == AnimRunState::FadingOut;
    }
    bool IsAtRest() const { return m_eState == AnimRunState::Dormant || m_eState == AnimRunState::Finished; }

    bool Plays(const char* name) const;
    void BeginFadeOut();

    // The time at which the clock has reached its end.
    virtual float EndTime() const;

    // Blends the run into the object's parts.
    virtual void Pose(Gob& object);

    Animation* m_pAnimation;
    float m_fSpeed = 1; // negative plays backwards, 0 holds the pose
    int32_t m_nFlags = 0;
    float m_fPreviousTime = 0;
    float m_fCurrentTime = 0;
    float m_fWeight = 1;
    float m_fTransitionTime = 0;
    float m_fStartOffset = 0;
    float m_fScale = 1; // of position keys
    AnimRunState m_eState = AnimRunState::Dormant;
    float m_fFadeElapsed = 0;

    // Set while a run with the trace flag is posed.
    static inline AnimRun* m_pTraceRun = nullptr;
    static inline uint32_t m_AnimFlags = 0;
    static inline float m_AnimLength = 0;
};

// Set while runs are stopped or removed: a "done" callback then can't start new ones.
extern bool g_bPlayAnimationNullCalled;

// The scale of the run being posed.
extern float position_scale_factor;

// Looks in the object's model, its add-in models and its supermodels, and falls back on "default".
// `addIn`, which may be null, gets the add-in model that had the animation.
Animation* FindAnimation(Gob* object, const char* name, Model** addIn);
Animation* FindRegularAnimation(Model* model, const char* name, bool searchSupermodels);
float FindAnimScale(Gob* object, Model* model, Animation* animation, Model* addIn);

// Ends the replaceable layers among the layers that stand right behind that place of the list.
void EndReplaceableLayers(const List<AnimRun*>& runs, int index);

// The name of the event by which an object tells of a run, such as "done" and the animation's name.
std::string RunEventName(const char* prefix, const AnimRun& run);

// Frees a run that is in no list, without an event.
void DeleteAnimRun(AnimRun* run);

// Fires the event keys that a step of the clock has passed. The flags are those of AnimStep.
void AnimateEvents(Gob* object, Animation* animation, uint32_t flags, float previous, float current);
