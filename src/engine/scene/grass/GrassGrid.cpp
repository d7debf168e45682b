/*
 * Sorts the grass faces of a room's walk mesh into square floor cells, and within a cell into one
 * bin for each material. InitGrassBins must size the grid first, since AddFacesToBins does nothing
 * on an empty one. Both take the cell size from BinSize, so Scene::binsize must not change between
 * them.
 */
#include "engine/scene/grass/GrassGrid.h"

#include "engine/models/MdlNodeMeshKinds.h"
#include "engine/objects/PartAABB.h"
#include "engine/scene/Scene.h"
#include "engine/scene/grass/CZypGrassInfo.h"
#include "engine/scene/grass/CZypTriangleBin.h"

namespace {

// On a larger floor the last cells take all that lies beyond them.
constexpr int MaxCellsPerSide = 256;

float BinSize() {
    return Scene::binsize > 0 ? Scene::binsize : DefaultGrassBinSize;
}

// A length of 25 with cells of 10 gives 3 cells, and a flat box still gets one.
int CellsAlong(float length) {
    return std::clamp(FloatToInt(std::ceil(length / BinSize())), 1, MaxCellsPerSide);
}

template <class Cell>
Cell& CellAt(List<Cell>& cells, float offset) {
    // The clamp keeps a corner on the far edge inside: offset 20 with two cells of 10 gives 2,
    // which becomes 1.
    return cells[std::clamp(FloatToInt(offset / BinSize()), 0, cells.count - 1)];
}

template <class Cell>
void MakeCells(List<Cell>& cells, int count) {
    cells.allocate(count);
    cells.count = count;
}

CZypTriangleBin& BinFor(int material, PartAABB* walkMesh, List<CZypTriangleBin*>& cell) {
    for (CZypTriangleBin* bin : cell)
        if (bin->GetMaterial() == material)
            return *bin;
    cell.Add(new CZypTriangleBin(walkMesh));
    return *cell[cell.count - 1];
}

} // namespace

void InitGrassBins(Vector min, Vector max, GrassGrid& grid) {
    grid = {};
    if (max.x < min.x || max.y < min.y)
        return;
    MakeCells(grid, CellsAlong(max.x - min.x));
    for (auto& column : grid)
        MakeCells(column, CellsAlong(max.y - min.y));
}

void Scene::AddFacesToBins(PartAABB* walkMesh, const Vector& origin, GrassGrid& grid) {
    if (grid.count == 0)
        return;
    const MdlNodeAABB& node = *walkMesh->WalkMeshNode();
    const Pose pose = walkMesh->WorldPose();
    for (const MaxFace& face : node.m_faces) {
        if (!ZypGrassMaterialInUse(face.surface))
            continue;
        const auto corner = [&](int i) { return pose.Apply(node.m_positions[face.vertices[i]]); };
        // The first corner alone picks the cell, so a face that spans several cells goes whole
        // into one bin.
        const Vector offset = corner(0) - origin;
        BinFor(face.surface, walkMesh, CellAt(CellAt(grid, offset.x), offset.y))
            .AddTriangle(face, corner(0), corner(1), corner(2));
    }
}
