// Starting and stopping the runs of an object.

#include "engine/animation/LookAtAnimation.h"
#include "engine/animation/runs/RunList.h"
#include "engine/models/Model.h"
#include "platform/text/Ascii.h"

#include <utility>

namespace {

// A new run starts this far outside its animation, so that an event key at the very edge fires.
constexpr float RunUp = 1e-7f;

// Raises the global flag for as long as it lives and then puts back the value it found, so a stop
// nested in another stop leaves it raised. While it is up, PlayAnimation starts nothing by name,
// so "done" callbacks can't refill a list that is being emptied.
class StoppingScope {
public:
    StoppingScope() = default;
    StoppingScope(const StoppingScope&) = delete;
    ~StoppingScope() { g_bPlayAnimationNullCalled = m_before; }

private:
    bool m_before = std::exchange(g_bPlayAnimationNullCalled, true);
};

// With Remove, a name is required, and runs of that name go whether queued or not. With
// RemoveQueued alone, queued runs go, and an empty name matches all of them.
void RemoveRuns(Gob& object, const char* name, int flags) {
    const std::string wanted = name ? name : ""; // A callback may free the caller's text.
    const bool anyRun = flags & AnimFlag::Remove;
    if (anyRun && wanted.empty())
        return;
    const StoppingScope stopping;
    DeleteRunsWhere(object, [&](const AnimRun& run) {
        return (anyRun || run.Has(AnimFlag::Queued)) && (wanted.empty() || run.Plays(wanted.c_str()));
    });
}

// The count is read again in every round because a callback may shorten the list. When DeleteRunAt
// gives false the object is gone, and the loop ends without touching it again.
void StopAllRuns(Gob& object) {
    const StoppingScope stopping;
    while (object.m_animRuns.count > 0 && DeleteRunAt(object, object.m_animRuns.count - 1)) {
    }
}

AnimRun* OldestRunOf(const List<AnimRun*>& runs, const char* name) {
    for (int i = runs.count - 1; i >= 0; i--) {
        if (runs[i]->Plays(name))
            return runs[i];
    }
    return nullptr;
}

// The count when every run has one of the flags.
int FirstWithout(const List<AnimRun*>& runs, int flags) {
    int index = 0;
    while (index < runs.count && runs[index]->Has(flags))
        index++;
    return index;
}

AnimRun* NewestNormalRun(const List<AnimRun*>& runs) {
    const int index = FirstWithout(runs, AnimFlag::Layer | AnimFlag::Queued);
    return index < runs.count && runs[index]->m_pAnimation ? runs[index] : nullptr;
}

// Keeps the list in the order out-of-order runs, layers, queued runs, normal runs, with a new run
// in front of its own kind. Behind one out-of-order run, two layers and one queued run, a new
// layer gets place 1, a queued run 3 and a normal run 4.
int PlaceOfNewRun(const List<AnimRun*>& runs, int flags) {
    if (flags & AnimFlag::Layer)
        return FirstWithout(runs, AnimFlag::OutOfOrder);
    return FirstWithout(runs,
                        flags & AnimFlag::Queued ? AnimFlag::Layer : AnimFlag::Layer | AnimFlag::Queued);
}

// A whole number of lengths gives the end, not the beginning.
float WithinLength(float time, float length) {
    // Written as a negation so that NaN also gives 0.
    if (!(time > 0) || std::isinf(time))
        return 0;
    if (length <= 0 || time <= length)
        return time;
    // With a length of 2, a time of 5 gives 1, and a time of 4 leaves no rest and gives 2.
    const float rest = std::fmod(time, length);
    return rest > 0 ? rest : length;
}

AnimRun* NewRun(Animation& animation, float speed, int flags, float start, float transition) {
    auto* run = new AnimRun(&animation);
    if (start != 0)
        run->m_fCurrentTime = start;
    else if (speed > 0)
        run->m_fCurrentTime = -RunUp;
    else if (speed < 0)
        run->m_fCurrentTime = std::max(animation.length + RunUp, std::nextafter(animation.length, INFINITY));

    if (flags & AnimFlag::NoFadeIn) {
        run->m_eState = AnimRunState::Playing;
    } else {
        run->m_fTransitionTime = transition == DefaultTransition ? animation.transtime : transition;
        run->m_fWeight = 0;
        run->m_eState = AnimRunState::FadingIn;
    }
    return run;
}

// The run leaves the list so that EnterRun can place it by its new flags. One that was fading out
// or finished is back at full weight at once, while one still fading in keeps its weight and
// state.
void TakeForReuse(List<AnimRun*>& runs, AnimRun& run) {
    runs.Remove(&run);
    if (run.m_eState == AnimRunState::FadingOut || run.m_eState == AnimRunState::Finished) {
        run.m_fWeight = 1;
        run.m_eState = AnimRunState::Playing;
    }
}

int Fail(int* failure, int reason) {
    if (failure)
        *failure = reason;
    return 0;
}

// Answers as PlayAnimation does.
int DeleteRunsBehind(Gob& object, AnimRun* run, int* failure) {
    const SafePointer<AnimRun> alive = run;
    // The run must be in the list. If a callback deletes it, the loop would never meet it and
    // would index before the start of the emptied list, hence the test in every round. The object
    // is tested first, since the list is part of it.
    while (object.m_animRuns[object.m_animRuns.count - 1] != run) {
        if (!DeleteRunAt(object, object.m_animRuns.count - 1))
            return Fail(failure, PlayError::ObjectDeleted);
        if (!alive)
            return Fail(failure, PlayError::RunDeleted);
    }
    return 1;
}

// Gives the run its place, and deals with the runs behind it. Answers as PlayAnimation does.
int EnterRun(Gob& object, AnimRun* run, bool startsAnew, int* failure) {
    List<AnimRun*>& runs = object.m_animRuns;
    const int place = PlaceOfNewRun(runs, run->m_nFlags);
    runs.Insert(run, place);
    if (run->Has(AnimFlag::Layer) && run->m_fWeight >= 1)
        EndReplaceableLayers(runs, place);

    // The neighbour behind the new run lends its clock, so both stand at the same time. This
    // branch neither deletes the runs behind nor sends a start event.
    if (run->Has(AnimFlag::Synchronize) && place + 1 < runs.count) {
        run->m_fCurrentTime = runs[place + 1]->m_fCurrentTime;
    } else if (!run->Has(AnimFlag::Layer | AnimFlag::Queued)) {
        if (!DeleteRunsBehind(object, run, failure))
            return 0;
        if (startsAnew)
            object.StartAnimRun(run);
    }
    return 1;
}

} // namespace

