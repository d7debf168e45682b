/*
 * Makes trigger polygons, tests segments against them and draws them. Creation turns the points
 * into an outline, a box and a set of triangles before the scene receives the part. Hit checks
 * reject by the box first and then try the triangles, which Draw also uses for the fill. Switching
 * a highlight on builds a closed volume from the outline for DrawVolume and refits the box around
 * it.
 */
#include "engine/objects/PartTrigger.h"

#include "core/math/Geometry.h"
#include "engine/backend/D3DRender.h"
#include "engine/backend/Zyphra.h"
#include "engine/models/MdlNodeKinds.h"
#include "engine/objects/CHitInfo.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneManager.h"

#include <ranges>

namespace {

constexpr float Sky = 1000;

constexpr Vector AtHeight(const Vector& point, float z) {
    return {point.x, point.y, z};
}

// A point over a hole keeps its place.
void DropOntoGround(CZypScene& scene, Vector& point) {
    // Ground below Bottom counts as a hole. The lift keeps the polygon out of the plane of the
    // ground, where the two would flicker in the depth buffer.
    constexpr float Bottom = -11, Lift = 0.01f;

    // The second try finds the ground where the first slipped through a seam between two faces.
    for (const float aside : {0.0f, 0.01f}) {
        CHitInfo query(/*staticOnly*/ true);
        // Triggers are static parts too, so without this a new outline could come to rest on an
        // older trigger.
        query.SetMaterialRequirement(FaceTrigger, false);
        const Vector place = point + Vector{aside, aside, 0};
        if (Vector ground; scene.HitCheck(AtHeight(place, Sky), AtHeight(place, Bottom), &ground, &query)) {
            point = ground + zaxis * Lift;
            return;
        }
    }
}

// The box starts inside out, so the first point sets both corners: x values of 3 and 7 give 3 to
// 7. Without points it stays inside out.
void FitBox(PartTrigger& trigger, const List<Vector>& points) {
    constexpr float Far = 100000;
    trigger.m_boxMin = {Far, Far, Far};
    trigger.m_boxMax = -trigger.m_boxMin;
    for (const Vector& point : points) {
        trigger.m_boxMin = VectorMin(trigger.m_boxMin, point);
        trigger.m_boxMax = VectorMax(trigger.m_boxMax, point);
    }
}

// Seen from above. The edges count, and a clockwise triangle holds nothing.
bool IsInTriangle(const Vector& point, const Vector& a, const Vector& b, const Vector& c) {
    const Vector flat[] = {AtHeight(a, 0), AtHeight(b, 0), AtHeight(c, 0)};
    return polyhit(flat, 3, AtHeight(point, Sky), AtHeight(point, -Sky), nullptr, nullptr);
}

SceneManager& ManagerOf(CZypScene* scene) {
    return *static_cast<Scene*>(scene)->m_pSceneManager;
}

} // namespace

// The leftmost corner is an ear unless other points lie in its triangle. The leftmost of those is then in
// plain sight of the corner, and the polygon is cut in two between them.
void PartTrigger::Decompose(List<int> indices) {
    while (indices.count > 2) {
        const int count = indices.count;
        const auto point = [&](int entry) -> const Vector& { return m_outline[indices[entry % count]]; };
        const int tip =
            std::ranges::min(std::views::iota(0, count), {}, [&](int entry) { return point(entry).x; });
        // Adding count keeps the entry from going negative and lets the range from next + 1 to
        // previous - 1 run over the other corners in outline order. With three corners left that
        // range is empty, so the last triangle is an ear.
        const int next = tip + 1, previous = tip + count - 1;

        std::optional<int> intruder;
        for (int entry = next + 1; entry < previous; entry++)
            if ((!intruder || point(entry).x < point(*intruder).x) &&
                IsInTriangle(point(entry), point(previous), point(tip), point(next)))
                intruder = entry;

        if (!intruder) {
            for (const int corner : {previous, tip, next})
                m_triangles.Add(point(corner));
            indices.DelIndex(tip);
            continue;
        }

        // Both halves keep the two ends of the cut. With five corners, the tip at 0 and the
        // intruder at 3, cutOff gets 0, 1, 2, 3 and rest gets 0, 3, 4. Each half has at least
        // three corners and fewer than before, so the work comes to an end.
        List<int> cutOff, rest;
        for (int entry = tip; entry <= *intruder; entry++)
            cutOff.Add(indices[entry % count]);
        rest.Add(indices[tip]);
        for (int entry = *intruder; entry <= previous; entry++)
            rest.Add(indices[entry % count]);
        Decompose(std::move(cutOff));
        indices = std::move(rest);
    }
}

