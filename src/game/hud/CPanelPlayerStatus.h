#pragma once

// A column of icons that tell the player what has happened. Each blinks when it is added.

#include "game/hud/Panel.h"
#include "gui/CGuiPanel.h"
#include "gui/controls/CGuiLabel.h"

class CManagerVorlings;

enum class PlayerStatus {
    None = 0,
    JournalUpdated = 1,
    TaskCompleted = 2,
    Cutscene = 4,
    Paused = 5, // has no icon
    LevelUp = 6,
    Money = 7,
    Good = 8,
    Evil = 9,
};
using ePlayerStatus = PlayerStatus;

struct CPlayerStatusData {
    PlayerStatus m_nStatus = PlayerStatus::None;
    CGuiLabel m_Icon;
    uint64_t m_nExpireTime = UINT64_MAX; // microseconds of real time
};

class CPanelPlayerStatus : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::PlayerStatus;
    static constexpr float UntilRemoved = 0;

    explicit CPanelPlayerStatus(CManagerVorlings* manager);

    // The amount stands beside the icon of money. Without a picture the status has its own.
    void AddStatus(PlayerStatus status, float seconds = UntilRemoved, int amount = 0,
                   const char* icon = nullptr);
    void RemoveStatus(PlayerStatus status) { RemoveStatusAtIndex(GetIndexOfStatus(status)); }
    bool IsStatusActive(PlayerStatus status) const { return GetIndexOfStatus(status) >= 0; }
    // -1 when it isn't shown.
    int GetIndexOfStatus(PlayerStatus status) const;
    bool GetExtentOfStatusIcon(PlayerStatus status, CGuiExtent* extent) const;

    void Draw(float dt) override;

private:
    CPlayerStatusData& AddIcon(PlayerStatus status, const char* icon, int top);
    void AddStandardStatus(PlayerStatus status, float seconds, const char* icon);
    void AddFarRightStatus(PlayerStatus status);
    void RemoveStatusAtIndex(int index);
    void UpdateListToTime(uint64_t now);
    void RepositionLabels();
    void InitMoneyText(int amount);
    void PositionMoneyText();
    void SetMoneyTextExtent(const CGuiExtent& extent);

    CGuiLabel m_lMoneyText;
    CGuiLabel m_lMoneyTextShadow;
    std::vector<std::unique_ptr<CPlayerStatusData>> m_entries; // from the top
    bool m_hasGaps = false;
};