// Removal is handled before the name is tested, because a null name there means all queued runs
// and not a full stop. The answer is 1 also for requests that are ignored during a stop, and 0
// with a reason in failure, which may be null.
int Gob::PlayAnimation(const char* name, float speed, int flags, float start, float transition,
                       int* failure) {
    if (flags & (AnimFlag::Remove | AnimFlag::RemoveQueued)) {
        RemoveRuns(*this, name, flags);
        return 1;
    }
    if (!name || !*name || EqualsIgnoringCase(name, "NULL")) {
        StopAllRuns(*this);
        return 1;
    }
    if (g_bPlayAnimationNullCalled)
        return 1;

    AnimRun* const namesake = flags & AnimFlag::NeverReuse ? nullptr : OldestRunOf(m_animRuns, name);
    if (namesake && flags & AnimFlag::Stop) {
        namesake->m_nFlags |= AnimFlag::Stop | AnimFlag::PlayOnce;
        return 1;
    }
    // A run whose animation is really called "current" wins over the keyword. Through the keyword
    // the newest normal run is reused, but EnterRun still starts it anew.
    AnimRun* run = !namesake && EqualsIgnoringCase(name, "current") ? NewestNormalRun(m_animRuns) : namesake;

    Model* addIn = nullptr;
    Animation* animation = FindAnimation(this, run ? run->m_pAnimation->m_name.c_str() : name, &addIn);
    if (!run && !animation)
        return Fail(failure, PlayError::NotFound);
    start = WithinLength(start, animation ? animation->length : 0);
    // A reused run keeps its clock and takes the start time as its offset only. The transition
    // time matters to new runs alone.
    if (run)
        TakeForReuse(m_animRuns, *run);
    else
        run = NewRun(*animation, speed, flags, start, transition);

    run->m_fScale = FindAnimScale(this, m_model, animation, addIn);
    run->m_fSpeed = speed;
    // Without OutOfOrder, a reused OOAnimRun falls back to the EndTime and Pose of AnimRun.
    run->m_nFlags = flags & ~AnimFlag::OutOfOrder;
    run->m_fStartOffset = start;
    return EnterRun(*this, run, !namesake, failure);
}

void Gob::StartAnimRun(AnimRun* run) {
    if (run->Has(AnimFlag::NoFadeIn) || run->m_fTransitionTime == 0)
        SetNeedsSpecialAnimReset();
    // The flag spares the part gob for one start and is then used up.
    if (run->Has(AnimFlag::KeepGobPart))
        run->m_nFlags &= ~AnimFlag::KeepGobPart;
    else
        ResetPartGob();
    // Comes last, as callbacks may delete the run or the object.
    DoStringEvent(RunEventName("start", *run).c_str(), nullptr);
}

void Gob::DeleteAnimRun(AnimRun* run, bool endLookAt) {
    // The look-at lets go before the event, whose callbacks may begin another one or delete the object.
    std::unique_ptr<LookAtAnimation> endedLookAt;
    if (m_lookAt && m_lookAt->m_pRun == run) {
        // Cleared whether or not the look-at ends, because either way it outlives the run.
        m_lookAt->m_pRun = nullptr;
        if (endLookAt)
            endedLookAt.reset(std::exchange(m_lookAt, nullptr));
    }
    if (run->m_pAnimation)
        DoStringEvent(RunEventName("done", *run).c_str(), nullptr);
    ::DeleteAnimRun(run);
}
