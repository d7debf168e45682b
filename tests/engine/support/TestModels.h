#pragma once

// Small models for tests. kit::ModelResources turns one into its files; a mesh shows once the material of its
// id exists (kit::MaterialResource).

#include "kit/formats/Model.h"

// A root with one node below it.
inline kit::Model OneNodeModel(std::string name, kit::NodeContent content, std::string nodeName = "mesh") {
    return {.name = std::move(name), .nodes = {{.name = std::move(nodeName), .content = std::move(content)}}};
}

// The square from (-1, -1, 0) to (1, 1, 0), facing +z, as the node "mesh".
inline kit::Model QuadModel(std::string name, int32_t material = -1) {
    return OneNodeModel(std::move(name), kit::QuadMesh(1, material));
}

// A cube around the origin, as the node "mesh".
inline kit::Model BoxModel(std::string name, int32_t material = -1, float halfSide = 1) {
    const kit::Vec3 corner{halfSide, halfSide, halfSide};
    return OneNodeModel(std::move(name), kit::BoxMesh(-corner, corner, material));
}

// That square as the node "skin": its left edge follows the root, its right edge the node "bone" at (1, 0,
// 0). The animation "move" raises the bone by 2 in one second.
inline kit::Model SkinnedQuadModel(std::string name, int32_t material = -1) {
    kit::ModelMesh skin = kit::QuadMesh(1, material);
    for (const kit::Vec3& position : skin.positions)
        skin.weights.push_back({{position.x < 0 ? name : "bone"}});
    return {
        .name = std::move(name),
        .nodes = {{.name = "bone", .position = {1, 0, 0}}, {.name = "skin", .content = skin}},
        .animations = {{.name = "move", .tracks = {kit::PositionTrack("bone", {{0, {}}, {1, {0, 0, 2}}})}}}};
}

// Level ground at z = 0 around the origin, of cells × cells squares.
inline kit::WalkMesh LevelGround(float halfSide, int cells = 1, int32_t surface = 1) {
    kit::ModelMesh grid =
        kit::GridMesh({-halfSide, -halfSide, 0}, {2 * halfSide, 0, 0}, {0, 2 * halfSide, 0}, cells, cells);
    return {.positions = grid.positions, .indices = grid.indices, .surfaces = {surface}};
}

// A sheet of 1 × 1 that hangs down from its pinned upper edge, which runs from the origin along x.
inline kit::Cloth HangingCloth(int cells = 2, int32_t material = -1) {
    kit::Cloth cloth{.mesh = kit::GridMesh({}, {1, 0, 0}, {0, 0, -1}, cells, cells, material)};
    for (uint16_t vertex = 0; vertex <= cells; ++vertex)
        cloth.pinned.push_back(vertex);
    return cloth;
}
