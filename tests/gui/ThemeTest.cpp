// The sample's theme and touch controls, drawn for people to look at.

#include "engine/support/TestModels.h"
#include "gui/PanelBench.h"
#include "gui/controls/CGui3DSceneView.h"
#include "gui/controls/CGuiButton.h"
#include "gui/controls/CGuiLabel.h"
#include "gui/controls/CGuiListBox.h"
#include "gui/controls/CGuiProgressBar.h"
#include "gui/controls/CGuiSlider.h"
#include "input/touch/TouchControls.h"
#include "input/touch/TouchTracker.h"
#include "kit/formats/Material.h"

#include <deque>

namespace {

namespace fs = std::filesystem;

// Its red lies below its blue, so IsWarm is false wherever the bare background shows through.
constexpr Color Night{22, 44, 50};

// Collects the sources under the paths that the theme's project uses: the two test screens from
// beside this test, the rest from the sample. The files of sample/looks land directly in screens/.
SourceTexts ThemeSources() {
    SourceTexts sources;
    for (const std::string screen : {"gallery.screen", "rows.screen"})
        sources["screens/" + screen] = ReadWholeFile(fs::path(PROJECT) / "tests/gui" / screen);
    for (const char* path : {"screens/brelvandor.theme", "screens/theme.sheet.svg", "screens/touch.sheet.svg",
                             "screens/controls.touch", "fonts/brelvandor.fonts"})
        sources[path] = ReadWholeFile(fs::path(PROJECT) / "sample" / path);
    // The pictures that the engine itself asks for
    for (const fs::directory_entry& file : fs::directory_iterator(fs::path(PROJECT) / "sample/looks"))
        sources["screens/" + file.path().filename().string()] = ReadWholeFile(file.path());
    return sources;
}

// The width goes into the name, as in theme_1024.png, so that the three screen sizes don't
// overwrite each other's pictures.
void Keep(const Picture& picture, const std::string& name) {
    fs::create_directories(PICTURES);
    SavePng(picture, fs::path(PICTURES) / (name + "_" + std::to_string(picture.width) + ".png"));
}

// Takes GUI units and scales them to pixels, so that one pair of coordinates serves every screen
// size.
Color ColorAt(const Picture& picture, int x, int y) {
    return picture.At(static_cast<int>(x * g_ScrXScale), static_cast<int>(y * g_ScrYScale));
}

// Amber has far more red than blue. Night gives 22 against 50 and fails.
bool IsWarm(Color color) {
    return color.r > color.b + 40;
}

// A panel with one of nearly every control. Each is bound to its tag in the layout first and
// filled afterwards, because the fill methods copy from prototypes and extents that come with the
// layout.
class Gallery : public CGuiPanel {
public:
    explicit Gallery(CGuiManager* manager)
        : CGuiPanel(manager) {
        // The InitControl calls have to stay between this and StopLoadFromLayout.
        StartLoadFromLayout("gallery");
        for (const char* tag : {"Title", "Rule", "ListName", "IconName", "ScrollName", "TextName", "Volume",
                                "Note", "Frame", "Hint"})
            InitControl(labels.emplace_back(), tag);
        for (const char* tag : {"Health", "Chi", "Focus"})
            InitControl(bars.emplace_back(), tag);
        const std::pair<CGuiControl*, const char*> others[] = {
            {&items, "Items"},   {&gems, "Gems"},    {&text, "Text"}, {&scrolling, "Scrolling"},
            {&slider, "Slider"}, {&on, "On"},        {&off, "Off"},   {&view, "View"},
            {&accept, "Accept"}, {&cancel, "Cancel"}};
        for (const auto& [control, tag] : others)
            InitControl(*control, tag);
        StopLoadFromLayout();

        FillItems();
        FillGems();
        FillTexts();
        view.m_pScene->AddModel("crate");
        // The crate stands at the origin, and the camera looks at it from a corner and above.
        // ShowGallery samples one fixed point of the view, so moving the eye can move the crate
        // away from it.
        const Vector eye{4, -5, 4};
        view.m_pScene->PointCameraAtPosition({}, 0, &eye);
        // ShowGallery counts on Accept having the focus at first and on Right leading from it to
        // Cancel.
        SetActiveControl(&accept, Silently);
    }

