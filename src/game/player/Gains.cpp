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

constexpr int CUE_COLUMN = 4;

constexpr int EXPERIENCE_FLOATY = 4;
constexpr uint32_t EXPERIENCE_TEXT = 59187;
constexpr int LEVEL_FLOATY = 11;
constexpr int LEVEL_TEXT = 6173;

} // namespace

void PlayGainSound(int row) {
    if (const CExoString cue = TableRow(RulesTable::Experience, row).Text(CUE_COLUMN);
        !cue.IsEmpty() && g_pExoSound)
        g_pExoSound->Play2DOneShotCue(cue);
}

void ShowGainIcon(PlayerStatus status, float seconds, int amount) {
    if (auto* panel = Gui().Find<CPanelPlayerStatus>())
        panel->AddStatus(status, seconds, amount);
}

void ShowExperienceGained(CCreature& creature, int amount) {
    CFloatyManager::CreateFloatyTextFireAndForget(&creature, EXPERIENCE_FLOATY,
                                                  TextWithNumber(EXPERIENCE_TEXT, amount));
}

void ShowLevelGained(CCreature& creature) {
    CFloatyManager::CreateFloatyTextFireAndForget(&creature, LEVEL_FLOATY, LEVEL_TEXT);
}

CExoString TextWithNumber(uint32_t strRef, int number) {
    App().m_pTalkTable->SetCustomToken(0, CExoString(number));
    return FetchText(strRef);
}

void AddToHistory(const CExoLocString& line) {
    Campaign()->AddConversationString({}, line, {});
}
