// Each mesh of a figure has worked out its normals alone, which would show as seams in the lighting. Here the
// vertices that coincide get one normal. Where a second model (the stump, such as a head) is going to be
// attached, they take that model's normal.

#include "engine/models/MeshVertices.h"
#include "engine/models/ModelDiagnostics.h"
#include "engine/models/ModelRegistry.h"
#include "engine/models/processing/PostProcess.h"
#include "platform/text/Ascii.h"

#include <deque>
#include <vector>

namespace {

// On each axis.
constexpr float SeamTolerance = 0.001f;
constexpr float StumpTolerance = 0.005f;

// A mesh where it rests, seen from some frame.
struct PlacedMesh {
    PlacedMesh(const MdlNodeTriMesh& mesh, const Pose& frame, MeshVertices::Access access)
        : node(mesh)
        , pose(frame * RestPoseOf(mesh))
        , vertices(mesh, access) {}

    Vector Position(int vertex) const { return pose.Apply(vertices.Position(vertex)); }
    Vector Normal(int vertex) const { return pose.orientation * vertices.Normal(vertex); }

    std::vector<int> VerticesAt(const Vector& point, float tolerance) const {
        constexpr float ReachInDiagonals = 0.75f;
        std::vector<int> found;
        if (magnitude(pose.Apply(node.m_average) - point) >
            ReachInDiagonals * magnitude(node.m_boxMax - node.m_boxMin))
            return found;
        for (int vertex = 0; vertex < vertices.Count(); ++vertex) {
            const Vector offset = Position(vertex) - point;
            if (std::max({std::abs(offset.x), std::abs(offset.y), std::abs(offset.z)}) < tolerance)
                found.push_back(vertex);
        }
        return found;
    }

    const MdlNodeTriMesh& node;
    const Pose pose;
    MeshVertices vertices;
};

MdlNode* FindSeamNode(const Model& model, const std::string& name) {
    if (name.empty() || EqualsIgnoringCase(name, "NULL"))
        return nullptr;
    MdlNode* node = findnode(model.m_root, name.c_str());
    if (!node)
        ModelDiagnostic("WARNING: Node %s was not found on model %s!\n", name.c_str(), model.m_name.c_str());
    return node;
}

// The stump that the parsing context names, held for as long as this lives.
class Stump {
public:
    explicit Stump(Model& owner)
        : m_owner(owner) {
        const std::string name = g_ModelParsingFlags.m_skinStumpModelName;
        if (!name.empty() && !(m_model = FindModel(name.c_str())))
            ModelDiagnostic("WARNING: Skinstump Model %s was not found!\n", name.c_str());
        // A model that names itself would be deleted when the reference is dropped.
        if (m_model == &owner)
            m_model = nullptr;

        const MdlNode* seamNode = FindSeamNode(owner, g_ModelParsingFlags.m_seamNodeName);
        if (seamNode)
            m_seam = RestPoseOf(*seamNode);
        if (!m_model)
            return;
        m_model->AddRef(&owner);
        m_stumpNode = FindSeamNode(*m_model, g_ModelParsingFlags.m_stumpSeamNodeName);
        if (m_stumpNode)
            m_seam = RestPoseOf(*m_stumpNode) * m_seam;
        if ((seamNode || m_stumpNode) && m_model->m_root)
            m_model->m_root->CreateSkinNodeList(m_meshes);
    }

    ~Stump() {
        if (m_model)
            m_model->DelRef(&m_owner);
    }

    // Leaves the normal alone when no vertex of the stump lies at the point.
    bool FindNormal(const Vector& point, Vector& normal) const {
        return MdlNode::ProcessExternalSkinSeams(m_meshes, m_seam.position, m_seam.orientation, point, normal,
                                                 m_stumpNode);
    }

private:
    Model& m_owner;
    Model* m_model = nullptr;
    const MdlNode* m_stumpNode = nullptr;
    List<MdlNodeTriMesh*> m_meshes;
    Pose m_seam;
};

void SmoothVertex(std::deque<PlacedMesh>& meshes, PlacedMesh& own, int ownVertex, const Stump& stump) {
    const Vector point = own.Position(ownVertex);
    std::vector<std::pair<PlacedMesh*, int>> matches{{&own, ownVertex}};
    for (PlacedMesh& other : meshes)
        if (&other != &own)
            for (const int vertex : other.VerticesAt(point, SeamTolerance))
                matches.emplace_back(&other, vertex);

    Vector normal{};
    if (stump.FindNormal(point, normal)) {
        if (own.node.HasComponent(VertexComponent::Alpha))
            own.vertices.Set(ownVertex, own.node.m_offsets.alpha, 1.f);
    } else if (matches.size() > 1) {
        for (const auto& [mesh, vertex] : matches)
            normal += mesh->Normal(vertex);
    } else {
        return;
    }
    for (const auto& [mesh, vertex] : matches)
        mesh->vertices.Set(vertex, mesh->node.m_offsets.normal, -mesh->pose.orientation * normalize(normal));
}

} // namespace

int MdlNode::CreateSkinNodeList(List<MdlNodeTriMesh*>& meshes) {
    int skins = 0;
    for (MdlNode* child : m_children) {
        if (child->IsMdlNodeWeaponTrail())
            continue;
        if (MdlNodeTriMesh* mesh = child->AsMdlNodeTriMesh(); mesh && mesh->IsMarkedRenderable()) {
            meshes.Add(mesh);
            skins += mesh->IsMdlNodeSkin();
        }
        skins += child->CreateSkinNodeList(meshes);
    }
    return skins;
}

void MdlNode::ProcessSkinSeams() {
    List<MdlNodeTriMesh*> nodes;
    if (CreateSkinNodeList(nodes) == 0)
        return;

    const Stump stump(*GetModel());
    std::deque<PlacedMesh> meshes;
    for (const MdlNodeTriMesh* node : nodes)
        meshes.emplace_back(*node, Pose{}, MeshVertices::Access::Write);
    for (PlacedMesh& mesh : meshes)
        for (int vertex = 0; vertex < mesh.vertices.Count(); ++vertex)
            SmoothVertex(meshes, mesh, vertex, stump);
}

// With a seam node on the stump, the seam carries the point to the stump; without, the stump to the point.
bool MdlNode::ProcessExternalSkinSeams(const List<MdlNodeTriMesh*>& stumpMeshes, const Vector& seamPosition,
                                       const Quaternion& seamOrientation, const Vector& point, Vector& normal,
                                       bool stumpNodeFound) {
    const Pose seam{seamPosition, seamOrientation};
    Vector total{};
    float meshesMet = 0;
    for (const MdlNodeTriMesh* node : stumpMeshes) {
        const PlacedMesh mesh(*node, stumpNodeFound ? Pose{} : seam, MeshVertices::Access::Read);
        const std::vector<int> vertices =
            mesh.VerticesAt(stumpNodeFound ? seam.Apply(point) : point, StumpTolerance);
        for (const int vertex : vertices)
            total += mesh.Normal(vertex) / static_cast<float>(vertices.size());
        meshesMet += !vertices.empty();
    }
    if (meshesMet == 0)
        return false;
    normal = stumpNodeFound ? -seamOrientation * (total / meshesMet) : total / meshesMet;
    return true;
}
