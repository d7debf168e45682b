/*
 * Covers blocking work with a background, a bar and hints taken from tables, and plays queued
 * movies at its end. Closing is mostly a request: m_bClose is set, the next Update deletes the
 * panel, and SetToBeDeleted plays what is queued before the base class marks the panel. While
 * m_bMovieSetUp is set, ordinary backgrounds are refused so that the screen stays black. The hint
 * counters live partly in the options and partly in the campaign, so they outlast the screen.
 */
#include "game/loading/CPanelLoadingScreen.h"

#include "core/base/CExoBase.h"
#include "core/formats/C2DA.h"
#include "core/script/CVirtualMachine.h"
#include "game/Game.h"
#include "game/app/AppTexts.h"
#include "game/app/CAppBase.h"
#include "game/app/CExoMoviePlayer.h"
#include "game/app/CGameOptions.h"
#include "game/app/CGamePause.h"
#include "game/campaign/CCampaign.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/world/CArea.h"
#include "game/world/TableRow.h"
#include "platform/win32/runtime/Runtime.h"

#include <algorithm>

namespace {

enum ScreenColumn { ScreenImage = 1, ScreenSetNumber = 2 };
enum WorldMapColumn { AreaTag = 1, AreaScreenSet = 21 };
constexpr int MovieNameColumn = 1;

constexpr uint64_t HintDuration = 10'000'000; // microseconds
// One hint has a successor, which older tables and saves don't know.
constexpr uint32_t OutdatedHint = 122856, ItsSuccessor = 122786;

// A table that is loaded for one question.
class LoadedTable {
public:
    explicit LoadedTable(const char* name)
        : m_table(name)
        , m_loaded(m_table.Load2DArray()) {}

    explicit operator bool() const { return m_loaded; }
    int Rows() const { return m_loaded ? m_table.GetNumRows() : 0; }
    // A table that failed to load yields a row with a null table. The row points into this object
    // and must not outlive it.
    TableRow Row(int row) const { return {m_loaded ? &m_table : nullptr, row}; }
    TableRow Row(const CExoString& label) const { return Row(m_loaded ? m_table.GetRowIndex(label) : -1); }

private:
    // Must stay declared before m_loaded, whose initialiser loads it: members are initialised in
    // the order of their declaration.
    C2DA m_table;
    bool m_loaded;
};

uint64_t Now() {
    return g_pExoBase->m_timers.GetHighResolutionTimer();
}

// The option holds the row to show next and is wrapped when read. With 12 rows, a stored 12 shows
// row 0 and stores 1. The check for an empty table also prevents a division by zero.
uint32_t NextTechnicalHint(const LoadedTable& hints) {
    if (hints.Rows() == 0)
        return 0;
    const int row = Options().m_nTechnicalHint % hints.Rows();
    Options().m_nTechnicalHint = row + 1;
    return hints.Row(row).Int(0);
}

// Each chapter has a column: chapter 3 reads column 2, and chapters 0 and 1 both read column 0.
// The row counter is shared by the chapters and starts over when the row has no entry in the
// column.
uint32_t NextGeneralHint(const LoadedTable& hints, CCampaign& campaign) {
    const int column = std::max(campaign.m_nChapter, 1) - 1;
    if (!hints.Row(campaign.m_nHintNum).Has(column))
        campaign.m_nHintNum = 0;
    return hints.Row(campaign.m_nHintNum++).Int(column);
}

// An invalid script name is skipped silently, while a script that fails is logged. Without an
// active area the script runs on a default object id.
void RunCompletionScript(const CResRef& script) {
    const CObjectId area = ActiveArea() ? ActiveArea()->GetId() : CObjectId();
    CExoString name = script.GetResRefStr();
    if (script.IsValid() && !Scripts().RunScript(&name, area, 1))
        CExoDebug::Warning(__LINE__, __FILE__, "CExoMoviePlayer:: Could not run OnCompleteScript");
}

} // namespace

