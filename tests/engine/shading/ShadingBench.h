/*
 * Builds a running engine with a small square picture, a camera and a stock of textures, so that a
 * test can place a model and read the colour that comes out. Models and materials are first
 * written as resource files and then loaded by name. Pictures come from Shoot, which Middle and
 * Show build on, and the free functions at the end prepare meshes for ModelOf.
 */
#pragma once

// A scene with one of each kind of texture, seen from far above, and short ways to put meshes and lights in it.

#include "engine/backend/RenderSystem.h"
#include "engine/textures/CZypTexture.h"
#include "kit/formats/Material.h"
#include "kit/formats/Texture.h"
#include "pictures/PictureBench.h"
#include "tests/engine/support/SceneBench.h"
#include "tests/engine/support/TestModels.h"

inline testing::AssertionResult IsNear(Color actual, Color expected, int tolerance = 3) {
    return SamePicture(Picture(1, 1, expected), Picture(1, 1, actual), tolerance, false);
}

class ShadingBench : public SceneBench {
public:
    static constexpr int Side = 64;

    explicit ShadingBench(std::string_view settings = {})
        : SceneBench(Side, Side, settings) {
        for (const auto& [name, color] : std::map<std::string, uint32_t>{{"red", 0xFFC80000}, {"halfred", 0x80C80000},
                                                                         {"green", 0xFF00C800}, {"white", 0xFFFFFFFF},
                                                                         {"quarter", 0xFF404040}})
            AddTexture(name, {.pictures = {kit::PlainImage(2, 2, color)}});
        AddCube("blue", {0xFF0000C8, 0xFF0000C8, 0xFF0000C8, 0xFF0000C8, 0xFF0000C8, 0xFF0000C8});
        AddCube("compass", {East, West, North, South, Up, Down});
        AddBumps("level", 0, 0);
        LookDown();
        // Bloom would alter the drawn colours, which the tests compare with computed ones.
        RenderSystem::r_settings.m_bBloomLighting = false;
    }

    // The faces of the cube map "compass".
    static constexpr uint32_t East = 0xFFFF0000, West = 0xFF00FFFF, North = 0xFF00FF00, South = 0xFFFF00FF,
                              Up = 0xFF0000FF, Down = 0xFFFFFF00;
    static Color ColorOf(uint32_t texel) {
        return {static_cast<uint8_t>(texel >> 16), static_cast<uint8_t>(texel >> 8), static_cast<uint8_t>(texel)};
    }

    // The square from (-1, -1) to (1, 1) fills the picture, with +y at the top.
    void LookDown() {
        // The view runs along z, so the usual up vector, zaxis, would be parallel to it and leave
        // the turn undefined.
        Aim({0, 0, 20}, {}, yaxis);
        // Half of 5.7 degrees at a distance of 20 reaches 20 * tan(2.85) = 0.996, so the square's
        // edges meet the picture's.
        camera->SetViewAngle(5.7f);
    }

    void AddTexture(const std::string& name, const kit::Texture& texture) { AddResource(name + ".txb", kit::WriteTexture(texture)); }

    void AddCube(const std::string& name, std::array<uint32_t, 6> faces) {
        kit::Texture cube{.layout = kit::Texture::Layout::Cube};
        for (const uint32_t face : faces)
            cube.pictures.push_back(kit::PlainImage(4, 4, face));
        AddTexture(name, cube);
    }

    // A height field that rises at 45 degrees along u or v for a slope of 1, and falls for -1.
    void AddBumps(const std::string& name, int slopeU, int slopeV) {
        constexpr int side = 16;
        std::vector<uint32_t> texels;
        // A step of 5 times the scaling of 51 is 255, one full unit of height per texel. A single
        // slope of 1 gives greys from 128 to 203. The grey must stay within 0 and 255, or it
        // carries into the next channel when 0x010101 spreads it.
        for (int i = 0; i < side * side; ++i)
            texels.push_back(0xFF000000 | 0x010101 * (128 + 5 * (slopeU * (i % side) + slopeV * (i / side))));
        AddResource(name + ".tga", kit::WriteTga(kit::ImageOf(side, side, texels)));
        AddResource(name + ".txi", "isbumpmap 1\nbumpmapscaling 51\nmipmap 0\n");
    }

    Gob* Add(kit::Model model, const Vector& position = {}, int list = ObjectList_Ordinary) {
        AddModel(model);
        return AddObject(model.name.c_str(), position, list);
    }

    void AddModel(const kit::Model& model) {
        const kit::ModelFiles files = kit::WriteModel(model);
        AddResource(model.name + ".mdl", files.mdl);
        if (!files.mdx.empty())
            AddResource(model.name + ".mdx", files.mdx);
    }

    std::string NewName() { return "thing" + std::to_string(++m_made); }

    int32_t AddMaterial(const kit::Material& material) {
        // The number is both the file's name and the material's id. NewName shares the counter, so
        // a first ModelOf writes "1.mab" and calls its model "thing2".
        ++m_made;
        AddResource(std::to_string(m_made) + ".mab", kit::WriteMaterial(material, m_made));
        return m_made;
    }

    // A mesh with weights follows the node "bone".
    kit::Model ModelOf(kit::ModelMesh mesh, const kit::Material& material) {
        mesh.material = AddMaterial(material);
        return {.name = NewName(), .nodes = {{.name = "bone"}, {.name = "mesh", .content = mesh}}};
    }

    Gob* AddLight(kit::ModelLight light, const Vector& position) {
        light.fading = false;
        // The light's node gets OneNodeModel's default name, "mesh", by which tests find the part.
        kit::Model model = OneNodeModel(NewName(), light);
        model.flags = kit::Model::AlwaysProcessed;
        return Add(model, position);
    }

    // A second passes, so that whatever fades has arrived.
    Picture Shoot() {
        for (int frame = 0; frame < 2; ++frame)
            RenderFrame(1);
        return Read();
    }

    Color Middle() { return Shoot().At(Side / 2, Side / 2); }

    // The middle of the picture while the model is in it.
    Color Show(const kit::Model& model) {
        // The object is deleted on return, after Middle has rendered, so the next Show doesn't see
        // it.
        const std::unique_ptr<Gob> object(Add(model));
        return Middle();
    }

private:
    int32_t m_made = 0;
};

inline kit::ModelMesh Skinned(kit::ModelMesh mesh) {
    // Each vertex hangs on "bone" alone, so moving that node moves the whole mesh.
    mesh.weights.assign(mesh.positions.size(), {{"bone"}});
    return mesh;
}

inline kit::ModelMesh WithTangents(kit::ModelMesh mesh) {
    mesh.tangents = true;
    return mesh;
}

inline kit::ModelMesh WithLightmap(kit::ModelMesh mesh, std::string lightmap = "quarter") {
    // The lightmap lies on the mesh exactly as the texture does.
    mesh.texCoords[1] = mesh.texCoords[0];
    mesh.lightmap = std::move(lightmap);
    return mesh;
}