    // Deques, because InitControl is given a reference to each element and a deque leaves its
    // elements in place as it grows. A vector would move them.
    std::deque<CGuiLabel> labels;
    std::deque<CGuiProgressBar> bars;
    CGuiListBox items, gems, text;
    CGuiLabelScrolling scrolling;
    CGuiSlider slider;
    CGuiButtonToggle on, off;
    CGui3DSceneView view;
    CGuiButton accept, cancel;

private:
    // Each row copies its size and look from the list's prototype and gets only its text here.
    // AddControls takes the rows over; nothing in this class deletes them.
    void FillItems() {
        const CGuiButton* prototype = items.GetProtoItem<CGuiButton>();
        std::vector<CGuiControl*> rows;
        for (const char* name : {"Teveth’s lamp pole", "Crate of oil", "Key to the steps", "Ferry token",
                                 "Wick and flint", "Dried eel", "A bell’s tongue", "Wet gloves"}) {
            auto* row = new CGuiButton;
            row->Initialize(prototype->m_Extent, prototype);
            row->m_Text.m_Params.SetText(name);
            rows.push_back(row);
        }
        items.AddControls(rows, {});
        items.SetSelectedControl(1, Silently);
    }

    // Icon rows are another type than the prototype button, so they are given its text, border and
    // highlight one by one rather than the button as a whole.
    void FillGems() {
        const CGuiButton* prototype = gems.GetProtoItem<CGuiButton>();
        std::vector<CGuiControl*> rows;
        for (const auto& [name, icon] :
             {std::pair{"Ember in amber", "touch_chi"}, {"Pilot’s eye", "touch_focus"}}) {
            auto* row = new CGuiIconTextButton;
            row->Initialize(prototype->m_Text, prototype->m_Border, prototype->m_Hilight, 200, 30, false);
            row->InitializeIcon(icon, {}, false);
            row->m_Text.m_Params.SetText(name);
            rows.push_back(row);
        }
        gems.AddControls(rows, {});
    }

