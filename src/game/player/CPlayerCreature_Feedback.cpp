/*
 * Warns of low health during a fight, and shows gains and losses once the player is free to look
 * at them. The heartbeat follows the health ratio in sound and rumble until the ratio reaches the
 * limit again. Rewards gather in totals and lists on the player. DisplayRewards turns them into
 * icons, a pop-up and a line of history, and then empties them.
 */
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/campaign/CCampaign.h"
#include "game/hud/CManagerVorlings.h"
#include "game/player/CPlayerCreature.h"
#include "game/player/Gains.h"
#include "game/screens/items/CPanelReward.h"
#include "input/CControllerRumble.h"
#include "sound/CExoSound.h"

namespace {

constexpr uint32_t SilverLine = 85262;
constexpr uint32_t ExperienceLine = 72314;

void ClearRewardStatuses(CPlayerCreature& player) {
    player.SetStatus(Status::StatsChanged, false);
    player.SetStatus(Status::RewardsToDisplay, false);
}

void ShowExperienceAndSilver(CPlayerCreature& player) {
    if (player.m_nRewardExperience > 0) {
        PlayGainSound(GainSound::Experience);
        ShowExperienceGained(player, player.m_nRewardExperience);
    }
    // Silver may also be negative, since spending counts here, while experience is shown for a
    // gain alone.
    if (player.m_nRewardSilver != 0)
        ShowGainIcon(PlayerStatus::Money, GainIconSeconds, player.m_nRewardSilver);
}

void ShowAlignmentChange(CPlayerCreature& player) {
    // If both flags are up, the fall is shown now and the rise keeps its flag for the next call.
    const bool fell = player.GetStatus(Status::AlignmentFell);
    if (!fell && !player.GetStatus(Status::AlignmentRose))
        return;
    ShowGainIcon(fell ? PlayerStatus::Evil : PlayerStatus::Good, GainIconSeconds);
    player.SetStatus(fell ? Status::AlignmentFell : Status::AlignmentRose, false);
}

void ShowItemsAndStyles(const CPlayerCreature& player) {
    // Without this test an empty pop-up would open.
    if (player.m_lstRewardItems.empty() && player.m_lstRewardStyles.empty() && player.m_lstLostItems.empty())
        return;
    CPanelReward& popUp = *Gui().Open<CPanelReward>();
    for (const uint16_t item : player.m_lstRewardItems)
        popUp.AddRewardItem(item);
    for (const uint32_t style : player.m_lstRewardStyles)
        popUp.AddRewardStyle(style);
    for (const uint16_t item : player.m_lstLostItems)
        popUp.RemoveItem(item);
    for (const uint16_t item : player.m_lstRewardItems)
        if (const TableRow row(RulesTable::Items, item); row.Has(ItemColumn::Sound))
            PlayGainSound(row.Int(ItemColumn::Sound));
}

void RecordRewards(const CPlayerCreature& player) {
    CExoString line;
    // The comma goes in front of each part but the first, so a missing part leaves no stray comma.
    const auto add = [&](const CExoString& part) { line += line.IsEmpty() ? part : ", " + part; };
    // Spent silver, lost items and new styles aren't written down. If there is nothing else, no
    // entry is made.
    if (player.m_nRewardSilver > 0)
        add(TextWithNumber(SilverLine, player.m_nRewardSilver));
    if (player.m_nRewardExperience > 0)
        add(TextWithNumber(ExperienceLine, player.m_nRewardExperience));
    for (const uint16_t item : player.m_lstRewardItems)
        add(CExoLocString(TableRow(RulesTable::Items, item).Int(ItemColumn::Name))
                .GetString(player.m_nGender));
    if (!line.IsEmpty())
        AddToHistory(CExoLocString(line));
}

} // namespace

// --- The heartbeat warns of low health in a fight.

void CPlayerCreature::UpdateHeartbeatFeedback() {
    // This leaves a beat that is already playing as it is; StopHeartbeatFeedback has to end it.
    if (IsCutsceneRunning() || !IsInCombatMode() || !Gui().IsFadeDone())
        return;
    const float health = GetHealthRatio();
    if (health >= LowHealthRatio)
        return StopHeartbeatFeedback();

    // The cue starts once and then goes on, while its parameter follows the health at each call.
    if (g_pExoSound) {
        if (!m_pHeartbeatCue->IsPlaying())
            g_pExoSound->Play2DCue(m_pHeartbeatCue.get(), "gui_heartbeat");
        g_pExoSound->SetParameter(m_pHeartbeatCue.get(), "health", health);
    }
    // There is a pattern for each tenth of his health.
    StopHeartbeatRumble();
    // The old pattern had to be stopped before this, because its number is overwritten here. A
    // ratio of 0.2 picks FirstHeartbeat + 2.
    m_nHeartbeatRumble = CControllerRumble::FirstHeartbeat + FloatToInt(health * 10);
    if (App().m_pRumble)
        App().m_pRumble->PlayRumblePattern(m_nHeartbeatRumble);
}

void CPlayerCreature::StopHeartbeatFeedback() {
    if (g_pExoSound)
        g_pExoSound->Stop2DCue(m_pHeartbeatCue.get(), true);
    StopHeartbeatRumble();
}

void CPlayerCreature::StopHeartbeatRumble() {
    if (App().m_pRumble)
        App().m_pRumble->StopRumblePattern(m_nHeartbeatRumble);
    m_nHeartbeatRumble = NoRumble;
}

// --- Rewards wait until he is free to look at them.

bool CPlayerCreature::HasPendingRewards() const {
    // A loss of silver is pending too, but a change of alignment alone is not.
    return m_nRewardExperience > 0 || m_nRewardSilver != 0 || !m_lstRewardItems.empty() ||
           !m_lstRewardStyles.empty() || !m_lstLostItems.empty();
}

void CPlayerCreature::DisplayRewards() {
    // A journey would close the pop-up again at once.
    if (Gui().GetPanel(Panel::Store) || Campaign()->IsNewAreaPending())
        return;
    // The two flags are dropped, but the totals and lists stay and are shown by a later call.
    if (IsInCombatMode() || IsCutsceneRunning())
        return ClearRewardStatuses(*this);

    // What a fight has brought was shown while it lasted.
    if (!GetStatus(Status::RewardsToDisplay))
        ShowExperienceAndSilver(*this);
    ShowAlignmentChange(*this);
    ShowItemsAndStyles(*this);
    RecordRewards(*this);

    // The steps above read these totals and lists, so they may be emptied only after them.
    // Otherwise the next call would show the same rewards again.
    m_nRewardExperience = m_nRewardSilver = 0;
    m_lstRewardItems.clear();
    m_lstRewardStyles.clear();
    m_lstLostItems.clear();
    m_cExperienceFloater = {};
    ClearRewardStatuses(*this);
}

void CPlayerCreature::FeedbackLostItem(uint16_t itemId, uint8_t) {
    m_lstLostItems.push_back(itemId);
}
