// The GUI and the text objects together with a scene, in the order of the game's frame.

#include "Blocks.h"

#include "engine/backend/Zyphra.h"
#include "engine/scene/LightManager.h"
#include "engine/text/ConsoleText.h"
#include "engine/text/objects/StringGob.h"
#include "tests/engine/scene/Stage.h"

namespace {

constexpr Color White{255, 255, 255}, Yellow{255, 255, 0};

// A stage whose frames can carry a small GUI panel. DrawPanel draws it and WithPanel paints the
// same panel into a finished picture, so the numbers in the two have to change together.
class GuiStage : public Stage {
public:
    GuiStage() {
        // At scale 1 a GUI unit is one pixel, which the boxes in WithPanel rely on.
        g_ScrXScale = g_ScrYScale = 1;
        AddBlockFont(*this, "blocks");
        AddTexture("icon", 0xFFFFFF00);
        m_icon.reset(NewCZypGUIImage("icon"));
        m_label = MakeString("B", "blocks", 30);
        m_label->SetPositionBoundingRect(12, 2);
    }

    // The scene comes first because the panel lies over it, and the console posts are drawn last.
    Picture SceneFrame(bool withPanel) {
        return Frame([&] {
            ZypGUIPerFrameSetup();
            camera->RenderScene();
            if (withPanel)
                DrawPanel();
            ZypRenderStrings();
        });
    }

    // A green panel in the middle of the picture, with a yellow icon and a white letter.
    static Picture WithPanel(Picture picture) {
        // The right and bottom edges are exclusive, as usual for a RECT.
        const auto fill = [&](RECT box, Color color) {
            for (int y = box.top; y < box.bottom; y++)
                for (int x = box.left; x < box.right; x++)
                    picture.At(x, y) = color;
        };
        // The boxes follow from DrawPanel. The viewport at 20, 26 measures 24 by 12, and the icon
        // at 2, 2 in it starts at 22, 28. The label at 12, 2 puts its pen at 32, 28, and the block
        // of a B covers pixels 1 to 6 beside the pen and four rows.
        fill({20, 26, 44, 38}, Green);
        fill({22, 28, 30, 36}, Yellow);
        fill({33, 28, 39, 32}, White);
        return picture;
    }

private:
    void DrawPanel() {
        ZypGUIStartLayer();
        ZypGUISetupViewport(20, 26, 24, 12, {0, 1, 0}, false, 1);
        ZypGUIDrawData data;
        data.SetExtent(2, 2, 8, 8);
        m_icon->Draw(data);
        m_label->Draw();
        ZypGUICloseViewport();
        ZypGUIStopLayer();
    }

