// The start and the end of the services.

#include "game/app/CAppBase.h"

#include "core/base/CExoBase.h"
#include "core/base/CIniParser.h"
#include "core/base/FormatText.h"
#include "core/base/Hooks.h"
#include "core/base/SettingsSerializer.h"
#include "core/resources/CExoResMan.h"
#include "core/script/CVirtualMachine.h"
#include "engine/backend/Zyphra.h"
#include "engine/backend/ZyphraWindow.h"
#include "engine/materials/MaterialLibrary.h"
#include "engine/resources/CZyphraInterface.h"
#include "engine/scene/LightManager.h"
#include "game/ai/CAIMaster.h"
#include "game/animation/CAnimationSystem.h"
#include "game/app/ArtistOverride.h"
#include "game/app/CExoMoviePlayer.h"
#include "game/app/CGameOptions.h"
#include "game/app/CVorTlkTable.h"
#include "game/app/GameHooks.h"
#include "game/app/Languages.h"
#include "game/campaign/CCampaign.h"
#include "game/campaign/advice/CHintSystem.h"
#include "game/campaign/saves/SaveList.h"
#include "game/combat/CCombat.h"
#include "game/commands/CVirtualMachineCommands.h"
#include "game/conversation/Speech.h"
#include "game/effects/CAmpEffect.h"
#include "game/effects/CInterpManager.h"
#include "game/effects/visual/CCrustEffect.h"
#include "game/effects/visual/CDyingEffects.h"
#include "game/effects/visual/CEffectLodManager.h"
#include "game/hud/CManagerVorlings.h"
#include "game/loading/LoadingScreen.h"
#include "game/player/gems/CGemRepository.h"
#include "game/world/CObjectStorage.h"
#include "game/world/CRules.h"
#include "game/world/ground/SurfaceMaterials.h"
#include "gui/DesktopPicture.h"
#include "input/CControllerRumble.h"
#include "input/CXbInput.h"
#include "platform/app/Cursors.h"
#include "platform/app/Folders.h"
#include "platform/app/Languages.h"
#include "platform/app/Strings.h"
#include "platform/files/ArchiveFileSystem.h"
#include "platform/files/Paths.h"
#include "sound/CExoSound.h"

#include <algorithm>
#include <cstdio>

// Set first in the constructor and cleared last in the destructor, so the services can reach the
// application while they are being destroyed.
CAppBase* g_pAppBase = nullptr;

namespace {

// What a service deletes in its destructor may still ask for that service, so the pointer stays until then.
template <class Service>
void Destroy(std::unique_ptr<Service>& service) {
    // unique_ptr::reset would null the pointer before the destructor runs. Here the delete comes
    // first, and release then only drops the stale pointer, so nothing is deleted twice. An empty
    // pointer does no harm.
    delete service.get();
    static_cast<void>(service.release());
}

bool IsFile(const char* path) {
    return PLX::PLX_GetPathType(path) == PLX::PLX_PATH_FILE;
}

// A file is usually missing because its archive is. Data with a key table of its own needs no archive.
std::string PathToBlame(const char* file) {
    using namespace PLX::FsApi::Obb;
    if (!unreadableArchive().empty())
        return unreadableArchive();
    // If no archive is mounted and chitin.key is missing too, the message names brelvandor.obb,
    // even when the caller asked about chitin.key.
    const bool hasData = anyArchiveMounted() || IsFile("chitin.key");
    return PLX::PLX_GetAppAssetsPath() + "/" + (hasData ? file : "brelvandor.obb");
}

// The later folder wins. "OVERRIDE" is the player's own.
void AddOverrideFolders() {
    // The aliases come first, because the loop at the end names its folders by alias.
    CExoAliasList& aliases = g_pExoBase->m_aliasList;
    aliases.Add("APPDATA", SettingsSerializer::PlayerFolder);
    aliases.Add("OVERRIDE", CExoString(SettingsSerializer::PlayerFolder) + "\\override");
    aliases.Add("MOBILEOVERRIDE", "mobileoverride");
    aliases.Add("UIOVERRIDE", "uioverride");
    aliases.Add("LOCALIZEDFONTS", CExoString(GetOverridePath(0)) + "\\fonts");
    for (const char* folder : {"OVERRIDE4:", "OVERRIDE:", "MOBILEOVERRIDE:", "UIOVERRIDE:"})
        g_pExoResMan->AddResourceDirectory(folder);
}

void AddContentPackAliases() {
    CExoAliasList& aliases = g_pExoBase->m_aliasList;
    for (int pack = 1; pack <= CAppBase::ContentPackCount; ++pack) {
        const CExoString folder = FormatText("%s\\live%d", SettingsSerializer::PlayerFolder, pack);
        // A missing folder is skipped without ending the loop, so the numbers of the packs may
        // have gaps.
        if (PLX::PLX_GetPathType(folder.CStr()) == PLX::PLX_PATH_DIRECTORY)
            aliases.Add(FormatText("LIVE%d", pack), folder);
    }
}

// The options count in hundredths and the sound takes a share: 85 becomes 0.85.
void ApplyVolumes(CExoSound& sound, const CGameOptions& options) {
    constexpr float FullVolume = 100;
    sound.SetMusicVolume(static_cast<float>(options.m_nMusicVolume) / FullVolume);
    sound.SetVoiceVolume(static_cast<float>(options.m_nVoiceVolume) / FullVolume);
    sound.SetSoundFXVolume(static_cast<float>(options.m_nSoundFXVolume) / FullVolume);
}

void ResetScreenEffects() {
    ZypDisableSpeedBlur();
    ZypDisableScanNoise();
    ZypEnableDepthOfField(false);
    ZypSetGobLODEnabled(true);
    ZypSetRimLightFadeEnabled(true);
}

} // namespace

