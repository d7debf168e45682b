#pragma once

// A scene bench that looks straight down on the origin from a height of 8, with +y at the top of the picture.
// On the ground (z = 0) the picture shows -8 to 8, with four pixels to the unit.

#include "engine/backend/BufferPools.h"
#include "engine/backend/RenderSettings.h"
#include "engine/models/ModelRegistry.h"
#include "engine/objects/Part.h"
#include "engine/scene/CZypRoom.h"
#include "engine/textures/CZypTextureBasic.h"
#include "kit/formats/Containers.h"
#include "kit/formats/Material.h"
#include "kit/formats/Texture.h"
#include "tests/engine/support/SceneBench.h"
#include "tests/engine/support/TestModels.h"

#include <gtest/gtest.h>

#include <map>

inline constexpr Color Black{0, 0, 0}, Red{255, 0, 0}, Green{0, 255, 0}, Blue{0, 0, 255};

// The ids of materials that aren't lit. The glass is blue and half transparent.
enum Paint : int32_t { RedPaint = 1, GreenPaint, BluePaint, Glass, FirstFreePaint };

class Stage : public SceneBench {
public:
    explicit Stage(int width = 64, int height = 64)
        : SceneBench(width, height) {
        doframebuffer = 0;
        camera->SetViewAngle(90);
        Aim({0, 0, 8}, {}, yaxis);
        AddPaint(RedPaint, 0xFFFF0000);
        AddPaint(GreenPaint, 0xFF00FF00);
        AddPaint(BluePaint, 0xFF0000FF);
        AddPaint(Glass, 0x800000FF, {.blending = kit::Blending::Alpha});
    }

    void AddTexture(const std::string& name, uint32_t argb) {
        AddResource(name + ".txb", kit::WriteTexture({.pictures = {kit::PlainImage(4, 4, argb)}}));
    }

    void AddPaint(int32_t id, uint32_t argb, kit::Material material = {}) {
        material.textures[0] = "paint" + std::to_string(id);
        AddTexture(material.textures[0], argb);
        Add(kit::MaterialResource(id, material));
    }

    // The model can be had only while the room's resource image is open.
    void AddRoomImage(const kit::Model& room) {
        AddFile("Data/" + room.name + "-a.rim", kit::WriteResourceImage(kit::ModelResources(room)));
    }

    bool IsImageOpen(const std::string& room) {
        return resources.GetResourceImageFileState(("HD0:\\Data\\" + room + "-a").c_str()) !=
               CExoResMan::NoImage;
    }

    Gob* Place(const kit::Model& model, const Vector& position = {}, int list = ObjectList_Ordinary) {
        Add(model);
        return AddObject(model.name.c_str(), position, list);
    }

    CZypRoom* PlaceRoom(const kit::Model& model, const Vector& position = {}) {
        Add(model);
        return AddRoom(model.name.c_str(), position);
    }

    // What the latest frame shows at this point of the ground.
    Color ColorOver(float x, float y) const { return Read().At(32 + 4 * x, 32 - 4 * y); }
};

// A square floor around the origin with its walk mesh.
inline kit::Model FloorRoom(std::string name, int32_t material, float halfSide = 4) {
    return {.name = std::move(name),
            .nodes = {{.name = "floor", .content = kit::QuadMesh(halfSide, material)},
                      {.name = "walk", .content = LevelGround(halfSide)}}};
}

inline kit::Emitter Fountain(uint32_t flags = 0) {
    return {.texture = "paint1",
            .values = {{"birthrate", 20},
                       {"lifeExp", 1},
                       {"velocity", 1},
                       {"sizeStart", 1},
                       {"sizeEnd", 1},
                       {"alphaStart", 1},
                       {"alphaEnd", 1}},
            .flags = flags};
}

// How many of each kind of thing the engine holds.
inline std::map<std::string, size_t> TakeCensus() {
    return {{"models", Models().count},
            {"objects", gobs.count},
            {"parts", countpart},
            {"pools", ZypDirectX::RequestPoolManager::GetRef().CountPools()},
            {"textures",
             CZypTextureBasic::m_StaticTextureList.count + CZypTextureBasic::m_DynamicTextureList.count}};
}

inline testing::AssertionResult IsAbout(Color expected, Color actual, int tolerance = 3) {
    if (std::max({std::abs(expected.r - actual.r), std::abs(expected.g - actual.g),
                  std::abs(expected.b - actual.b)}) <= tolerance)
        return testing::AssertionSuccess();
    return testing::AssertionFailure() << actual << " instead of " << expected;
}

inline testing::AssertionResult IsAbout(const Vector& expected, const Vector& actual,
                                        float tolerance = 1e-3f) {
    if (magnitude(expected - actual) <= tolerance)
        return testing::AssertionSuccess();
    return testing::AssertionFailure() << actual.x << ", " << actual.y << ", " << actual.z << " instead of "
                                       << expected.x << ", " << expected.y << ", " << expected.z;
}
