/*
 * Turns random numbers into key, mouse, pad, touch and window events for a running game, and
 * counts the frames and deaths that come of them. Play draws a weighted whim, and Follow carries
 * it out, choosing between walking, fighting and working a screen by the state the game is in at
 * that moment. FindWayOut tests whether the game still answers. Game time passes only through
 * Step, which also counts deaths and slips in extra saves and loads. Held keys and fingers are
 * remembered, so that LetGo can release them.
 */
#include "tests/game/soak/RandomPlayer.h"

#include "engine/backend/ZyphraWindow.h"
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/hud/CManagerVorlings.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CObjectStorage.h"
#include "game/world/ground/FlatGeometry.h"
#include "input/touch/TouchControls.h"
#include "platform/win32/window/Window.h"

#include <ranges>
#include <unistd.h>

#include <SDL_events.h>

namespace {

constexpr int Second = GameBench::FramesPerSecond;

constexpr SDL_Scancode Strike = SDL_SCANCODE_COMMA, Forward = SDL_SCANCODE_W;
constexpr SDL_Scancode FightKeys[] = {
    SDL_SCANCODE_PERIOD, SDL_SCANCODE_SPACE, SDL_SCANCODE_F, SDL_SCANCODE_E, SDL_SCANCODE_LSHIFT,
    SDL_SCANCODE_Q,      SDL_SCANCODE_TAB,   SDL_SCANCODE_A, SDL_SCANCODE_S, SDL_SCANCODE_D,
    SDL_SCANCODE_1,      SDL_SCANCODE_2,     SDL_SCANCODE_3, SDL_SCANCODE_4, SDL_SCANCODE_5};
constexpr SDL_Scancode MenuKeys[] = {SDL_SCANCODE_P, SDL_SCANCODE_M, SDL_SCANCODE_J,
                                     SDL_SCANCODE_I, SDL_SCANCODE_H, SDL_SCANCODE_ESCAPE};
// Return stands here twice, so AnyOf picks it two times in eight.
constexpr SDL_Scancode ScreenKeys[] = {SDL_SCANCODE_UP,    SDL_SCANCODE_DOWN,   SDL_SCANCODE_LEFT,
                                       SDL_SCANCODE_RIGHT, SDL_SCANCODE_RETURN, SDL_SCANCODE_RETURN,
                                       SDL_SCANCODE_TAB,   SDL_SCANCODE_Q};
constexpr int MouseButtons[] = {SDL_BUTTON_LEFT, SDL_BUTTON_MIDDLE, SDL_BUTTON_RIGHT};
constexpr int MostTouchControls = 20;
constexpr SDL_Point WindowSizes[] = {{960, 540}, {1280, 720}, {640, 480}, {500, 900}, {97, 61}};
constexpr int PadButtonCount = SDL_CONTROLLER_BUTTON_DPAD_RIGHT + 1;

bool IsDead() {
    return Player() && Player()->GetDead();
}

bool HasControl() {
    const InputClass input = App().m_eInputClass;
    return Player() && !IsDead() && (input == InputClass::Exploration || input == InputClass::Combat) &&
           !IsCutsceneRunning() && !App().m_bPaused;
}

bool IsFlying() {
    return App().m_eInputClass == InputClass::MiniGame && !App().m_bPaused;
}

// Needs a hero: ChooseGoal checks for one first, and Seek runs only after HasControl has.
Vector WayTo(const CGameObject& object) {
    return Flat(object.GetPosition() - Player()->GetPosition());
}

} // namespace

bool RandomPlayer::IsInMainMenu() {
    CGuiPanel* menu = Gui().GetPanel(Panel::Menu);
    return menu && menu->GetVisible();
}

// --- Playing.

void RandomPlayer::Play(float seconds) {
    // How often each whim comes, in the order of Whim.
    std::discrete_distribution<int> whims{24, 10, 5, 4, 3, 1, 2, 1, 4, 2};
    // Time is counted in game frames, not by the clock, so a slow machine plays the same length of
    // game.
    const int end = m_frames + static_cast<int>(seconds * Second);
    while (m_frames < end && !m_game.HasEnded() && !IsInMainMenu()) {
        // The weights add up to 56, so Seek comes 24 times in 56 and Load or Unplug once each.
        const auto whim = static_cast<Whim>(whims(m_random));
        // A whim lasts from half a second to just under four and a half, cut to what is left. Half
        // the time its keys, buttons and fingers stay down into the next whim.
        Follow(whim, std::min(Second / 2 + Below(4 * Second), end - m_frames));
        if (OneIn(2))
            LetGo();
    }
    // Whatever the last whim was, nothing it held down is carried into FindWayOut or the next
    // call.
    LetGo();
}

