// The life of a cloth part, its rigid moves and its drawing. PartCloth_Simulation.cpp holds the step.

#include "engine/animation/PartCloth.h"

#include "engine/FrameGlobals.h"
#include "engine/backend/D3DRender.h"
#include "engine/materials/Material.h"
#include "engine/models/MdlNodeMeshKinds.h"
#include "engine/scene/LightManager.h"
#include "engine/scene/Scene.h"
#include "engine/shading/RenderPaths.h"
#include "engine/shading/VertexPrograms.h"

#include <cstring>

PartCloth::PartCloth(MdlNode* node)
    : PartTriMesh(node) {
    // This sizes the position, previous position and normal arrays alike, one entry for each rest
    // position. The loops of the simulation index across them without checking, so they have to
    // stay the same length.
    Move({}, {});
    ClothNode().GetVertexBuffer(m_nVertexPool, m_nVertexOffset);
}

PartCloth::~PartCloth() {
    // The bucket holds plain pointers that Scene::DoClothBucket follows, so the cloth has to leave
    // it before it is gone.
    g_clothbucket.Remove(this);
    ClothNode().ReleaseVertexBuffer(m_nVertexPool);
}

MdlNodeCloth& PartCloth::ClothNode() const {
    return *static_cast<MdlNodeCloth*>(m_node);
}

// While simulating, the vertices are already in world space and the centre vertex is returned as
// it is. A cloth without vertices falls back on the position of its part.
void PartCloth::GetWorld(Vector& position, Quaternion& orientation) const {
    position = m_aPositions.empty() ? WorldPose().position : m_aPositions[ClothNode().m_centerVertex];
    // Outside the simulation the vertices lie in the part's space.
    if (!m_bInSimulation && !m_aPositions.empty())
        position = WorldPose().Apply(position);
    orientation = {};
}

void PartCloth::PostProcess(Part*) {
    MoveToPart();
}

void PartCloth::Move(const Vector& position, const Quaternion& orientation) {
    const Matrix rotation = orientation.getmatrix();
    m_aPositions.clear();
    for (const Vector& rest : ClothNode().m_restPositions)
        m_aPositions.push_back(position + rotation * rest);
    // The speed of a vertex is stored nowhere but in the gap between its two positions, so making
    // them equal lays the cloth out without motion.
    m_aPreviousPositions = m_aPositions;
    // These are placeholders until CalculateNormals runs, but their number matters at once:
    // AccumulateForces makes one force for each normal.
    m_aNormals.assign(m_aPositions.size(), zaxis);
    FollowWithBounds();
}

void PartCloth::MoveToPart() {
    const Pose world = WorldPose();
    Move(world.position, world.orientation);
    // Far cloth is drawn as it is laid out here, and must be lit like the cloth that moves.
    CalculateNormals();
}

void PartCloth::Translate(const Vector& offset) {
    MoveToWorldSpace(offset, {});
}

// Applying the inverse pose takes world positions into the space of the given pose. With a pose at
// (5, 0, 0) and no rotation, a vertex at (7, 0, 0) ends at (2, 0, 0).
void PartCloth::MoveToPartSpace(const Vector& position, const Quaternion& orientation) {
    const Pose inverse = Pose{position, orientation}.Inverse();
    MoveToWorldSpace(inverse.position, inverse.orientation);
}

void PartCloth::MoveToWorldSpace(const Vector& position, const Quaternion& orientation) {
    const Matrix rotation = orientation.getmatrix();
    for (size_t i = 0; i < m_aPositions.size(); i++) {
        m_aPositions[i] = position + rotation * m_aPositions[i];
        // Both positions get the same transform, so the gap between them is turned but keeps its
        // length, and the cloth keeps its speed. Moving 10 and 9 by 5 gives 15 and 14, still 1
        // apart.
        m_aPreviousPositions[i] = position + rotation * m_aPreviousPositions[i];
        m_aNormals[i] = rotation * m_aNormals[i];
    }
    FollowWithBounds();
}

// The cloth has a box from its first step on, and a box that stayed behind would hide it.
void PartCloth::FollowWithBounds() {
    // Equal corners mean that no box has been worked out yet.
    if (m_boxMin != m_boxMax)
        CalculateBounds();
}

