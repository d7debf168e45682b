// Cut-scenes as scripts stage them: the mode, the camera, props and stunts.

#include "engine/objects/Gob.h"
#include "game/ai/CGameObject_AI.h"
#include "game/animation/CCutsceneStuntModelManager.h"
#include "game/cameras/CameraBench.h"
#include "game/campaign/CCampaign.h"
#include "game/commands/Conditions.h"
#include "game/conversation/CConversation.h"
#include "game/creatures/Surroundings.h"

namespace {

// A crane that carries the camera 6 metres east in 2 seconds.
const BenchSource Crane{"crane.prop", R"(
node camerahook at=4,2,3
    block material=prop_tarred size=0.01,0.01,0.01
animation swing length=2
    keys camerahook position
        0  0 0 0
        2  6 0 0
)"};

// The hips sink by 0.5 within 0.3 seconds and stay there until the animation ends at 1 second, so
// any moment in between finds the actor low. The other animations come from the human model.
const BenchSource Stunts{"stunts.figure", R"(
supermodel human
animation duck length=1
    key 0
        hips 0 0 0  0 0 0
    key 0.3
        hips 0 0 0  0 0 -0.5
    key 1
        hips 0 0 0  0 0 -0.5
)"};

// Puts the player before the talker and lets scripts stage a cut-scene in two ways. Stage runs one
// from the first line of a conversation, and HasGoneOn then tells whether that script still holds
// up the second line. Run executes one directly, outside the conversation.
class CutsceneCommands : public CameraBench {
protected:
    void SetUp() override {
        game.NewGame("testyard");
        talker = &game.Creature("talker");
        // The player stands 1.6 metres east of the talker and looks west at him. The second that
        // follows lets the camera come to rest, since tests compare its place before and after.
        Put(*Player(), talker->GetPosition() + xaxis * 1.6f, -xaxis);
        game.Run(1);
    }

    // The conversation's first line runs the script.
    void Stage(const std::string& body) {
        // The names stay the same, so a second call in one test stands in for the first. Both
        // sources must be added before Talk asks for the conversation.
        game.Add({"stage.script", "void main() {\n" + body + "\n}"});
        game.Add({"staged.conversation", "say \"Look.\"\n    do stage\n    camera Wide\n"
                                         "    say \"There.\"\n        camera Close\n        reply \"Yes.\"\n"
                                         "        reply \"No.\"\n"});
        Talk();
    }

    // The first line is skipped, so only its script keeps the second waiting.
    void Talk() {
        // A failed assertion leaves this function but not the test that called it, so the test
        // goes on and reports its own failures too.
        ASSERT_TRUE(talker->m_pAI->StartConversation(Player()->GetId(), "staged", 0, true));
        talker->m_pAI->GetConversation()->SkipLine();
    }

    // Tells the second line by its camera, whose name is compared in lower case although the
    // source writes "Close". Call it only while the talker has a conversation.
    bool HasGoneOn() const {
        const ConversationEntry* line = talker->m_pAI->GetConversation()->GetCurrentEntry();
        return line && line->cameraEntry == "close";
    }

    // Runs on the talker, so self means him here, whereas in ExpectAllHold it means the player
    // unless told otherwise.
    void Run(const std::string& body) { game.RunScript("void main() {\n" + body + "\n}", talker->GetId()); }

    static Vector PlaceOf(CZypObject& model, const char* part) {
        Vector place{};
        // A missing part fails the test under its name, and the place then stays at the origin.
        EXPECT_TRUE(model.GetPartPosition(part, &place, nullptr)) << part;
        return place;
    }

    CCreature* talker = nullptr;
};

TEST_F(CutsceneCommands, NestAndLeaveTheCameraAloneOutside) {
    const Vector before = Eye();
    // The dolly and the first EndCutscene come before any cut-scene and must do nothing. If that
    // end were counted as -1, the two starts and the later end would add up to 0 and the mode
    // would be over. As it is, one cut-scene remains open.
    ExpectAllHold(game, R"(
        CutsceneDolly(5, 0);
        EndCutscene();
        vector outside = CutsceneGetCameraPosition();
        StartCutscene();
        StartCutscene();
        EndCutscene();
        vector inside = CutsceneGetCameraPosition();
        CutsceneBoom(2, 0);
        CutsceneSetOrientation([1, 0, 0]);)",
                  {"outside == [0, 0, 0]", "GetInCutsceneMode() && GetCutsceneFromScriptCommand()",
                   "Near(CutsceneGetCameraPosition().z, inside.z + 2)",
                   "Near(CutsceneGetCameraAngles().x, 1)", "Near(CutsceneGetObjectHeight(self), 1.6)",
                   "GetInitialCombatCameraAngle(self) == 45"});
    // The camera has risen by 2 and has not moved otherwise, so the dolly of 5 from before the
    // cut-scene left no trace.
    EXPECT_LT(magnitude(Eye() - before - zaxis * 2), 0.001f);

