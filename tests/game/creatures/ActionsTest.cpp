/*
 * Drives creatures through their action queues in the test yard and checks where they end up, how
 * long they take and what happens on the way. The fixture holds one bench and one walker; its
 * tests put him in place, queue an action and run the game until his current action is None or the
 * time is up. An empty queue proves only that an order has ended, so position or facing is usually
 * checked as well. The spell and errand tests build benches of their own, with tables, scripts or
 * models given as text.
 */
#include "game/animation/CAnimBaseHead.h"
#include "game/animation/CAnimationController.h"
#include "game/combat/hits/CKnockbackInfo.h"
#include "game/creatures/CreatureBench.h"
#include "game/support/Spawning.h"
#include "game/world/paths/CGrid.h"
#include "sound/CExoSound.h"

namespace {

class CreatureActions : public testing::Test {
protected:
    template <class... Values>
    void Order(ActionId action, Values... values) {
        walker.m_pAI->AddAction(action, NewActionGroup, values...);
    }
    void Place(Vector position, Vector facing = CreatureBench::North) {
        // The queue is cleared before he is moved, so that an order left over from an earlier part
        // of the test can't walk him away from his new place.
        walker.m_pAI->ClearAllActions();
        walker.SetPositionFar(position, true);
        walker.SetOrientationFar(facing);
    }
    // False means that an action was still current when the seconds ran out. An order that was
    // given up counts as finished too, so arrival needs its own check.
    bool Finishes(float seconds) { return bench.RunActions(walker, seconds); }
    float DistanceTo(const Vector& point) const { return FlatDistance(walker.GetPosition(), point); }

    static constexpr int32_t Run = 1;

