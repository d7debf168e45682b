/*
 * Reads a tree of nodes from the lines of the current resource. A tree's field function receives
 * one line; when that line opens a node, ParseNode takes over, pulls the following lines itself up
 * to "endnode", and hands them to the new node. The node therefore needs its tree and its name
 * before its first field is read, while its material and post-processing wait until the last.
 * g_ModelParsingFlags carries the current node's name and sensitivity to code further down that
 * has no other access to them.
 */
#include "engine/models/text/ModelText.h"

#include "engine/materials/MaterialLibrary.h"
#include "engine/models/ModelRegistry.h"
#include "engine/models/processing/PostProcess.h"
#include "engine/resources/ZypResources.h"
#include "platform/text/Ascii.h"

namespace {

constexpr size_t MaxNodeNameLength = 63;

// Returns the base pointer, so that creators of different classes fit one function pointer type in
// the table.
template <class Node>
std::unique_ptr<MdlNode> NewNode() {
    return std::make_unique<Node>();
}

constexpr std::pair<std::string_view, std::unique_ptr<MdlNode> (*)()> NodeKinds[] = {
    {"camera", NewNode<MdlNodeCamera>},
    {"emitter", NewNode<MdlNodeEmitter>},
    {"light", NewNode<MdlNodeLight>},
    {"trimesh", NewNode<MdlNodeTriMesh>},
    {"cloth", NewNode<MdlNodeCloth>},
    {"reference", NewNode<MdlNodeReference>},
    {"aabb", NewNode<MdlNodeAABB>},
    {"skin", NewNode<MdlNodeSkin>},
    {"lightsaber", NewNode<MdlNodeWeaponTrail>},
    {"weapontrail", NewNode<MdlNodeWeaponTrail>},
    {"gob", NewNode<MdlNodeGob>},
    {"collisionsphere", NewNode<MdlNodeCollisionSphere>},
    {"collisioncapsule", NewNode<MdlNodeCollisionCapsule>},
    {"collisionlozenge", NewNode<MdlNodeCollisionLozenge>},
    {"danglybone", NewNode<MdlNodeDanglyBone>},
};

// The first match wins, and an unknown word still gives a plain node, so its block is read and its
// children find their parent.
std::unique_ptr<MdlNode> NewNodeOfKind(std::string_view word) {
    for (const auto& [name, create] : NodeKinds)
        if (EqualsIgnoringCase(word, name))
            return create();
    return NewNode<MdlNode>();
}

// In an animation the node of the named kind is made just for its type id. The MdlNodeAnim that
// replaces it keeps the id, which later decides what controller keywords it understands.
std::unique_ptr<MdlNode> NewNodeFor(MaxTree& tree, std::string_view kind) {
    std::unique_ptr<MdlNode> node = NewNodeOfKind(kind);
    if (tree.AsAnimation()) {
        auto animated = std::make_unique<MdlNodeAnim>();
        animated->m_drivenTypeId = node->m_typeId;
        node = std::move(animated);
    }
    node->m_tree = &tree;
    return node;
}

// An animation's node shares the name of the model's node.
void AssignName(MdlNode& node, const std::string& name) {
    Model* model = node.GetModel();
    if (!model)
        return;
    List<std::string>& names = model->m_nodeNames;
    // A model's node skips the search and adds its name even when it is a duplicate. An animation
    // searches from the end, so with "arm" at 1 and 4 it gets 4; a name it can't find is added.
    int index = node.m_tree->AsAnimation() ? names.count - 1 : -1;
    while (index >= 0 && !EqualsIgnoringCase(names[index], name))
        --index;
    if (index < 0) {
        index = names.count;
        names.Add(name);
    }
    node.m_nameIndex = static_cast<int16_t>(index);
}

// The end of the text closes the block just as "endnode" does.
void ReadFields(MdlNode& node) {
    while (const char* next = ZypResGetNextLine()) {
        // The line is copied because a list reads further lines into the same buffer.
        std::string line = SkipBlanks(next);
        if (line.starts_with("endnode"))
            return;
        node.ParseFieldDispatch(line.data());
    }
}

// In the text a material is named by its place among the materials of that text.
void ResolveMaterial(MdlNode& node) {
    MdlNodeTriMesh* mesh = node.AsMdlNodeTriMesh();
    if (!mesh || mesh->IsMdlNodeAABB() || !mesh->m_tree->AsModel() ||
        mesh->materialID == MdlNodeTriMesh::NoMaterial)
        return;
    // Turns the place into the library's id, so this must run once per node. When the lookup
    // fails, `materialID` keeps the place.
    mesh->m_material = g_pMaterialLibrary->GetLocalMaterial(mesh->materialID);
    if (mesh->m_material)
        mesh->materialID = static_cast<int32_t>(mesh->m_material->m_id);
}

// Tells the parsing context which node is being read.
struct NodeBlockScope {
    NodeBlockScope(MdlNode* node, const std::string& name) {
        g_ModelParsingFlags.m_node = node;
        g_ModelParsingFlags.m_nodeName = name;
    }
    // Runs when reading throws as well, so the context doesn't keep a pointer to a destroyed node.
    // Resetting the sensitivity stops one node's value from reaching the next.
    ~NodeBlockScope() {
        g_ModelParsingFlags.m_node = nullptr;
        g_ModelParsingFlags.m_nodeName.clear();
        g_ModelParsingFlags.m_nodeSensitivity = -1;
    }
};

// A new key goes before the keys of the same time.
void AddEvent(List<AnimationEventKey>& events, const char* text) {
    AnimationEventKey key;
    Parse(std::string(NextWord(text)).c_str(), key.time);
    key.name = NextWord(text).substr(0, MaxTree::MaxNameLength);
    std::sscanf(text, "%d", &key.value);
    // With events at 0.5 and 1.0, another one at 1.0 is inserted at index 1. Events of equal time
    // thus end up in the reverse order of their lines.
    const auto place =
        std::ranges::lower_bound(events, key.time, {}, &AnimationEventKey::time) - events.begin();
    events.Insert(std::move(key), static_cast<int>(place));
}

} // namespace

