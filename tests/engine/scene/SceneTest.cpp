/*
 * Covers three rules of a scene: how it gets a unique name, which objects its speed changes reach,
 * and which object counts as the closest to another.
 */
#include "tests/engine/scene/Stage.h"

TEST(Scene, TakesANameThatNoSceneOrObjectHas) {
    Stage stage;
    const std::string longest(63, 'x');
    // Names are compared without regard to case, against objects too, and cut to 63 characters.
    const Scene second("SCENE"), third("scene"), likeAnObject("camera"), cut((longest + "yz").c_str()),
        cutAgain(longest.c_str());
    EXPECT_EQ(second.m_name, "SCENE1");
    EXPECT_EQ(FindScene("Scene2"), &third);
    EXPECT_EQ(likeAnObject.m_name, "camera1");
    EXPECT_EQ(cut.m_name, longest);
    // The name was full already, so its first character makes way for the digit and the length
    // stays 63.
    EXPECT_EQ(cutAgain.m_name, longest.substr(1) + "1");
}

TEST(Scene, SpeedsReachItsOwnObjectsAndOnRequestThoseInNoScene) {
    Stage stage;
    Scene other("other");
    Gob* own = stage.Place(BoxModel("crate"));
    Gob homeless("homeless"), foreign("foreign");
    other.AddObject(&foreign);

    stage.scene->MultiplySceneSpeed(0.5f, SceneSpeed_Both, false);
    EXPECT_EQ(homeless.GetBaseAnimationSpeed(), 1);
    stage.scene->MultiplySceneSpeed(0.5f, SceneSpeed_Objects, true);
    EXPECT_EQ(stage.scene->GetEnvironmentSpeed(), 0.5f);
    EXPECT_EQ(own->GetBaseAnimationSpeed(), 0.25f);
    EXPECT_EQ(homeless.GetBaseAnimationSpeed(), 0.5f);
    EXPECT_EQ(foreign.GetBaseAnimationSpeed(), 1);

    foreign.AttachToScene(stage.scene.get(), AttachFlag::ModAlpha);
    homeless.AttachToScene(stage.scene.get(), AttachFlag::AnimationSpeeds);
    EXPECT_EQ(foreign.GetBaseAnimationSpeed(), 1);
    // Attaching sets the speed to the scene's 0.25; multiplying would have given 0.5 x 0.25 =
    // 0.125.
    EXPECT_EQ(homeless.GetBaseAnimationSpeed(), 0.25f);
}

TEST(Scene, TheClosestObjectIsNoCameraFocusOrPieceOfARoom) {
    Stage stage;
    stage.camera->SetPosition({});
    stage.PlaceRoom(OneNodeModel("hall", kit::QuadMesh(), "halla"));
    EXPECT_EQ(stage.scene->GetClosestVisibleObjectToObject(stage.camera.get()), nullptr);

    stage.Place(BoxModel("far"), {5, 0, 0});
    const Gob* nearest = stage.Place(BoxModel("near"), {0, 3, 0});
    stage.Place(BoxModel("asnear"), {3, 0, 0});
    // Both boxes are 3 away, and the one placed first wins the tie.
    EXPECT_EQ(stage.scene->GetClosestVisibleObjectToObject(stage.camera.get()), nearest);
}
