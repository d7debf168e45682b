// One frame of an object's runs: fades, clocks, poses and events.

#include "engine/animation/runs/RunList.h"
#include "engine/models/Model.h"
#include "engine/objects/PartTree.h"

#include <utility>

namespace {

// Tells the controllers of the run being posed. A callback of a traced run may animate another object.
class PosingScope {
public:
    // The member initializers save the old values before the body overwrites them. An untraced run
    // clears the trace values, so its controllers don't see those of an enclosing traced run.
    PosingScope(AnimRun& run, uint32_t stepFlags)
        : m_scale(std::exchange(position_scale_factor, run.m_fScale)) {
        const bool traced = run.Has(AnimFlag::Trace);
        AnimRun::m_pTraceRun = traced ? &run : nullptr;
        AnimRun::m_AnimFlags = traced ? stepFlags : 0;
        AnimRun::m_AnimLength = traced ? run.m_pAnimation->length : 0;
    }
    PosingScope(const PosingScope&) = delete;

    // Putting the old values back lets scopes nest when a callback animates another object. A
    // copied scope would restore them a second time, which is why copying is ruled out.
    ~PosingScope() {
        position_scale_factor = m_scale;
        AnimRun::m_pTraceRun = m_traceRun;
        AnimRun::m_AnimFlags = m_flags;
        AnimRun::m_AnimLength = m_length;
    }

private:
    float m_scale;
    AnimRun* m_traceRun = AnimRun::m_pTraceRun;
    uint32_t m_flags = AnimRun::m_AnimFlags;
    float m_length = AnimRun::m_AnimLength;
};

Part* PartMadeFrom(Part* root, const MdlNode* node) {
    Part* found = nullptr;
    ForEachPart(root, [&](Part* part) {
        if (!found && part->m_node == node)
            found = part;
    });
    return found;
}

// Keeps parts glued to a point of another part while a new animation blends in.
void ApplyTransitionSnaps(Gob& object) {
    for (const TransitionSnap& snap : object.m_model->m_transitionSnaps) {
        Part* glued = PartMadeFrom(object.m_root, snap.from);
        const Part* holder = PartMadeFrom(object.m_root, snap.to);
        if (!glued || !holder)
            continue;
        // The holder's point goes to world space and from there into the space of the glued part's
        // parent, or of the object for a root part. With an unrotated parent at x = 10, a point at
        // x = 12 becomes 2. The orientation is left alone.
        const Pose parent = glued->m_parent ? glued->m_parent->WorldPose() : object.WorldPose();
        glued->m_position = parent.ApplyInverse(holder->WorldPose().Apply(snap.position));
    }
}

// The walk from the oldest run to the newest. The death of the object also ends its runs, so a living run
// vouches for the object.
class RunWalk {
public:
    RunWalk(Gob& object, float dt, bool pose, bool fireEvents)
        : m_object(object)
        , m_dt(dt)
        , m_pose(pose)
        , m_fireEvents(fireEvents) {}

    void Process(AnimRun& run);

private:
    bool MayRun(AnimRun& run);
    void Fade(AnimRun& run);
    void AdvanceClock(AnimRun& run);
    void Finish(AnimRun& run);
    void Loop(AnimRun& run);
    void PoseObject(AnimRun& run, uint32_t stepFlags);
    uint32_t StepFlags(const AnimRun& run) const;

