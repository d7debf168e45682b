/*
 * Plays the game as a person would, through its screens, and fails the test when the game
 * complains or the player gets stuck. Steps such as walking, using and talking send input through
 * hands and screen, then run frames until the game's own state shows the result. Nearly all
 * waiting goes through WaitUntil, which closes boxes that come up on the way, and what the boxes
 * and conversations say is collected in m_read. A step that can't succeed ends in GiveUp, which
 * throws. The log and the warnings are judged through hooks that are global, so one playthrough at
 * a time is the rule.
 */
#include "tests/game/chapter/Playthrough.h"

#include "core/base/Hooks.h"
#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/app/CAppBase.h"
#include "game/campaign/CCampaign.h"
#include "game/campaign/journal/CJournal.h"
#include "game/conversation/CConversation.h"
#include "game/conversation/ConversationPanels.h"
#include "game/hud/CManagerVorlings.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "game/world/CObjectStorage.h"
#include "game/world/ground/FlatGeometry.h"
#include "game/world/paths/CPathEngine.h"
#include "platform/Hooks.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

// Being weak, its address is null unless a sanitizer's runtime is linked in, so it has to be
// tested before the call.
extern "C" __attribute__((weak)) void __sanitizer_print_stack_trace();

namespace fs = std::filesystem;

namespace {

// EXPECT marks the test as failed but lets it go on, so one run can report several complaints. The
// search minds upper and lower case.
void JudgeLog(const std::string& text) {
    for (const char* complaint : {"FAILED", "missing", "refused", "can't", "Can't", "There is no", "left out",
                                  "Not built", "is stopped", "are dropped"})
        EXPECT_EQ(text.find(complaint), text.npos) << "The log says: " << text;
}

// The log hook that was there before. The constructor stores it, JudgeLogLine passes each line on
// to it, and the destructor puts it back. A second playthrough at the same time would store
// JudgeLogLine here, which would then call itself without end.
void (*g_gameLog)(const char* line) = nullptr;

void JudgeLogLine(const char* line) {
    g_gameLog(line);
    JudgeLog(line);
}

bool IsShown(Panel type) {
    CGuiPanel* panel = Gui().GetPanel(type);
    return panel && panel->GetVisible();
}

float DistanceTo(const Vector& point) {
    return magnitude(Flat(point - Player()->GetPosition()));
}

// The next point at which the way to the goal turns.
std::optional<Vector> NextCorner(CPathEngine& paths, Vector goal) {
    constexpr float Reached = 0.45f;
    const CGrid& grid = ActiveArea()->GetGrid();
    const Vector here = Player()->GetPosition();
    std::vector<PathBody> others;
    for (CGameObject* other : Objects().GetAll(ObjectType::Creature))
        if (other->IsActive() && !other->GetDead())
            others.push_back({other->GetId(), other->GetPosition(), other->GetPersonalSpace()});
    paths.SetCreatures(std::move(others));

    CPathInfo path;
    path.m_walker = {Player()->GetId(), here, Player()->GetPersonalSpace()};
    if (!paths.InitPathInfo(grid.GetCellAtPoint(here.x, here.y), grid.GetCellAtPoint(goal.x, goal.y), goal,
                            {}, &path, CPathInfo::NoLimit, CPathInfo::NoLimit) ||
        paths.FindPath(&path) != CPathEngine::PathFound)
        return std::nullopt;
    // Cells within 0.45 of the hero count as passed, and the first one beyond is the next to head
    // for. When none is left, only the goal itself remains.
    for (const int cell : path.m_lstNodes)
        if (DistanceTo(grid.GetCenterOfCell(cell)) > Reached)
            return grid.GetCenterOfCell(cell);
    return goal;
}

// The point itself, or where it is blocked the nearest one to which a path leads.
Vector ReachablePlaceAt(CPathEngine& paths, const Vector& point) {
    // Looks at the point first, then at rings 0.5 apart out to 4, with eight places on each: at
    // most 1 + 8 * 8 = 65. The step of 360 degrees at distance 0 keeps the middle from being tried
    // eight times.
    constexpr float Farthest = 4, Step = 0.5f, Degrees = 45;
    const CGrid& grid = ActiveArea()->GetGrid();
    for (float distance = 0; distance <= Farthest; distance += Step) {
        for (float angle = 0; angle < 360; angle += distance == 0 ? 360 : Degrees) {
            const Vector place = point + YawPitchRoll(angle, 0, 0) * yaxis * distance;
            // The cost of the cell is asked first, as it is far cheaper than a search for a path.
            if (grid.GetCost(grid.GetCellAtPoint(place.x, place.y)) <= Cost_Dearest &&
                NextCorner(paths, place))
                return place;
        }
    }
    // With nothing reachable nearby the point stays the goal, and it is left to WalkTo to run out
    // of time.
    return point;
}

} // namespace