void PartTrigger::SetHighlighted(bool on, float height, bool late) {
    m_highlighted = on;
    m_lateHighlight = late;
    m_highlightHeight = std::abs(height);
    if (!on || m_outline.count < 2)
        return;

    const Vector reach = zaxis * m_highlightHeight;
    m_highlightWalls.count = m_highlightTop.count = m_highlightBottom.count = 0;
    // The first corner comes again at the end to close the strip: four corners give ten points.
    for (int i = 0; i <= m_outline.count; i++) {
        m_highlightWalls.Add(m_outline[i % m_outline.count] + reach);
        m_highlightWalls.Add(m_outline[i % m_outline.count] - reach);
    }
    // The bottom runs backwards so that it faces down, as the top faces up.
    for (int i = 0; i < m_outline.count; i++) {
        m_highlightTop.Add(m_outline[i] + reach);
        m_highlightBottom.Add(m_outline[m_outline.count - 1 - i] - reach);
    }
    FitBox(*this, m_highlightWalls);
}

// A hit pulls `end` in to the point of impact. The user data and the material go into the query
// only when the caller asks for the point through `hit`.
int PartTrigger::HitCheckGeom(const Vector& start, Vector& end, Vector* hit, CHitInfo* given,
                              float /*scale*/) {
    CHitInfo& query = QueryOrDefault(given);
    if (!query.MatchesMaterialRequirements(ZYP_FACEMATERIAL_TRIGGER) ||
        !BoxIntersect(start, end, m_boxMin, m_boxMax))
        return 0;

    for (int first = 0; first < m_triangles.count; first += 3) {
        if (!polyhit(&m_triangles[first], 3, start, end, &end, &query.m_normal))
            continue;
        if (hit) {
            *hit = end;
            query.m_triggerData = m_userData;
            query.m_material = ZYP_FACEMATERIAL_TRIGGER;
        }
        return 1;
    }
    return 0;
}

void PartTrigger::Draw(bool /*blurPass*/) {
    if (m_color[3] == 0)
        return;

    D3DRender::Disable(Zyphra::EnableBlend);
    D3DRender::Disable(Zyphra::EnableTexture2D);
    D3DRender::Disable(Zyphra::EnableLighting);
    D3DRender::SetColorv(m_color);
    D3DRender::DrawFromVerts(Zyphra::PrimitiveLineLoop, m_outline);

    D3DRender::Enable(Zyphra::EnableBlend);
    if (m_additive)
        D3DRender::SetBlendMode(Zyphra::BlendOne, Zyphra::BlendOne);
    else
        D3DRender::SetBlendMode(Zyphra::BlendSrcAlpha, Zyphra::BlendInvSrcAlpha);
    D3DRender::DrawFromVerts(Zyphra::PrimitiveTriangles, m_triangles);
    D3DRender::Enable(Zyphra::EnableLighting);
}

// Sets no render state, so the caller's settings apply. The lists are empty until a highlight is
// first switched on.
void PartTrigger::DrawVolume() {
    D3DRender::DrawFromVerts(Zyphra::PrimitiveTriangleStrip, m_highlightWalls);
    D3DRender::DrawFromVerts(Zyphra::PrimitivePolygon, m_highlightTop);
    D3DRender::DrawFromVerts(Zyphra::PrimitivePolygon, m_highlightBottom);
}

PartTrigger* ZypPartTriggerCreate(CZypScene* scene, Vector* points, int count, int keepHeights,
                                  const float* color, void* userData) {
    // Every trigger gets this same node, so nothing about a single trigger may be stored in it.
    static MdlNodeTrigger sharedNode;
    auto* trigger = new PartTrigger(&sharedNode);

    List<int> indices;
    for (int i = 0; i < count; i++) {
        if (!keepHeights)
            DropOntoGround(*scene, points[i]);
        trigger->m_outline.Add(points[i]);
        indices.Add(i);
    }
    FitBox(*trigger, trigger->m_outline);
    std::copy_n(color, std::size(trigger->m_color), trigger->m_color);
    trigger->m_userData = userData;
    trigger->Decompose(std::move(indices));
    // Comes last so that the scene receives the trigger with its box and triangles complete.
    ManagerOf(scene).AddStaticPart(trigger);
    return trigger;
}

void ZypPartTriggerDelete(CZypScene* scene, PartTrigger* trigger) {
    ManagerOf(scene).RemoveStaticPart(trigger);
}

void ZypPartTriggerSetHighlight(PartTrigger* trigger, bool on, float height, bool late) {
    trigger->SetHighlighted(on, height, late);
}

void ZypPartTriggerSetHighlightParams(PartTrigger* trigger, const Vector& color, float alpha, bool pulse,
                                      float pulseRate, bool additive) {
    trigger->m_highlightColor = color;
    trigger->m_highlightAlpha = alpha;
    trigger->m_pulse = pulse;
    trigger->m_pulseRate = pulseRate;
    trigger->m_additive = additive;
}
