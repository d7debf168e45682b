/*
 * Remembers where a blade has been and draws the blade with a ribbon through those places. Each
 * frame the poses in a ring grow older and expire before the current one may join them. Drawing
 * builds a temporary Ribbon that only reads the ring. Poses are kept in world space and brought
 * into the part's space while drawing, so the ribbon stays where the blade passed although the
 * part moves on.
 */
#include "engine/animation/PartWeaponTrail.h"

#include "core/math/Splines.h"
#include "engine/backend/D3DRender.h"
#include "engine/materials/Material.h"
#include "engine/models/MdlNodeMeshKinds.h"
#include "engine/scene/Scene.h"
#include "engine/shading/PixelEffects.h"

namespace {

constexpr float LeastRecordingScale = 0.5f;
constexpr float ShortestInterval = 0.0001f;
constexpr DWORD AllStencilBits = 255;

// Each edge of the blade has a point at its hilt end and one at its tip.
constexpr int EdgePoints = 2;
// Added to the index of a point on the inner edge, it gives the partner on the outer one: 0 and 2
// at the hilt, 1 and 3 at the tip.
constexpr int Outer = 2;

struct Corner {
    Vector position;
    TexCoord texCoord;
};
using Edge = std::array<Corner, EdgePoints>;

void DrawQuad(std::initializer_list<Corner> strip, std::initializer_list<Vector> normals = {}) {
    D3DRender::BeginImmediatePrimitive(Zyphra::PrimitiveQuadStrip);
    const Vector* normal = normals.begin();
    for (const auto& [position, texCoord] : strip) {
        D3DRender::SetVertexData2f(Zyphra::StreamTexCoord0, texCoord.u, texCoord.v);
        if (normal != normals.end()) {
            D3DRender::SetVertexData4f(Zyphra::StreamNormal, normal->x, normal->y, normal->z, 1);
            normal++;
        }
        D3DRender::SetVertexData4f(Zyphra::StreamPosition, position.x, position.y, position.z, 1);
    }
    D3DRender::EndImmediatePrimitive();
}

// Mirroring reflects the outer point through the inner one: an inner x of 0.1 and an outer x of
// 0.3 give -0.1.
Vector OuterPoint(const MdlNodeWeaponTrail& node, int end, bool mirrored) {
    return mirrored ? 2 * node.m_points[end] - node.m_points[Outer + end] : node.m_points[Outer + end];
}

void DrawBlade(const MdlNodeWeaponTrail& node) {
    const auto corner = [&](int point) { return Corner{node.m_points[point], node.m_texCoords[point]}; };
    const auto mirrored = [&](int end) {
        return Corner{OuterPoint(node, end, true), node.m_texCoords[Outer + end]};
    };
    const auto& normals = node.m_normals;
    DrawQuad({corner(0), corner(2), corner(1), corner(3)}, {normals[0], normals[2], normals[1], normals[3]});
    DrawQuad({mirrored(0), corner(0), mirrored(1), corner(1)},
             {normals[2], normals[0], normals[3], normals[1]});
}

// The band through the recorded poses, in the space of the part.
class Ribbon {
public:
    explicit Ribbon(const PartWeaponTrail& trail);
    void Draw() const;

private:
    Edge CrossSection(const PartWeaponTrail::Pose& pose, const std::array<Vector, EdgePoints>& points) const;
    PartWeaponTrail::Pose PoseAt(int segment, float age) const;