    std::unique_ptr<CZypGUIImage> m_icon;
    std::unique_ptr<CZypGUIString> m_label;
};

TEST(GuiInScenePictures, TheSceneAndTheGuiLeaveEachOtherAsTheyAre) {
    // The smoothed rim of the letter darkens the panel by this much.
    constexpr int Rim = 16;
    GuiStage stage;
    stage.Place(QuadModel("floor", RedPaint), {0, 0, 6});
    stage.Place(QuadModel("pane", Glass), {1, 1, 6.5f});
    // The additions pile up: the fog is still on when the screen effects join it.
    const std::pair<const char*, std::function<void()>> additions[] = {
        {"nothing", [] {}},
        {"fog",
         [&] {
             stage.scene->SetFog(1);
             stage.scene->SetFogColor({0, 0, 1});
             stage.scene->SetFogRange(0, 4);
         }},
        {"screen effects",
         [] {
             doframebuffer = 1;
             ZypEnableDepthOfField(true);
             ZypEnableSaturation();
             ZypSetSaturationParams({1, 1, 1}, 0.2f);
             D3DRender::SetPixelFlareThreshhold(0.1f, 0.1f, 0.1f, 1.5f);
         }},
    };
    Picture before(64, 64);
    for (const auto& [name, add] : additions) {
        SCOPED_TRACE(name);
        add();
        const Picture scene = stage.SceneFrame(false);
        // Each addition has to change the scene visibly, or the comparison below would prove
        // nothing about it. The exchange keeps this scene for the next round; the first is
        // compared with the blank picture.
        EXPECT_FALSE(SamePicture(std::exchange(before, scene), scene, Rim, false));
        // The second frame shows whether the GUI of the first has left any state behind that
        // alters the scene.
        for (int frame = 0; frame < 2; frame++)
            EXPECT_TRUE(SamePicture(GuiStage::WithPanel(scene), stage.SceneFrame(true), Rim, false));
    }
}

TEST(GuiInScenePictures, GammaModeHidesFillsAndImagesUntilNewCurvesComeIn) {
    GuiStage stage;
    const Picture plain = stage.SceneFrame(true);
    D3DRender::cm_bBrightenUseGamma = true;
    // No model stands on this stage, so with the fill and the icon hidden only the letter is left,
    // its pen at 20 + 12, 26 + 2.
    EXPECT_TRUE(Shows(stage.SceneFrame(true), {{32, 28, "B"}}));
    D3DRender::SetGamma(1);
    EXPECT_TRUE(SamePicture(plain, stage.SceneFrame(true)));
}

TEST(TextObject, TakesItsBoxFromTwoPartsAndFollowsTheFirstWithoutTurning) {
    GuiStage stage;
    // The parts lie 48 apart across and 15 apart down in the sign's own space, and the sign is
    // given a quarter turn before the text is attached.
    Gob* sign = stage.Place(
        {.name = "sign",
         .nodes = {{.name = "first", .position = {1, 0, 0}}, {.name = "second", .position = {49, -15, 0}}}});
    sign->SetOrientation(Quaternion(zaxis, DegToRad(90)));
    stage.Step(0.1f);
    StringGob text(-1);
    text.SetFont("blocks");
    // If either part is missing, the call returns 0.
    EXPECT_EQ(text.AttachCornersToObjects(sign, "first", "missing"), 0);
    ASSERT_EQ(text.AttachCornersToObjects(sign, "first", "second"), 1);
    text.SetText("abcde");
    EXPECT_STREQ(text.GetTextLine(0), "abc");
    EXPECT_EQ(text.GetDisplayInfo()->visibleLineCount, 1);

    sign->SetPosition({0, 0, 3});
    sign->SetOrientation({});
    stage.Step(0.1f);
    EXPECT_TRUE(IsAbout(Vector{1, 0, 3}, text.GetPosition()));
    // The sign has turned back, but the text still has the quarter turn from when it was attached,
    // which takes the x axis to the y axis. Only its position follows the first part.
    EXPECT_TRUE(IsAbout(yaxis, text.GetOrientation() * xaxis));
}

TEST(Console, ListsTheLightsOfAScene) {
    GuiStage stage;
    const auto lastPost = [&] {
        // A frame is rendered before the lights are listed, so a lamp that was just placed is
        // taken into account.
        stage.RenderFrame(1);
        stage.scene->m_pLightManager->DebugPrintLightInfo(0, {4, 1, 0});
        return std::pair(posts[posts.count - 1]->m_row, posts[posts.count - 1]->m_text);
    };
    EXPECT_EQ(lastPost(), std::pair(8, std::string("<No active dynamic lights>")));
    stage.Place(OneNodeModel("lamp", kit::ModelLight{.radius = 30, .priority = 2}, "wick"), {1, 3, 2});
    // The light goes by the name of its node, followed by its priority 2 and its radius 30. It
    // stands in row 9, below the other of the two posts.
    EXPECT_EQ(lastPost(), std::pair(9, std::string("R:wick  2   30.00 (  3.00,   2.00)   0.25")));
    EXPECT_EQ(posts.count, 2);
}

} // namespace
