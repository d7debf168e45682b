#pragma once

// The game's GUI manager: makes, finds and deletes panels by their type, hides the HUD, and fades the screen.
//
// There is at most one panel of each type. A panel class names its type as `static constexpr Panel Type`, and
// has a row in PanelKinds.cpp. Deleting only marks a panel, so a handler may delete its own; it counts as
// gone at once. A panel that has work to do before it goes overrides SetToBeDeleted. Main thread only.

#include "game/hud/Panel.h"
#include "gui/CGuiManager.h"
#include "gui/CGuiPanel.h"

#include <optional>

class CGuiChapterScreen;
class CGuiFade;
class CGuiKeyBoard;
class CInputTypeManager;
class CPanelCombatStyleSelector1;
class CPanelCurrentSelectedObject;
class CPanelDebug;
class CPanelMessage;
class CPanelMGInGameStats;
class CPanelScoreBoard;
class CPanelSplashScreens;
class CPanelStyleLevelUp;
struct ChapterCard;
struct SceneValues;

// Why the HUD is hidden. Each is a bit.
enum class HudHiding : uint32_t { InGameMenu = 1, Cutscene = 2, Store = 4, CombatGui = 0x20 };

enum FadeDirection : bool { FadeOut = false, FadeIn = true };

// The colours of changed and unchanged values on the character's screens.
inline constexpr Vector vYellow{0.75f, 0.55f, 0.01f};
inline constexpr Vector vWhite{0.91f, 0.91f, 0.91f};

// A panel without a type, which the manager keeps by name. It reads null once that panel is on its way out.
template <class T>
class KeptPanel {
public:
    KeptPanel() = default;
    KeptPanel& operator=(T* panel) {
        m_typed = panel;
        m_panel = panel;
        return *this;
    }

    CGuiPanel* AsPanel() const {
        return m_panel && m_panel->m_nState.removal != CGuiPanel::DELETE_ME ? m_panel.Get() : nullptr;
    }
    T* Get() const { return AsPanel() ? m_typed : nullptr; }
    operator T*() const { return Get(); }
    T* operator->() const { return Get(); }

    // Marks the panel for deletion, if there is one.
    void Close() {
        if (CGuiPanel* panel = AsPanel())
            panel->SetToBeDeleted(CGuiPanel::AfterEvent);
    }

private:
    T* m_typed = nullptr;
    SafePointer<CGuiPanel> m_panel;
};

class CManagerVorlings : public CGuiManager {
public:
    static constexpr int ScreenWidth = 640;
    static constexpr int ScreenHeight = 480;

    // Also installs the hooks of the GUI library, and makes the stores of floaties.
    CManagerVorlings();
    ~CManagerVorlings() override;

    // --- Panels by type.
    // A panel that is there already stays, and no longer ends by itself. Only the main menu and the loading
    // screen take an argument.
    void NewPanel(Panel type, unsigned argument = 0);
    // Null when there is none.
    CGuiPanel* GetPanel(Panel type) const;
    void DeletePanel(Panel type);
    // Also takes a panel without a type.
    void DeletePanel(CGuiPanel* panel) override;
    // Makes this the panel of its type, or null for none, and gives the one before, which stays open.
    CGuiPanel* ExchangePanel(Panel type, CGuiPanel* panel);

    template <class T>
    T* Find() const {
        return static_cast<T*>(GetPanel(T::Type));
    }
    // NewPanel, then Find.
    template <class T>
    T* Open(unsigned argument = 0) {
        NewPanel(T::Type, argument);
        return Find<T>();
    }
    // Makes and adds a panel that has no type. The manager owns it.
    template <class T, class... Arguments>
    T* Add(int flags, Arguments&&... arguments) {
        T* panel = new T(this, std::forward<Arguments>(arguments)...);
        AddPanel(panel, flags, WithSound);
        return panel;
    }

    // Deletes at once all that belongs to the state before a reboot. The loading screen and the fade stay,
    // and so do the chapter's cards, which a script may show just before it changes the area.
    void ClearPanelsTransition();

    // Puts the panels through which the story is told below all other modal ones: the fade lowest, and then a
    // talk's replies. What lies under another can't be answered, and may yet hold the game for ever.
    void KeepDialogsInFront();

    // --- The HUD.
    // Makes what is missing of the HUD for an area that has become active. The minimap isn't a part of this.
    void CreateAreaHud();
    void ShowAllInGameGUIs(bool show, HudHiding reason);
    void SetHelpBarText(uint32_t strRef);
    void SetHelpBarText(const CExoString& text);
    // Once in each frame of play: a paused one tells how to go on, and how to leave.
    void ShowPauseHelp(bool paused);

    // --- Screens that scripts open.
    // A card waits behind those that are there; only the first chooses the layout.
    void ShowChapterScreen(const ChapterCard& card, const CResRef& layout);
    // Not during a fight.
    void ShowWorldMap(const CExoString& destination);

    // A screen that shows a 3D scene of its own changes what all scenes share, such as grass and wind. It
    // calls these when it opens and closes.
    void SaveGameScene();
    void RestoreGameScene();

    // --- The fade of the whole screen. The GUI has the input until the screen has faded in again.
    void SetFade(FadeDirection direction, float delay, float duration, Vector color);
    bool IsFadeDone() const;
    void EndFade();
    // Shortens a fade-in that still runs, and lets the game have the input meanwhile.
    void HurryFadeIn(float duration);

    CManagerVorlings* AsVorlingsManager() override { return this; }
    void InputEventPassThrough(GuiEvent id, long value) override;
    CGuiPanel* GetHelpBar() override { return GetPanel(Panel::HelpBar); }

    KeptPanel<CGuiFade> m_pFade;
    KeptPanel<CGuiKeyBoard> m_pKeyboard;
    KeptPanel<CGuiChapterScreen> m_pChapterScreen;
    KeptPanel<CPanelSplashScreens> m_pSplashScreens;
    KeptPanel<CPanelCurrentSelectedObject> m_pSelectedObject;
    KeptPanel<CPanelCombatStyleSelector1> m_pStyleSelector;
    KeptPanel<CPanelStyleLevelUp> m_pStyleLevelUp;
    KeptPanel<CPanelScoreBoard> m_pScoreBoard;
    KeptPanel<CPanelDebug> m_pDebugPanel;
    KeptPanel<CPanelMessage> m_pMessages;
    KeptPanel<CPanelMGInGameStats> m_pMiniGameStats;

    // A game is running, as opposed to the front end. The application keeps this.
    bool m_bInGame = false;

private:
    void AfterOpening(Panel type, CGuiPanel& panel, unsigned argument);
    void ShowInGameMenuAlone(bool alone);
    void UpdateHudVisibility();
    Panel TypeOf(const CGuiPanel* panel) const;
    void DestroyNow(CGuiPanel* panel);

    std::array<SafePointer<CGuiPanel>, static_cast<size_t>(Panel::None)> m_pPanelTable;
    std::unique_ptr<CInputTypeManager> m_pFadeInputGrab;
    uint32_t m_nHideReasons = 0;
    SafePointer<CGuiPanel> m_pauseHelp;
    std::unique_ptr<SceneValues> m_savedScene;
};
