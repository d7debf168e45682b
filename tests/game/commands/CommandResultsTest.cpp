// What an author expects of single commands who has only read their list.

#include "game/commands/Conditions.h"

namespace {

struct Call {
    const char* what;
    std::string script; // runs on the player
    float seconds;      // that pass before the condition is tested
    std::string holds;
};

const std::string Names = R"(
    object talker = GetObjectByTag("talker");
    object chest = GetObjectByTag("chest");
    object shop = GetObjectByTag("shop");
    object foe = GetObjectByTag("foe");
)";

TEST(CommandResults, AreWhatTheListPromises) {
    GameBench game;
    game.NewGame("testyard");
    const Call calls[] = {
        {"the judge is self", "", 0,
         "GetRegard(foe) == REPUTATION_HOSTILE && GetRegard2(foe) == GetRegard(foe)"},
        {"a direction that also rises", "", 0, "Near(FacingOfDirection([1, 0, 1]), 0)"},
        {"a power without an answer", "", 0, "Power(-8, 0.33) == 0"},
        {"a gem is an item like others",
         "AddItem(self, items.amber_drop, 3); RemoveItem(self, items.amber_drop);"
         "TransferItem(self, chest, items.amber_drop); TransferItem(chest, self, items.gate_key);",
         0,
         "GetItemCount(self, items.amber_drop) == 1 && GetItemCount(chest, items.amber_drop) == 1 && "
         "IsItemPossessedBy(self, items.amber_drop) && !IsItemPossessedBy(self, items.sea_glass) && "
         "GetItemAquired() == items.gate_key"},
        {"a charm that is handed over can be taken on a flight",
         "AddItem(chest, items.ward); TransferItem(chest, self, items.ward);", 0.1f,
         "GetItemCount(self, items.ward) == 1 && GetItemAquired() == items.ward"},
        {"a task that is done again",
         R"(StartTaskGroup("orsas_oil", 1); SetTaskComplete("orsas_oil", 1, 10); SetTaskComplete("orsas_oil", 2, 20);
            SetTaskComplete("orsas_oil", 1, 10);)",
         0, R"(GetQuestComplete("orsas_oil") && !GetTaskGroupActive("orsas_oil", 2))"},
        {"what is set ends its animation",
         "AnimateFogFar(50, 0.3); SetFogFar(100); AnimateOceanWaveHeight(1, 1, 1, 1, 0.3); "
         "SetOceanWaveHeight(2, 5);",
         0.5f, "Near(GetFogFar(), 100) && Near(GetOceanWaveHeight(2), 5)"},
        {"an effect that is made endless",
         "ApplyEffectToObject(talker, DURATION_TEMPORARY, Create2DAEffect(effects.debilitation, \"1\"), 3);"
         "ApplyEffectToObject(talker, DURATION_TEMPORARY, Create2DAEffect(effects.debilitation, \"1\"), -1);",
         4, "IsEffectValid(FindFirstEffect(talker))"},
        {"a store opens with its own prices", "OpenStore(shop);", 0,
         "GetBuyPrice(shop, items.amber_drop) == 90 && GetSellPrice(shop, items.amber_drop) == 30"},
    };
    for (const auto& [what, script, seconds, holds] : calls) {
        SCOPED_TRACE(what);
        game.RunScript("void main() {" + Names + script + "}");
        game.Run(seconds);
        ExpectAllHold(game, Names, {holds});
    }
}

} // namespace
