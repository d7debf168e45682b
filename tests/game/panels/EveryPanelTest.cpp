// Every type of panel under random input: with and without a game, and with layouts that can't be read.

#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/campaign/CCampaign.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/PanelKinds.h"
#include "game/hud/floaties/FloatyPanels.h"
#include "gui/CPreventGameFromDrawing.h"
#include "tests/game/support/ScreenDriver.h"

#include <gtest/gtest.h>

#include <random>

namespace {

constexpr int FramesOfInput = 120;

// Gives each layout of the sample a replacement of the same name that stops after its header, so
// that no panel finds its controls.
std::vector<BenchSource> DamagedLayouts() {
    std::vector<BenchSource> layouts;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(SAMPLE_SOURCES))
        if (entry.path().extension() == ".screen")
            layouts.push_back({entry.path().stem().string() + ".gui", "GUI V3.2 and no more"});
    return layouts;
}

// Presses or releases something in each frame in which the GUI has the input.
class Monkey {
public:
    // The seed makes a run repeatable. The test passes the panel's number, so a failure comes back
    // with the same input.
    Monkey(GameBench& game, unsigned seed)
        : m_game(game)
        , m_random(seed) {}

    void Play(int frames) {
        for (int frame = 0; frame < frames; ++frame) {
            // Input outside the GUI would steer the game itself, so those frames just pass.
            if (App().m_eInputClass == InputClass::Gui)
                Act();
            m_game.Step();
        }
        // Lets go of everything, whether it is held or not, so that no key stays down for the next
        // panel. The last step lets the game take in these releases.
        for (const SDL_Scancode key : Keys)
            m_game.Key(key, false);
        for (const SDL_GameControllerButton button : Buttons)
            m_game.PadButton(button, false);
        m_game.MouseButton(SDL_BUTTON_LEFT, false);
        m_game.Step();
    }

private:
    static constexpr std::array Keys = {SDL_SCANCODE_UP,    SDL_SCANCODE_DOWN,   SDL_SCANCODE_LEFT,
                                        SDL_SCANCODE_RIGHT, SDL_SCANCODE_RETURN, SDL_SCANCODE_PAGEDOWN,
                                        SDL_SCANCODE_TAB,   SDL_SCANCODE_SPACE};
    static constexpr std::array Buttons = {SDL_CONTROLLER_BUTTON_A, SDL_CONTROLLER_BUTTON_X,
                                           SDL_CONTROLLER_BUTTON_Y, SDL_CONTROLLER_BUTTON_DPAD_DOWN,
                                           SDL_CONTROLLER_BUTTON_DPAD_RIGHT};

    int Below(size_t limit) { return static_cast<int>(m_random() % limit); }

    void Act() {
        // Drawn without regard to what is held, so releases without a press and repeated presses
        // occur too.
        const bool down = Below(2);
        switch (Below(4)) {
        case 0:
            return m_game.Key(Keys[Below(Keys.size())], down);
        case 1:
            return m_game.PadButton(Buttons[Below(Buttons.size())], down);
        case 2:
            return m_game.MouseButton(SDL_BUTTON_LEFT, down);
        default:
            // Drawn in a line of its own because the order in which arguments are evaluated isn't
            // fixed, and the same seed could otherwise give another point.
            const int x = Below(GameBench::Width);
            m_game.MoveMouse(x, Below(GameBench::Height));
        }
    }

    GameBench& m_game;
    std::mt19937 m_random;
};

// Whether there is a game, and whether the layouts can be read.
class EveryPanel : public testing::TestWithParam<std::tuple<bool, bool>> {
protected:
    // What a panel can hold on to and must give back: the pause, the input and the stop on
    // drawing.
    static auto State() {
        return std::tuple(App().m_bGamePaused, App().m_eInputClass, CPreventGameFromDrawing::m_nReferences);
    }
    // A copy, since deleting panels changes the list while it is being walked.
    static std::vector<CGuiPanel*> Panels() { return {Gui().m_Panels.begin(), Gui().m_Panels.end()}; }