    // The bench must be declared before the walker: members are initialised in the order of
    // declaration, and the walker is spawned through the bench.
    CreatureBench bench;
    CCreature& walker = bench.Spawn({6, 6, 0}, CreatureBench::North, "probe_walker");
};

// The sound engine learns a cue's range when the cue is first played.
bool HasPlayed(const char* cue) {
    return g_pExoSound->GetSoundCueBank(cue)->audibleDistance > 0;
}

TEST_F(CreatureActions, AWalkLeadsRoundTheWallAndUpTheStep) {
    // The yard must start with this cue unplayed, or the check after the walk would prove nothing.
    ASSERT_FALSE(HasPlayed("step_wood"));
    for (const Vector goal : {Vector{16, 12, 0}, {18, 6, 0.3f}, {10.5f, 12, 0}}) {
        walker.AddMoveToPointAction(NewActionGroup, goal, {}, MoveMode::Run);
        float nearestWall = 1, longestStep = 0;
        Vector last = walker.GetPosition();
        EXPECT_TRUE(bench.game.RunUntil([&] {
            nearestWall = ActiveArea()->GetRooms().DistanceToWall(walker.GetPosition(), nearestWall, 1.8f);
            // std::exchange hands out the previous position while storing the new one, so this
            // keeps the longest move between two checks. At the run speed of 4.5 a limit of 0.2
            // allows about 0.044 seconds of travel; a jump to the goal would far exceed it.
            longestStep = std::max(
                longestStep, FlatDistance(std::exchange(last, walker.GetPosition()), walker.GetPosition()));
            return walker.m_pAI->GetCurrentActionId() == ActionId::None;
        }));
        // The height counts here: at the goal with z 0.3, a walker still on the ground would be
        // off by 0.3 and fail.
        EXPECT_LT(magnitude(walker.GetPosition() - goal), 0.01f);
        EXPECT_GT(nearestWall, 0.2f);
        EXPECT_LT(longestStep, 0.2f);
    }
    EXPECT_EQ(walker.m_cAnimationController->m_nCurrentAnimation, AnimationId::Pause);
    EXPECT_TRUE(HasPlayed("step_stone") && HasPlayed("step_wood"));
    EXPECT_FALSE(HasPlayed("step_mud"));
}

TEST_F(CreatureActions, AWalkIntoTheNextRoomGoesThroughTheOpenGateOnly) {
    Place({3, 18, 0});
    const Vector goal{3, 22, 0};
    walker.AddMoveToPointAction(NewActionGroup, goal, {}, MoveMode::Run);
    // The walk has to end by itself although the goal at y 22 is out of reach; the next check
    // shows that he stayed on the near side.
    EXPECT_TRUE(Finishes(10));
    EXPECT_LT(walker.GetPosition().y, 20);

    Objects().DeleteGameObject(bench.game.Object("gate").GetId());
    Place({3, 18, 0});
    const int room = walker.m_nRoom;
    walker.AddMoveToPointAction(NewActionGroup, goal, {}, MoveMode::Run);
    // Stops him just short of y 20 to see where he crosses. Start and goal both have x 3, so an x
    // between 7.8 and 12.2 shows that he made the detour to the gate instead of going straight
    // through the wall.
    ASSERT_TRUE(bench.game.RunUntil([&] { return walker.GetPosition().y > 19.7f; }));
    EXPECT_NEAR(walker.GetPosition().x, 10, 2.2f);
    EXPECT_TRUE(Finishes(10));
    EXPECT_LT(DistanceTo(goal), 0.01f);
    EXPECT_NE(walker.m_nRoom, room);
}

TEST_F(CreatureActions, GaitsHaveTheirSpeedsAndACancelledPathIsForgotten) {
    for (const auto& [mode, speed] :
         {std::pair{MoveMode::Walk, 1.5f}, {MoveMode::Jog, 3.f}, {MoveMode::Run, 4.5f}}) {
        Place({6, 2, 0});
        walker.AddMoveToPointAction(NewActionGroup, {6, 14, 0}, {}, mode);
        // The first half second isn't measured, so setting off doesn't count. Even at a run he
        // covers at most about 6.75 of the 12 units by the end of the measured second, so he is
        // still on his way.
        bench.game.Run(0.5f);
        const Vector from = walker.GetPosition();
        bench.game.Run(1);
        EXPECT_NEAR(DistanceTo(from), speed, 0.1f);
    }
    // The last run to y 14 is still unfinished here. If anything of its path survived the
    // clearing, he wouldn't end at the next goal.
    walker.m_pAI->ClearAllActions();
    walker.AddMoveToPointAction(NewActionGroup, {3, 4, 0}, {}, MoveMode::Run);
    EXPECT_TRUE(Finishes(5));
    EXPECT_LT(DistanceTo({3, 4, 0}), 0.01f);

    // From his new place, the way leads round the wall.
    walker.AddMoveToPointAction(NewActionGroup, {10, 12, 0}, {}, MoveMode::Run);
    bench.game.Run(0.5f);
    walker.SetPositionFar({16, 12, 0}, 1);
    // True within 0.2 of the line from (13, 8) to (13, 16). The straight way from (16, 12) to (10,
    // 12) would cross it at y 12, so false after six seconds means that a new path was found from
    // where he was put.
    const auto isAtWall = [&] { return FlatDistance(walker.GetPosition(), {13, 8, 0}, {13, 16, 0}) < 0.2f; };
    EXPECT_FALSE(bench.game.RunUntil(isAtWall, 6));
    EXPECT_LT(DistanceTo({10, 12, 0}), 0.01f);

    Player()->AddMoveToPointAction(NewActionGroup, {6, 14, 0});
    EXPECT_TRUE(Player()->m_pAI->GetActions().empty()) << "the player obeys only in cut-scenes";
}

TEST_F(CreatureActions, AStuckOrForcedMoveStillArrives) {
    CGrid& grid = ActiveArea()->GetGrid();
    const int cell = grid.GetCellAtPoint(6, 6);
    for (const bool walledIn : {false, true}) {
        SCOPED_TRACE(walledIn);
        Place({6, 6, 0});
        grid.SetCost(cell, Cost_Blocked);
        // In the first pass only his own cell is blocked, as the condition stops this loop at
        // once. In the second the neighbours are blocked too, which leaves no free cell to step
        // to.
        for (int direction = 0; walledIn && direction < CGrid::Directions; ++direction)
            grid.SetCost(grid.GetNeighbourOfCell(cell, direction), Cost_Blocked);
        walker.AddMoveToPointAction(NewActionGroup, {6, 11, 0}, {}, MoveMode::Run);
        EXPECT_TRUE(Finishes(6));
        EXPECT_LT(DistanceTo({6, 11, 0}), 0.01f);
    }

    // The gate is shut.
    walker.AddMoveToPointAction(NewActionGroup, {5, 23, 0}, {}, MoveMode::Walk, 0, 3);
    // The order's last argument is 3, and he is looked at shortly before and after that many
    // seconds. From y 11 to 23 a walk at 1.5 would need 8 seconds, so being there within 4.8 shows
    // that he was put at the goal.
    bench.game.Run(2.8f);
    EXPECT_LT(walker.GetPosition().y, 20);
    EXPECT_TRUE(Finishes(2));
    EXPECT_LT(DistanceTo({5, 23, 0}), 0.01f);
}

TEST_F(CreatureActions, ApproachingAndFollowingEndNearTheOther) {
    CCreature& leader = bench.Spawn({15, 12, 0}, bench.North, "probe_walker");
    Place({11.5f, 12, 0});
    // He starts 3.5 from the leader with the wall at x 13 between them, so he has to go round it
    // before the radius of 2 may end the approach.
    Order(ActionId::CheckMoveToObjectRadius, leader.GetId(), Run, 2.f, 2.f, 0);
    EXPECT_TRUE(Finishes(10));
    EXPECT_GT(walker.GetPosition().x, 13) << "near enough wasn't enough behind the wall";
    EXPECT_LE(DistanceTo(leader.GetPosition()), 2);

    Order(ActionId::CheckFollowCreature, leader.GetId(), Run, 1.5f, 0);
    leader.AddMoveToPointAction(NewActionGroup, {15, 2, 0}, {}, MoveMode::Jog);
    leader.AddMoveToPointAction(NewActionGroup, {4, 2, 0}, {}, MoveMode::Jog);
    // This waits for the leader's queue, not the walker's. The three seconds after it let the
    // follower catch up.
    EXPECT_TRUE(bench.RunActions(leader, 15));
    bench.game.Run(3);
    EXPECT_LT(FlatDistance(leader.GetPosition(), {4, 2, 0}), 0.01f);
    EXPECT_LE(DistanceTo(leader.GetPosition()), 1.5f);
    // Following has no goal of its own at which to stop; the loss of the leader must end it. The
    // reference to the leader isn't used from here on.
    Objects().DeleteGameObject(leader.GetId());
    EXPECT_TRUE(Finishes(3));

    // What can't be reached is given up, with the rest of the order.
    const CGameObject& beyondGate = bench.game.Object("in_arena");
    Order(ActionId::CheckMoveToObjectRadius, beyondGate.GetId(), Run, 1.f, 1.f, 0);
    // The wait joins the group of the move before it. It would last 100 seconds, so the queue can
    // be empty within 15 only if the failed move takes the whole group with it.
    walker.m_pAI->AddAction(ActionId::Wait, LastActionGroup, 100.f, CGameObject_AI::NoSignalLimit);
    EXPECT_TRUE(Finishes(15));
}

TEST_F(CreatureActions, AnEscortNeitherJumpsToTheHeroNorShutsHimIn) {
    bench.game.RunScript("void main() { ActionFollowCreature(GetPlayer()); }", walker.GetId());
    float longestStep = 0;
    Vector last = walker.GetPosition();
    // The predicate never returns true, so the game runs for the full 20 seconds and the lambda
    // serves only to measure the steps.
    bench.game.RunUntil(
        [&] {
            longestStep = std::max(
                longestStep, FlatDistance(std::exchange(last, walker.GetPosition()), walker.GetPosition()));
            return false;
        },
        20);
    EXPECT_LT(longestStep, 0.2f);
    EXPECT_LE(DistanceTo(Player()->GetPosition()), 2);

    // The way back leads through him.
    const Vector hero = Player()->GetPosition();
    // Puts the escort on the ground 1.2 south of the hero. Walking back more than 1.5 with hardly
    // any sideways drift takes the hero past that spot, so the escort must not have held him up.
    walker.SetPositionFar(hero - zaxis * hero.z - CreatureBench::North * 1.2f, true);
    bench.game.HoldKey(SDL_SCANCODE_S, 0.7f);
    EXPECT_LT(Player()->GetPosition().y, hero.y - 1.5f);
    EXPECT_NEAR(Player()->GetPosition().x, hero.x, 0.1f);
}

TEST_F(CreatureActions, FleeingAndStrollingKeepTheirDistances) {
    Order(ActionId::CheckMoveAwayFromLocation, Vector{6, 5, 0}, Run, 4.f, 0);
    EXPECT_TRUE(Finishes(8));
    EXPECT_GT(DistanceTo({6, 5, 0}), 4);

    Place({9, 5, 0});
    Order(ActionId::CheckMoveAwayFromObject, Player()->GetId(), Run, 5.f, 3);
    EXPECT_TRUE(Finishes(8));
    EXPECT_GE(DistanceTo(Player()->GetPosition()), 4.99f);

    const Vector centre{7, 9, 0};
    Place(centre);
    // The stroll has no end to wait for, so his distance is sampled once a second. The lower bound
    // shows that he moves at all, the upper one that he keeps near the centre, and the size of the
    // queue that the stroll doesn't pile up actions.
    Order(ActionId::RandomWalk, centre, ActiveArea()->GetId(), 2);
    float farthest = 0;
    for (int second = 0; second < 20; ++second) {
        bench.game.Run(1);
        farthest = std::max(farthest, DistanceTo(centre));
    }
    EXPECT_GE(farthest, 0.9f);
    EXPECT_LE(farthest, 2.9f);
    EXPECT_LE(walker.m_pAI->GetActions().size(), 3u);
}

TEST_F(CreatureActions, TurnsTakeTheirTimeAndGoTheWayThatIsAsked) {
    constexpr int32_t FirstFrame = 1;
    // The point lies almost due south, a little to the east: about 173 degrees clockwise from
    // north against 187 the other way. After four steps he must therefore face north-east, on the
    // shorter way and not yet round.
    Order(ActionId::ChangeFacingPoint, Vector{6.5f, 2, 0}, FirstFrame);
    bench.game.Step(4);
    EXPECT_GT(walker.GetOrientation().x, 0);
    EXPECT_GT(walker.GetOrientation().y, 0);
    // A smaller cosine is a wider turn, so the minimum is kept, starting from 1 for no turn. The
    // limit of 0.9 allows about 26 degrees in a frame.
    float widestSwing = 1; // in one frame, as a cosine
    Vector last = walker.m_pAnimBase->GetOrientation();
    EXPECT_TRUE(bench.game.RunUntil([&] {
        const Vector facing = walker.m_pAnimBase->GetOrientation();
        widestSwing = std::min(widestSwing, dot(std::exchange(last, facing), facing));
        return walker.m_pAI->GetCurrentActionId() == ActionId::None;
    }));
    EXPECT_GT(widestSwing, 0.9f);
    EXPECT_GT(dot(walker.GetOrientation(), normalize({0.5f, -4, 0})), 0.999f);
    EXPECT_LT(DistanceTo({6, 6, 0}), 0.1f);

    // The player stands to the south-east.
    Place({6, 6, 0});
    // The short way to the south-east leads through the east. Anticlockwise was asked for, so the
    // first steps must show him facing west of north.
    Order(ActionId::SetFacing, Player()->GetId(), static_cast<int32_t>(TurnDirection::Anticlockwise),
          FirstFrame);
    bench.game.Step(5);
    EXPECT_LT(walker.GetOrientation().x, 0);
    EXPECT_TRUE(Finishes(4));
    EXPECT_GT(dot(walker.GetOrientation(), normalize(Player()->GetPosition() - walker.GetPosition())),
              0.999f);
}

TEST_F(CreatureActions, AnAnimationIsPlayedToItsEndInSlowMotion) {
    constexpr int32_t FirstFrame = 1;
    walker.SetTimeFactorOverall(0.5f);
    Order(ActionId::PlayAnimation, RowOf(AnimationId::Gesture), 1.f, 0.f, FirstFrame);
    const float seconds = walker.m_pAnimBase->GetAnimationLength(AnimationId::Gesture) / 1000;
    // The margins below are 0.2 of this length on either side, so at least 0.1 seconds.
    ASSERT_GT(seconds, 0.5f);
    // At half speed the gesture takes twice its length: it must still run after 1.8 lengths and be
    // over by 2.2.
    EXPECT_FALSE(Finishes(1.8f * seconds));
    EXPECT_TRUE(Finishes(0.4f * seconds));
}

TEST_F(CreatureActions, JumpsLandOnFreeGround) {
    const CObjectId area = ActiveArea()->GetId();
    Order(ActionId::JumpToObject, bench.game.Object("behind_wall").GetId());
    EXPECT_TRUE(Finishes(1));
    EXPECT_LT(DistanceTo({16, 12, 0}), 0.01f);
    EXPECT_LT(walker.GetOrientation().x, -0.999f);

    // The target is the spot where the player stands, so a free place near him has to be found.
    // The walker starts from (16, 12), where the first jump left him, and must end up facing the
    // way he jumped.
    Order(ActionId::JumpToPoint, Player()->GetPosition(), area, 1, 3.f, CCreature::FaceTheJump, 0.f);
    EXPECT_TRUE(Finishes(1));
    EXPECT_GT(DistanceTo(Player()->GetPosition()), 0.6f);
    EXPECT_LT(DistanceTo(Player()->GetPosition()), 3);
    EXPECT_GT(dot(walker.GetOrientation(), normalize(walker.GetPosition() - Vector{16, 12, 0})), 0.999f);

    const Vector before = walker.GetPosition();
    // No ground is to be found near this point; the action must still end, and leave him exactly
    // where he was.
    Order(ActionId::JumpToPoint, Vector{-50, -50, 0}, area);
    EXPECT_TRUE(Finishes(1));
    EXPECT_EQ(walker.GetPosition(), before);
}

TEST_F(CreatureActions, APushEndsAtItsGoalOrAtAWall) {
    // Both pushes aim 4 units east. From 5 the way to 9 is free; from 11 the goal would be 15, but
    // the wall at x 13 stops him near 12.4.
    for (const auto& [from, end] : {std::pair{5.f, 9.f}, {11.f, 12.4f}}) {
        Place({from, 12, 0});
        walker.m_pKnockbackInfo->m_vDirection = xaxis;
        walker.m_pKnockbackInfo->m_nKind = ElementKind::KnockbackSlide;
        walker.SetStatus(Status::KnockedBack, true);
        Order(ActionId::PushbackToPoint, Vector{from + 4, 12, 0}, 6.f);
        EXPECT_TRUE(Finishes(1));
        EXPECT_NEAR(walker.GetPosition().x, end, 0.26f);
        EXPECT_FALSE(walker.GetStatus(Status::KnockedBack));
    }
}

TEST(CreatureSpells, StrikeAtOnceOrLaunchAProjectile) {
    CreatureBench bench({BenchSource{"spells.table", R"(
columns  Label  Projectile:int  Speed:float  Range:float  ImpactScript:script
1  word  -      0               0            0            log_user
2  bolt  -      1               8            20
)"}});
    CCreature& caster = bench.Spawn({6, 6, 0});
    const CObjectId target = bench.Spawn({6, 14, 0}).GetId();

    // The chest is no valid target for this spell, and a refusal is reported by the return value.
    EXPECT_FALSE(caster.AddCastSpellActions(1, bench.game.Object("chest").GetId(), 0));
    ASSERT_TRUE(caster.AddCastSpellActions(1, target, 0));
    EXPECT_TRUE(bench.RunActions(caster, 1));
    EXPECT_EQ(bench.TakeLog(), "4");
    EXPECT_EQ(caster.m_pAI->m_oidLastSpellTarget, target);
    EXPECT_EQ(caster.m_pAI->m_vLastSpellTarget, FindObject(target)->GetPosition());

    ASSERT_TRUE(caster.AddCastSpellActions(2, target, 0));
    EXPECT_TRUE(bench.RunActions(caster, 1));
    // The queue is done once the bolt has left. With 8 units to go at a speed of 8 it flies for
    // about a second, so it still exists here.
    EXPECT_EQ(Objects().GetAll(ObjectType::Projectile).size(), 1u);
}

TEST(CreatureErrands, GoingToWhatIsInTheWayIsTriedOnce) {
    // The blocked script orders the creature to open whatever stands in its way. Here that is the
    // rock around its goal, so the errand can be blocked in turn; the empty queue after a second
    // shows that one order doesn't go on breeding the next.
    CreatureBench bench({{"rock.prop", "solid\n    block material=prop_tarred size=3,3,1.6\n"},
                         {"rocks.objects", "placeable rock\n  model rock\n"},
                         {"log_blocked.script", "void main() { ActionOpenDoorNow(GetBlockingDoor()); }"}});
    CCreature& walker = bench.Spawn({6, 11, 0}, CreatureBench::North, "probe_walker");
    const Vector place{6, 6, 0};
    Spawn("rock", ObjectType::ArtPlaceable, place);
    walker.AddMoveToPointAction(NewActionGroup, place);
    bench.game.Run(1);
    EXPECT_TRUE(walker.m_pAI->GetActions().empty());
}

} // namespace
