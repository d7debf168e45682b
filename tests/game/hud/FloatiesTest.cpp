#include "game/Game.h"
#include "game/creatures/Surroundings.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/CPanelCombatStyleSelector1.h"
#include "game/hud/CPanelCurrentSelectedObject.h"
#include "game/hud/GuiHelpers.h"
#include "game/hud/floaties/CFloatyManager.h"
#include "game/hud/floaties/CFloatyObject.h"
#include "game/hud/floaties/CFloatyStorage.h"
#include "game/hud/floaties/FloatyPanels.h"
#include "game/hud/overlays/Prompts.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CObjectStorage.h"
#include "tests/game/support/GameBench.h"

#include <gtest/gtest.h>

namespace {

uint32_t AddText(CGameObject& object, float seconds = 0, float height = 0) {
    CFloatyText text;
    text.m_oidObject = object.GetId();
    text.m_sText = "Ouch";
    text.m_fDuration = seconds;
    text.m_fStartHeight = text.m_fEndHeight = height;
    return CFloatyManager::AddElementManaged(text);
}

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

    const uint32_t ids[] = {AddText(talker), AddText(talker), AddText(talker, 1)};
    game.Step();
    EXPECT_LT(PlaceOf(ids[0], talker).Right(), CManagerVorlings::ScreenWidth);
    EXPECT_EQ(PlaceOf(ids[1], talker).Bottom() + 1, PlaceOf(ids[0], talker).top);
    EXPECT_EQ(PlaceOf(ids[2], talker).Bottom() + 1, PlaceOf(ids[1], talker).top);
    game.Run(1.1f);
    EXPECT_EQ(CountShown(), others + 2) << "one has had its time";

    CFloatyManager::ShowAllElements(false, FloatyHiding::Cutscene);
    CFloatyManager::ShowAllElements(false, FloatyHiding::Store);
    CFloatyManager::ShowAllElements(true, FloatyHiding::Cutscene);
    game.Step();
    EXPECT_EQ(CountShown(), 0);
    CFloatyManager::ShowAllElements(true, FloatyHiding::Store);
    EXPECT_EQ(CountShown(), others + 2);

    talker.SetPosition({16, 28, 0});
    game.Step();
    EXPECT_GT(PlaceOf(ids[0], talker).left, CManagerVorlings::ScreenWidth) << "behind the wall";

    const CObjectId id = talker.GetId();
    Objects().DeleteGameObject(id);
    game.Step(2);
    EXPECT_EQ(CFloatyManager::GetElementManaged(id), nullptr);
    EXPECT_LE(CountShown(), others);
}

TEST(Floaties, LeaveTheNameOfTheSelectedObjectAndTheFocusBannerFree) {
    GameBench game;
    game.NewGame("testyard");
    game.Creature("talker").SetPosition(Player()->GetPosition() + Vector{0, 3, 0});
    ASSERT_TRUE(game.RunUntil([] { return Gui().m_pSelectedObject->m_fAlpha > 0; }));
    const CGuiPanel& banner = *Gui().Open<CPanelE3FocusMode>();
    bool madeWay = false;
    for (float height = 0; height < 4; height += 0.1f) {
        const uint32_t id = AddText(*Player(), 0, height);
        game.Step();
        const CGuiExtent name = Gui().m_pSelectedObject->m_Extent, text = PlaceOf(id, *Player());
        EXPECT_TRUE(CGuiExtent::Intersection(name, text).IsEmpty()) << height;
        EXPECT_TRUE(CGuiExtent::Intersection(banner.m_Extent, text).IsEmpty()) << height;
        madeWay |= text.top == banner.m_Extent.Bottom() + 1;
        CFloatyManager::KillElementManaged(id, Player()->GetId());
    }
    EXPECT_TRUE(madeWay);
}

TEST(Floaties, ATargetsBarStaysBelowTheCaptionsWhenItsHeadIsBehindOrAboveThem) {
    GameBench game;
    game.NewGame("testyard");
    game.Creature("talker").SetPosition(Player()->GetPosition() + Vector{0, 3, 0});
    ASSERT_TRUE(game.RunUntil([] { return Gui().m_pSelectedObject->m_fAlpha > 0; }));
    const CGuiPanel& banner = *Gui().Open<CPanelE3FocusMode>();
    CGameObject& gate = game.Object("gate");
    for (const float height : {1.0f, 4.0f, 8.0f}) {
        gate.SetPositionFar(Player()->GetPosition() + yaxis, true);
        CFloatyProgressBar bar;
        bar.m_oidObject = gate.GetId();
        bar.m_fStartHeight = bar.m_fEndHeight = height;
        const uint32_t id = CFloatyManager::AddElementManaged(bar);
        game.Step();
        EXPECT_EQ(PlaceOf(id, gate).top == banner.m_Extent.Bottom(), height > 2) << height;
        CFloatyManager::KillElementManaged(id, gate.GetId());
    }
}

