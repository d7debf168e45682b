/*
 * Changes the materials of an object with three meshes and reads back which textures they end up
 * with. The changes are local to the object: the shared materials stay as they are, and
 * DeleteLocalMaterial brings them back. Further tests cover environment maps, the decision whether
 * an object counts as transparent, and the lightmaps of a referenced model.
 */
#include "ObjectBench.h"
#include "engine/materials/Material.h"
#include "engine/objects/PartTree.h"
#include "engine/textures/CZypTexture.h"

namespace {

// The meshes "a" and "b" share the material 1, which is red, and "c" has the green material 2 and group 9.
class ObjectMaterials : public testing::Test {
protected:
    ObjectMaterials() {
        bench.AddPlainMaterial(1, "red", 0xFFFF0000);
        bench.AddPlainMaterial(2, "green", 0xFF00FF00);
        bench.AddPlainMaterial(3, "blue", 0xFF0000FF);
        kit::ModelMesh grouped = kit::QuadMesh(1, 2);
        grouped.materialGroup = 9;
        object = bench.Make({.name = "three",
                             .nodes = {{.name = "a", .content = kit::QuadMesh(1, 1)},
                                       {.name = "b", .content = kit::QuadMesh(1, 1)},
                                       {.name = "c", .content = grouped}}});
    }

    // Asks for the material in effect, be it local or shared. Each name is followed by a space, so
    // the expected strings end in one.
    static std::string TexturesOf(Gob* object) {
        std::string names;
        for (const char* mesh : {"a", "b", "c"})
            names += std::string(MeshOf(object, mesh)->Material()->m_textures[0]->GetName()) + " ";
        return names;
    }

    template <class T>
    static List<T> ListOf(std::initializer_list<T> elements) {
        List<T> list;
        for (const T& element : elements)
            list.Add(element);
        return list;
    }

