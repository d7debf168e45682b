/*
 * Bakes a door's state machine from text and checks the loaded CFSM: its states, the moves that
 * inputs cause, and how it takes damaged data. States are numbered in the order of the source, so
 * closed is 0 and open is 1. Inputs are listed by passing the last one back in until None returns.
 */
#include "game/world/CFSM.h"

#include "game/BakedResources.h"

class StateMachine : public BakedResources {
protected:
    void SetUp() override {
        SourceTexts sources = {{"door.prop", "animation swing length=1\nanimation still length=1"},
                               {"door.machine", "state closed\n"
                                                "    animation still\n"
                                                "    on knock closed\n"
                                                "    on open open\n"
                                                "        animation swing\n"
                                                "        script creak\n"
                                                "state open\n"
                                                "    on close closed"}};
        // The script has to be among the sources before they are baked, as a move of the machine
        // names it.
        AddScripts(sources, {"creak"});
        Bake(sources);
    }
};

TEST_F(StateMachine, LeadsFromStateToState) {
    const auto door = CFSM::Load("door");
    ASSERT_TRUE(door);
    EXPECT_STREQ(door->GetStateAnimation(0), "still");
    const CFSM::Move* opening = door->FindMove(0, DoorAction::Open);
    ASSERT_TRUE(opening);
    EXPECT_STREQ(door->GetStateTag(opening->to), "OPEN");
    EXPECT_STREQ(opening->animation.CStr(), "swing");
    EXPECT_TRUE(opening->script == "creak");
    // Names are found whatever their case, though tags come back in capitals. Knock is known to
    // the machine but leads nowhere from the open state, so there is no move.
    EXPECT_FALSE(door->FindMove(door->FindState("Open"), door->FindInput("knock")));
    EXPECT_TRUE(door->FindMove(opening->to, DoorAction::Close));

    std::vector<std::string> usable;
    // None both starts the listing and ends it. OPEN comes before KNOCK although the source has
    // them the other way round.
    for (int input = CFSM::None; (input = door->GetNextUsableInput(0, input)) != CFSM::None;)
        usable.push_back(door->GetInputTag(input));
    EXPECT_EQ(usable, (std::vector<std::string>{"OPEN", "KNOCK"}));
    EXPECT_FALSE(door->GetStateTag(2));
    EXPECT_FALSE(CFSM::Load("missing"));
}

TEST_F(StateMachine, NeverLeadsNowhereWhenDamaged) {
    int refused = 0;
    ForEachDamaged("door.fsm", [&] {
        const auto door = CFSM::Load("door");
        refused += !door;
        // A missing tag marks the end of the states, so a move to a state that doesn't exist would
        // give a null tag below. An input reported as usable must also have a move, since the
        // result of FindMove is used unchecked.
        for (int state = 0; door && door->GetStateTag(state); ++state)
            for (int input = CFSM::None; (input = door->GetNextUsableInput(state, input)) != CFSM::None;)
                EXPECT_TRUE(door->GetStateTag(door->FindMove(state, input)->to));
    });
    // Without a single refusal, the damage may never have reached the loader, and the loop above
    // would prove little.
    EXPECT_GT(refused, 0);
}