CPanelLoadingScreen::CPanelLoadingScreen(CManagerVorlings* manager, unsigned layout)
    : CGuiPanel(manager)
    , m_pMoviePlayer(std::make_unique<CExoMoviePlayer>())
    , m_nLastHintTime(Now()) {
    StartLoadFromLayout(layout == ForLoading ? "loadprogress" : "autosaveprogress");
    InitControl(m_ProgressBar, "ProgressBarMain");
    InitControl(m_LabelShade, "LabelShade");
    InitControl(m_LabelLogo, "LabelLogo");
    InitControl(m_lLoading, "lLoading");
    // These labels are bound only for loading. When saving they remain plain members, which the
    // code below may still change.
    if (layout == ForLoading) {
        InitControl(m_lLoadHint, "lLoadHint");
        InitControl(m_LabelSkip, "LabelSkip");
        InitControl(m_LabelSubtitle, "LabelSubtitle");
        m_LabelSkip.m_Text.m_Params.SetStrRef(AppText::SkipMovie);
    }
    AddEvent(GuiEvent::Back, this, &CPanelLoadingScreen::OnA);
    StopLoadFromLayout();

    SetActiveControl(&m_ProgressBar, Silently);
    m_LabelSkip.m_nFlags.visible = m_LabelSubtitle.m_nFlags.visible = false;
    CGuiExtent shade = m_LabelShade.m_Extent;
    shade.top += 2;
    m_LabelShade.SetExtent(shade);
    UnstretchObject(Centred, m_LabelLogo);
    SetCurrentStep(0);
}

// Only a screen that the program's end overtakes still has a movie set up here.
CPanelLoadingScreen::~CPanelLoadingScreen() {
    if (m_bMovieSetUp)
        App().m_bMovieSetUp = false;
}

// --- Backgrounds.

void CPanelLoadingScreen::ShowBackground(const CExoString& image) {
    // An empty image keeps the present background.
    if (!m_bMovieSetUp && !image.IsEmpty())
        SetBackground(image);
}

void CPanelLoadingScreen::SetScreenIndex(int row) {
    // The temporary table lives until the end of this statement, so the row is still valid while
    // its text is read.
    ShowBackground(LoadedTable("loadscreen").Row(row).Text(ScreenImage));
    // Kept even if no image was shown, because FinishThreadedMovie restores the background from
    // it.
    m_nScreenIndex = row;
}

// Set 0 accepts all rows. If a set is on rows 2, 5 and 9, a random 7 gives 7 % 3 = 1 and so row 5.
// A set without rows changes nothing.
void CPanelLoadingScreen::SetScreenSet(int set) {
    const LoadedTable screens("loadscreen");
    std::vector<int> candidates;
    for (int row = 0; row < screens.Rows(); ++row)
        if (set == 0 || screens.Row(row).Int(ScreenSetNumber) == set)
            candidates.push_back(row);
    if (!candidates.empty())
        SetScreenIndex(candidates[rand_wincompatible() % candidates.size()]);
}

// The first row with the area's tag decides, so m_sAreaTag must be set before the call. Without
// such a row the background stays.
void CPanelLoadingScreen::UpdateBackground() {
    for (int row = 0; row < RowCount(RulesTable::WorldMap); ++row)
        if (const TableRow area(RulesTable::WorldMap, row); area.Text(AreaTag).CompareNoCase(m_sAreaTag))
            return SetScreenSet(area.Int(AreaScreenSet));
}

// --- Hints.

void CPanelLoadingScreen::SetActivity(uint32_t strRef) {
    m_lLoading.m_Text.m_Params.SetStrRef(strRef);
}

void CPanelLoadingScreen::UpdateLabel(uint32_t strRef, bool technical) {
    m_lLoading.m_nFlags.visible = false;
    if (strRef == NextHint)
        strRef = GetNextLoadScreenHint(technical);
    // The outdated hint is swapped before it is stored, so whoever copies m_nHintStrRef gets the
    // successor. Storing 0 shows an empty text, but it still counts as a hint for the timed change
    // in Update, which only -1 holds back.
    m_nHintStrRef = static_cast<int>(strRef == OutdatedHint ? ItsSuccessor : strRef);
    m_lLoadHint.m_Text.m_Params.SetText(strRef == 0 ? "" : FetchText(m_nHintStrRef));
}

// Tries the sources in order: technical hints if asked for or without a campaign, then the
// campaign's override, the area's own hints, and the general ones. If one of the tables is missing
// the result is 0, which shows as an empty text.
uint32_t CPanelLoadingScreen::GetNextLoadScreenHint(bool technical) {
    const LoadedTable ofAreas("hintsarea"), general("hintsgeneral"), ofControls("hintstech");
    CCampaign* campaign = Campaign();
    if (!ofAreas || !general || !ofControls)
        return 0;
    if (technical || !campaign)
        return NextTechnicalHint(ofControls);
    // The exchange clears the override, so it is used once.
    if (campaign->m_nHintOverride != CCampaign::None)
        return std::exchange(campaign->m_nHintOverride, CCampaign::None);

    const TableRow area = ofAreas.Row(m_sAreaTag);
    if (!area.Has(m_nAreaHintIndex))
        return NextGeneralHint(general, *campaign);
    const uint32_t hint = area.Int(m_nAreaHintIndex++);
    // The campaign gets the column after the one just read: a hint from column 2 records 3.
    campaign->SetHintsUsedByTag(m_sAreaTag, m_nAreaHintIndex);
    return hint;
}

