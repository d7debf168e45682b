/*
 * Makes a list from the layout or after another list, fills and empties it, keeps its selection
 * and draws the rows in view. Old rows are dropped under the old rules of ownership before
 * AddControls takes over the new ones. m_Items and m_SavedExtents run in parallel, so a change to
 * one needs the same change to the other. AddControls and a change of selection end in
 * OrganizeControls, while ClearItems and ForgetControl don't call it. Handlers of rows run in the
 * middle of a selection and may refill the list, so rows are looked up again after them.
 */
#include "gui/controls/CGuiListBox.h"

#include "core/base/Log.h"
#include "gui/LayoutFields.h"
#include "gui/controls/CGuiButton.h"
#include "gui/controls/CGuiLabel.h"
#include "gui/controls/CGuiSlider.h"
#include "gui/drawables/Pulse.h"
#include "platform/win32/window/Window.h"

#include <algorithm>

namespace {

std::unique_ptr<CGuiControl> NewProtoItem(CGuiListBox::ProtoKind kind) {
    using enum CGuiListBox::ProtoKind;
    switch (kind) {
    case None:
        return nullptr;
    case Label:
        return std::make_unique<CGuiLabel>();
    case LabelHilight:
        return std::make_unique<CGuiLabelHilight>();
    case Button:
        return std::make_unique<CGuiButton>();
    case ButtonToggle:
        return std::make_unique<CGuiButtonToggle>();
    case Slider:
        return std::make_unique<CGuiSlider>();
    }
    // A kind that isn't in the enum gets this far. The list then goes without a prototype, and
    // GetProtoItem reports that to the screen that asks.
    CExoDebug::Warning(__LINE__, __FILE__,
                       "CGuiListBox::LoadProtoItem - do not understand prototype item control type ID.");
    return nullptr;
}

} // namespace

CGuiListBox::CGuiListBox() {
    m_nFlags.activatesOnHover = false;
    m_ScrollBar.m_pParent = this;
    m_ArrowHint.m_Params.SetFillImage("ui_button_ra");
}

CGuiListBox::~CGuiListBox() {
    m_pProtoItem.reset();
    ClearItems();
    // The bar is a member and is destroyed only after this body, so it is first cut off from the
    // list that is going away.
    m_ScrollBar.m_pParent = nullptr;
}

void CGuiListBox::Initialize(const CGuiExtent& extent, const CGuiBorderParams& border, int padding) {
    m_Extent = extent;
    m_Border.m_Params = border;
    PlaceBorder();
    SetPadding(padding);
}

void CGuiListBox::Initialize(const CGuiExtent& extent, const CGuiListBox* other) {
    Initialize(extent, other->m_Border.m_Params, other->m_nPadding);
    m_ScrollBar.Initialize(other->m_ScrollBar.m_Extent, &other->m_ScrollBar);
    // The bar has just taken the extent of the other list's bar. Setting the extent again lays the
    // list out with both in place.
    SetExtent(extent);
}

void CGuiListBox::InitializeScrollBar(const CGuiExtent& extent, const CGuiBorderParams& trough,
                                      const CResRef& arrow, const CResRef& thumb, bool onLeft) {
    if (extent.width > m_Extent.width)
        CExoDebug::Warning(
            __LINE__, __FILE__,
            "CGuiListBox::InitializeScrollbar - the scroll bar really can't be wider than the list box");
    m_nListFlags.scrollBarOnLeft = onLeft;
    // The bar is as high as the list and at most as wide: a width of 40 in a list of 30 becomes
    // 30, after the warning.
    m_ScrollBar.Initialize({0, 0, std::min(extent.width, m_Extent.width), m_Extent.height}, trough, arrow,
                           thumb);
    m_ScrollBar.m_nMaxValue = GetCount();
    SetExtent(m_Extent);
}

void CGuiListBox::Load(CResGFF* layout, CResStruct& fields) {
    const LayoutFields values(layout, fields);
    m_Border.Load(layout, fields, "BORDER");
    m_ScrollBar.Load(this, layout, fields, "SCROLLBAR");
    SetScrollBarOnLeft(values.Flag("LEFTSCROLLBAR", true));
    SetPadding(values.Int("PADDING"));
    m_Color = values.Color("COLOR", {});
    m_nListFlags.looping = values.Flag("LOOPING");
    CGuiNavigable::Load(layout, fields);
    LoadProtoItem(layout, fields);
}

void CGuiListBox::LoadProtoItem(CResGFF* layout, CResStruct& fields) {
    constexpr int KindBits = 0xF;
    const auto proto = LayoutFields(layout, fields).Struct("PROTOITEM");
    if (!proto)
        return;
    // Only the low four bits tell the kind, so 0x16 counts as 6, a Button.
    m_nListFlags.protoKind = static_cast<ProtoKind>(proto->Int("CONTROLTYPE") & KindBits);
    m_pProtoItem = NewProtoItem(m_nListFlags.protoKind);
    if (m_pProtoItem)
        m_pProtoItem->Load(this, layout, fields, "PROTOITEM");
}

