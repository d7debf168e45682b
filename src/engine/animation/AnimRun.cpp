/*
 * Finds the animation for a name and the scale for its position keys, and carries a run through
 * fading, posing and deletion. Names are compared without regard to case. A search goes from an
 * object's own model to its add-in models, then up the supermodels, and ends at "default".
 * FindAnimScale walks the same chain of models again, so it needs the add-in that FindAnimation
 * reported.
 */
#include "engine/animation/AnimRun.h"

#include "engine/animation/keys/Hierarchy.h"
#include "engine/models/Model.h"
#include "engine/objects/Gob.h"
#include "platform/text/Ascii.h"

bool g_bPlayAnimationNullCalled = false;
float position_scale_factor = 1;

namespace {

constexpr const char* FallbackName = "default";
constexpr size_t LongestEventName = 63;

Animation* FindOwnAnimation(const Model& model, const char* name) {
    for (const std::unique_ptr<Animation>& animation : model.m_animations) {
        if (EqualsIgnoringCase(animation->m_name, name))
            return animation.get();
    }
    return nullptr;
}

} // namespace

bool AnimRun::Plays(const char* name) const {
    return m_pAnimation && name && EqualsIgnoringCase(m_pAnimation->m_name, name);
}

// Only a playing run starts from full weight. One that is still fading in keeps its weight and
// elapsed time, so it doesn't jump to 1 first. Other states stay as they are.
void AnimRun::BeginFadeOut() {
    if (m_eState == AnimRunState::Playing) {
        m_fWeight = 1;
        m_fFadeElapsed = 0;
    }
    if (m_eState == AnimRunState::Playing || m_eState == AnimRunState::FadingIn)
        m_eState = AnimRunState::FadingOut;
}

float AnimRun::EndTime() const {
    return m_pAnimation->length;
}

void AnimRun::Pose(Gob& object) {
    AnimateHierarchy(object.m_root, RootOf(*m_pAnimation), m_pAnimation->isGobAnimation,
                     FromPresentPose(m_fPreviousTime), m_fCurrentTime, m_fWeight);
}

// Stops at the first run that isn't a layer. Runs are only marked as finished, not taken out, so
// the caller's indices stay valid.
void EndReplaceableLayers(const List<AnimRun*>& runs, int index) {
    for (int i = index + 1; i < runs.count && runs[i]->Has(AnimFlag::Layer); i++) {
        if (runs[i]->Has(AnimFlag::Replaceable))
            runs[i]->m_eState = AnimRunState::Finished;
    }
}

std::string RunEventName(const char* prefix, const AnimRun& run) {
    // The limit includes the prefix: after "done", 59 characters of the animation's name are left.
    return (prefix + run.m_pAnimation->m_name).substr(0, LongestEventName);
}

void DeleteAnimRun(AnimRun* run) {
    run->m_eState = AnimRunState::Deleted;
    delete run;
}

Animation* FindRegularAnimation(Model* model, const char* name, bool searchSupermodels) {
    if (!model || !name)
        return nullptr;
    Animation* animation = FindOwnAnimation(*model, name);
    // The recursion falls back before it returns, so for an unknown name the "default" of the
    // farthest supermodel that has one wins over this model's own.
    if (!animation && searchSupermodels)
        animation = FindRegularAnimation(model->m_supermodel, name, true);
    return animation ? animation : FindOwnAnimation(*model, FallbackName);
}

Animation* FindAnimation(Gob* object, const char* name, Model** addIn) {
    if (addIn)
        *addIn = nullptr;
    if (!name || !object->m_model)
        return nullptr;
    if (Animation* animation = FindOwnAnimation(*object->m_model, name))
        return animation;

    for (const AddInAnimData& entry : object->m_addInAnimations) {
        if (Animation* animation = FindRegularAnimation(entry.model, name, false)) {
            if (addIn)
                *addIn = entry.model;
            return animation;
        }
    }
    Animation* inherited = FindRegularAnimation(object->m_model->m_supermodel, name, true);
    return inherited ? inherited : FindOwnAnimation(*object->m_model, FallbackName);
}

float FindAnimScale(Gob* object, Model* model, Animation* animation, Model* addIn) {
    constexpr float LeastOverride = 1e-6f;
    if (object->m_overrideAnimScale >= LeastOverride)
        return object->m_overrideAnimScale;
    if (!model || !animation)
        return 1;

    // Multiplies the scales of the models passed on the way to the animation's owner, whose own
    // scale is left out. With scales of 2 for the model and 3 for its supermodel, an animation of
    // the supermodel gets 2. An add-in's chain starts with the object's model already counted. An
    // owner that isn't on the chain gives 1.
    float scale = addIn ? model->m_animationScale : 1;
    for (Model* link = addIn ? addIn : model; link; link = link->m_supermodel) {
        if (link == animation->m_model)
            return scale;
        scale *= link->m_animationScale;
    }
    return 1;
}
