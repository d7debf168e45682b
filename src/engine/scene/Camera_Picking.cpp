/*
 * Converts between pixels and the world, and tests lines against the view volume. MouseDir turns a
 * pixel into a direction, along which HitCheck asks the scene, and MapToScreen goes the other way
 * with the same scale. The last two methods need the planes in m_viewVolume filled beforehand.
 * Those planes face outwards, so a positive height means outside.
 */
#include "engine/scene/Camera.h"

#include "engine/scene/Scene.h"

namespace {

float HeightAbove(const Plane& plane, const Vector& point) {
    return dot(plane.normal, point) + plane.d;
}

// The line has no ends: a and b only fix where it runs, and the crossing may lie beyond either.
Vector Crossing(const Plane& plane, const Vector& a, const Vector& b) {
    return planelineintersection(plane.normal, plane.d, a, b);
}

bool IsInsideOtherPlanes(const List<Plane>& planes, int excepted, const Vector& point) {
    // The excepted plane is the one that the point was computed on, where rounding could put it
    // slightly outside.
    for (int i = 0; i < planes.count; ++i)
        if (i != excepted && HeightAbove(planes[i], point) > 0)
            return false;
    return true;
}

} // namespace

Quaternion CZypCamera::GetLookAtOrientation(const Vector& direction, const Vector& up) {
    const Vector forward = normalize(direction);
    const Vector wantedUp = normalize(up);
    // The turn onto the direction leaves the roll open, so that is measured from where the turn
    // puts the up axis. Looking along -z with up at +x, there is no turn, the two products are 1
    // and 0, and the roll is 90 degrees.
    const Quaternion aim = RotationArc(-zaxis, forward);
    const Vector aimedUp = aim * yaxis;
    const float roll = std::atan2(dot(wantedUp, cross(forward, aimedUp)), dot(wantedUp, aimedUp));
    return Quaternion(direction, roll) * aim;
}

Vector Camera::GetLookDir() {
    return m_orientation * -zaxis;
}

Vector Camera::GetUpDir() {
    return m_orientation * yaxis;
}

Camera::Viewport Camera::ViewportInUse() const {
    return HasOwnViewport() ? m_viewport : Viewport::OfDevice();
}

Vector Camera::MouseDir(int x, int y) {
    const Viewport viewport = ViewportInUse();
    // At 90 degrees and 600 pixels of height this is 1 / 300, so a pixel 300 above the centre
    // gives y = 1, which is 45 degrees up.
    const float unitsPerPixel = HalfAngleTangent() / (viewport.height / 2.f);
    const Vector inEyeSpace{(x - viewport.x - viewport.width / 2.f) * unitsPerPixel,
                            (y - viewport.y - viewport.height / 2.f) * unitsPerPixel, -1};
    return normalize(m_orientation * inEyeSpace);
}

Vector Camera::MapToScreen(Vector point, bool normalized) {
    if (IsOrthographic())
        return {};
    const Viewport viewport = ViewportInUse();
    const Vector inEyeSpace = ToEyeSpace(point);
    // A depth of 0 can't be divided by, so such a point lands in the centre. One behind the camera
    // still gets a position, mirrored through the centre.
    const Vector projected = inEyeSpace.z == 0 ? Vector{} : inEyeSpace / -inEyeSpace.z;
    const float pixelsPerUnit = viewport.height / 2.f / HalfAngleTangent();
    const float x = viewport.x + viewport.width / 2.f + projected.x * pixelsPerUnit;
    const float y = viewport.y + viewport.height / 2.f + projected.y * pixelsPerUnit;
    return normalized ? Vector{x / viewport.width, 1 - y / viewport.height, 0} : Vector{x, y, 0};
}

int Camera::HitCheck(int x, int y, Vector* hitPoint, CHitInfo* info) {
    if (!m_scene)
        return SceneHit_Nothing;
    if (!IsOrthographic()) {
        const Vector direction = MouseDir(x, y);
        return m_scene->HitCheck(m_position + direction * m_fNearClip, m_position + direction * m_fFarClip,
                                 hitPoint, info);
    }

    // An orthographic camera picks straight down, however it is turned.
    const Viewport viewport = ViewportInUse();
    x -= viewport.x;
    y -= viewport.y;
    if (x < 0 || x >= viewport.width || y < 0 || y >= viewport.height)
        return SceneHit_Nothing;
    // Here m_position is the lower left corner of the picked area, and 0.5 aims at the middle of
    // the pixel: with a scale of 10 and 500 pixels, pixel 0 lies 0.01 from the corner.
    const float unitsPerPixel = m_fOrthographicScale / viewport.height;
    const Vector start =
        m_position + Vector{(x + 0.5f) * unitsPerPixel, (y + 0.5f) * unitsPerPixel, -m_fNearClip};
    return m_scene->HitCheck(start, start - zaxis * m_fFarClip, hitPoint, info);
}

float Camera::HitCheckViewVolumeNearest(Vector a, Vector b, Vector* offset, int* found) {
    // The far distance is both the limit and the answer without a hit, and `offset` is written
    // only for a hit.
    float nearest = m_fFarClip;
    for (int side = ViewPlane_Left; side < ViewPlaneCount; ++side) {
        const Vector crossing = Crossing(m_viewVolume[side], a, b);
        const float depth = dot(crossing - m_position, m_viewVolume[ViewPlane_Far].normal);
        if (depth > 0 && depth < nearest && IsInsideOtherPlanes(m_viewVolume, side, crossing)) {
            nearest = depth;
            *offset = crossing - m_position;
        }
    }
    if (found)
        *found = nearest < m_fFarClip;
    return nearest;
}

int Camera::SceneBoundaryCheck(Vector a, Vector b, Plane boundary, Vector* point) {
    constexpr Plane Ground{zaxis, 0};
    constexpr std::pair<ViewPlane, ViewPlane> Edges[] = {{ViewPlane_Left, ViewPlane_Top},
                                                         {ViewPlane_Right, ViewPlane_Bottom},
                                                         {ViewPlane_Top, ViewPlane_Right},
                                                         {ViewPlane_Bottom, ViewPlane_Left}};
    Vector worstCorner{};
    float worstOverlap = 0;
    for (const auto& [first, second] : Edges) {
        // Neighbouring side planes meet in an edge of the view, which is followed from the camera
        // to the ground at height 0. The corner farthest beyond the boundary is kept, and one
        // exactly on it doesn't count.
        const Vector edge = cross(m_viewVolume[first].normal, m_viewVolume[second].normal);
        const Vector corner = Crossing(Ground, m_position, m_position + edge);
        if (const float overlap = HeightAbove(boundary, corner); overlap > worstOverlap) {
            worstOverlap = overlap;
            worstCorner = corner;
        }
    }
    if (worstOverlap == 0)
        return 0;

    // This plane goes through a and runs along both b - a and the worst edge. The answer is where
    // the middle line of the view meets it.
    const Vector normal = normalize(cross(m_position - worstCorner, b - a));
    *point = Crossing({normal, -dot(normal, a)}, m_position, m_position + m_viewVolume[ViewPlane_Far].normal);
    return 1;
}
