/*
 * Lists the saves that IsMorvMasterSave accepts and starts a new game from the selected one. When
 * a row gets the focus, OnGameChange opens its save and ShowHero fills in the numbers and has the
 * character selection show that hero. OnAccept only asks; OnAcceptConfirm copies the save into the
 * game in progress and then requests the load. OnCancel gives the character selection back the
 * hero it showed before.
 */
#include "game/menus/newgame/CPanelMaster.h"

#include "core/base/FormatText.h"
#include "core/base/Log.h"
#include "core/math/Scalars.h"
#include "game/Game.h"
#include "game/app/AppTexts.h"
#include "game/campaign/CampaignFile.h"
#include "game/campaign/saves/SaveList.h"
#include "game/campaign/saves/SaveStore.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/hud/boxes/CPanelConfirmation.h"
#include "game/loading/LoadingScreen.h"
#include "game/menus/newgame/CPanelCharacterSelect.h"
#include "game/menus/saves/CGuiFilenameButton.h"
#include "game/world/SavedFields.h"

namespace {

constexpr uint32_t StartHelp = 130256, CancelHelp = 130257, DamagedText = 130277, KindFormat = 130278,
                   HardFormat = 130279, UndecidedText = 130280, MoneyFormat = 130281, StartQuestion = 130662;

// The two sides differ in length, 103 steps up from 127 to 230 and 102 down to 25, so each is
// scaled by its own.
constexpr int Undecided = 127, Kindest = 230, Hardest = 25;

// Turns the stored number into a text with a percentage of the way from Undecided to the end of
// its side. 240 is clamped to 230 and gives 103 / 103, so 100 percent kind; 76 gives -51 / -102,
// half of the hard side. On that side both differences are negative, which keeps the share
// positive.
CExoString DescribeAlignment(int alignment) {
    // Exactly 127 belongs to neither side and would otherwise be shown as a hard zero.
    if (alignment == Undecided)
        return FetchText(UndecidedText);
    // These two tests only log; the clamping is done below.
    if (alignment > Kindest)
        LogLine("  Master.ALIGNMENT: Good Clamp, stat = %i\n", alignment);
    if (alignment < Hardest)
        LogLine("  Master.ALIGNMENT: Evil Clamp, stat = %i\n", alignment);
    const bool kind = alignment > Undecided;
    const float share = static_cast<float>(std::clamp(alignment, Hardest, Kindest) - Undecided) /
                        static_cast<float>((kind ? Kindest : Hardest) - Undecided);
    // The fetched text is itself the format, and gets one integer.
    return FormatText(FetchText(kind ? KindFormat : HardFormat).CStr(), FloatToInt(share * 100 + 0.5f));
}

} // namespace

CPanelMaster::CPanelMaster(CManagerVorlings* manager)
    : NewGameScreen(manager) {
    StartLoadFromLayout("wqk_master");
    InitCaptions({"lTitle", "lInstructions"});
    InitControl(m_games, "lbGames");
    InitControl(m_accept, "bAccept");
    InitControl(m_cancel, "bCancel");
    InitControl(m_styles, "bStyles");
    for (size_t stat = 0; stat < StatCount; ++stat) {
        InitCaption(FormatText("l%s", StatNames[stat]));
        InitCaption(FormatText("l%s", PoolNames[stat]));
        // Number labels end in Stat here, as in lBodyStat and lHealthStat.
        InitControl(m_statNumbers[stat], FormatText("l%sStat", StatNames[stat]));
        InitControl(m_poolNumbers[stat], FormatText("l%sStat", PoolNames[stat]));
    }
    InitControl(m_alignment, "lAlignment");
    InitControl(m_money, "lSilver");
    StopLoadFromLayout();

    // Layouts have this button, but there is nothing for it to do.
    m_styles.m_nFlags.visible = false;
    AddEvent(GuiEvent::Up, this, &CPanelMaster::OnControlUp);
    AddEvent(GuiEvent::Down, this, &CPanelMaster::OnControlDown);
    AddEvent({GuiEvent::Back, GuiEvent::RightButtonDown}, this, &CPanelMaster::OnCancel);
    m_accept.AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &CPanelMaster::OnAccept);
    m_cancel.AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &CPanelMaster::OnCancel);
    m_accept.AddEvent(GuiEvent::FocusIn, this, &CPanelMaster::OnEnter);
    m_cancel.AddEvent(GuiEvent::FocusIn, this, &CPanelMaster::OnEnter);
    m_games.SetClickSelectItems(true);
    // Has to be read before PostCreation fills the list, because showing a save's hero changes the
    // character selection. It stays -1 if that panel isn't open.
    if (const auto* selection = manager->Find<CPanelCharacterSelect>())
        m_nSelectIndex = selection->m_nCurrent;
}

// A message about a damaged save must come to lie over this screen.
void CPanelMaster::PostCreation() {
    CGuiPanel::PostCreation();
    FillGamesList();
    // The button has the focus while Up and Down are passed on to the list, so the player can
    // change the save and accept without moving between controls.
    SetActiveControl(&m_accept, Silently);
}

