/*
 * Follows floating texts over a creature through their life: they stack, run out, are hidden for
 * several reasons at once, and go with their owner. Texts are added through the manager and found
 * again by owner and id. What is visible is counted over the GUI's panels, other ones included, so
 * the test compares with a count taken beforehand.
 */
#include "game/Game.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/floaties/CFloatyManager.h"
#include "game/hud/floaties/CFloatyObject.h"
#include "game/hud/floaties/CFloatyStorage.h"
#include "game/hud/floaties/FloatyPanels.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CObjectStorage.h"
#include "tests/game/support/GameBench.h"

#include <gtest/gtest.h>

namespace {

// Without seconds the text has no end of its own. The returned id is what PlaceOf needs.
uint32_t AddText(CGameObject& object, float seconds = 0) {
    CFloatyText text;
    text.m_oidObject = object.GetId();
    text.m_sText = "Ouch";
    text.m_fDuration = seconds;
    return CFloatyManager::AddElementManaged(text);
}

// Both the owner's storage and the text must still exist, since neither pointer is checked.
CGuiExtent PlaceOf(uint32_t id, CGameObject& object) {
    return CFloatyManager::GetElementManaged(object.GetId())->Find(id)->GetExtent();
}

int CountShown() {
    return static_cast<int>(std::ranges::count_if(
        Gui().m_Panels, [](CGuiPanel* panel) { return panel->m_nState.drawFirst && panel->GetVisible(); }));
}

} // namespace

TEST(Floaties, StackHideAndEnd) {
    GameBench game;
    game.NewGame("testyard");
    CCreature& talker = game.Creature("talker");
    talker.SetPosition(Player()->GetPosition() + Vector{1, 5, 0});
    game.Run(0.5f);
    const int others = CountShown();

    // The list is evaluated from left to right, so ids[0] is the oldest. Newer texts stand above
    // older ones, one unit apart.
    const uint32_t ids[] = {AddText(talker), AddText(talker), AddText(talker, 1)};
    game.Step();
    EXPECT_LT(PlaceOf(ids[0], talker).Right(), CManagerVorlings::ScreenWidth);
    EXPECT_EQ(PlaceOf(ids[1], talker).Bottom() + 1, PlaceOf(ids[0], talker).top);
    EXPECT_EQ(PlaceOf(ids[2], talker).Bottom() + 1, PlaceOf(ids[1], talker).top);
    game.Run(1.1f);
    EXPECT_EQ(CountShown(), others + 2) << "one has had its time";

    CFloatyManager::ShowAllElements(false, FloatyHiding::Cutscene);
    CFloatyManager::ShowAllElements(false, FloatyHiding::Store);
    // The store still hides them: only when the last reason is lifted do they return, and then
    // without a frame.
    CFloatyManager::ShowAllElements(true, FloatyHiding::Cutscene);
    game.Step();
    EXPECT_EQ(CountShown(), 0);
    CFloatyManager::ShowAllElements(true, FloatyHiding::Store);
    EXPECT_EQ(CountShown(), others + 2);

    talker.SetPosition({16, 28, 0});
    game.Step();
    EXPECT_GT(PlaceOf(ids[0], talker).left, CManagerVorlings::ScreenWidth) << "behind the wall";

    // The id is copied because talker is gone after the deletion.
    const CObjectId id = talker.GetId();
    Objects().DeleteGameObject(id);
    game.Step(2);
    EXPECT_EQ(CFloatyManager::GetElementManaged(id), nullptr);
    EXPECT_LE(CountShown(), others);
}
