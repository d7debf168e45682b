// The fields of meshes in the model text. Their lists wait in the mesh's text record until its block ends.

#include "engine/models/processing/PostProcess.h"
#include "engine/models/processing/TextMesh.h"
#include "engine/models/text/ModelText.h"
#include "engine/resources/ZypResources.h"

namespace {

constexpr size_t MaxTextureNameLength = 15;

// These setters take the value, so unlike an emitter's flags these can be cleared by a line.
constexpr std::pair<std::string_view, void (MdlNodeTriMesh::*)(bool)> MeshFlagKeywords[] = {
    {"lightmapped", &MdlNodeTriMesh::SetIsLightMapped},
    {"m_bIsBackgroundGeometry", &MdlNodeTriMesh::SetIsBackgroundGeometry},
    {"beaming", &MdlNodeTriMesh::SetIsBeaming},
    {"render", &MdlNodeTriMesh::SetIsMarkedRenderable},
};

void ParseFlags(const char* line, MdlNodeTriMesh& mesh) {
    for (const auto& [keyword, set] : MeshFlagKeywords) {
        // A word that is neither true nor false leaves both as they are.
        bool unlessFalse = true;
        ParseKeyword(line, keyword, unlessFalse);
        // The two reads start from opposite defaults and agree only when a word was understood. A
        // word for "false" makes the first one false and clears the flag; a word for "true" makes
        // both true and sets it. Otherwise they stay true and false, and nothing is called.
        if (!unlessFalse || SaysTrue(line, keyword))
            (mesh.*set)(unlessFalse);
    }
    if (int shadow = mesh.shadow; ParseKeyword(line, "shadow", shadow))
        mesh.shadow = static_cast<uint8_t>(shadow);
}

// "animateuv" has to come before "uvdirection", which is ignored until the mesh has the animation
// info. A zero doesn't take the info away. The direction is read as a vector, and its third number
// is dropped.
void ParseUVAnimation(const char* line, MdlNodeTriMesh& mesh) {
    if (int animated = 0; ParseKeyword(line, "animateuv", animated) && animated != 0)
        mesh.SetHasUVAnimInfo(true);
    Vector direction{mesh.uvdirection.u, mesh.uvdirection.v, 0};
    if (mesh.HasUVAnimInfo() && ParseKeyword(line, "uvdirection", direction))
        mesh.uvdirection = {direction.x, direction.y};
}

// Reading a list also consumes the lines of its elements, so the next line that the node sees is
// the one after the list.
void ParseLists(char* line, MdlNodeTriMesh_PostProcess& lists) {
    ParseKeyword(line, "verts", lists.positions);
    ParseKeyword(line, "tverts", lists.texCoords[0]);
    ParseKeyword(line, "tverts1", lists.texCoords[1]);
    ParseKeyword(line, "tverts2", lists.texCoords[2]);
    ParseKeyword(line, "tverts3", lists.texCoords[3]);
    ParseKeyword(line, "texindices1", lists.texIndices[1]);
    ParseKeyword(line, "texindices2", lists.texIndices[2]);
    ParseKeyword(line, "texindices3", lists.texIndices[3]);
    ParseKeyword(line, "colors", lists.colors);
    ParseKeyword(line, "vertexalphas", lists.alphas);
    ParseKeyword(line, "faces", lists.faces);
}

// When lightmaps have been packed into a larger picture, a table of the old name tells the new name and, for
// each coordinate, a scale, two offsets and a divisor.
void RemapLightmap(std::string& textureName, std::vector<Vector>& coords) {
    // While the table is open, the line reader gives its lines instead of those of the model text;
    // the scope must end before the node's block goes on. Without a table, name and coordinates
    // stay as they are.
    const ScopedResource table(ZypResGet(textureName.c_str(), ".lmt"));
    if (!table)
        return;
    std::vector<int> numbers;
    textureName.clear();
    while (const char* next = ZypResGetNextLine()) {
        std::string line = SkipBlanks(next);
        ParseKeyword(line.data(), "tverts1offset", numbers);
        if (const char* text = ValueOf(line.c_str(), "texture1"))
            textureName = NextWord(text).substr(0, MaxTextureNameLength);
    }

    constexpr size_t NumbersPerCoord = 4;
    // Guards the indexing below, which takes four numbers for each coordinate.
    if (numbers.size() != NumbersPerCoord * coords.size())
        return;
    for (size_t index = 0; index < coords.size(); ++index) {
        const auto number = [&](size_t place) {
            return static_cast<float>(numbers[NumbersPerCoord * index + place]);
        };
        // A coordinate of 0.5 with the numbers 128, 64, 0 and 512 becomes (64 + 64) / 512 = 0.25
        // in x. A divisor of zero leaves that coordinate unchanged.
        const Vector scaled = coords[index] * number(0) + Vector{number(1), number(2), 0};
        if (const float divisor = number(3); divisor != 0)
            coords[index] = {scaled.x / divisor, scaled.y / divisor, scaled.z / divisor};
    }
}

} // namespace

