/*
 * Handles selecting and travelling on the map page. The pointer, the stick and the swapping of
 * views place a cursor and mark it as moved; the next Draw then looks for the nearest note or area
 * and selects it if it differs from the last one found. The direction keys bypass the cursor and
 * step through the list with SelectFrom, which also moves the focus. Pressing an area's button
 * selects it and asks for confirmation, and the answer starts the travel script. Since
 * m_nSelectedArea carries the choice through these steps, it must stay a valid index even when
 * nothing is near the cursor.
 */
#include "game/screens/maps/CPanelWorldMap.h"

#include "core/base/FormatText.h"
#include "core/script/CVirtualMachine.h"
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/hud/boxes/CPanelConfirmation.h"
#include "game/screens/maps/MapTexts.h"
#include "game/world/CArea.h"
#include "input/CActionTrigger.h"
#include "input/LastDevice.h"

namespace {

constexpr float SwapSeconds = 0.25f;
constexpr int CursorStep = 4;      // the shortest, in GUI units
constexpr float CursorSpeed = 240; // GUI units a second, while the stick is pushed
constexpr int AreaReachSquared = 900;
constexpr int NoteReachSquared = 700;
constexpr int CaptionGap = 3; // below a mark

// Of the places that `extentOf` gives for 0 to count - 1, the first that is nearest and within reach.
int FindClosest(GuiPoint point, size_t count, int reachSquared, auto extentOf) {
    int closest = CPanelWorldMap::None;
    // One more than the reach, so that with the strict comparison a place exactly at the limit
    // still counts. The reach is squared, which saves the root: 900 means 30 units, and 700 takes
    // in 26 (676) but not 27 (729).
    int64_t least = reachSquared + 1;
    for (size_t index = 0; index < count; ++index) {
        const CGuiExtent* extent = extentOf(index);
        if (!extent)
            continue;
        const int64_t across = extent->left + extent->width / 2 - point.x;
        const int64_t down = extent->top + extent->height / 2 - point.y;
        // The strict comparison also lets the earlier of two equally distant places win.
        if (const int64_t distance = across * across + down * down; distance < least) {
            least = distance;
            closest = static_cast<int>(index);
        }
    }
    return closest;
}

// 1 or -1 while the stick is pushed, else 0.
int PushOf(long value) {
    const bool pushed = std::abs(value) == ACTION_PRESSED || std::abs(value) == ACTION_HELD;
    return !pushed ? 0 : value > 0 ? 1 : -1;
}

} // namespace

void CPanelWorldMap::BindMapEvents(CGuiControl& place) {
    // Up and down leave the map for the buttons, from where OnSetDefaultArea leads back.
    place.AddEvent({GuiEvent::Up, GuiEvent::Down}, this, &CPanelWorldMap::OnSetDefaultButton);
    place.AddEvent(GuiEvent::Left, this, &CPanelWorldMap::OnSetNextArea);
    place.AddEvent(GuiEvent::Right, this, &CPanelWorldMap::OnSetPrevArea);
}

// The maps are framed while something on them has the focus.
void CPanelWorldMap::SetActiveControl(CGuiControl* control, GuiSoundChoice sound) {
    const bool onButton =
        control == &m_LegendButton || control == &m_ToggleButton || control == &m_BackButton;
    // Both labels change together, because swapping views keeps the focus where it is and the
    // other map must already have the right frame.
    for (CGuiLabel* map : {&m_WorldMapLabel, &m_AreaMapLabel}) {
        map->m_Border.m_Params.SetEdgeImage(onButton ? "UI_EX_BORDER2" : "MAINSELECT");
        map->m_Border.m_Params.SetCornerImage(onButton ? "UI_EX_BORDER1" : "MAINSELECT");
    }
    CGuiPanel::SetActiveControl(control, sound);
}

void CPanelWorldMap::OnEnter(CGuiControl* control, long) {
    if (control == &m_LegendButton)
        Gui().SetHelpBarText(MapText::LegendHelp);
    else if (control == &m_ToggleButton)
        Gui().SetHelpBarText(m_bAreaView ? MapText::ShowWorldHelp : MapText::ShowAreaHelp);
    else if (control == &m_BackButton)
        Gui().SetHelpBarText(MapText::BackHelp);
    else
        Gui().SetHelpBarText(m_bTravelAllowed && !m_bAreaView ? MapText::TravelHelp : MapText::MapHelp);
}