void CPanelMaster::FillGamesList() {
    const auto* prototype = m_games.GetProtoItem<CGuiButton>();
    std::vector<CGuiControl*> rows;
    for (const SavedGame& save : ListSaves()) {
        // Without a prototype in the layout no rows can be made, and the list stays empty.
        if (!prototype || !IsMorvMasterSave(save.name))
            continue;
        auto* row = new CGuiFilenameButton(*prototype, save.name);
        // Bound before the list selects its first row, so that this save can be shown at once.
        row->AddEvent(GuiEvent::FocusIn, this, &CPanelMaster::OnGameChange);
        row->AddEvent(GuiEvent::DoubleClick, this, &CPanelMaster::OnAccept);
        rows.push_back(row);
    }
    m_games.AddControls(rows, {});
    m_games.SetSelectedControl(0, Silently);
}

void CPanelMaster::MoveInList(GuiEvent direction, long value) {
    // Taken here, so that Up and Down move the selection in the list and not the focus between the
    // buttons.
    ConsumeEvent();
    m_games.HandleInputEvent(direction, value);
}

void CPanelMaster::OnGameChange(CGuiControl* control, long) {
    // The cast holds because FillGamesList puts only CGuiFilenameButton rows into the list and
    // binds this handler to nothing else.
    const CExoString& name = static_cast<CGuiFilenameButton*>(control)->m_sFileName;
    const SaveResult result = LookIntoSave(name, [&](const CExoString& folder) {
        CResGFF file;
        // ShowHero runs only if the file could be read. False from either part makes the callback
        // report failure.
        return ReadSavedFile(file, folder, CampaignFile::Name) &&
               ShowHero(SavedFields::Top(file).GetStruct(CampaignFile::Player));
    });
    if (result != SaveResult::Ok)
        CPanelConfirmation::Tell(result == SaveResult::Damaged ? DamagedText : AppText::NoRoomToLoad);
}

bool CPanelMaster::ShowHero(const SavedFields& hero) {
    const SavedFields stats = hero.GetStruct("Stats");
    const SavedFields focus = stats.GetStruct("Focus");
    // Tested before a label is touched, so a save without a hero leaves the earlier numbers
    // standing whole.
    if (!focus.Exists())
        return false;
    const auto number = [&](GffLabel label) { return static_cast<int>(stats.Value<uint32_t>(label)); };
    const HeroStats bases = {number("Body"), number("Mind"), number("Spirit")};
    // In the order of PoolNames: health, focus, chi. They come from the save and not from PoolOf.
    // Focus is stored as a float, and adding 0.5 rounds it to the nearest whole number.
    const HeroStats pools = {number("HealthBase"), FloatToInt(focus.Value<float>("STAT_MAX") + 0.5f),
                             number("ChiBase")};
    for (size_t stat = 0; stat < StatCount; ++stat) {
        ShowNumber(m_statNumbers[stat], bases[stat]);
        ShowNumber(m_poolNumbers[stat], pools[stat]);
    }
    // A save without this field counts as undecided.
    m_alignment.m_Text.m_Params.SetText(DescribeAlignment(stats.Value<int32_t>("Alignment", Undecided)));
    m_money.m_Text.m_Params.SetText(FormatText(FetchText(MoneyFormat).CStr(), number("Gold")));
    // This changes the panel behind the screen, which is why OnCancel has to restore it.
    if (auto* selection = Gui().Find<CPanelCharacterSelect>())
        selection->SetToPlayerIndex(hero.Value<int32_t>("PlayerOrigApp"), false);
    return true;
}

void CPanelMaster::OnEnter(CGuiControl* control, long) {
    Gui().SetHelpBarText(control == &m_accept ? StartHelp : CancelHelp);
}

void CPanelMaster::OnAccept(CGuiControl*, long value) {
    if (IsPress(value))
        CPanelConfirmation::Ask(StartQuestion).OnOk(this, &CPanelMaster::OnAcceptConfirm);
}

void CPanelMaster::OnAcceptConfirm(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    Gui().DeletePanel(Panel::Confirmation);
    // The control passed in belongs to the confirmation, so the save is looked up in the list
    // again.
    const CGuiFilenameButton* row = CGuiFilenameButton::SelectedIn(m_games);
    // With nothing selected the screen stays open and only a sound is played.
    if (!row)
        return Gui().PlayGuiSound(GuiSound::Back);
    Gui().PlayGuiSound(GuiSound::Accept);
    const CExoString& name = row->m_sFileName;
    // The load is requested only after the copy has succeeded. Any other result leaves the screen
    // open with a message.
    if (CopyToInProgress(name, false) == SaveResult::Ok)
        RequestLoadGame(name, true);
    else
        CPanelConfirmation::Tell(DamagedText);
}

void CPanelMaster::OnCancel(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    Gui().PlayGuiSound(GuiSound::Back);
    Gui().DeletePanel(Type);
    // Undoes what ShowHero did to the character selection while the player went through the saves.
    if (auto* selection = Gui().Find<CPanelCharacterSelect>())
        selection->SetToPlayer(m_nSelectIndex);
}