void RandomPlayer::Follow(Whim whim, int frames) {
    switch (whim) {
    case Whim::Save:
        return Press(SDL_SCANCODE_F5);
    case Whim::Load:
        return Press(SDL_SCANCODE_F9);
    case Whim::Unplug:
        m_game.UnplugPad();
        return Step();
    case Whim::Window:
        HandleWindow();
        return Step();
    case Whim::Stand:
        LetGo();
        // Standing still is one long Step, so BeImpatient gets a single chance in it.
        return Step(frames);
    case Whim::Menu:
        Press(AnyOf(MenuKeys));
        break;
    default:
        // Otherwise the earlier goal stands, so a walk can go on across several whims.
        if (OneIn(2))
            ChooseGoal();
    }

    // Without control of the hero, a seeker tries to leave about twice a second and works the
    // screen about as often. The other whims that get that far work it on about every third pass.
    const bool seeks = whim == Whim::Seek || whim == Whim::SeekAndFumble;
    // The state is asked for afresh on each pass, since any frame may start a scene, a fight or a
    // load. The Step in the loop's head moves time on even when the body sends nothing.
    for (const int end = m_frames + frames; m_frames < end && !m_game.HasEnded(); Step()) {
        if (whim == Whim::Fumble || (whim == Whim::SeekAndFumble && OneIn(4)))
            Fumble();
        else if (whim == Whim::Touch)
            Touch();
        else if (HasControl())
            Seek();
        else if (IsFlying())
            Fight();
        else if (seeks && OneIn(Second / 2))
            PressSomethingThatLeaves();
        else if (OneIn(seeks ? Second / 2 : 3))
            WorkScreen();
    }
}

// What is near is likelier.
void RandomPlayer::ChooseGoal() {
    constexpr int Candidates = 3;
    if (!Player() || !ActiveArea())
        return;
    std::vector<CGameObject*> objects;
    for (const ObjectType type : {ObjectType::Creature, ObjectType::ArtPlaceable, ObjectType::Trigger})
        for (CGameObject* object : Objects().GetAll(type))
            if (object->IsActive() && !object->GetDead())
                objects.push_back(object);
    // The nearest of three random candidates wins. Taking the nearest of all would send him back
    // to the same object time after time. With fewer than three objects, take yields what there
    // is.
    std::ranges::shuffle(objects, m_random);
    const auto nearest =
        std::ranges::min_element(objects | std::views::take(Candidates), {},
                                 [](const CGameObject* object) { return magnitude(WayTo(*object)); });
    if (!objects.empty())
        m_goal = (*nearest)->GetId();
}

void RandomPlayer::Seek() {
    constexpr float Reach = 2.5f, Near = 0.5f, PixelsPerDegree = 2.5f;
    if (Player()->IsInCombatMode())
        return Fight();
    // The goal is kept as an id and looked up each time, so one that has gone comes back null and
    // is replaced.
    const CGameObject* goal = FindObject(m_goal);
    if (!goal || magnitude(WayTo(*goal)) < Near)
        return ChooseGoal();
    const Vector way = WayTo(*goal);
    // The remainder picks the shorter way round, between -180 and 180 degrees. With the goal at
    // 350 and the hero facing 10, the difference of 340 becomes -20, and the mouse moves 50
    // pixels.
    const float left = std::remainder(Yaw(FlatDirection(way)) - Yaw(Player()->GetOrientation()), 360.0f);
    m_game.TurnMouse(static_cast<int>(-left * PixelsPerDegree), 0);
    Key(Forward, true);
    if (magnitude(way) < Reach && OneIn(4))
        Toggle(Strike);
}

void RandomPlayer::Fight() {
    if (OneIn(Second))
        Toggle(Forward);
    if (OneIn(3))
        Toggle(Strike);
    if (OneIn(Second / 2))
        Press(AnyOf(FightKeys));
}

