/*
 * Builds the main menu and turns a chosen row into an action. InitMenuItems decides the items,
 * FillList makes one button for each, and a row's id is the index of its item for the help text
 * and for Act. Most choices open another screen and hide this one through Leave. A new game takes
 * longer: the choice raises a cover and starts loading an image, and Update opens the character
 * selection once the cover has gone. ShowMenu switches between the list and the title page.
 */
#include "game/menus/front/CPanelMenu.h"

#include "core/base/SettingsSerializer.h"
#include "core/formats/C2DA.h"
#include "core/resources/CExoResMan.h"
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/app/CGameOptions.h"
#include "game/app/Editions.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/hud/boxes/CPanelConfirmation.h"
#include "game/hud/boxes/TeachingPanels.h"
#include "game/menus/front/FrontEnd.h"
#include "game/menus/saves/CPanelLoad.h"
#include "game/world/TableRow.h"
#include "platform/services/AchievementService.h"
#include "platform/services/Achievements.h"
#include "platform/win32/runtime/Runtime.h"
#include "sound/CExoSound.h"

namespace {

using CMenuItem = CPanelMenu::CMenuItem;
// Act switches on the captions, so two items must not share one. A new item needs a constant here,
// a place in InitMenuItems and a case in Act.
constexpr CMenuItem NewGame{111, 1564};
constexpr CMenuItem LoadGame{112, 1567};
constexpr CMenuItem MiniGames{114, 1568};
constexpr CMenuItem Settings{116, 2102};
constexpr CMenuItem Credits{15709, 33212};
constexpr CMenuItem WebStore{900000, 26368};
constexpr CMenuItem Demonstration{118806, 118807};
constexpr CMenuItem Quit{130710, 130711};

constexpr uint32_t NewGameQuestion = 122, TitlePageHelp = 115425, QuitQuestion = 130735,
                   AchievementsHelp = 130736;

constexpr CGuiExtent WholeScreen{0, 0, CManagerVorlings::ScreenWidth, CManagerVorlings::ScreenHeight};
constexpr CGuiExtent s_cShowMenuTitle{54, 158, 306, 94};
constexpr CGuiExtent s_cHideMenuTitle{134, 159, 452, 133};
// The layout places the list for rows of the lesser height. It grows around its middle.
constexpr int LaidOutRowHeight = 25, RowHeight = 37;
constexpr int HelpIndent = 2;
constexpr float ListFadeStep = 0.01f;

// How long the cover stands before a new game, in seconds.
constexpr float CoverWhenLoaded = 0.25f, CoverWhileLoading = 1.5f;

enum class StartRoom { Layout = 1, ListBackground = 2 };

std::string WebStoreAddress() {
    return SettingsSerializer::GetSettingText("Game", "WebStore", "", true);
}

void OpenWebStore() {
    const std::string page = WebStoreAddress() +
                             "/search?utf8=%E2%9C%93&search_term=&platform%5B%5D=iPad&platform%5B%5D=iPhone"
                             "&platform%5B%5D=iPod_touch&view_option=Grid_View";
    ShellExecuteA(nullptr, "open", page.c_str(), nullptr, nullptr, 0);
}

bool IsNewGameImageLoaded() {
    return g_pExoResMan->GetResourceImageFileState(CPanelMenu::NewGameImage) == CExoResMan::ImageLoaded;
}

} // namespace

// The order matters. The controls come from the layout first, because the achievements button is
// placed by the logos and the room is loaded into the scene view. The items must exist before
// FillList, and the list must have its final extent before ShowMenu sets the title above it.
CPanelMenu::CPanelMenu(CManagerVorlings* manager, bool afterMiniGame)
    : CGuiPanel(manager)
    , m_bAfterMiniGame(afterMiniGame) {
    StartLoadFromLayout("maingame");
    if (auto* helpBar = manager->Open<CPanelHelpBar>()) {
        helpBar->SetVisible(true);
        helpBar->m_fAlpha = 0;
    }
    InitControl(m_SceneView, "LabelScene");
    InitControl(m_TitleLabel, "TitleLabel");
    InitControl(m_ListBox, "ListBoxButtons");
    InitControl(m_LabelLegend, "LabelLegend");
    InitControl(m_Labellegends, "Labellegends");
    InitControl(m_LabelHelp, "LabelHelp");
    InitControl(m_LabelLogos, "LabelLogos");
    // Kept before LoadRoom runs, because GetRoomToLoad may clear the list's background and needs
    // the layout's image to put it back.
    m_ListFillImage = m_ListBox.m_Border.m_Params.m_FillImage;
    UnstretchObject(Centred, m_LabelLogos);
    m_SceneView.SetExtent(WholeScreen);
    MoveTo(m_LabelHelp, m_LabelHelp.m_Extent.left + HelpIndent, m_LabelHelp.m_Extent.top);
    StopLoadFromLayout();

    AddGameCenterButton();
    LoadRoom();
    InitMenuItems();
    FillList();
    App().m_bAttractAllowed = true;
    ShowMenu(true, 0);
}

