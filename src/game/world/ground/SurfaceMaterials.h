#pragma once

// What the ground is made of. Each face of a walk mesh names a row of the table of surface materials.
//
// A face's material value is 16 times its row, plus the row's flags. The flags are kept by the engine, whose
// own hit tests use them too, so the table must be loaded before any walk mesh.

class C2DA;

enum SurfaceFlag : int {
    Surface_Walkable = 1,
    Surface_Drivable = 2,
    Surface_BlocksFlares = 4,
    Surface_Trigger = 8,
};

// As the flags that a test asks for, this lets every face count.
inline constexpr int AnySurface = 0;

// Who is knocked onto ground of this row falls out of the fight.
inline constexpr int RingOutSurface = 22;

// Hands the table's flags to the engine. The game calls it once, at start-up.
void LoadSurfaceMaterials(const C2DA& table);

// A row outside the table has no flags.
int SurfaceMaterialOfRow(int row);
int RowOfSurfaceMaterial(int material);

// The flags of which a face needs one to count as ground. With neither argument set, every face counts.
int GroundFlags(int walkable, int drivable);
// The flags of which a face needs one to let a body pass, for a BlockingMask (CWalkHitInfo.h).
int PassableFlags(int blockingMask);
