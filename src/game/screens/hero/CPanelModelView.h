#pragma once

// The hero, standing in a small room, for the screens about him. There is one view, which those screens
// share: they form a stack, and the topmost says where the view lies. The game stands still meanwhile.

#include "game/app/CGamePause.h"
#include "game/hud/Panel.h"
#include "gui/CGuiPanel.h"
#include "gui/controls/CGui3DSceneView.h"
#include "gui/controls/CGuiLabel.h"
#include "gui/controls/CGuiSlider.h"

class CManagerVorlings;

class CPanelModelView : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::ModelView;
    enum class eCustomModelAnimation { BodyUp = 0, MindUp = 1, SpiritUp = 2, Greet = 3 };

    explicit CPanelModelView(CManagerVorlings* manager);
    ~CPanelModelView() override;

    // By its row in the table of players.
    void SetModel(int row);
    // The running game's hero, by the name of his model.
    void SetModel(const CExoString& name);
    void SetAnimation(eCustomModelAnimation animation);
    void SetBorder(const CExoString& image) { m_LabelBorder.m_Border.m_Params.SetFillImage(image); }
    // Covers a hero who can't be chosen.
    void ShowDisable(bool show) { m_lDisable.m_nFlags.visible = m_disabletext.m_nFlags.visible = show; }

    // The parent that comes to the top has its SetExtent called, in which it places the view. A parent that
    // is deleted leaves the stack by itself.
    void AddParentPanel(CGuiPanel* panel);
    void RemoveParentPanel(CGuiPanel* panel);
    // For a parent that closes. The view goes with the last of them.
    static void Release(CGuiPanel& parent);
    CGuiPanel* GetCurrentParent();
    int FindParent(const CGuiPanel* panel) const;

    void SetExtent(const CGuiExtent& extent) override;
    void Update(float dt) override;
    void Draw(float dt) override;

    // The parents place and show these.
    CGuiLabel m_lLevelUp;
    CGuiLabel m_lAlignment;
    CGuiSlider m_slAlignment;
    // The room follows the hero's alignment. Set this before the view first shows itself.
    bool m_bUseAlignmentRoom = false;

private:
    struct CModelViewData {
        CExoString m_sModelName;
        bool m_bFemale = false;
        float m_fHeightOffset = 0; // of the camera
    };

    static std::optional<CModelViewData> GetModelData(int row);
    void SetOffsetOfModel();
    void LoadRoom();
    void SetupModelInRoom(const CExoString& name);
    void RepositionCamera();
    void ShowModel();
    void KeepIdling();

    CGui3DSceneView m_SceneView;
    CGuiLabel m_LabelBorder;
    CGuiLabel m_lDisable;
    CGuiLabel m_disabletext;
    CGuiLabel m_lDelayCover;
    CGamePause m_GamePause;
    CZypObject* m_pModel = nullptr;
    CRoom* m_pRoom = nullptr;
    CModelViewData m_ModelData;
    bool m_bPlayerModel = false;
    std::vector<SafePointer<CGuiPanel>> m_ParentPanels;
    bool m_bModelPending = false;
    CExoString m_sRoomName;    // empty until the room has been loaded
    float m_fShowDelay = 0.5f; // seconds
};
