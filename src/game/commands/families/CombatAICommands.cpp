// The combat AI.

#include "game/commands/families/Families.h"

void AddCombatAICommands(CommandTable& table) {
    table.AddUnbuilt({930}, "ExecuteCommandDisableCombatAI");
    table.AddUnbuilt({935}, "ExecuteCommandDisableCreatureCombatAI");
    table.AddUnbuilt({769}, "ExecuteCommandGetAggressivenessValue");
    table.AddUnbuilt({770}, "ExecuteCommandSetAggressivenessValue");
    table.AddUnbuilt({793, 794, 795, 796, 797, 798}, "ExecuteCommandGetCombatProbabilities");
    table.AddUnbuilt({799}, "ExecuteCommandSetCombatProbabilities");
    table.AddUnbuilt({784}, "ExecuteCommandGetRecoveryTime");
    table.AddUnbuilt({785}, "ExecuteCommandSetRecoveryTime");
    table.AddUnbuilt({864}, "ExecuteCommandGetCombatTemplate");
    table.AddUnbuilt({865}, "ExecuteCommandSetCombatTemplate");
    table.AddUnbuilt({862}, "ExecuteCommandGetUseDefaultStyleAI");
    table.AddUnbuilt({863}, "ExecuteCommandSetUseDefaultStyleAI");
    table.AddUnbuilt({767}, "ExecuteCommandGetCombatTeam");
    table.AddUnbuilt({768}, "ExecuteCommandSetCombatTeam");
    table.AddUnbuilt({791}, "ExecuteCommandGetFavoredMove");
    table.AddUnbuilt({792}, "ExecuteCommandSetFavoredMove");
    table.AddUnbuilt({983}, "ExecuteCommandGetCombatNeutralBehavior");
    table.AddUnbuilt({984}, "ExecuteCommandSetCombatNeutralBehavior");
    table.AddUnbuilt({941}, "ExecuteCommandGetAttackPattern");
    table.AddUnbuilt({942}, "ExecuteCommandSetAttackPattern");
    table.AddUnbuilt({925}, "ExecuteCommandGetAvoidCombatState");
    table.AddUnbuilt({926}, "ExecuteCommandSetAvoidCombatState");
    table.AddUnbuilt({285}, "ExecuteCommandGetAILevel");
    table.AddUnbuilt({286}, "ExecuteCommandSetAILevel");
    table.AddUnbuilt({159}, "ExecuteCommandGetPriorActivation");
    table.AddUnbuilt({317}, "ExecuteCommandGetHenchmanCombatMode");
    table.AddUnbuilt({316}, "ExecuteCommandSetHenchmanCombatMode");
}
