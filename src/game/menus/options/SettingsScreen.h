#pragma once

// What the screens of settings share: rows of a name and a value, arrows beside the value that has the focus,
// and the buttons to accept, to cancel and for the defaults. The game stands still meanwhile.
//
// The list of names keeps the focus for both lists. Edits stay in the screen until they are accepted, and
// leaving without that asks first. In the front end the screen opens the one that it came from again.

#include "game/app/CGamePause.h"
#include "game/hud/Panel.h"
#include "gui/CGuiPanel.h"
#include "gui/controls/CGuiButton.h"
#include "gui/controls/CGuiLabel.h"
#include "gui/controls/CGuiListBox.h"

class CManagerVorlings;
class CPanelConfirmation;

namespace OptionText {
enum : uint32_t {
    On = 147,
    Off = 148,
    Yes = 35200,
    No = 35201,
    DiscardQuestion = 130231,

    CancelHelp = 130084,
    DefaultsHelp = 130094,
    DiscardHelp = 130095,
    AcceptHelp = 130114,
    ResetHelp = 130115,
    RestoreHelp = 130117,
    ChangeHelp = 130118,
};
}

// A message box whose buttons say yes and no.
CPanelConfirmation& AskYesOrNo(uint32_t question);
CPanelConfirmation& AskYesOrNo(const CExoString& question);

class SettingsScreen : public CGuiPanel {
public:
    void SetToBeDeleted(RemovalTime time) override;

protected:
    struct Tags {
        const char* layout;
        const char* values;
        const char* names = "ListBoxLabels";
        const char* title = "TitleLabel";
        const char* defaults = "ButtonDefault";
        const char* arrowLeft = "ArrowLeft";
        const char* arrowRight = "ArrowRight";
    };
    struct ButtonTexts {
        uint32_t accept, cancel, defaults;
    };
    enum class Help { InDescription, InHelpBar };
    static constexpr int RowHeight = 25, HighRowHeight = 30;
    // Where the rows of some screens make the lists grow, and what lies below them move.
    static constexpr int RoomForRows = 48;

    // Starts to load the layout. The derived screen adds its own controls, and stops the loading.
    SettingsScreen(CManagerVorlings* manager, const Tags& tags, Help help, const ButtonTexts& buttonTexts);

    void LoadDescriptionAndLegend();
    void MakeRoomForRows();
    // Adds a cell like the list's prototype. Null when that is of another kind.
    template <class Cell>
    Cell* AddCell(CGuiListBox& list, int height) {
        const Cell* prototype = list.GetProtoItem<Cell>();
        if (!prototype)
            return nullptr;
        auto* cell = new Cell;
        cell->Initialize({0, 0, list.m_InnerExtent.width, height}, prototype);
        AddCell(list, cell);
        return cell;
    }
    void AddCell(CGuiListBox& list, CGuiControl* cell);
    void AddName(uint32_t name, int height);
    void ShowRows();
    // These do nothing for a cell that the layout couldn't give.
    void SetValueText(int row, uint32_t strRef);
    void SetValueText(int row, const CExoString& text);
    void Describe(uint32_t strRef) { m_description.m_Text.m_Params.SetStrRef(strRef); }

    // The direction is 1 or -1. `held` tells a repeat from a press.
    virtual void Adjust(int row, int direction, bool held) = 0;
    virtual void OnEnterRow(int row) = 0;
    virtual void ShowDefaults() = 0;
    virtual bool HasChanges() const = 0;
    virtual void WriteOptions() = 0;
    virtual bool MayAccept() { return true; }
    virtual void UndoPreviews() {}
    // In the panel. Nothing for a row without arrows.
    virtual std::optional<CGuiExtent> PlaceOfValue(int row);

    void OnEnter(CGuiControl* control, long value);
    void OnDefault(CGuiControl* control, long value);
    void OnBackButton(CGuiControl* control, long value);

    CGuiLabel m_title;
    CGuiLabel m_description;
    CGuiLabel m_legend;
    CGuiListBox m_names;
    CGuiListBox m_values;
    CGuiButton m_accept;
    CGuiButton m_cancel;
    CGuiButton m_defaults;
    CGuiLabel m_arrowLeft;
    CGuiLabel m_arrowRight;
    CGuiButton* m_belowRows = &m_accept; // where the focus goes from the last row
    // Up and down lead from button to button first, where the layout or the screen has linked them.
    bool m_hasButtonColumns = false;
    Panel m_returnPanel = Panel::Options;
    GuiSound m_acceptSound = GuiSound::None;

private:
    void EnterRow(int row);
    void EnterButton(const CGuiControl& button);
    void PlaceArrows(const std::optional<CGuiExtent>& value);
    void OnListUp(CGuiControl* control, long value) { MoveFocus(GuiDirection::Up, value); }
    void OnListDown(CGuiControl* control, long value) { MoveFocus(GuiDirection::Down, value); }
    void MoveFocus(GuiDirection direction, long value);
    void OnLeft(CGuiControl* control, long value) { Step(-1, value); }
    void OnRight(CGuiControl* control, long value) { Step(1, value); }
    void Step(int direction, long value);
    void OnAccept(CGuiControl* control, long value);
    void OnExitNoSave(CGuiControl* control, long value);
    void Leave();

    CGamePause m_pause;
    const Help m_help;
    const ButtonTexts m_buttonTexts;
    std::vector<CGuiControl*> m_newNames, m_newValues;
    bool m_entering = false; // a row; selecting its other cell must not enter it again
};