// Makes no service. That is left to StartServices, which can tell of a failure by its result.
CAppBase::CAppBase() {
    g_pAppBase = this;
    gUsingDVD = 1;
    InstallGameHooks();
}

// The tables release their resources, so they go before the resource manager is cleared.
CAppBase::~CAppBase() {
    // This also works after a start that failed halfway: Clean returns at once without a GUI
    // manager, and Destroy accepts an empty pointer.
    Clean();
    RemoveGameHooks();
    Destroy(m_pRules);
    g_pRules = nullptr;
    m_pEngineResources.reset();
    if (m_pResources)
        m_pResources->DumpAll();
    m_pResources.reset();
    g_pExoResMan = nullptr;
    // The base itself is a member and goes only after this body, when the global is already null.
    g_pExoBase = nullptr;
    g_pAppBase = nullptr;
}

// Each service is made after those it is given: the talk table refers to the ini object, and the
// base points to the talk table. The ini is still empty at that moment, and has to be loaded
// before LoadAliases reads it.
bool CAppBase::StartServices() {
    m_pDebugIni = std::make_unique<CIniParser>();
    m_pTalkTable = std::make_unique<CVorTlkTable>(*m_pDebugIni);
    m_pBase = std::make_unique<CExoBase>(m_pTalkTable.get());
    g_pExoBase = m_pBase.get();
    m_pDebugIni->LoadFile("debug.ini");
    m_pBase->LoadAliases(*m_pDebugIni);
    RecoverSaves();
    // The leading :: picks the free function; the member of the same name would hide it.
    // RecoverSaves runs before this, so the list is read after any recovery.
    m_bMasterSave = std::ranges::any_of(ListSaves(), ::IsMorvMasterSave, &SavedGame::name);

    m_pResources = std::make_unique<CExoResMan>();
    g_pExoResMan = m_pResources.get();
    m_pEngineResources = std::make_unique<CZyphraInterface>();
    // From here on, missing data ends the start with false, and the services made so far stay
    // until the destructor.
    if (!AddResources())
        return ReportMissingData("chitin.key");
    if (!OpenTalkTable())
        return ReportMissingData("dialog.tlk");

    m_pRules = std::make_unique<CRules>();
    g_pRules = m_pRules.get();
    if (!m_pRules->Load())
        return ReportMissingData("2das.2da");
    m_pOptions = std::make_unique<CGameOptions>();
    m_pOptions->LoadFromDisk();
    m_pInputSettings = std::make_unique<InputSettings>();
    m_pInputSettings->Load();
    return true;
}

// Only the key table decides the result. The module with the loading screens is added if it is
// there, and its absence is no failure.
bool CAppBase::AddResources() {
    AddOverrideFolders();
    AddContentPackAliases();
    constexpr uint32_t AfterImages = 2; // where the module stands in the search order
    if (IsFile("data/loadscreens.mod"))
        m_pResources->AddEncapsulatedResourceFile("HD0:Data\\loadscreens", AfterImages);
    return IsFile("chitin.key") && m_pResources->AddFixedKeyTableFile("HD0:CHITIN");
}

// Other languages than English have their texts in a folder of their own.
bool CAppBase::OpenTalkTable() {
    const CExoString ofLanguage = CExoString("HD0:") + GetLocalizationFolderName() + "\\dialog";
    const bool isEnglish = PLX_GetLanguage() == PLX::PLX_LANGUAGE_ENGLISH;
    // Another language falls back to the common file if its own can't be opened, so the result is
    // false only when "HD0:dialog" fails as well.
    return (!isEnglish && m_pTalkTable->OpenFile(ofLanguage)) || m_pTalkTable->OpenFile("HD0:dialog");
}

// The result is false in every case, so that StartServices can report and leave in one statement.
// The sentence is handed over both as the key and as the fallback, because the talk table may be
// the very file that can't be read.
bool CAppBase::ReportMissingData(const char* file) {
    constexpr const char* Message = "The game can't read this file:";
    const std::string text = PLX_GetAssetStr(Message, Message) + " " + PathToBlame(file);
    std::fprintf(stderr, "%s\n", text.c_str());
    PLX_Dialog(text.c_str(), PLX::PLX_DIALOG_ERROR);
    return false;
}

