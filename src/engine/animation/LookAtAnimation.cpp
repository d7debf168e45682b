/*
 * Turns a part of an object towards a part of a target through a generated animation of two keys.
 * BeginLookAtAnimate makes the LookAtAnimation and its run, and puts the run into the object's
 * list. While active, Control has Aim rewrite the keys and restart the clock; after deactivation
 * or the loss of the target, Release lets the run fade out. The run must be set before the first
 * Control, as Aim and Release use it unchecked.
 */
#include "engine/animation/LookAtAnimation.h"

#include "engine/animation/keys/Hierarchy.h"
#include "engine/animation/runs/RunList.h"
#include "engine/objects/PartTree.h"

#include <utility>

namespace {

constexpr float WidestTurn = 89;

// Each frame covers its share of this time of what is left of the turn.
constexpr uint16_t TurnTicks = 64;
constexpr int KeyCount = 2;
constexpr int SlotsPerKey = 4;

// Its clock starts anew in every frame, and must not wrap when the frame is longer than the ease time.
class LookAtRun : public AnimRun {
public:
    explicit LookAtRun(Animation* animation)
        : AnimRun(animation) {
        m_nFlags = AnimFlag::Layer;
        // Hides the placeholder keys of BuildAnimation until Aim has written real ones and raised
        // the weight to 1.
        m_fWeight = 0;
        m_fTransitionTime = animation->transtime;
        m_eState = AnimRunState::Playing;
    }

    float EndTime() const override { return LatestKeyTime; }
};

// Appends a node for the part below those for its ancestors.
MdlNodeAnim* AddChainTo(Animation& animation, const Part& part) {
    auto* node = new MdlNodeAnim;
    node->m_nodeNumber = part.m_node->m_nodeNumber;
    node->m_tree = &animation;
    if (part.m_parent)
        AddChainTo(animation, *part.m_parent)->AddChild(node);
    else
        animation.m_root = node;
    animation.m_nodeCount++;
    return node;
}

} // namespace

CustomAnimation::CustomAnimation() = default;
CustomAnimation::~CustomAnimation() = default;

// Signs are dropped and the angles are capped, so a yaw limit of -120 becomes 89. The object and
// the turning part must exist.
LookAtAnimation::LookAtAnimation(Gob* object, Part* turningPart, CZypObject* target, Part* targetPart,
                                 float yawLimit, float pitchLimit, float easeTime, float maximumDistance)
    : m_pTarget(target)
    , m_pObject(object)
    , m_pTargetPart(targetPart)
    , m_pTurningPart(turningPart)
    , m_fYawLimit(std::min(std::abs(yawLimit), WidestTurn))
    , m_fPitchLimit(std::min(std::abs(pitchLimit), WidestTurn))
    , m_fEaseTime(std::abs(easeTime))
    , m_fMaximumDistance(std::abs(maximumDistance)) {
    LookAtAnimation::BuildAnimation();
}

LookAtAnimation::~LookAtAnimation() {
    if (m_pRun) {
        // Taken off the list first, which would otherwise keep a dangling pointer. The object must
        // still be alive here.
        m_pObject->m_animRuns.Remove(m_pRun);
        DeleteAnimRun(m_pRun);
    }
}

void LookAtAnimation::BuildAnimation() {
    m_pAnimation = std::make_unique<Animation>("LookAtAnimation");
    m_pAnimation->length = m_pAnimation->transtime = m_fEaseTime;

    GenericController controller;
    controller.SetTarget(PartAttribute::Orientation);
    controller.m_keyCount = KeyCount;
    controller.m_type = static_cast<uint8_t>(KeyKind::Quaternion);

    m_pKeyNode = AddChainTo(*m_pAnimation, *m_pTurningPart);
    m_pKeyNode->m_controllers.Add(controller);
    m_pKeyNode->m_keyTimes.Add(0);
    m_pKeyNode->m_keyTimes.Add(TurnTicks);
    // Makes room for 8 floats, two keys of x, y, z and w. SetKeys copies without a check, so this
    // has to come first.
    m_pKeyNode->m_keyValues.allocate(KeyCount * SlotsPerKey);
    SetKeys({}, {});
}

void LookAtAnimation::SetKeys(const Quaternion& first, const Quaternion& second) {
    const float slots[] = {first.x, first.y, first.z, first.w, second.x, second.y, second.z, second.w};
    std::ranges::copy(slots, m_pKeyNode->m_keyValues.begin());
}

