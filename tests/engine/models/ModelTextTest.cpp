/*
 * Reads models and animations from text and checks the trees that come out: against the same model
 * in binary form, by drawing them, and field by field. Text that cannot be placed in the tree ends
 * the parse by throwing an int, so the tests with bad text catch or expect that. Several tests
 * compare global counts or set global flags, which have to be as before when they end.
 */
#include "engine/materials/MaterialLibrary.h"
#include "engine/models/Description.h"
#include "engine/models/EveryKind.h"
#include "engine/models/ModelBench.h"
#include "engine/models/processing/PostProcess.h"
#include "engine/scene/Stage.h"
#include "support/DamagedFiles.h"

#include <bit>

namespace {

std::unique_ptr<Model> EveryKindFromText() {
    std::unique_ptr<Model> model = ModelFromText("every", EveryKindNodes);
    auto animation = std::make_unique<Animation>("act", model.get());
    // An animation is a tree of its own and is read apart from the model, which by then is already
    // post-processed.
    ReadText(*animation, EveryKindAnimation);
    model->m_animations.Add(std::move(animation));
    return model;
}

} // namespace

TEST(ModelText, GivesTheSameModelAsTheKit) {
    ModelBench bench("[Render]\nVertexOpt=0\n");
    Model* binary = bench.Load(EveryKindModel());
    ASSERT_TRUE(binary) << bench.Log();
    EXPECT_EQ(Describe(*binary), Describe(*EveryKindFromText()));
}

TEST(ModelTextPictures, MeshesAndSkinsFromTextAreDrawnWithTheirTexture) {
    // A square from -2 to 2 whose u runs from 0 at the left to 1 at the right. It names no
    // texture; the material set below brings it.
    const std::string square = "parent m\nverts 4\n-2 -2 0\n2 -2 0\n2 2 0\n-2 2 0\n"
                               "tverts 4\n0 0 0\n1 0 0\n1 1 0\n0 1 0\n"
                               "faces 2\n0 1 2 1 0 1 2 0\n0 2 3 1 0 2 3 0\n";
    Stage stage;
    stage.AddResource("halves.txb",
                      kit::WriteTexture({.pictures = {kit::ImageOf(2, 1, {0xFFFF0000, 0xFF00FF00})},
                                         .settings = "filter 0\n"}));
    stage.Add(kit::MaterialResource(FirstFreePaint, {.textures = {"halves"}}));

    // The object takes the model over.
    const Model* model =
        ModelFromText("m", "node trimesh mesh\nposition -4 0 0\n" + square + "endnode\n" +
                               "node dummy bone\nparent m\nendnode\nnode skin skin\n" + square +
                               "weights 4\nbone 1\nbone 1\nbone 1\nbone 1\nendnode\n")
            .release();
    for (const char* name : {"mesh", "skin"})
        MeshOf(*model, name).m_material = g_pMaterialLibrary->AddByID(nullptr, FirstFreePaint);
    Gob* object = stage.AddObject("m");
    // Child 1 is the bone, the second node of the text. The skin node itself stays at the origin,
    // so its square gets to x = 4 only if the weights tie it to the bone.
    stage.RenderFrame(0, [&] { object->m_root->m_children[1]->m_position = {4, 0, 0}; });

    for (const float middle : {-4.f, 4.f}) {
        // One left of the middle is u = (2 - 1) / 4 = 0.25, in the red half of the texture; one to
        // the right is 0.75, in the green half.
        EXPECT_TRUE(IsAbout(Red, stage.ColorOver(middle - 1, 0))) << middle;
        EXPECT_TRUE(IsAbout(Green, stage.ColorOver(middle + 1, 0))) << middle;
    }
}

TEST(ModelText, NoDamagedTextCrashesOrLeavesAnythingBehind) {
    ModelBench bench;
    const auto before = std::pair(CountPools(), countnode);
    const auto read = [](MaxTree& tree, const std::string& text) {
        // A refused text is as good as one that is read: the tree keeps what came before the throw
        // and must still stand post-processing and deletion.
        try {
            ReadText(tree, text);
        } catch (int) {
        }
    };
    ForEachDamagedCopy(kit::ToBytes(EveryKindNodes), [&](auto damaged) {
        Model model("every");
        read(model, "node dummy every\nparent NULL\nendnode\n" + kit::ToText(damaged));
        PostProcessModel(&model);
    });
    ForEachDamagedCopy(kit::ToBytes(EveryKindAnimation), [&](auto damaged) {
        Model model("every");
        Animation animation("act", &model);
        read(animation, kit::ToText(damaged));
    });
    // The models and animations died with each round, so a pool or node that is still counted here
    // has leaked.
    EXPECT_EQ(before, std::pair(CountPools(), countnode));
}

TEST(ModelText, ANodeWithoutAPlaceEndsTheParse) {
    ModelBench bench;
    // In turn: a parent that is not there, a keyword in the wrong case, a second root, and the
    // node as its own parent.
    for (const char* line : {"parent later", "Parent root", "parent NULL", "parent lost"}) {
        SCOPED_TRACE(line);
        EXPECT_THROW(ModelFromText("root", std::string("node dummy lost\n") + line + "\nendnode\n"), int);
        // The node being read dies with the throw, so the global pointer to it must not outlive
        // it.
        EXPECT_FALSE(g_ModelParsingFlags.m_node);
    }
}

