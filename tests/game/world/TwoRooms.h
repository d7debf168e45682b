#pragma once

// A small area, with x to the east and y to the north.
//
// The yard is level, and reaches from (0, 0) to (10, 10). A wall without thickness stands at x = 5, from y = 0
// to y = 7. The terrace follows from x = 10 to 20: a step leads up to it, and it rises toward the north-east.
// The yard has a walk mesh file, and the terrace has its walk mesh in its model. Neither has a fence.

#include "core/formats/C2DA.h"
#include "engine/support/SceneBench.h"
#include "engine/support/TestModels.h"
#include "game/effects/CInterpManager.h"
#include "game/world/ground/SurfaceMaterials.h"
#include "game/world/rooms/IRoomSettingsReader.h"
#include "game/world/rooms/RoomSet.h"
#include "kit/formats/Layout.h"
#include "kit/formats/Surfaces.h"
#include "kit/formats/Table.h"

#include <gtest/gtest.h>

class TwoRooms : public testing::Test, public IRoomSettingsReader {
protected:
    enum Row { Wall = 0, Stone = 1, Wood = 2 };
    static constexpr float WallHeight = 2.5f;

    static float TerraceHeight(float x, float y) { return 0.3f + 0.1f * (x - 10) + 0.02f * y; }

    static void AddQuad(kit::WalkMesh& mesh, const std::array<kit::Vec3, 4>& corners, Row row) {
        for (const int corner : {0, 1, 2, 0, 2, 3}) {
            mesh.indices.push_back(static_cast<uint16_t>(mesh.positions.size()));
            mesh.positions.push_back(corners[corner]);
        }
        mesh.surfaces.insert(mesh.surfaces.end(), 2, row);
    }

    static kit::WalkMesh Yard() {
        kit::WalkMesh mesh{.surfaces = {}};
        AddQuad(mesh, {{{0, 0, 0}, {10, 0, 0}, {10, 10, 0}, {0, 10, 0}}}, Stone);
        AddQuad(mesh, {{{5, 0, 0}, {5, 7, 0}, {5, 7, WallHeight}, {5, 0, WallHeight}}}, Wall);
        return mesh;
    }

    static kit::WalkMesh Terrace() {
        const auto at = [](float x, float y) { return kit::Vec3{x - 10, y, TerraceHeight(x, y)}; };
        kit::WalkMesh mesh{.surfaces = {}};
        AddQuad(mesh, {at(10, 0), at(20, 0), at(20, 10), at(10, 10)}, Wood);
        AddQuad(mesh, {kit::Vec3{0, 10, 0}, kit::Vec3{}, at(10, 0), at(10, 10)}, Wood);
        return mesh;
    }

    TwoRooms() {
        bench.AddResource("surfaces.2da", kit::WriteTableText({{"Label", "Footstep", "Walk", "Drivable"},
                                                               {{"0", {"Wall", "", "0", "0"}},
                                                                {"1", {"Stone", "dust", "1", "1"}},
                                                                {"2", {"Wood", "", "1", "0"}}}}));
        bench.AddResource("two.lyt", kit::WriteLayout({{{"yard", 0, 0, 0}, {"terrace", 10, 0, 0}}}));
        bench.AddResource("yard.wok", kit::WriteSurfaces(Yard(), kit::SurfacesOf::Room));
        bench.AddResources(kit::ModelResources(OneNodeModel("yard", Yard())));
        bench.AddResources(kit::ModelResources(OneNodeModel("terrace", Terrace())));
        surfaces.SetResRef("surfaces");
        surfaces.Load2DArray();
        LoadSurfaceMaterials(surfaces);
    }

    // Tests add further files first.
    RoomSet& Load() {
        m_rooms = RoomSet::Load("two", *bench.scene);
        if (!m_rooms)
            throw std::runtime_error("The layout wasn't loaded");
        return *m_rooms;
    }

    CZypScene* RSRGetScene() override { return bench.scene.get(); }
    CZypCamera* RSRGetCamera() override { return bench.camera.get(); }
    CPlayerCreature* RSRGetPlayerCreature() override { return nullptr; }
    int RSRAllowFadingSettings() override { return 1; }
    CInterpManager& RSRGetInterpManager() override { return fades; }

    SceneBench bench;
    C2DA surfaces;
    CInterpManager fades;

private:
    std::unique_ptr<RoomSet> m_rooms;
};
