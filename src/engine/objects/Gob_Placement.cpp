/*
 * Moves, turns and scales an object, puts it in a scene and ties it to a part of another object.
 * Attaching draws on most of the rest: AttachToPart jumps to the part's pose, makes a behaviour
 * that holds the link, then takes over the carrier's scene and, by flag, its speeds and alpha. The
 * link is kept in m_behavior, and Carrier reads it back from there. Many steps fire events after
 * which an object may be gone, so SafePointers are held across them and tested before going on.
 */
#include "engine/objects/Gob.h"

#include "engine/animation/CZypBehaviorAttach.h"
#include "engine/animation/PartCloth.h"
#include "engine/animation/PartWeaponTrail.h"
#include "engine/models/MdlNodeKinds.h"
#include "engine/objects/PartKinds.h"
#include "engine/objects/PartTree.h"
#include "engine/scene/Camera.h"
#include "engine/scene/Scene.h"

// Where an object is: its place in the world, its scene, and what it is attached to.

namespace {

// Gives the constructors one function signature, since a constructor's address can't be taken for
// the table below.
template <class Behavior>
CZypBehavior* NewAttachment(CZypObject* object, CZypObject* target, CZypPart* part, int flags) {
    return new Behavior(object, target, part, flags);
}

// By AttachKind.
constexpr std::array AttachmentMakers = {
    NewAttachment<CZypBehaviorAttach>,
    NewAttachment<CZypBehaviorAttachTranslate>,
    NewAttachment<CZypBehaviorAttachRotate>,
    NewAttachment<CZypBehaviorAttachNoOrientation>,
};

} // namespace

void Gob::SetPositionFar(Vector position) {
    // The shift is measured from the old m_position, so this must come before the assignment at
    // the end. A jump from x = 2 to x = 10 translates each simulated cloth by 8 along x.
    for (PartCloth* cloth : m_clothParts)
        if (cloth->m_bInSimulation)
            cloth->Translate(position - m_position);
    for (Part* trail : m_weaponTrails)
        trail->AsPartWeaponTrail()->ClearPoses();
    // Setting the previous position as well leaves no travel between the two, so the jump doesn't
    // look like motion.
    m_position = m_previousPosition = position;
}

void Gob::SetOrientationFar(Quaternion orientation) {
    // The world pose is read anew on each call, because the object's orientation changes between
    // the two calls.
    const auto moveCloth = [&](void (PartCloth::*move)(const Vector&, const Quaternion&)) {
        for (PartCloth* cloth : m_clothParts) {
            if (cloth->m_bInSimulation) {
                const Pose world = cloth->WorldPose();
                (cloth->*move)(world.position, world.orientation);
            }
        }
    };
    // Cloth enters part space under the old orientation and leaves it under the new one, which
    // turns it along with the object. The assignment has to stay between the two calls.
    moveCloth(&PartCloth::MoveToPartSpace);
    m_orientation = orientation;
    moveCloth(&PartCloth::MoveToWorldSpace);
}

bool Gob::SetObjectScale(float scale, bool isBase) {
    if (!m_model)
        return false;

    OncePerChain([&] {
        if (isBase) {
            // A new base keeps the ratio of scale to base. With base 2 and scale 3 the factor is
            // 1.5, so a new base of 4 gives scale 6. A base of 0 has no ratio, and 1 is used.
            const float factor = m_baseScale != 0 ? m_scale / m_baseScale : 1;
            m_baseScale = scale;
            m_scale = factor * scale;
        } else {
            m_scale = m_baseScale * scale;
        }
        SetObjectFlags(ObjectFlag::LooseBoxStale);
        // Attached objects take the full scale relative to their own base: a carrier at 3 puts one
        // with base 2 at 6.
        for (Gob* attached : m_attachments)
            attached->SetObjectScale(m_scale, false);
    });
    return true;
}

void Gob::BillBoard(Camera* camera) {
    if (!camera || !m_partGob)
        return;
    const Vector axes = m_partGob->m_node->AsMdlNodeGob()->m_vBillBoardAxis;
    // A zero component of the axis removes that direction from the turn.
    const Vector towardCamera = cmul(camera->GetPosition() - m_position, axes);

    const float roll = Roll(m_orientation);
    const Quaternion upright = YawPitchRoll(Yaw(m_orientation), Pitch(m_orientation), 0);
    // The turn is worked out without roll, which is then put back, so facing the camera doesn't
    // change it.
    const Quaternion facing = RotationArc(upright * yaxis, towardCamera) * upright;
    m_orientation = YawPitchRoll(Yaw(facing), Pitch(facing), roll);
}

CZypScene* Gob::GetScene() {
    return m_scene;
}

int Gob::GetSceneBucket() {
    // An object without a scene, or missing from the ordinary list, counts as shadowed.
    const bool ordinary = m_scene && m_scene->m_objects[ObjectList_Ordinary].IndexOf(this) >= 0;
    return ordinary ? ObjectList_Ordinary : ObjectList_Shadowed;
}