// Needs a StartServices that returned true, since it uses the rules, the options and the input
// settings without a check.
void CAppBase::StartPresentation() {
    const DesktopPicture icon = ReadDesktopPicture("ui_icon");
    PLX::PLX_SetWindowIcon(icon.pixels, icon.width);
    if (const C2DA* materials = m_pRules->GetTable(RulesTable::SurfaceMaterials))
        LoadSurfaceMaterials(*materials);
    ZypSetGamma(m_pOptions->m_fGamma);
    m_pInput = std::make_unique<CXbInput>(*m_pInputSettings);
    // The rumble is given the controllers of the input, so it is made after the input, and Clean
    // drops it before.
    m_pRumble = std::make_unique<CControllerRumble>(m_pInput->GetControllers());
    SetEventDescriptions();
    m_pSound = std::make_unique<CExoSound>();
    ApplyVolumes(*m_pSound, *m_pOptions);
    m_pInterpManager = std::make_unique<CInterpManager>();
    m_pDyingEffects = std::make_unique<CDyingEffects>();
    m_pMoviePlayer = std::make_unique<CExoMoviePlayer>();
    m_pGuiManager = std::make_unique<CManagerVorlings>();
    CCrustEffect::InitializeColumnIndexLUTs();
    // Comes after the dying effects are made, because it loads them.
    PostRebootInitialize();
    ResetIdleClock();

    // With a short cut the menu isn't shown, and the request for the new game takes its place.
    if (auto shortCut = ReadArtistOverride())
        return SetRebootInfo(std::move(shortCut));
    ShowFrontEnd(CRebootInfo(RebootKind::FrontEnd));
}

// Makes the services that last until the next PreRebootCleanup, which destroys them again. The
// campaign isn't among them, though the cleanup destroys it too.
void CAppBase::PostRebootInitialize() {
    m_pVirtualMachine = std::make_unique<CVirtualMachine>();
    m_pCommands = std::make_unique<CVirtualMachineCommands>();
    m_pVirtualMachine->SetCommandImplementer(m_pCommands.get());
    m_pAIMaster = std::make_unique<CAIMaster>();
    m_pAnimationSystem = std::make_unique<CAnimationSystem>();
    m_pCombat = std::make_unique<CCombat>();
    m_pGemRepository = std::make_unique<CGemRepository>();
    m_pHintSystem = std::make_unique<CHintSystem>();
    m_pObjectStorage = std::make_unique<CObjectStorage>();
    m_pDyingEffects->Load();
}

// Whatever may still run a script or look an object up ends before the objects do.
void CAppBase::PreRebootCleanup() {
    DeactivateFocusMode();
    Speech::Stop();
    m_pGuiManager->ClearPanelsTransition();
    m_pGuiManager->m_bInGame = false;
    // The area is deactivated while the AI, the combat, the scripts and the object storage still
    // exist.
    if (m_pCampaign) {
        m_pCampaign->DeactivateMiniGame();
        m_pCampaign->DeactivateCurrentArea();
        // Objects may have opened panels as they went.
        m_pGuiManager->ClearPanelsTransition();
    }
    CEffectLodManager::Clean();
    CAmpEffect::ClearAll();
    m_pInterpManager->Clean();
    m_pDyingEffects->Unload();

    // The object storage goes last of these four, so the others can still look objects up in their
    // destructors.
    Destroy(m_pAIMaster);
    Destroy(m_pCombat);
    Destroy(m_pCampaign);
    Destroy(m_pObjectStorage);
    m_pHintSystem.reset();
    m_pGemRepository.reset();
    m_pAnimationSystem.reset();
    // The virtual machine holds a plain pointer to the commands, so it goes before them.
    m_pVirtualMachine.reset();
    m_pCommands.reset();

    m_bPauseAsked = m_bCombatPaused = m_bCombatInput = m_bOpenInGameMenu = m_bMasterGame = m_bSepia = false;
    g_wqkQuickSave = false;
    m_pauseRequest.reset();
    m_oidDepthOfFieldFocus = {};
    // Follows the clearing of the flags and the request, so that no pause from the ended game is
    // carried over.
    UpdatePause();
    ResetScreenEffects();
    SetGlobalSaturation({1, 1, 1}, 1);
}

void CAppBase::Clean() {
    // The GUI manager tells whether there is anything to clean. Destroy leaves it null, so a
    // second call, such as the destructor's, does nothing.
    if (!m_pGuiManager)
        return;
    m_bRebooting = true;
    PreRebootCleanup();
    // Only now, because PreRebootCleanup still clears panels through it.
    Destroy(m_pGuiManager);
    Destroy(m_pSound);
    m_pRumble.reset();
    m_pInput.reset();
    // The engine frees its textures as it closes, the basic ones included.
    ZypCloseWindow();
    // Clear runs while the global still points to the library. The exchange then nulls it before
    // the delete, the other way round from Destroy.
    g_pMaterialLibrary->Clear();
    delete std::exchange(g_pMaterialLibrary, nullptr);
}

bool CAppBase::IsMorvMasterSave(const CExoString& name) {
    // Without the leading :: this would call itself without end.
    return ::IsMorvMasterSave(name);
}
