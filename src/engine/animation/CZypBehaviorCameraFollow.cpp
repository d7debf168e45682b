/*
 * Keeps a camera at a distance from a point that trails the followed object. Message stores
 * values, rates and limits as they come, and they take effect at the next Control. That first
 * settles yaw, pitch and distance, then eases point and orientation by one common share, and last
 * sets the camera back from the point along its own z axis.
 */
#include "engine/animation/CZypBehaviorCameraFollow.h"

#include "engine/objects/CZypObject.h"
#include "engine/resources/Parse.h"

CZypBehaviorCameraFollow::CZypBehaviorCameraFollow(CZypObject* camera, CZypObject* followed)
    : CZypBehavior(camera)
    , m_pFollowed(followed)
    , m_vSmoothedPoint(followed ? followed->GetPosition() : Vector{}) {
    AddDependency(followed);
}

CZypBehaviorCameraFollow::~CZypBehaviorCameraFollow() = default;

void CZypBehaviorCameraFollow::Steered::Settle(float next) {
    // A yaw of 350 turned by 20 becomes 370, or 360 if clamping is on. The minimum is applied
    // last, so it wins over a smaller maximum.
    value = clamped != 0 ? std::max(minimum, std::min(next, maximum)) : next;
    rate = 0;
}

int CZypBehaviorCameraFollow::Control(float dt) {
    if (!CZypBehavior::Control(dt))
        return 1;
    if (!m_pFollowed) {
        // This may free the behaviour, so nothing of it is used afterwards.
        m_pObject->SetBehavior(nullptr, true);
        return 1;
    }

    m_Yaw.Settle(m_Yaw.value + m_Yaw.rate * dt);
    m_Pitch.Settle(m_Pitch.value + m_Pitch.rate * dt);
    // The rate scales the distance instead of adding to it, so zooming can't carry it through
    // zero: at rate 2, one second turns 8 into 4.
    m_Distance.Settle(m_Distance.value * std::exp2(-0.5f * m_Distance.rate * dt));

    // The share doesn't depend on the frame rate. With spring 1, one step of a second leaves half
    // the gap, and so do two steps of half a second.
    const float pull = 1 - std::exp2(-m_fSpring * dt);
    m_vSmoothedPoint = pull * (m_pFollowed->GetPosition() + m_vOffset) + (1 - pull) * m_vSmoothedPoint;
    const Quaternion orientation =
        normalize(slerp(m_pObject->GetOrientation(), YawPitchRoll(m_Yaw.value, m_Pitch.value, 0), pull));
    m_pObject->SetOrientation(orientation);
    m_pObject->SetPosition(m_vSmoothedPoint + m_Distance.value * (orientation * zaxis));
    return 1;
}

void CZypBehaviorCameraFollow::Message(const char* text) {
    // The clamp switches are floats so that this one table can serve them too.
    const std::pair<const char*, float*> numbers[] = {
        {"spring", &m_fSpring},
        {"dist", &m_Distance.value},
        {"speed", &m_Distance.rate},
        {"clampdist", &m_Distance.clamped},
        {"mindist", &m_Distance.minimum},
        {"maxdist", &m_Distance.maximum},
        {"yaw", &m_Yaw.value},
        {"turn", &m_Yaw.rate},
        {"clampyaw", &m_Yaw.clamped},
        {"minyaw", &m_Yaw.minimum},
        {"maxyaw", &m_Yaw.maximum},
        {"pitch", &m_Pitch.value},
        {"tilt", &m_Pitch.rate},
        {"clamppitch", &m_Pitch.clamped},
        {"minpitch", &m_Pitch.minimum},
        {"maxpitch", &m_Pitch.maximum},
    };
    ParseKeyword(text, "offset", m_vOffset);
    for (const auto& [keyword, number] : numbers)
        ParseKeyword(text, keyword, *number);
}
