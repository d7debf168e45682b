/*
 * Reads the faces of a text mesh, moves separate texture indices into them, and assembles the full
 * data of a corner for welding. ConsolidateAsciiFaces has to run before CornerOf, which sees just
 * the sets marked there.
 */
#include "engine/models/processing/TextMesh.h"

#include <cstdio>

namespace {

int32_t ToIndex(float number) {
    constexpr float Limit = 1e9f;
    // Negative numbers, NaN and those from 1e9 up become Unused, which also keeps the cast within
    // int32_t.
    return number >= 0 && number < Limit ? static_cast<int32_t>(number) : MdlNodeTriMesh_PostProcess::Unused;
}

} // namespace

void Parse(const char* text, MaxFace_PostProcess& face) {
    auto& [a, b, c] = face.vertices;
    auto& [s, t, u] = face.texIndices[0];
    // Scanning stops at the first field that doesn't parse; the rest keep their values.
    std::sscanf(text, "%d %d %d %u %d %d %d %d", &a, &b, &c, &face.smoothingGroups, &s, &t, &u,
                &face.surface);
}

void MdlNodeTriMesh_PostProcess::ConsolidateAsciiFaces() {
    if (!texCoords[0].empty())
        SetHasTexIndices(0);
    for (int set = 1; set < TextureSetCount; ++set) {
        if (texIndices[set].empty())
            continue;
        SetHasTexIndices(set);
        for (size_t face = 0; face < faces.size(); ++face) {
            // Needs a triple for each face in any set that isn't empty.
            const Vector& triple = texIndices[set][face];
            faces[face].SetTexIndices(set, {ToIndex(triple.x), ToIndex(triple.y), ToIndex(triple.z)});
        }
        texIndices[set].clear();
    }
}

VertexData MdlNodeTriMesh_PostProcess::CornerOf(const MaxFace_PostProcess& face, int corner) const {
    static constexpr Vector Missing{};
    const auto coord = [&](int set) -> const Vector* {
        if (!HasTexIndices(set))
            return nullptr;
        // As size_t, Unused turns into a huge number, so this one comparison catches it too.
        const auto index = static_cast<size_t>(face.texIndices[set][corner]);
        return index < texCoords[set].size() ? &texCoords[set][index] : &Missing;
    };
    const int raw = face.vertices[corner];
    return {positions[raw],
            normals[face.normals[corner]],
            coord(0),
            coord(1),
            coord(2),
            coord(3),
            colors.empty() ? nullptr : &colors[raw],
            alphas.empty() ? nullptr : &alphas[raw]};
}

int MdlNodeTriMesh_PostProcess::ProcessedVertexOf(int rawVertex) const {
    return rawVertex >= 0 && rawVertex < std::ssize(vertexOfRaw) ? vertexOfRaw[rawVertex] : Unused;
}