Playthrough::Judge::Judge() {
    // A warning becomes a failure at the place in the game's code that gave it, not at a line of
    // the test.
    Hooks().warningGiven = [](const char* file, int line, const char* text) {
        ADD_FAILURE_AT(file, line) << "The game warns: " << text;
        // Many warnings don't name what they are about.
        if (__sanitizer_print_stack_trace)
            __sanitizer_print_stack_trace();
    };
}

Playthrough::Judge::~Judge() {
    Hooks().warningGiven = nullptr;
}

Playthrough::Playthrough(Device device)
    : game(GameBench::AsShipped{.movies = MOVIES})
    , hands(game, device)
    , screen(game, device)
    , m_device(device) {
    // The game opens its log while it starts.
    JudgeLog(ReadWholeFile("logs/d3d.log"));
    // From here on each line is judged as it is written; what was logged earlier has just been
    // read from the file.
    g_gameLog = std::exchange(g_coreHooks.log, JudgeLogLine);
    game.Run(1);
    Accept(); // the words about rights
    WaitUntil("the main menu", [] { return !Gui().GetPanel(Panel::ESRB); });
    screen.WaitForFade();
}

Playthrough::~Playthrough() {
    // The members are destroyed after this body, so what the game logs while it closes goes to its
    // log without being judged.
    g_coreHooks.log = g_gameLog;
}

// --- Games.

void Playthrough::StartNewGame(Apprentice hero) {
    constexpr float FadeSeconds = 1.2f;
    screen.Press(screen.Row("ListBoxButtons", "New game"));
    WaitUntil("the apprentices", [] { return IsShown(Panel::CharacterSelect); });
    game.Run(FadeSeconds);
    // A hero of one's own starts out from Sefa, as anyone but Corin does. One step is enough only
    // while there are two to choose from.
    if (screen.TextOf("bNameStr") != (hero == Apprentice::Corin ? "Corin" : "Sefa"))
        screen.ShowNextHero();
    if (hero == Apprentice::OfOnesOwn)
        MakeHero();
    else
        screen.Press("ButtonAccept");
    for (const char* button : {"ButtonDone", "ButtonAccept"}) {
        game.Run(FadeSeconds);
        screen.Press(button);
    }
    if (!game.RunUntil(Player))
        GiveUp("The new game doesn't start.");
}

void Playthrough::MakeHero() {
    constexpr int Points = 5;
    screen.Press("ButtonTechnique");
    screen.Press("bSpirit");
    for (int point = 0; point < Points; ++point)
        screen.HasPointer() ? screen.Press("ArrowRight") : screen.Give(Push::Right);
    screen.Press("ButtonAccept");
    screen.Press(screen.HasPointer() ? "lStyleIcon2" : "bStyle2");
    screen.Press("ButtonDone");
    screen.Press("ButtonOk");
}

void Playthrough::SaveAs(const std::string& name) {
    WaitForControl();
    const fs::path save = game.Home() / "saves/Quick save";
    const auto written = [&] {
        // A save that doesn't exist yet counts as the oldest possible time, so the first one is
        // seen as a change just like an overwritten one.
        return fs::exists(save) ? fs::last_write_time(save) : fs::file_time_type::min();
    };
    const auto before = written();
    game.PressKey(SDL_SCANCODE_F5);
    WaitUntil("the quick save", [&] { return written() != before; });
    const fs::path kept = fs::path(KEPT_SAVES) / name;
    // fs::copy without options fails on a file that already exists, so what an earlier run kept
    // has to go first.
    fs::remove_all(kept);
    fs::create_directories(kept);
    fs::copy(save, kept);
}

