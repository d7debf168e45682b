/*
 * Holds the grass of one group of walk-mesh faces and draws it. AddTriangle collects faces and
 * decides how many blades each gets, and FinishGeometry then fixes the bounding sphere.
 * BuildGrassPolys asks for two pools, and CreateArrays fills them with blades from a BladePlanter:
 * positions in one, texture coordinates in the other. RenderGrassPolys needs the states of
 * SetupGrassRender. Positions are also kept in m_pBasePositions, which the wind changes from frame
 * to frame and copies to the pool again.
 */
#include "engine/scene/grass/CZypTriangleBin.h"

#include "engine/FrameGlobals.h"
#include "engine/animation/WindManager.h"
#include "engine/backend/D3DRender.h"
#include "engine/backend/RenderSettings.h"
#include "engine/models/MdlNodeMeshKinds.h"
#include "engine/objects/PartAABB.h"
#include "engine/objects/PartDrawing.h"
#include "engine/scene/Scene.h"
#include "engine/scene/grass/BladePlanter.h"
#include "engine/shading/PixelEffects.h"
#include "engine/shading/VertexPrograms.h"
#include "engine/textures/CZypTexture.h"

#include <cstring>

using namespace Zyphra;

namespace {

// A wild density gets no more blades than this in one bin.
constexpr int MaxBlades = 100000;

constexpr float StrongestWind = 5;
constexpr float LongestWindStep = 0.1f;

constexpr uint32_t AtlasStage = 0, LightmapStage = 1;
constexpr unsigned LightmapFactorRegister = 0, FadeRegister = 1;

// Where the vertices of a blade lie on its square, from 0 to 1.
constexpr TexCoord BladeSquare[CZypTriangleBin::BladeVertices] = {{0, 0}, {1, 0}, {1, 1},
                                                                  {0, 0}, {1, 1}, {0, 1}};

// Blends the lightmap coordinates of the corners by the blade's weights. A mesh without such
// coordinates gives zeros.
TexCoord LightmapCoordsAt(const MdlNodeAABB& walkMesh, const MaxFace& face, const Vector& weights) {
    const List<TexCoord>& all = walkMesh.m_lightmapCoords;
    if (all.count == 0)
        return {};
    const TexCoord &a = all[face.vertices[0]], &b = all[face.vertices[1]], &c = all[face.vertices[2]];
    return {dot(weights, {a.u, b.u, c.u}), dot(weights, {a.v, b.v, c.v})};
}

template <class Element>
void FillPool(uint32_t pool, const std::vector<Element>& elements) {
    // Discarding hands over the old contents, so the whole pool must be written each time. If the
    // lock fails, nothing is copied.
    if (void* bytes = D3DRender::LockPool(pool, 0, 0, D3DLOCK_DISCARD)) {
        std::memcpy(bytes, elements.data(), elements.size() * sizeof(Element));
        D3DRender::UnlockPool(pool);
    }
}

void BindOnStage(uint32_t stage, CZypTexture* texture) {
    D3DRender::cm_uiCurrentStage = stage;
    texture->Bind();
}

Vector Horizontal(const Vector& v) {
    return {v.x, v.y, 0};
}

} // namespace

// The vertex size is worked out from m_bLightMapped, so that member must stay declared before
// m_nVertexSize.
CZypTriangleBin::CZypTriangleBin(PartAABB* walkMesh)
    : m_pAABB(walkMesh)
    , m_bLightMapped(walkMesh->WalkMeshNode()->IsLightMapped() && enablelightmap)
    , m_nVertexSize(sizeof(Vector) + (m_bLightMapped ? 2 : 1) * sizeof(TexCoord)) {}

CZypTriangleBin::~CZypTriangleBin() {
    DestroyGrassPolys();
    if (m_pTexture)
        ZypTextureRelease(m_pTexture);
}

void CZypTriangleBin::AddTriangle(const MaxFace& face, const Vector& a, const Vector& b, const Vector& c) {
    const CZypGrassInfo& kind = g_GrassInfo[face.surface];
    // The first face settles the material and texture of the whole bin, even if it gets no blades
    // itself.
    if (m_nMaterial == NoMaterial) {
        m_nMaterial = face.surface;
        m_pTexture = ZypTextureGet(kind.m_szTexture.c_str());
    }
    const float area = magnitude(cross(b - a, c - b)) / 2;
    // An area of 10 at a density of 0.26 gives 2.6, rounded to 3 blades. The second limit is what
    // the bin has left of MaxBlades.
    const int blades = std::min(FloatToInt(std::round(area * kind.m_fDensity)), MaxBlades - m_nBlades);
    // A face too small for a blade is dropped before it can widen the bounds.
    if (blades < 1)
        return;

    if (m_triangles.count == 0)
        m_vMin = m_vMax = a;
    for (const Vector& corner : {a, b, c}) {
        m_vMin = VectorMin(m_vMin, corner);
        m_vMax = VectorMax(m_vMax, corner);
    }
    m_vCentre = (m_vMin + m_vMax) / 2;
    m_triangles.Add({{a, b, c}, face, blades});
    m_nBlades += blades;
}

