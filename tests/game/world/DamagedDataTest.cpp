// The running game on data that is cut or altered. Any result will do, but for a crash or a hang.

#include "core/base/CExoBase.h"
#include "core/formats/CResGFF.h"
#include "core/resources/CExoResMan.h"
#include "engine/scene/CZypScene.h"
#include "game/Game.h"
#include "game/ai/CAIMaster.h"
#include "game/ai/CGameObject_AI.h"
#include "game/app/CAppBase.h"
#include "game/campaign/CCampaign.h"
#include "game/conversation/CConversation.h"
#include "game/hud/CManagerVorlings.h"
#include "game/player/CPlayerCreature.h"
#include "game/support/GameBench.h"
#include "game/support/Spawning.h"
#include "game/world/CArea.h"
#include "game/world/CObjectStorage.h"
#include "game/world/ObjectTemplate.h"
#include "game/world/aspects/CGameObject_Positional.h"
#include "game/world/things/CArtPlaceable.h"
#include "game/world/things/CGroundPile.h"
#include "kit/Bytes.h"
#include "kit/Files.h"
#include "support/DamagedFiles.h"
#include "support/Diagnostics.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

namespace {

// Objects and area share the name trial, and the tests damage what the bench builds from them in
// the override folder, such as trial.cre or trial.are. The area refers to the placeable, trigger
// and store of the first text.
const std::vector<BenchSource> Sources = {
    {"trial.objects", "creature trial\n  appearance wader\n  faction hostile\n  style wader\n  item ember\n"
                      "placeable trial\n  model chest\n  machine chest\n  passable open\n  walk_to 0 1\n"
                      "  hit_points 2\n  item ember\n"
                      "trigger trial\n  box 2 2\n  combat\n  reward silver 5\n"
                      "store trial\n  item ember\n  price ember 3\n"
                      "sound trial\n  cue amb_lamp_fire\n  volume 0.5\n"},
    {"trial.area", "layout testcell\nrewards rewards\nsound 1 music 1000\n  outline 0 0 5 0 5 5\n"
                   "waypoint start at 1 1 0\nplaceable box from trial at 5 5 0\n"
                   "trigger ring from trial at 5 5 0\nstore shop from trial at 0 0 0\ncamera eye at 1 1 1\n"},
};

// Each use loads models, so only every nth copy is tried.
void ForSomeDamaged(const std::filesystem::path& file, int nth, const std::function<void()>& use) {
    const std::string whole = ReadWholeFile(file);
    ASSERT_FALSE(whole.empty()) << file;
    int count = 0;
    ForEachDamagedCopy(std::as_bytes(std::span(whole)), [&](std::span<const std::byte> copy) {
        // The count rises for skipped copies too: with nth = 13, copies 0, 13, 26 and so on are
        // used.
        if (count++ % nth != 0)
            return;
        kit::WriteFile(file, kit::ToText(copy));
        // The order is write, register, use: the resource manager is pointed at the folder again
        // after each change of the file, and once more when the whole file is back.
        g_pExoResMan->AddResourceDirectory("OVERRIDE:");
        use();
    });
    // Callers go on to other files with the same game, so this one must be whole again before the
    // next is damaged.
    kit::WriteFile(file, whole);
    g_pExoResMan->AddResourceDirectory("OVERRIDE:");
}

TEST(DamagedData, TemplatesGiveObjectsThatCanLiveAndEnd) {
    GameBench game(Sources);
    game.NewGame("testcell");
    // Altered bytes can name table rows that don't exist, and the assertions this raises are no
    // failure. It is declared after the game has started, so the undamaged start isn't covered.
    const ExpectedAssertions rowsThatAreNotThere;
    struct Case {
        const char* file;
        ObjectType type;
        int nth;
    };
    for (const auto& [file, type, nth] : {Case{"trial.cre", ObjectType::Creature, 13},
                                          {"trial.pla", ObjectType::ArtPlaceable, 5},
                                          {"trial.trg", ObjectType::Trigger, 5},
                                          {"trial.sto", ObjectType::Store, 11},
                                          {"trial.snd", ObjectType::SoundObject, 11}}) {
        SCOPED_TRACE(file);
        int named = 0, nameless = 0;
        ForSomeDamaged(game.Home() / "override" / file, nth, [&, type = type] {
            CGameObject* object = Objects().CreateDynamicGameObject("trial", type);
            // Even a template that can't be read has to give an object. A failed ASSERT leaves
            // this lambda alone, so the remaining copies are still tried.
            ASSERT_TRUE(object);
            ++(object->GetTag() == "trial" ? named : nameless);
            object->GetCGameObject_Positional()->SetPosition({8, 8, 0});
            // The object gets its place before it is activated, then the AI and the area each get
            // one update, so that values from the damaged template are put to use and not just
            // loaded.
            object->Activate();
            AIMaster().UpdateState();
            ActiveArea()->Update();
            Objects().DeleteGameObject(object->GetId());
            // The object would keep the resource that it has read.
            object->m_pTemplate.reset();
        });
        // Were one of the counts zero, the damage would have missed the tag in each copy or
        // spoiled it in each, and the loop would show little.
        EXPECT_GT(named, 0);
        EXPECT_GT(nameless, 0);
    }
}

TEST(DamagedData, AnAreaOrItsSaveIsRefusedOrCanBeEntered) {
    GameBench game(Sources);
    game.NewGame("trial");
    ActiveArea()->AddGroundPile().Init(CGameObject_Inventory::GetItemId("ember"), 1, {2, 8, 0}, yaxis);
    game.Object("box").PostScriptEvent(ScriptEventType::Damaged, {}, 1);
    ASSERT_EQ(game.Save("whole"), SaveResult::Ok);
    const uint32_t number = ActiveArea()->GetId().GetArea();
    Campaign()->DeactivateCurrentArea();

    const ExpectedAssertions rowsThatAreNotThere;
    int entered = 0, refused = 0;
    const auto enter = [&] {
        // The scene is freed at the end of the lambda, thus after UnloadArea has taken down the
        // area that was loaded with it.
        const std::unique_ptr<CZypScene> scene(NewCZypScene("trial"));
        CArea* area = Objects().LoadAreaSave("trial", number, *scene);
        ++(area ? entered : refused);
        if (area) {
            area->ActivateArea();
            area->Update();
            CResGFF again;
            EXPECT_TRUE(Objects().SaveArea(again));
        }
        // Also done after a refusal, so that nothing a broken-off load left behind meets the next
        // copy.
        Objects().UnloadArea();
        AIMaster().ClearAllEvents();
    };
    const std::filesystem::path save = game.Home() / "scratch/inprogress/trial.sav";
    // The order matters: the save is damaged first, while the area file is whole, and is then
    // removed, so the second round has the area file alone. There the removal finds nothing, which
    // is no error for std::filesystem::remove.
    for (const auto& file : {save, game.Home() / "override/trial.are"}) {
        SCOPED_TRACE(file);
        entered = refused = 0;
        ForSomeDamaged(file, 7, enter);
        EXPECT_GT(entered, 0);
        EXPECT_GT(refused, 0);
        std::filesystem::remove(save);
    }
}

TEST(DamagedData, AMachineOrAConversationCanBePlayedToItsEnd) {
    GameBench game({{"lever.machine", "state down\n  animation closed\n  on open open\n    animation open\n"
                                      "state open\n  on close down\n"},
                    {"lever.objects", "placeable lever\n  model chest\n  machine lever\n  passable open\n"},
                    {"chat.conversation", "say \"Well?\"\n  emotion 1\n  animation 3\n  reply \"No.\"\n"
                                          "    say \"Good.\"\n  reply \"Yes.\"\n"}});
    game.NewGame("testyard");
    const ExpectedAssertions rowsThatAreNotThere;

    int opened = 0;
    ForSomeDamaged(game.Home() / "override/lever.fsm", 11, [&] {
        // With the whole machine the first Interact leads from down to open and the second back to
        // down. A damaged one may stay shut, so the test asks for one opened lever at least.
        CArtPlaceable& lever = *Spawn("lever", ObjectType::ArtPlaceable, {8, 8, 0}).AsCArtPlaceable();
        lever.Interact(Player()->GetId());
        opened += lever.IsOpen();
        lever.Interact(Player()->GetId());
        Objects().DeleteGameObject(lever.GetId());
        lever.m_pTemplate.reset();
    });
    EXPECT_GT(opened, 0);

    CGameObject_AI& talker = *game.Creature("talker").m_pAI;
    int started = 0;
    ForSomeDamaged(game.Home() / "override/chat.dlg", 7, [&] {
        if (!talker.StartConversation(Player()->GetId(), "chat", 0, true))
            return;
        ++started;
        // An altered link may lead back to the first line, from where only the other reply leads out.
        for (int turn = 0; turn < 4 && talker.GetConversation(); ++turn) {
            // Four turns choose replies 0, 0, 1, 1, as turn / 2 gives. The loop looks for the
            // conversation before each turn because a choice can end it.
            talker.GetConversation()->SkipLine();
            talker.GetConversation()->ChooseReply(turn / 2);
            AIMaster().UpdateState();
        }
        talker.StopConversation();
        game.Step();
        EXPECT_FALSE(Campaign()->IsInCutscene());
    });
    EXPECT_GT(started, 0);
}

TEST(DamagedData, TheShippedSaveStartsAGameOrIsRefusedWithAMessage) {
    GameBench game({{"save.campaign", "start testcell start\nhero \"Trial\"\n  appearance apprentice\n"
                                      "  health 10\n  chi 10\n  focus 10\n  style quayside\n"}});
    const ExpectedAssertions rowsThatAreNotThere;
    int started = 0, refused = 0;
    ForSomeDamaged(game.Home() / "override/save.sav", 97, [&] {
        App().SetRebootInfo(std::make_unique<CRebootInfoNewGame>());
        game.Step();
        // No hero after the step means that the save was refused. The player must then find a
        // message along with the menu.
        if (!Player()) {
            ++refused;
            EXPECT_TRUE(Gui().GetPanel(Panel::Menu) && Gui().GetPanel(Panel::Confirmation));
            return;
        }
        ++started;
        game.Step(2);
        game.HoldKey(SDL_SCANCODE_W, 0.1f);
        EXPECT_EQ(game.Save("trial"), SaveResult::Ok);
    });
    EXPECT_GT(started, 0);
    EXPECT_GT(refused, 0);
}

} // namespace
