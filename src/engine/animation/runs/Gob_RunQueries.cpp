// What the game may ask about the runs of an object, and the little that it may change in them.

#include "engine/animation/AnimRun.h"
#include "engine/models/Model.h"
#include "engine/objects/Gob.h"

namespace {

constexpr float Unknown = -1;

// Callers may pass null for a value they don't want.
template <class T>
void Give(T* out, T value) {
    if (out)
        *out = value;
}

} // namespace

bool Gob::GetAnimationInfo(const char* name, float* length, const char** ownerName) {
    const Animation* animation = FindAnimation(this, name, nullptr);
    Give(length, animation ? animation->length : 0);
    Give(ownerName, animation && animation->m_model ? animation->m_model->m_name.c_str() : "");
    return animation != nullptr;
}

// Searches from the front, so among several runs of the same kind it gives the newest, while
// PlayAnimation reuses the oldest. Without a run the answer is null and the time -1, but the
// length is still that of the animation if there is one.
AnimRun* Gob::GetAnimation(const char* name, float* time, float* length) {
    for (AnimRun* run : m_animRuns) {
        if (run->Plays(name)) {
            Give(time, run->m_fCurrentTime);
            Give(length, run->m_pAnimation->length);
            return run;
        }
    }
    const Animation* animation = FindAnimation(this, name, nullptr);
    Give(time, Unknown);
    Give(length, animation ? animation->length : Unknown);
    return nullptr;
}

int Gob::GetNumberAnimations() {
    return m_animRuns.count;
}

// An index out of range gives null and leaves the outputs untouched.
AnimRun* Gob::GetAnimationState(int index, const char** name, float* time, float* length, int* flags,
                                float* speed) {
    if (index < 0 || index >= m_animRuns.count)
        return nullptr;
    AnimRun* run = m_animRuns[index];
    Give(name, run->m_pAnimation ? run->m_pAnimation->m_name.c_str() : "");
    Give(time, run->m_fCurrentTime);
    Give(length, run->m_pAnimation ? run->m_pAnimation->length : 0);
    Give(flags, run->m_nFlags);
    Give(speed, run->m_fSpeed);
    return run;
}

// Normal runs stand at the end of the list, so the walk stops at the first layer or queued run. It
// picks the oldest run that isn't fading out: with run 3 fading out and run 2 playing, it passes 3
// and takes 2. If all are fading out, the newest remains. With no normal run, -1 makes
// GetAnimationState give null.
AnimRun* Gob::GetCurrentAnimationState(const char** name, float* time, float* length, int* flags,
                                       float* speed) {
    int current = -1;
    for (int i = m_animRuns.count - 1; i >= 0 && !m_animRuns[i]->Has(AnimFlag::Layer | AnimFlag::Queued);
         i--) {
        current = i;
        if (m_animRuns[i]->m_eState != AnimRunState::FadingOut)
            break;
    }
    return GetAnimationState(current, name, time, length, flags, speed);
}

bool Gob::IsPlayingAnimatedGob() {
    return std::ranges::any_of(m_animRuns, [](const AnimRun* run) {
        return !run->IsAtRest() && !run->Has(AnimFlag::Queued) && run->m_pAnimation &&
               run->m_pAnimation->isGobAnimation;
    });
}

// Bits outside Changeable are dropped, and every run of that name is changed.
void Gob::SetAnimationFlag(const char* name, int flags, bool on) {
    flags &= AnimFlag::Changeable;
    for (AnimRun* run : m_animRuns) {
        if (run->Plays(name))
            run->m_nFlags = on ? run->m_nFlags | flags : run->m_nFlags & ~flags;
    }
}

// Changes the last run in the list, without the mask that SetAnimationFlag applies.
void Gob::AddAnimationFlag(int flags) {
    if (m_animRuns.count > 0)
        m_animRuns[m_animRuns.count - 1]->m_nFlags |= flags;
}

void Gob::RemoveAnimationFlag(int flags) {
    if (m_animRuns.count > 0)
        m_animRuns[m_animRuns.count - 1]->m_nFlags &= ~flags;
}

float Gob::GetAnimationScale() const {
    return m_model ? m_model->m_animationScale : 0;
}

// Runs keep the scale they were given when PlayAnimation set them up, so the ones already in the
// list have to be worked out again.
void Gob::SetOverrideAnimScale(float scale) {
    m_overrideAnimScale = scale;
    for (AnimRun* run : m_animRuns) {
        Model* addIn = nullptr;
        Animation* animation =
            run->m_pAnimation ? FindAnimation(this, run->m_pAnimation->m_name.c_str(), &addIn) : nullptr;
        run->m_fScale = FindAnimScale(this, m_model, animation, addIn);
    }
}