TEST(ModelText, AnEventGoesBeforeThoseOfItsTime) {
    Animation animation("act");
    ReadText(animation, "event 1 first\nevent 0.5 early\nevent 1 second\n");
    ASSERT_EQ(3, animation.m_events.count);
    // A new event goes in front of the first one that is not earlier, so of two at time 1 the
    // later line comes first.
    EXPECT_EQ("early second first", animation.m_events[0].name + ' ' + animation.m_events[1].name + ' ' +
                                        animation.m_events[2].name);
}

TEST(ModelText, KeysThatAddNothingAreDropped) {
    // Times are kept in 1/256 of a second, so 3 becomes 768. A key goes if it equals both its
    // neighbours; the last of an equal run stays, or the change to the next value would begin too
    // early. The angle 7.2831853 is 1 plus a full turn and so counts as equal. Bezier keys all
    // stay, and a scale row with two values gives no key.
    const std::pair<const char*, std::vector<uint16_t>> cases[] = {
        {"positionkey\n0 1 1 1\n1 1 1 1\n2 1 1 1\n3 1 1 1\n4 2 1 1\n", {0, 768, 1024}},
        {"positionkey\n0 1 1 1\n1 1 1 1\n", {0, 256}},
        {"orientationkey\n0 0 0 1 1\n1 0 0 1 7.2831853\n2 0 0 1 1\n3 0 0 1 2\n", {0, 512, 768}},
        {"positionbezierkey\n0 1 1 1 0 0 0 0 0 0\n1 1 1 1 0 0 0 0 0 0\n2 1 1 1 0 0 0 0 0 0\n", {0, 256, 512}},
        {"scalekey\n0 1 2\n", {}},
        {"scalekey\n", {}},
    };
    for (const auto& [keys, times] : cases) {
        SCOPED_TRACE(keys);
        Animation animation("act");
        ReadText(animation, std::string("node dummy a\nparent NULL\n") + keys + "endlist\nendnode\n");
        const MdlNodeAnim& node = *animation.m_root->AsMdlNodeAnim();
        EXPECT_EQ(times, std::vector(node.m_keyTimes.begin(), node.m_keyTimes.end()));
        // One controller if there are keys, and none rather than an empty one if there are not.
        EXPECT_EQ(!times.empty(), node.m_controllers.count);
    }
}

TEST(ModelText, ASingleRotationIsPackedAsOneKeyWithoutABase) {
    Animation animation("act");
    ReadText(animation, "node dummy a\nparent NULL\norientation 1 0 0 0\nendnode\n");
    const MdlNodeAnim& node = *animation.m_root->AsMdlNodeAnim();
    ASSERT_EQ(2, node.m_keyValues.count);
    EXPECT_EQ(RestValue::None, node.m_controllers[0].m_base);
    // The floats only carry packed bits, so they are compared as bits and not as numbers.
    EXPECT_EQ(0x80000200u, std::bit_cast<uint32_t>(node.m_keyValues[0]));
    EXPECT_EQ(0x00100000u, std::bit_cast<uint32_t>(node.m_keyValues[1]));
}

TEST(ModelText, ListsOfNamesMayBeRaw) {
    ModelBench bench;
    // Each raw name fills 32 bytes, zeros included, with no line ends between them. The parser
    // must skip exactly 64 bytes to find the second name and then the m_fLength line.
    const std::string names = kit::ToText(kit::ByteWriter().Padded("rod", 32).Padded("slab", 32).Take());
    const auto model = ModelFromText("m", "node danglybone tail\nparent m\nm_lCollisionVolumes 2 b\n" +
                                              names + "m_fLength 0\nendnode\n");
    const MdlNodeDanglyBone& bone = *model->m_root->m_children[0]->AsMdlNodeDanglyBone();
    ASSERT_EQ(2, bone.m_lCollisionVolumes.count);
    EXPECT_EQ("slab", bone.m_lCollisionVolumes[1].name);
    // A length of 0 is raised to this least value.
    EXPECT_EQ(0.01f, bone.m_fLength);
}

TEST(ModelText, WithoutPostProcessingOnlyTheTreeAndTheNamesOfResourcesAreRead) {
    ModelBench bench;
    disablepostprocessing = true;
    const auto model = EveryKindFromText();
    // The flag is global and would reach the tests that follow.
    disablepostprocessing = false;

    const MdlNodeEmitter& smoke = *FindMdlNode(model->m_root, "smoke")->AsMdlNodeEmitter();
    EXPECT_EQ("puff", smoke.texture);
    EXPECT_EQ(0, smoke.m_values.birthrate);
    EXPECT_EQ(0, MeshOf(*model, "panel").m_vertexCount);
    // The child is there, as the tree is read, but its keys are not.
    EXPECT_EQ(0, model->m_animations[0]->m_root->AsMdlNodeAnim()->Child(0)->m_controllers.count);
}
