/*
 * Holds an object at a part of its target. Joining moves the object into the target's scene, lists
 * it as an attachment and registers a callback. From then on Control places the object in each
 * step and lets the derived class adjust it, while AttachCallback hands the target's events to
 * Follow. Calls that fire events can delete either object or the behaviour, which is why Object()
 * and GetTarget() are asked again after them. The destructor undoes the joining, unless a newer
 * behaviour holds the same pair.
 */
#include "engine/animation/CZypBehaviorAttach.h"

#include "engine/objects/Gob.h"
#include "engine/objects/Part.h"
#include "engine/resources/Parse.h"
#include "engine/scene/Scene.h"

// The target must be a live Gob, because JoinTarget reads its scene unchecked. A null part is
// tolerated: nothing is placed, and the next Control treats the target as lost.
CZypBehaviorAttach::CZypBehaviorAttach(CZypObject* object, CZypObject* target, CZypPart* part, int flags)
    : CZypBehavior(object)
    , m_pTarget(target)
    , m_pTargetPart(static_cast<Part*>(part))
    , m_nFlags(flags) {
    AddDependency(target);
    JoinTarget();
}

// Every step fires events, which may delete either object.
void CZypBehaviorAttach::JoinTarget() {
    // The target leaves the scene too when it is attached to the object.
    const SafePointer<Scene> scene = GetTarget()->m_scene;
    const int list = GetTarget()->GetSceneBucket();
    Object()->SetScene(nullptr, ObjectList_Ordinary, AttachFlag::All);
    if (Object())
        Object()->SetScene(scene, list, AttachFlag::All);
    // No override of a derived class can be reached from here, as the constructor is still
    // running.
    CZypBehaviorAttach::UpdateGobPosition();

    Gob* object = Object();
    Gob* target = GetTarget();
    if (!object || !target)
        return;
    target->AddAttachment(object);
    // An object with base scale 2 on a target scaled 1.5 should stand at 3, and is left alone if
    // it does.
    if (object->m_scale != object->m_baseScale * target->m_scale)
        object->SetObjectScale(target->m_scale, false);
    m_pCallback =
        target->RegisterIDCallBack(AttachCallback, ZyphraEvent::Any, this, UsualCallbackNumber, true);
}

CZypBehaviorAttach::~CZypBehaviorAttach() {
    Gob* target = GetTarget();
    if (!target)
        return;
    target->DeregisterIDCallback(m_pCallback);
    // Asked after this behaviour's own callback is deregistered, since the scan would otherwise
    // find this very behaviour and keep the attachment.
    if (!HasSuccessorOn(*target))
        target->RemoveAttachment(Object());
}

// The behaviour that replaces this one is made first, and may hold the object to the same target.
bool CZypBehaviorAttach::HasSuccessorOn(const Gob& target) const {
    return std::ranges::any_of(target.m_idCallBacks, [this](const IDCallBack* callback) {
        // The function is compared first: it is what tells that `user` points to a
        // CZypBehaviorAttach.
        return callback->function == AttachCallback &&
               static_cast<CZypBehaviorAttach*>(callback->user)->Object() == Object();
    });
}

Gob* CZypBehaviorAttach::Object() const {
    return AsGob(m_pObject);
}

Gob* CZypBehaviorAttach::GetTarget() const {
    return AsGob(m_pTarget);
}

// Writes the fields directly instead of using the setters. UpdateGobPosition fires Moved
// afterwards, Control doesn't. Both callers check the object and the part first.
void CZypBehaviorAttach::PlaceAtPart() {
    Pose pose;
    m_pTargetPart->GetWorld(pose.position, pose.orientation);
    Object()->m_position = pose.position;
    Object()->m_orientation = pose.orientation;
}

void CZypBehaviorAttach::UpdateGobPosition() {
    if (!Object() || !m_pTargetPart)
        return;
    PlaceAtPart();
    Object()->DoIDEvent(ZyphraEvent::Moved, nullptr);
}

void CZypBehaviorAttach::SetScene(int flags) {
    if (Gob* target = GetTarget(); target && Object())
        Object()->SetScene(target->m_scene, target->GetSceneBucket(), flags);
}

int CZypBehaviorAttach::Control(float dt) {
    if (!Object())
        return 0;
    // Saved before PlaceAtPart overwrites it, for the kind that keeps its own orientation.
    const Quaternion ownOrientation = Object()->GetOrientation();
    const bool paused = currentscene && !currentscene->IsAnimating();
    // In a paused scene the dependencies aren't animated, but the object is still placed. After a
    // 0 from the base, neither the object nor this behaviour may be touched.
    if (!paused && !CZypBehavior::Control(dt))
        return 0;
    // Needed for the paused path, which has skipped the same test in the base.
    if (Object()->m_behavior != this)
        return 1;

    if (m_pTarget && m_pTargetPart) {
        PlaceAtPart();
        Adjust(ownOrientation);
    } else {
        EndWithoutTarget();
    }
    return 1;
}

