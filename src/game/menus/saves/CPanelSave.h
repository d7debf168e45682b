#pragma once

// The save screen, a page of the in-game menu. Its first row stands for a new save; what the game saves by
// itself isn't listed.
//
// Every save gets a new name. The one that it overwrites is removed only when the new one is on the disk.

#include "game/hud/Panel.h"
#include "game/menus/saves/CPanelSaveLoad.h"

class CPanelSave : public CPanelSaveLoad {
public:
    static constexpr Panel Type = Panel::Save;

    explicit CPanelSave(CManagerVorlings* manager);
    ~CPanelSave() override;

    void PostCreation() override;

private:
    void LoadGames() override;
    CGuiFilenameButton* MakeRow(const CGuiButton& prototype, const CExoString& folder);
    bool HasNewSaveRow() const;
    // Each of these tells the player when it is false.
    static bool MaySave();
    static bool HasRoom();
    void CreateNewSaveName();

    void OnEnterButton(CGuiControl* row, long value);
    void OnSelectButton(CGuiControl* control, long value);
    void OnSaveGameConfirmation(CGuiControl* control, long value);
    void OnDeleteButton(CGuiControl* control, long value);
    void OnSortButton(CGuiControl* control, long value);

    CGuiButton m_save;
    CGuiButton m_delete;
    CGuiButton m_reverse;
    CGuiButton m_back;
    CGuiLabel m_feedback;
    CGuiLabel m_caption;

    CExoString m_sNewSaveName;
    bool m_bWarnTooMany = true;
};
