// The ocean, and the small pass that draws the blur bucket.

#include "engine/FrameGlobals.h"
#include "engine/backend/D3DRender.h"
#include "engine/materials/Material.h"
#include "engine/scene/Camera.h"
#include "engine/scene/Ocean.h"
#include "engine/scene/Scene.h"
#include "engine/shading/PixelEffects.h"
#include "engine/shading/VertexPrograms.h"
#include "engine/textures/CZypTexture.h"

#include <algorithm>
#include <cstring>

namespace {

// The registers that sample/shaders/ocean.shaders describes.
namespace OceanRegister {
// The enumeration is unscoped so that its values convert to register numbers and can be counted on
// from. Waves fills five registers, 30 to 34, and Yaw three, 36 to 38, so nothing else may take
// the numbers in between.
enum : unsigned {
    Tiling = 15,
    Camera = 20,
    Plane = 22,
    Numbers = 25,
    Angles = 26,
    SineTerms = 27,
    CosineTerms = 28,
    WaveShape = 29,
    Waves = 30,
    State = 35,
    Yaw = 36,
    Scroll = 39,
    Bounds = 40
};
}

// A band has a pair of vertices at each of its columns + 1 grid lines and one closing vertex: with
// 4 columns, 5 * 2 + 1 = 11. MakeStrip must push exactly this many, because DrawBands finds its
// starting vertex by multiplication. The count is always odd.
int VerticesPerBand(const OceanParameters& ocean) {
    return 2 * ocean.columns + 3;
}

// Row 0 lies just below the horizon, so that it still meets the water, and the last row looks straight down.
Vector GridDirection(const OceanParameters& ocean, int row, int column) {
    constexpr float belowHorizon = 0.001f;
    const float aspect = static_cast<float>(g_nScreenWidth) / g_nScreenHeight;
    const float angle = HalfTurn / 2 * row / ocean.rows;
    // Sideways the grid runs from -aspect / 2 to aspect / 2, so at 1600 by 1200 from about -0.667
    // to 0.667. The casts keep the divisions from being done in integers.
    return {aspect * (static_cast<float>(column) / ocean.columns - 0.5f), std::cos(angle),
            -std::sin(angle) - belowHorizon};
}

// The bands run from below the camera to the horizon, to the right and to the left in turn.
std::vector<Vector> MakeStrip(const OceanParameters& ocean) {
    std::vector<Vector> strip;
    for (int band = 0; band < ocean.rows; ++band) {
        // Band 0 has the last row as its lower edge. Each band's upper row is the lower row of the
        // next one.
        const int row = ocean.rows - band;
        const bool rightward = band % 2 == 0;
        for (int step = 0; step <= ocean.columns; ++step) {
            const int column = rightward ? step : ocean.columns - step;
            strip.push_back(GridDirection(ocean, row, column));
            strip.push_back(GridDirection(ocean, row - 1, column));
        }
        // The closing vertex makes the count odd, so the next band starts with the opposite
        // parity. That cancels the mirroring from running the other way, and all bands face the
        // same side. The triangles it adds either have no area or repeat a neighbour with the
        // opposite winding.
        strip.push_back(GridDirection(ocean, row - 1, rightward ? ocean.columns - 1 : 0));
    }
    return strip;
}

void SetOceanConstants(const OceanParameters& ocean, Camera& camera, float side) {
    constexpr float phaseStretch = 1.02f, steepness = 0.3f;
    // A little less than the grid's, so that it overhangs the view.
    constexpr float gridHalfWidth = 0.4877325f;
    constexpr float shortestFade = 0.001f;

    SetVertexConstant(OceanRegister::Tiling, 1, 1, 0, ocean.tiling);
    SetVertexConstant(OceanRegister::Camera, camera.GetPosition(), 1);
    // A point's height along this normal plus the fourth value is 0 on the water.
    SetVertexConstant(OceanRegister::Plane, zaxis, -ocean.planeHeight);
    SetVertexConstant(OceanRegister::Numbers, 0, 0.5f, 1, 2);
    SetVertexConstant(OceanRegister::Angles, 4, HalfTurn / 2, HalfTurn, 2 * HalfTurn);
    SetVertexConstant(OceanRegister::SineTerms, 1, -0.16161616f, 0.0083333f, -0.00019841f);
    SetVertexConstant(OceanRegister::CosineTerms, -0.5f, 0.041666664f, -0.0013888889f, 0.000024801588f);
    // The lower limit keeps the divisions below finite when the two clip distances are equal or
    // swapped.
    const float fade = std::max(ocean.clipFar - ocean.clipNear, shortestFade);
    // The last two values are the slope and offset of a line that falls from 1 at clipNear to 0 at
    // clipFar. For 50 and 150 they are -0.01 and 1.5, which gives 0.5 at a distance of 100.
    SetVertexConstant(OceanRegister::WaveShape, phaseStretch, steepness, -1 / fade, ocean.clipFar / fade);
    // The order of the list decides the registers: heights go to 30, offsets to 31, frequencies to
    // 32 and the two directions to 33 and 34.
    unsigned reg = OceanRegister::Waves;
    for (const auto& values : {ocean.waveHeights, ocean.waveOffsets, ocean.waveFrequencies,
                               ocean.waveDirectionsX, ocean.waveDirectionsY})
        SetVertexConstants(reg++, values.data(), 1);
    SetVertexConstant(OceanRegister::State, fTimeElapsed, side, ocean.scrollSpeed, ocean.fresnel);

    const Vector look = camera.GetLookDir();
    // The grid is built looking along +y, where the yaw is 0. For a look along +x the yaw is -90
    // degrees, and the two rows below turn the grid's (0, 1) into (1, 0). The pitch isn't applied
    // here, as it only chooses the bands to draw.
    const float yaw = std::atan2(-look.x, look.y);
    SetVertexConstant(OceanRegister::Yaw, std::cos(yaw), -std::sin(yaw), 0, 1);
    SetVertexConstant(OceanRegister::Yaw + 1, std::sin(yaw), std::cos(yaw), 0, 1);
    SetVertexConstant(OceanRegister::Yaw + 2, zaxis, 1);
    // The last value widens the grid with the view. An angle of 52 degrees gives about 1.
    SetVertexConstant(OceanRegister::Scroll, ocean.textureScroll[0], ocean.textureScroll[1], 1,
                      std::tan(camera.GetViewAngle() / 2 * RadiansPerDegree) / gridHalfWidth);
    SetVertexConstant(OceanRegister::Bounds, ocean.boundsMin.x, ocean.boundsMin.y, ocean.boundsMax.x,
                      ocean.boundsMax.y);
    SetVertexConstant(VertexRegister::Emissive, 0, 0, 0, 1);
    SetVertexConstant(VertexRegister::Diffuse, 1, 1, 1, 1);
    SetVertexConstant(VertexRegister::Ambient, 1, 1, 1, 1);
}

// The angles are those of the view's edges above the horizon. Waves move the water up and down in the
// picture, most of all right before the camera, so some bands are drawn beyond them.
void DrawBands(const OceanParameters& ocean, unsigned pool, float bottom, float top) {
    constexpr int spareBelow = 24, spareAbove = 4;
    // Turns an angle into a band by way of the nearest row. With 90 rows a row is one degree, so
    // 45 degrees below the horizon is about band 45. Angles above the horizon give more than the
    // number of rows, and the clamps below bring them back.
    const auto bandAt = [&](float angle) {
        return ocean.rows - FloatToInt(angle / (-HalfTurn / 2) * ocean.rows + 0.5f);
    };
    const int first = std::clamp(bandAt(bottom) - spareBelow, 0, ocean.rows);
    const int last = std::clamp(bandAt(top) + spareAbove, 0, ocean.rows);
    // A strip keeps its winding only when it starts at an even vertex.
    const int odd = first % 2;
    if (last > first)
        D3DRender::RenderObjectsV(Zyphra::PrimitiveTriangleStrip, pool,
                                  (last - first) * VerticesPerBand(ocean) + odd,
                                  first * VerticesPerBand(ocean) - odd);
}

// Called with true and then false around the ocean's drawing. The second call turns lighting and
// the alpha test back on for the rest of the scene.
void SetOceanStates(bool on) {
    Dx9State::SetRenderState(D3DRS_LIGHTING, !on);
    Dx9State::SetRenderState(D3DRS_ALPHATESTENABLE, !on);
    D3DRender::cm_bEnabledVertexProgram = on;
}

} // namespace

