/*
 * Fills the hook tables of the platform, core, engine, input and sound with functions that look up
 * the game's state when they are called. The player, the area, the campaign or the GUI may be
 * absent at that moment, so hooks that need one of them test for it first and then answer with an
 * empty value or do nothing. RemoveGameHooks puts back the platform's own three entries and resets
 * the engine, input and sound tables.
 */
#include "game/app/GameHooks.h"

#include "core/base/Hooks.h"
#include "engine/Hooks.h"
#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/app/CAppBase.h"
#include "game/app/CExoMoviePlayer.h"
#include "game/app/CGameOptions.h"
#include "game/app/Languages.h"
#include "game/app/VirtualKeyboard.h"
#include "game/campaign/CCampaign.h"
#include "game/campaign/advice/CTutorial.h"
#include "game/campaign/saves/Saving.h"
#include "game/combat/CTargetingSystem.h"
#include "game/hud/CManagerVorlings.h"
#include "game/loading/CPanelLoadingScreen.h"
#include "game/minigame/CMiniGame.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "game/world/aspects/CGameObject_SoundSource.h"
#include "input/Hooks.h"
#include "platform/Hooks.h"
#include "platform/services/Achievements.h"
#include "sound/Hooks.h"

namespace {

CGuiPanel* PanelIfAny(Panel type) {
    // The manager must be tested before Gui() is used, because a hook may be called before there
    // is one.
    return App().m_pGuiManager ? Gui().GetPanel(type) : nullptr;
}

void InstallPlatformHooks() {
    Hooks().virtualKeyboardKey = HandleVirtualKeyboardKey;
    Hooks().textTyped = HandleTypedText;
    Hooks().enteredBackground = HandleEnteredBackground;
    g_coreHooks.localizationFolderName = GetLocalizationFolderName;
    g_coreHooks.evaluateAchievement = Achievements::EvaluateAchievement;
}

void InstallEngineHooks() {
    g_engineHooks.overridePath = GetOverridePath;
    g_engineHooks.recomputeInputClass = [] { App().ChooseInputClass(); };
    g_engineHooks.pauseLoadingMovie = [](bool paused) {
        // The cast relies on the panel of this type being a CPanelLoadingScreen.
        auto* screen = static_cast<CPanelLoadingScreen*>(PanelIfAny(Panel::LoadingScreen));
        // Without the panel, or with no movie playing, the call has no effect.
        if (screen && screen->m_pMoviePlayer->IsMoviePlaying())
            paused ? screen->m_pMoviePlayer->PauseMovie() : screen->m_pMoviePlayer->ResumeMovie();
    };
}

void InstallInputHooks() {
    g_inputHooks.inputTypeChanged = [] { App().ChooseInputClass(); };
    g_inputHooks.allowsRumble = [] { return Options().m_bRumble; };
    // The test of the manager comes first for the same reason as in PanelIfAny.
    g_inputHooks.isTyping = [] { return App().m_pGuiManager && Gui().m_pKeyboard.AsPanel(); };
    g_inputHooks.isPausePanelOpen = [] { return PanelIfAny(Panel::Paused) != nullptr; };
    g_inputHooks.forceTutorial = [](uint32_t text) {
        CTutorial::ShowTutorialForce(eTutorial::Message, text);
    };
}

void InstallPlayerSoundHooks() {
    g_soundHooks.playerPosition = [] {
        // An empty optional lets the sound tell a missing player from one who stands at the
        // origin.
        return Player() ? std::optional(Player()->GetPosition()) : std::nullopt;
    };
    g_soundHooks.playerSource = []() -> CSoundSource* {
        // The player goes on owning the source, so the bare pointer must not be kept beyond the
        // player's life.
        return Player() ? Player()->m_pSoundSource.get() : nullptr;
    };
    g_soundHooks.playerGender = [] { return Player() ? Player()->GetGender() : 0; };
    g_soundHooks.playerInConversation = [] { return Player() && Player()->m_pAI->IsInConversation(); };
    g_soundHooks.playerInCombat = [] { return App().IsPlayerInCombatState(); };
    g_soundHooks.isAlwaysHeard = [](CCreature* creature) {
        // The target is compared by id, and only when there is a player. A null creature gives
        // false.
        return creature &&
               (creature->IsPlayer() || creature->IsLarge() ||
                (Player() && Player()->m_TargetingSystem->GetMainCombatTarget() == creature->GetId()));
    };
}

void InstallAreaSoundHooks() {
    g_soundHooks.environmentAt = [](Vector point) {
        const CArea* area = ActiveArea();
        // An area without a current room is treated like no area, so GetSoundEnvironmentAt is
        // called only when there is a room.
        return area && area->GetCurrentRoom() ? std::optional(area->GetSoundEnvironmentAt(point))
                                              : std::nullopt;
    };
    g_soundHooks.changeSoundEnvironment = [](int value) {
        if (CArea* area = ActiveArea())
            area->ChangeSoundEnvironment(value);
    };
    g_soundHooks.cueDeleted = [](void* instance) {
        if (CArea* area = ActiveArea())
            area->PCCueDeleted(instance);
    };
}

void InstallSpeechHooks() {
    g_soundHooks.isCreature = [](uint32_t id) { return FindCreature(id) != nullptr; };
    g_soundHooks.creatureByTag = [](const CExoString& tag) -> uint32_t {
        // Goes from the tag to an object's id and from that to a creature. Without a campaign
        // there is nothing to search, and the answer is NoSpeaker, as it is when no creature is
        // found.
        const CCreature* creature =
            Campaign() ? FindCreature(Campaign()->FindObjectInTagLookup(tag)) : nullptr;
        return creature ? creature->GetId() : CObjectId(NoSpeaker);
    };
    g_soundHooks.lipSync = [](uint32_t id, CLIP* text, CBIP* binary) {
        // The speaker is looked up again by id on each call, so an id that leads to no creature is
        // skipped.
        if (CCreature* creature = FindCreature(id))
            creature->LipSync(text, binary);
    };
    g_soundHooks.cutsceneSoundReady = [] {
        if (Campaign())
            Campaign()->CutsceneWaitOnSoundReady(false);
    };
}

void InstallSoundHooks() {
    InstallPlayerSoundHooks();
    InstallAreaSoundHooks();
    InstallSpeechHooks();
    g_soundHooks.minigameRunning = [] { return Campaign() && Campaign()->GetMiniGame(); };
    g_soundHooks.minigameShip = [] {
        // FirstShip is asked only when the list has a ship, since a minigame may exist without
        // one.
        const bool flies = g_pMiniGame && !g_pMiniGame->Ships().empty();
        return flies ? std::optional(g_pMiniGame->FirstShip().GetPosition()) : std::nullopt;
    };
    g_soundHooks.musicVolumeOption = [] { return Options().m_nMusicVolume; };
    // The snapshot is in microseconds, and this gives milliseconds: 2,500,000 becomes 2,500.
    g_soundHooks.worldTime = [] { return WorldTimer().GetSnapshotTime() / 1000; };
}

} // namespace

// The groups fill different tables, so their order doesn't matter.
void InstallGameHooks() {
    InstallPlatformHooks();
    InstallEngineHooks();
    InstallInputHooks();
    InstallSoundHooks();
}

void RemoveGameHooks() {
    // A new object holds the default of each entry. Only the three set by InstallPlatformHooks are
    // copied back, so hooks that other code put into this table stay.
    const PlatformHooks usual;
    Hooks().virtualKeyboardKey = usual.virtualKeyboardKey;
    Hooks().textTyped = usual.textTyped;
    Hooks().enteredBackground = usual.enteredBackground;
    // These three tables are reset whole, so a hook that other code put into one of them goes too.
    g_engineHooks = {};
    g_inputHooks = {};
    g_soundHooks = {};
}