CPanelMenu::~CPanelMenu() {
    // Only a finished image is removed here; one that is still on its way is left alone.
    if (IsNewGameImageLoaded())
        g_pExoResMan->RemoveResourceImageFile(NewGameImage);
}

void CPanelMenu::SetToBeDeleted(RemovalTime time) {
    Gui().DeletePanel(Panel::HelpBar);
    CGuiPanel::SetToBeDeleted(time);
}

void CPanelMenu::PostCreation() {
    CGuiPanel::PostCreation();
    // The flag is set by the first menu of the process, whichever way it began, so later menus
    // stop here. After a minigame the first menu holds the music instead of opening the start-up
    // sequence.
    if (std::exchange(boShown, true))
        return;
    if (m_bAfterMiniGame)
        g_pExoSound->SetMusicState(MusicState::Held, 0, 0);
    else
        Gui().NewPanel(Panel::ESRB);
}

// It hangs below the right end of the logos.
void CPanelMenu::AddGameCenterButton() {
    const CGuiExtent& logos = m_LabelLogos.m_Extent;
    // The button is a square of half the logos' height, flush with their right edge. Logos at left
    // 100, top 20, 200 wide and 80 high give a side of 40 at left 260, top 100.
    const int side = logos.height / 2;
    CGuiExtent extent{logos.left + logos.width - side, logos.top + logos.height, side, side};
    UnstretchExtent(Centred, extent);
    CGuiBorderParams picture, lit;
    picture.SetFillImage("ipho_gc");
    lit.SetFillImage("ipho_gc_lit");
    m_GameCenterButton.Initialize(extent, CGuiTextParams(), picture, lit);
    m_GameCenterButton.m_sName = "ButtonAchievements";
    m_GameCenterButton.AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &CPanelMenu::OnGameCenterPressed);
    m_GameCenterButton.AddEvent(GuiEvent::FocusIn, this, &CPanelMenu::OnGameCenterSelect);
    AddControl(&m_GameCenterButton);
    AddEvent(GuiEvent::Right, this, &CPanelMenu::OnRight);
    // These two directions lead back to the list. The way to the button is OnRight, which the
    // panel itself handles.
    for (const GuiDirection direction : {GuiDirection::Left, GuiDirection::Up})
        m_GameCenterButton.SetMoveToControl(direction, &m_ListBox);
}

// The directions lead a list's focus only from row to row.
void CPanelMenu::OnRight(CGuiControl*, long value) {
    if (IsStep(value) && m_pActiveControl == &m_ListBox)
        SetActiveControl(&m_GameCenterButton, WithSound);
}

void CPanelMenu::OnGameCenterSelect(CGuiControl*, long) {
    m_LabelHelp.m_Text.m_Params.SetStrRef(AchievementsHelp);
}

void CPanelMenu::OnGameCenterPressed(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    // The view is set before the list is requested, so that the answer has somewhere to go. It is
    // shown in an ordinary confirmation box, which is why ShowsAchievements looks for that panel.
    PLX::SetAchievementView([](const std::string& title, const std::string& list) {
        CPanelConfirmation::Tell((title + "\n\n" + list).c_str());
    });
    PLX_ShowAchievements();
    m_bShowsAchievements = true;
}

// Each chapter that the player has reached brings another room.
CExoString CPanelMenu::GetRoomToLoad() {
    C2DA rooms("startrooms");
    rooms.Load2DArray();
    // Chapters count from 1 and rows from 0. With 10 rows, chapter 3 reads row 2, and chapter 12
    // is held to the last row, 9.
    const TableRow row(&rooms, std::min(Options().m_nShellChapter, rooms.GetNumRows()) - 1);
    m_ListBox.m_Border.m_Params.SetFillImage(row.Int(StartRoom::ListBackground) ? m_ListFillImage
                                                                                : CResRef());
    return Kiosk ? "AUI2" : row.Text(StartRoom::Layout);
}

void CPanelMenu::LoadRoom() {
    m_pCurrentRoom = LoadMenuRoom(*m_SceneView.m_pScene, GetRoomToLoad(), {-15.505f, -28.676f, 13.18f});
}

void CPanelMenu::ReloadRoomParameters() {
    CGuiScene& scene = *m_SceneView.m_pScene;
    // Without a room of its own, or when its camera can't be activated, the menu takes whatever
    // room the scene activates by itself and remembers that one.
    if (!m_pCurrentRoom || !scene.ActivateCameraParms(m_pCurrentRoom))
        m_pCurrentRoom = scene.ActivateCameraParms();
}