void CGuiListBox::ReportMissingProtoItem() {
    // The exchange keeps this to one line for each list, however often the screen asks for its
    // prototype.
    if (!std::exchange(m_reportedProtoItem, true))
        LogLine("The list %s lacks the kind of prototype row that its screen needs.\n", m_sName.CStr());
}

// Finds the first place of a row that stands in the list twice. Null gives None, as AddControls
// lets no null in, and so selecting null clears the selection.
int CGuiListBox::IndexOf(const CGuiControl* control) const {
    const auto place = std::ranges::find(m_Items, control);
    return place == m_Items.end() ? None : static_cast<int>(place - m_Items.begin());
}

void CGuiListBox::SetPointerFlags(CGuiControl& item) const {
    item.m_nFlags.ignoresMouse = false;
    item.m_nFlags.activatesOnClick = m_nListFlags.clickSelects;
    item.m_nFlags.activatesOnHover = !m_nListFlags.clickSelects;
    // This only ever adds the capture. A row that captured already keeps it when clicks don't
    // select.
    item.m_nFlags.capturesOnPress |= m_nListFlags.clickSelects;
}

void CGuiListBox::AddControls(std::span<CGuiControl* const> controls, ListFilling filling) {
    // The span may be this list's own rows, and those that come back must not be deleted.
    const std::vector<CGuiControl*> rows(controls.begin(), controls.end());
    for (CGuiControl* row : rows)
        if (row && row->m_pParent == this && m_nListFlags.ownsItems)
            row->m_pParent = nullptr;
    ClearItems();
    m_nListFlags.ownsItems = filling.ownItems;
    m_nListFlags.restoresExtents = filling.restoreExtents;
    for (CGuiControl* row : rows) {
        if (filling.prune && m_Items.Contains(row)) {
            CExoDebug::Warning(__LINE__, __FILE__, "CGuiListBox::AddControls - duplicate entry, pruning");
        } else if (row) {
            row->m_pParent = this;
            // The id is the index that the row is about to get. Without pruning, a row given at 0
            // and 2 stands in both places and ends with id 2.
            row->m_nId = GetCount();
            SetPointerFlags(*row);
            m_Items.Add(row);
            // The extent is saved before OrganizeControls places the row, or there would be no
            // former one to give back.
            m_SavedExtents.push_back(row->m_Extent);
        }
    }
    m_nListFlags.unequal = filling.unequal;
    m_nListFlags.remeasure = true;
    OrganizeControls();
}

void CGuiListBox::ClearItems() {
    // The held object may be one of the rows that go, so the capture is given up here and in the
    // parents first.
    if (m_pCapturedObject) {
        ReleaseCapture();
        ReleaseMouse(m_pCapturedObject);
    }
    m_pMouseOverObject = nullptr;
    // ClearItem leaves the array alone, so the indices stay in step with the saved extents until
    // both are emptied below.
    for (int index = 0; index < GetCount(); ++index)
        ClearItem(index);
    m_Items.SetSize(0);
    m_SavedExtents.clear();
    m_nSelected = None;
    m_nOversizedPos = 1;
    m_nListFlags.oversizedMarker = false;
    SetScrollRange(0, 1);
    ShowScrollPosition(0);
}

void CGuiListBox::ClearItem(int index) {
    CGuiControl* item = m_Items[index];
    // A row that stands in the list twice, or has moved on to another, isn't ours to drop any more.
    if (item->m_pParent != this)
        return;
    // With the parent cleared, a second visit to the same row returns early, and the row can't
    // enter the delete list twice.
    item->m_pParent = nullptr;
    if (m_nListFlags.ownsItems)
        g_guiDeleteList.emplace_back(item);
    else if (m_nListFlags.restoresExtents)
        item->SetExtent(m_SavedExtents[index]);
}

void CGuiListBox::ForgetControl(CGuiControl* control) {
    CGuiObject::ForgetControl(control);
    // The search is repeated because a row may stand in the list more than once.
    for (int index = IndexOf(control); index != None; index = IndexOf(control)) {
        m_Items.DelIndex(index);
        m_SavedExtents.erase(m_SavedExtents.begin() + index);
        // The selection stays on the same row: with row 4 selected, dropping row 2 makes it 3.
        // Dropping the selected row itself leaves None.
        if (m_nSelected >= index)
            m_nSelected = m_nSelected == index ? None : m_nSelected - 1;
        m_nListFlags.remeasure = true;
    }
}

