#pragma once

// Finds where rays meet triangles, through a tree of bounding boxes. Any number of threads may ask at once.

#include "kit/shapes/Space.h"

#include <optional>
#include <vector>

namespace kit::shapes {

class RayTree {
public:
    struct Hit {
        uint32_t triangle; // its place among those given
        float distance;
        Vec2 weights; // of the second and the third corner
        bool fromBehind;
    };

    explicit RayTree(const std::vector<std::array<Vec3, 3>>& triangles);

    // The direction has length 1.
    std::optional<Hit> Nearest(Vec3 from, Vec3 direction, float reach) const;
    bool Blocks(Vec3 from, Vec3 to) const;

private:
    struct Face {
        Vec3 corner, toSecond, toThird;
        uint32_t index;

        Vec3 Middle() const { return corner + (toSecond + toThird) * (1.0f / 3); }
        void AddTo(Bounds& box) const;
        std::optional<Hit> Meet(Vec3 from, Vec3 direction, float reach) const;
    };
    struct Node {
        Bounds box;
        uint32_t first; // face of a leaf, or the first of two children
        uint32_t faces; // 0 unless it is a leaf
    };

    void Split(uint32_t node, int depth);
    std::optional<Hit> Trace(Vec3 from, Vec3 direction, float reach, bool anyWillDo) const;

    std::vector<Face> m_faces;
    std::vector<Node> m_nodes;
};

} // namespace kit::shapes