    ObjectBench bench;
    Gob* object;
};

TEST_F(ObjectMaterials, PropertiesGoToOneCopyOfEachSharedMaterial) {
    object->SetLocalMaterialProperty(MaterialProperty::CubeMultiplier, 0.5f);
    // 1.5 is not taken over, so the copy keeps the 0.5 set before.
    object->SetLocalMaterialProperty(MaterialProperty::CubeMultiplier, 1.5f);
    object->SetLocalMaterialProperty(MaterialProperty::DecalMultiplier, Vector{1, 0, 0});

    const CBaseMaterial* copy = MeshOf(object, "a")->m_localMaterial;
    ASSERT_NE(copy, nullptr);
    // Meshes that shared a material go on sharing its copy, so one change reaches both and "c"
    // gets another copy.
    EXPECT_EQ(copy, MeshOf(object, "b")->m_localMaterial);
    EXPECT_NE(copy, MeshOf(object, "c")->m_localMaterial);
    EXPECT_EQ(copy->CubeMultiplier, 0.5f);
    ExpectNear(copy->Diffuse, {1, 0, 0});
    // A new object of the same model still sees the untouched shared material.
    EXPECT_EQ(MeshOf(bench.AddObject("three"), "a")->Material()->CubeMultiplier, 0);
}

TEST_F(ObjectMaterials, EachWayOfReplacingChoosesItsMeshesAndCanBeUndone) {
    struct Case {
        std::function<bool()> change;
        const char* textures;
    };
    const Case cases[] = {
        {[&] { return object->ReplaceTexture("ignored", "blue") == 0; }, "blue blue blue "},
        {[&] { return object->ReplaceAllTextures("blue") == 0 && object->RestoreTexture(); },
         "red red green "},
        {[&] { return object->SetLocalMaterial(3u); }, "blue blue blue "},
        {[&] { return object->SetLocalMaterial(3u) && !object->SetLocalMaterial("missing"); },
         "red red green "},
        {[&] { return object->SetPartLocalMaterial("b", 3u) && !object->SetPartLocalMaterial("root", 3u); },
         "red blue green "},
        {[&] {
             // Material 1 stands twice in the list although there are only two names; "a" and "b"
             // still both become blue. The comma gives the case its true.
             return object->SetLocalMaterials(ListOf({1u, 1u, 2u}), ListOf({"3", "2"})), true;
         },
         "blue blue green "},
        {[&] {
             // These numbers are material groups, so only "c" with group 9 changes. Of the two
             // entries for 9 the later one, material 3, wins, and the missing material for group 4
             // makes the call return false without undoing that.
             return !object->SetOverrideMaterials(ListOf({9u, 9u, 4u}), ListOf({"1", "3", "missing"}));
         },
         "red red blue "},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(&c - cases);
        EXPECT_TRUE(c.change());
        EXPECT_EQ(TexturesOf(object), c.textures);
        // Undoes each kind of change, so the cases can share one object in any order.
        object->DeleteLocalMaterial();
        EXPECT_EQ(TexturesOf(object), "red red green ");
    }

    // The 77 has to vanish, as the list is filled afresh, and material 1 is named once although
    // two meshes use it.
    List<unsigned> ids = ListOf({77u});
    object->GetMaterialsList(ids);
    EXPECT_TRUE(std::ranges::equal(ids, std::array{1u, 2u}));
}

TEST_F(ObjectMaterials, AMissingEnvironmentMapKeepsTheOldOne) {
    ASSERT_TRUE(object->SetEnvironmentMap("blue"));
    EXPECT_TRUE(MeshOf(object, "c")->Material()->m_textures[0]->IsEnvironmentMapped());
    EXPECT_FALSE(object->SetEnvironmentMap("missing"));
    EXPECT_STREQ(object->m_environmentMap->GetName(), "blue");
    // "null" is no missing texture but the way to remove the map, and counts as success.
    EXPECT_TRUE(object->SetEnvironmentMap("null"));
    EXPECT_EQ(object->m_environmentMap, nullptr);
}

TEST_F(ObjectMaterials, TransparencyComesFromTheTextureThatThePathTakesItFrom) {
    using kit::Blending, kit::RenderPath;
    // Every texel has an alpha of 0x80, about one half.
    bench.AddResource("faint.txb", kit::WriteTexture({.pictures = {kit::PlainImage(2, 2, 0x80808080)}}));
    struct Case {
        kit::Material material;
        bool transparent;
    };
    // A faint texture alone is not enough: the blending has to be Alpha and the opacity not 0.
    // Glaze does not take its transparency from the first texture, and Fabric takes it from the
    // second.
    const Case cases[] = {
        {{.blending = Blending::Alpha, .textures = {"faint"}}, true},
        {{.blending = Blending::Alpha, .textures = {"red"}}, false},
        {{.blending = Blending::PunchThrough, .textures = {"faint"}}, false},
        {{.blending = Blending::Alpha, .textures = {"faint"}, .opacity1 = 0}, false},
        {{.renderPath = RenderPath::Glaze, .blending = Blending::Alpha, .textures = {"faint"}}, false},
        {{.renderPath = RenderPath::Fabric, .blending = Blending::Alpha, .textures = {"red", "faint"}}, true},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(&c - cases);
        bench.AddResource("trial.mab", kit::WriteMaterial(c.material));
        object->SetPartLocalMaterial("c", "trial");
        ZypTextureMakeCurrent();
        // The answer is worked out anew here, so the question has to come after it. "a" and "b"
        // stay opaque, which leaves "c" to decide.
        object->ProcessGob();
        EXPECT_EQ(object->ISRIsTransparent(), c.transparent);
    }

    char reason[64];
    MeshOf(object, "a")->m_alpha = 0.5f;
    // Asks about one mesh alone, whose own alpha suffices, and gets the reason as text.
    ASSERT_TRUE(PartHasTransparency(MeshOf(object, "a"), reason, sizeof reason));
    EXPECT_STREQ(reason, "partalpha = 0.500000");
}

TEST_F(ObjectMaterials, AReferenceCanAskForOtherLightmaps) {
    kit::ModelMesh wall = kit::QuadMesh(1, 1);
    wall.lightmap = "day_wall";
    bench.Add(OneNodeModel("wall", wall));
    // The prefix replaces the part before the underscore, so day_wall becomes eve_wall. The
    // reference makes an object of its own, which is found by the name of its model.
    bench.Make(OneNodeModel("house", kit::Reference{.model = "wall", .lightmapPrefix = "eve"}));
    EXPECT_STREQ(MeshOf(FindGob("wall"))->m_lightmap->GetName(), "eve_wall");
}

} // namespace
