/*
 * Gives the new game screens their common handling of the hero's model view, the captions and the
 * help bar. A screen that has called GrabModelView keeps the view fitted to its own extent while
 * it is the current parent, and releases it when it is removed. Removal also wakes the screen that
 * remains, so that its help text returns.
 */
#include "game/menus/newgame/NewGameScreen.h"

#include "engine/backend/RenderSettings.h"
#include "game/Game.h"
#include "game/combat/styles/StyleColumns.h"
#include "game/hud/CManagerVorlings.h"
#include "game/screens/hero/CPanelModelView.h"
#include "game/world/TableRow.h"
#include "gui/controls/CGuiProgressBar.h"

uint32_t NameOfStyle(int style) {
    return TableRow(RulesTable::Styles, style).Int(StyleColumn::Name);
}

uint32_t DescriptionOfStyle(int style) {
    return TableRow(RulesTable::Styles, style).Int(StyleColumn::Description);
}

NewGameScreen::NewGameScreen(CManagerVorlings* manager)
    : CGuiPanel(manager) {}

CPanelModelView* NewGameScreen::GrabModelView() {
    auto* view = Gui().Open<CPanelModelView>();
    if (view)
        view->AddParentPanel(this);
    return view;
}

void NewGameScreen::SetExtent(const CGuiExtent& extent) {
    CGuiPanel::SetExtent(extent);
    PlaceModelView();
}

void NewGameScreen::PlaceModelView() {
    constexpr int ViewTop = -16;
    auto* view = Gui().Find<CPanelModelView>();
    if (view && view->GetCurrentParent() == this)
        view->SetExtent({0, ViewTop, m_Extent.left, m_Extent.height});
}

void NewGameScreen::SetToBeDeleted(RemovalTime time) {
    CPanelModelView::Release(*this);
    // Comes before the search, which must not find this screen as one that stays.
    CGuiPanel::SetToBeDeleted(time);

    // The help bar speaks of the screen that comes out again.
    NewGameScreen* next = nullptr;
    // The last match in the list wins.
    for (CGuiPanel* panel : Gui().m_Panels)
        if (auto* screen = dynamic_cast<NewGameScreen*>(panel); screen && screen->m_nState.removal == KEEP_ME)
            next = screen;
    // A repeated FocusIn makes that screen's own handler set the help text again.
    if (next && next->m_pActiveControl)
        next->m_pActiveControl->HandleInputEvent(GuiEvent::FocusIn, GuiPress);
}

CGuiLabel& NewGameScreen::InitCaption(const CExoString& tag) {
    // The list holds pointers, so the returned reference stays valid when more captions are added.
    CGuiLabel& label = *m_captions.emplace_back(std::make_unique<CGuiLabel>())->AsLabel();
    InitControl(label, tag);
    return label;
}

void NewGameScreen::InitCaptions(std::initializer_list<const char*> tags) {
    for (const char* tag : tags)
        InitCaption(tag);
}

void NewGameScreen::InitBar(CGuiProgressBar& bar, const CExoString& tag) {
    InitControl(bar, tag);
    // Needs the extent that InitControl has just read. Whole tiles are given up only along the
    // direction in which the bar fills.
    const bool upright = bar.m_Extent.height > bar.m_Extent.width;
    for (CGuiBorder* border : {&bar.m_Border, &bar.m_Progress})
        (upright ? border->m_Params.m_bRoundTilesY : border->m_Params.m_bRoundTilesX) = false;
}

void NewGameScreen::DrawWithoutFrameEffects(float dt) {
    // A global switch, so the old value has to be put back for whatever is drawn next.
    const int32_t before = std::exchange(doframebuffer, 0);
    CGuiPanel::Draw(dt);
    doframebuffer = before;
}
