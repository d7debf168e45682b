/*
 * Runs the list, picture and focus of a screen of saves, and deletes or uploads the selected one.
 * A derived constructor calls InitFocusStops, LinkFocusStops and InitCloudButton in this order, as
 * each builds on what the one before left in m_focusStops. Deleting and uploading take two steps:
 * the press stores the folder in m_sSaveName and asks, and the confirmation acts on that name, not
 * on the selection. After a deletion or a successful upload, LoadGames of the derived class builds
 * the list anew.
 */
#include "game/menus/saves/CPanelSaveLoad.h"

#include "engine/backend/Zyphra.h"
#include "engine/textures/CZypTexture.h"
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/app/CVorTlkTable.h"
#include "game/campaign/saves/SaveList.h"
#include "game/campaign/saves/SaveStore.h"
#include "game/campaign/saves/StagedFolder.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/hud/boxes/CPanelConfirmation.h"
#include "game/loading/CPanelLoadingScreen.h"
#include "game/loading/LoadingScreen.h"
#include "platform/services/CloudSaves.h"

#include <set>

namespace {

constexpr uint32_t DeleteQuestion = 119, CloudQuestion = 900001, CloudHelp = 130720, CloudFailedText = 130721;

constexpr const char* PreviewTexture = "SaveImage";

bool TakesFocus(const CGuiControl& control) {
    return control.m_nFlags.visible && !control.m_nFlags.ignoresMouse;
}

// Both directions are set together, so a step to the right can be undone by one to the left.
void LinkToRight(CGuiNavigable& left, CGuiNavigable& right) {
    left.SetMoveToControl(GuiDirection::Right, &right);
    right.SetMoveToControl(GuiDirection::Left, &left);
}

} // namespace

CPanelSaveLoad::CPanelSaveLoad(CManagerVorlings* manager, const CResRef& layout, uint32_t usualHelp)
    : CGuiPanel(manager)
    , m_usualHelp(usualHelp) {
    // The loading stays open at the end of this constructor. The derived one binds its own
    // controls and then ends it.
    StartLoadFromLayout(layout);
    InitControl(m_GameList, "ListboxGames");
    InitControl(m_Picture, "LabelPicture");
    InitControl(m_legend, "Llegend");
    m_GameList.SetClickSelectItems(true);

    AddEvent(GuiEvent::Up, this, &CPanelSaveLoad::OnListUp);
    AddEvent(GuiEvent::Down, this, &CPanelSaveLoad::OnListDown);
    AddEvent(GuiEvent::PageUp, this, &CPanelSaveLoad::OnPageUp);
    AddEvent(GuiEvent::PageDown, this, &CPanelSaveLoad::OnPageDown);
    AddEvent(GuiEvent::Left, this, &CPanelSaveLoad::OnLeft);
    AddEvent(GuiEvent::Right, this, &CPanelSaveLoad::OnRight);
}

void CPanelSaveLoad::Update(float dt) {
    // Nothing here is told when the selection changes, so the button is brought up to date with
    // every update.
    ShowHideCloudButton();
    CGuiPanel::Update(dt);
}

// The screen lives until the frame is drawn, and mustn't act on another press meanwhile.
void CPanelSaveLoad::SetToBeDeleted(RemovalTime time) {
    SetVisible(false);
    // Hiding alone isn't enough, since with this flag set a hidden panel would still get input.
    m_bReceiveInputWhenHidden = false;
    CGuiPanel::SetToBeDeleted(time);
}

// Each call replaces the last value, so it belongs right before the message that uses it.
void CPanelSaveLoad::SetMessageToken(const CExoString& value) {
    App().m_pTalkTable->SetCustomToken(0, value);
}

// --- The list and the focus.

void CPanelSaveLoad::ShowRows(const std::vector<CGuiControl*>& rows) {
    m_GameList.AddControls(rows, {.prune = true});
    // Callers that want another row selected, as after sorting or deleting, must set it after
    // this.
    m_GameList.SetSelectedControl(0, Silently);
}

void CPanelSaveLoad::MoveInList(GuiEvent id, long value) {
    // The list gets the event by hand, whichever control has the focus, and nothing else is to
    // handle it as well.
    ConsumeEvent();
    m_GameList.HandleInputEvent(id, value);
}