// Begins at the main menu. The save is copied before the list is opened, and then the entry that
// the list has selected is loaded; the name isn't looked for there.
void Playthrough::GoOnFrom(const std::string& name) {
    const fs::path save = game.Home() / "saves" / name;
    fs::create_directories(save);
    fs::copy(fs::path(KEPT_SAVES) / name, save);
    screen.Press(screen.Row("ListBoxButtons", "Load"));
    screen.WaitForFade();
    screen.Press("ButtonLoad");
    WaitForControl();
}

// --- Going about.

float Playthrough::TurnToward(const Vector& point) {
    // A turn is spread over two frames, so that the whole angle at once would overshoot.
    constexpr float Share = 0.5f, Fastest = 15;
    // The remainder lies between -180 and 180, so the hero turns the shorter way: from 350 to 10
    // degrees the difference of -340 becomes 20 to the left.
    const float left = std::remainder(
        Yaw(FlatDirection(point - Player()->GetPosition())) - Yaw(Player()->GetOrientation()), 360.0f);
    // 20 degrees left give a turn of 10, and 60 give the most, 15. The angle returned is the one
    // before this turn, so callers that wait for a small one call this again in each frame.
    hands.Turn(std::clamp(left * Share, -Fastest, Fastest));
    return std::abs(left);
}

// True when the hero has arrived, false when another area, a conversation or a fight has come
// between. Running out of the 90 seconds throws instead. In each case but the last the controls
// are let go first.
bool Playthrough::WalkTo(const Vector& point, float within) {
    constexpr int MostFrames = 90 * GameBench::FramesPerSecond, FramesPerPlan = 5;
    constexpr float WidestAngleToStart = 35, WidestAngleOnTheMove = 80;
    // A stick that is pushed again sooner makes the hero evade.
    constexpr int FramesOfRest = 10;
    // A conversation ends the wait too, as the hero may not get control before it is over; the
    // first pass of the loop then returns false.
    WaitUntil("the hero", [] { return HasControl() || Conversation(); });
    const std::string area = AreaTag();
    CPathEngine paths(ActiveArea()->GetGrid(), ActiveArea()->GetRooms());
    const Vector goal = ReachablePlaceAt(paths, point);
    Vector corner{};
    int lastMove = -1;
    for (int frame = 0; frame < MostFrames; ++frame, game.Step()) {
        const bool interrupted = AreaTag() != area || Conversation() || IsFighting();
        // The goal may lie beside a blocked point and farther from it than asked, so reaching the
        // goal counts as well, but at half the distance: 0.8 where 1.6 is asked for.
        if (interrupted || DistanceTo(point) <= within || DistanceTo(goal) <= within / 2) {
            hands.LetGo();
            game.Step();
            return !interrupted;
        }
        // The loop still steps the game and counts the frame, so time without control uses up the
        // limit too.
        if (!HasControl()) {
            hands.LetGo();
            CloseBox();
            continue;
        }
        // Others move, so the way is planned again every five frames. The second test covers a
        // walk whose first frames passed without control. Without a path the hero heads straight
        // for the goal.
        if (frame % FramesPerPlan == 0 || corner == Vector{})
            corner = NextCorner(paths, goal).value_or(goal);
        const float angle = TurnToward(corner);
        // Two limits keep the stick from flickering: a walk starts below 35 degrees and goes on
        // below 80. As lastMove begins at -1, frame 0 would look like the continuation of a walk,
        // hence frame > 0; the first push comes at frame 10 at the earliest.
        const bool goesOn = frame > 0 && lastMove == frame - 1 && angle < WidestAngleOnTheMove;
        if (goesOn || (frame - lastMove > FramesOfRest && angle < WidestAngleToStart))
            lastMove = frame;
        // In a frame without a push the hero only turns where he stands.
        hands.Move(lastMove == frame ? 1 : 0, 0);
    }
    GiveUp("The hero doesn't get to " + std::to_string(point.x) + ", " + std::to_string(point.y) + ".");
}