// The order here is the order on the screen. The kiosk has no loading, settings or quitting, only
// a new game and the demonstration, besides the web page when an address is set.
void CPanelMenu::InitMenuItems() {
    if (Kiosk)
        aButtonStrRefPreGame = {NewGame, Demonstration};
    else
        aButtonStrRefPreGame = {NewGame, LoadGame, MiniGames, Settings, Credits};
    if (!WebStoreAddress().empty())
        aButtonStrRefPreGame.push_back(WebStore);
    if (!Kiosk)
        aButtonStrRefPreGame.push_back(Quit);
}

void CPanelMenu::FillList() {
    const auto* prototype = m_ListBox.GetProtoItem<CGuiButton>();
    if (!prototype)
        return;
    std::vector<CGuiControl*> rows;
    for (const CMenuItem& item : aButtonStrRefPreGame) {
        auto* row = new CGuiButton;
        CGuiExtent extent = prototype->m_Extent;
        extent.height = RowHeight;
        row->Initialize(extent, prototype);
        CGuiTextParams& text = row->m_Text.m_Params;
        text.SetStrRef(item.caption);
        // Keeps the horizontal alignment of the prototype and replaces the vertical one, so that
        // the caption stays centred in the taller row.
        text.SetAlignment((text.m_nAlignment & TextAlignment::HorizontalBits) | TextAlignment::Middle);
        row->AddEvent({GuiEvent::Accept, GuiEvent::AlternateAccept, GuiEvent::Click}, this,
                      &CPanelMenu::OnSelectButton);
        row->AddEvent(GuiEvent::FocusIn, this, &CPanelMenu::OnControlSelect);
        rows.push_back(row);
    }
    m_ListBox.AddControls(rows, {});

    // The list becomes half as high again, and its top rises by half of the gain. Six rows were
    // laid out at 150; the new height is 225, enough for six rows of 37, and the top moves up by
    // 37.
    const int laidOutHeight = LaidOutRowHeight * m_ListBox.GetCount();
    CGuiExtent extent = m_ListBox.m_Extent;
    extent.height = 3 * laidOutHeight / 2;
    extent.top -= (extent.height - laidOutHeight) / 2;
    m_ListBox.SetExtent(extent);
    // The remembered index may come from a longer list, so it is clamped to the rows that exist
    // now. A kiosk starts at the top for each visitor.
    m_ListBox.SetSelectedControl(Kiosk ? 0 : std::clamp(App().m_nLastMenuIndex, 0, m_ListBox.GetCount() - 1),
                                 Silently);
}

void CPanelMenu::ShowMenu(bool show, float seconds) {
    // Asking for the page that is already shown changes nothing, so a running fade isn't
    // restarted. The constructor's call passes because the flag starts as false.
    if (std::exchange(m_bMenuShown, show) == show)
        return;
    CGuiExtent place = show ? s_cShowMenuTitle : s_cHideMenuTitle;
    // The title's bottom edge meets the top of the list, wherever FillList has put it.
    if (show)
        place.top = m_ListBox.m_Extent.top - place.height;
    UnstretchExtent(FromLeft, place);
    SetActiveControl(show ? static_cast<CGuiControl*>(&m_ListBox) : &m_TitleLabel, Silently);

    // The title changes its place while it can't be seen.
    const float half = seconds / 2;
    // With 1 second, the title fades out in the first half, jumps to its new place at 0.5 and
    // fades in during the second half. The first fade replaces earlier events, while the last must
    // be appended or it would drop the fade-out.
    CGuiEventScheduler& title = m_TitleLabel.m_EventScheduler;
    title.AddEventFade(m_TitleLabel.m_Border.m_Params.m_fAlpha, 0, FadeStep, half, 0, GuiEventType::Replace);
    title.AddEventMove(m_TitleLabel.m_Extent, place, 0, half, GuiEventType::Replace);
    title.AddEventFade(0, 1, FadeStep, half, half, GuiEventType::Append);
    // The list waits until the title has settled before it appears, but begins to vanish at once.
    // OnSelectButton accepts no choice until this fade has reached full alpha.
    m_ListBox.m_EventScheduler.AddEventFade(m_ListBox.m_Border.m_Params.m_fAlpha, show ? 1 : 0, ListFadeStep,
                                            seconds, show ? seconds : 0, GuiEventType::Replace);

    // The selection was set silently, so the help text of the selected row is fetched by hand.
    if (show)
        OnControlSelect(m_ListBox.GetSelectedControl(), GuiPress);
    else
        m_LabelHelp.m_Text.m_Params.SetStrRef(TitlePageHelp);
    m_LabelLegend.m_nFlags.visible = m_Labellegends.m_nFlags.visible = !show;
}

