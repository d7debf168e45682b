/*
 * Puts a room's stored settings into effect on a scene and a camera, and answers questions about
 * its ground from its walk mesh. SetRoomSettings is the centre: it decides whether to fade, then
 * hands fog, bloom and view angle to a Fader, while sea and wind change at once. The colour curves
 * are shared between rooms through a flag, which tells which room has to take them off the stack
 * again. The ground queries turn their arguments into surface flags and leave the geometry to the
 * mesh.
 */
#include "game/world/rooms/CRoom.h"

#include "engine/objects/CZypObject.h"
#include "engine/scene/CZypCamera.h"
#include "engine/scene/CZypRoom.h"
#include "engine/scene/CZypScene.h"
#include "game/Game.h"
#include "game/effects/CAmpEffect.h"
#include "game/effects/CInterpManager.h"
#include "game/world/ground/CWalkHitInfo.h"
#include "game/world/ground/SurfaceMaterials.h"
#include "game/world/rooms/IRoomSettingsReader.h"

namespace {

// Fog, bloom and colour curves take this many seconds to change from one room to the next.
constexpr float FadeTime = 1.5f;

// Changes settings over a time, or at once for a time of 0.
struct Fader {
    template <class T, class Target>
    void Change(void (*setter)(T, Target*), Target* target, T from, T to) const {
        // The setter and the target together identify a fade, so a new one takes the place of one
        // that still runs for the same value.
        if (seconds > 0)
            return manager.AddOrReplace(
                std::make_unique<CSafeInterpNode<T, Target>>(from, to, seconds, setter, target));
        // A fade that still runs from an earlier change would go on overwriting the value that is
        // set below.
        manager.Cancel(reinterpret_cast<CInterpNodeBase::AnySetter>(setter), target);
        setter(to, target);
    }

    CInterpManager& manager;
    float seconds;
};

// The fades start from what the scene shows now, not from the previous room's settings. A change
// of rooms in the middle of a fade therefore goes on without a jump.
void ChangeFog(const Fader& fader, CZypScene& scene, const RoomSettings& settings) {
    float fogNear = 0, fogFar = 0;
    scene.GetFogRange(fogNear, fogFar);
    scene.SetFog(settings.fogOn);
    fader.Change(FadeFogNear, &scene, fogNear, settings.fogNear);
    fader.Change(FadeFogFar, &scene, fogFar, settings.fogFar);
    fader.Change(FadeFogColor, &scene, scene.GetFogColor(), settings.fogColor);
}

void ChangePixelFlare(const Fader& fader, CZypScene& scene, const PixelFlare& flare) {
    const PixelFlare current = PixelFlare::Current();
    fader.Change(FadePixelFlareColor, &scene, current.color, flare.color);
    fader.Change(FadePixelFlareCutoff, &scene, current.cutoff, flare.cutoff);
}

} // namespace

int CRoom::LoadWalkMesh() {
    return m_surfaceMesh.Load(m_name, WalkMeshKind::Room);
}

void CRoom::SpawnRoom(const CResRef& model, const Vector& position, CZypScene* scene) {
    m_pZypRoom = scene->SpawnRoom(model.GetResRefStr(), position, {});
    m_pZypRoom->m_bAlwaysLoaded = IsResident();
}

bool CRoom::IsResident() const {
    return std::string_view(m_name.GetResRefStr()).ends_with('_');
}

void CRoom::SetRoomSettings(IRoomSettingsReader* reader, CRoom* previous, int blend, int keepOcean) {
    CZypScene* scene = reader->RSRGetScene();
    if (!scene)
        return;
    CInterpManager& fades = reader->RSRGetInterpManager();
    // The first room has no previous one, so its settings apply at once even with `blend`.
    const bool fade = blend && previous && reader->RSRAllowFadingSettings();
    const float seconds = fade ? FadeTime : 0;

    // Fog that was off has no values worth fading from.
    ChangeFog({fades, fade && previous->m_settings.fogOn ? seconds : 0}, *scene, m_settings);
    ChangePixelFlare({fades, seconds}, *scene, m_settings.pixelFlare);
    if (!keepOcean)
        m_settings.ApplyOcean(*scene, m_settings.ocean.enabled);
    m_settings.ApplyWind(*scene);
    TakeOverAmp(*scene, previous, seconds);
    if (CZypCamera* camera = reader->RSRGetCamera())
        SetCamera(*camera, fades, fade);
}

void CRoom::SetCamera(CZypCamera& camera, CInterpManager& fades, bool fade) const {
    // Only the far distance belongs to the room. The near one is read from the camera and given
    // back unchanged.
    if (m_settings.farClip) {
        float nearClip = 0, farClip = 0;
        camera.GetClipDist(&nearClip, &farClip);
        camera.SetClipDist(nearClip, *m_settings.farClip);
    }
    // A scene has a zoom of its own. As it ends, the camera takes that of the hero's room.
    if (m_pCameraParameters && !IsCutsceneRunning()) {
        // The view angle has a fade time of its own in the room's parameters, rather than
        // FadeTime.
        const Fader fader{fades, fade ? m_pCameraParameters->m_fCamTransTime : 0};
        fader.Change(SetCZypCameraViewAngle, &camera, camera.GetViewAngle(), m_pCameraParameters->m_fCamFOV);
    }
}

void CRoom::TakeOverAmp(CZypScene& scene, CRoom* previous, float seconds) {
    if (previous && previous != this) {
        // When both rooms have the same curves, only the flag changes hands. The previous room's
        // RemoveAmp then finds its flag false and does nothing, so the effect stays on the stack
        // without a break. With different curves, the old ones go before the new ones are created.
        if (!m_bShowsAmp && previous->m_settings.amp == m_settings.amp)
            std::swap(m_bShowsAmp, previous->m_bShowsAmp);
        previous->RemoveAmp();
    }
    // Entering the same room again finds the flag set and doesn't stack the curves twice.
    if (!m_bShowsAmp)
        m_bShowsAmp = CAmpEffect::Create(&scene, m_settings.amp, seconds);
}

void CRoom::RemoveAmp() {
    // Clearing the flag first makes a second call do nothing, such as the one from the destructor.
    // The effect is looked up by the present `amp`, so that setting mustn't change while the flag
    // is set.
    if (std::exchange(m_bShowsAmp, false))
        CAmpEffect::Remove(m_settings.amp);
}

float CRoom::ComputeHeight(const Vector& point, int walkable, int drivable) const {
    CRoomSurfaceMeshHitInfo hit;
    return m_surfaceMesh.FindGround(point, GroundFlags(walkable, drivable), hit) ? hit.m_vPoint.z : NoHeight;
}

int CRoom::CheckAABBWalkable(const Vector& from, const Vector& to, CRoomSurfaceMeshHitInfo& hit, int walkable,
                             int drivable) const {
    return m_surfaceMesh.CrossSegment(from, to, GroundFlags(walkable, drivable), hit);
}

int CRoom::CheckAABBAll(const Vector& from, const Vector& to, CRoomSurfaceMeshHitInfo& hit) const {
    return m_surfaceMesh.CrossSegment(from, to, AnySurface, hit);
}

int CRoom::NoNonWalkPolysOnRoom(const Vector& from, const Vector& to, float zLow, float zHigh, float radius,
                                CWalkHitInfo* hit) const {
    CWalkHitInfo unwanted;
    // The sweep reports whether it met a wall, and this method the opposite. The local hit takes
    // the result when the caller wants none.
    return !m_surfaceMesh.SweepCircle(from, to, radius, {zLow, zHigh}, hit ? *hit : unwanted);
}
