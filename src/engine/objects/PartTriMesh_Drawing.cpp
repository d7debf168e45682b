/*
 * Sets up and draws one mesh. Mat loads blending, fog and the colour constants, and UnMat ends the
 * blending and brings the scene's fog back. Draw sets the matrices and sidedness, then Shade
 * chooses a render path by the material. The paths end in RenderBase, which calls PushPrimitives
 * to bind the streams and issue the draw call. Derived meshes can replace the virtual steps, as a
 * skin does with SetupVertexArrays.
 */
#include "engine/objects/PartTriMesh.h"

#include "direct3d/d3dx9.h"
#include "engine/backend/D3DRender.h"
#include "engine/backend/RenderSystem.h"
#include "engine/materials/Material.h"
#include "engine/models/MeshVertices.h"
#include "engine/models/Model.h"
#include "engine/objects/Gob.h"
#include "engine/objects/PartDrawing.h"
#include "engine/scene/Scene.h"
#include "engine/shading/RenderPaths.h"
#include "engine/shading/VertexPrograms.h"

namespace {

// Static geometry, and what is lit like it, has the ambient light in its lightmaps already.
bool TakesSceneAmbient(Gob* object) {
    if (!object)
        return false;
    // Tested before the model's flag, so such an object takes the ambient light even if its model
    // is flagged as lit like a shadowed one.
    if (object->IsNonShadowedRoomGob())
        return true;
    return !object->HasModelFlag(ModelFlag::LitAsShadowedRoomObject) && !object->IsShadowedRoomGob();
}

void Shade(PartTriMesh* mesh, const CBaseMaterial* material) {
    // A mesh without a material counts as FlatDecal here, so omitting that path hides it too.
    const int32_t path = material ? material->RenderPathID : RenderPath::FlatDecal;
    if (path == g_OmitRenderPath)
        return;

    if (material) {
        DrawThroughPath(mesh, path);
    } else if (!mesh->m_lightmap) {
        RenderFlatNonTextured(mesh);
    } else if (currentscene) {
        // A mesh with a lightmap but no material isn't drawn. Only the scene's record of the last
        // path and program is cleared.
        currentscene->m_nLastRenderPath = RenderPath::None;
        currentscene->m_nLastVertexProgramKind = VertexProgramKind::None;
    }
}

} // namespace

bool PartTriMesh::IsRenderable() {
    // Uses the part's own alpha, so fading the whole object doesn't make its meshes unrenderable
    // here.
    return m_alpha > LeastVisibleAlpha && MeshNode()->IsMarkedRenderable() && MeshNode()->m_vertexCount != 0;
}

void PartTriMesh::Mat() {
    float alpha = TotalAlpha();
    Vector emissive = m_selfIllumColor;
    Vector ambient{1, 1, 1};

    if (!m_fogEnabled)
        Dx9State::SetRenderState(D3DRS_FOGENABLE, FALSE);

    // Without a material the object's illumination and colour shift are left out, and ordinary
    // alpha blending applies.
    if (const CBaseMaterial* material = Material()) {
        material->SetBlendingMode();
        ambient = material->Ambient;
        if (m_object && m_object->m_illuminationOn)
            emissive += m_object->m_illumination;
        // For an otherwise opaque mesh with a colour alpha of 0.5, the total alpha brings 0.5 and
        // this makes it 0.25.
        if (m_object && m_object->m_colorShiftOn) {
            emissive += m_object->m_colorShift;
            alpha *= m_object->m_colorAlpha; // It counts twice on purpose: the total alpha holds it too.
        }
    } else {
        D3DRender::SetBlendMode(Zyphra::BlendSrcAlpha, Zyphra::BlendInvSrcAlpha);
    }
    // Added to the glow, so the scene's light reaches the program through the emissive constant,
    // scaled by the material's ambient colour.
    if (currentscene && TakesSceneAmbient(m_object))
        emissive += cmul(currentscene->m_vAmbientColor, ambient);

    SetVertexConstant(VertexRegister::Emissive, emissive, alpha);
    SetVertexConstant(VertexRegister::Diffuse, 1, 1, 1, alpha);
    SetVertexConstant(VertexRegister::Ambient, ambient, alpha);
}

void PartTriMesh::UnMat() {
    // Goes by the scene and not by the mesh, so fog that Mat switched off for one mesh is on again
    // for the next.
    if (currentscene && currentscene->m_fog.on)
        Dx9State::SetRenderState(D3DRS_FOGENABLE, TRUE);
    if (const CBaseMaterial* material = Material())
        material->UnSetBlendingMode();
}