void CPanelWorldMap::OnLegend(CGuiControl*, long value) {
    if (IsPress(value) && m_bAreaView)
        Gui().NewPanel(Panel::MapLegend);
}

void CPanelWorldMap::OnSwapViewButton(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    // Has to change first, as the calls below choose by the new view.
    m_bAreaView = !m_bAreaView;
    // The number last found belongs to the other list. Note 2 and area 2 would look like the same
    // find, and SelectNearCursor would skip the selection.
    m_lastClosest.reset();
    m_bDirty = true;
    DisplayAreaMap(m_bAreaView, SwapSeconds);
    DisplayWorldMap(!m_bAreaView, SwapSeconds);
    m_ToggleButton.m_Text.m_Params.SetStrRef(m_bAreaView ? MapText::ShowWorld : MapText::ShowArea);
    // The focus stays on the button, so no FocusIn comes to renew the help text, which depends on
    // the view.
    OnEnter(&m_ToggleButton, GuiPress);
}

void CPanelWorldMap::ShowWorldMap() {
    // Reuses the button's handler, which ignores the control it is given. In the world view
    // already, a second swap would lead back to the area.
    if (m_bAreaView)
        OnSwapViewButton(nullptr, GuiPress);
    // Neither view takes this permission back, so it lasts as long as the page does.
    m_bTravelAllowed = true;
    SelectFrom(m_nSelectedArea, 1);
    // A click too many would else press whatever button the pointer happens to lie on.
    if (g_lastInputDevice == InputDevice::KeysAndMouse)
        PutPointerAtCursor();
}

void CPanelWorldMap::SetToArea(const CExoString& tag) {
    // An empty tag selects nothing, and so does one that isn't in the list. The ring and caption
    // move, but cursor and focus stay.
    for (int index = 0; index < std::ssize(m_Areas) && !tag.IsEmpty(); ++index)
        if (m_Areas[index].m_Tag.CompareNoCase(tag))
            SetCurrentArea(index);
}

void CPanelWorldMap::SetToArea(int index) {
    if (index >= 0 && index < std::ssize(m_Areas))
        SetCurrentArea(index);
}

void CPanelWorldMap::SelectFrom(int first, int step) {
    const int count = static_cast<int>(m_bAreaView ? m_Notes.size() : m_Areas.size());
    for (int tried = 0; tried < count; ++tried) {
        // The remainder of a negative number is negative in C++, so the count is added before
        // taking it again. With 5 entries, starting at -1 and stepping back, this gives 4, then 3.
        // An empty list never gets here.
        const int index = ((first + tried * step) % count + count) % count;
        if (m_bAreaView && m_Notes[index].shown) {
            // The cursor stays where it is and m_bDirty isn't set, so a step by key doesn't itself
            // start a search near the cursor that could replace the choice.
            SetCurrentMapNote(index);
            return SetActiveControl(&m_Notes[index].icon, WithSound);
        }
        if (!m_bAreaView && m_Areas[index].HasImage()) {
            SetCurrentArea(index);
            return SetActiveControl(&m_Areas[index], WithSound);
        }
    }
}

void CPanelWorldMap::OnSetDefaultArea(CGuiControl*, long value) {
    // No note may have been selected yet. The None of -1 then becomes 0, so that the search starts
    // at the first note.
    if (IsStep(value))
        SelectFrom(m_bAreaView ? std::max(m_nSelectedNote, 0) : m_nSelectedArea, 1);
}

void CPanelWorldMap::OnSetDefaultButton(CGuiControl*, long value) {
    // The toggle button is inert during combat, so the focus goes to the back button instead.
    if (IsStep(value))
        SetActiveControl(m_ToggleButton.m_nFlags.ignoresMouse ? &m_BackButton : &m_ToggleButton, WithSound);
}

void CPanelWorldMap::OnSetNextArea(CGuiControl*, long value) {
    // With no note selected yet, -1 + 1 starts at the first one.
    if (IsStep(value))
        SelectFrom((m_bAreaView ? m_nSelectedNote : m_nSelectedArea) + 1, 1);
}

void CPanelWorldMap::OnSetPrevArea(CGuiControl*, long value) {
    if (IsStep(value))
        SelectFrom((m_bAreaView ? m_nSelectedNote : m_nSelectedArea) - 1, -1);
}

