/*
 * Each function looks up a sound, a panel or a text and hands it straight on to the sound engine,
 * the HUD or the campaign, keeping no state here. Only the experience floaty builds its text
 * first, through TextWithNumber; the level floaty passes its text number as it is.
 */
#include "game/player/Gains.h"

#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/app/CVorTlkTable.h"
#include "game/campaign/CCampaign.h"
#include "game/creatures/CCreature.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/hud/floaties/CFloatyManager.h"
#include "sound/CExoSound.h"

namespace {

constexpr int CueColumn = 4;

constexpr int ExperienceFloaty = 4;
constexpr uint32_t ExperienceText = 59187;
constexpr int LevelFloaty = 11;
constexpr int LevelText = 6173;

} // namespace

void PlayGainSound(int row) {
    // An empty cell in column 4 of the row, or a sound engine that isn't there, leaves the gain
    // silent.
    if (const CExoString cue = TableRow(RulesTable::Experience, row).Text(CueColumn);
        !cue.IsEmpty() && g_pExoSound)
        g_pExoSound->Play2DOneShotCue(cue);
}

void ShowGainIcon(PlayerStatus status, float seconds, int amount) {
    if (auto* panel = Gui().Find<CPanelPlayerStatus>())
        panel->AddStatus(status, seconds, amount);
}

void ShowExperienceGained(CCreature& creature, int amount) {
    CFloatyManager::CreateFloatyTextFireAndForget(&creature, ExperienceFloaty,
                                                  TextWithNumber(ExperienceText, amount));
}

void ShowLevelGained(CCreature& creature) {
    CFloatyManager::CreateFloatyTextFireAndForget(&creature, LevelFloaty, LevelText);
}

CExoString TextWithNumber(uint32_t strRef, int number) {
    // The token belongs to the shared talk table, so it is set just before the fetch, and the next
    // call overwrites it.
    App().m_pTalkTable->SetCustomToken(0, CExoString(number));
    return FetchText(strRef);
}

void AddToHistory(const CExoLocString& line) {
    Campaign()->AddConversationString({}, line, {});
}