bool Playthrough::WalkTo(const std::string& tag, float within) {
    return WalkTo(game.Object(tag).GetPosition(), within);
}

// Walks to the object's action point, faces the object itself, selects it and strikes. Whatever
// the object does in answer is for the caller to wait for.
void Playthrough::Use(const std::string& tag) {
    constexpr float Reach = 1.6f, Facing = 10;
    constexpr int MostCandidates = 6;
    WaitForControl();
    const CObjectId id = game.Object(tag).GetId();
    Vector point = game.Object(tag).GetPosition();
    game.Object(tag).GetActionPoint(Player()->GetPosition(), point);
    if (!WalkTo(point, Reach))
        GiveUp("Something has come up on the way to " + tag + ".");
    // Two quick pushes forward on the way are a leap, in which nothing can be used.
    if (Player()->GetStatus(Status::Evading))
        game.Run(1.5f);
    // The object is looked up by its id each time, so the turn follows one that moves.
    WaitUntil("a turn to " + tag, [&] { return TurnToward(FindObject(id)->GetPosition()) < Facing; });
    hands.LetGo();
    game.Step(2);

    // The selection is tested before each press, so an object that is already selected needs none,
    // and six presses in vain are the end.
    for (int skipped = 0; Player()->GetSelectedObjectId() != id; ++skipped) {
        if (skipped == MostCandidates)
            GiveUp(tag + " can't be selected.");
        hands.Press(Button::NextTarget);
    }
    // The first press only closes a remark that is still shown.
    if (IsShown(Panel::FloatingText))
        hands.Press(Button::Strike);
    hands.Press(Button::Strike);
    game.Step();
}

void Playthrough::Talk(const std::string& tag, const Replies& replies) {
    // A remark of theirs that comes just then takes the press, and a person would press again.
    Use(tag);
    if (!game.RunUntil(Conversation, 2))
        Use(tag);
    Listen(replies);
}

// Takes the replies in their order, one whenever the conversation offers a choice. Both a choice
// without a reply left and a reply left at the end give up, so the list has to fit the
// conversation exactly.
void Playthrough::Listen(const Replies& replies) {
    constexpr int MostSteps = 120 * GameBench::FramesPerSecond;
    WaitUntil("a conversation", Conversation);
    auto reply = replies.begin();
    // The conversation is fetched anew on each pass, since a box or a line may have ended it. The
    // limit counts passes, and one pass can run many frames.
    for (int step = 0; CConversation* conversation = Conversation(); ++step) {
        if (step == MostSteps)
            GiveUp("The conversation doesn't end.");
        if (CloseBox())
            continue;
        if (!conversation->IsOfferingReplies())
            SkipLine();
        else if (reply != replies.end())
            ChooseReply(*reply++);
        else
            GiveUp("The conversation wants one more reply.");
    }
    if (reply != replies.end())
        GiveUp("The conversation has ended before \"" + *reply + "\".");
}

// A line that its script holds is pressed at in vain, as an impatient player would.
void Playthrough::SkipLine() {
    const ConversationEntry* line = Conversation()->GetCurrentEntry();
    Read(line->text.GetString(Player()->m_nGender).CStr());
    // Read may run frames to take a picture, and the line may have passed meanwhile. A press now
    // would skip the next line unread or choose a reply.
    if (!Conversation() || Conversation()->GetCurrentEntry() != line || Conversation()->IsOfferingReplies())
        return;
    Accept();
    game.Step();
}

void Playthrough::Accept() {
    if (m_device == Device::Touch)
        game.Tap(0.5f, 0.5f);
    else if (m_device == Device::Mouse)
        game.Click(GameBench::Width / 2, GameBench::Height / 2);
    else
        screen.Give(Push::Accept);
}