void CPanelSaveLoad::InitFocusStops(std::initializer_list<FocusStop> stops) {
    for (const FocusStop& stop : stops)
        AddFocusStop(stop);
}

void CPanelSaveLoad::LinkFocusStops() {
    // Starting with the last stop closes the ring: for stops A, B and C this links C to A, A to B
    // and B to C. There must be at least one stop.
    CGuiNavigable* before = m_focusStops.back().control;
    for (const FocusStop& stop : m_focusStops)
        LinkToRight(*std::exchange(before, stop.control), *stop.control);
}

void CPanelSaveLoad::AddFocusStop(const FocusStop& stop) {
    stop.control->AddEvent(GuiEvent::FocusIn, this, &CPanelSaveLoad::OnEnter);
    stop.control->AddEvent(GuiEvent::FocusOut, this, &CPanelSaveLoad::OnExit);
    m_focusStops.push_back(stop);
}

// Buttons that can't be used now are passed over like hidden ones, which may lead in a circle.
void CPanelSaveLoad::MoveFocus(GuiDirection direction) {
    std::set<CGuiControl*> passed;
    CGuiControl* next = m_pActiveControl;
    // The walk ends where a link is missing or at a control that it has met before, so a ring in
    // which nothing takes the focus can't hold it forever. While the cloud button is hidden, a
    // step right from the stop before it goes on to the one after it.
    while (next && passed.insert(next).second) {
        next = next->AsNavigable() ? next->AsNavigable()->GetMoveToControl(direction) : nullptr;
        if (next && TakesFocus(*next))
            return SetActiveControl(next, WithSound);
    }
}

void CPanelSaveLoad::OnLeft(CGuiControl*, long value) {
    ConsumeEvent();
    if (IsStep(value))
        MoveFocus(GuiDirection::Left);
}

void CPanelSaveLoad::OnRight(CGuiControl*, long value) {
    ConsumeEvent();
    if (IsStep(value))
        MoveFocus(GuiDirection::Right);
}

void CPanelSaveLoad::OnEnter(CGuiControl* control, long) {
    // The search can't miss, because only AddFocusStop binds this handler, and it also puts the
    // control in the list.
    Gui().SetHelpBarText(std::ranges::find(m_focusStops, control, &FocusStop::control)->help);
}

void CPanelSaveLoad::OnExit(CGuiControl*, long) {
    Gui().SetHelpBarText(m_usualHelp);
}

// All pictures pass under one name, so the texture of the last one has to go first.
void CPanelSaveLoad::ShowPreview(const CGuiFilenameButton* row) {
    CGuiBorderParams& picture = m_Picture.m_Border.m_Params;
    picture.m_keptShape = KeptShape::Tall;
    if (!row || row->m_sFileName.IsEmpty() ||
        ValidateSaveImage(GetSaveImagePath(row->m_sFileName), true) != SaveResult::Ok)
        return picture.SetFillImage("morvlogo");
    // The label must let go of the old texture before that is freed. Setting the shared name again
    // afterwards brings in the new picture.
    picture.SetFillImage("");
    // This switch is global, so it is on only while the picture is set. Left on, it would take the
    // mipmaps from textures that come in later.
    disablemipmapsonincomingtextures = 1;
    ZypDumpDelayFreedTexture(PreviewTexture);
    picture.SetFillImage(PreviewTexture);
    picture.m_keptShape = KeptShape::None; // It has the shape of the screen.
    disablemipmapsonincomingtextures = 0;
}

// --- Deleting.

void CPanelSaveLoad::AskToDelete(const CGuiFilenameButton* row) {
    if (!row || row->m_sFileName.IsEmpty())
        return;
    // The name is kept rather than the row, because the answer comes later and works from
    // m_sSaveName.
    m_sSaveName = row->m_sFileName;
    SetMessageToken(m_sSaveName);
    CPanelConfirmation::Ask(DeleteQuestion)
        .m_ButtonOk.AddEvent({GuiEvent::Accept, GuiEvent::Click}, this,
                             &CPanelSaveLoad::OnDeleteGameConfirmation);
}

