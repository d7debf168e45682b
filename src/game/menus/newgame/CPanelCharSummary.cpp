/*
 * Shows the finished hero before a new game starts, and starts it. The stats and styles have to be
 * set before Run, which fills the bars from them. Accepting only begins a fade; Update waits for
 * its end and then calls SetupReboot, which packs the hero into a request for the application and
 * removes the panels of the selection. Going back returns to the selection instead.
 */
#include "game/menus/newgame/CPanelCharSummary.h"

#include "core/base/FormatText.h"
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/hud/boxes/CPanelConfirmation.h"
#include "game/loading/CPanelLoadingScreen.h"
#include "game/loading/LoadingScreen.h"
#include "game/menus/newgame/CPanelCharacterSelect.h"
#include "game/player/PlayersTable.h"
#include "game/screens/hero/CPanelModelView.h"
#include "platform/services/Analytics.h"
#include "sound/CExoSound.h"

#include <numeric>

namespace {

constexpr uint32_t DiscardQuestion = 73131, GoOnHelp = 130126, BackToHeroesHelp = 130127;
constexpr std::array<uint32_t, 2> StyleHeadings = {125770, 125771};
constexpr float FadeTime = 2, SlowBarTime = 1;

} // namespace

CPanelCharSummary::CPanelCharSummary(CManagerVorlings* manager)
    : NewGameScreen(manager) {
    StartLoadFromLayout("wqk_char_sum");
    InitCaptions({"LabelTitle", "LabelModelBorder", "LabelTypeTitle", "lStartStyle", "LabelProgBack"});
    InitControl(m_name, "LabelName");
    InitControl(m_type, "LabelType");
    // The tags are built from the names: a stat "X" needs "LabelX", "LabelXStat" and "ProgBarX" in
    // the layout. A pool needs the two labels but no bar.
    for (size_t stat = 0; stat < StatCount; ++stat) {
        InitCaption(FormatText("Label%s", StatNames[stat]));
        InitCaption(FormatText("Label%s", PoolNames[stat]));
        InitControl(m_statNumbers[stat], FormatText("Label%sStat", StatNames[stat]));
        InitControl(m_poolNumbers[stat], FormatText("Label%sStat", PoolNames[stat]));
        InitBar(m_bars[stat], FormatText("ProgBar%s", StatNames[stat]));
    }
    InitControl(m_styleNames[0], "lStyleHeader1");
    InitControl(m_styleNames[1], "lStyleHeader2");
    InitControl(m_description, "LBDesc");
    InitControl(m_accept, "ButtonAccept");
    InitControl(m_back, "ButtonBack");
    StopLoadFromLayout();

    m_accept.AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &CPanelCharSummary::OnOKButton);
    m_back.AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &CPanelCharSummary::OnBackButton);
    m_accept.AddEvent(GuiEvent::FocusIn, this, &CPanelCharSummary::OnEnter);
    m_back.AddEvent(GuiEvent::FocusIn, this, &CPanelCharSummary::OnEnter);
    AddEvent({GuiEvent::RightButtonDown, GuiEvent::Back}, this, &CPanelCharSummary::OnBackButton);
    m_description.BindScrolling(*this);
    SetActiveControl(&m_accept, Silently);

    if (CPanelModelView* view = GrabModelView())
        view->SetAnimation(CPanelModelView::eCustomModelAnimation::Greet);
}

void CPanelCharSummary::SetStats(const HeroStats& stats) {
    m_stats = stats;
    for (size_t stat = 0; stat < StatCount; ++stat) {
        ShowNumber(m_statNumbers[stat], stats[stat]);
        ShowNumber(m_poolNumbers[stat], PoolOf(stats[stat]));
    }
}

void CPanelCharSummary::SetStartingStyle(int first, int second) {
    // A negative first style means none: the description is emptied, while m_styles and the
    // headings keep what they had.
    if (first < 0)
        return m_description.Show(CExoString());
    m_styles = {first, second};
    CExoString text;
    // Stops at the first negative style, so (5, -1) describes one style. The -1 stays in m_styles
    // and goes into the request as it is.
    for (size_t index = 0; index < m_styles.size() && m_styles[index] >= 0; ++index) {
        const CExoString name = FetchText(NameOfStyle(m_styles[index]));
        m_styleNames[index].m_Text.m_Params.SetText(name);
        text = text + (index ? "\n\n" : "") + FetchText(StyleHeadings[index]) + name + "\n" +
               FetchText(DescriptionOfStyle(m_styles[index]));
    }
    m_description.Show(text);
}

