// What creatures are, and how they look.

#include "game/commands/families/Families.h"

void AddCreatureCommands(CommandTable& table) {
    table.AddUnbuilt({109}, "ExecuteCommandGetAppearance");
    table.AddUnbuilt({118}, "ExecuteCommandSetAppearance");
    table.AddUnbuilt({119}, "ExecuteCommandGetHeadType");
    table.AddUnbuilt({358}, "ExecuteCommandGetGender");
    table.AddUnbuilt({1014}, "ExecuteCommandGetCreatureRank");
    table.AddUnbuilt({1037}, "ExecuteCommandGetAutoBalance");
    table.AddUnbuilt({479}, "ExecuteCommandGetCreatureSize");
    table.AddUnbuilt({409}, "ExecuteCommandGetIsEncounterCreature");
    table.AddUnbuilt({496}, "ExecuteCommandGetMovementRate");
    table.AddUnbuilt({289}, "ExecuteCommandGetPlayerSeenByObject");
    table.AddUnbuilt({276}, "ExecuteCommandGetCharm");
    table.AddUnbuilt({277}, "ExecuteCommandSetCharm");
    table.AddUnbuilt({278}, "ExecuteCommandGetIntimidate");
    table.AddUnbuilt({279}, "ExecuteCommandSetIntimidate");
    table.AddUnbuilt({280}, "ExecuteCommandGetIntuition");
    table.AddUnbuilt({281}, "ExecuteCommandSetIntuition");
    table.AddUnbuilt({49}, "ExecuteCommandGetHealth");
    table.AddUnbuilt({50}, "ExecuteCommandGetMaxHealth");
    table.AddUnbuilt({156}, "ExecuteCommandSetHealth");
    table.AddUnbuilt({715}, "ExecuteCommandGetMinHealth");
    table.AddUnbuilt({716}, "ExecuteCommandSetMinHealth");
    table.AddUnbuilt({909}, "ExecuteCommandGetChi");
    table.AddUnbuilt({907}, "ExecuteCommandGetMaxChi");
    table.AddUnbuilt({1046}, "ExecuteCommandSetChi");
    table.AddUnbuilt({140}, "ExecuteCommandGetIsDead");
    table.AddUnbuilt({1011}, "ExecuteCommandSetCreatureSpeed");
    table.AddUnbuilt({1020}, "ExecuteCommandSetResistanceOverride");
    table.AddUnbuilt({344}, "ExecuteCommandGetDamageDealtByType");
    table.AddUnbuilt({345}, "ExecuteCommandGetTotalDamageDealt");
    table.AddUnbuilt({154}, "ExecuteCommandIsCreatureInViewVolume");
}