void CPanelWorldMap::OnEnterArea(CGuiControl* control, long value) {
    // Only area buttons are bound to this handler; their user data is the index in m_Areas. Note
    // icons go straight to OnEnter.
    SetCurrentArea(static_cast<int>(control->m_nUserData));
    OnEnter(control, value);
}

void CPanelWorldMap::OnMouseMove(CGuiControl*, long) {
    MovePlayerIcon(CGuiManager::m_MouseInfo.PositionIn(this));
}

void CPanelWorldMap::OnPlayerMovementX(CGuiControl*, long value) {
    m_push.x = PushOf(value);
}

void CPanelWorldMap::OnPlayerMovementY(CGuiControl*, long value) {
    // Pushing the stick up gives a positive value, but y grows downwards on the screen.
    m_push.y = -PushOf(value);
}

// The cursor isn't drawn, so the system's pointer shows where it is. That has whole pixels, in which a step of
// a single unit could get lost.
void CPanelWorldMap::MoveByStick(float dt) {
    // Taking the push also clears it, so the stick has to report again for every frame. A frame
    // without a report drops the rest of the travel too.
    const auto [across, down] = std::exchange(m_push, {});
    m_travel = across != 0 || down != 0 ? m_travel + CursorSpeed * dt : 0;
    // Only whole steps of 4 are taken, and the rest is kept for later. At 0.02 seconds a frame,
    // 4.8 units are due: the cursor moves 4 and 0.8 remains. The next frame makes that 5.6, which
    // moves 4 again and leaves 1.6.
    const int distance = static_cast<int>(m_travel) / CursorStep * CursorStep;
    if (distance == 0)
        return;
    m_travel -= static_cast<float>(distance);
    MovePlayerIcon({std::clamp(m_cursor.x + across * distance, s_cMapCoords.left, s_cMapCoords.Right()),
                    std::clamp(m_cursor.y + down * distance, s_cMapCoords.top, s_cMapCoords.Bottom())});
    PutPointerAtCursor();
}

void CPanelWorldMap::PutPointerAtCursor() const {
    // The cursor is relative to the panel, the pointer to the screen.
    PutPointerAt({m_Extent.left + m_cursor.x, m_Extent.top + m_cursor.y});
}

void CPanelWorldMap::MovePlayerIcon(GuiPoint place) {
    // The search itself waits for Draw, so several moves within a frame cost only one.
    m_bDirty = true;
    m_cursor = place;
    MoveTo(m_Cursor, place.x, place.y);
}

int CPanelWorldMap::FindClosestArea() const {
    return FindClosest(m_cursor, m_Areas.size(), AreaReachSquared, [this](size_t index) {
        // A null extent makes FindClosest pass over a hidden area, so it can't win over a visible
        // one further away.
        return m_Areas[index].GetState() != AreaState::Hidden ? &m_Areas[index].m_Extent : nullptr;
    });
}

int CPanelWorldMap::FindClosestMapNote() const {
    return FindClosest(m_cursor, m_Notes.size(), NoteReachSquared,
                       [this](size_t index) { return &m_Notes[index].icon.m_Extent; });
}

void CPanelWorldMap::SelectNearCursor() {
    const int closest = m_bAreaView ? FindClosestMapNote() : FindClosestArea();
    // Without this, each small move near the same mark would set the caption anew. None counts as
    // a find as well, so leaving a mark runs the selection once and hides the caption. After a
    // reset the optional is empty and equals no find, not even None.
    if (std::exchange(m_lastClosest, closest) == closest)
        return;
    if (m_bAreaView)
        SetCurrentMapNote(closest);
    else
        SetCurrentArea(closest);
}

void CPanelWorldMap::SetCurrentMapNote(int index) {
    m_Caption.m_nFlags.visible = false;
    // The caption is off by now, but m_nSelectedNote keeps its value, so the keys go on from the
    // last note selected.
    if (index == None || !m_Notes[index].shown)
        return;
    if (CGameObject* object = FindObject(m_Notes[index].object))
        ShowCaption(MapNoteText(*object), m_Notes[index].icon.m_Extent);
    m_nSelectedNote = index;
}