// --- Movies.

void CPanelLoadingScreen::SetMovieIndex(int row, bool queue) {
    const CExoString movie = LoadedTable("loadmovie").Row(row).Text(MovieNameColumn);
    if (queue) {
        QueueMovie(movie);
    } else if (!movie.IsEmpty()) {
        SetBackground("black");
        m_LabelLogo.m_nFlags.visible = m_ProgressBar.m_nFlags.visible = m_LabelShade.m_nFlags.visible = false;
    }
}

void CPanelLoadingScreen::QueueMovie(const CResRef& movie, const CResRef& script) {
    m_Movies.push_back({movie, script});
}

// Leaves out the skip label, which has to be visible while the rest is hidden for a movie.
void CPanelLoadingScreen::ShowControls(bool show) {
    for (CGuiControl* control : std::initializer_list<CGuiControl*>{&m_ProgressBar, &m_LabelShade,
                                                                    &m_LabelLogo, &m_lLoadHint, &m_lLoading})
        control->m_nFlags.visible = show;
}

// May run twice for one screen, from Draw and from FinishThreadedMovie. The new pause object is
// made before the old one is dropped, so there is no moment without one.
void CPanelLoadingScreen::InitializeThreadedMovie() {
    m_pGamePause = std::make_unique<CGamePause>();
    App().m_bMovieSetUp = m_bMovieSetUp = true;
    ShowControls(false);
    // Set directly, since ShowBackground refuses while the flag is on.
    SetBackground("");
}

// A movie leaves the queue with its script as it starts. The script may queue another.
void CPanelLoadingScreen::PlayMovies() {
    while (!m_Movies.empty()) {
        // A copy, because pop_front destroys the entry.
        const Movie movie = m_Movies.front();
        m_Movies.pop_front();
        m_LabelSkip.m_nFlags.visible = m_bSkipAllowed && CExoMoviePlayer::HasBeenSeen(movie.name);
        // Draws the black screen and the skip label now, as StartMovie keeps the thread until the
        // movie is over.
        UpdateScreen(true, true);
        m_pMoviePlayer->StartMovie(movie.name);
        RunCompletionScript(movie.script);
    }
}

void CPanelLoadingScreen::FinishThreadedMovie() {
    if (!m_Movies.empty()) {
        InitializeThreadedMovie();
        // Cleared while the movies play: an Update that found it set during PlayMovies would
        // delete the panel again.
        m_bClose = false;
        PlayMovies();
    }
    m_bClose = true;
    // If no movie was set up, nothing was hidden and there is nothing to restore. Clearing the
    // flag here, before SetScreenIndex, is what lets the background return.
    if (!std::exchange(m_bMovieSetUp, false))
        return;
    m_LabelSkip.m_nFlags.visible = false;
    SetScreenIndex(m_nScreenIndex);
    ShowControls(true);
    App().m_bMovieSetUp = false;
    m_pGamePause.reset();
}

// --- The panel.

void CPanelLoadingScreen::Draw(float dt) {
    if (m_nState.removal == DELETE_ME)
        return;
    // This only turns the screen black and pauses the game; the movies themselves wait for
    // FinishThreadedMovie.
    if (!m_bMovieSetUp && !m_Movies.empty() && m_Movies.front().name.IsValid())
        InitializeThreadedMovie();
    CGuiPanel::Draw(dt);
}

void CPanelLoadingScreen::Update(float dt) {
    if (m_nState.removal == DELETE_ME)
        return;
    if (m_bClose)
        return m_pManager->DeletePanel(this);
    CGuiPanel::Update(dt);
    // Ten seconds are counted from the construction or the last change made here, not from other
    // calls of UpdateLabel. After the first change the hints are technical ones.
    if (m_nHintStrRef != -1 && Campaign() && Now() - m_nLastHintTime > HintDuration) {
        UpdateLabel(NextHint, TechnicalHint);
        m_nLastHintTime = Now();
    }
}

void CPanelLoadingScreen::SetToBeDeleted(RemovalTime time) {
    // The movies come before the base call, because Draw and Update return early once the panel is
    // marked as DELETE_ME.
    StartThreadedMovie();
    FinishThreadedMovie();
    CGuiPanel::SetToBeDeleted(time);
}

void CPanelLoadingScreen::OnA(CGuiControl*, long value) {
    if (value != 1)
        return;
    m_pManager->PlayGuiSound(GuiSound::Accept);
    // Leaves the deletion to the next Update, so the panel isn't deleted from within its own
    // handler.
    m_bClose = true;
}
