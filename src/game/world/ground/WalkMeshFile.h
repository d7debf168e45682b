#pragma once

// The files of walk meshes: a room's ground (.wok) and what a placeable puts in the way (.pwk). The format is
// described in kit/formats/Surfaces.h.

#include "core/math/Vector.h"

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

class ByteReader;

enum class WalkMeshKind { Room, Placeable };

// No coordinate of a walk mesh or of a grid lies farther from the origin than this.
inline constexpr float WorldLimit = 1e6f;

struct WalkMeshData {
    static constexpr int32_t NoWater = -1;
    static constexpr uint32_t LastRow = 0xFFFF;

    struct Face {
        std::array<uint32_t, 3> vertices;
        uint32_t row; // of the table of surface materials
        int32_t water;
    };
    static_assert(sizeof(Face) == 20);

    std::vector<Vector> vertices;
    std::vector<Face> faces;
    std::vector<float> waterHeights;
};

// Nothing when the file is cut short, an index points outside its table, or a number is out of range.
std::optional<WalkMeshData> ReadWalkMesh(ByteReader file, WalkMeshKind kind);

// False also for NaN.
bool IsInWorld(const Vector& point);