void MdlNodeTriMesh::InternalParseField(char* line) {
    // Created with the first field, so the lists outlive the single line and gather over the whole
    // block.
    if (!m_textRecord)
        m_textRecord = std::make_unique<MdlNodeTriMesh_PostProcess>();
    MdlNodeTriMesh_PostProcess& lists = *m_textRecord;

    ParseKeyword(line, "materialID", materialID);
    if (!disablepostprocessing) {
        ParseLists(line, lists);
        ParseFlags(line, *this);
        ParseUVAnimation(line, *this);
        ParseName(line, "texture1", texture1, MaxTextureNameLength);
        ParseKeyword(line, "transparencyhint", transparencyhint);
        ParseKeyword(line, "selfillumcolor", selfillumcolor);
        ParseKeyword(line, "alpha", alpha);
        ParseKeyword(line, "m_fTextureWCoord", m_fTextureWCoord);
        ParseKeyword(line, "m_nMaterialGroupID", m_nMaterialGroupID);
    }
    // The name and the coordinates may come in either order, so this is tested after every line.
    // The flag is set last in the chain, once both are there. It stops a later line from looking
    // up the new name and scaling the coordinates again.
    if (!texture1.empty() && !lists.texCoords[1].empty() && !std::exchange(lists.lightmapRemapped, true))
        RemapLightmap(texture1, lists.texCoords[1]);
    MdlNode::InternalParseField(line);
}

void MdlNodeSkin::InternalParseField(char* line) {
    if (!disablepostprocessing) {
        ParseKeyword(line, "weights", weights);
        ParseKeyword(line, "boneconstantindices", boneconstantindices);
    }
    MdlNodeTriMesh::InternalParseField(line);
}

// The box on the "aabb" line is only the root; its subtrees are pulled from the lines that follow.
// "puddlefaces" is read even when post-processing is disabled.
void MdlNodeAABB::InternalParseField(char* line) {
    if (!disablepostprocessing)
        ParseKeyword(line, "aabb", aabb);
    ParseKeyword(line, "puddlefaces", puddlefaces);
    MdlNodeTriMesh::InternalParseField(line);
}

// None of these fields depends on post-processing. The two switches can be turned on by a line but
// not off.
void MdlNodeWeaponTrail::InternalParseField(char* line) {
    ParseKeyword(line, "m_fTaper", m_fTaper);
    ParseKeyword(line, "m_fSegmentInterval", m_fSegmentInterval);
    ParseKeyword(line, "m_fSegmentLife", m_fSegmentLife);
    ParseKeyword(line, "m_fMinDeltaT", m_fMinDeltaT);
    if (SaysTrue(line, "m_bAdditiveBlend"))
        EnableAdditiveBlend(true);
    if (SaysTrue(line, "m_bSplines"))
        EnableSplines(true);
    MdlNodeTriMesh::InternalParseField(line);
}

// Disabling post-processing skips the cloth's own fields, but the mesh's function still runs and
// reads the material and, through its base, the parent.
void MdlNodeCloth::InternalParseField(char* line) {
    if (!disablepostprocessing) {
        ParseKeyword(line, "friction", friction);
        ParseKeyword(line, "gravity", gravity);
        ParseKeyword(line, "movableconstraints", movableconstraints);
        ParseKeyword(line, "attachments", attachments);
        ParseKeyword(line, "fixedconstraints", fixedconstraints);
        ParseKeyword(line, "collisionvolumes", collisionvolumes);
        ParseKeyword(line, "accuracy", accuracy);
        ParseKeyword(line, "windmultiplier", windmultiplier);
    }
    MdlNodeTriMesh::InternalParseField(line);
}
