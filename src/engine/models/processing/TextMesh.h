#pragma once

// The lists of a mesh that is read from model text, from its first line until it has been built.
//
// A raw vertex is an index of `positions`, and of `colors` and `alphas` where the mesh has them. Welding
// makes one processed vertex of all the corners of faces that agree in everything.

#include "engine/models/processing/VertexData.h"

#include <vector>

struct MaxFace_PostProcess {
    using Triple = std::array<int32_t, 3>;

    // Any set but 1, 2 and 3 means set 0.
    void SetTexIndices(int set, const Triple& indices) {
        texIndices[set > 0 && set < TextureSetCount ? set : 0] = indices;
    }

    Triple vertices{};
    Triple normals{};
    std::array<Triple, TextureSetCount> texIndices{};
    uint32_t smoothingGroups = 0; // Faces that share a bit share the normals of their common vertices.
    int32_t surface = 0;
};

// Three vertices, the smoothing groups, three texture indices of set 0, and the surface.
void Parse(const char* text, MaxFace_PostProcess& face);

struct MdlNodeTriMesh_PostProcess {
    static constexpr int Unused = -1;

    void SetHasTexIndices(int set) { indexedSets |= 1u << set; }
    bool HasTexIndices(int set) const { return indexedSets & 1u << set; }

    // Moves the lists of `texIndices` into the faces, and notes which sets the mesh has.
    void ConsolidateAsciiFaces();

    // A coordinate that its list lacks is 0.
    VertexData CornerOf(const MaxFace_PostProcess& face, int corner) const;

    // Unused for a number that is no raw vertex of any face.
    int ProcessedVertexOf(int rawVertex) const;

    // What the text gives.
    std::vector<Vector> positions;
    std::array<std::vector<Vector>, TextureSetCount> texCoords;
    std::vector<Vector> colors;
    std::vector<float> alphas;
    std::vector<MaxFace_PostProcess> faces;
    std::array<std::vector<Vector>, TextureSetCount> texIndices; // For each face; those of set 0 stand in it.
    bool lightmapRemapped = false;

    // What is derived.
    uint32_t indexedSets = 0;
    std::vector<Vector> normals;
    std::vector<VertexData> vertices;
    std::vector<int> rawOfVertex;          // The raw vertex of the corner that made each processed one.
    std::vector<int> vertexOfRaw;          // The processed vertex of the first corner that uses each raw one.
    std::vector<uint32_t> smoothingOfFace; // In step with the faces of the node.
};