void CZypTriangleBin::FinishGeometry() {
    m_vCentre = (m_vMin + m_vMax) / 2;
    m_fRadius = magnitude(m_vMax - m_vMin) / 2;
}

void CZypTriangleBin::BuildGrassPolys() {
    if (IsBuilt() || m_nBlades == 0)
        return;
    const uint32_t vertices = m_nBlades * BladeVertices;
    D3DRender::RequestPool(VertexPool, vertices * sizeof(Vector), UsageDynamicWriteOnly, 0, &m_nVertexPool);
    D3DRender::RequestPool(VertexPool, vertices * AttributeSize(), UsageDynamicWriteOnly, 0,
                           &m_nAttributePool);
    // The bin needs both pools, so if one is refused the other is given back.
    if (m_nVertexPool == NoPool || m_nAttributePool == NoPool)
        DestroyGrassPolys();
    else
        CreateArrays();
}

void CZypTriangleBin::CreateArrays() {
    std::vector<TexCoord> attributes;
    m_pBasePositions.reserve(m_nBlades * BladeVertices);
    for (const CZypTriangleListElem& entry : m_triangles) {
        // The table can have been emptied or refilled with fewer kinds since AddTriangle, so the
        // index is checked again.
        if (entry.face.surface >= g_GrassInfo.count)
            continue;
        BladePlanter planter(entry, g_GrassInfo[entry.face.surface]);
        for (int i = 0; i < entry.blades; ++i) {
            const Blade blade = planter.Next();
            const TexCoord light = LightmapCoordsAt(*m_pAABB->WalkMeshNode(), entry.face, blade.barycentrics);
            for (const auto [across, up] : BladeSquare) {
                // The square stands on the foot: it reaches half a width to each side and one size
                // upwards, and is then turned by the facing.
                m_pBasePositions.push_back(blade.foot +
                                           blade.size * (blade.facing * Vector{across - 0.5f, 0, up}));
                // Halving the square's coordinates keeps them within the picture's quarter. For
                // the picture at (0.5, 0) they run from 0.5 to 1 across and from 0 to 0.5 up.
                attributes.push_back({blade.picture.u + across / 2, blade.picture.v + up / 2});
                if (m_bLightMapped)
                    attributes.push_back(light);
            }
        }
    }

    // The blades of a kind that has left the table have no area.
    m_pBasePositions.resize(m_nBlades * BladeVertices);
    // Both arrays are filled up with zeros to the full number of blades, because drawing always
    // uses m_nBlades. A light-mapped vertex has two coordinates here, any other one.
    attributes.resize(m_pBasePositions.size() * AttributeSize() / sizeof(TexCoord));
    FillPool(m_nAttributePool, attributes);
    FillPool(m_nVertexPool, m_pBasePositions);
}

void CZypTriangleBin::DestroyGrassPolys() {
    m_pBasePositions = std::vector<Vector>();
    for (uint32_t* pool : {&m_nVertexPool, &m_nAttributePool})
        if (*pool != NoPool)
            D3DRender::DeletePool(std::exchange(*pool, NoPool));
}

void CZypTriangleBin::SetupGrassRender() {
    D3DRender::cm_uiCurrentStage = LightmapStage;
    D3DRender::EnableClientState(ClientTexCoords);
    D3DRender::cm_uiCurrentStage = AtlasStage;
    D3DRender::EnablePixelShaders(PixelEffect::LightMapShaderOnly, true);
    SetPixelConstant(LightmapFactorRegister, 0.5f, 0.5f, 0.5f, 1);
    if (VertexProgram* program = D3DRender::cm_VertexProgramManager.LightmapGrassVP)
        program->Enable();
    D3DRender::SetUpMatrixConstantsForShaders();
    // A blade is a single flat square, so it must be seen from both sides.
    Dx9State::SetRenderState(D3DRS_CULLMODE, D3DCULL_NONE);
}

