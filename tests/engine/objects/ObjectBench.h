#pragma once

// The scene bench, with short ways from the kit's models to objects.

#include "core/math/Near.h"
#include "engine/backend/Dx9State.h"
#include "engine/objects/Gob.h"
#include "engine/objects/PartTriMesh.h"
#include "engine/support/SceneBench.h"
#include "engine/support/TestModels.h"
#include "kit/formats/Material.h"
#include "kit/formats/Texture.h"

inline const Quaternion QuarterTurnAboutZ(zaxis, HalfTurn / 2);

class ObjectBench : public SceneBench {
public:
    // Bloom would blur the pictures.
    explicit ObjectBench(int width = 64, int height = 64, const std::string& renderSettings = {})
        : SceneBench(width, height, "[Render]\nBloomLighting=0\n" + renderSettings) {}

    // A material of that id whose texture, of that name, has one colour (0xAARRGGBB).
    void AddPlainMaterial(uint32_t id, const std::string& texture, uint32_t color,
                          kit::Material material = {}) {
        AddResource(texture + ".tga", kit::WriteTga(kit::PlainImage(2, 2, color)));
        material.textures[0] = texture;
        Add(kit::MaterialResource(id, material));
    }

    // An object of the model in the scene.
    Gob* Make(const kit::Model& model, const Vector& position = {}) {
        Add(model);
        return AddObject(model.name.c_str(), position);
    }

    // At z = 0 the view reaches from -2 to 2 both ways, with x to the right and y upward.
    void LookDown() {
        camera->SetPosition({0, 0, 2});
        camera->SetViewAngle(90);
    }

    Picture Shoot() {
        RenderFrame();
        return Read();
    }

    // What the function draws through the camera, outside the scene's frame.
    Picture ShootAlone(const std::function<void()>& draw) {
        return Frame([&] {
            camera->SetupRenderTransforms();
            Dx9State::SetRenderState(D3DRS_CULLMODE, D3DCULL_CW);
            draw();
            camera->UnSetupRenderTransforms();
        });
    }
};

inline PartTriMesh* MeshOf(Gob* object, const char* name = "mesh") {
    return object->PartNamed(name)->AsPartTriMesh();
}

inline Vector WorldPositionOf(Gob* object, const char* part) {
    return object->PartNamed(part)->WorldPose().position;
}

// Runs the action whenever the object fires the event. The action must outlive the registration.
inline void On(Gob* object, ZyphraEvent event, std::function<void()>& action) {
    const auto run = [](CZypObject*, ZyphraEvent, void* user, void*) {
        (*static_cast<std::function<void()>*>(user))();
    };
    object->RegisterIDCallBack(run, event, &action, 0, true);
}