void Playthrough::ChooseReply(const std::string& words) {
    CPanelConversationReply& panel = *Gui().Find<CPanelConversationReply>();
    const IosDialogReplies& list = panel.m_replies;
    // Part of a reply is enough, and the first one that contains the words is taken.
    const auto found = std::ranges::find_if(
        list.m_aReplies, [&](const CExoString& text) { return std::strstr(text.CStr(), words.c_str()); });
    if (found == list.m_aReplies.end())
        GiveUp("No reply says \"" + words + "\".");
    Read(found->CStr());
    constexpr float SecondsToSeeReplies = 0.4f;
    game.Run(SecondsToSeeReplies);

    const int index = static_cast<int>(found - list.m_aReplies.begin());
    if (screen.HasPointer()) {
        // The box is in units of the game's virtual screen. Its middle becomes a fraction of the
        // window, which a tap takes as it is and a click takes in pixels.
        const CGuiExtent box = list.GetReplyExtent(true, index);
        const float x = static_cast<float>(box.left + box.width / 2) / CManagerVorlings::ScreenWidth;
        const float y = static_cast<float>(box.top + box.height / 2) / CManagerVorlings::ScreenHeight;
        if (m_device == Device::Touch)
            game.Tap(x, y);
        else
            game.Click(static_cast<int>(x * static_cast<float>(GameBench::Width)),
                       static_cast<int>(y * GameBench::Height));
    } else {
        // The number of pushes is bounded by the length of the list, so a selection that doesn't
        // move can't hold up the test.
        for (size_t pushes = 0; list.m_nSelected != index && pushes < list.m_aReplies.size(); ++pushes)
            screen.Give(Push::Down);
        screen.Give(Push::Accept);
    }
    game.Step();
}

void Playthrough::WaitForControl(float seconds) {
    WaitUntil("the control of the hero", HasControl, seconds);
    // What is pressed in the first frame of a class of input is ignored.
    game.Step(2);
    // The control may have been lost again in those two frames, for instance to a box.
    WaitUntil("the control of the hero", HasControl, seconds);
}

void Playthrough::WaitUntil(const std::string& what, const std::function<bool()>& condition, float seconds) {
    // The condition comes first, so a box that is itself awaited stays open. After a box has been
    // closed the condition is asked again at once.
    const auto hasCome = [&] { return condition() || (CloseBox() && condition()); };
    if (!game.RunUntil(hasCome, seconds))
        GiveUp("The player waits in vain for " + what + ".");
}

// Closes one box at most, and tells whether there was one, so callers can repeat it until none is
// left. A confirmation goes before the rewards.
bool Playthrough::CloseBox() {
    const char* button = nullptr;
    if (IsShown(Panel::Confirmation)) {
        Read(screen.TextOf("LabelConfirmation"));
        button = "ButtonOk";
    } else if (IsShown(Panel::Reward)) {
        // The count makes each entry differ, so Read doesn't take two lists of rewards in a row
        // for the same one: after twelve texts it is "(rewards 12)", then "(rewards 13)".
        Read("(rewards " + std::to_string(m_read.size()) + ")");
        button = "ButtonDone";
    } else if (Gui().m_pChapterScreen.AsPanel() && screen.Control("ButtonDone").m_nFlags.visible) {
        Read(screen.TextOf("TitleLabel"));
        button = "ButtonDone";
    }
    if (!button)
        return false;
    hands.LetGo();
    LookAtScreen(game);
    // The list of rewards takes any press, and its button none.
    if (IsShown(Panel::Reward) && !IsShown(Panel::Confirmation))
        Accept();
    else
        screen.Press(button);
    return true;
}