void Scene::SetupOceanVerts() {
    const std::vector<Vector> strip = MakeStrip(m_ocean);
    const auto size = static_cast<uint32_t>(strip.size() * sizeof(Vector));
    D3DRender::DeletePool(m_oceanStrip.pool);
    D3DRender::RequestPool(Zyphra::VertexPool, size, Zyphra::UsageWriteOnly, Zyphra::VertexPosition,
                           &m_oceanStrip.pool);
    if (void* vertices = D3DRender::LockPool(m_oceanStrip.pool, 0, size, 0)) {
        std::memcpy(vertices, strip.data(), size);
        D3DRender::UnlockPool(m_oceanStrip.pool);
    }
    m_oceanStrip.vertexCount = static_cast<int>(strip.size());
    m_oceanStrip.needsRebuilding = false;

    // The material outlives a rebuilding of the strip, so one given through SetOceanMaterial isn't
    // replaced by the default.
    if (m_pOceanMaterial)
        return;
    m_pOceanMaterial = std::make_unique<CBaseMaterial>();
    m_pOceanMaterial->SetTexture(0, "GG_OceanTex");
    m_pOceanMaterial->SetBumpMap("GG_OceanBump");
    m_pOceanMaterial->SetEnvMap("GG_OceanEnv");
    ZypTextureMakeCurrent();
}

