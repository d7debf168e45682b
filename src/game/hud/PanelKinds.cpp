/*
 * Maps each panel type to the function that constructs it, its trait bits and the number of a
 * first-time text. The rows are constant data, and a lookup hands out a pointer to the matching
 * row. The caller then runs the row's make function with the GUI manager and an argument, and
 * reads the traits from the same row. The factories are templates, so a new panel class needs its
 * header here and one row in the table, but no function of its own. Nothing is created or changed
 * by the lookup itself, so it can be repeated freely.
 */
#include "game/hud/PanelKinds.h"

#include "game/conversation/ConversationPanels.h"
#include "game/hud/CPanelCombatHealth.h"
#include "game/hud/CPanelCurrentSelectedHenchman.h"
#include "game/hud/CPanelPlayerStatus.h"
#include "game/hud/boxes/CPanelConfirmation.h"
#include "game/hud/boxes/TeachingPanels.h"
#include "game/hud/overlays/CPanelFloatingText.h"
#include "game/hud/overlays/Notices.h"
#include "game/hud/overlays/Prompts.h"
#include "game/hud/overlays/StyleSwitchPanels.h"
#include "game/loading/CPanelHideLoad.h"
#include "game/loading/CPanelLoadingScreen.h"
#include "game/menus/front/CPanelESRB.h"
#include "game/menus/front/CPanelMenu.h"
#include "game/menus/front/CPanelMinigame.h"
#include "game/menus/front/DemonstrationPanels.h"
#include "game/menus/ingame/CPanelInGameLoop.h"
#include "game/menus/ingame/CPanelPaused.h"
#include "game/menus/newgame/CGuiKeyBoard.h"
#include "game/menus/newgame/CPanelCharSummary.h"
#include "game/menus/newgame/CPanelCharacterModelSelect.h"
#include "game/menus/newgame/CPanelCharacterSelect.h"
#include "game/menus/newgame/CPanelCustomStats.h"
#include "game/menus/newgame/CPanelCustomStyle.h"
#include "game/menus/newgame/CPanelMaster.h"
#include "game/menus/options/CPanelControlDisplay.h"
#include "game/menus/options/CPanelControllerDisplay.h"
#include "game/menus/options/CPanelCustomVideo.h"
#include "game/menus/options/CPanelOptions.h"
#include "game/menus/options/CPanelOptionsAudio.h"
#include "game/menus/options/CPanelOptionsControl.h"
#include "game/menus/options/CPanelOptionsController.h"
#include "game/menus/options/CPanelOptionsDifficulty.h"
#include "game/menus/options/CPanelOptionsFeedback.h"
#include "game/menus/options/CPanelOptionsVideo.h"
#include "game/menus/saves/CPanelLoad.h"
#include "game/menus/saves/CPanelPlayerDeath.h"
#include "game/menus/saves/CPanelSave.h"
#include "game/minigame/panels/CMGSpecials.h"
#include "game/minigame/panels/CPanelMGDeath.h"
#include "game/minigame/panels/CPanelMGSpecialSelect.h"
#include "game/screens/hero/CPanelCharacterLevelUp.h"
#include "game/screens/hero/CPanelCharacterProgress.h"
#include "game/screens/hero/CPanelCharacterRecord.h"
#include "game/screens/hero/CPanelConversationStats.h"
#include "game/screens/hero/CPanelFocusStats.h"
#include "game/screens/hero/CPanelModelView.h"
#include "game/screens/items/CPanelAmulet2.h"
#include "game/screens/items/CPanelAmuletStats.h"
#include "game/screens/items/CPanelInventory.h"
#include "game/screens/items/CPanelReward.h"
#include "game/screens/items/CPanelStore.h"
#include "game/screens/maps/CPanelAreaMap.h"
#include "game/screens/maps/CPanelAreaMiniMap.h"
#include "game/screens/maps/CPanelAreaSelect.h"
#include "game/screens/maps/CPanelMapLegend.h"
#include "game/screens/maps/CPanelWorldMap.h"
#include "game/screens/story/CGuiJournal.h"
#include "game/screens/story/CPanelHenchmanMode.h"
#include "game/screens/story/CPanelHenchmen.h"
#include "game/screens/styles/CPanelMappingCross.h"
#include "game/screens/styles/CPanelPcStyleMap.h"
#include "game/screens/styles/CPanelStyle.h"
#include "game/screens/styles/CPanelStyleSelectQuick2.h"
#include "game/screens/styles/StyleNotices.h"

#include <algorithm>

