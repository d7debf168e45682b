// Screen effects, lighting, materials and rooms.

#include "core/base/CExoDebug.h"
#include "core/base/FormatText.h"
#include "engine/backend/Zyphra.h"
#include "engine/objects/Gob.h"
#include "engine/scene/CZypRenderOptions.h"
#include "engine/scene/CZypScene.h"
#include "game/Game.h"
#include "game/animation/CAnimBase.h"
#include "game/animation/CCreatureAppearance.h"
#include "game/app/CAppBase.h"
#include "game/commands/families/Families.h"
#include "game/creatures/CCreature.h"
#include "game/effects/CAmpEffect.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/world/CArea.h"
#include "game/world/things/CArtPlaceable.h"

namespace {

// --- The whole picture

void ExecuteCommandEnableDepthOfField(int32_t level) {
    constexpr int WeakBlur = 2, StrongBlur = 4;
    ZypEnableDepthOfField(level != 0);
    if (level != 0)
        ZypSetDepthOfFieldFuzzyness(level < StrongBlur ? WeakBlur : StrongBlur);
}

void ExecuteCommandSetDepthOfField(float distance, float range, CObjectId focus) {
    if (!focus.IsValid())
        return ZypSetDepthOfField(distance, range);
    App().m_oidDepthOfFieldFocus = focus;
    App().m_fDepthOfFieldRange = range;
}

void SetSpeedBlur(bool on) {
    on ? ZypEnableSpeedBlur() : ZypDisableSpeedBlur();
}

enum BlurCommand { StartBlur = 922, StopBlur = 923 };

void ExecuteCommandSpeedBlur(CommandCall& call) {
    SetSpeedBlur(call.Number() == StartBlur);
}

void ExecuteCommandSetSepiaEffect(bool on, bool blur) {
    SetSpeedBlur(on && blur);
    App().m_bSepia = on;
    App().UpdateGlobalSaturationSetting();
}

void ExecuteCommandToggleNoise(bool on) {
    on ? ZypEnableScanNoise() : ZypDisableScanNoise();
}

void ExecuteCommandSetNoiseTexture(const CExoString& texture) {
    if (CArea* area = ActiveArea())
        area->GetScene()->GetRenderOptions()->SetFilmNoiseTexture(texture.CStr());
}

int32_t ExecuteCommandAnimateBrightening(const CResRef& curves, float seconds) {
    return CAmpEffect::Create(ActiveArea() ? ActiveArea()->GetScene() : nullptr, curves, seconds);
}

int32_t ExecuteCommandLoadAMPFile(const CResRef& curves) {
    return ExecuteCommandAnimateBrightening(curves, 0);
}

void ExecuteCommandClearAMPSettings() {
    CAmpEffect::RemoveTop();
}

// --- Fades

void ExecuteCommandFadeScreen(CommandCall& call, bool toScene, float delay, float seconds,
                              const Vector& colour) {
    constexpr float ShortFade = 0.5f;
    // These scripts must never leave the screen covered.
    const CExoString script = call.ScriptName();
    if (script.Find("J01_A_CUTZU") >= 0 || script.Find("J01_EEN_CUTZU") >= 0) {
        Gui().SetFade(FadeOut, delay, seconds, colour);
        Gui().SetFade(FadeIn, ShortFade, ShortFade, colour);
    } else {
        Gui().SetFade(toScene ? FadeIn : FadeOut, delay, seconds, colour);
    }
    Gui().KeepDialogsInFront();
}

int32_t ExecuteCommandFadeObjectAlpha(CommandCall& call, CGameObject* object, float wanted, float seconds) {
    const float alpha = wanted > 0 ? std::min(wanted, 1.0f) : 0;
    if (alpha != wanted) {
        const CExoString warning = FormatText(
            "Script %s is trying to fade alpha on creature %s to invalid value %f.  Clamping value to %f.",
            call.ScriptName(), object ? object->GetTag() : "", wanted, alpha);
        CExoDebug::Warning(__LINE__, __FILE__, warning.CStr());
    }
    if (!object || !object->GetAnimBase() || !(object->AsCCreature() || object->AsCArtPlaceable()))
        return 0;
    object->GetAnimBase()->FadeAlpha(alpha, seconds);
    if (CCreature* creature = object->AsCCreature()) {
        creature->m_bFadingToDestAlpha = true;
        creature->m_fDestAlpha = alpha;
    } else {
        object->AsCArtPlaceable()->m_fStoredAlpha = alpha;
    }
    return 0;
}

void ExecuteCommandSetFloatingTextAlpha(float alpha) {
    if (CGuiPanel* panel = Gui().GetPanel(Panel::FloatingText))
        SetAlphaAtOnce(panel->m_EventScheduler, alpha);
}

// --- Light and shadow

void ExecuteCommandSetCreatureIllumination(CCreature* creature, const Vector& colour, float seconds) {
    if (creature)
        creature->IlluminationSet(colour, seconds);
}

void ExecuteCommandRestoreCreatureIllumination(CCreature* creature) {
    if (creature)
        creature->IlluminationRestore();
}

void ExecuteCommandSetCreatureFullShadow(CCreature* creature) {
    if (creature && creature->m_pAppearance)
        creature->m_pAppearance->EnableFullShadows();
}

void ExecuteCommandSetCreatureHalfShadow(CCreature* creature) {
    if (creature && creature->m_pAppearance)
        creature->m_pAppearance->EnableHalfShadows();
}

void ExecuteCommandSetAllCreaturesHalfShadow() {
    if (CArea* area = ActiveArea())
        area->EnableHalfShadowsAllCreatures();
}

// --- Materials

// An override can only be taken off together with the other, which is then put on again.
void RestoreWithOverrides(CCreature& creature) {
    creature.RestoreMaterials();
    creature.SetOverrideBodyMaterial(creature.m_nOverrideBody);
    creature.SetOverrideHeadMaterial(creature.m_nOverrideHead);
}

bool ExecuteCommandOverrideBodyMaterial(CCreature* creature, int32_t number) {
    const bool taken = creature && creature->SetOverrideBodyMaterial(number);
    if (taken && creature->m_nOverrideBody == 0)
        RestoreWithOverrides(*creature);
    return taken;
}

bool ExecuteCommandOverrideHeadMaterial(CCreature* creature, int32_t number) {
    const bool taken = creature && creature->SetOverrideHeadMaterial(number);
    if (taken && creature->m_nOverrideHead == 0)
        RestoreWithOverrides(*creature);
    return taken;
}

// The empty name stands for the creature's override, or else for the models' own materials.
bool ExecuteCommandSetCreatureMaterial(CCreature* creature, CExoString material) {
    if (!creature)
        return false;
    if (material.IsEmpty() && creature->m_nMaterialOverride != 0)
        material = TableRow(RulesTable::OverrideMaterials, creature->m_nMaterialOverride).Text("Mat");
    if (material.IsEmpty()) {
        creature->RestoreMaterials();
        return true;
    }
    bool taken = false;
    for (Gob* model : creature->GetModels()) {
        taken = model->SetLocalMaterial(material.CStr());
        if (!taken)
            break;
    }
    return taken;
}

void ExecuteCommandRestoreCreatureMaterial(CCreature* creature) {
    if (creature)
        creature->RestoreMaterials();
}

// The base class tints the body, where a creature's own would tint the head.
void ExecuteCommandSetDecalTint(CGameObject* object, const Vector& colour) {
    if (CAnimBase* models = object ? object->GetAnimBase() : nullptr)
        models->CAnimBase::SetDecalTint(colour);
}

// --- Fog of war and rooms

void ExecuteCommandSetFogOfWarExplored(const Vector& position, bool explored) {
    if (CArea* area = ActiveArea())
        explored ? area->SetFOWCellWorldSpace(position) : area->ClearFOWCellWorldSpace(position);
}

int32_t ExecuteCommandGetRoom(CGameObject* object) {
    return object ? object->m_nRoom : CGameObject::NoRoom;
}

int32_t ExecuteCommandSaveVisibilityGraph() {
    return ActiveArea() ? ActiveArea()->SaveVisibilityGraph() : 0;
}

int32_t ExecuteCommandRestoreVisibilityGraph() {
    return ActiveArea() ? ActiveArea()->RestoreVisibilityGraph() : 0;
}

int32_t ExecuteCommandPreloadRoom(const CResRef& room) {
    return ActiveArea() ? ActiveArea()->PreloadRoom(room) : 0;
}

int32_t ExecuteCommandUnloadRoom(const CResRef& room) {
    return ActiveArea() ? ActiveArea()->UnloadRoom(room) : 0;
}

// --- These have no effect. Scripts that call them run on.

void ExecuteCommandToggleDistortion(int32_t) {
    CExoDebug::Warning(__LINE__, __FILE__, "The script command ToggleDistortion has no effect.");
}

void ExecuteCommandSetPlaceableIllumination(CObjectId, int32_t) {}

int32_t ExecuteCommandGetPlaceableIllumination(CObjectId) {
    return 0;
}

} // namespace