// Either way out may free this behaviour as well, so callers touch no member afterwards. An object
// that is already being destroyed must not be deleted a second time.
void CZypBehaviorAttach::EndWithoutTarget() {
    if (!m_nDieWithoutParent)
        Object()->SetBehavior(nullptr, true);
    else if (!Object()->IsBeingDestroyed())
        delete Object();
}

void CZypBehaviorAttach::Message(const char* text) {
    ParseKeyword(text, "diewithoutparent", m_nDieWithoutParent);
}

void CZypBehaviorAttach::AttachCallback(CZypObject* target, ZyphraEvent event, void* behavior, void* data) {
    const SafePointer<CZypBehaviorAttach> self = static_cast<CZypBehaviorAttach*>(behavior);
    // With two objects attached to each other, a Moved event comes back to the behaviour that is
    // still handling it, and its set bit ends the circle. Different events can still nest. Event
    // numbers must lie in 0 to 31 for the shift.
    const uint32_t bit = 1u << static_cast<int>(event);
    if (self->m_nEventsUnderway & bit || !self->Object())
        return;
    self->m_nEventsUnderway |= bit;
    self->Follow(*AsGob(target), event, data);
    // Follow may have deleted the behaviour, and the bit with it.
    if (self)
        self->m_nEventsUnderway &= ~bit;
}

// Position, scene, colour shift, illumination and view are followed whatever m_nFlags holds.
// Speeds and alpha are copied only if their flag was given when attaching.
void CZypBehaviorAttach::Follow(Gob& target, ZyphraEvent event, void* data) {
    Gob& object = *Object();
    switch (event) {
    case ZyphraEvent::Moved:
        return UpdateGobPosition();
    case ZyphraEvent::ColorShifted:
        return object.SetColorShifting(target.m_colorShift, target.m_colorAlpha, true);
    case ZyphraEvent::EnteredView:
        if (target.IsInViewVolume())
            object.EnableInViewVolume();
        return;
    case ZyphraEvent::Illuminated:
        return object.SetIllumination(target.m_illumination, true);
    case ZyphraEvent::AnimationSpeedChanged:
        if (m_nFlags & AttachFlag::AnimationSpeeds)
            object.SetAnimationSpeed(target.GetAnimationSpeed());
        return;
    case ZyphraEvent::BaseAnimationSpeedChanged:
        if (m_nFlags & AttachFlag::AnimationSpeeds)
            object.SetBaseAnimationSpeed(target.GetBaseAnimationSpeed(), true);
        return;
    case ZyphraEvent::ModAlphaChanged:
        if (m_nFlags & AttachFlag::ModAlpha)
            object.SetModAlpha(target.GetModAlpha());
        return;
    case ZyphraEvent::SceneChanged:
        // The data of this event is a pointer to the int of attachment flags.
        return SetScene(*static_cast<const int*>(data));
    case ZyphraEvent::Destroyed:
        // Without "diewithoutparent" nothing happens yet: the next Control finds the target gone
        // and removes the behaviour.
        if (m_nDieWithoutParent)
            EndWithoutTarget();
        return;
    default:
        return;
    }
}

void CZypBehaviorAttachTranslate::Message(const char* text) {
    CZypBehaviorAttach::Message(text);
    ParseKeyword(text, "m_vTranslation", m_vTranslation);
}

void CZypBehaviorAttachTranslate::Adjust(const Quaternion&) {
    // The object already has the part's orientation here. If that is a quarter turn
    // counterclockwise about z, an offset of (1, 0, 0) becomes (0, 1, 0); in world space it stays
    // (1, 0, 0).
    const Vector offset = m_nWorldSpace ? m_vTranslation : Object()->GetOrientation() * m_vTranslation;
    Object()->SetPosition(Object()->GetPosition() + offset);
}

void CZypBehaviorAttachRotate::Message(const char* text) {
    CZypBehaviorAttach::Message(text);
    ParseKeyword(text, "m_vRotation", m_vRotation);
}

void CZypBehaviorAttachRotate::Adjust(const Quaternion&) {
    // Yaw comes from z, pitch from x and roll from y, so "m_vRotation 0 0 90" is a pure yaw.
    // Multiplying on the right turns the object about its own axes.
    Object()->SetOrientation(Object()->GetOrientation() *
                             YawPitchRoll(m_vRotation.z, m_vRotation.x, m_vRotation.y));
}

void CZypBehaviorAttachNoOrientation::Adjust(const Quaternion& ownOrientation) {
    Object()->SetOrientation(ownOrientation);
}