void CPanelWorldMap::SetCurrentArea(int index) {
    m_Caption.m_nFlags.visible = false;
    // Ring and m_nSelectedArea stay as they are, since the keys and the travel question still need
    // a valid area.
    if (index == None)
        return;
    const CWorldMapAreaStorage& area = m_Areas[index];
    // The ring is larger than the button, so the offset is negative: (32 - 40) / 2 puts it 4 units
    // further out on each side.
    MoveTo(m_Select, area.m_Extent.left + (area.m_Extent.width - m_Select.m_Extent.width) / 2,
           area.m_Extent.top + (area.m_Extent.height - m_Select.m_Extent.height) / 2);
    ShowCaption(FetchText(area.m_row.Int(MapColumn::Name)), m_Select.m_Extent);
    m_nSelectedArea = index;
}

void CPanelWorldMap::ShowCaption(const CExoString& text, const CGuiExtent& above) {
    constexpr int WidestText = 200;
    m_Caption.m_nFlags.visible = true;
    m_Caption.m_Text.m_Params.SetText(text);
    const int frame = 2 * m_Caption.m_Border.m_Params.GetBorderDim();
    // Longer text wraps at this width, so the height is asked for with the same width. Both
    // measures need the text to be set already.
    const int textWidth = std::min(m_Caption.m_Text.GetIdealWidth(1), WidestText);
    const int width = textWidth + frame;
    // Centred below the mark, then pushed back inside the panel. With a panel 800 wide, a caption
    // of 108 under a mark of 32 at 760 would start at 722, and is moved to 692. If it is wider
    // than the panel, the left edge wins.
    const int left = std::min(above.left + above.width / 2 - width / 2, m_Extent.width - width);
    CGuiExtent place{std::max(left, 0), above.Bottom() + CaptionGap, width,
                     m_Caption.m_Text.GetIdealHeight(textWidth) + frame};
    if (m_bAreaView)
        MoveBelowNotes(place);
    m_Caption.SetExtent(place);
}

// From the highest note down, so that none is met again.
void CPanelWorldMap::MoveBelowNotes(CGuiExtent& place) const {
    std::vector<CGuiExtent> icons;
    for (const MapNote& note : m_Notes)
        if (note.shown)
            icons.push_back(note.icon.m_Extent);
    std::ranges::sort(icons, {}, &CGuiExtent::top);
    for (CGuiExtent icon : icons) {
        // Changes only a copy of the extent, to include the gap. An icon at 100 with a height of
        // 16 pushes an overlapping caption to 119; if that now meets one at 120, it goes on to
        // 139.
        icon.height += CaptionGap;
        if (!CGuiExtent::Intersection(icon, place).IsEmpty())
            place.top = icon.Bottom();
    }
}

void CPanelWorldMap::OnA(CGuiControl* control, long value) {
    if (!IsPress(value) || m_bAreaView)
        return;
    // The question and TravelToArea read m_nSelectedArea, which might still be another area than
    // the one pressed.
    SetCurrentArea(static_cast<int>(control->m_nUserData));
    // In an area that the map doesn't list, PlayerArea only stands in for the hero's.
    if (ActiveArea() && m_Areas[m_nSelectedArea].m_Tag.CompareNoCase(ActiveArea()->GetTag()))
        CPanelConfirmation::Tell(MapText::AlreadyThere);
    else
        DisplayConfirmationGui();
}

void CPanelWorldMap::DisplayConfirmationGui() {
    const CWorldMapAreaStorage& area = m_Areas[m_nSelectedArea];
    // Leaves Unvisited and Visited; a closed or hidden area can't be travelled to. Without
    // ShowWorldMap the page is only for looking, and every other area gets the refusal.
    if (m_bTravelAllowed && area.GetState() <= AreaState::Visited) {
        const CExoString name = FetchText(area.m_row.Int(MapColumn::Name));
        CPanelConfirmation::Ask(FormatText(FetchText(MapText::TravelQuestion), name))
            .OnOk(this, &CPanelWorldMap::TravelToArea);
    } else {
        CPanelConfirmation::Tell(MapText::CannotTravel);
    }
}

void CPanelWorldMap::TravelToArea(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    // The script is only handed the id of the present area, so the destination is stored before it
    // runs. The tag is also read before the panels are deleted, and nothing after that uses a
    // field of the page.
    App().SetLastWorldMapDestination(m_Areas[m_nSelectedArea].m_Tag);
    Gui().DeletePanel(Panel::InGameLoop);
    Gui().DeletePanel(Panel::Confirmation);
    CExoString script = "j96_map_travel";
    Scripts().RunScript(&script, ActiveArea() ? ActiveArea()->GetId() : CObjectId(), true);
}