    Gob& m_object;
    float m_dt;
    bool m_pose;
    bool m_fireEvents;
    SafePointer<AnimRun> m_living; // the run being processed
    // The latest run to touch this flag decides for the queued runs after it. A run whose clock
    // moves on holds them back, and one that finishes lets them start in the same walk. With no
    // such run ahead, a queued run starts at once.
    bool m_queuedMayStart = true;
    bool m_blendingIn = false;
};

// Callbacks can end the run in several of these steps, so m_living is tested before the run is
// used again. A run that is fading out stands still in time and fires no events, but still poses
// the object with its falling weight.
void RunWalk::Process(AnimRun& run) {
    m_living = &run;
    if (!MayRun(run))
        return;
    if (run.IsFading())
        Fade(run);
    if (run.m_eState == AnimRunState::Finished)
        return;
    if (run.m_eState != AnimRunState::FadingOut)
        AdvanceClock(run);
    if (!m_living)
        return;

    // A run that the clock has just finished still gets here, so its last pose is shown and its
    // last events are fired.
    const uint32_t stepFlags = StepFlags(run);
    if (m_pose)
        PoseObject(run, stepFlags);
    if (m_living && m_fireEvents && run.m_eState != AnimRunState::FadingOut)
        AnimateEvents(&m_object, run.m_pAnimation, stepFlags, run.m_fPreviousTime, run.m_fCurrentTime);
}

bool RunWalk::MayRun(AnimRun& run) {
    // Marking the run finished also lets the next call of AnimateAnimRuns delete it.
    if (!run.m_pAnimation)
        run.m_eState = AnimRunState::Finished;
    if (run.IsAtRest())
        return false;
    if (!run.Has(AnimFlag::Queued))
        return true;
    if (!m_queuedMayStart)
        return false;
    // The flag goes first, so that the run isn't started again in the next frame. Starting it may
    // end it, hence the test of m_living.
    run.m_nFlags &= ~AnimFlag::Queued;
    m_object.StartAnimRun(&run);
    return m_living;
}

void RunWalk::Fade(AnimRun& run) {
    const float advance = std::abs(run.m_fSpeed * m_dt);
    // The step that uses up the transition counts as a full change, so the weight lands exactly on
    // 0 or 1 whatever the rounding. At speed 1, steps of 0.1 in a transition of 0.5 change the
    // weight by 0.2 each. A transition of zero is complete at once.
    const bool underway = run.m_fTransitionTime > 0 && advance + run.m_fFadeElapsed < run.m_fTransitionTime;
    const float change = underway ? advance / run.m_fTransitionTime : 1;
    run.m_fFadeElapsed += m_dt;

    if (run.m_eState == AnimRunState::FadingOut) {
        run.m_fWeight = std::max(run.m_fWeight - change, 0.0f);
        if (run.m_fWeight == 0) {
            run.m_eState = AnimRunState::Finished;
            m_queuedMayStart = false;
        }
        return;
    }

    run.m_fWeight = std::min(run.m_fWeight + change, 1.0f);
    if (run.m_fWeight < 1)
        return;
    run.m_eState = AnimRunState::Playing;
    const List<AnimRun*>& runs = m_object.m_animRuns;
    const int index = runs.IndexOf(&run);
    if (run.Has(AnimFlag::Layer)) {
        EndReplaceableLayers(runs, index);
    } else {
        // Older runs stand at higher indexes, and a run at full weight replaces them. They are
        // only marked here, because deleting them would shift the list under the walk in
        // AnimateAnimRuns, which removes them at its next call.
        for (int i = index + 1; i < runs.count; i++)
            runs[i]->m_eState = AnimRunState::Finished;
    }
}

void RunWalk::AdvanceClock(AnimRun& run) {
    run.m_fPreviousTime = run.m_fCurrentTime;
    run.m_fCurrentTime += run.m_fSpeed * m_dt;
    const bool pastEnd = run.m_fSpeed >= 0 ? run.m_fCurrentTime > run.EndTime() : run.m_fCurrentTime < 0;
    // This must come before Finish, which sets the flag again for a run that has ended.
    m_queuedMayStart = false;
    if (!pastEnd && !run.Has(AnimFlag::Stop))
        return;
    if (run.Has(AnimFlag::PlayOnce))
        Finish(run);
    else
        Loop(run);
}

void RunWalk::Finish(AnimRun& run) {
    run.m_fFadeElapsed = 0;
    // Holding the clock at the end also closes the event window there. With an end of 2, a step
    // from 1.95 to 2.05 is cut back to 2.
    run.m_fCurrentTime = run.m_fSpeed < 0 ? 0 : run.EndTime();
    if (run.Has(AnimFlag::OutOfOrder) && run.m_fTransitionTime > 0)
        run.BeginFadeOut();
    else
        run.m_eState = AnimRunState::Finished;
    m_queuedMayStart = true;
}

void RunWalk::Loop(AnimRun& run) {
    if (run.Has(AnimFlag::LoopEvent))
        m_object.DoStringEvent(RunEventName("loop", run).c_str(), nullptr);
    if (!m_living)
        return;
    const float length = run.m_pAnimation->length;
    // The overshoot is kept, so a loop doesn't lose time: with a length of 2, 2.05 becomes 0.05,
    // and in reverse -0.05 becomes 1.95. After a step over several lengths the clock is held at
    // the limit, as 7 becomes 5 and then 2.
    run.m_fCurrentTime = run.m_fSpeed >= 0 ? std::min(run.m_fCurrentTime - length, length)
                                           : std::max(run.m_fCurrentTime + length, 0.0f);
}

uint32_t RunWalk::StepFlags(const AnimRun& run) const {
    uint32_t flags = 0;
    if (run.m_fSpeed < 0)
        flags |= AnimStep::Backwards;
    // Such a step passes every key, which a comparison of the two clock times could not show.
    if (!run.Has(AnimFlag::PlayOnce) && run.m_fSpeed * m_dt > run.m_pAnimation->length)
        flags |= AnimStep::SpansAnimation;
    return flags;
}

void RunWalk::PoseObject(AnimRun& run, uint32_t stepFlags) {
    {
        // The inner block ends the scope right after the pose, so the shared values are restored
        // even when the run has died.
        const PosingScope posing(run, stepFlags);
        run.Pose(m_object);
    }
    if (!m_living)
        return;

    if (!run.Has(AnimFlag::OutOfOrder)) {
        m_object.SetObjectFlags(ObjectFlag::PosedByRun);
        // Once set, this holds for the rest of the walk, so the snaps are applied again after each
        // later run that may have moved the parts.
        m_blendingIn |= run.m_eState == AnimRunState::FadingIn;
    }
    // ForceOneFrame must be read before it is cleared below, since it also asks for a reset of the
    // physics.
    if (m_object.GetObjectFlags(ObjectFlag::ForceOneFrame))
        m_object.SetNeedsSpecialAnimReset();
    m_object.ClearObjectFlags(ObjectFlag::ForceOneFrame | ObjectFlag::SingleFrameAnimate);
    if (m_blendingIn && m_object.m_model)
        ApplyTransitionSnaps(m_object);
}

} // namespace

void Gob::AnimateAnimRuns(float dt, bool pose, bool fireEvents) {
    if (!DeleteRunsWhere(*this, [](const AnimRun& run) { return run.m_eState == AnimRunState::Finished; }))
        return;

    const SafePointer<Gob> alive = this;
    RunWalk walk(*this, dt, pose, fireEvents);
    // Callbacks can shorten the list, so the index is held to its new size before it steps down.
    // If the list shrinks to 2 while index 3 is processed, index 1 is next.
    for (int i = m_animRuns.count - 1; i >= 0; i = std::min(i, m_animRuns.count) - 1) {
        walk.Process(*m_animRuns[i]);
        if (!alive)
            return;
    }
}
