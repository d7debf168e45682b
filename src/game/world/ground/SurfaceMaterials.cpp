/*
 * Turns the table of surface materials into flag arrays for the engine, and reads the flags back
 * to pack them with a row into one number. Mesh code keeps that number for each face and tests its
 * low bits; the last two functions choose which bits to ask for.
 */
#include "game/world/ground/SurfaceMaterials.h"

#include "core/formats/C2DA.h"
#include "engine/backend/Zyphra.h"
#include "game/world/ground/CWalkHitInfo.h"
#include "platform/text/Ascii.h"

#include <memory>

namespace {

// The four flags add up to 15 at most, so they never spill into the row: row 3, walkable, is 49,
// and 49 / 16 gives 3 again.
constexpr int MaterialsPerRow = 16;

std::unique_ptr<bool[]> ReadFlags(const C2DA& table, const char* column) {
    auto flags = std::make_unique<bool[]>(table.GetNumRows());
    for (int row = 0; row < table.GetNumRows(); ++row) {
        int value = 0;
        flags[row] = table.GetINTEntry(row, column, &value) && value != 0;
    }
    return flags;
}

} // namespace

void LoadSurfaceMaterials(const C2DA& table) {
    const int count = table.GetNumRows();
    const auto triggers = std::make_unique<bool[]>(count);
    int triggerRow = NoTriggerMaterial;
    for (int row = 0; row < count; ++row) {
        CExoString label;
        triggers[row] =
            table.GetCExoStringEntry(row, "Label", &label) && EqualsIgnoringCase(label.CStr(), "Trigger");
        // Where several rows are triggers, the last is the one handed over by number, but the
        // array marks them all.
        if (triggers[row])
            triggerRow = row;
    }
    ZypSetFaceMaterials(count, triggerRow, ReadFlags(table, "Walk").get(), ReadFlags(table, "Drivable").get(),
                        triggers.get(), ReadFlags(table, "FlareBlock").get(), nullptr);
}

int SurfaceMaterialOfRow(int row) {
    const auto flag = [row](ZyphraFaceMaterialProperty property, SurfaceFlag bit) {
        return ZypGetFaceMaterialFlag(row, property) ? bit : 0;
    };
    return row * MaterialsPerRow + flag(FaceWalkable, Surface_Walkable) +
           flag(FaceDrivable, Surface_Drivable) + flag(FaceBlocksFlares, Surface_BlocksFlares) +
           flag(FaceTrigger, Surface_Trigger);
}

int RowOfSurfaceMaterial(int material) {
    return material / MaterialsPerRow;
}

int GroundFlags(int walkable, int drivable) {
    return (walkable ? Surface_Walkable : 0) | (drivable ? Surface_Drivable : 0);
}

int PassableFlags(int blockingMask) {
    if (blockingMask == Blocking_None || blockingMask == Blocking_NoneWhileDriving)
        return AnySurface;
    // Blocking_Camera ends here too, with the same flag as a walker.
    return blockingMask == Blocking_NonDrivable ? Surface_Drivable : Surface_Walkable;
}