    const CGameObject& mat = game.Object("mat");
    Run("CutsceneEnableAllTriggers(false);");
    EXPECT_FALSE(mat.IsActive());
    // This end matches the remaining start, so the mode stops here and the exploration camera
    // returns.
    Run("CutsceneEnableAllTriggers(true); EndCutscene();");
    EXPECT_TRUE(mat.IsActive());
    EXPECT_FALSE(IsCutsceneRunning());
    EXPECT_TRUE(WaitFor(CameraType::Exploration));
}

TEST_F(CutsceneCommands, ADollyHoldsTheConversationUntilItEndsOrIsStopped) {
    Stage("CutsceneMoveToPosition([10, 2, 2], 0, 0); CutsceneSetOrientation([0, 1, 0]);"
          "CutsceneDolly(4, 2, true, true);");
    game.Run(0.5f);
    // The dolly starts at y = 2 and covers 4 in 2 seconds. At a steady speed it would be at 3 by
    // now, but speeding up from rest it has covered 4 * 2 * 0.25 * 0.25 = 0.5.
    EXPECT_NEAR(Eye().y, 2.5f, 0.07f) << "It starts from rest.";
    game.Run(1.4f);
    EXPECT_FALSE(HasGoneOn());
    Vector last{};
    // The eye is noted on each check until the conversation goes on, because the second line
    // brings its own camera. The last place noted is thus the end of the dolly, y = 2 + 4 = 6.
    ASSERT_TRUE(game.RunUntil([&] { return HasGoneOn() || (last = Eye(), false); }, 1));
    EXPECT_LT(magnitude(last - Vector{10, 6, 2}), 0.01f);
    ExpectAllHold(
        game, "",
        {"CutsceneGetListener() == self", "CutsceneGetSpeaker() != self && CutsceneGetSpeaker() != nobody",
         "!GetCutsceneFromScriptCommand()", "CutsceneTryDialogShot() && CutsceneGetDialogSide() != 0"});
    EXPECT_EQ(game.RunScript("int main() { return GetEntryCameraTag() == \"close\"; }", talker->GetId()), 1);

    talker->m_pAI->StopConversation();
    // The stopped conversation needs a moment to wind up before the same one is started again.
    game.Step(2);
    Talk();
    game.Run(1);
    ASSERT_FALSE(HasGoneOn());
    // Half of the 2 seconds is still to come, so going on within 0.2 can only be due to the stop.
    Run("CutsceneStop();");
    EXPECT_TRUE(game.RunUntil([&] { return HasGoneOn(); }, 0.2f));
}

TEST_F(CutsceneCommands, GiveBackTheZoomAndTheCameraFromBeforeTheFirstOfThem) {
    const float before = MainCamera()->GetViewAngle();
    Run("StartCutscene(); CutsceneSetZoom(30, 0);");
    const Vector place = Player()->GetPosition();
    // The player is moved to another room and back, and the zoom has to outlast both changes.
    for (const Vector& room : {Vector{10, 30, 0}, place}) {
        Put(*Player(), room, -xaxis);
        game.Step(2);
        EXPECT_EQ(MainCamera()->GetViewAngle(), 30);
    }
    // A zoom of -1 asks for the angle back. It is set from a conversation inside the running
    // cut-scene, yet must return to the angle from before the first zoom, not to 30.
    Stage("CutsceneSetZoom(-1, 0);");
    EXPECT_NEAR(MainCamera()->GetViewAngle(), before, 0.01f);
    talker->m_pAI->GetConversation()->Abort();
    game.Run(0.5f);

    // The lock outlives the cut-scene: its camera stays although the mode has ended, and leaves as
    // soon as the lock is taken off.
    Run("SetLockCamera(true); EndCutscene();");
    game.Run(0.5f);
    EXPECT_EQ(PlayersCameraType(), CameraType::Cutscene);
    Run("SetLockCamera(false);");
    EXPECT_EQ(PlayersCameraType(), CameraType::Exploration);
}