// The time starts anew before it costs the waves their precision.
void Scene::UpdateOceanTime() {
    constexpr float Longest = 300;
    // The time may pass the limit by one step, and the next call then sets it to 0. A disabled
    // ocean also holds it at 0.
    const bool goesOn = m_ocean.enabled && fTimeElapsed <= Longest;
    fTimeElapsed = goesOn ? fTimeElapsed + DeltaT * m_fEnvironmentSpeed : 0;
}

void Scene::RenderOceanPlane() {
    if (!m_ocean.enabled || !CurrentCamera)
        return;

    // From below the water everything is mirrored in its plane.
    const float side = CurrentCamera->GetPosition().z < m_ocean.planeHeight ? -1 : 1;
    // A camera under the water that looks 20 degrees up gets -20, as if it looked down on the
    // surface from above.
    const float elevation = side * Pitch(CurrentCamera->GetLookDir()) * RadiansPerDegree;
    const float halfView = CurrentCamera->GetViewAngle() / 2 * RadiansPerDegree;
    // The lower edge of the view is above the horizon, so no water can be seen: an elevation of 40
    // degrees with a view of 60 leaves that edge at 10.
    if (elevation - halfView > 0)
        return;

    if (m_oceanStrip.needsRebuilding || !m_pOceanMaterial)
        SetupOceanVerts();

    SetOceanStates(true);
    Dx9State::SetRenderState(D3DRS_FILLMODE, D3DFILL_SOLID);
    // Mirroring reverses the winding, so the culled side changes with it.
    Dx9State::SetRenderState(D3DRS_CULLMODE, side < 0 ? D3DCULL_CW : D3DCULL_CCW);
    // The factors are the reverse of the scene's usual ones: an alpha of 0 gives opaque water, and
    // 1 leaves the background.
    D3DRender::SetBlendMode(Zyphra::BlendInvSrcAlpha, Zyphra::BlendSrcAlpha);
    const VertexProgramManager& programs = D3DRender::cm_VertexProgramManager;
    (use2passocean ? programs.OceanPlane2PassVP : programs.OceanPlaneVP)->Enable();
    SetOceanConstants(m_ocean, *CurrentCamera, side);

    D3DRender::SetMipMapLODBias(0, 0);
    D3DRender::EnablePixelShaders(PixelEffect::BumpAndEnvironment, true, m_pOceanMaterial->m_bumpMap, nullptr,
                                  nullptr, m_pOceanMaterial->m_environmentMap);
    D3DRender::EnablePixelShaders(PixelEffect::BumpyShinyOcean, true);
    DrawBands(m_ocean, m_oceanStrip.pool, elevation - halfView, elevation + halfView);
    D3DRender::EnablePixelShaders(PixelEffect::BumpyShinyOcean, false);
    D3DRender::EnablePixelShaders(PixelEffect::BumpAndEnvironment, false);
    D3DRender::SetMipMapLODBias(0, m_fMipMapLODBias);

    // Back to the culling that SetupRenderInvariants chose for the scene.
    Dx9State::SetRenderState(D3DRS_CULLMODE, D3DCULL_CW);
    SetOceanStates(false);
}

void Scene::RenderMotionBlur() {
    // SetupRenderInvariants leaves vertex colours off, so they are turned on for this pass alone.
    // Depth writing is off meanwhile, so that the blur can't hide what is drawn after it.
    D3DRender::EnableClientState(Zyphra::ClientColors);
    Dx9State::SetRenderState(D3DRS_ZWRITEENABLE, FALSE);
    D3DRender::SetBlendMode(Zyphra::BlendSrcAlpha, Zyphra::BlendInvSrcAlpha);
    DoBlurBuckets();
    Dx9State::SetRenderState(D3DRS_ZWRITEENABLE, TRUE);
    D3DRender::DisableClientState(Zyphra::ClientColors);
}
