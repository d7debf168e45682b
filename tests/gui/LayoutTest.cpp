// Layouts: what the baker makes of a screen and refuses in one, and what panels do with missing and damaged files.

#include "core/base/CIniParser.h"
#include "core/formats/CTlkTable.h"
#include "engine/textures/CZypTexture.h"
#include "gui/CPreventGameFromDrawing.h"
#include "gui/Form.h"
#include "input/CInputTypeManager.h"
#include "kit/formats/Gff.h"

#include <random>

namespace {

using Layouts = FormTest;

constexpr char SmallTheme[] = "colour amber FF8000\n"
                              "style label\n  kind label\n  ink amber\n  border\n    inset 3\n    tint amber\n"
                              "style list\n  kind list\n";

TEST_F(Layouts, TakeTheirLookFromTheThemeAndTheirTextsByName) {
    bench.AddSources({{"screens/look.theme", SmallTheme},
                      {"words.texts", "farewell \"Good night\"\n"},
                      {"words.talk", ""},
                      {"screens/note.screen", "style lower\n  align right bottom\n"
                                              "panel 10 20 300 200\n  opacity 50\n  backdrop 0000FF\n"
                                              "label Back 0 0 10 10\n"
                                              "label Note 4 6 100 50 lower\n  text farewell\n  border\n    inset 5\n"}});
    bench.AddResource("stringtokens.2da", "2DA V2.0\n\nToken\n0 Name\n");
    CIniParser switches;
    CTlkTable texts(switches);
    ASSERT_TRUE(texts.OpenFile("HD0:words"));
    g_pExoBase->m_pTalkTable = &texts;

    CGuiPanel panel(&bench.manager);
    CGuiLabel note, absent;
    panel.StartLoadFromLayout("note");
    panel.InitControl(note, "Note");
    panel.InitControl(absent, "note");
    panel.StopLoadFromLayout();

    EXPECT_EQ(std::vector(panel.m_Controls.begin(), panel.m_Controls.end()), (std::vector<CGuiControl*>{nullptr, &note}));
    EXPECT_STREQ(note.m_Text.m_Params.m_sText.CStr(), "Good night");
    EXPECT_EQ(note.m_Text.m_Extent, (CGuiExtent{9, 11, 90, 40}));
    EXPECT_EQ(note.m_Border.m_Params.m_Color, note.m_Text.m_Params.m_Color) << "an amended border keeps the rest";

    bench.manager.AddPanel(&panel, PanelFlag::None, Silently);
    const Picture picture = bench.Look();
    EXPECT_NEAR(picture.At(200, 100).b, 128, 2);
    EXPECT_NEAR(picture.At(104, 64).r, 128, 2) << "the last letter stands in the lower right corner";
    EXPECT_EQ(picture.At(24, 35).r, 0);
}

TEST(ScreenSources, MistakesAreToldWithFileAndLine) {
    const std::pair<const char*, const char*> cases[] = {
        {"label A 0 0 9 9", "accepted"},
        {"lable A 0 0 9 9", "a.screen:2: there is no style \"lable\""},
        {"label A 95 0 9 9", "a.screen:2: the control reaches out"},
        {"label A 0 0 9 9\nlabel A 0 0 9 9", "a.screen:3: \"A\" has this tag"},
        {"label A 0 0 9 9\n  text gone", "a.screen:3: there is no text"},
        {"label A 0 0 9 9\n  picture gone", "a.screen:3: there is no texture \"gone\""},
        {"label A 0 0 9 9\n  font gone", "a.screen:3: there is no font \"gone\""},
        {"label A 0 0 9 9\n  ink umber", "a.screen:3: there is no colour"},
        {"label A 0 0 9 9\n  padding 2", "a.screen:3: a label has no setting \"padding\""},
        {"label A 0 0 9 9\n  align middle left", "a.screen:3: \"middle\" is none of"},
        {"label A 0 0 9 9\nrow A B", "a.screen:3: there is no control \"B\""},
        {"list A 0 0 9 9", "a.screen:2: a list needs an item"},
        {"list A 0 0 9 9 label\n  kind bar", "look.theme:4: a bar has no setting \"ink\" (for a.screen:2)"},
        {"style loop loop\nloop A 0 0 9 9", "a.screen:2: the style \"loop\" builds on itself"},
    };
    for (const auto& [lines, complaint] : cases) {
        const std::string told = ComplaintAbout({{"look.theme", SmallTheme}, {"a.screen", std::string("panel 0 0 100 100\n") + lines}});
        EXPECT_TRUE(told.starts_with(complaint)) << lines << "\n" << told;
    }
}

TEST_F(Layouts, AScreenThatCannotBeSeenHoldsNoInputAndGoes) {
    bench.AddResource("flat.gui", kit::WriteGff("GUI ", kit::GffStruct()));
    bench.AddResource("junk.gui", "GUI V3.2 and no more");
    Form& below = Open();
    for (const char* layout : {"absent", "flat", "junk"}) {
        SCOPED_TRACE(layout);
        Form& unseen = Open(PanelFlag::Modal, layout);
        unseen.m_bGrabInput = unseen.m_bPreventGameDrawing = true;
        unseen.SetVisible(true);
        EXPECT_FALSE(CInputTypeManager::GetNewest());
        EXPECT_EQ(CPreventGameFromDrawing::m_nReferences, 0);

        bench.Type(SDL_SCANCODE_RETURN);
        EXPECT_EQ(below.TakeHeard(), "First ");
        EXPECT_EQ(bench.manager.m_Panels.GetCount(), 1);
    }
}

TEST_F(Layouts, AClosedScreenLetsGoOfItsPictures) {
    const auto isLoaded = [] { return ZypTextureSetFrame("dot", 0, TextureFrameMode::Clamp) != nullptr; };
    Form& form = Open();
    bench.Run();
    EXPECT_TRUE(isLoaded());
    form.SetToBeDeleted(CGuiPanel::AfterEvent);
    bench.Run(3);
    EXPECT_FALSE(isLoaded());
}

TEST_F(Layouts, DamagedOnesNeitherCrashNorGrow) {
    constexpr int Batches = 20, BatchSize = 500;
    constexpr uint32_t Extremes[] = {0, 1, 0x7FFF, 0x7FFFFFFF, 0x80000000, 0xFFFFFFFF, 0x7F7FFFFF, 0x7FC00000};
    const std::string good = ReadWholeFile(bench.data / "screens/form.gui");
    SetScreenSize(64, 48);
    std::mt19937 random(1);
    int loaded = 0;
    for (int batch = 0; batch < Batches; ++batch) {
        for (int index = 0; index < BatchSize; ++index) {
            std::string file = good;
            for (int changes = 1 + random() % 6; changes > 0; --changes) {
                const uint32_t word = random() % 2 ? Extremes[random() % std::size(Extremes)] : random() % 64;
                std::memcpy(&file[random() % (file.size() / 4) * 4], &word, sizeof(word));
            }
            bench.data.Write("damaged/d" + std::to_string(index) + ".gui", index % 50 ? file : file.substr(0, random() % file.size()));
        }
        bench.resources.AddResourceDirectory("HD0:damaged");
        for (int index = 0; index < BatchSize; ++index) {
            Form form(&bench.manager, ("d" + std::to_string(index)).c_str());
            loaded += !form.m_nState.layoutMissing;
            ASSERT_LE(form.m_Controls.GetCount(), 4096);
            form.bar.SetCurValue(INT32_MAX, 1);
            ASSERT_LE(form.bar.m_Progress.m_EventScheduler.GetNumPendingEvents(), 0x10000);
            for (const GuiEvent id : {GuiEvent::Down, GuiEvent::Down, GuiEvent::Right, GuiEvent::Down, GuiEvent::PageDown})
                form.HandleInputEvent(id, GuiPress);
            form.HitCheckMouse(400, 100);
            if (index % 10 == 0) {
                bench.manager.AddPanel(&form, PanelFlag::None, Silently);
                bench.Run();
            }
        }
        bench.resources.RemoveResourceDirectory("HD0:damaged");
    }
    EXPECT_GT(loaded, Batches * BatchSize / 4) << "many copies have to get past the reader of the file";
}

} // namespace
