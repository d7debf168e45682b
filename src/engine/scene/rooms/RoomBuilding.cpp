/*
 * Builds a room's content from its model. The pieces that animate are split off as objects, and
 * the rest of the part tree is flattened into parentless parts in world placement, which are then
 * kept in the room's lists or deleted. Mesh boxes can be taken only after the flattening; those of
 * the walk meshes together become the room's box, and grass is planted over it. The split-off
 * objects join the scene at the very end, the reference objects already during the flattening.
 */
#include "engine/scene/rooms/RoomBuilding.h"

#include "core/math/Geometry.h"
#include "engine/materials/Material.h"
#include "engine/models/MdlNodeMeshKinds.h"
#include "engine/models/MeshVertices.h"
#include "engine/models/Model.h"
#include "engine/objects/PartAABB.h"
#include "engine/objects/PartKinds.h"
#include "engine/objects/PartLight.h"
#include "engine/objects/PartTree.h"
#include "engine/scene/CZypRoom.h"
#include "engine/scene/Scene.h"
#include "engine/scene/grass/CZypTriangleBin.h"
#include "engine/scene/rooms/RoomObjectNames.h"
#include "engine/textures/CZypTexture.h"

namespace {

constexpr float BoxPrecision = 0.001f;

// Below this angle, 7 degrees, the turned box of a mesh is close enough to the box of its turned vertices.
constexpr float SlightTurn = 0.12217305f;

// It starts inside out, and holds nothing.
struct Box {
    // Minimum +100000 and maximum -100000 let the first point set both corners. This holds for
    // coordinates within that range.
    static constexpr Vector Far{100000, 100000, 100000};

    void Include(const Vector& point) {
        min = VectorMin(min, point);
        max = VectorMax(max, point);
        isEmpty = false;
    }

    Vector min = Far;
    Vector max = -Far;
    bool isEmpty = true;
};

// The box is relative to the position of the mesh.
Box TurnedBox(PartTriMesh& mesh) {
    // After Flatten this is the turn in the world, because the part has no parent left.
    const Quaternion& turn = mesh.m_orientation;
    Box box;
    // The box of a walk mesh is always taken from its turned vertices, however slight the turn,
    // since the room's box is made from it.
    if (const PartAABB* walkMesh = mesh.AsPartAABB()) {
        for (const Vector& position : walkMesh->WalkMeshNode()->m_positions)
            box.Include(turn * position);
        return box;
    }

    // The length of a unit quaternion's vector part is the sine of half the angle, and w its
    // cosine. A turn of 10 degrees gives 2 * atan2(sin 5, cos 5) = 0.175, which is not slight; 4
    // degrees give 0.070, which is. A negative w gives more than 180 degrees and so takes the
    // exact way.
    const bool slight = 2 * std::atan2(magnitude({turn.x, turn.y, turn.z}), turn.w) < SlightTurn;
    const MeshVertices vertices(*mesh.MeshNode());
    for (int i = 0; i < vertices.Count(); ++i)
        box.Include(slight ? vertices.Position(i) : turn * vertices.Position(i));
    if (slight && !box.isEmpty) {
        // The copy keeps the corners that are read apart from those that are written.
        const Box unturned = box;
        GetRotatedAABB(turn.getmatrix(), unturned.min, unturned.max, box.min, box.max);
    }
    return box;
}

void SetLocalPose(Part& part, const Pose& pose) {
    part.m_position = pose.position;
    part.m_orientation = pose.orientation;
}

class RoomBuilder {
public:
    RoomBuilder(CZypRoom& room, Scene& scene)
        : m_room(room)
        , m_scene(scene)
        , m_model(*room.m_pModel) {}

    void Build() {
        if (Part* root = CreateInstanceTree(m_model.m_root))
            TakeTreeApart(*root);
        // Without a walk mesh the box stays inside out, and ContainsPoint is then false for every
        // point.
        m_room.m_vMin = m_floor.min;
        m_room.m_vMax = m_floor.max;
        if (m_room.m_pWalkMesh)
            PlantGrass();
        FinishObjects(m_room.m_nonShadowedObjects, ObjectList_Ordinary);
        FinishObjects(m_room.m_shadowedObjects, ObjectList_Shadowed);
    }

private:
    Pose RoomPose() const { return {m_room.m_vPosition, m_room.m_qOrientation}; }

