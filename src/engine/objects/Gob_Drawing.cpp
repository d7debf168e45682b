/*
 * Prepares an object for the scene, answers how it should be sorted, and draws it.
 * ISRDoPreRendering refreshes its flags and lights; ISRRender then sets the device state around
 * Render, which draws any ghosts first and the object last, each through DrawAt and the recursive
 * PartDraw. The pose is remembered after drawing, because the next trail is measured from it.
 * Alpha events fired on the way may delete the object, so the code after them checks before it
 * touches a member.
 */
#include "engine/objects/Gob.h"

#include "engine/backend/D3DRender.h"
#include "engine/backend/RenderSystem.h"
#include "engine/models/MdlNodeKinds.h"
#include "engine/models/Model.h"
#include "engine/objects/PartDrawing.h"
#include "engine/objects/PartKinds.h"
#include "engine/scene/Camera.h"
#include "engine/scene/LightManager.h"
#include "engine/scene/Scene.h"
#include "engine/shading/VertexPrograms.h"
#include "engine/textures/controllers/TextureController.h"

// An object in the scene's render buckets, and the walk that draws its parts.

namespace {

// The ghosts of the focus trail stand this far apart, and appear once the object moves farther in a frame.
constexpr float GhostSpacing = 0.25f;

// The share of the object's alpha that each ghost gets, nearest first.
constexpr std::array GhostAlphas = {0.53f, 0.40f, 0.27f, 0.14f};

} // namespace

void Gob::ISRDoPreRendering(Scene* scene, float dt) {
    // Transparency is worked out only after a change of the tree, and before the object is drawn.
    if (GetObjectFlags(ObjectFlag::TreeChanged))
        ProcessGob();
    if (m_partGob && m_partGob->m_node->AsMdlNodeGob()->m_bBillBoardGob)
        BillBoard(CurrentCamera);

    const bool litAsRoom = HasModelFlag(ModelFlag::LitAsShadowedRoomObject) || IsShadowedRoomGob();
    LightManager& lights = *scene->m_pLightManager;
    lights.SetupVolumeAffectingLights(m_position, m_boundingRadius);
    lights.SortAndPrioritizeLights(m_position);
    lights.FadeIlluminationLightsInOut(dt, MaxLightsPerObject,
                                       litAsRoom ? LightAffects_Static : LightAffects_Dynamic,
                                       m_lightContainer.get());
    SetupRimLighting(&lights);
}

bool Gob::ShouldWeCheckVisibilityHACK() const {
    return !IsInCutscene() && !HasModelFlag(ModelFlag::AlwaysVisible) && !HasModelFlag(ModelFlag::Room);
}

// Objects without geometry, selectors, rooms, always-visible models and objects in a cutscene are
// exempt from the test.
bool Gob::ISRShouldTestVisibility() {
    return GetObjectFlags(ObjectFlag::HasGeometry) && ShouldWeCheckVisibilityHACK() && !IsSelector();
}

bool Gob::ISRIsEffect() {
    return HasModelFlag(ModelFlag::Effect);
}

bool Gob::ISRIsTransparent() {
    // The small margin lets an alpha such as 0.9995 still count as opaque.
    constexpr float LeastOpaqueAlpha = 0.999f;
    return GetTotalAlpha() < LeastOpaqueAlpha || GetObjectFlags(ObjectFlag::Transparent);
}

// Transparent elements are drawn from far to near. A veil counts as nearer than all others, or its depth would cut
// out what it covers.
float Gob::ISRGetDistance() {
    // A veil at distance 50 gets -9950, below every ordinary distance, as long as its own is under
    // 10000.
    constexpr float FarthestView = 10000;
    return m_isVeil ? m_cameraDistance - FarthestView : m_cameraDistance;
}

void Gob::ISRRender(Scene* scene) {
    scene->m_pLightManager->SetupRenderLights(m_lightContainer.get());

    const SafePointer<Gob> self = this;
    // Kept in a local, because the depth test must be switched on again even if the object is
    // deleted while rendering.
    const bool seenThroughWalls = IsSelector();
    if (seenThroughWalls)
        Dx9State::SetRenderState(D3DRS_ZENABLE, FALSE);
    Render();
    if (seenThroughWalls)
        Dx9State::SetRenderState(D3DRS_ZENABLE, TRUE);
    if (self)
        m_previousPosition = m_position;
}