void PartTriMesh::Draw(bool blurPass) {
    // Returns before anything is pushed, so there is nothing to pop. Past this point the push
    // depends on m_object alone, and the test at the end must match it.
    if (!m_object) {
        if (!IsRenderable())
            return;
        D3DRender::PushCurrentMatrix();
        TransformModelviewMatrix();
    }

    TransformTextureMatrix();
    // The blur pass skips only the shading, and the matrices are still set and restored. The
    // sidedness lasts until the end of this if statement.
    if (const ScopedSidedness sides(Material()); !blurPass)
        Shade(this, Material());
    RestoreTextureMatrix();

    if (!m_object)
        D3DRender::PopCurrentMatrix();
}

void PartTriMesh::TransformTextureMatrix() {
    // An angle of 0 pushes nothing. RestoreTextureMatrix makes the same test, so the angle must
    // not change between the two calls.
    if (m_textureAngle == 0)
        return;
    // The matrix calls act on the current transform state, so it is switched to the texture's for
    // their duration and then put back.
    const DWORD mode = std::exchange(D3DRender::cm_dwCurrentTransformState, Zyphra::TransformTexture);
    D3DRender::PushCurrentMatrix();
    D3DRender::LoadIdentity();
    D3DRender::Rotate(zaxis, m_textureAngle);
    D3DRender::cm_dwCurrentTransformState = mode;
}

void PartTriMesh::RestoreTextureMatrix() {
    if (m_textureAngle == 0)
        return;
    const DWORD mode = std::exchange(D3DRender::cm_dwCurrentTransformState, Zyphra::TransformTexture);
    D3DRender::PopCurrentMatrix();
    D3DRender::cm_dwCurrentTransformState = mode;
}

void RenderBase(PartTriMesh* part) {
    countparts++;
    const bool untextured = part->MeshNode()->m_textureSetCount == 0;
    // The coordinates are switched off for this draw only. Later meshes expect to find them on.
    if (untextured)
        D3DRender::DisableClientState(Zyphra::ClientTexCoords);
    part->PushPrimitives();
    if (untextured)
        D3DRender::EnableClientState(Zyphra::ClientTexCoords);
}

void PartTriMesh::PushPrimitives() {
    const MdlNodeTriMesh& node = *MeshNode();
    // Virtual: a skin may leave out the position stream here.
    SetupVertexArrays();
    if (node.m_indexPool == NoModelPool)
        RenderSystem::Log("INVALID -1 INDEX TOKEN IN PushPrimitives!\n");
    else
        D3DRender::DrawElements(static_cast<Zyphra::ZyphraPrimitiveTypes>(node.m_primitive),
                                node.m_indexCount, 0, node.m_indexPool);
    countfaces += node.m_indexCount / 3;
    UnSetupVertexArrays();
}

void PartTriMesh::SetupVertexArrays() {
    for (int stream = 0; stream < ModelStreamCount; stream++)
        BindStream(stream);
}

// A stream that is absent, or lies in main memory only, is left as it is.
void PartTriMesh::BindStream(int stream) const {
    const MdlNodeTriMesh& node = *MeshNode();
    const MeshStream place = node.GetStream(stream);
    // For any other usage the earlier binding of this stream remains. A skin blended by the
    // processor also calls this, but not for its position stream.
    if (place.usage == StreamUsage::Static || place.usage == StreamUsage::Dynamic)
        D3DRender::SetInterleavedBuffer(place.vertexSize, static_cast<int>(node.m_componentMask), place.pool,
                                        node.m_vertexCount, &node, place.offset, stream);
}

void PartTriMesh::DrawNormals() {
    constexpr uint32_t FootColor = 0xFFFF0000, TipColor = 0xFFFFFFFF;
    if (!MeshNode()->HasComponent(VertexComponent::Normal))
        return;

    const MeshVertices vertices(*MeshNode());
    // A line needs two vertices, its foot and its tip, so 100 normals take 200. The normal is
    // added unscaled, which makes a unit normal one unit long.
    const int count = 2 * vertices.Count();
    uint32_t pool = NoPool;
    D3DRender::RequestPool(Zyphra::VertexPool, count * sizeof(RenderVertexVC), Zyphra::UsageDynamicWriteOnly,
                           Zyphra::VertexFormatVC, &pool);
    if (auto* lines = static_cast<RenderVertexVC*>(D3DRender::LockPool(pool, 0, 0, D3DLOCK_DISCARD))) {
        for (int i = 0; i < vertices.Count(); i++) {
            *lines++ = {vertices.Position(i), FootColor};
            *lines++ = {vertices.Position(i) + vertices.Normal(i), TipColor};
        }
        // The pool has to be unlocked before the device draws from it.
        D3DRender::UnlockPool(pool);
        D3DRender::cm_lpd3dDevice->SetPixelShader(D3DRender::cm_hPassv0PixelShader);
        D3DRender::RenderObjectsVC(Zyphra::PrimitiveLines, pool, count);
    }
    // The pool serves a single call and is given back even when the lock failed.
    D3DRender::DeletePool(pool);
}
