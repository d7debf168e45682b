#pragma once

// Plays the sample game as a person would: only through the events of one kind of device. It reads the game's
// state to steer, and never sets it.
//
//     Playthrough play;
//     play.GoOnFrom("quay");
//     play.Talk("orsa", {"Is something missing?", "Good night"});
//     play.Use("tide_gate");
//     play.SaveAs("gate");
//
// A warning, or a line in the log about something missing, fails the test. What can't be done in time throws,
// and leaves the picture "chapter_stuck".

#include "tests/game/chapter/Hands.h"
#include "tests/game/chapter/MovieSkipper.h"

class CConversation;

enum class Apprentice { Sefa, Corin, OfOnesOwn };

class Playthrough {
public:
    // Each is a part of a reply's words.
    using Replies = std::vector<std::string>;

    // The first start on a new machine: the film, which the player skips, and then the main menu.
    explicit Playthrough(Device device = Device::Keys);
    ~Playthrough();

    // --- Games.

    // Returns as soon as the hero exists. One of the player's own has much spirit, and begins with Cinder.
    void StartNewGame(Apprentice hero = Apprentice::Sefa);
    // Makes a quick save, and keeps it in the build's folder for a later test.
    void SaveAs(const std::string& name);
    // Loads such a save from the main menu.
    void GoOnFrom(const std::string& name);

    // --- Going about. All of these close the cards and boxes that come up.

    // Along the area's paths. False when a conversation, a fight or another area has come first.
    bool WalkTo(const Vector& point, float within = 0.6f);
    bool WalkTo(const std::string& tag, float within = 0.6f);
    // Walks up to a creature or a placeable, selects it and presses the button.
    void Use(const std::string& tag);
    // Use, and then Listen.
    void Talk(const std::string& tag, const Replies& replies = {});
    // Waits for a conversation, skips its lines, and gives these replies in their order. Returns at its end.
    void Listen(const Replies& replies = {});
    // Waits until the hero can be steered, in a fight or outside.
    void WaitForControl(float seconds = 20);
    void WaitUntil(const std::string& what, const std::function<bool()>& condition, float seconds = 20);
    // Closes a chapter card, a message or a list of rewards. False when there is none.
    bool CloseBox();
    // Opens the menu, and gives the points of three new levels to all attributes alike and to the Lamp Pole.
    void SpendPoints();

    // --- What the player knows.

    static bool HasControl();
    static bool IsFighting();
    static std::string AreaTag();
    // The one that the player takes part in, or null.
    static CConversation* Conversation();
    static bool IsDone(const char* quest, int task);
    // Whether a line or a message with these words has been on the screen.
    bool HasRead(const std::string& words) const;
    // Whether they are among the last things that were said, be it in passing.
    static bool HasHeard(const std::string& words);

    // Writes the picture "chapter_NAME". With CHAPTER_PICTURES set in the environment, every line of a
    // conversation and every box leaves a picture too.
    void Photograph(const std::string& name);
    // The same, but only with CHAPTER_PICTURES.
    void Glance(const std::string& name);
    [[noreturn]] void GiveUp(const std::string& why);

private:
    // Fails the test for each warning, and for each line in the log about something missing.
    struct Judge {
        Judge();
        ~Judge();
    };
    // These watch the game from its very start, and so stand before it.
    Judge m_judge;
    MovieSkipper m_skipper;

public:
    GameBench game;
    Hands hands;
    ScreenDriver screen;

private:
    void MakeHero();
    // Turns toward the point for one frame. Gives the degrees that are left.
    float TurnToward(const Vector& point);
    void Accept();
    void SkipLine();
    void ChooseReply(const std::string& words);
    void Read(const std::string& text);

    Device m_device;
    std::vector<std::string> m_read;
};