void AddLookCommands(CommandTable& table) {
    table.Add(290, ExecuteCommandEnableDepthOfField);
    table.Add(291, ExecuteCommandSetDepthOfField);
    table.Add({StartBlur, StopBlur}, ExecuteCommandSpeedBlur);
    table.Add(1026, ExecuteCommandSetSepiaEffect);
    table.Add(1000, ExecuteCommandToggleNoise);
    table.Add(999, ExecuteCommandSetNoiseTexture);
    table.Add(958, ExecuteCommandAnimateBrightening);
    table.Add(905, ExecuteCommandLoadAMPFile);
    table.Add(906, ExecuteCommandClearAMPSettings);

    table.Add(736, ExecuteCommandFadeScreen);
    table.Add(979, ExecuteCommandFadeObjectAlpha);
    table.Add(158, ExecuteCommandSetFloatingTextAlpha);

    table.Add(1006, ExecuteCommandSetCreatureIllumination);
    table.Add(1007, ExecuteCommandRestoreCreatureIllumination);
    table.Add(903, ExecuteCommandSetCreatureFullShadow);
    table.Add(902, ExecuteCommandSetCreatureHalfShadow);
    table.Add(904, ExecuteCommandSetAllCreaturesHalfShadow);

    table.Add(956, ExecuteCommandOverrideBodyMaterial);
    table.Add(957, ExecuteCommandOverrideHeadMaterial);
    table.Add(84, ExecuteCommandSetCreatureMaterial);
    table.Add(93, ExecuteCommandRestoreCreatureMaterial);
    table.Add(932, ExecuteCommandSetDecalTint);

    table.Add(1027, ExecuteCommandSetFogOfWarExplored);
    table.Add(502, ExecuteCommandGetRoom);
    table.Add(1040, ExecuteCommandSaveVisibilityGraph);
    table.Add(1041, ExecuteCommandRestoreVisibilityGraph);
    table.Add(1042, ExecuteCommandPreloadRoom);
    table.Add(1043, ExecuteCommandUnloadRoom);

    table.Add(1024, ExecuteCommandToggleDistortion);
    table.Add(544, ExecuteCommandSetPlaceableIllumination);
    table.Add(545, ExecuteCommandGetPlaceableIllumination);
}
