/*
 * Closes the list of areas on either answer and differs only in what it leaves on the world map.
 * Accepting keeps the map's current selection, while backing out first puts the selection back to
 * the area in m_nArea.
 */
#include "game/screens/maps/CPanelAreaSelect.h"

#include "game/Game.h"
#include "game/hud/CManagerVorlings.h"
#include "game/screens/maps/CPanelWorldMap.h"

CPanelAreaSelect::CPanelAreaSelect(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    StartLoadFromLayout("selectarea");
    InitControl(m_LabelTitle, "LabelTitle");
    InitControl(m_ListAreas, "ListboxAreas");
    InitControl(m_LabelBtnA, "LabelBtnA");
    InitControl(m_LabelBtnAText, "LabelBtnAText");
    InitControl(m_LabelBtnB, "LabelBtnB");
    InitControl(m_LabelBtnBText, "LabelBtnBText");
    AddEvent({GuiEvent::Accept, GuiEvent::LeftButtonUp}, this, &CPanelAreaSelect::OnA);
    AddEvent({GuiEvent::Back, GuiEvent::RightButtonDown}, this, &CPanelAreaSelect::OnB);
    StopLoadFromLayout();
    SetActiveControl(&m_ListAreas, Silently);
}

void CPanelAreaSelect::OnA(CGuiControl*, long) {
    Gui().DeletePanel(Type);
}

void CPanelAreaSelect::OnB(CGuiControl*, long) {
    // With the world map already gone there is nothing to put back, and the list just closes.
    if (auto* map = Gui().Find<CPanelWorldMap>())
        map->SetToArea(m_nArea);
    Gui().DeletePanel(Type);
}
