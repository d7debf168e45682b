/*
 * Checks how models are found by name, kept and let go. Models come from the resources of the
 * bench, from open files or straight from the constructor, and Models() shows what is kept. The
 * supermodel tests follow the links between models: what is inherited along them, who holds a
 * reference, and what is left once the last object is gone.
 */
#include "engine/backend/D3DRender.h"
#include "engine/models/ModelBench.h"
#include "engine/models/binary/IODispatcher.h"
#include "engine/objects/Gob.h"
#include "engine/textures/CZypTexture.h"
#include "kit/formats/Material.h"
#include "kit/formats/Texture.h"

TEST(ModelRegistry, KeepsNamesInOrderWithoutCaseAndEqualOnesAsTheyCame) {
    ModelBench bench;
    std::vector<std::unique_ptr<Model>> models;
    for (const char* name : {"Door", "ab", "door", "a_b", "zed", "DOOR"})
        models.push_back(std::make_unique<Model>(name));

    std::string names;
    for (const Model* model : Models())
        names += model->m_name + ' ';
    // Names compare in lower case: _ comes before b but after B, so upper case would put ab before
    // a_b. The three doors stay in the order they were made.
    EXPECT_EQ("a_b ab Door door DOOR zed ", names);

    const int reads = g_nModelsRead;
    EXPECT_EQ(models[3].get(), FindModel("A_B"));
    EXPECT_EQ(models[4].get(), FindModel("Zed"));
    for (const char* none : {"", "null", static_cast<const char*>(nullptr)})
        EXPECT_FALSE(FindModel(none));
    // Neither a model that is already kept nor an empty or null name may cause a read.
    EXPECT_EQ(reads, g_nModelsRead);
}

TEST(ModelRegistry, AModelOfAnotherInnerNameIsKeptOnceUnderThat) {
    ModelBench bench;
    bench.AddResource("crate01.mdl", kit::WriteModel({.name = "crate02"}).mdl);
    EXPECT_FALSE(FindModel("crate01"));
    EXPECT_FALSE(FindModel("crate01"));
    ASSERT_EQ(1, Models().count);
    EXPECT_EQ(Models()[0], FindModel("crate02"));
}

TEST(ModelRegistry, AModelFromOpenFilesYieldsToTheLoadedOneEvenWhenThatIsItsSupermodel) {
    ModelBench bench;
    kit::Model source = QuadModel("quad");
    const Model* loaded = bench.Load(source);
    source.supermodelName = "quad";
    const kit::ModelFiles files = kit::WriteModel(source);

    EXPECT_EQ(loaded, LoadModel(OpenBytes(files.mdl), OpenBytes(files.mdx), nullptr));
    EXPECT_EQ(1, Models().count);
    // The second copy names the loaded model as its supermodel, so any reference it took must be
    // given back when it is dropped.
    EXPECT_EQ(0, loaded->m_referenceCount);
}

TEST(Supermodels, AnAnimationIsInheritedOverTwoStepsAndAllGoesWithTheLastObject) {
    ModelBench bench;
    bench.Add(kit::MaterialResource(7, {.textures = {"stone"}}));
    bench.AddResource("stone.txb", kit::WriteTexture({.pictures = {kit::PlainImage(4, 4, 0xFF808080)}}));
    const kit::Model a = SkinnedQuadModel("a", 7);
    const kit::Model b{.name = "b", .nodes = {{.name = "bone"}}, .supermodel = &a};
    const kit::Model c{.name = "c",
                       .nodes = {{"mesh", kit::QuadMesh(1, 7)}, {.name = "bone", .position = {1, 0, 0}}},
                       .supermodel = &b};
    for (const kit::Model* model : {&a, &b, &c})
        bench.Add(*model);
    const auto counts = [&] {
        // An empty frame goes first, so that what a frame clears up is not counted.
        bench.Frame([] {});
        const auto textures = std::ranges::count_if(D3DRender::cm_listTextureList, std::identity());
        return std::tuple(Models().count, CountPools(), textures, animationfootprint);
    };
    const auto before = counts();

    std::unique_ptr<CZypObject> first(NewCZypObject("c", "first")), second(NewCZypObject("c", "second"));
    ASSERT_TRUE(first && second);
    EXPECT_EQ(3, Models().count);
    EXPECT_GT(std::get<2>(counts()), std::get<2>(before));
    EXPECT_GT(animationfootprint, std::get<3>(before));
    first.reset();

    second->PlayAnimation("move", 1, 3, 0, -1, nullptr);
    static_cast<Gob&>(*second).Animate(0.5f);
    Vector position;
    Quaternion orientation;
    ASSERT_TRUE(second->GetPartLocalPosition("bone", &position, &orientation));
    // Neither b nor c has an animation, so "move" comes from a, two steps up. It raises the bone
    // by 1 from its place in c, (1, 0, 0).
    EXPECT_TRUE(Near({1, 0, 1}, position, 0.01f));

    second.reset();
    EXPECT_EQ(before, counts());
}

TEST(Supermodels, ALoopIsCutWhereItCloses) {
    ModelBench bench;
    bench.Add(kit::Model{.name = "self", .supermodelName = "SELF"});
    bench.Add(kit::Model{.name = "hen", .supermodelName = "egg"});
    bench.Add(kit::Model{.name = "egg", .supermodelName = "hen"});
    g_ModelParsingFlags.m_nodeName = "outer";

    // SELF is the model itself, since case does not count.
    EXPECT_FALSE(FindModel("self")->m_supermodel);
    const Model* egg = FindModel("hen")->m_supermodel;
    ASSERT_TRUE(egg);
    // Reading hen brings in egg, whose supermodel would be hen again. That link stays empty, and
    // hen holds the one reference to egg.
    EXPECT_FALSE(egg->m_supermodel);
    EXPECT_EQ(1, egg->m_referenceCount);
    // A model loaded in the midst of another parse must leave the flags of that parse as they
    // were.
    EXPECT_EQ("outer", g_ModelParsingFlags.m_nodeName);
    g_ModelParsingFlags.Clear();
}
