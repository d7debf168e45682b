#pragma once

// The panels on the screen: who gets the input, in which order they are drawn, and when they go.
//
// The application has one manager. Each frame it calls HandleInputEvent while the GUI has the input, and Draw
// after the 3D scene. Panels may come and go at any time, also from a handler or while being drawn. The
// manager deletes those that ask for it, and those that are left when it dies. Main thread only.

#include "core/base/CExoArrayList.h"
#include "core/base/CExoString.h"
#include "gui/CGuiMouseInfo.h"
#include "gui/GuiEvents.h"

#include <array>
#include <memory>
#include <vector>

class CGuiLabel;
class CGuiPanel;
class CManagerVorlings;
struct CActionTrigger;

namespace PanelFlag {
enum : int { None = 0, Modal = 1, FullScreenBackground = 2 };
}

class CGuiManager {
public:
    static constexpr std::array<const char*, 5> FULLSCREEN_BGS = {
        "800x600back", "800x600store", "800x600tolvix", "800x600map", "800x600comp"};

    CGuiManager();
    virtual ~CGuiManager();
    CGuiManager(const CGuiManager&) = delete;
    CGuiManager& operator=(const CGuiManager&) = delete;

    // Null while there is none.
    static CGuiManager* Current() { return s_current; }

    // --- What the game's manager adds.
    virtual CManagerVorlings* AsVorlingsManager() { return nullptr; }
    // A panel wants to go: its time is up, or it has no layout. This may only mark it.
    virtual void DeletePanel(CGuiPanel* panel) {}
    // Sees every event of a key or button before any panel does, and before what the pointer does with it.
    virtual void InputEventPassThrough(GuiEvent id, long value) {}
    virtual void ClearSelfDestroyingPanels() {}
    // This panel is drawn over all others.
    virtual CGuiPanel* GetHelpBar() { return nullptr; }

    // --- Panels.
    // Adding a panel that is there already does nothing, unless it was about to be removed: then it stays.
    void AddPanel(CGuiPanel* panel, int flags, GuiSoundChoice sound);
    // The panel isn't deleted.
    bool RemovePanel(CGuiPanel* panel);
    // These two give -1 for a panel that isn't there.
    int GetPosInPanelList(const CGuiPanel* panel) const;
    int GetPosInModalStack(const CGuiPanel* panel) const;
    bool PushModalPanel(CGuiPanel* panel);
    // The panel stays on the screen.
    CGuiPanel* PopModalPanel();
    // These two refuse modal panels.
    void BringPanelToFront(CGuiPanel* panel);
    void SendPanelToBack(CGuiPanel* panel);
    void DetermineNeedToDraw();

    // --- Input.
    // Takes the records of the GUI's input class. The top modal panel gets each event, or else all others do.
    // A button's hold and release reach only panels that got its press.
    void HandleInputEvent(const CActionTrigger* triggers);
    // `panel` may be null.
    bool HitCheckMouse(int x, int y, CGuiPanel** panel);

    // --- Drawing, which also updates the panels. Modal ones are updated twice.
    void Draw(float dt);
    void DrawPCBG(float dt);

    // --- Sounds.
    bool LoadGuiSounds();
    void UnloadGuiSounds() { m_pGuiSounds.clear(); }
    void PlayGuiSound(GuiSound sound);

    static inline CGuiMouseInfo m_MouseInfo;

    int16_t m_nScreenWidth = 0;
    int16_t m_nScreenHeight = 0;
    uint8_t m_nFullScreenBGCount = 0;
    CExoString m_sFullScreenBG = FULLSCREEN_BGS[0];
    CExoArrayList<CGuiPanel*> m_Panels;     // back to front
    CExoArrayList<CGuiPanel*> m_ModalStack; // the last is on top; all are in m_Panels too

private:
    enum class Sweep { KeepDeferred, All };

    bool IsModal(const CGuiPanel* panel) const { return GetPosInModalStack(panel) >= 0; }
    CGuiPanel* TopModalPanel() const;
    // Visits the panels that the list holds now, as far as they are still there at their turn.
    template <class Visit>
    void ForEachPanel(const CExoArrayList<CGuiPanel*>& list, Visit visit) {
        for (CGuiPanel* panel : std::vector(list.begin(), list.end()))
            if (panel && list.Contains(panel))
                visit(*panel);
    }

    void Route(GuiEvent id, long value);
    static void Deliver(CGuiPanel& panel, GuiEvent id, long value);
    void RemoveMarkedPanels(Sweep sweep);

    void DrawAndUpdate(CGuiPanel& panel, bool drawn, float dt);
    void DrawLowerPanels(float dt);

    static inline CGuiManager* s_current = nullptr;

    std::unique_ptr<CGuiLabel> m_pFullScreenBGLabel;
    std::vector<CExoString> m_pGuiSounds;
    std::array<bool, 2> m_pageKeysWereDown{};
};