void Gob::Render() {
    // Must come before RememberPose, or the previous position would equal the present one and no
    // ghost would appear.
    if (m_trailCount != TrailOff && RenderSystem::r_settings.m_bFocusTrails)
        UpdateTrailPoses();
    // An object that isn't drawn still remembers its pose, so that it doesn't trail from an old
    // place when it shows again.
    if (!m_root || !GetObjectFlags(ObjectFlag::HasGeometry) || GetTotalAlpha() == 0) {
        RememberPose();
        return;
    }

    countgobs++;
    SetObjectFlags(ObjectFlag::BonesStale);
    SetVertexConstant(VertexRegister::RimColor, m_rimColor, 1);
    SetVertexConstant(VertexRegister::RimPosition, m_rimLightPosition, 1);

    // The speed is static and shared by the texture controllers, so the outer value is put back at
    // the end. That step uses no member and is valid even after the object has gone.
    const float outerSpeed = std::exchange(TextureController::externalspeed, GetAnimationSpeed());
    if (m_trailCount <= 0 || DrawGhosts()) {
        DrawAt(WorldPose(), false);
        RememberPose();
    }
    TextureController::externalspeed = outerSpeed;
}

void Gob::RenderBlur() {
    if (m_root)
        DrawAt(WorldPose(), true);
    RememberPose();
}

void Gob::RememberPose() {
    m_previousPosition = m_position;
    m_previousOrientation = m_orientation;
}

void Gob::DrawAt(const Pose& pose, bool blurPass) {
    D3DRender::PushCurrentMatrix();
    D3DRender::Transform(pose.position, pose.orientation);
    ScaleCurrentMatrix(m_scale);
    PartDraw(m_root, blurPass);
    D3DRender::PopCurrentMatrix();
}

void Gob::PartDraw(Part* part, bool blurPass, bool /*unused*/) {
    // Returning here skips the whole branch below the part, not just the part itself.
    if (!part->m_hasGeometry || (!rendercollisionvolumes && part->m_node->IsMdlNodeCollision()))
        return;

    D3DRender::PushCurrentMatrix();
    part->TransformModelviewMatrix();
    if (part->IsRenderable()) {
        part->Mat();
        part->Draw(blurPass);
        part->UnMat();
    }
    // A depth of 1 draws the root and its children, but no grandchildren. A negative depth never
    // reaches 0 on the way down, so it sets no limit. Each level restores the count for its
    // siblings.
    if (rendermaxdepth != 0) {
        rendermaxdepth--;
        for (Part* child : part->m_children)
            PartDraw(child, blurPass);
        rendermaxdepth++;
    }
    D3DRender::PopCurrentMatrix();
}

// Switching on a trail that is already on changes nothing. A count of 0 means that the trail is on
// but has no ghosts yet.
void Gob::SetMotionTrail(int on) {
    if (!on) {
        m_trailCount = TrailOff;
    } else if (m_trailCount == TrailOff) {
        m_trailCount = 0;
        m_trailPoses[0] = WorldPose();
    }
}

void Gob::UpdateTrailPoses() {
    const Vector back = m_previousPosition - m_position;
    m_trailCount = 0;
    if (magnitudesqr(back) <= GhostSpacing * GhostSpacing)
        return;

    const Vector step = fastnormalize(back) * GhostSpacing;
    // Pose 0 is the object's own place, and pose 3 lies 0.75 behind it, however far the object
    // moved.
    for (size_t i = 0; i < m_trailPoses.size(); i++)
        m_trailPoses[i] = {m_position + step * static_cast<float>(i), m_orientation};
    // This is the highest index, not the number of ghosts. DrawGhosts uses it for GhostAlphas too,
    // so there must not be more poses than alphas.
    m_trailCount = static_cast<int32_t>(m_trailPoses.size()) - 1;
}

// Each change of the alpha fires an event. The result is false when a callback has deleted the object.
bool Gob::DrawGhosts() {
    const SafePointer<Gob> self = this;
    const float alpha = m_modAlpha;
    // Without depth writes, the ghosts can't hide one another or the object drawn after them.
    Dx9State::SetRenderState(D3DRS_ZWRITEENABLE, FALSE);
    for (int ghost = m_trailCount; ghost >= 0 && self; ghost--) {
        // At an object alpha of 0.5, the nearest ghost is drawn at 0.265. The original alpha is
        // put back after the loop.
        SetModAlpha(alpha * GhostAlphas[ghost]);
        if (self)
            DrawAt(m_trailPoses[ghost], false);
    }
    if (self)
        SetModAlpha(alpha);
    Dx9State::SetRenderState(D3DRS_ZWRITEENABLE, TRUE);
    return self != nullptr;
}
