/*
 * Fills a list of text rows once, when the screen opens, and then only scrolls it. The focus is
 * put on the back button, so the panel catches the direction and page events itself and hands them
 * to the list. Later changes to the hero's statistics don't show until the screen is opened again.
 */
#include "game/screens/hero/CPanelCharacterProgress.h"

#include "game/Game.h"
#include "game/combat/styles/CStyleDescriptor.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/player/CPlayerCreature.h"
#include "game/player/Gains.h"
#include "game/screens/styles/HeroStyles.h"

namespace {

constexpr uint32_t KillsText = 5304, FavouriteStyleText = 44905;
constexpr int RowHeight = 22;
constexpr float RepeatSeconds = 0.25f;

} // namespace

CPanelCharacterProgress::CPanelCharacterProgress(CManagerVorlings* manager)
    : CExplainedPanel(manager) {
    using Self = CPanelCharacterProgress;
    StartLoadFromLayout("wqk_char_prog");
    m_captions.Load(*this, {"LabelTitle", "LabelLegend"});
    InitControl(m_ListBoxMain, "ListBoxMain");
    InitButton(m_ButtonBack, "ButtonBack", BackHelpText, &Self::OnBackButton);
    StopLoadFromLayout();
    AddEvent({GuiEvent::Back, GuiEvent::RightButtonDown}, this, &Self::OnBackButton);
    AddEvent({GuiEvent::Up, GuiEvent::RightStickUp}, this, &Self::PassToList<GuiEvent::Up>);
    AddEvent({GuiEvent::Down, GuiEvent::RightStickDown}, this, &Self::PassToList<GuiEvent::Down>);
    AddEvent(GuiEvent::PageUp, this, &Self::PassToList<GuiEvent::PageUp>);
    AddEvent(GuiEvent::PageDown, this, &Self::PassToList<GuiEvent::PageDown>);

    SetActiveControl(&m_ButtonBack, Silently);
    // The rows copy the look of the layout's button, so without that prototype, or without a hero,
    // the list stays empty.
    if (const CGuiButton* prototype = m_ListBoxMain.GetProtoItem<CGuiButton>(); prototype && Player())
        FillList(*Player(), *prototype);
    // The first repeat and the later ones get the same interval, a quarter of a second.
    m_ListBoxMain.m_fRepeatInterval = m_ListBoxMain.m_fRepeatIntervalInit = RepeatSeconds;
}

void CPanelCharacterProgress::FillList(CPlayerCreature& player, const CGuiButton& prototype) {
    CGuiExtent extent = prototype.m_Extent;
    // Rows take the prototype's place and width, but not its height.
    extent.height = RowHeight;
    std::vector<CGuiControl*> rows;
    // Returns the new row's text settings so that the caller can restyle them. The reference
    // belongs to the row itself, and so survives the growth of the vector.
    const auto addRow = [&](const CExoString& text) -> CGuiTextParams& {
        auto* row = new CGuiButton;
        rows.push_back(row);
        row->Initialize(extent, &prototype);
        row->m_Text.m_Params.SetText(text);
        return row->m_Text.m_Params;
    };

    addRow(TextWithNumber(KillsText, player.m_cPlayerStats.m_nKills));
    for (const CStatEntry& entry : player.m_cPlayerStats.m_lstEntries)
        addRow(TextWithNumber(entry.m_nStrRef, entry.m_nValue));

    // The first pass asks for the favourite among all schools, and the others for one school each.
    for (int school = CPlayerCreature::AnySchool; school < RowCount(RulesTable::StyleSchools); ++school) {
        const CStyleDescriptor* style = player.GetMostPopularStyleDescriptor(school);
        const TableRow row(RulesTable::StyleSchools, school);
        // A school is left out if no style was found for it, or if its table row has no caption.
        // The pass for all schools needs no caption there, because the general text below stands
        // in.
        if (!style || (school != CPlayerCreature::AnySchool && !row.Has(SchoolColumn::FavouriteCaption)))
            continue;
        addRow(FetchText(row.Int(SchoolColumn::FavouriteCaption, FavouriteStyleText)));
        CGuiTextParams& name = addRow(FetchText(style->m_nNameRef));
        // The name gets its own row under the caption, set apart by colour and centring.
        name.SetColor(vYellow);
        name.SetAlignment(TextAlignment::Centre | TextAlignment::Middle);
    }
    m_ListBoxMain.AddControls(rows, {});
}

void CPanelCharacterProgress::OnBackButton(CGuiControl*, long value) {
    if (IsPress(value))
        Gui().DeletePanel(Type);
}