    void TakeTreeApart(Part& root) {
        List<MdlNode*> nonShadowed, shadowed;
        // The pieces must leave the tree before it is flattened, or their parts would be cut loose
        // as well and could no longer animate together.
        FindRoomGobNodes(m_model.m_root, m_model.m_name.c_str(), nonShadowed, shadowed);
        SplitOffObjects(root, nonShadowed, m_room.m_nonShadowedObjects);
        SplitOffObjects(root, shadowed, m_room.m_shadowedObjects);

        // The root takes on the room's placement first, and Flatten hands it down. With the room
        // at (10, 0, 0), the root at (0, 0, 1), a child at (2, 0, 0) and no turns, the root comes
        // to (10, 0, 1) and the child to (12, 0, 1).
        SetLocalPose(root, RoomPose() * root.LocalPose());
        const std::vector<Part*> parts = Flatten(root);

        // Animations are made for the whole model, so each object needs a part of the root node above its
        // piece. The first object takes the tree's own.
        const int objectCount = m_room.RoomGobCount();
        for (int i = 0; i < objectCount; ++i)
            InsertHolder(*AsGob(m_room.GetRoomGob(i)),
                         i == 0 ? root : *m_model.m_root->CreateInstanceDispatch());
        // The first object now owns the root, so deleting it here would break that object. Without
        // objects nobody has taken it, and it is treated like the other parts.
        for (Part* part : parts)
            if (part != &root || objectCount == 0)
                KeepOrDelete(part);
    }

    void SplitOffObjects(Part& root, const List<MdlNode*>& nodes, CZypRoom::Objects& objects) {
        // The loop runs over a copy, because removing a piece changes the root's own list.
        for (Part* piece : TightList<Part*>(root.m_children)) {
            if (nodes.IndexOf(piece->m_node) < 0)
                continue;
            root.m_children.Remove(piece);
            auto* object = new Gob(piece->m_node->TranslateNodeName());
            object->m_model = &m_model;
            m_model.AddRef(object);
            object->m_root = piece;
            ForEachPart(piece, [object](Part* part) { part->m_object = object; });
            objects.Add(object);
        }
    }

    // Every part of the tree is put into world placement and cut loose.
    std::vector<Part*> Flatten(Part& root) {
        // Breadth first puts a parent before its children, so a part's own pose is already the
        // world's when it is applied to them. It also gathers the parts before the links are cut.
        const std::vector<Part*> parts = PartsBreadthFirst(&root);
        for (Part* part : parts) {
            for (Part* child : part->m_children)
                SetLocalPose(*child, part->LocalPose() * child->LocalPose());
            // With both links gone the local pose stands for the world pose, which ComputePartBBox
            // relies on, and each part can be kept or deleted by itself.
            part->m_children = {};
            part->m_parent = nullptr;
            part->OnStaticPartCreated();
            // The object can be placed from the part, whose pose is in the world by now.
            if (part->AsPartReference())
                MakeReferenceObject(*part);
        }
        return parts;
    }

    void MakeReferenceObject(const Part& reference) {
        CZypObject* object = MdlNodeReference::CreateReferenceObject(reference.m_node);
        if (!object)
            return;
        // The far forms take its cloth along, which would otherwise be dragged from the origin.
        object->SetPositionFar(reference.m_position);
        object->SetOrientationFar(reference.m_orientation);
        m_scene.AddObject(object);
        m_room.m_referenceObjects.Add(object);
    }

    void InsertHolder(Gob& object, Part& holder) {
        // Until m_root is replaced below it is still the split-off piece, so the piece must be
        // linked to the holder before that.
        holder.m_children.Add(object.m_root);
        holder.m_object = &object;
        object.m_root->m_parent = &holder;
        object.m_root = &holder;
        object.SetPosition(m_room.m_vPosition);
        object.SetOrientation(m_room.m_qOrientation);
        // The room's placement now belongs to the object, so the holder gets the root node's own
        // pose. The tree's root, reused for the first object, still has the world pose from
        // TakeTreeApart and would otherwise count the room's placement twice.
        SetLocalPose(holder, {m_model.m_root->position, m_model.m_root->orientation});
    }

