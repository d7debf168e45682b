#pragma once

// The vertices of a skin as the processor blends them, in whichever layout the skin was loaded.
//
// It reads the pools' copies in main memory, so it must not outlive a change of those pools.

#include "engine/models/MdlNodeMeshKinds.h"

#include <cstddef>

class SkinVertices {
public:
    struct Vertex {
        Vector position{}, normal{};
    };

    explicit SkinVertices(const MdlNodeSkin& skin);

    int Count() const { return m_count; }

    // The vertex under the first so many of its bones, as they stand in g_vbones.
    Vertex Blend(int vertex, int bones) const;

    // (0, 0) for a skin without texture coordinates.
    TexCoord FirstTexCoord(int vertex) const;

private:
    // One component of all vertices. It reads as zeros when the skin lacks it.
    struct Column {
        const std::byte* first = nullptr;
        size_t stride = 0;

        template <class T>
        T At(int vertex, int element = 0) const;
    };

    static Column ColumnOf(const MdlNodeSkin& skin, int stream, int offset);
    float WeightOf(int vertex, int bone) const;
    int PaletteRowOf(int vertex, int bone) const;

    int m_count;
    Column m_positions, m_normals, m_texCoords, m_weights, m_bones;
    bool m_shortWeights = false;
    bool m_byteBones = false;
    bool m_bonesAreRegisters = false; // otherwise they are rows of the palette
};