    void FillTexts() {
        auto* page = new CGuiLabel;
        // The width is that of the list inside its padding on both sides. The height of 1 is only
        // a start, since the real one depends on how the text wraps at this width.
        page->Initialize({0, 0, text.m_InnerExtent.width - 2 * text.m_nPadding, 1},
                         text.GetProtoItem<CGuiLabel>());
        page->m_Text.m_Params.SetText(
            "Orsa’s mark is burnt into the lid. It would keep her shop alight for a month, or your own "
            "lamp for one long night. Nobody saw you find it, and nobody would ask. The tide has "
            "carried off better things than this, and the quay has long stopped counting them.");
        // Now that the text is set, its height can be asked for. It must come out taller than the
        // list, because ShowGallery expects a scroll bar.
        page->SetExtent({0, 0, page->m_Extent.width, page->m_Text.GetIdealHeight(CZypGUIString::OwnWidth)});
        text.AddSingleControl(page, {});

        scrolling.SetViewPort(scrolling.m_Extent);
        scrolling.SetString(
            "They say that the great bell rang by itself last night, far down under the water.");
    }
};

// Draws the gallery twice, with the focus moved in between, and compares the colours at the same
// points of both pictures.
void ShowGallery(PanelBench& bench) {
    Gallery gallery(&bench.manager);
    bench.manager.AddPanel(&gallery, PanelFlag::Modal, Silently);
    const Picture picture = bench.Look(Night);
    Keep(picture, "theme");

    // Amber shows the focus, and follows it.
    const auto isLit = [&](const Picture& shown, const CGuiControl& control) {
        // A control's extent is relative to its panel, so both offsets are added. The point is
        // halfway across and 4 units above the bottom edge, clear of a centred caption.
        return IsWarm(ColorAt(shown,
                              gallery.m_Extent.left + control.m_Extent.left + control.m_Extent.width / 2,
                              gallery.m_Extent.top + control.m_Extent.Bottom() - 4));
    };
    EXPECT_TRUE(isLit(picture, gallery.accept) && !isLit(picture, gallery.cancel));
    bench.Type(SDL_SCANCODE_RIGHT);
    const Picture after = bench.Look(Night);
    EXPECT_TRUE(!isLit(after, gallery.accept) && isLit(after, gallery.cancel));
    EXPECT_TRUE(IsWarm(ColorAt(picture, 542, 366))) << "the crate in the 3D view";
    EXPECT_TRUE(gallery.text.m_nListFlags.scrollBarShown);
}

// Makes a row for each caption from the list's own prototype. For a slider the caption is its
// value out of 100, so "80" sets 80, and a caption that isn't a number would throw from std::stoi.
template <class Row>
void FillWith(CGuiListBox& list, std::initializer_list<const char*> captions) {
    const Row* prototype = list.GetProtoItem<Row>();
    std::vector<CGuiControl*> rows;
    for (const char* caption : captions) {
        auto* row = new Row;
        row->Initialize(prototype->m_Extent, prototype);
        if constexpr (std::is_same_v<Row, CGuiSlider>) {
            row->SetMaxValue(100);
            row->SetCurValue(std::stoi(caption));
        } else {
            row->m_Text.m_Params.SetText(caption);
        }
        rows.push_back(row);
    }
    list.AddControls(rows, {});
}

// Every kind of row, on a panel that fills the screen.
void ShowRows(PanelBench& bench) {
    // Rows are bound, filled and selected before the panel is shown, the same order as in the
    // gallery.
    CGuiPanel panel(&bench.manager);
    CGuiLabel title, rule;
    CGuiListBox menu, names, sliders, toggles;
    panel.StartLoadFromLayout("rows");
    const std::pair<CGuiControl*, const char*> controls[] = {{&title, "Title"},     {&rule, "Rule"},
                                                             {&menu, "Menu"},       {&names, "Names"},
                                                             {&sliders, "Sliders"}, {&toggles, "Toggles"}};
    for (const auto& [control, tag] : controls)
        panel.InitControl(*control, tag);
    panel.StopLoadFromLayout();
    FillWith<CGuiButton>(menu, {"New game", "Load", "Options", "Leave"});
    FillWith<CGuiLabelHilight>(names, {"Effects", "Music", "Voices"});
    FillWith<CGuiSlider>(sliders, {"80", "50", "100"});
    FillWith<CGuiButtonToggle>(toggles, {"Subtitles", "Hints"});
    menu.SetSelectedControl(2, Silently);
    names.SetSelectedControl(1, Silently);
    bench.manager.AddPanel(&panel, PanelFlag::Modal, Silently);

    // The point lies on the first toggle, which starts off and must be on after one click.
    bench.Click({450, 292});
    EXPECT_TRUE(toggles.GetControl(0)->AsButtonToggle()->m_bSelected);
    // Pulls the second slider to the left, far enough to take it from 50 down to 0.
    bench.DragMouse({500, 206}, {380, 216});
    EXPECT_EQ(sliders.GetControl(1)->AsSlider()->m_nCurValue, 0);
    Keep(bench.Look(), "theme_rows");
}

// Goes through the touch controls as a player meets them: hidden, shown in combat, shown in
// exploration, and blinking for a tutorial. Each step relies on the state that the one before it
// left in the tracker.
void ShowTouchControls(PanelBench& bench) {
    TouchTracker& tracker = TouchTracker::Instance();
    // The tracker is shared by the whole process, so it is replaced outright, with the layout that
    // the bench baked from the sample. The next check makes sure that the log has no complaint
    // about that file.
    tracker = TouchTracker(ParseTouchLayout(ReadWholeFile(bench.data / "uioverride/controls.txt")));
    EXPECT_EQ(bench.CountInLog("controls.txt"), 0u);
    constexpr GuiPoint OnButtonA{548, 398};

    tracker.SetScheme(TouchScheme::Combat);
    EXPECT_EQ(ColorAt(bench.Look(Night), OnButtonA.x, OnButtonA.y), Night)
        << "no finger has touched the screen";
    // This first touch is what makes the controls appear. They stay after the finger lifts, as the
    // exploration picture shows.
    tracker.FingerDown(0, {0.895f, 0.17f});
    const Picture combat = bench.Look(Night);
    Keep(combat, "touch_combat");
    EXPECT_TRUE(IsWarm(ColorAt(combat, OnButtonA.x, OnButtonA.y)));

    tracker.FingerUp(0, {0.895f, 0.17f});
    tracker.SetScheme(TouchScheme::Exploration);
    // The rectangle runs from 0.9 to 1 across and from 0.8 to 1.067 up. Its middle is 0.95 of 640,
    // or 608, and 0.9335 up, which is about 32 from the top of 480: the point sampled below.
    SetControlPlacement(PLACEMENT_MINIMAP, 0.9f, 0.8f, 1, 1.067f);
    const Picture exploration = bench.Look(Night);
    Keep(exploration, "touch_exploration");
    // Button A is dark here, so any warmth found at this point later comes from the blinking.
    EXPECT_FALSE(IsWarm(ColorAt(exploration, OnButtonA.x, OnButtonA.y)));
    EXPECT_NE(ColorAt(exploration, 608, 32), Night) << "the icon of the folded minimap";

    // A tutorial lets a control blink once a second, until its time is up.
    const auto litInOneSecond = [&] {
        // Counts in how many of four samples, a quarter of a second apart, the button is lit.
        int lit = 0;
        for (int quarter = 0; quarter < 4; ++quarter) {
            // These frames ask for the GUI's input, which has no touch controls.
            bench.Run(4);
            // Brings the exploration controls back before the picture is taken.
            tracker.SetScheme(TouchScheme::Exploration);
            lit += IsWarm(ColorAt(bench.Look(Night), OnButtonA.x, OnButtonA.y));
        }
        return lit;
    };
    g_TutorialControl = TOUCH_A;
    // Just over one second. The first call sees the blinking, and between 1 and 3 lit samples are
    // accepted, as the phase isn't fixed. The second call takes its first sample at about 1.25 s,
    // when the time is up.
    g_TutorialControlTime = 1.1f;
    EXPECT_NEAR(litInOneSecond(), 2, 1);
    EXPECT_EQ(litInOneSecond(), 0);
}

// Runs the whole show at one screen size. The sources, the material and the crate have to be added
// before the first panel loads.
void ShowTheme(int width, int height) {
    PanelBench bench(width, height);
    g_fFontScale = 0.75f;
    bench.AddSources(ThemeSources());
    bench.AddResources({kit::MaterialResource(1, {.textures = {"ui_button_lit"}})});
    bench.Add(BoxModel("crate", 1));
    // Names the tag in the failure when a panel asks for a control that its layout doesn't have.
    g_guiHooks.controlAsked = [](const CExoString&, const CExoString& tag, bool found) {
        EXPECT_TRUE(found) << tag.CStr();
    };
    // Records from here to the end, so a warning from any of the three shows fails the test.
    const RecordedWarnings warnings;
    ShowGallery(bench);
    ShowRows(bench);
    ShowTouchControls(bench);
    // Off-screen no cursor can be made of the pointer's picture, but the sanitisers see it being read.
    CGuiMouseInfo::ShowMouseCursor();
    EXPECT_EQ(warnings.texts, std::vector<std::string>());
}

TEST(ThemePictures, AtFourToThree) {
    ShowTheme(1024, 768);
}

// As high as the next one, so that only the width differs between the two.
TEST(ThemePictures, AtSixteenToNine) {
    ShowTheme(1280, 720);
}

// 1680 by 720 is 7 to 3, the same as 21 to 9.
TEST(ThemePictures, AtTwentyOneToNine) {
    ShowTheme(1680, 720);
}

} // namespace