namespace {

using namespace PanelTrait;

// Each class named in the table gets its own instance of this function, and all of them share the
// signature that PanelKind::make requires. That is why the second parameter exists although it has
// no name and is ignored: whatever argument the caller passes is dropped here. T must be a
// complete type that derives from CGuiPanel, or the return doesn't compile, so a forward
// declaration of a panel isn't enough.
template <class T>
CGuiPanel* Make(CManagerVorlings* manager, unsigned) {
    // The result is a plain owning pointer to a new panel, so the caller has to take charge of it.
    // The constructor isn't told under which type the panel was asked for, which matters where two
    // rows share a class.
    return new T(manager);
}

// For classes whose constructor takes a second parameter, here the loading screen and the menu. A
// row for such a class must choose this function instead of Make if the caller's argument is to
// reach the panel.
template <class T>
CGuiPanel* MakeWithFlag(CManagerVorlings* manager, unsigned argument) {
    // The number is reduced to a yes or no: 0 gives false, while 1 and 7 both give true. A panel
    // that needs the number itself would need another factory.
    return new T(manager, argument != 0);
}

// Modal and GrabsInput are separate bits, and this is 0x1 | 0x2 = 0x3. PanelKind::Has is true as
// soon as one of the bits it is given is set, so Has(Dialog) would also be true for a row with
// Modal alone: 0x1 & 0x3 = 0x1. To learn whether a panel has both, ask for each by itself.
constexpr uint32_t Dialog = Modal | GrabsInput;
// This is 0x8 | 0x20 = 0x28 and includes neither Modal nor GrabsInput. A page that must take the
// input itself adds that bit in its row, as Style does: 0x28 | 0x2 = 0x2A.
constexpr uint32_t MenuPage = ShowsCursor | LeavesAfterDrawing;

// A row gives type, factory, traits and tutorial in the order of PanelKind's fields. Trailing
// fields that are left out become 0, so a row with only a type and a factory has no traits and no
// tutorial. FocusMode has a tutorial but no traits, and so must write the 0 between them. One
// class may serve several types: CPanelStatic is made both with and without Modal, and
// CPanelInventory under two types with equal traits. Keep each type to one row, as the search
// stops at the first match. The order of the rows has no other effect.
constexpr PanelKind Kinds[] = {
    // The HUD, and what interrupts the game.
    {Panel::Confirmation, Make<CPanelConfirmation>, Dialog},
    {Panel::InputPanic, Make<CGuiInputPanic>, Dialog},
    {Panel::FloatingText, Make<CPanelFloatingText>},
    {Panel::SaveInProgress, Make<CPanelSaveInProgress>},
    {Panel::SelectedHenchman, Make<CPanelCurrentSelectedHenchman>},
    {Panel::CombatHealth, Make<CPanelCombatHealth>},
    {Panel::StyleSwitchBig, Make<CPanelStyleSwitchBig>, Dialog},
    {Panel::AreaTransition, Make<CGuiAreaTransition>},
    {Panel::PlayerStatus, Make<CPanelPlayerStatus>},
    {Panel::RingScrolling, Make<CPanelRingScrolling>, GrabsInput},
    {Panel::FocusTime, Make<CPanelFocusTime>},
    {Panel::Hint, Make<CPanelHint>},
    {Panel::FocusMode, Make<CPanelE3FocusMode>, 0, 107590},
    {Panel::Tutorial, Make<CPanelTutorial>, Dialog | OpensUnasked},
    {Panel::Static, Make<CPanelStatic>},
    {Panel::StaticModal, Make<CPanelStatic>, Modal},
    {Panel::StyleFlash, Make<CPanelStyleFlash>},
    {Panel::ImprovWeapon, Make<CPanelImprovWeapon>},
    {Panel::TextAndImages, Make<CPanelTextAndImages>},
    {Panel::CutsceneSkip, Make<CPanelCutsceneSkip>},
    {Panel::FreeTargetMode, Make<CPanelFreeTargetMode>},
    {Panel::HelpBar, Make<CPanelHelpBar>},

    // Conversations.
    {Panel::ConversationEntry, Make<CPanelConversationEntry>},
    {Panel::ConversationReply, Make<CPanelConversationReply>, Dialog},

    // Loading.
    {Panel::LoadingScreen, MakeWithFlag<CPanelLoadingScreen>, Dialog},
    {Panel::HideLoad, Make<CPanelHideLoad>, Modal | LeavesAfterDrawing},

    // The hero and his styles.
    {Panel::StyleInfo, Make<CPanelStyleInfo>, Modal},
    {Panel::Style, Make<CPanelStyle>, MenuPage | GrabsInput, 45877},
    {Panel::CharacterRecord, Make<CPanelCharacterRecord>, MenuPage},
    {Panel::CharacterLevelUp, Make<CPanelCharacterLevelUp>, Dialog | BlocksScene, 68107},
    {Panel::CharacterProgress, Make<CPanelCharacterProgress>, Modal},
    {Panel::StyleMap, Make<CPanelPcStyleMap>, Modal},
    {Panel::StyleTraining, Make<CPanelStyleTraining>},
    {Panel::StyleTrainingPopup, Make<CPanelStyleTrainingPopup>},
    {Panel::StyleSelectQuick, Make<CPanelStyleSelectQuick2>, Dialog},
    {Panel::StyleMapper, Make<CPanelStyleMapper>, Dialog},
    {Panel::FocusStats, Make<CPanelFocusStats>, Modal},
    {Panel::ModelView, Make<CPanelModelView>},
    {Panel::CustomStyle, Make<CPanelCustomStyle>, Modal},
    {Panel::ConversationStats, Make<CPanelConversationStats>, Modal},

    // What he carries, knows and is followed by.
    {Panel::Journal, Make<CGuiJournal>, MenuPage, 26867},
    {Panel::Inventory, Make<CPanelInventory>, Dialog},
    {Panel::InventoryAlias, Make<CPanelInventory>, Dialog},
    {Panel::Store, Make<CPanelStore>, Dialog | BlocksScene | ShowsCursor | LeavesAfterDrawing | OpensUnasked},
    {Panel::Amulet, Make<CPanelAmulet2>, MenuPage},
    {Panel::AmuletStats, Make<CPanelAmuletStats>, Modal},
    {Panel::Reward, Make<CPanelReward>, Dialog | OpensUnasked},
    {Panel::Henchmen, Make<CPanelHenchmen>, MenuPage},
    {Panel::HenchmanMode, Make<CPanelHenchmanMode>, Modal},

    // Maps.
    {Panel::AreaMap, Make<CPanelAreaMap>, LeavesAfterDrawing},
    {Panel::MiniMap, Make<CPanelAreaMiniMap>},
    {Panel::WorldMap, Make<CPanelWorldMap>, MenuPage, 107172},
    {Panel::MapLegend, Make<CPanelMapLegend>, Modal},

    // The front end, and a new game.
    {Panel::Menu, MakeWithFlag<CPanelMenu>, Dialog | ShowsCursor | DeafWhenHidden},
    {Panel::CharacterSelect, Make<CPanelCharacterSelect>},
    {Panel::CharacterModelSelect, Make<CPanelCharacterModelSelect>, Modal | DeafWhenHidden},
    {Panel::KeyboardSymbols, Make<CGuiKeyBoardSymbols>, Modal},
    {Panel::CharacterSummary, Make<CPanelCharSummary>, Dialog | DeafWhenHidden},
    {Panel::StartScene, Make<CPanelStartScene>},
    {Panel::E3Start, Make<CPanelE3Start>, Modal},
    {Panel::E3Disabled, Make<CPanelE3Disabled>},
    {Panel::E3QuitGame, Make<CPanelE3QuitGame>, Modal},
    {Panel::AreaSelect, Make<CPanelAreaSelect>, Modal},
    {Panel::CustomStats, Make<CPanelCustomStats>, Modal},
    {Panel::ESRB, Make<CPanelESRB>, Modal},
    {Panel::Master, Make<CPanelMaster>, Modal},

    // The in-game menu, saves and options.
    {Panel::InGameLoop, Make<CPanelInGameLoop>, Dialog | ShowsCursor | LeavesAfterDrawing},
    {Panel::Paused, Make<CPanelPaused>, Modal},
    {Panel::PlayerDeath, Make<CPanelPlayerDeath>, Dialog | BlocksScene | ShowsCursor},
    {Panel::Load, Make<CPanelLoad>, GrabsInput | LeavesAfterDrawing},
    {Panel::Save, Make<CPanelSave>, LeavesAfterDrawing},
    {Panel::Options, Make<CPanelOptions>, GrabsInput | LeavesAfterDrawing},
    {Panel::OptionsAudio, Make<CPanelOptionsAudio>, Dialog},
    {Panel::OptionsVideo, Make<CPanelOptionsVideo>, Dialog},
    {Panel::OptionsDifficulty, Make<CPanelOptionsDifficulty>, Dialog},
    {Panel::OptionsFeedback, Make<CPanelOptionsFeedback>, Dialog},
    {Panel::OptionsControl, Make<CPanelOptionsControl>, Dialog},
    {Panel::OptionsController, Make<CPanelOptionsController>, Dialog},
    {Panel::CustomVideo, Make<CPanelCustomVideo>, Dialog},
    {Panel::ControlDisplay, Make<CPanelControlDisplay>, Modal},
    {Panel::ControllerDisplay, Make<CPanelControllerDisplay>, Modal},

    // The minigame.
    {Panel::Minigame, Make<CPanelMinigame>},
    {Panel::MGSpecialSelect, Make<CPanelMGSpecialSelect>, GrabsInput | OpensUnasked},
    {Panel::MGSpecials, Make<CMGSpecials>},
    {Panel::MGDeath, Make<CPanelMGDeath>, Modal},
};

} // namespace

// The table is searched from the top by comparing the type field, so rows needn't follow the order
// or the values of the Panel enum.
const PanelKind* FindPanelKind(Panel type) {
    const auto found = std::ranges::find(Kinds, type, &PanelKind::type);
    // Searching an array yields a plain pointer, which can be returned as it is. It points into
    // the table and stays valid for the whole run, so callers may keep it but must not delete it.
    // The end of the array isn't a row, so a failed search is turned into null, which callers have
    // to check before they use make or Has.
    return found == std::end(Kinds) ? nullptr : found;
}