    const PartWeaponTrail& m_trail;
    const MdlNodeWeaponTrail& m_node;
    Pose m_world;
    float m_oldestAge;
    List<Vector> m_a, m_b, m_c, m_d; // the spline, if there is one
};

Ribbon::Ribbon(const PartWeaponTrail& trail)
    : m_trail(trail)
    , m_node(trail.TrailNode())
    , m_world(trail.WorldPose())
    , m_oldestAge(trail.GetPose(trail.GetPoseCount() - 1).age) {
    std::array<Vector, PartWeaponTrail::MostPoses> positions;
    std::array<float, PartWeaponTrail::MostPoses> ages;
    // The knots of a spline have to be distinct, but poses can share an age when a frame adds no
    // time. Straight lines are used then.
    bool rising = true;
    for (int i = 0; i < trail.GetPoseCount(); i++) {
        positions[i] = trail.GetPose(i).position;
        ages[i] = trail.GetPose(i).age;
        rising = rising && (i == 0 || ages[i] > ages[i - 1]);
    }
    // The spline through two poses is the straight line.
    if (m_node.IsSplines() && trail.GetPoseCount() > 2 && rising)
        BuildCubicSpline(trail.GetPoseCount(), positions.data(), ages.data(), true, {}, true, {}, m_a, m_b,
                         m_c, m_d);
}

PartWeaponTrail::Pose Ribbon::PoseAt(int segment, float age) const {
    const PartWeaponTrail::Pose& newer = m_trail.GetPose(segment);
    const PartWeaponTrail::Pose& older = m_trail.GetPose(segment + 1);
    // Draw asks only for ages from the newer pose up to, but not including, the older one, so the
    // divisor is positive and the share stays below 1.
    const float share = (age - newer.age) / (older.age - newer.age);
    // The coefficients apply to the age itself, not to the time since the newer pose. Only the
    // position follows the spline; the orientation is interpolated between the two poses either
    // way.
    const Vector position =
        m_a.count > 0 ? m_a[segment] + (m_b[segment] + (m_c[segment] + m_d[segment] * age) * age) * age
                      : newer.position * (1 - share) + older.position * share;
    return {position, slerp(newer.orientation, older.orientation, share), age};
}

// With age the edge shrinks along the blade, and its texture moves from the inner edge to the outer one.
Edge Ribbon::CrossSection(const PartWeaponTrail::Pose& pose,
                          const std::array<Vector, EdgePoints>& points) const {
    const float share = m_oldestAge > 0 ? pose.age / m_oldestAge : 0;
    const Vector axis = normalize(m_node.m_points[1] - m_node.m_points[0]);
    Edge edge;
    for (int end = 0; end < EdgePoints; end++) {
        // Scales only the part of the point that lies along the blade. With a taper of 0.5 and
        // half the oldest age, a point 1 along the axis ends at 1 - 0.5 * 0.5 = 0.75.
        const Vector tapered = points[end] + axis * ((m_node.m_fTaper - 1) * share * dot(points[end], axis));
        const TexCoord& inner = m_node.m_texCoords[end];
        const TexCoord& outer = m_node.m_texCoords[Outer + end];
        edge[end] = {m_world.ApplyInverse(pose.position + pose.orientation * tapered),
                     {std::lerp(inner.u, outer.u, share), std::lerp(inner.v, outer.v, share)}};
    }
    return edge;
}

void Ribbon::Draw() const {
    // The ribbon leaves from the side of the blade that trails.
    const PartWeaponTrail::Pose& newest = m_trail.GetPose(0);
    const Vector outward = newest.orientation * (m_node.m_points[Outer] - m_node.m_points[0]);
    // When the older pose lies away from the outer edge, the mirrored edge is the one that trails.
    const bool mirrored = dot(outward, m_trail.GetPose(1).position - newest.position) < 0;
    const std::array trailing{OuterPoint(m_node, 0, mirrored), OuterPoint(m_node, 1, mirrored)};

    Edge previous = CrossSection(newest, {m_node.m_points[0], m_node.m_points[1]});
    float age = newest.age;
    // The age runs on across segments, so the slices are evenly spaced in time and a short segment
    // may get none.
    for (int segment = 0; segment + 1 < m_trail.GetPoseCount(); segment++) {
        // A pose that was alone in the ring can be older than the segment life when a new one
        // joins it, so the ribbon is cut by age as well.
        while (age < m_trail.GetPose(segment + 1).age && age <= m_node.m_fSegmentLife) {
            const Edge edge = CrossSection(PoseAt(segment, age), trailing);
            if (mirrored)
                DrawQuad({edge[0], previous[0], edge[1], previous[1]});
            else
                DrawQuad({previous[0], edge[0], previous[1], edge[1]});
            previous = edge;
            // The age has to grow or the loop wouldn't end. The least interval covers an interval
            // of 0, and nextafter covers great ages: at 4096 neighbouring floats are about 0.0005
            // apart, so adding 0.0001 would round back.
            age = std::max(age + std::max(m_node.m_fSegmentInterval, ShortestInterval),
                           std::nextafter(age, INFINITY));
        }
    }
}

} // namespace