const char* AfterPrefix(const char* line, std::string_view keyword) {
    return std::string_view(line).starts_with(keyword) ? line + keyword.size() : nullptr;
}

const char* SkipBlanks(const char* line) {
    return line + std::strspn(line, " \t");
}

void ParseName(const char* line, std::string_view keyword, std::string& name, size_t maxLength) {
    if (ParseKeyword(line, keyword, name))
        name.resize(std::min(name.size(), maxLength));
}

// False also stands for another keyword or an unreadable word; a caller that must tell these from
// a real "false" needs a second test.
bool SaysTrue(const char* line, std::string_view keyword) {
    bool value = false;
    ParseKeyword(line, keyword, value);
    return value;
}

MdlNode* ParseNode(const char* text, MaxTree* tree) {
    std::unique_ptr<MdlNode> created = NewNodeFor(*tree, NextWord(text));
    const std::string name(NextWord(text).substr(0, MaxNodeNameLength));
    const NodeBlockScope scope(created.get(), name);
    AssignName(*created, name);
    ReadFields(*created);
    // The node is still owned here, so the throw destroys it. Past this point the tree owns it,
    // and the pointer that is returned must not be deleted by the caller.
    if (!created->m_parent && tree->m_root != created.get())
        throw 0;

    // Its "parent" line has handed the node to the tree.
    MdlNode* node = created.release();
    // Needs the `materialID` that the fields have just set, and comes before post-processing so
    // that the node's own pass sees the resolved material.
    ResolveMaterial(*node);
    node->m_nodeNumber = static_cast<int16_t>(tree->m_nodeCount++);
    if (!disablepostprocessing)
        node->PostProcessDispatch(NodePass, nullptr);
    return node;
}

int MaxTree::InternalParseField(char* line) {
    if (const char* text = AfterPrefix(line, "node"))
        ParseNode(text, this);
    return 1;
}

int Model::InternalParseField(char* line) {
    ParseKeyword(line, "radius", radius);
    ParseKeyword(line, "bmin", bmin);
    ParseKeyword(line, "bmax", bmax);
    return MaxTree::InternalParseField(line);
}

int Animation::InternalParseField(char* line) {
    // A word stands before the number here: "animlength walk 2.5" skips "walk" and sets 2.5. The
    // plain "length" below has no such word.
    if (const char* text = AfterPrefix(line, "animlength")) {
        NextWord(text);
        Parse(text, length);
    }
    if (const char* text = AfterPrefix(line, "event"))
        AddEvent(m_events, text);
    ParseKeyword(line, "length", length);
    ParseKeyword(line, "transtime", transtime);
    ParseName(line, "animroot", animroot);
    ParseKeyword(line, "isGobAnimation", isGobAnimation);
    ParseKeyword(line, "sensitive", sensitive);
    return MaxTree::InternalParseField(line);
}

int MaxTreeParseField(MaxTree* tree, char* line) {
    return tree->InternalParseField(line);
}

// The tree must really be a model, since the result of AsModel is used without a test; the same
// goes for animations below.
int ModelParseField(MaxTree* tree, char* line) {
    return tree->AsModel()->InternalParseField(line);
}

int AnimationParseField(MaxTree* tree, char* line) {
    return tree->AsAnimation()->InternalParseField(line);
}