void CPanelMenu::ShowTitleControls(bool show) {
    for (CGuiLabel* label : {&m_TitleLabel, &m_LabelHelp, &m_LabelLogos})
        label->m_nFlags.visible = show;
    // The legends belong to the title page alone, so showing the controls must not bring them back
    // over the list.
    m_LabelLegend.m_nFlags.visible = m_Labellegends.m_nFlags.visible = show && !m_bMenuShown;
}

void CPanelMenu::OnControlSelect(CGuiControl* control, long value) {
    // The control is null when the list has no selected row.
    if (control && IsPositive(value))
        m_LabelHelp.m_Text.m_Params.SetStrRef(aButtonStrRefPreGame[control->m_nId].help);
}

// A click may have begun just before another screen took the menu's place.
void CPanelMenu::OnSelectButton(CGuiControl* control, long value) {
    if (!IsPress(value) || m_bNewGamePending || !GetVisible())
        return;
    // The row is remembered even if the list is still fading and the choice is then refused. The
    // next menu starts on it.
    App().m_nLastMenuIndex = control->m_nId;
    E3 = 0;
    if (m_ListBox.m_Border.m_Params.m_fAlpha != 1)
        return;
    Act(aButtonStrRefPreGame[control->m_nId].caption);
    Gui().DeletePanel(Panel::StartScene);
}

void CPanelMenu::Act(uint32_t caption) {
    switch (caption) {
    case NewGame.caption:
        return StartNewGame();
    case LoadGame.caption:
        CPanelLoad::OpenAlone(Type);
        return Leave(Panel::Load);
    case MiniGames.caption:
        return Leave(Panel::Minigame);
    case Settings.caption:
        return Leave(Panel::Options);
    case Credits.caption:
        return ShowCredits();
    case WebStore.caption:
        return OpenWebStore();
    case Demonstration.caption:
        App().ActivateAttractMode();
        return;
    case Quit.caption:
        CPanelConfirmation::Ask(QuitQuestion).OnOk(this, &CPanelMenu::OnQuitConfirmation);
        return;
    }
}

void CPanelMenu::OnQuitConfirmation(CGuiControl*, long value) {
    if (IsPress(value))
        App().SetRebootInfo(std::make_unique<CRebootInfo>(RebootKind::Quit));
}

// A screen that can't be shown leaves the menu where it is.
void CPanelMenu::Leave(Panel screen) {
    Gui().NewPanel(screen);
    const CGuiPanel* opened = Gui().GetPanel(screen);
    if (opened && !opened->m_nState.layoutMissing)
        SetVisible(false);
}

// A running game would be lost, so the player is asked first. Otherwise the handler is called as
// if the answer had been given.
void CPanelMenu::StartNewGame() {
    if (Gui().m_bInGame)
        CPanelConfirmation::Ask(NewGameQuestion).OnOk(this, &CPanelMenu::OnNewGameConfirmation);
    else
        OnNewGameConfirmation(nullptr, GuiPress);
}

void CPanelMenu::OnNewGameConfirmation(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    Gui().DeletePanel(Panel::Confirmation);
    // The cover's time is chosen before the request below: 0.25 s if the image is already there,
    // 1.5 s if it has yet to load. The pending flag then blocks further choices until Update has
    // finished the job.
    App().HideLoad(IsNewGameImageLoaded() ? CoverWhenLoaded : CoverWhileLoading, true);
    LoadNewGameImage(true);
    m_bNewGamePending = true;
}

// Asking again for an image that is on its way finishes the loading.
void CPanelMenu::LoadNewGameImage(bool inBackground) {
    if (!IsNewGameImageLoaded())
        g_pExoResMan->AddResourceImageFile(NewGameImage, inBackground, false, 0);
}

bool CPanelMenu::ShowsAchievements() const {
    return m_bShowsAchievements && Gui().GetPanel(Panel::Confirmation);
}

// The achievements flag falls as soon as its box is gone. Otherwise a later question, which uses
// the same panel, would be taken for the achievements.
void CPanelMenu::Update(float dt) {
    CGuiPanel::Update(dt);
    m_bShowsAchievements = ShowsAchievements();
    if (!m_bNewGamePending || Gui().GetPanel(Panel::HideLoad))
        return;
    m_bNewGamePending = false;
    // The cover may go before the background loading is done, so the image is requested again in
    // the foreground before the next screen opens. The flag was cleared first, so this happens
    // once for each choice.
    LoadNewGameImage(false);
    Leave(Panel::CharacterSelect);
}

// Unlike the menu, this panel uses a fixed room and keeps no pointer to it.
CPanelStartScene::CPanelStartScene(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    StartLoadFromLayout("startscene");
    InitControl(m_SceneView, "LabelScene");
    m_SceneView.SetExtent(WholeScreen);
    StopLoadFromLayout();
    LoadMenuRoom(*m_SceneView.m_pScene, "aui1", {-10.607f, -16.225f, -16.301f});
}