void RandomPlayer::Fumble() {
    enum { AnyKey, BoundKey, HeldKey, MouseButton, Pointer, Look, PadButton, PadAxis, Count };
    constexpr int MostPixels = 200;
    const bool down = OneIn(2);
    switch (Below(Count)) {
    // The last key of the range, the keypad's period, is left out, as Below never reaches its
    // limit.
    case AnyKey:
        return Toggle(
            static_cast<SDL_Scancode>(SDL_SCANCODE_A + Below(SDL_SCANCODE_KP_PERIOD - SDL_SCANCODE_A)));
    case BoundKey:
        return Toggle(OneIn(4) ? AnyOf(ScreenKeys) : AnyOf(FightKeys));
    // Below divides by its limit, so an empty set must not get that far.
    case HeldKey:
        if (!m_heldKeys.empty())
            Key(*std::next(m_heldKeys.begin(), Below(m_heldKeys.size())), false);
        return;
    case MouseButton:
        return m_game.MouseButton(AnyOf(MouseButtons), down);
    case Pointer:
        return PointSomewhere();
    case Look: {
        // Drawn in a statement of its own, because C++ leaves the order of evaluating arguments
        // open and the same seed must give the same movement.
        const int across = Below(2 * MostPixels) - MostPixels;
        return m_game.TurnMouse(across, Below(2 * MostPixels) - MostPixels);
    }
    case PadButton:
        return m_game.PadButton(static_cast<SDL_GameControllerButton>(Below(PadButtonCount)), down);
    default:
        const auto axis = static_cast<SDL_GameControllerAxis>(Below(SDL_CONTROLLER_AXIS_MAX));
        // Triggers go from 0 to 1 and sticks from -1 to 1. SDL numbers the triggers after the
        // sticks.
        const float least = axis >= SDL_CONTROLLER_AXIS_TRIGGERLEFT ? 0 : -1;
        m_game.PadAxis(axis, down ? std::uniform_real_distribution(least, 1.0f)(m_random) : 0);
    }
}

// Each finger comes down on one of the controls or somewhere else, wanders about and leaves.
void RandomPlayer::Touch() {
    constexpr float FarthestMove = 0.1f;
    const auto anywhere = [this](float from, float to) {
        return std::uniform_real_distribution(from, to)(m_random);
    };
    const int finger = Below(m_fingers.size());
    std::optional<SDL_FPoint>& place = m_fingers[finger];
    if (!place) {
        float left = 0, bottom = 0, right = 1, top = 1;
        if (OneIn(2))
            GetControlName(Below(MostTouchControls), &left, &bottom, &right, &top);
        // The control's edges count from the bottom and SDL's fingers from the top, so edges of
        // 0.1 and 0.3 put the finger between 0.7 and 0.9. Braces fix the order of the two draws.
        place = {anywhere(left, right), 1 - anywhere(bottom, top)};
        m_game.FingerDown(place->x, place->y, finger);
    } else if (OneIn(4)) {
        m_game.FingerUp(place->x, place->y, finger);
        place.reset();
    } else {
        place->x = std::clamp(place->x + anywhere(-FarthestMove, FarthestMove), 0.0f, 1.0f);
        place->y = std::clamp(place->y + anywhere(-FarthestMove, FarthestMove), 0.0f, 1.0f);
        m_game.FingerMove(place->x, place->y, finger);
    }
}

// No frame runs without the focus, so it comes back at once.
void RandomPlayer::HandleWindow() {
    if (OneIn(2)) {
        const auto [width, height] = AnyOf(WindowSizes);
        SDL_SetWindowSize(hWnd->window, width, height);
        return;
    }
    for (const auto change : {SDL_WINDOWEVENT_FOCUS_LOST, SDL_WINDOWEVENT_FOCUS_GAINED}) {
        SDL_Event event{.window = {.type = SDL_WINDOWEVENT,
                                   .windowID = SDL_GetWindowID(hWnd->window),
                                   .event = static_cast<Uint8>(change)}};
        SDL_PushEvent(&event);
    }
}

void RandomPlayer::WorkScreen() {
    if (!OneIn(3))
        return Press(AnyOf(ScreenKeys));
    PointSomewhere();
    for (const bool down : {true, false}) {
        // Each event gets a frame of its own after the one before: the pointer has moved before
        // the press, and the press has been seen before the release. The caller's next Step
        // delivers the release.
        Step();
        m_game.MouseButton(SDL_BUTTON_LEFT, down);
    }
}

// --- The way out.

bool RandomPlayer::FindWayOut() {
    constexpr int Patience = 150 * Second;
    // The tries themselves call Step and so use up the same 150 seconds of game time.
    for (const int end = m_frames + Patience; m_frames < end; Step(Second / 6)) {
        if (m_game.HasEnded() || IsInMainMenu() || IsFlying() || HeroWalks())
            return true;
        if (!HasControl())
            PressSomethingThatLeaves();
    }
    return false;
}

// By the controller, since he may have given the keys other meanings.
void RandomPlayer::PressSomethingThatLeaves() {
    // Repeated entries are likelier: B comes three times in nine, A twice and each of the others
    // once.
    constexpr SDL_GameControllerButton Buttons[] = {
        SDL_CONTROLLER_BUTTON_B,         SDL_CONTROLLER_BUTTON_B,       SDL_CONTROLLER_BUTTON_B,
        SDL_CONTROLLER_BUTTON_A,         SDL_CONTROLLER_BUTTON_A,       SDL_CONTROLLER_BUTTON_START,
        SDL_CONTROLLER_BUTTON_DPAD_DOWN, SDL_CONTROLLER_BUTTON_DPAD_UP, SDL_CONTROLLER_BUTTON_DPAD_LEFT};
    const SDL_GameControllerButton button = AnyOf(Buttons);
    for (const bool down : {true, false}) {
        m_game.PadButton(button, down);
        Step();
    }
}