    // Also called in the middle of the test, when the input has ended the game. The driver refers
    // to the game, so it is dropped before the game is replaced.
    void Start() {
        failsOnMissingTags.reset();
        game.emplace(layoutsAreSound ? std::vector<BenchSource>() : DamagedLayouts());
        if (inGame) {
            game->NewGame("testcell");
            // A game that the input starts or loads brings its own chapter, and that is how
            // IsSameGame tells it apart.
            Campaign()->m_nChapter = MarkOfTheGame;
        } else {
            Gui().DeletePanel(Panel::Menu);
        }
        game->Step(2);
        // With damaged layouts missing tags are expected, so only sound ones are watched for them.
        if (layoutsAreSound)
            failsOnMissingTags.emplace(*game, Device::Keys);
    }

    // The input may have quit the game, or started or loaded another.
    bool IsSameGame() const {
        return !game->HasEnded() && !App().IsRebooting() &&
               (inGame ? Campaign() && Campaign()->m_nChapter == MarkOfTheGame : !Campaign());
    }

    // What closes may open something else, so this takes a few rounds. Floaties own their panels.
    void CloseAllBut(const std::vector<CGuiPanel*>& kept) {
        for (int round = 0; round < 3; ++round) {
            // Deleting one panel may take others with it, so each pointer is looked up in the
            // present list before it is used. The cast reads the object and has to come after that
            // check.
            for (CGuiPanel* panel : Panels())
                if (!std::ranges::count(kept, panel) && std::ranges::count(Panels(), panel) &&
                    !dynamic_cast<CPanelFloaty*>(panel))
                    Gui().DeletePanel(panel);
            // A fade or a pause left over from a closed panel would spoil the comparison of
            // states.
            Gui().EndFade();
            App().SetGamePaused(false);
            game->Step(2);
        }
    }

    static constexpr int MarkOfTheGame = 2;
    const bool inGame = std::get<0>(GetParam());
    const bool layoutsAreSound = std::get<1>(GetParam());
    std::optional<GameBench> game;
    // Declared after the game, so that it is destroyed first.
    std::optional<ScreenDriver> failsOnMissingTags;
};

// Opens each type in turn, plays on it, closes what was added and compares the state with the one
// before. Types without a kind and those already open are passed over.
TEST_P(EveryPanel, SurvivesRandomInputAndGivesTheGameBack) {
    Start();
    const auto usualState = State();
    for (int number = 1; number < static_cast<int>(Panel::None); ++number) {
        const auto type = static_cast<Panel>(number);
        if (!FindPanelKind(type) || Gui().GetPanel(type))
            continue;
        SCOPED_TRACE(testing::Message() << "panel " << number);
        const std::vector<CGuiPanel*> usualPanels = Panels();
        Gui().NewPanel(type);
        // The in-game menu opens behind a fade.
        game->Step(type == Panel::InGameLoop ? 2 * GameBench::FramesPerSecond : 4);
        // A sound layout must be found. With a damaged one the panel can't be seen, so it must not
        // pause the game or take the input, as the player would have no way out.
        if (const CGuiPanel* panel = Gui().GetPanel(type); layoutsAreSound)
            EXPECT_FALSE(panel && panel->m_nState.layoutMissing);
        else
            EXPECT_EQ(State(), usualState) << "a panel that nobody can see holds the game";

        Monkey(*game, number).Play(FramesOfInput);
        if (IsSameGame())
            CloseAllBut(usualPanels);
        // If the input has led to another game, there is nothing to compare, and the usual state
        // is held against itself.
        EXPECT_EQ(IsSameGame() ? State() : usualState, usualState);
        // Starts afresh after a failure too, so that one bad panel doesn't make all the later ones
        // fail.
        if (!IsSameGame() || State() != usualState)
            Start();
    }
}

// Four runs: with and without a game, each with sound and with damaged layouts.
INSTANTIATE_TEST_SUITE_P(, EveryPanel, testing::Combine(testing::Bool(), testing::Bool()));

} // namespace