    // Cloth counts as a mesh here, and only moves when it belongs to a room object.
    void KeepOrDelete(Part* part) {
        if (PartTriMesh* mesh = part->AsPartTriMesh()) {
            // Comes before KeepWalkMesh, which reads the box.
            ComputePartBBox(mesh);
            if (mesh->AsPartAABB())
                KeepWalkMesh(mesh);
            else
                m_room.m_meshes.Add(mesh);
        } else if (PartLight* light = part->AsPartLight()) {
            // Stored once, as room lights stay where they are; ProcessDynamicLights does the same
            // anew for moving ones.
            light->m_worldPosition = light->WorldPose().position;
            m_room.m_lights.Add(light);
        } else if (PartEmitter* emitter = part->AsPartEmitter()) {
            m_room.m_emitters.Add(emitter);
        } else {
            delete part;
        }
    }

    // Of several walk meshes the last one stays, and the room's box covers them all.
    void KeepWalkMesh(PartTriMesh* walkMesh) {
        // A walk mesh without vertices has an inside-out box, which leaves the floor unchanged
        // here.
        m_floor.min = VectorMin(m_floor.min, walkMesh->m_boxMin);
        m_floor.max = VectorMax(m_floor.max, walkMesh->m_boxMax);
        // The exchange returns the earlier walk mesh, or null the first time, when the delete does
        // nothing.
        delete std::exchange(m_room.m_pWalkMesh, walkMesh);
    }

    void PlantGrass() {
        GrassGrid grid;
        InitGrassBins(m_floor.min, m_floor.max, grid);
        m_scene.AddFacesToBins(m_room.m_pWalkMesh->AsPartAABB(), m_floor.min, grid);
        for (const auto& column : grid)
            for (const List<CZypTriangleBin*>& cell : column)
                for (CZypTriangleBin* bin : cell) {
                    // Follows once the whole walk mesh has been dealt out, since a bin can gather
                    // faces until then. The room's list takes the bins over from the grid, which
                    // goes away with this function.
                    bin->FinishGeometry();
                    m_room.m_grassBins.Add(bin);
                }
    }

    void FinishObjects(const CZypRoom::Objects& objects, SceneObjectList list) {
        for (CZypObject* object : objects) {
            PostProcessGob(AsGob(object));
            AsGob(object)->SetScene(&m_scene, list, AttachFlag::All);
        }
    }

    CZypRoom& m_room;
    Scene& m_scene;
    Model& m_model;
    Box m_floor;
};

void MakeStatic(CZypTexture* texture) {
    // Null entries are passed over and static textures left alone, so meshes may share a texture
    // and the call may be repeated.
    if (texture && texture->IsDynamic())
        texture->SetIsDynamic(false);
}

} // namespace

void BuildRoomContent(CZypRoom& room, Scene& scene) {
    RoomBuilder(room, scene).Build();
}

Vector Round(const Vector& v, float step) {
    return {Round(v.x, step), Round(v.y, step), Round(v.z, step)};
}

void ComputePartBBox(PartTriMesh* mesh) {
    const Box box = TurnedBox(*mesh);
    // An empty box keeps its exact starting corners instead of being moved and rounded. Otherwise
    // corners fall on thousandths: 1.23456 becomes 1.235.
    mesh->m_boxMin = box.isEmpty ? box.min : Round(box.min + mesh->m_position, BoxPrecision);
    mesh->m_boxMax = box.isEmpty ? box.max : Round(box.max + mesh->m_position, BoxPrecision);
}

void RegisterStaticMaterials(PartTriMesh* mesh) {
    if (const CBaseMaterial* material = mesh->Material())
        std::ranges::for_each(material->m_textures, MakeStatic);
    MakeStatic(mesh->m_lightmap);
}

void RegisterStaticMaterials(CZypRoom* room) {
    // The walk mesh is kept apart from m_meshes, so its textures aren't touched.
    for (PartTriMesh* mesh : room->m_meshes)
        RegisterStaticMaterials(mesh);
}