void Gob::SetScene(Scene* scene, int bucket, int flags) {
    // An object that is being destroyed may still leave its scene, but can't enter another.
    if (scene == m_scene || (scene && m_beingDestroyed))
        return;

    const SafePointer<Gob> self = this;
    if (m_scene)
        m_scene->ChildRemove(this);
    m_scene = scene;
    if (scene)
        scene->ChildAdd(this, bucket, flags);
    if (self)
        DoIDEvent(ZyphraEvent::SceneChanged, &flags);
}

void Gob::EnableInViewVolume() {
    if (IsInViewVolume())
        return;

    const SafePointer<Gob> self = this;
    // The flag is set before the event and before the climb to the carrier, and the climb ends at
    // the first carrier already in view.
    SetObjectFlags(ObjectFlag::InViewVolume);
    DoIDEvent(ZyphraEvent::EnteredView, nullptr);
    if (Gob* carrier = self ? Carrier() : nullptr)
        carrier->EnableInViewVolume();
}

void Gob::SetBehavior(CZypBehavior* behavior, bool owned) {
    CZypBehavior* const old = std::exchange(m_behavior, behavior);
    // Ownership belongs to the outgoing behaviour: it is deleted only if it was owned and isn't
    // the one just set again. Null is never recorded as owned.
    if (std::exchange(m_ownsBehavior, behavior && owned) && old != behavior)
        delete old;
}

CZypBehavior* Gob::GetBehavior(int type) {
    return m_behavior && (type == BehaviorType::Any || m_behavior->GetType() == type) ? m_behavior : nullptr;
}

void Gob::BehaviorMessage(const char* text) {
    if (m_behavior)
        m_behavior->Message(text);
}

Gob* Gob::Carrier() const {
    const CZypBehaviorAttach* attachment = m_behavior ? m_behavior->AsBehaviorAttach() : nullptr;
    return attachment ? attachment->GetTarget() : nullptr;
}

CZypBehavior* Gob::AttachToObject(CZypObject* target, const char* partName, int kind, int flags) {
    if (CZypPart* part = target ? target->GetPart(partName) : nullptr)
        return AttachToPart(target, part, kind, flags);
    // A missing target or part detaches the object, while AttachToPart leaves the present
    // behaviour alone when given null.
    SetBehavior(nullptr, true);
    return nullptr;
}

CZypBehavior* Gob::AttachToPart(CZypObject* target, CZypPart* part, int kind, int flags) {
    if (!target || !part)
        return nullptr;

    Pose place;
    part->GetWorld(place.position, place.orientation);
    SetOrientationFar(place.orientation);
    SetPositionFar(place.position);
    // The object has already moved by now, so a kind outside 0 to 3 still changes its place but
    // not its behaviour.
    if (kind < 0 || kind >= std::ssize(AttachmentMakers))
        return nullptr;

    // Making the behaviour fires events, and so does each step after it.
    const SafePointer<Gob> self = this, carrier = AsGob(target);
    const auto bothLive = [&] { return self && carrier; };
    const SafePointer<CZypBehavior> behavior = AttachmentMakers[kind](this, target, part, flags);
    if (!bothLive()) {
        // SetBehavior hasn't taken the new behaviour yet, so it must be deleted here.
        delete behavior;
        return nullptr;
    }

    SetBehavior(behavior, true);
    SetScene(carrier->m_scene, carrier->GetSceneBucket(), flags);
    if (bothLive() && (flags & AttachFlag::AnimationSpeeds))
        SetAnimationSpeed(carrier->GetAnimationSpeed());
    if (bothLive() && (flags & AttachFlag::AnimationSpeeds))
        SetBaseAnimationSpeed(carrier->GetBaseAnimationSpeed(), true);
    if (bothLive() && (flags & AttachFlag::ModAlpha))
        SetModAlpha(carrier->GetModAlpha());
    return behavior;
}

void Gob::ReattachReference(CZypObject* target, const char* partName) {
    // The references are gathered before any is attached, since the events of attaching may change
    // the tree or delete parts.
    std::vector<SafePointer<PartReference>> references;
    for (Part* part : PartsBreadthFirst(m_root))
        if (part->AsPartReference() && part->m_node->AsMdlNodeReference()->reattachable)
            references.emplace_back(part->AsPartReference());

    // A part that still lives also vouches for this object.
    const SafePointer<CZypObject> watchedTarget = target;
    for (const SafePointer<PartReference>& part : references) {
        if (!part || !part->m_referenceObject)
            continue;
        // Without a live target, the referenced object goes back to the part that refers to it.
        if (watchedTarget)
            part->m_referenceObject->AttachToObject(target, partName, AttachKind::Plain, AttachFlag::All);
        else
            part->m_referenceObject->AttachToPart(this, part, AttachKind::Plain, AttachFlag::All);

        if (part && part->m_referenceObject) {
            const Vector direction = part->m_referenceObject->GetPosition() - m_position;
            // Turns this object so that its z axis points at the referenced object. With several
            // references, the last one decides.
            m_orientation = RotationArc(m_orientation * zaxis, direction) * m_orientation;
        }
    }
}