bool LookAtAnimation::IsActive() {
    return m_pRun && m_pRun->m_eState != AnimRunState::Finished;
}

bool LookAtAnimation::HasLostTarget() const {
    // Compares squares to save the root: at a limit of 10, a gap of 11 gives 121 > 100. The
    // distance runs between the objects, not their parts.
    return !m_pTarget || !m_pTargetPart || !m_pTurningPart ||
           magnitudesqr(m_pTarget->GetPosition() - m_pObject->GetPosition()) >
               m_fMaximumDistance * m_fMaximumDistance;
}

void LookAtAnimation::Control() {
    if (HasLostTarget())
        Deactivate();
    if (!m_bDeactivated)
        Aim();
    else if (!std::exchange(m_bReleased, true))
        Release();
}

void LookAtAnimation::Aim() {
    const Part& part = *m_pTurningPart;
    const Quaternion& rest = part.m_node->orientation;
    const Pose world = part.WorldPose();
    // Takes the part's present turn out of its world orientation and puts the rest turn in. The
    // angles are thus measured from the rest pose, and the limits don't wander along as the part
    // turns.
    const Pose restFrame{world.position, world.orientation * -part.m_orientation * rest};

    Pose target;
    m_pTargetPart->GetWorld(target.position, target.orientation);
    const Vector sight = restFrame.ApplyInverse(target.position);
    // The step leads from where the part stands to the aim. Yaw and pitch are clamped separately:
    // with a yaw limit of 60, a target at 100 degrees is aimed at with 60.
    SetKeys(part.m_orientation,
            rest * YawPitchRoll(std::clamp(Yaw(sight), -m_fYawLimit, m_fYawLimit),
                                std::clamp(Pitch(sight), -m_fPitchLimit, m_fPitchLimit), 0));
    m_pRun->m_fPreviousTime = m_pRun->m_fCurrentTime = 0;
    m_pRun->m_fWeight = 1;
    m_pRun->m_eState = AnimRunState::Playing;
}

void LookAtAnimation::Release() {
    // Two equal keys hold the part still while the weight fades.
    if (m_pTurningPart)
        SetKeys(m_pTurningPart->m_orientation, m_pTurningPart->m_orientation);
    m_pRun->m_fPreviousTime = m_pRun->m_fCurrentTime = 0;
    m_pRun->m_nFlags = AnimFlag::PlayOnce | AnimFlag::Layer;
    // The run is still in state Playing, so this starts the fade from weight 1, even if Aim never
    // ran.
    m_pRun->BeginFadeOut();
    m_pAnimation->length = 0;
}

void Gob::BeginLookAtAnimate(CZypObject* target, const char* targetPart, const char* ownPart, float yawLimit,
                             float pitchLimit, float easeTime, float maxDistance) {
    // Held by safe pointers because deleting the old run below can fire callbacks that destroy
    // parts. A target must be a Gob, as its root is read unchecked.
    const SafePointer<Part> seen =
        target && targetPart ? FindPart(AsGob(target)->m_root, targetPart) : nullptr;
    const SafePointer<Part> turning = ownPart ? FindPart(m_root, ownPart) : nullptr;
    // A missing target or an unknown part name ends the present look-at instead of leaving it
    // running.
    if (!seen || !turning) {
        EndLookAtAnimate();
        return;
    }

    // After a failed deletion no member is touched any more, since a callback may have deleted
    // this object.
    if (m_lookAt && m_lookAt->m_pRun && !DeleteRunAt(*this, m_animRuns.IndexOf(m_lookAt->m_pRun)))
        return;
    if (!seen || !turning)
        return;

    // A callback of the old look-at may have begun yet another one.
    delete m_lookAt;
    m_lookAt = new LookAtAnimation(this, turning, target, seen, yawLimit, pitchLimit, easeTime, maxDistance);
    // The run borrows the animation that m_lookAt owns. The destructor of LookAtAnimation deletes
    // the run in its body, before the animation is freed.
    m_lookAt->m_pRun = new LookAtRun(m_lookAt->m_pAnimation.get());
    // At the front it is posed last, over the other runs.
    m_animRuns.Insert(m_lookAt->m_pRun, 0);
}

void Gob::EndLookAtAnimate() {
    if (m_lookAt)
        m_lookAt->Deactivate();
}
