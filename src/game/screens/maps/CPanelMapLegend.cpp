/*
 * Fills the legend once, at construction, by pairing numbered controls of the layout with rows of
 * the map note table. Row 3, for example, supplies the picture for lIcon3 and the text for lName3.
 * Both ways of backing out end in the same handler, which deletes the panel.
 */
#include "game/screens/maps/CPanelMapLegend.h"

#include "core/base/FormatText.h"
#include "game/Game.h"
#include "game/hud/CManagerVorlings.h"
#include "game/world/TableRow.h"

namespace {

enum class NoteColumn { Icon = 1, Name = 2 };

} // namespace

CPanelMapLegend::CPanelMapLegend(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    StartLoadFromLayout("wqk_maplegend");
    InitControl(m_Title, "lTitle");
    InitControl(m_BackButton, "ButtonBack");
    m_BackButton.AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &CPanelMapLegend::OnBackButton);
    AddEvent({GuiEvent::Back, GuiEvent::RightButtonDown}, this, &CPanelMapLegend::OnBackButton);
    SetActiveControl(&m_BackButton, Silently);

    for (int index = 0; index < Rows; ++index) {
        InitControl(m_Icons[index], FormatText("lIcon%d", index));
        InitControl(m_Names[index], FormatText("lName%d", index));
        const TableRow note(RulesTable::MapNotes, index);
        // A row without a picture of its own gets the general note icon, so no line of the legend
        // relies on the table being complete there.
        m_Icons[index].m_Border.m_Params.SetFillImage(note.Has(NoteColumn::Icon) ? note.Text(NoteColumn::Icon)
                                                                                 : "ui_mapnote");
        m_Names[index].m_Text.m_Params.SetStrRef(note.Int(NoteColumn::Name));
    }
    StopLoadFromLayout();
}

void CPanelMapLegend::OnBackButton(CGuiControl*, long value) {
    if (IsPositive(value))
        Gui().DeletePanel(this);
}
