#pragma once

// Works the game's screens as a player would, with one kind of device alone, and checks how they look.
//
//     for (const Device device : AllDevices) {
//         ScreenDriver player(game, device);
//         player.Press(player.Row("ListBoxButtons", "Options"));
//         player.Press("ButtonBack");
//     }
//
// Controls are found by their tags in the layouts, in the topmost panel that has one.

#include "tests/game/support/GameBench.h"

#include <array>

class CGuiControl;
class CGuiPanel;

enum class Device { Keys, Mouse, Pad, Touch };
inline constexpr std::array AllDevices = {Device::Keys, Device::Mouse, Device::Pad, Device::Touch};

enum class Push { Up, Left, Down, Right, Accept, Back, PreviousTab, NextTab, Menu };

class ScreenDriver {
public:
    // From now on a tag that a layout lacks fails the test.
    ScreenDriver(GameBench& game, Device device);

    bool HasPointer() const { return m_device == Device::Mouse || m_device == Device::Touch; }

    // What isn't there fails the test and ends it.
    static CGuiControl& Control(const std::string& tag);
    static CGuiControl& Row(const std::string& list, int index);
    // The first row whose text contains this.
    static CGuiControl& Row(const std::string& list, const std::string& text);
    // Of a label or a button.
    static std::string TextOf(CGuiControl& control);
    static std::string TextOf(const std::string& tag) { return TextOf(Control(tag)); }

    // Leads the focus there with the directions, or points at it.
    void Focus(CGuiControl& control);
    // The same, and then accepts or clicks. A panel that has opened unasked is looked at first.
    void Press(CGuiControl& control);
    void Press(const std::string& tag) { Press(Control(tag)); }
    // A key or a button of the pad. With a pointer, this is the key.
    void Give(Push push);
    // On the screen where an apprentice is chosen.
    void ShowNextHero();
    // Runs until the screen has faded in.
    void WaitForFade();

private:
    void Navigate(CGuiControl& control);

    GameBench& m_game;
    Device m_device;
};

// Runs until the panels that have opened unasked listen to presses.
void LookAtScreen(GameBench& game);

// Draws frames until the model view has lifted its cover: it counts only the time in which it is drawn.
void WaitForModel(GameBench& game);

// Fails the test for each picture or text that a visible control of any panel names and the game lacks, and
// for each text that is cut off. Then writes the frame to build/test/pictures/NAME_WIDTH.png.
void InspectScreen(GameBench& game, const std::string& name);
