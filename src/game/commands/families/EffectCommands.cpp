// Making, applying and removing effects.

#include "game/commands/families/Families.h"

void AddEffectCommands(CommandTable& table) {
    table.AddUnbuilt({80}, "ExecuteCommandEffectAbilityIncrease");
    table.AddUnbuilt({446}, "ExecuteCommandEffectAbilityDecrease");
    table.AddUnbuilt({165}, "ExecuteCommandEffectMovementSpeedIncrease");
    table.AddUnbuilt({451}, "ExecuteCommandEffectMovementSpeedDecrease");
    table.AddUnbuilt({199}, "ExecuteCommandEffectLinkEffects");
    table.AddUnbuilt({771, 772, 773, 774}, "ExecuteCommandEffectDamage");
    table.AddUnbuilt({746}, "ExecuteCommandEffectModHealth");
    table.AddUnbuilt({747}, "ExecuteCommandEffectModSecondSight");
    table.AddUnbuilt({748}, "ExecuteCommandEffectModChi");
    table.AddUnbuilt({886}, "ExecuteCommandEffectModHealthBase");
    table.AddUnbuilt({887}, "ExecuteCommandEffectModChiBase");
    table.AddUnbuilt({888}, "ExecuteCommandEffectModSecondSightBase");
    table.AddUnbuilt({82}, "ExecuteCommandEffectResurrection");
    table.AddUnbuilt({927}, "ExecuteCommandEffectDeath");
    table.AddUnbuilt({946}, "ExecuteCommandEffectEvade");
    table.AddUnbuilt({857}, "ExecuteCommandCreate2DAEffect");
    table.AddUnbuilt({858}, "ExecuteCommandCreate2DAEffectByLabel");
    table.AddUnbuilt({780, 781, 782}, "ExecuteCommandSetCreatureStatus");
    table.AddUnbuilt({250}, "ExecuteCommandEffectPoison");
    table.AddUnbuilt({220}, "ExecuteCommandApplyEffectToObject");
    table.AddUnbuilt({868}, "ExecuteCommandApplyEffectInRadius");
    table.AddUnbuilt({87}, "ExecuteCommandRemoveEffect");
    table.AddUnbuilt({710}, "ExecuteCommandClearAllEffects");
    table.AddUnbuilt({85, 86}, "ExecuteCommandGetEffect");
    table.AddUnbuilt({88}, "ExecuteCommandIsEffectValid");
    table.AddUnbuilt({170}, "ExecuteCommandGetEffectType");
    table.AddUnbuilt({89}, "ExecuteCommandGetEffectDurationType");
    table.AddUnbuilt({90}, "ExecuteCommandGetEffectSubType");
    table.AddUnbuilt({91}, "ExecuteCommandGetEffectCreator");
    table.AddUnbuilt({305}, "ExecuteCommandGetEffectSpellId");
    table.AddUnbuilt({304}, "ExecuteCommandGetHasSpellEffect");
    table.AddUnbuilt({248}, "ExecuteCommandGetSpellId");
    table.AddUnbuilt({222}, "ExecuteCommandGetSpellTargetLoc");
    table.AddUnbuilt({1013}, "ExecuteCommandSetOverrideEffectDuration");
    table.AddUnbuilt({209}, "ExecuteCommandApplyVisualEffectToObject");
    table.AddUnbuilt({216}, "ExecuteCommandApplyVisualEffectAtPoint");
    table.AddUnbuilt({949}, "ExecuteCommandCreateCrustEffect");
    table.AddUnbuilt({950}, "ExecuteCommandFinishCrustEffect");
    table.AddUnbuilt({951}, "ExecuteCommandDestroyCrustEffect");
}