// Does nothing when there are no points to spend. Otherwise the pages are taken in the order in
// which the game leads through them, first the level and then the styles, and the hero is back
// under control at the end.
void Playthrough::SpendPoints() {
    WaitForControl();
    if (Player()->m_nUnassignedPoints == 0)
        return;
    hands.Press(Button::Menu);
    screen.WaitForFade();
    while (!IsShown(Panel::CharacterRecord))
        screen.Give(Push::NextTab);
    // Each page that is new to the player begins with a lesson.
    const auto readLesson = [&] {
        screen.WaitForFade();
        while (CloseBox())
            game.Step(2);
    };
    screen.Press("ButtonLevelUp");
    readLesson();
    screen.Press("ButtonBalanced");
    screen.Press("ButtonDone");

    // The styles come next.
    readLesson();
    screen.Give(Push::Down); // to the Lamp Pole
    screen.Press("ButtonInfo");
    readLesson();
    for (const int option : {1, 2, 3, 6, 7, 8, 11, 12})
        screen.Press("bIcon" + std::to_string(option));
    screen.Press("ButtonBack");
    screen.Press("ButtonOk");
    screen.Give(Push::Back);
    WaitForControl();
}

// --- What the player knows.

bool Playthrough::HasControl() {
    const InputClass input = App().m_eInputClass;
    return Player() && (input == InputClass::Exploration || input == InputClass::Combat) &&
           !IsCutsceneRunning() && !App().m_bPaused;
}

bool Playthrough::IsFighting() {
    return Player() && Player()->IsInCombatMode();
}

// Empty while no area is active, so a walk sees the start of a change of area as well as its end.
std::string Playthrough::AreaTag() {
    return ActiveArea() ? ActiveArea()->GetTag().LowerCase().CStr() : "";
}

// Null without a hero or without an owner of a conversation, so it can serve as a condition while
// a game is still loading.
CConversation* Playthrough::Conversation() {
    const CGameObject_AI* owner = Player() ? FindAI(Player()->m_pAI->m_oidConversationOwner) : nullptr;
    return owner ? owner->GetConversation() : nullptr;
}

// A quest that the journal doesn't have counts as not done. The hero has to be there, and the task
// has to be one of the quest's.
bool Playthrough::IsDone(const char* quest, int task) {
    CQuest* entry = Player()->m_pJournal->GetQuestByResRef(quest);
    return entry && entry->GetTaskByIdentifier(task)->IsComplete();
}

void Playthrough::Read(const std::string& text) {
    // SkipLine reads the same line again on each pass, so only a text that differs from the last
    // one is added. One that returns after another is added again.
    if (!m_read.empty() && m_read.back() == text)
        return;
    m_read.push_back(text);
    if (std::getenv("CHAPTER_PICTURES")) {
        game.Run(0.8f);
        const std::string test = testing::UnitTest::GetInstance()->current_test_info()->name();
        // The name of a test with parameters is cut at the slash. Counting from 101 keeps the
        // pictures in order by name up to 999.
        Photograph(test.substr(0, test.find('/')) + "_" + std::to_string(100 + m_read.size()));
    }
}

bool Playthrough::HasRead(const std::string& words) const {
    return std::ranges::any_of(m_read,
                               [&](const std::string& text) { return text.find(words) != text.npos; });
}

// Searches the campaign's own history of conversations, not what this player has read. The hero's
// gender picks the wording, as it does in SkipLine.
bool Playthrough::HasHeard(const std::string& words) {
    return std::ranges::any_of(Campaign()->GetConversationHistory(), [&](const auto& line) {
        return std::strstr(line.m_sText.GetString(Player()->m_nGender).CStr(), words.c_str());
    });
}

void Playthrough::Glance(const std::string& name) {
    if (std::getenv("CHAPTER_PICTURES"))
        Photograph(name);
}

void Playthrough::Photograph(const std::string& name) {
    // Flares and shadows need a frame before the one that is kept.
    game.Look();
    game.Photograph("chapter_" + name);
}

// Callers rely on this never returning: ChooseReply, for one, goes on to use the reply that it has
// found. The picture is taken before the throw, while the game still shows where it got stuck.
void Playthrough::GiveUp(const std::string& why) {
    Photograph("stuck");
    const Vector here = Player() ? Player()->GetPosition() : Vector{};
    throw std::runtime_error(why + " The hero is at " + std::to_string(here.x) + ", " +
                             std::to_string(here.y) + " in \"" + AreaTag() +
                             "\", and has last read: " + (m_read.empty() ? "" : m_read.back()));
}
