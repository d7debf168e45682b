// What frames do to panels: their order, their lives, their timelines, and the geometry of borders and
// images.

#include "gui/CPreventGameFromDrawing.h"
#include "gui/Form.h"
#include "input/CInputTypeManager.h"
#include "platform/app/Cursors.h"

namespace {

using Frames = FormTest;

// Writes a letter into a shared log for each draw and update, so that a whole frame can be
// compared as one string. It adds itself to the manager when made, and it keeps a reference to the
// log, which must therefore outlive it.
class Witness : public CGuiPanel {
public:
    Witness(CGuiManager& manager, char name, int flags, std::string& log)
        : CGuiPanel(&manager)
        , m_name(name)
        , m_log(log) {
        manager.AddPanel(this, flags, Silently);
    }

    // A capital is a draw, and a small letter an update.
    void Draw(float) override {
        m_log += m_name;
        if (whileDrawn)
            whileDrawn();
    }
    void Update(float) override { m_log += static_cast<char>(std::tolower(m_name)); }

    // Runs in the middle of the manager's walk over its panels, which lets a test delete another
    // panel at that moment.
    std::function<void()> whileDrawn;

private:
    char m_name;
    std::string& m_log;
};

TEST_F(Frames, DrawPanelsInTheirOrderAlsoWhileSomeGo) {
    std::string log;
    Witness lower(bench.manager, 'L', PanelFlag::Modal, log), plain(bench.manager, 'P', PanelFlag::None, log),
        floaty(bench.manager, 'F', PanelFlag::None, log), top(bench.manager, 'T', PanelFlag::Modal, log);
    floaty.m_nState.drawFirst = true;
    const auto frame = [&] {
        bench.Run();
        return std::exchange(log, {});
    };
    // The string falls into three passes. Ff is the panel marked to be drawn first. In l Pp t the
    // plain panel is drawn, and the modal ones are only updated. In Ll Tt the modal ones are drawn
    // in the order they were added. A modal panel is thus updated twice a frame.
    EXPECT_EQ(frame(), "FflPptLlTt");
    g_fullScreenModal = true;
    // With a full-screen modal panel, only the topmost is drawn. The lower modal panel still gets
    // one update, and the plain ones get nothing.
    EXPECT_EQ(frame(), "lTt");
    g_fullScreenModal = false;

    auto doomed = std::make_unique<Witness>(bench.manager, 'D', PanelFlag::None, log);
    // D was added last and is deleted while P is drawn, so the walk must get past a panel that was
    // there when the frame began. No D or d may follow. The hidden T keeps both of its updates but
    // loses its draw.
    plain.whileDrawn = [&] { doomed.reset(); };
    top.SetVisible(false);
    EXPECT_EQ(frame(), "FflPptLlt");
}

TEST_F(Frames, APanelHoldsTheInputAndTheSceneUntilItsTimeIsUp) {
    Form& form = Open(PanelFlag::None);
    form.m_bGrabInput = form.m_bPreventGameDrawing = true;
    // Showing, hiding and showing again must leave one hold on the input and one on the scene. If
    // each showing added a hold without hiding giving it back, the count would be 2 and the game
    // would stay undrawn after the panel had gone.
    for (const bool visible : {true, false, true})
        form.SetVisible(visible);
    // Half a frame more than two keeps rounding out of it: the panel is there after the second
    // frame and gone after the third.
    form.m_fSelfDestroyTimer = 2.5f * PanelBench::FrameSeconds;
    bench.Run(2);
    EXPECT_EQ(CInputTypeManager::GetNewest(), INPUT_GUI);
    EXPECT_EQ(CPreventGameFromDrawing::m_nReferences, 1);
    bench.Run();
    EXPECT_EQ(bench.manager.m_Panels.GetCount(), 0);
    EXPECT_FALSE(CInputTypeManager::GetNewest());
    EXPECT_EQ(CPreventGameFromDrawing::m_nReferences, 0);

    Form& kept = Open(PanelFlag::None);
    kept.SetToBeDeleted(CGuiPanel::AfterDrawing);
    // Adding the panel again takes back the deletion that was due after drawing, and doesn't enter
    // it a second time.
    bench.manager.AddPanel(&kept, PanelFlag::None, Silently);
    bench.Run();
    EXPECT_EQ(bench.manager.m_Panels.GetCount(), 1);
}

TEST_F(Frames, MovesAndFadesEndExactlyWhereTheyWereSent) {
    Form& form = Open(PanelFlag::None);
    const CGuiExtent goal{0, 57, 400, 300};
    form.m_EventScheduler.AddEventMove(form.m_Extent, goal, 1, 0, GuiEventType::Replace);
    // The third number is the size of a step. From 1 in steps of 0.25 the values are 0.75, 0.5 and
    // 0.25, so the end at 0.3 is met only if the last step is cut short.
    form.m_EventScheduler.AddEventFade(1, 0.3f, 0.25f, 1, 0, GuiEventType::Replace);
    form.first.m_EventScheduler.AddEventFade(1, 0, 0.25f, 0.4f, 0, GuiEventType::Replace);
    // This waits for 0.7 seconds, after the fade above has ended at 0.4. In between the button is
    // at nothing and counts as invisible.
    form.first.m_EventScheduler.AddEventFade(0, 1, 0.3f, 0.2f, 0.7f, GuiEventType::Append);
    form.bar.SetCurValue(80, 1);

    bench.Run(11);
    // The panel goes from 100 to 0 in a second, and at 45 a little over half of it has passed. The
    // bar agrees: 0.55 of its way to 80 is 44.
    EXPECT_NEAR(form.m_Extent.left, 45, 2);
    EXPECT_EQ(form.m_fAlpha, 0.75f);
    EXPECT_NEAR(form.bar.m_Progress.m_Extent.width, 44, 2);
    EXPECT_FALSE(form.first.m_nFlags.visible);

    form.bar.m_bStartFromLeft = false;
    form.bar.SetCurValue(25);
    bench.Run(11);
    EXPECT_EQ(form.m_Extent, goal);
    EXPECT_EQ(form.m_fAlpha, 0.3f);
    EXPECT_TRUE(form.first.m_nFlags.visible && form.first.m_Text.m_Params.m_fAlpha == 1);
    // Filled from the right, the bar begins at 10 + 100 - 25 = 85. The slide to 80 was due to last
    // a second, but the new value takes effect at once.
    EXPECT_EQ(form.bar.m_Progress.m_Extent, (CGuiExtent{85, 130, 25, 10})) << "a jump ends the slide";
    EXPECT_EQ(form.m_EventScheduler.m_fTime, 0);
}

TEST_F(Frames, ABarIsEmptyOnlyAtNothing) {
    Form& form = Open(PanelFlag::None);
    form.bar.SetMaxValue(100000);
    form.bar.SetCurValue(1);
    // By proportion the width would be 100 / 100000 of a pixel.
    EXPECT_GE(form.bar.m_Progress.m_Extent.width, 3) << "a single pixel is easily overlooked";
    form.bar.SetCurValue(0);
    EXPECT_EQ(form.bar.m_Progress.m_Extent.width, 0);
}

TEST_F(Frames, AScrollingLabelReportsItsEndOnce) {
    Form& form = Open(PanelFlag::None);
    CGuiLabelScrolling notice;
    notice.Initialize({0, 0, 100, 10}, {}, {});
    notice.SetViewPort({10, 200, 100, 20});
    notice.SetString("a\nb\nc\nd");
    notice.m_fScrollSpeed = 4;
    notice.m_fScrollDelay = 0.12f;
    notice.m_nScrollDirection = CGuiLabelScrolling::Upwards;
    notice.AddEventDONESCROLL(&form, &Form::OnAnything);
    form.AddControl(&notice);
    // The frames add up, to 3, 8 and 28. The text rests during the delay and then moves 10 in five
    // frames. At that pace twenty more would take it to -60, but it stops at -22 and reports this
    // once, not on each frame after.
    for (const auto& [frames, top, reports] : {std::tuple{3, 0, 0}, {5, -10, 0}, {20, -22, 1}}) {
        bench.Run(frames);
        EXPECT_EQ(std::pair(notice.m_Extent.top, form.otherEvents), std::pair(top, reports));
    }
}

TEST_F(Frames, TextsAreWrappedAnewForAnotherDisplay) {
    Form& form = Open();
    CGuiLabel label;
    label.Initialize({0, 0, 90, 40}, {}, {});
    form.AddControl(&label);
    // The pointers are taken once and used again after the change of size, so the controls must
    // survive it. The list may not make its rows anew.
    CGuiText* const texts[] = {&label.m_Text, &form.first.m_Text,
                               &form.list.GetControl(3)->AsButton()->m_Text};
    for (CGuiText* text : texts) {
        text->m_Params.SetText("one two six ten");
        EXPECT_EQ(text->m_pString->GetNumLines(), 2);
    }
    form.list.SetSelectedControl(3, Silently);

    // Letters keep their shape, so on a display that is twice as wide a line holds twice as many.
    SetScreenSize(2 * VirtualScreenWidth, VirtualScreenHeight);
    form.ResChangeUpdate();
    for (CGuiText* text : texts) {
        EXPECT_EQ(text->m_pString->GetNumLines(), 1);
        EXPECT_EQ(text->m_Params.m_sText, "one two six ten");
    }
    EXPECT_EQ(form.list.m_nSelected, 3);
}

TEST_F(Frames, AFullScreenBackgroundLastsAsLongAsItsPanel) {
    constexpr Color World{0, 90, 0}, White{255, 255, 255};
    // The picture is named before the panel is opened with the flag that asks for it.
    bench.manager.m_sFullScreenBG = "dot";
    Form& form = Open(PanelFlag::FullScreenBackground);
    form.m_Color = {1, 0, 0};
    const Picture picture = bench.Look(World);
    EXPECT_EQ(picture.At(20, 20), White);
    // This is (150, 250) within the panel, below the bar and left of the list, so nothing but the
    // panel's own fill is seen. The white dot takes on the panel's red.
    EXPECT_EQ(picture.At(250, 300), (Color{255, 0, 0})) << "the panel lies over it";
    // Deleting the panel also takes it out of the manager, and the background must go with it.
    delete &form;
    EXPECT_EQ(bench.Look(World).At(20, 20), World);
}

TEST_F(Frames, ShowingTheCursorNeverTakesItAway) {
    // Off-screen there are no cursors of the system, so one without a picture stands in for the arrow.
    const HCURSOR arrow = new PLX::Cursor({.frames = {nullptr}, .sequence = {0}});
    SetCursor_Win32(arrow);
    CGuiMouseInfo::HideMouseCursor();
    CGuiMouseInfo::ShowMouseCursor();
    EXPECT_EQ(GetCursor_Win32(), arrow);
    // ShowCursor returns its counter after the change. -1 means that it stood at 0, so hiding and
    // showing had cancelled each other out.
    EXPECT_EQ(ShowCursor_Win32(FALSE), -1);
}

// Red in its top half, which is the outer side of an edge, and blue below.
kit::Image RedOverBlue() {
    // Pixels run from the bottom row up, with their channels as blue, green and red. The first 32
    // are therefore the lower half, and channel 0 makes them blue.
    kit::Image image{8, 8, 24, {}};
    for (int pixel = 0; pixel < 64; ++pixel)
        for (int channel = 0; channel < 3; ++channel)
            image.pixels.push_back(channel == (pixel < 32 ? 0 : 2) ? std::byte{0xFF} : std::byte{0});
    return image;
}

TEST(BorderPictures, EdgesFaceOutwardsAndFillsTileOrCentre) {
    constexpr Color Red{255, 0, 0}, Blue{0, 0, 255}, Black{};
    GuiBench bench(128, 64);
    bench.AddPlain("half", RedOverBlue(), "mipmap 0\n");
    CGuiBorder border;
    const auto draw = [&] { return bench.GuiFrame([&] { border.Draw(0); }); };

    border.Initialize({10, 10, 100, 40},
                      {"half", "half", "half", FillStyle::Centre, 0, 1, CGuiDrawable::White, 2});
    Picture picture = draw();
    // Six are taken off each side: 100 - 12 = 88 and 40 - 12 = 28. The edges themselves are 8
    // deep, red in the outer four pixels and blue in the inner four, so the top one runs from y =
    // 10 to 18. The centred fill takes x from 56 to 64 and y from 26 to 34, which leaves (50, 30)
    // black.
    EXPECT_EQ(border.GetInnerExtent(), (CGuiExtent{16, 16, 88, 28}));
    for (const auto& [x, y, color] : {std::tuple{60, 11, Red},
                                      {60, 16, Blue},
                                      {60, 48, Red},
                                      {11, 30, Red},
                                      {16, 30, Blue},
                                      {108, 30, Red},
                                      {13, 48, Red},
                                      {13, 43, Blue},
                                      {60, 27, Red},
                                      {60, 32, Blue},
                                      {50, 30, Black}})
        EXPECT_EQ(picture.At(x, y), color) << x << ", " << y;

    border.Initialize({0, 0, 32, 32}, {{}, {}, "half", FillStyle::Tile, 0, 1, CGuiDrawable::White, 0});
    picture = draw();
    // Tiles are 8 high, so steps of 4 from y = 2 land within each coloured half, away from the
    // seams.
    for (int y = 2; y < 32; y += 4)
        EXPECT_EQ(picture.At(16, y), y % 8 < 4 ? Red : Blue) << y;

    CGuiImage image;
    image.Initialize({10, 10, 100, 6}, GuiImageValues{.m_Image = "half", .m_bNaturalSize = true});
    // The width of 8 is centred, 10 + (100 - 8) / 2 = 56, and the height is cut to the 6 there
    // are.
    EXPECT_EQ(image.m_DrawExtent, (CGuiExtent{56, 10, 8, 6}));
}

// Columns of red, green, blue and white.
kit::Image FourColumns() {
    constexpr int Width = 64, Height = 8;
    kit::Image image{Width, Height, 24, {}};
    for (int pixel = 0; pixel < Width * Height; ++pixel) {
        const int column = pixel % Width / (Width / 4);
        // In the order blue, green, red, column 0 fills channel 2 and is red. Column 3 fills all
        // three and is white.
        for (int channel = 0; channel < 3; ++channel)
            image.pixels.push_back(column == 2 - channel || column == 3 ? std::byte{0xFF} : std::byte{0});
    }
    return image;
}

// At 4:3 there's room for three quarters of a picture that keeps its shape, and at 32:9 for two beside each
// other.
TEST(BorderPictures, AFillThatKeepsItsShapeLosesItsMarginsOrDrawsThemOut) {
    // At this height a 16:9 picture is 128 wide, against 96 and 256 here.
    constexpr int Height = 72, Narrow = 96, Wide = 256;
    constexpr Color Red{255, 0, 0}, Green{0, 255, 0}, Blue{0, 0, 255}, White{255, 255, 255};
    constexpr std::array<float, 4> Places = {0.22f, 0.3f, 0.6f, 0.9f};
    const struct {
        KeptShape shape;
        int width;
        std::array<Color, 4> expected;
    } cases[] = {
        {KeptShape::None, Narrow, {Red, Green, Blue, White}},
        {KeptShape::Cover, Narrow, {Green, Green, Blue, White}},
        {KeptShape::TallFromLeft, Narrow, {Red, Red, Green, Blue}},
        {KeptShape::Cover, Wide, {Red, Green, Blue, White}},
        {KeptShape::Tall, Wide, {Red, Red, Blue, White}},
        {KeptShape::TallFromLeft, Wide, {Green, Blue, White, White}},
    };
    for (const auto& [shape, width, expected] : cases) {
        SCOPED_TRACE(testing::Message() << width << ", " << static_cast<int>(shape));
        GuiBench bench(width, Height);
        SetScreenSize(width, Height);
        // Clamping makes the margins repeat the picture's edge instead of starting it again, and
        // without mipmaps the columns don't blend.
        bench.AddPlain("four", FourColumns(), "mipmap 0\nclamp 1\n");
        CGuiBorder border;
        border.Initialize({0, 0, VirtualScreenWidth, VirtualScreenHeight},
                          {{}, {}, "four", FillStyle::Stretch, 0, 1, CGuiDrawable::White, 0});
        border.m_Params.m_keptShape = shape;
        const Picture picture = bench.GuiFrame([&] { border.Draw(0); });
        for (size_t place = 0; place < Places.size(); ++place)
            EXPECT_EQ(picture.At(static_cast<int>(Places[place] * static_cast<float>(width)), Height / 2),
                      expected[place])
                << place;
    }
}

} // namespace