void PartCloth::DrawFromBucket(bool flag) {
    if (!m_object || !m_object->IsInViewVolume() || !currentscene)
        return;
    LightManager& lights = *currentscene->m_pLightManager;
    lights.SetupRenderLights(m_object->m_lightContainer.get());
    Dx9State::SetRenderState(D3DRS_FILLMODE, D3DFILL_SOLID);

    // Fabric lights both sides in one pass. Other materials light the back with the normals turned round.
    const CBaseMaterial* material = Material();
    const bool onePass = !material || material->RenderPathID == RenderPath::Fabric;
    Mat();
    if (!onePass) {
        lights.m_lightScale = -1;
        Dx9State::SetRenderState(D3DRS_CULLMODE, D3DCULL_CCW);
        PartTriMesh::Draw(flag);
        // The light manager belongs to the scene, so the scale has to be back at 1 before the
        // front is drawn and before anything else is lit.
        lights.m_lightScale = 1;
    }
    Dx9State::SetRenderState(D3DRS_CULLMODE, onePass ? D3DCULL_NONE : D3DCULL_CW);
    PartTriMesh::Draw(flag);
    UnMat();
    // A one-pass cloth has switched culling off, so it is set back here for whatever is drawn
    // next.
    Dx9State::SetRenderState(D3DRS_CULLMODE, D3DCULL_CW);
}

void PartCloth::SetupVertexArrays() {
    const MdlNodeCloth& node = ClothNode();
    PartTriMesh::SetupVertexArrays();
    // This comes after the base class has set up its streams, so that the position stream reads
    // from the pool range fetched in the constructor, which PushPrimitives fills.
    D3DRender::SetInterleavedBuffer(node.GetStream(PositionStream).vertexSize,
                                    static_cast<int>(node.m_componentMask), m_nVertexPool, node.m_vertexCount,
                                    &node, m_nVertexOffset, PositionStream);
}

void PartCloth::PushPrimitives() {
    const MdlNodeCloth& node = ClothNode();
    const MeshStream stream = node.GetStream(PositionStream);
    // The stream has to hold every vertex at its full stride: 100 vertices of 24 bytes need 2400.
    // If it is smaller, nothing is written or drawn.
    if (m_aPositions.empty() || stream.byteCount < m_aPositions.size() * stream.vertexSize)
        return;
    auto* vertex = static_cast<std::byte*>(
        D3DRender::LockPool(m_nVertexPool, m_nVertexOffset, stream.byteCount, D3DLOCK_NOOVERWRITE));
    if (!vertex)
        return;

    for (size_t i = 0; i < m_aPositions.size(); i++, vertex += stream.vertexSize) {
        if (node.HasComponent(VertexComponent::Position))
            std::memcpy(vertex + node.m_offsets.position, &m_aPositions[i], sizeof(Vector));
        if (node.HasComponent(VertexComponent::Normal))
            std::memcpy(vertex + node.m_offsets.normal, &m_aNormals[i], sizeof(Vector));
    }
    // The buffer has to be unlocked before the base class issues the draw that reads it.
    D3DRender::UnlockPool(m_nVertexPool);
    PartTriMesh::PushPrimitives();
}

void Scene::DoClothBucket() {
    // A second render of the same moment doesn't step the cloth again.
    const bool stepping = IsAnimating() && !m_bRendered;
    for (PartCloth* cloth : g_clothbucket) {
        const Gob* object = cloth->m_object;
        // Far cloth, and cloth without an object, is laid out at rest on its part instead of being
        // stepped. As that also clears its speed, it starts from stillness when it comes near
        // again. Without stepping, the last shape is drawn unchanged.
        if (stepping && object && object->GetLODDistance() < clothlodfar)
            cloth->AnimateFromBucket(DeltaT);
        else if (stepping)
            cloth->MoveToPart();

        if (object) {
            SetVertexConstant(VertexRegister::RimColor, object->m_rimColor, 1);
            SetVertexConstant(VertexRegister::RimPosition, object->m_rimLightPosition, 1);
        }
        cloth->DrawFromBucket(false);
    }
}
