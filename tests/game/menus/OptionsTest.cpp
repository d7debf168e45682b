// The screens of settings, worked with each kind of device.

#include "core/base/Hooks.h"
#include "engine/backend/RenderSystem.h"
#include "engine/backend/Zyphra.h"
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/app/CGameOptions.h"
#include "game/hud/CManagerVorlings.h"
#include "gui/controls/CGuiNavigable.h"
#include "input/InputSettings.h"
#include "platform/win32/input/DirectInput.h"
#include "sound/CExoSound.h"
#include "support/RunProgram.h"
#include "support/TemporaryFolder.h"
#include "tests/game/support/BenchFiles.h"
#include "tests/game/support/ScreenDriver.h"

#include <gtest/gtest.h>

#include <variant>

namespace {

// A screen, and the setting in its first row.
struct Setting {
    const char* entry;
    Panel screen;
    // Reads the setting now in force. It returns a double so that switches, whole numbers and
    // fractions fit one table and can be compared alike.
    double (*value)();
    // The names of the controls have the values that most of these screens share. The picture's
    // screen replaces them, and the test of the brightness relies on them by passing an empty
    // Setting.
    const char* names = "ListBoxLabels";
    const char* arrow = "ArrowLeft";
    const char* defaults = "ButtonDefault";
};

const Setting Settings[] = {
    {"Sound", Panel::OptionsAudio, []() -> double { return Options().m_nSoundFXVolume; }},
    {"Difficulty", Panel::OptionsDifficulty, []() -> double { return Options().GetCombatDifficulty(); }},
    {"Subtitles", Panel::OptionsFeedback,
     []() -> double { return static_cast<int>(Options().m_eSubtitles); }},
    {"Controls", Panel::OptionsControl,
     []() -> double { return App().m_pInputSettings->GetOption(InputOption::TouchSensitivity); }},
    {"Picture", Panel::CustomVideo, []() -> double { return RenderSystem::r_settings.m_bSoftShadows; },
     "ListOptions", "LabelArrowLeft", "ButtonDefaults"},
};

// Searches the bench's whole home folder and ignores case in the name. The text is returned as a
// copy, so one taken earlier can be compared with the file as it is later. If there is no such
// file, the exception fails the test.
std::string SettingsFile(const GameBench& game) {
    for (const auto& file : std::filesystem::recursive_directory_iterator(game.Home()))
        if (strcasecmp(file.path().filename().c_str(), "brelvandor.ini") == 0)
            return ReadWholeFile(file.path());
    throw std::runtime_error("There is no settings file.");
}

// Works only from the list of options, so a test has to return there before it opens the next
// screen.
void Open(ScreenDriver& player, const char* entry) {
    player.Press(player.Row("OptionsListBox", entry));
}

// Moves the setting one step to the left. A pointer selects the row and then hits its arrow, while
// the other devices focus the row and push left. Whether that changes anything depends on the
// value before it, so the callers start from a known one.
void Change(ScreenDriver& player, const Setting& setting) {
    if (player.HasPointer()) {
        player.Press(player.Row(setting.names, 0));
        player.Press(setting.arrow);
    } else {
        player.Focus(player.Row(setting.names, 0));
        player.Give(Push::Left);
    }
}

TEST(Options, ASettingChangesOnlyWhenItIsAccepted) {
    GameBench game;
    Gui().DeletePanel(Panel::Menu);
    Gui().NewPanel(Panel::Options);
    game.Step(2);
    for (const Device device : AllDevices) {
        ScreenDriver player(game, device);
        for (const Setting& setting : Settings) {
            SCOPED_TRACE(testing::Message() << setting.entry << " by device " << static_cast<int>(device));
            Open(player, setting.entry);
            // Starting from the defaults makes the step to the left begin at the same value for
            // each device, whatever an earlier round has left.
            player.Press(setting.defaults);
            player.Press("ButtonAccept");
            const double usual = setting.value();
            const std::string usualFile = SettingsFile(game);

            Open(player, setting.entry);
            Change(player, setting);
            // Leaving with a change brings a question, and OK there means to give the change up.
            // Neither the value in force nor the file may differ afterwards.
            player.Press("ButtonCancel");
            ASSERT_TRUE(Gui().GetPanel(Panel::Confirmation));
            player.Press("ButtonOk");
            EXPECT_EQ(setting.value(), usual);
            EXPECT_EQ(SettingsFile(game), usualFile);

            Open(player, setting.entry);
            Change(player, setting);
            player.Press("ButtonAccept");
            // Accepting closes the screen at once and asks nothing.
            ASSERT_FALSE(Gui().GetPanel(setting.screen));
            EXPECT_NE(setting.value(), usual);
            EXPECT_NE(SettingsFile(game), usualFile);

            // Puts things back for the next device, and shows that the defaults lead to the same
            // file, byte for byte.
            Open(player, setting.entry);
            player.Press(setting.defaults);
            player.Press("ButtonAccept");
            EXPECT_EQ(setting.value(), usual);
            EXPECT_EQ(SettingsFile(game), usualFile);
        }
    }
}

TEST(Options, UpAndDownLeadFromAButtonToTheRowsWhateverTheLayoutHasThere) {
    GameBench game;
    Gui().DeletePanel(Panel::Menu);
    Gui().NewPanel(Panel::OptionsFeedback);
    game.Step(2);
    ScreenDriver player(game, Device::Keys);
    // Up has to enter the list at its last row, which is 1 here, and Down at its first.
    for (const auto& [push, direction, row] :
         {std::tuple{Push::Up, GuiDirection::Up, 1}, {Push::Down, GuiDirection::Down, 0}}) {
        CGuiControl& button = player.Control("ButtonDefault");
        // The button's neighbour is made another button on purpose. The screen must lead to the
        // rows in spite of what the layout says.
        button.AsNavigable()->SetMoveToControl(direction, &player.Control("ButtonAccept"));
        player.Focus(button);
        player.Give(push);
        // The list has to be active along with its row, or the focus would be only half moved.
        EXPECT_TRUE(player.Row("ListBoxLabels", row).m_nFlags.active);
        EXPECT_TRUE(player.Control("ListBoxLabels").m_nFlags.active);
    }
}

TEST(Options, ScreensOverTheControlsDoNotShowItsHelpLine) {
    GameBench game;
    Gui().DeletePanel(Panel::Menu);
    Gui().NewPanel(Panel::Options);
    game.Step(2);
    ScreenDriver player(game, Device::Keys);
    Open(player, "Controls");
    // The two screens are left in different ways, so each comes with its own push.
    for (const auto& [button, screen, wayBack] :
         {std::tuple{"ButtonCont", Panel::ControllerDisplay, Push::Accept},
          {"ButtonKeys", Panel::ControlDisplay, Push::Back}}) {
        // A row in focus gives the help line a text, without which its disappearance could not be
        // seen.
        player.Focus(player.Row("ListBoxLabels", 0));
        const std::string help = player.TextOf("LabelHelp");
        EXPECT_FALSE(help.empty());
        player.Press(button);
        ASSERT_TRUE(Gui().GetPanel(screen));
        EXPECT_EQ(player.TextOf("LabelHelp"), "");
        player.Give(wayBack);
        game.Step(2);
        ASSERT_FALSE(Gui().GetPanel(screen));
        // The line must come back as it was, with the focus still on the same row.
        EXPECT_EQ(player.TextOf("LabelHelp"), help);
    }
}

TEST(Options, DefaultsAreWhatTheGameCameWith) {
    GameBench game;
    InputSettings& keys = *App().m_pInputSettings;
    const int column = InputSettings::Columns[1];
    // This column is empty for Back by default, so the key put here has to be gone again, which
    // the last check sees as None. Both changes are made behind the screens' backs, and the
    // screens must still undo them.
    keys.SetKeySetting(KeyAction::Back, column, DIK_K);
    Options().m_eSubtitles = SubtitleMode::NoReplies;

    ScreenDriver player(game, Device::Keys);
    for (const Panel screen : {Panel::OptionsFeedback, Panel::ControlDisplay}) {
        Gui().ClearPanelsTransition();
        Gui().NewPanel(screen);
        game.Step(2);
        player.Press("ButtonDefault");
        player.Press("ButtonAccept");
    }
    // The screen of keys is the last one opened, and it asks for one more OK after Accept.
    player.Press("ButtonOk");
    EXPECT_EQ(Options().m_eSubtitles, SubtitleMode::All);
    EXPECT_EQ(keys.GetKeySetting(KeyAction::Back, column), uint32_t{KeyCode::None});
}

// An option, and its value where the game acts on it. A name in place of the row is that of a button.
struct Effect {
    Panel screen;
    // Holds the index of a row, which is changed by a push to the left, or the name of a button,
    // which is simply pressed.
    std::variant<int, const char*> control;
    double (*value)();
};

// Returning a double here spares the lambdas in the table a return type of their own, since each
// of them must fit the same kind of pointer.
double InputOptionInForce(int option) {
    return App().m_pInputSettings->GetOption(option);
}

const Effect Effects[] = {
    {Panel::OptionsAudio, 0, []() -> double { return g_pExoSound->GetLevel(VolumeGroup::Effects); }},
    {Panel::OptionsAudio, 1, []() -> double { return g_pExoSound->GetLevel(VolumeGroup::Music); }},
    {Panel::OptionsAudio, 2, []() -> double { return Options().m_nMovieVolume; }},
    {Panel::OptionsAudio, 3, []() -> double { return g_pExoSound->GetLevel(VolumeGroup::Dialog); }},
    {Panel::OptionsAudio, 4, []() -> double { return EnvironmentalFXEnabled; }},
    {Panel::CustomVideo, 0, []() -> double { return enableshadowblur; }},
    {Panel::CustomVideo, 1, []() -> double { return RenderSystem::r_settings.m_bBloomLighting; }},
    {Panel::CustomVideo, 2, []() -> double { return doframebuffer; }},
    {Panel::CustomVideo, 3, []() -> double { return RenderSystem::r_settings.m_bFocusTrails; }},
    {Panel::OptionsVideo, 0, []() -> double { return ZypGetGamma(); }},
    {Panel::OptionsDifficulty, 0, []() -> double { return Options().GetDamageToPC(); }},
    {Panel::OptionsDifficulty, 1, []() -> double { return Options().GetMinigameDamage(); }},
    {Panel::OptionsFeedback, 0, []() -> double { return static_cast<int>(Options().m_eSubtitles); }},
    {Panel::OptionsFeedback, 1, []() -> double { return Options().m_bGore; }},
    {Panel::OptionsControl, 0, []() -> double { return App().m_pInputSettings->GetTouchScale(); }},
    {Panel::OptionsControl, 1, []() -> double { return App().m_pInputSettings->GetLookScale(); }},
    {Panel::OptionsControl, 2, [] { return InputOptionInForce(InputOption::Evade); }},
    {Panel::OptionsControl, 3, [] { return InputOptionInForce(InputOption::CameraFollow); }},
    {Panel::OptionsControl, "ButtonKBMS", []() -> double { return g_InputExpert; }},
    {Panel::OptionsControl, "ButtonAutoRun", [] { return InputOptionInForce(InputOption::AutoRun); }},
};

// Writes the values as one line, such as "In force: 1.000000 0.000000". The words in front and the
// line's end make sure that a search in the other process's output finds the whole list or
// nothing.
std::string EffectsInForce() {
    std::string values = "In force:";
    for (const Effect& effect : Effects)
        values += " " + std::to_string(effect.value());
    return values + "\n";
}

// The test runs itself as a second process, which only starts on the first one's settings and reports.
TEST(Options, EachTakesEffectAndIsThereAtTheNextStart) {
    // The variable is set only for the second process, so it tells the two roles apart.
    if (const char* file = std::getenv("EARLIER_SETTINGS")) {
        // The settings have to be handed over before the bench is made, because the game reads
        // them as it starts.
        BenchFiles::nextSettings = ReadWholeFile(file);
        const GameBench game;
        std::fputs(EffectsInForce().c_str(), stdout);
        return;
    }

    GameBench game;
    ScreenDriver player(game, Device::Keys);
    Gui().DeletePanel(Panel::Menu);
    for (const Effect& effect : Effects) {
        // The number shown on a failure is the place in Effects, counted from 0, so 5 is the first
        // row of the picture's screen.
        SCOPED_TRACE(&effect - Effects);
        const double before = effect.value();
        // Accepting a screen may lead back to a list. Both lists are removed so that the next
        // screen opens on its own and the names of its controls are found there.
        for (const Panel list : {Panel::Options, Panel::CustomVideo})
            Gui().DeletePanel(list);
        game.Step();
        Gui().NewPanel(effect.screen);
        game.Step(2);
        // Gives null if the variant holds a button's name, which leads to the other branch.
        if (const int* row = std::get_if<int>(&effect.control)) {
            player.Focus(
                player.Row(effect.screen == Panel::CustomVideo ? "ListOptions" : "ListBoxLabels", *row));
            player.Give(Push::Left);
        } else {
            player.Press(std::get<const char*>(effect.control));
        }
        player.Press("ButtonAccept");
        // Each option must differ from its value at the start, since the second process could
        // otherwise pass by showing its defaults.
        EXPECT_NE(effect.value(), before);
    }

    // The folder has to live until the second process has ended, because that process reads the
    // settings from it.
    const TemporaryFolder folder;
    // The link in /proc leads to the program that is running now. The star is escaped for the
    // shell, so that it reaches the filter as it is and selects this test alone.
    const EndedProgram next = RunProgram("EARLIER_SETTINGS='" + folder.Write("settings", SettingsFile(game)) +
                                         "' '" + std::filesystem::read_symlink("/proc/self/exe").string() +
                                         "' --gtest_filter=Options.EachTakesEffect\\*");
    EXPECT_EQ(next.code, 0);
    EXPECT_NE(next.output.find(EffectsInForce()), std::string::npos) << EffectsInForce() << next.output;
}

TEST(Options, AKeyIsBoundAnewButEscapeCantBeTaken) {
    GameBench game;
    Gui().DeletePanel(Panel::Menu);
    Gui().NewPanel(Panel::OptionsControl);
    ScreenDriver player(game, Device::Keys);
    player.Press("ButtonKeys");
    // Kept to show at the end that the menu's own key has not been touched.
    const uint32_t menuKey =
        App().m_pInputSettings->GetKeySetting(KeyAction::Start, InputSettings::Columns[0]);
    const std::string before = player.TextOf(player.Row("ListBoxKey1", 0));

    // Accept on a row makes the screen wait for a key, which then becomes the new binding.
    player.Give(Push::Accept);
    game.Step(2);
    game.PressKey(SDL_SCANCODE_ESCAPE);
    game.Step(2);
    // The screen may answer Escape with a message. The test accepts either way, as long as the row
    // keeps its text.
    if (Gui().GetPanel(Panel::Confirmation))
        player.Press("ButtonOk");
    EXPECT_EQ(player.TextOf(player.Row("ListBoxKey1", 0)), before);

    player.Give(Push::Accept);
    game.Step(2);
    game.PressKey(SDL_SCANCODE_SEMICOLON);
    game.Step(2);
    player.Give(Push::Up);
    player.Press("ButtonAccept");
    player.Press("ButtonOk");
    // The keys are stored as DirectInput codes, and 0x27 is the semicolon.
    EXPECT_EQ(App().m_pInputSettings->GetKeySetting(0, InputSettings::Columns[0]), 0x27u);
    EXPECT_EQ(App().m_pInputSettings->GetKeySetting(KeyAction::Start, InputSettings::Columns[0]), menuKey);
}

TEST(Options, TheBrightnessIsShownAtOnceAndKeptOnlyWhenAccepted) {
    GameBench game;
    Gui().DeletePanel(Panel::Menu);
    Gui().NewPanel(Panel::CustomVideo);
    game.Step(2);
    // Taken before any change, this is what both cancelling and the defaults must lead back to.
    const float usual = ZypGetGamma();
    for (const Device device : AllDevices) {
        SCOPED_TRACE(static_cast<int>(device));
        ScreenDriver player(game, device);
        const auto open = [&] { player.Press(player.Row("ListOptions", "Brightness")); };
        const auto darken = [&] {
            open();
            // The empty Setting has the usual names of the list and the arrow, and Change reads
            // nothing else. One step to the left makes the picture darker, which is a higher
            // gamma, and it must be in force before anything is accepted.
            Change(player, {});
            EXPECT_GT(ZypGetGamma(), usual);
        };
        darken();
        player.Press("ButtonCancel");
        player.Press("ButtonOk");
        EXPECT_EQ(ZypGetGamma(), usual);

        darken();
        player.Press("ButtonAccept");
        // Reading the file again replaces the value in memory, so the comparison shows what was
        // really stored.
        Options().LoadFromDisk();
        EXPECT_EQ(Options().m_fGamma, ZypGetGamma());

        // Goes back to the defaults so that the next device starts from the same brightness.
        open();
        player.Press("ButtonDefault");
        player.Press("ButtonAccept");
        EXPECT_EQ(ZypGetGamma(), usual);
    }
}

TEST(OptionsScreens, AllHaveWhatTheyShow) {
    const struct {
        Panel type;
        const char* name;
        // The panel that has to lie under the screen, for those that can't be shown on their own.
        std::optional<Panel> below{};
    } screens[] = {
        {Panel::Options, "options"},
        {Panel::OptionsAudio, "options_sound"},
        {Panel::CustomVideo, "options_picture"},
        {Panel::OptionsVideo, "options_brightness"},
        {Panel::OptionsDifficulty, "options_difficulty"},
        {Panel::OptionsFeedback, "options_subtitles"},
        {Panel::OptionsControl, "options_controls"},
        {Panel::OptionsController, "options_pad"},
        {Panel::ControlDisplay, "options_keys"},
        {Panel::ControllerDisplay, "options_controls_picture"},
        {Panel::E3Start, "demonstration"},
        {Panel::E3QuitGame, "demonstration_quit", Panel::Options},
        {Panel::AreaSelect, "area_select", Panel::Menu},
        {Panel::Master, "master_saves", Panel::CharacterSelect},
        {Panel::CharacterModelSelect, "character_two_steps", Panel::CharacterSelect},
    };
    GameBench game;
    ScreenDriver player(game, Device::Keys);
    for (const auto& [type, name, below] : screens) {
        SCOPED_TRACE(name);
        Gui().ClearPanelsTransition();
        // The panels are cleared in each round, so the help bar has to be put up again before the
        // screen that may use it.
        Gui().NewPanel(Panel::HelpBar);
        if (below) {
            Gui().NewPanel(*below);
            WaitForModel(game);
        }
        Gui().NewPanel(type);
        game.Run(1);
        InspectScreen(game, name);
        // The picture of the controls is closed by Accept, and the other screens by Back.
        player.Give(type == Panel::ControllerDisplay ? Push::Accept : Push::Back);
        game.Step(2);
        EXPECT_FALSE(Gui().GetPanel(type)) << "It can't be left.";
    }
}

} // namespace
