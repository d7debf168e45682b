/*
 * Writes a loaded model out as text, so that two models can be compared as strings. Describe puts
 * down the model's own facts, then walks the node tree with NodeFacts, and does the same for the
 * tree of each animation. NodeFacts adds the parts that fit the node: keys, kind, mesh and
 * collision. All values pass through the Text overloads and are joined into lines by Line.
 * Triangles, faces and cloth links are written by their positions and sorted, while nodes,
 * animations and events keep their stored order.
 */
#include "engine/models/Description.h"

#include "engine/models/MeshVertices.h"
#include "engine/models/ModelBench.h"

#include <set>

// The label is the source text of the arguments: FACTS(c.friction, c.accuracy) starts its line
// with "c.friction, c.accuracy: ". Renaming a variable therefore changes the description.
#define FACTS(...) Line(#__VA_ARGS__, __VA_ARGS__)

namespace {

std::string Text(double number) {
    char text[64];
    // Adding 0.0 turns a negative zero into a plain one: -0.001 rounds to -0 and would otherwise
    // print as "-0". Ten digits are enough to write any 32-bit colour in full, up to 4294967295.
    std::snprintf(text, sizeof text, "%.10g ", std::round(number * 100) / 100 + 0.0);
    return text;
}

std::string Text(const std::string& text) {
    return text + ' ';
}
std::string Text(const tmpCollider& collider) {
    return Text(collider.name);
}
std::string Text(const TexCoord& coord) {
    return Text(coord.u) + Text(coord.v);
}
std::string Text(const Vector& v) {
    return Text(v.x) + Text(v.y) + Text(v.z);
}
// A quaternion and its negative are the same rotation, so comparing their four numbers could show
// a false difference. Where the x and y axes end up is the same for both, and it settles the third
// axis too.
std::string Text(const Quaternion& q) {
    return Text(q * xaxis) + Text(q * yaxis);
}

// An overload for a new element type has to stand above this template. Declared further down in
// this unnamed namespace, it wouldn't be found by the call in the loop.
template <std::ranges::range Range>
std::string Text(const Range& range) {
    // The brackets keep an empty list visible, as "[ ] ", and show where nested lists end.
    std::string text = "[ ";
    for (const auto& element : range)
        text += Text(element);
    return text + "] ";
}

// At least one value is needed, as a fold over + can't be empty. Line("pin", 1, 2.5) gives "pin: 1
// | 2.5 | " and a line break.
template <class... Values>
std::string Line(const std::string& label, const Values&... values) {
    return label + ": " + ((Text(values) + "| ") + ...) + '\n';
}

// Lists the weight and bone of each place in use, and whether the bone map leads back to the same
// palette slot. Bones are named by their entry in the palette, so the order of the palette doesn't
// show.
std::string BonesOf(const MdlNodeSkin& skin, int vertex) {
    const auto weights = VertexValue<std::array<float, 4>>(skin, vertex, SkinStream, skin.m_weightsOffset);
    const auto indices =
        VertexValue<std::array<int16_t, 4>>(skin, vertex, SkinStream, skin.m_boneIndexOffset);
    // A stored index advances by three for each slot, and starts at 18 in the stream layout: there
    // 24 means slot (24 - 18) / 3 = 2.
    const int firstIndex = skin.m_streamLayout ? 18 : 0;
    std::string text;
    for (int place = 0; place < 4; ++place) {
        const int slot = (indices[place] - firstIndex) / 3, bone = skin.m_bonePalette[slot];
        if (weights[place] != 0)
            text += Text(weights[place]) + Text(bone) + Text(skin.m_boneMap[bone] == slot);
    }
    return text;
}

// Describes a vertex by its values and leaves out its number, so a renumbered mesh reads the same.
// The optional components are read only if the mesh has them, because their offsets mean nothing
// otherwise.
std::string VertexOf(MdlNodeTriMesh& mesh, int vertex) {
    const MeshVertices vertices(mesh);
    const MeshComponentOffsets& offsets = mesh.m_offsets;
    std::string text = Text(vertices.Position(vertex)) + Text(vertices.Normal(vertex));
    text += Text(VertexValue<TexCoord>(mesh, vertex, TexCoordStream, offsets.texCoords[0]));
    if (mesh.HasComponent(VertexComponent::TexCoord1))
        text += Text(VertexValue<TexCoord>(mesh, vertex, ExtraStream, offsets.texCoords[1]));
    if (mesh.HasComponent(VertexComponent::Color))
        text += Text(VertexValue<uint32_t>(mesh, vertex, ExtraStream, offsets.color));
    if (mesh.HasComponent(VertexComponent::Alpha))
        text += Text(VertexValue<float>(mesh, vertex, ExtraStream, offsets.alpha));
    if (const MdlNodeSkin* skin = mesh.AsMdlNodeSkin())
        text += BonesOf(*skin, vertex);
    return text;
}

std::string Sorted(const std::multiset<std::string>& lines) {
    std::string text;
    for (const std::string& line : lines)
        text += line;
    return text;
}

std::string MeshFacts(MdlNodeTriMesh& m) {
    // A multiset keeps duplicates, so a triangle that is stored twice is also written twice.
    std::multiset<std::string> lines;
    const std::span<const uint16_t> indices = MeshIndices(m).All();
    // The number of indices must be a multiple of three. Corners keep their order, so a triangle
    // with reversed winding gives another line.
    for (size_t first = 0; first < indices.size(); first += 3)
        lines.insert(Line("triangle", VertexOf(m, indices[first]), VertexOf(m, indices[first + 1]),
                          VertexOf(m, indices[first + 2])));
    for (const MaxFace& face : m.m_faces) {
        std::vector<Vector> corners;
        // An AABB node has its own list of positions for its faces to index, so its corners come
        // from there and not from the vertices.
        for (const int vertex : face.vertices)
            corners.push_back(m.IsMdlNodeAABB() ? m.AsMdlNodeAABB()->m_positions[vertex]
                                                : MeshVertices(m).Position(vertex));
        lines.insert(Line("face", corners, face.normal, face.distance, face.surface));
    }
    return FACTS(m.m_boxMin, m.m_boxMax, m.m_radius, m.m_average, m.m_vertexCount, m.m_componentMask) +
           FACTS(m.transparencyhint, m.m_flags, m.shadow, m.texture1, m.uvdirection, m.materialID) +
           FACTS(m.m_nMaterialGroupID, m.selfillumcolor, m.alpha, m.m_fTextureWCoord) + Sorted(lines);
}

// Writes a box before its left and right subtrees. A missing child adds nothing, which also ends
// the recursion.
std::string BoxFacts(const AABB* box) {
    return !box ? ""
                : FACTS(box->min, box->max, box->faceIndex, box->splitFlags) + BoxFacts(box->left.get()) +
                      BoxFacts(box->right.get());
}

std::string ClothFacts(const MdlNodeCloth& c) {
    // Vertex numbers are replaced by rest positions, which stay the same however the vertices are
    // numbered. The two ends of a link do keep their order.
    const List<Vector>& at = c.m_restPositions;
    std::multiset<std::string> lines;
    for (const auto& link : c.fixedconstraints)
        lines.insert(Line("fixed", at[link.a], at[link.b], link.restDistance));
    for (const auto& link : c.movableconstraints)
        lines.insert(Line("movable", at[link.a], at[link.b], link.restDistance));
    for (const auto& pin : c.attachments)
        lines.insert(Line("pin", at[pin.vertex], pin.offset, pin.nodeName));
    for (const auto& [triple] : c.m_normalTriples)
        lines.insert(Line("triple", at[triple[0]], at[triple[1]], at[triple[2]]));
    for (const int vertex : c.m_uniqueVertices)
        lines.insert(Line("unique", at[vertex], c.m_facesOfVertex[vertex], c.m_vertexForces[vertex]));
    return FACTS(c.friction, c.gravity, c.collisionvolumes, c.accuracy, c.windmultiplier,
                 at[c.m_centerVertex]) +
           Sorted(lines);
}

std::string LightFacts(const MdlNodeLight& l) {
    return FACTS(l.flareradius, l.flaresizes, l.flarepositions, l.flarecolorshifts, l.texturenames,
                 l.m_textures.count) +
           FACTS(l.lightpriority, l.ambientonly, l.nAffectType, l.shadow, l.flarehitcheck, l.fadingLight,
                 l.nSceneAmbientOnly) +
           FACTS(l.color, l.shadowcolor, l.rimlightColor, l.radius, l.shadowradius, l.verticaldisplacement) +
           FACTS(l.multiplier, l.shadowfadestart, l.shadowfadeend, l.shadowalpha);
}

std::string EmitterFacts(const MdlNodeEmitter& e) {
    std::string text =
        FACTS(e.deadspace, e.blastRadius, e.blastLength, e.numBranches, e.controlptsmoothing, e.xgrid,
              e.ygrid) +
        FACTS(e.spawntype, e.update, e.render, e.blend, e.texture, e.chunkName, e.twosidedtex, e.loop) +
        FACTS(e.renderorder, e.m_bFrameBlending, e.nDetonateCode, e.fInitialRandomRotation) +
        FACTS(e.batchpositions, e.m_flags, e.m_values.detonate);
    // An entry points to a number or to a vector of m_values, and one with neither is passed over.
    // Both branches become text first, because the conditional needs a common type.
    for (const EmitterValueField& field : EmitterValueFields())
        if (field.number || field.vector)
            text += Line(field.keyword,
                         field.number ? Text(e.m_values.*field.number) : Text(e.m_values.*field.vector));
    return text;
}

std::string KeyFacts(MdlNodeAnim& node) {
    std::string text = FACTS(node.m_drivenTypeId, node.visemeindex, node.m_keyTimes);
    for (GenericController& c : node.m_controllers) {
        // A key may take several slots, so three keys of four slots each span twelve values from
        // m_firstValue on.
        const std::span slots(&node.m_keyValues[c.m_firstValue], c.m_keyCount * c.SlotsPerKey());
        const bool packed = c.Kind() == KeyKind::Quaternion64Bit;
        text += Line("controller", static_cast<int>(c.ResolveTarget(node.m_drivenTypeId)),
                     static_cast<int>(c.m_base), c.m_type, c.m_keyCount, c.m_firstTime,
                     packed ? "" : Text(slots));
        // A packed rotation fills two slots whose bits aren't meaningful as separate numbers. Each
        // pair is unpacked instead, so four slots give two "rotation" lines.
        for (size_t slot = 0; packed && slot < slots.size(); slot += 2)
            text += Line("rotation", UncompressQuaternion64Bit(slots[slot], slots[slot + 1]));
    }
    return text;
}

// The first cast that succeeds decides. Kinds without facts of their own give an empty text, and
// what meshes or collision volumes have in common is added by NodeFacts.
std::string KindFacts(MdlNode& node) {
    if (const auto* light = node.AsMdlNodeLight())
        return LightFacts(*light);
    if (const auto* emitter = node.AsMdlNodeEmitter())
        return EmitterFacts(*emitter);
    if (const auto* cloth = node.AsMdlNodeCloth())
        return ClothFacts(*cloth);
    // The weights aren't here: they come with each vertex, through MeshFacts, VertexOf and
    // BonesOf.
    if (const auto* s = node.AsMdlNodeSkin())
        return FACTS(s->m_boneMap.count, s->m_referencePositions, s->m_referenceOrientations);
    if (const auto* w = node.AsMdlNodeAABB())
        return FACTS(w->m_lightmapCoords, w->puddlefaces) + BoxFacts(w->aabb.get());
    if (const auto* t = node.AsMdlNodeWeaponTrail())
        return FACTS(t->m_points, t->m_texCoords, t->m_normals, t->m_bAdditiveBlend, t->m_bSplines) +
               FACTS(t->m_fTaper, t->m_fSegmentInterval, t->m_fSegmentLife, t->m_fMinDeltaT);
    if (const auto* r = node.AsMdlNodeReference())
        return FACTS(r->refModel, r->reattachable, r->m_sStartAnimation, r->m_fRandomSpeed) +
               FACTS(r->m_fRandomStartTime, r->m_fScale, r->m_sLightmapPrefix);
    if (const auto* g = node.AsMdlNodeGob())
        return FACTS(g->m_bMoveGob, g->m_bBillBoardGob, g->m_vBillBoardAxis) +
               FACTS(g->m_fFrictionMultiplier, g->m_fAccuracyMultiplier, g->m_fGravityMultiplier);
    if (const auto* b = node.AsMdlNodeDanglyBone())
        return FACTS(b->m_fLength, b->m_fMass, b->m_fRadius, b->m_fDampening, b->m_fConstraintAngle,
                     b->m_constraintSine) +
               FACTS(b->m_fDampeningVariance, b->m_inverseMass, b->m_bLocalCollisions) +
               FACTS(b->m_vLocalGravity, b->m_vGlobalGravity, b->m_lCollisionVolumes);
    if (const auto* capsule = node.AsMdlNodeCollisionCapsule())
        return FACTS(capsule->m_vPointB);
    if (const auto* lozenge = node.AsMdlNodeCollisionLozenge())
        return FACTS(lozenge->m_vPointB, lozenge->m_vPointC);
    return "";
}

std::string NodeFacts(MdlNode& node) {
    // The number of children makes the nesting readable without indentation, since the children
    // follow their parent directly.
    std::string text = Line("node", std::string(node.TranslateNodeName()), node.m_typeId, node.m_nodeNumber,
                            node.m_children.count);
    // A node of an animation has keys to show in place of a resting position, orientation and
    // kind.
    if (MdlNodeAnim* animated = node.AsMdlNodeAnim())
        text += KeyFacts(*animated);
    else
        text += FACTS(node.position, node.orientation, node.scale, node.maxanimdistance) + KindFacts(node);
    if (MdlNodeTriMesh* mesh = node.AsMdlNodeTriMesh())
        text += MeshFacts(*mesh);
    if (const auto* c = node.AsMdlNodeCollision())
        text +=
            FACTS(c->m_vPointA, c->m_fRadius, c->m_fClothRadius, c->collidewithroomsonly, c->blocklensflares);
    for (MdlNode* child : node.m_children)
        text += NodeFacts(*child);
    return text;
}

} // namespace

// The model must have a root, and so must each of its animations, as they are dereferenced
// unchecked.
std::string Describe(Model& model) {
    std::string text =
        FACTS(model.m_name, model.m_nodeCount, model.bmin, model.bmax, model.radius, model.m_hasAnimatedUVs) +
        FACTS(model.m_flags, model.m_fog, model.m_defaultShadowMode, model.m_animationScale) +
        NodeFacts(*model.m_root);
    for (const auto& a : model.m_animations) {
        text += FACTS(a->m_name, a->length, a->transtime, a->isGobAnimation, a->sensitive, a->animroot);
        for (const AnimationEventKey& event : a->m_events)
            text += FACTS(event.time, event.name, event.value);
        text += NodeFacts(*a->m_root);
    }
    return text;
}
