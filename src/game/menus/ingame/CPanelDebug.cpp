/*
 * Shows a menu of two levels read from INI files, one page at a time. The constructor collects the
 * pages, and LoadPanel reads the entries of the page at m_nPage and fills the list with a button
 * for each. A choice finds its command by the index of the selected row, so the list and m_entries
 * must keep the same order. Closing the panel restores the pause state found when it was made.
 */
#include "game/menus/ingame/CPanelDebug.h"

#include "core/base/CIniParser.h"
#include "core/base/Log.h"
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/Captions.h"
#include "gui/controls/CGuiButton.h"

// The pause state is noted here, so the opener has to pause the game after making the panel.
// Otherwise closing it would leave the game paused.
CPanelDebug::CPanelDebug(CManagerVorlings* manager, const char* file)
    : CGuiPanel(manager)
    , m_pages(ReadSections(file ? file : "OVERRIDE4:debugpanel", "file"))
    , m_nWasPaused(App().m_bGamePaused)
    , m_bNoPausePanel(!manager->GetPanel(Panel::Paused)) {
    StartLoadFromLayout("debugpanel");
    InitControl(m_legend, "lLegend");
    InitControl(m_title, "lTitle");
    InitControl(m_choices, "lsChoices");
    StopLoadFromLayout();
    AddEvent({GuiEvent::Back, GuiEvent::MenuBack}, this, &CPanelDebug::OnBackButton);
    AddEvent(GuiEvent::Accept, this, &CPanelDebug::OnTrueButton);
    AddEvent(GuiEvent::Delete, this, &CPanelDebug::OnFalseButton);
    AddEvent(GuiEvent::LeftTrigger, this, &CPanelDebug::OnLeft);
    AddEvent(GuiEvent::RightTrigger, this, &CPanelDebug::OnRight);
    BindClick(m_title, this, &CPanelDebug::OnRight);
    BindClick(m_legend, this, &CPanelDebug::OnBackButton);
    SetActiveControl(&m_choices, Silently);
    m_bGrabInput = true;
    GrabInput();

    // A section without the key "file" has come back with an empty value and is no page. If none
    // is left, m_pages has no element for m_nPage to index, hence the check below.
    std::erase_if(m_pages, [](const Section& page) { return page.value.IsEmpty(); });
    if (!m_pages.empty())
        LoadPanel();
}

// The parser finds a section by any part of its name, so the lines are read in turn instead.
std::vector<CPanelDebug::Section> CPanelDebug::ReadSections(const CExoString& file, const char* key) {
    CIniParser parser;
    std::vector<Section> sections;
    for (const char* line = parser.GetLine(parser.LoadFile(file.CStr())); line;
         line = parser.GetNextLine(line)) {
        if (*line != '[')
            continue;
        // Takes what stands between the brackets, so "[Items]" gives "Items". Without a closing
        // bracket the rest of the text counts as the name.
        const std::string name(line + 1, std::strcspn(line + 1, "]"));
        const char* value = parser.FindEntry(parser.GetNextLine(line), key, true);
        // A section without the key is kept with an empty value. The constructor drops such pages,
        // but an entry like this still gets its row.
        if (!name.empty())
            sections.push_back({name.c_str(), value ? value : ""});
    }
    return sections;
}

void CPanelDebug::LoadPanel() {
    constexpr int RowHeight = 25, FrameSize = 4;
    const auto* prototype = m_choices.GetProtoItem<CGuiButton>();
    if (!prototype)
        return;
    const Section& page = m_pages[m_nPage];
    m_title.m_Text.m_Params.SetText(page.name);
    // Replaces the entries of the page before, so a reference into m_entries doesn't outlast a
    // turn of the page.
    m_entries = ReadSections("OVERRIDE4:" + page.value, "command");

    CGuiBorderParams hilight = prototype->m_Hilight.m_Params;
    hilight.SetCornerImage("ui_reddrk");
    hilight.SetEdgeImage("ui_reddrk");
    hilight.m_nDimension = FrameSize;
    std::vector<CGuiControl*> rows;
    for (const Section& entry : m_entries) {
        auto* row = new CGuiButton;
        row->Initialize({0, 0, prototype->m_Extent.width, RowHeight}, prototype->m_Text.m_Params,
                        prototype->m_Border.m_Params, hilight);
        row->m_Text.m_Params.SetText(entry.name);
        row->AddEvent(GuiEvent::Click, this, &CPanelDebug::OnTrueButton);
        rows.push_back(row);
    }
    m_choices.AddControls(rows, {});
    m_choices.SetSelectedControl(0, Silently);
}

void CPanelDebug::TurnPage(int direction, long value) {
    const int count = static_cast<int>(m_pages.size());
    if (!IsPress(value) || count == 0)
        return;
    // Adding the count keeps the left operand from going negative. Of three pages, going back from
    // 0 gives (0 - 1 + 3) % 3 = 2, and going on from 2 gives 6 % 3 = 0.
    m_nPage = (m_nPage + direction + count) % count;
    LoadPanel();
}

void CPanelDebug::Choose(bool on, long value) {
    if (IsPress(value) && m_choices.GetSelectedControl()) {
        const Section& entry = m_entries[m_choices.m_nSelected];
        // For an entry that is no switch, accepting and deleting do the same: the command is
        // logged bare.
        const bool isSwitch = std::strstr(entry.name.CStr(), "t/f");
        LogLine("Debug command: %s%s\n", entry.value.CStr(), !isSwitch ? "" : on ? " 1" : " 0");
    }
    // Closes the menu even if no row was selected. The value is passed on because OnBackButton
    // ignores what isn't a press.
    OnBackButton(nullptr, value);
}

void CPanelDebug::OnBackButton(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    Gui().DeletePanel(this);
    App().SetGamePaused(m_nWasPaused, m_bNoPausePanel);
}