void CGuiListBox::SetSelectedControl(int index, GuiSoundChoice sound) {
    CGuiControl* before = GetSelectedControl();
    // Choosing the selected row again does nothing if it is already active. A row that is
    // activated by clicks is sent out of focus and in again, so that its handlers run each time.
    if (index == m_nSelected && (!before || (before->m_nFlags.active && !before->m_nFlags.activatesOnClick)))
        return;

    // The rows' handlers may fill the list anew.
    if (before)
        before->HandleInputEvent(GuiEvent::FocusOut, GuiPress);
    // The index is checked only now, against the rows that are there after the old row's handler
    // has run. One outside the list clears the selection.
    m_nSelected = GetControl(index) ? index : None;
    if (CGuiControl* item = GetSelectedControl()) {
        // The sound is read before the event, whose handler may replace the row.
        const GuiSound selectSound = item->m_nSelectSound;
        // This goes through the event, so that the row's handlers learn of the focus.
        item->HandleInputEvent(GuiEvent::FocusIn, GuiPress);
        if (sound)
            PlaySound(selectSound);
    }
    OrganizeControls();
}

void CGuiListBox::SelectFromPointer(CGuiControl* control) {
    if (m_bFullyVisibleOnly && !IsControlFullyInView(control))
        return;
    // The mark stands only during this selection, and is not set when cut rows are refused, as the
    // row is then already in full view.
    m_bSelectFromPointer = !m_bFullyVisibleOnly;
    SetSelectedControl(control, WithSound);
    m_bSelectFromPointer = false;
}

void CGuiListBox::SetActive(bool active) {
    m_nFlags.active = active;
    // In an empty list row 0 doesn't exist, so the selection stays None.
    if (active && m_nSelected == None && !m_nListFlags.noSelection)
        SetSelectedControl(0, Silently);
    else if (active)
        OrganizeControls();
    else if (CGuiControl* item = GetSelectedControl(); item && m_nListFlags.keepsSelectionActive)
        item->SetActive(true);
}

void CGuiListBox::SetClickSelectItems(bool on) {
    if (std::exchange(m_nListFlags.clickSelects, on) != on)
        for (CGuiControl* item : m_Items)
            SetPointerFlags(*item);
}

CGuiListBox::COrganizationInfo CGuiListBox::GetOrganizationInfo() const {
    return {m_nSelected, m_nTop, m_nBottom, m_nListFlags.anchoredAtTop};
}

void CGuiListBox::SetOrganizationInfo(const COrganizationInfo& info) {
    // Selecting organizes the rows and may move the top, so the saved top and bottom are put back
    // after it and the rows are placed once more.
    SetSelectedControl(info.selected, Silently);
    m_nTop = info.top;
    m_nBottom = info.bottom;
    m_nListFlags.anchoredAtTop = info.anchoredAtTop;
    OrganizeControls();
}

void CGuiListBox::ResChangeUpdate() {
    for (CGuiControl* item : m_Items)
        item->ResChangeUpdate();
}

float CGuiListBox::UpdateArrowPulsing(float dt) {
    constexpr float LeastAlpha = 0.2f;
    // One pulse serves all lists. A second call within a frame would make the arrows pulse faster.
    static Pulse pulse(LeastAlpha);
    return m_fArrowAlpha = pulse.Advance(dt);
}

void CGuiListBox::Draw(float dt) {
    Update(dt);
    // Repeat waits for this timer to reach 0. While repeating is off it is infinite, and taking dt
    // away changes nothing.
    m_fRepeatTimer -= dt;
    if (m_nListFlags.scrollBarShown) {
        if (m_nListFlags.arrowsPulse)
            m_ScrollBar.m_Arrow.m_Params.m_fAlpha = m_fArrowAlpha;
        m_ScrollBar.Draw(dt);
    }
    m_Border.Draw(dt);
    const auto [left, top, width, height] = m_InnerExtent;
    // The extents of the rows count from the corner of the item area, which this viewport
    // provides, along with the clipping of cut rows.
    if (ZypGUISetupViewport(left, top, width, height, m_Color, false, 1)) {
        DrawItems(dt);
        ZypGUICloseViewport();
    }
}

void CGuiListBox::DrawItems(float dt) {
    if (IsOversized())
        return m_Items[0]->Draw(dt);
    for (int index = 0; index < GetCount(); ++index) {
        const CGuiExtent& place = m_Items[index]->m_Extent;
        // In an area 100 high, a row 20 high at -10 is drawn in part, unless hidesCutRows is set.
        // One at 95 is drawn cut in either case, and one at 100 is left out.
        const bool isAbove = place.Bottom() <= 0 || (m_nListFlags.hidesCutRows && place.top < 0);
        if (!isAbove && place.top < m_InnerExtent.height)
            m_Items[index]->Draw(dt);
    }
}