TEST_F(CutsceneCommands, QueuedWaypointsFollowAtWholeSeconds) {
    const CGameObject& overlook = game.Object("overlook");
    const Vector start = Eye(), way = overlook.GetPosition() - start;
    // The script runs on the overlook, so self is the waypoint. It is queued twice, first to be
    // reached in 2.5 seconds and then in 0.
    game.RunScript("void main() { StartCutscene(GetPlayer()); CutsceneLoadWaypoint(self, 2.5, true);"
                   "CutsceneLoadWaypoint(self, 0, true); }",
                   overlook.GetId());
    game.Run(1.9f);
    // The camera moves evenly, so after 1.9 of 2.5 seconds it has covered 76 percent of the way.
    EXPECT_NEAR(magnitude(Eye() - start) / magnitude(way), 1.9f / 2.5f, 0.03f);
    game.Run(0.2f);
    // At 2.1 seconds the first journey would be at 84 percent. The second waypoint takes over at
    // the whole second, 2, and with a time of 0 it puts the camera there at once.
    EXPECT_EQ(Eye(), overlook.GetPosition());
}

TEST_F(CutsceneCommands, ATargetTakesTheShortFormToo) {
    // The folder declares the commands by number in its own way, and Aim gives three arguments.
    // The aim then falls on its default height, 1.5 above the talker's feet.
    game.Add({"short/short.commands", "void StartCutscene(object owner) = 181;\n"
                                      "void Aim(object target, float seconds, int wait) = 184;"});
    game.Add({"short/aim.script", "void main() { StartCutscene(self); Aim(self, 0, 0); }"});
    talker->RunScript("aim");
    game.Step();
    EXPECT_LT(OffCentre(talker->GetPosition() + zaxis * 1.5f), 0.001f);
    // The offset of -1.5 cancels that default height, so the camera now aims at his feet.
    Run("CutsceneTargetObject(self, 0, -1.5);");
    game.Step();
    EXPECT_LT(OffCentre(talker->GetPosition()), 0.001f);
}

TEST_F(CutsceneCommands, WhoIsPlacedFacingTheListenerDoesNotTurnFirst) {
    // Turned away from where the listener is about to be placed, so that a turn by the
    // conversation itself would show.
    Put(*talker, talker->GetPosition(), -yaxis);
    game.Run(1);
    Stage(R"(CutsceneSetStuntPosition(GetPlayer(), GetPosition(self) + [0, 2, 0]);
        CutsceneSetStuntOrientation(self, [0, 1, 0]);)");
    // Two steps are too few for a turn of 180 degrees, so facing north already means that he was
    // set that way directly.
    game.Step(2);
    EXPECT_GT(talker->GetOrientation().y, 0.99f);
}

TEST_F(CutsceneCommands, AnAnimatedCameraRidesOnItsModel) {
    const float viewAngle = MainCamera()->GetViewAngle();
    game.Add(Crane);
    Stage(R"(CutsceneCameraAnimation("crane", "swing", 30, false, true);)");
    game.Run(1);
    // The hook starts at x = 4 and moves 6 in 2 seconds, so it is at 7 after one. The camera has
    // to follow it.
    EXPECT_LT(magnitude(Eye() - Vector{7, 2, 3}), 0.15f);
    EXPECT_EQ(MainCamera()->GetViewAngle(), 30);
    EXPECT_FALSE(HasGoneOn());
    ASSERT_TRUE(game.RunUntil([&] { return HasGoneOn(); }, 1.3f));
    game.Run(0.5f);
    EXPECT_LT(magnitude(Eye() - Vector{10, 2, 3}), 0.15f) << "It stays where the animation ends.";
    // The end of an inner cut-scene gives the camera back to the outer one.
    Run("StartCutscene(); EndCutscene(); CutsceneDialogShot();");
    game.Step(2);
    EXPECT_LT(OffCentre(PlaceOf(*talker->GetBodyModel(), "HeadBone")), 1);

    talker->m_pAI->StopConversation();
    EXPECT_TRUE(WaitFor(CameraType::Exploration));
    game.Run(1);
    // The angle of 30 belonged to the animation, and the old one must come back with the
    // exploration camera.
    EXPECT_EQ(MainCamera()->GetViewAngle(), viewAngle);
    EXPECT_LT(OffCentre(Player()->GetPosition() + zaxis), 1);
}