bool RandomPlayer::HeroWalks() {
    constexpr float Pace = 0.3f;
    if (!HasControl())
        return false;
    const Vector start = Player()->GetPosition();
    // Control is asked for first, which also guards against a missing hero, and a hero moved by a
    // cut-scene doesn't count as walking.
    const auto hasWalked = [&] { return HasControl() && magnitude(Player()->GetPosition() - start) > Pace; };
    const auto axis = OneIn(2) ? SDL_CONTROLLER_AXIS_LEFTX : SDL_CONTROLLER_AXIS_LEFTY;
    m_game.PadAxis(axis, OneIn(2) ? 1 : -1);
    for (int frame = 0; frame < Second && HasControl() && !hasWalked(); ++frame)
        Step();
    // The stick is centred however the loop ended, or it would go on pushing him through the steps
    // that follow.
    m_game.PadAxis(axis, 0);
    return hasWalked();
}

// --- Hands.

// The alarm ends a process whose frame hangs.
void RandomPlayer::Step(int frames) {
    constexpr unsigned LongestFrameSeconds = 120;
    const bool wasDead = IsDead();
    // Comes before the frames, so that a key it presses or releases takes effect in them.
    BeImpatient();
    alarm(LongestFrameSeconds);
    m_game.Step(frames);
    alarm(0);
    m_frames += frames;
    // Only the change from alive to dead counts, so a hero who lies dead through many calls adds
    // one.
    m_deaths += !wasDead && IsDead();
}

// Saves or loads as an area begins, in a fade, in a scene and while dying.
void RandomPlayer::BeImpatient() {
    constexpr int FirstFrames = 5, FramesPerPress = 100;
    // Counts calls of Step in the same area, starting from 0 when the area changes. The old area's
    // pointer is only compared, never followed, so it may outlive the area.
    m_framesInArea = std::exchange(m_area, ActiveArea()) == ActiveArea() ? m_framesInArea + 1 : 0;
    const bool mustWait = m_framesInArea < FirstFrames || !Gui().IsFadeDone() || IsCutsceneRunning() ||
                          (Player() && Player()->IsDeadOrDying());
    // A key pressed in one call is released in the next. It goes straight to the game and stays
    // out of m_heldKeys, so LetGo doesn't know of it.
    if (m_impatientKey != SDL_SCANCODE_UNKNOWN)
        m_game.Key(std::exchange(m_impatientKey, SDL_SCANCODE_UNKNOWN), false);
    else if (mustWait && OneIn(m_framesInArea < FirstFrames ? FirstFrames : FramesPerPress))
        m_game.Key(m_impatientKey = OneIn(3) ? SDL_SCANCODE_F9 : SDL_SCANCODE_F5, true);
}

void RandomPlayer::Key(SDL_Scancode key, bool down) {
    // An event is sent only when the key really changes, which keeps m_heldKeys in step with what
    // the game was told. Pressing a held key or releasing a free one does nothing.
    if (down ? m_heldKeys.insert(key).second : m_heldKeys.erase(key) != 0)
        m_game.Key(key, down);
}

void RandomPlayer::Press(SDL_Scancode key) {
    Key(key, true);
    Step(1 + Below(3));
    Key(key, false);
}

void RandomPlayer::PointSomewhere() {
    const int x = Below(GameBench::Width);
    m_game.MoveMouse(x, Below(GameBench::Height));
}

void RandomPlayer::LetGo() {
    // The set is emptied first, so these releases go straight to the game: Key would find nothing
    // to erase and send nothing.
    for (const SDL_Scancode key : std::exchange(m_heldKeys, {}))
        m_game.Key(key, false);
    for (size_t finger = 0; finger < m_fingers.size(); ++finger)
        if (const auto place = std::exchange(m_fingers[finger], std::nullopt))
            m_game.FingerUp(place->x, place->y, static_cast<int>(finger));
    // Mouse buttons, pad buttons and axes aren't remembered when pressed, so all of them are
    // released, held or not.
    for (const int button : MouseButtons)
        m_game.MouseButton(button, false);
    for (int button = 0; button < PadButtonCount; ++button)
        m_game.PadButton(static_cast<SDL_GameControllerButton>(button), false);
    for (int axis = 0; axis < SDL_CONTROLLER_AXIS_MAX; ++axis)
        m_game.PadAxis(static_cast<SDL_GameControllerAxis>(axis), 0);
    Step();
}