void CZypTriangleBin::UnSetupGrassRender() {
    BindOnStage(LightmapStage, ZypTextureGetNULL());
    D3DRender::DisableClientState(ClientTexCoords);
    D3DRender::cm_uiCurrentStage = AtlasStage;
    D3DRender::EnablePixelShaders(PixelEffect::LightMapShaderOnly, false);
    Dx9State::SetRenderState(D3DRS_CULLMODE, D3DCULL_CW);
}

// From 1 to 0, linear in the squared distance.
float CZypTriangleBin::Fade() const {
    // With squared distances of 100 and 400, a bin at 250 gets 0.5. When the two are equal the
    // division is never reached, and the fade steps from 1 to 0.
    const float fadeNear = g_GrassInfo[m_nMaterial].m_fFadeNearSquared;
    const float fadeFar = g_GrassInfo[m_nMaterial].m_fFadeFarSquared;
    if (m_fMinDistanceSquared < fadeNear)
        return 1;
    return m_fMinDistanceSquared < fadeFar ? 1 - (m_fMinDistanceSquared - fadeNear) / (fadeFar - fadeNear)
                                           : 0;
}

void CZypTriangleBin::RenderGrassPolys(const Vector&, Scene* scene) {
    if (!IsBuilt() || !ZypGrassMaterialInUse(m_nMaterial))
        return;
    const float fade = Fade();
    if (fade <= 0)
        return;
    // Only near bins pay for the wind. Farther ones keep the shape that they had last.
    if (m_fMinDistanceSquared < m_fNearRadiusSquared)
        UpdateGrassForWind(scene);

    CZypTexture* lightmap = m_pAABB->m_lightmap;
    if (!m_bLightMapped || !lightmap || lightmap->IsInvalid())
        return;
    SetVertexConstant(VertexRegister::Diffuse, 0, 0, 0, fade);
    SetPixelConstant(FadeRegister, 0, 0, 0, fade);
    BindOnStage(LightmapStage, lightmap);
    // The atlas is bound last, which leaves its stage as the current one.
    BindOnStage(AtlasStage, m_pTexture);
    D3DRender::DrawLightmappedGrass(m_nVertexPool, m_nAttributePool, AttributeSize(), m_nBlades);
    countfaces += m_nBlades;
}

// The wind pushes the top edge of each blade, and a spring pulls it back over the foot.
void CZypTriangleBin::UpdateGrassForWind(Scene* scene) {
    if (!IsBuilt() || !scene->IsAnimating() || !ZypGrassMaterialInUse(m_nMaterial))
        return;
    const WindManager& winds = *scene->m_pWindManager;
    // Limits the global wind to a strength of 5: a wind of 10 is halved, and weaker winds stay as
    // they are.
    const float windScale =
        StrongestWind / std::max(magnitude(Horizontal(winds.m_vGlobalWind)), StrongestWind);
    // A long frame counts as a tenth of a second at most, so that one step of the spring doesn't
    // throw the blades far past their rest.
    const float dt = std::min(DeltaT, LongestWindStep) * scene->GetEnvironmentSpeed();
    const float height = g_GrassInfo[m_nMaterial].m_fSize;

    for (int i = 0; i < m_nBlades; ++i) {
        Vector* blade = &m_pBasePositions[i * BladeVertices];
        const Vector foot = (blade[BottomLeft] + blade[BottomRight]) / 2;
        const Vector stalk = (blade[TopRight] + blade[TopLeft]) / 2 - foot;
        // Stalks shorter than 1 catch less wind, by the square of their length: half the length
        // takes a quarter.
        const Vector wind =
            winds.GetGlobalWindNoPoint(foot, 1, true) * (windScale * std::min(magnitudesqr(stalk), 1.f));
        // Points from the top corner to the one below it. Only its horizontal part is used, so it
        // is zero for an upright blade.
        const Vector spring = blade[BottomLeft] - blade[TopLeft];

        // Only the horizontal position changes, so the top edge keeps its height while it sways.
        blade[TopLeft] += Horizontal(winds.GetGlobalPointWind(foot, dt) + wind + spring) * (height * dt);
        // The top edge copies the bottom one's direction and width. The top right corner belongs
        // to both triangles of the square, and its two vertices must move together or the blade
        // would tear.
        blade[TopRight] = blade[SecondTopRight] = blade[BottomRight] + (blade[TopLeft] - blade[BottomLeft]);
    }
    FillPool(m_nVertexPool, m_pBasePositions);
}