PartWeaponTrail::PartWeaponTrail(MdlNode* node)
    : PartTriMesh(node) {}

const MdlNodeWeaponTrail& PartWeaponTrail::TrailNode() const {
    return *static_cast<const MdlNodeWeaponTrail*>(m_node);
}

void PartWeaponTrail::ClearPoses() {
    m_nHead = m_nCount = 0;
}

void PartWeaponTrail::AgePoses(float dt) {
    const float step = std::max(dt, TrailNode().m_fMinDeltaT);
    for (int i = 0; i < m_nCount; i++)
        m_aPoses[Slot(i)].age += step;
    // The newest pose stays however old it is, since movement is measured from it.
    while (m_nCount > 1 && GetPose(m_nCount - 1).age > TrailNode().m_fSegmentLife)
        m_nCount--;
}

bool PartWeaponTrail::HasMovedFarEnough(const Pose& pose) const {
    const auto& points = TrailNode().m_points;
    // Measuring from the last recorded pose lets slow movement add up over several frames.
    const Pose& before = m_nCount > 0 ? GetPose(0) : m_LastPose;
    // This is a squared distance. Edges 0.2 apart give 0.04 / 2 = 0.02, so one of the two points
    // has to move more than about 0.14.
    const float threshold = magnitudesqr(points[Outer] - points[0]) / 2;
    return std::any_of(points.begin(), points.begin() + EdgePoints, [&](const Vector& point) {
        return magnitudesqr(pose.position + pose.orientation * point - before.position -
                            before.orientation * point) > threshold;
    });
}

void PartWeaponTrail::Animate(float dt) {
    // A trail doesn't bridge frames in which its object wasn't animated.
    if (m_object && m_object->m_scene &&
        m_object->m_lastAnimatedFrame < m_object->m_scene->m_nFrameCounter - 1)
        ClearPoses();
    // Comes before recording, so that a new pose keeps the age 0 in its own frame.
    AgePoses(dt);
    if (m_scale < LeastRecordingScale)
        return;

    Pose pose;
    GetWorld(pose.position, pose.orientation);
    // A blade that turns without changing its position isn't recorded.
    if (pose.position != m_LastPose.position && HasMovedFarEnough(pose)) {
        m_aPoses[m_nHead] = pose;
        m_nHead = (m_nHead + 1) % MostPoses;
        m_nCount = std::min(m_nCount + 1, MostPoses);
    }
    m_LastPose = pose;
}

void PartWeaponTrail::Draw(bool) {
    const CBaseMaterial* material = Material();
    if (!material)
        return;

    Dx9State::SetRenderState(D3DRS_CULLMODE, D3DCULL_NONE);
    if (TrailNode().IsAdditiveBlend()) {
        D3DRender::SetBlendMode(Zyphra::BlendOne, Zyphra::BlendOne);
        Dx9State::SetRenderState(D3DRS_STENCILWRITEMASK, 0);
    }
    Dx9State::SetRenderState(D3DRS_ZWRITEENABLE, FALSE);
    Dx9State::SetRenderState(D3DRS_LIGHTING, FALSE);
    D3DRender::SetColor4f(1, 1, 1, 1);
    D3DRender::EnableStandardVertexShader(Zyphra::VertexFormatVT);
    D3DRender::EnablePixelShaders(PixelEffect::Decal, true, material->m_textures[0]);

    DrawBlade(TrailNode());
    // The ribbon takes its direction from the pose before the newest, so it needs two.
    if (m_nCount >= 2)
        Ribbon(*this).Draw();

    // Fixed values are set here, not those found on entry, so later drawing doesn't inherit the
    // trail's state.
    D3DRender::EnablePixelShaders(PixelEffect::Decal, false);
    D3DRender::SetBlendMode(Zyphra::BlendSrcAlpha, Zyphra::BlendInvSrcAlpha);
    Dx9State::SetRenderState(D3DRS_FILLMODE, D3DFILL_SOLID);
    Dx9State::SetRenderState(D3DRS_LIGHTING, TRUE);
    Dx9State::SetRenderState(D3DRS_CULLMODE, D3DCULL_CW);
    Dx9State::SetRenderState(D3DRS_ZWRITEENABLE, TRUE);
    Dx9State::SetRenderState(D3DRS_STENCILWRITEMASK, AllStencilBits);
}