TEST_F(CutsceneCommands, InSlowMotionTheConversationWaitsAsLongAsTheAnimationTakes) {
    game.Add(Crane);
    game.Add(Stunts);
    Run("SetGameSpeed(0.5);");
    const std::pair<const char*, float> animations[] = {
        {R"(CutsceneCameraAnimation("crane", "swing", 30, false, true);)", 2},
        {R"(CutsceneStuntAnimation(self, "stunts", "duck", false, false, true, -1);)", 1},
    };
    for (const auto& [body, seconds] : animations) {
        SCOPED_TRACE(body);
        Stage(body);
        // At half speed the animations take 4 and 2 seconds instead of 2 and 1. The conversation
        // must still wait at 3.6 and 1.8, and go on by 4.4 and 2.2.
        game.Run(seconds * 1.8f);
        EXPECT_FALSE(HasGoneOn());
        EXPECT_TRUE(game.RunUntil([&] { return HasGoneOn(); }, seconds * 0.4f));
        talker->m_pAI->StopConversation();
        game.Run(1);
    }
}

TEST_F(CutsceneCommands, APropIsPlacedAnimatedAndCarried) {
    game.Add(Crane);
    // The second load uses a tag that is taken and must not replace the crane. The search for its
    // camerahook below would fail on a chest.
    Run(R"(StartCutscene();
        CutscenePropLoad("crane", "it");
        CutscenePropLoad("chest", "it");
        CutscenePropSetPosition("it", [10, 10, 0]);
        CutscenePropSetOrientation("it", [90, 0, 0]);
        CutscenePropPlayAnimation("it", "swing");)");
    const CCutsceneStuntModelManager& models = *Campaign()->GetStuntModelManager();
    ASSERT_TRUE(models.FindStuntModelByStuntTag("it"));
    CZypObject& prop = *models.FindStuntModelByStuntTag("it")->GetModel();
    game.Run(1);
    // After one second the hook is at 7, 2, 3 within the prop. Turned by 90 degrees that is -2, 7,
    // 3, and with the prop at 10, 10, 0 it gives 8, 17, 3.
    EXPECT_LT(magnitude(PlaceOf(prop, "camerahook") - Vector{8, 17, 3}), 0.15f);

    // Attaching comes before the talker is moved, so the prop has to follow him. His tag is found
    // in spite of the capital letter.
    Run(R"(CutscenePropAttach("it", "Talker", "halohook"); CutsceneSetStuntPosition(self, [6, 3, 0]);)");
    game.Step(2);
    EXPECT_EQ(talker->GetPosition(), (Vector{6, 3, 0}));
    const Vector held = PlaceOf(*talker->GetBodyModel(), "halohook");
    EXPECT_LT(magnitude(prop.GetPosition() - held), 0.01f);
    Run(R"(CutscenePropDetach("it"); CutsceneSetStuntPosition(self, [8, 3, 0]);)");
    game.Step(2);
    // Once detached, the prop stays where it was last held while the talker moves on.
    EXPECT_LT(magnitude(prop.GetPosition() - held), 0.01f);
    game.Look();

    // The prop named "it" is unloaded by hand, so the reference to it is not used from here on.
    // The one named "left" is still there when the cut-scene ends, which has to clear it away.
    Run(R"(CutscenePropUnload("it"); CutscenePropLoad("chest", "left");)");
    EXPECT_FALSE(models.FindStuntModelByStuntTag("it"));
    Run("EndCutscene();");
    EXPECT_FALSE(models.FindStuntModelByStuntTag("left"));
}

TEST_F(CutsceneCommands, AStuntMovesTheActorAndHoldsTheConversation) {
    game.Add(Stunts);
    const auto headHeight = [&] { return PlaceOf(*talker->GetBodyModel(), "HeadBone").z; };
    const float standing = headHeight();
    Stage(R"(CutsceneStuntAnimation(self, "stunts", "duck", false, false, true, -1);)");
    game.Run(0.7f);
    // The hips are down by 0.5 at this time, and the head must have sunk with them by more than
    // 0.3.
    EXPECT_LT(headHeight(), standing - 0.3f);
    EXPECT_FALSE(HasGoneOn());
    EXPECT_TRUE(game.RunUntil([&] { return HasGoneOn(); }, 0.6f));

    talker->m_pAI->StopConversation();
    game.Run(1);
    // The end of the conversation must release the actor from the stunt as well, or he would stay
    // crouched.
    EXPECT_FALSE(talker->HasFlag(GameObjectFlag::Stunt));
    EXPECT_NEAR(headHeight(), standing, 0.1f);
}

} // namespace