void CPanelSaveLoad::OnDeleteGameConfirmation(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    Gui().DeletePanel(Panel::Confirmation);
    // The position is read before LoadGames moves the selection to the first row.
    const int selected = m_GameList.m_nSelected;
    RemoveGame(m_sSaveName);
    LoadGames();
    // The row that moved up into the gap is selected. If the last of 5 rows is deleted, index 4 no
    // longer exists and min gives 3.
    m_GameList.SetSelectedControl(std::min(selected, m_GameList.GetCount() - 1), Silently);
}

// --- The cloud.

void CPanelSaveLoad::InitCloudButton(const CGuiLabel& picture, const CGuiButton& model) {
    constexpr Vector Dimmed{0.4f, 0.5f, 0.6f};
    const auto [left, top, width, height] = picture.m_Extent;
    // The button covers the upper left corner of the picture, a third of its width and height: 100
    // by 60 on a picture of 300 by 180.
    m_CloudButton.Initialize({left, top, width / 3, height / 3}, &model);
    UnstretchObject(FromLeft, m_CloudButton);
    m_CloudButton.m_sName = "ButtonCloud";
    m_CloudButton.m_Border.m_Params.SetFillImage("cloudsave");
    m_CloudButton.m_Hilight.m_Params.SetFillImage("cloudsave");
    m_CloudButton.m_Border.m_Params.m_Color = Dimmed;
    m_CloudButton.m_Text.m_Params.SetText({});
    m_CloudButton.AddEvent({GuiEvent::Alternate, GuiEvent::Accept, GuiEvent::Click}, this,
                           &CPanelSaveLoad::OnCloudButton);
    AddControl(&m_CloudButton);

    CGuiNavigable& last = *m_focusStops.back().control;
    // The right-hand neighbour must be read before LinkToRight below replaces it. Its link back is
    // changed only if it led to the last stop, so any other way that was set up stays.
    CGuiControl* beyond = last.GetMoveToControl(GuiDirection::Right);
    m_CloudButton.SetMoveToControl(GuiDirection::Right, beyond);
    if (CGuiNavigable* next = beyond ? beyond->AsNavigable() : nullptr;
        next && next->GetMoveToControl(GuiDirection::Left) == &last)
        next->SetMoveToControl(GuiDirection::Left, &m_CloudButton);
    LinkToRight(last, m_CloudButton);
    AddFocusStop({&m_CloudButton, CloudHelp});
    ShowHideCloudButton();
}

void CPanelSaveLoad::ShowHideCloudButton() {
    const CGuiFilenameButton* row = SelectedRow();
    m_CloudButton.m_nFlags.visible = PLX_CloudAvailable() && row && !row->m_sFileName.IsEmpty() &&
                                     !row->m_sFileName.CompareNoCase(CloudSaveName);
    // A hidden button mustn't keep the focus, so it passes to the first stop.
    if (!m_CloudButton.m_nFlags.visible && m_pActiveControl == &m_CloudButton)
        SetActiveControl(m_focusStops.front().control, WithSound);
}

void CPanelSaveLoad::OnCloudButton(CGuiControl*, long value) {
    const CGuiFilenameButton* row = SelectedRow();
    if (!IsPress(value) || !row || row->m_sFileName.IsEmpty())
        return;
    m_sSaveName = row->m_sFileName;
    CPanelConfirmation::Ask(CloudQuestion).OnOk(this, &CPanelSaveLoad::OnCloudConfirmation);
}

void CPanelSaveLoad::OnCloudConfirmation(CGuiControl*, long value) {
    constexpr uint32_t NoHint = 0;
    if (!IsPress(value))
        return;
    Gui().DeletePanel(Panel::Confirmation);
    if (auto* screen = Gui().Open<CPanelLoadingScreen>())
        screen->UpdateLabel(NoHint, CPanelLoadingScreen::StoryHint);
    // The copying below draws nothing until it is done, so the screen has to be put up now.
    DrawLoadingScreen();
    // A damaged save mustn't take the place of the good one in the cloud.
    const bool copied = CopyToInProgress(m_sSaveName, false) == SaveResult::Ok &&
                        PLX_CloudWriteDirectory(StagedFolder::Locate(SaveAlias, m_sSaveName).c_str());
    CloseLoadingScreen();
    CGuiMouseInfo::ShowMouseCursor();
    // Success reads the list anew, which also selects the first row. A failure leaves list and
    // selection as they were.
    if (copied)
        LoadGames();
    else
        CPanelConfirmation::Tell(CloudFailedText);
}