void CPanelCharSummary::Run() {
    // A kiosk starts the game at once, without the summary or the fade.
    if (Kiosk)
        return SetupReboot();
    for (size_t stat = 0; stat < StatCount; ++stat) {
        // The full length is the most that one stat could have if the other two were at their
        // least. With stats of 5, 4 and 3 and a LeastStat of 2, that is 12 - 4 = 8.
        m_bars[stat].SetMaxValue(std::reduce(m_stats.begin(), m_stats.end()) - 2 * LeastStat);
        // Empties the bar first, so that the next call lets it grow from zero.
        m_bars[stat].SetCurValue(0);
        m_bars[stat].SetCurValue(m_stats[stat], SlowBarTime);
    }
}

void CPanelCharSummary::Update(float dt) {
    CGuiPanel::Update(dt);
    if (m_bAccepted && Gui().IsFadeDone()) {
        // Cleared before the start, so that a further Update can't make a second request.
        m_bAccepted = false;
        SetupReboot();
    }
}

// At a trade show the summary accepts itself unseen.
void CPanelCharSummary::Draw(float dt) {
    if (E3 != 1)
        DrawWithoutFrameEffects(dt);
    else if (!m_bAccepted)
        OnOKButton(nullptr, GuiPress);
}

int CPanelCharSummary::GetLoadingScreenSet() const {
    const std::unique_ptr<C2DA> players = LoadPlayersTable();
    // Searches from the end, so the last of several rows with the same id wins. An appearance that
    // isn't in the table gets set 0.
    for (int index = players->GetNumRows() - 1; index >= 0; --index)
        if (const TableRow row(players.get(), index); row.Int(PlayerColumn::Id) == m_nAppearance)
            return row.Int(PlayerColumn::LoadingScreen);
    return 0;
}

void CPanelCharSummary::SetupReboot() {
    auto request = std::make_unique<CRebootInfoNewGame>();
    request->m_nDemonstration = E3;
    request->m_nControllerPort = App().m_nControllerPort;
    request->m_nAppearance = m_nAppearance;
    request->m_nGender = static_cast<uint8_t>(m_nGender);
    request->m_sPlayerName = m_name.m_Text.m_Params.m_sText;
    // Relies on the order of HeroStats being body, mind, spirit; another order would swap the
    // values without an error.
    const auto [body, mind, spirit] = m_stats;
    request->m_nBody = body;
    request->m_nMind = mind;
    request->m_nSpirit = spirit;
    request->m_nHealth = PoolOf(body);
    request->m_nFocus = PoolOf(mind);
    request->m_nChi = PoolOf(spirit);
    request->m_nFirstStyle = m_styles[0];
    request->m_nSecondStyle = m_styles[1];

    // The loading screen has to be opened before it can be found and set up below. If there is
    // none, the request goes out without its settings.
    OpenLoadingScreen(LoadingSteps::Request);
    if (auto* screen = Gui().Find<CPanelLoadingScreen>()) {
        screen->SetScreenIndex(GetLoadingScreenSet());
        // Copied after the picture is chosen, so that the request has it too, and before the movie
        // is taken from the screen.
        CopyLoadingScreenTo(*request);
        screen->SetMovieIndex(CRebootInfo::None, false);
    }
    // The application owns the request from here on, so it must be complete by now.
    App().SetRebootInfo(std::move(request));
    Gui().DeletePanel(Type);
    Gui().DeletePanel(Panel::CharacterSelect);
}

void CPanelCharSummary::OnOKButton(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    Gui().PlayGuiSound(GuiSound::Menu);
    // Makes Update watch the fade, and blocks the way back from now on.
    m_bAccepted = true;
    PLX_AnalyticsTrackScreen("New Game");
    Gui().SetFade(FadeOut, 0, FadeTime, {});
    g_pExoSound->SetMusicState(MusicState::None, 0, 1);
}

// Once the screen is fading out there is no way back: nothing would fade it in again.
void CPanelCharSummary::OnBackButton(CGuiControl*, long value) {
    if (!IsPress(value) || m_bAccepted)
        return;
    // Only a custom hero would be lost by going back, so only then is there a question. Its OK and
    // the direct call lead to the same handler.
    if (m_bCustom)
        CPanelConfirmation::Ask(DiscardQuestion).OnOk(this, &CPanelCharSummary::OnBackAccept);
    else
        OnBackAccept(nullptr, value);
}

void CPanelCharSummary::OnBackAccept(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    Gui().DeletePanel(Type);
    // The selection may be gone; then there is no custom data to reset, and only the panels are
    // closed.
    if (auto* selection = Gui().Find<CPanelCharacterSelect>()) {
        selection->ClearCustomData();
        selection->UseCustomData();
    }
    Gui().PlayGuiSound(GuiSound::Back);
    Gui().DeletePanel(Panel::Confirmation);
}

void CPanelCharSummary::OnEnter(CGuiControl* control, long) {
    // Only the two buttons report here, so whatever isn't m_accept is m_back.
    Gui().SetHelpBarText(control == &m_accept ? GoOnHelp : BackToHeroesHelp);
}
