#pragma once

// The screen that covers blocking work: a background, a bar that the work moves step by step, and a hint. The
// work draws it through UpdateScreen. LoadingScreen.h has the usual ways to drive it.
//
// Movies that are queued here play when the screen is deleted, and keep it black until then.

#include "game/hud/Panel.h"
#include "gui/CGuiPanel.h"
#include "gui/controls/CGuiLabel.h"
#include "gui/controls/CGuiProgressBar.h"

#include <deque>

class CExoMoviePlayer;
class CGamePause;
class CManagerVorlings;

class CPanelLoadingScreen : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::LoadingScreen;
    // The argument of NewPanel.
    enum Layout : unsigned { ForLoading = 0, ForSaving = 1 };
    enum HintKind : bool { StoryHint = false, TechnicalHint = true };
    static constexpr uint32_t NextHint = 0xFFFFFFFF;

    explicit CPanelLoadingScreen(CManagerVorlings* manager, unsigned layout = ForLoading);
    ~CPanelLoadingScreen() override;

    void SetSteps(int steps) { m_ProgressBar.SetMaxValue(steps); }
    void SetCurrentStep(int step) { m_ProgressBar.SetCurValue(step); }
    void IncrementStep(int steps = 1) { SetCurrentStep(m_ProgressBar.m_nCurValue + steps); }

    // By its row in the table "loadscreen".
    void SetScreenIndex(int row);
    // Any background of the set.
    void SetScreenSet(int set);
    // One of the set of the area m_sAreaTag.
    void UpdateBackground();
    // Shows this text or the next hint.
    void UpdateLabel(uint32_t strRef, bool technical);
    // Shows this text in place of "Loading".
    void SetActivity(uint32_t strRef);

    // By its row in the table "loadmovie". Without `queue` the screen only turns black, as before a movie.
    void SetMovieIndex(int row, bool queue);
    // The script runs on the active area when the movie has played.
    void QueueMovie(const CResRef& movie, const CResRef& script = {});
    // Movies play on the calling thread, so there is nothing to start ahead.
    void StartThreadedMovie() {}
    void FinishThreadedMovie();

    void Draw(float dt) override;
    void Update(float dt) override;
    void SetToBeDeleted(RemovalTime time) override;

    bool m_bSkipAllowed = true;
    int m_nScreenIndex = -1;
    int m_nHintStrRef = -1;
    CExoString m_sAreaTag;    // of the area that is being entered
    int m_nAreaHintIndex = 0; // the column of that area's next hint
    std::unique_ptr<CExoMoviePlayer> m_pMoviePlayer;

private:
    struct Movie {
        CResRef name;
        CResRef script;
    };

    uint32_t GetNextLoadScreenHint(bool technical);
    void ShowBackground(const CExoString& image);
    void ShowControls(bool show);
    void InitializeThreadedMovie();
    void PlayMovies();
    void OnA(CGuiControl* control, long value);

    CGuiProgressBar m_ProgressBar;
    CGuiLabel m_LabelShade;
    CGuiLabel m_LabelLogo;
    CGuiLabel m_lLoadHint;
    CGuiLabel m_LabelSkip;
    CGuiLabel m_lLoading;
    CGuiLabel m_LabelSubtitle;

    std::deque<Movie> m_Movies;
    bool m_bClose = false;
    bool m_bMovieSetUp = false;
    std::unique_ptr<CGamePause> m_pGamePause;
    uint64_t m_nLastHintTime;
};