TEST(Floaties, TheBarOfOneWhoStandsBeforeTheHeroDoesNotHideHim) {
    GameBench game;
    game.NewGame("testyard");
    CCreature& talker = game.Creature("talker");
    CFloatyProgressBar bar;
    bar.m_oidObject = talker.GetId();
    CFloatyManager::AddElementManaged(bar);
    const auto alphaAt = [&](float shareOfWayToCamera) {
        const Vector hero = Player()->GetPosition();
        const Vector toCamera = *CameraPosition() - hero;
        talker.SetPositionFar(hero + Vector{toCamera.x, toCamera.y, 0} * shareOfWayToCamera, true);
        game.Run(0.5f);
        const auto shown = std::ranges::find_if(
            Gui().m_Panels, [](CGuiPanel* panel) { return dynamic_cast<CPanelOneProgressBar*>(panel); });
        return (*shown)->m_fAlpha;
    };
    EXPECT_LT(alphaAt(0.4f), 0.5f);
    EXPECT_EQ(alphaAt(-0.4f), 1);
}

TEST(Floaties, AreWholeInThePictureAndBesideTheBarsAndTheMap) {
    GameBench game;
    game.NewGame("testyard");
    CCreature& talker = game.Creature("talker");
    Gui().NewPanel(Panel::MiniMap);
    game.Step();
    const CGuiExtent picture{0, 0, CManagerVorlings::ScreenWidth, CManagerVorlings::ScreenHeight};
    const CGuiExtent map = Gui().GetPanel(Panel::MiniMap)->m_Extent;
    int seen = 0, atLeft = 0, atRight = 0, besideMap = 0;
    for (float side = -8; side <= 8; side += 0.1f)
        for (const float height : {0.0f, 1.5f, 2.5f}) {
            talker.SetPosition(Player()->GetPosition() + Vector{side, 0, 0});
            const uint32_t id = AddText(talker, 0, height);
            game.Step();
            const CGuiExtent text = PlaceOf(id, talker), shown = CGuiExtent::Intersection(text, picture);
            CFloatyManager::KillElementManaged(id, talker.GetId());
            if (shown.IsEmpty())
                continue;
            EXPECT_EQ(shown, text) << side << " " << height;
            EXPECT_TRUE(CGuiExtent::Intersection(text, map).IsEmpty()) << side << " " << height;
            ++seen;
            atLeft += text.left == 0;
            atRight += text.Right() == picture.width;
            besideMap += text.Right() == map.left || text.top == map.Bottom();
        }
    EXPECT_GT(seen, 10);
    EXPECT_GT(atLeft, 0);
    EXPECT_GT(atRight, 0);
    EXPECT_GT(besideMap, 0);
}

TEST(Floaties, ATargetsBarLiesOnTheStyleCross) {
    GameBench game;
    game.NewGame("testyard");
    Gui().ShowAllInGameGUIs(false, HudHiding::CombatGui);
    CPanelCombatStyleSelector1& cross = *Gui().m_pStyleSelector;
    const CGuiExtent& icon = cross.m_lIcons[CPanelCombatStyleSelector1::Left].m_Extent;

    CPanelOneProgressBar bar;
    bar.m_ProgressBarHealth.SetCurValue(bar.m_ProgressBarHealth.m_nMaxValue, 0);
    MoveTo(bar, cross.m_Extent.left + icon.left, cross.m_Extent.top + icon.top + icon.height / 2);
    Gui().AddPanel(&bar, PanelFlag::None, Silently);
    const auto lookAtRow = [&] {
        const Picture picture = game.Look();
        const int y = (bar.m_Extent.top + bar.m_ProgressBarHealth.m_Extent.height / 2) * GameBench::Height /
                      CManagerVorlings::ScreenHeight;
        std::vector<Color> row;
        for (int x = bar.m_Extent.left + 4; x < bar.m_Extent.Right() - 4; ++x)
            row.push_back(picture.At(x * GameBench::Width / CManagerVorlings::ScreenWidth, y));
        return row;
    };
    const std::vector<Color> overCross = lookAtRow();
    cross.SetVisible(false);
    EXPECT_EQ(overCross, lookAtRow());
    Gui().RemovePanel(&bar);
}
