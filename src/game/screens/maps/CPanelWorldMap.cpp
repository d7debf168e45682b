/*
 * Builds the map page and shows or hides its two views. The constructor loads the controls,
 * derives a frame of 512 by 256 units, then lists the areas, fits the hero's area into the frame
 * and places the notes; each of these steps uses what the one before it worked out. Each view has
 * a method that shows it and one that hides it, both running fades and moves over the given time.
 * In every frame, Draw moves the cursor and updates the selection before the controls are drawn,
 * and DrawAfterAllControls then lays fog, notes, arrow and caption over them.
 */
#include "game/screens/maps/CPanelWorldMap.h"

#include "core/math/Scalars.h"
#include "game/Game.h"
#include "game/campaign/CCampaign.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/menus/ingame/CPanelInGameLoop.h"
#include "game/player/CPlayerCreature.h"
#include "game/screens/maps/MapTexts.h"
#include "game/world/CArea.h"

namespace {

constexpr int FrameWidth = 512, FrameHeight = 256;
constexpr int ButtonSize = 32;
constexpr int RingSize = 40, RingThickness = 4;
constexpr float CoarseStep = 0.1f;
// Under a shade that is darker than this, notes stay unknown until the hero has been there.
constexpr float OpaqueShade = 0.95f;

void Fade(CGuiControl& control, float from, float to, float step, float seconds) {
    control.m_EventScheduler.AddEventFade(from, to, step, seconds, 0, GuiEventType::Replace);
}

// Drops the moves still queued and puts the control at its start at once, so swapping views in the
// middle of a move doesn't leave it heading for the old goal.
void Move(CGuiControl& control, const CGuiExtent& from, const CGuiExtent& to, float seconds) {
    control.m_EventScheduler.CleanLists(CGuiEventScheduler::Moves);
    control.SetExtent(from);
    control.m_EventScheduler.AddEventMove(from, to, seconds, 0, GuiEventType::Replace);
}

void MakeInert(CGuiButton& button) {
    ShowEnabled(button, false);
    button.IgnoreMouse();
}

// Left and right lead round these buttons.
void LinkInRing(std::vector<CGuiButton*> buttons) {
    // Buttons made inert drop out, so the focus can't land on them. Of three buttons the last
    // leads right to the first, as (2 + 1) % 3 is 0. A single button leads to itself, and an empty
    // list links nothing.
    std::erase_if(buttons, [](const CGuiButton* button) { return button->m_nFlags.ignoresMouse; });
    for (size_t index = 0; index < buttons.size(); ++index) {
        CGuiButton* next = buttons[(index + 1) % buttons.size()];
        buttons[index]->SetMoveToControl(GuiDirection::Right, next);
        next->SetMoveToControl(GuiDirection::Left, buttons[index]);
    }
}

void CentreOn(CGuiObject& object, GuiPoint point) {
    MoveTo(object, point.x - object.m_Extent.width / 2, point.y - object.m_Extent.height / 2);
}

} // namespace

CWorldMapAreaStorage::CWorldMapAreaStorage(const TableRow& row)
    : m_row(row)
    , m_Tag(row.Text(MapColumn::Tag))
    , m_bounds(row)
    , m_bFlipped(row.Int(MapColumn::Flipped))
    , m_fFogAlpha(row.Float(MapColumn::Shade)) {
    const AreaState state = GetState();
    // The state comes from the campaign as a plain number. One beyond Hidden would give a column
    // before the button pictures, so such an area gets no picture here.
    if (state > AreaState::Hidden) {
        CExoDebug::Warning(__LINE__, __FILE__, "Invalid Area State");
        return;
    }
    // The columns run from the last state back to the first: Hidden (3) takes ButtonOfLastState
    // itself, Visited (1) the column two further on, and Unvisited (0) the one three further on.
    const int column = static_cast<int>(MapColumn::ButtonOfLastState) + static_cast<int>(AreaState::Hidden) -
                       static_cast<int>(state);
    m_Border.m_Params.SetFillImage(row.Text(column));
    m_Hilight.m_Params.SetFillImage(row.Text(column));
}

// Asks the campaign anew on each call, whereas the button's picture is chosen only once, in the
// constructor. Without a campaign an area counts as unvisited.
AreaState CWorldMapAreaStorage::GetState() const {
    return Campaign() ? static_cast<AreaState>(Campaign()->GetAreaStateByTag(m_Tag)) : AreaState::Unvisited;
}

CPanelWorldMap::CPanelWorldMap(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    StartLoadFromLayout("wqk_worldmap");
    LoadButtons();
    LoadLabels();
    StopLoadFromLayout();
    AddEvent(GuiEvent::MouseMove, this, &CPanelWorldMap::OnMouseMove);
    AddEvent({GuiEvent::RightStickLeft, GuiEvent::RightStickRight}, this, &CPanelWorldMap::OnPlayerMovementX);
    AddEvent({GuiEvent::RightStickUp, GuiEvent::RightStickDown}, this, &CPanelWorldMap::OnPlayerMovementY);

    // The frame is centred on the place that the layout gives the world map. It has to be known
    // before AreaUpdate, which places the area buttons relative to it.
    const CGuiExtent& place = m_WorldMapLabel.m_Extent;
    s_cMapCoords = {place.left + (place.width - FrameWidth) / 2, place.top + (place.height - FrameHeight) / 2,
                    FrameWidth, FrameHeight};
    m_WorldMapLabel.SetExtent(s_cMapCoords);
    m_AreaMapLabel.SetExtent(s_cMapCoords);
    m_cursor = {s_cMapCoords.left + FrameWidth / 2, s_cMapCoords.top + FrameHeight / 2};

    m_pFogOfWar.CopyAll();
    AreaUpdate();
    m_nSelectedArea = std::max(m_nPlayerArea, 0);
    // GetAreaMapNotes needs this rectangle to place its icons, and the notes must exist before
    // ShowArea decides which of them to show.
    m_AreaRect = PlayerArea() ? GetMaxScreenSize(PlayerArea()->m_bounds) : s_cMapCoords;
    GetAreaMapNotes();
    DisplayAreaMap(true, 0);
    DisplayWorldMap(false, 0);
    SetActiveControl(&m_BackButton, Silently);
}

void CPanelWorldMap::LoadButtons() {
    InitControl(m_LegendButton, "ButtonLegend");
    InitControl(m_ToggleButton, "ButtonToggle");
    InitControl(m_BackButton, "ButtonBack");
    for (CGuiButton* button : {&m_LegendButton, &m_ToggleButton, &m_BackButton}) {
        button->AddEvent(GuiEvent::FocusIn, this, &CPanelWorldMap::OnEnter);
        button->AddEvent({GuiEvent::Up, GuiEvent::Down}, this, &CPanelWorldMap::OnSetDefaultArea);
    }
    m_LegendButton.AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &CPanelWorldMap::OnLegend);

    // In combat the button gets neither its handler nor its text, so the player can't switch views
    // with it.
    if (Player() && Player()->IsInCombatMode()) {
        MakeInert(m_ToggleButton);
    } else {
        m_ToggleButton.AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &CPanelWorldMap::OnSwapViewButton);
        m_ToggleButton.m_Text.m_Params.SetStrRef(MapText::ShowWorld);
    }
    if (!CPanelInGameLoop::BindBack(*this, m_BackButton))
        MakeInert(m_BackButton);
}

void CPanelWorldMap::LoadLabels() {
    InitControl(m_Title, "TitleArea");
    InitControl(m_WorldMapLabel, "LabelMapImage");
    InitControl(m_AreaMapLabel, "LabelAreaMap");
    InitControl(m_Legend, "LegendLabel");
    InitControl(m_Select, "LabelSelect");
    InitControl(m_LegendText, "Llegend");
    InitControl(m_WorldText, "Lwor");
    InitControl(m_NoMapText, "Ltextna");
    // These are drawn over the fog, or not at all.
    InitControl(m_Caption, "LabelText", Unlisted);
    InitControl(m_PlayerArrow, "LabelPlayerArea", Unlisted);
    InitControl(m_Cursor, "LabelPlayer", Unlisted);
    InitControl(m_NoteProto, "LabelMapNote", Unlisted);
    InitControl(m_CloudProto, "LabelCloud", Unlisted);

    m_Caption.m_nFlags.visible = m_NoMapText.m_nFlags.visible = false;
    m_Select.m_Border.m_Params.m_nDimension = RingThickness;
    Resize(m_Select, RingSize, RingSize);
    UnstretchObject(Centred, m_Select);
}

void CPanelWorldMap::AreaUpdate() {
    if (RowCount(RulesTable::WorldMap) == 0)
        return CExoDebug::Warning(__LINE__, __FILE__, "worldmapinfo.2DA not loaded.");
    // Row 0 isn't an area: AddArea reads the size of the whole world from it.
    for (int index = 1; index < RowCount(RulesTable::WorldMap); ++index) {
        const TableRow row(RulesTable::WorldMap, index);
        const bool isHere = ActiveArea() && row.Text(MapColumn::Tag).CompareNoCase(ActiveArea()->GetTag());
        // Taken before AddArea appends the entry, so the size is the index that the hero's area is
        // about to get. That area is added even if its row isn't marked as listed.
        if (isHere)
            m_nPlayerArea = static_cast<int>(m_Areas.size());
        if (isHere || row.Int(MapColumn::Listed))
            AddArea(row);
    }
    // The area buttons joined the panel after these labels, which have to lie over them.
    for (CGuiLabel* label : {&m_Select, &m_AreaMapLabel, &m_NoMapText})
        if (m_Controls.Contains(label))
            BringControlToFront(label);
}

void CPanelWorldMap::AddArea(const TableRow& row) {
    const TableRow world(RulesTable::WorldMap, 0);
    // Turns a place in the world into a distance within the frame. With a world 1024 wide, 256
    // gives 0.25 and so 128 of the 512 units. Places outside the world stop at the edge, and a
    // world without a size gives 0 instead of a division by zero.
    const auto along = [](int frameSize, float place, float worldSize) {
        return worldSize > 0
                   ? FloatToInt(static_cast<float>(frameSize) * std::clamp(place / worldSize, 0.0f, 1.0f))
                   : 0;
    };
    // The panel is given the address of this entry, so the container must not move its elements as
    // it grows. A deque keeps them in place when adding at the end; a vector would not.
    CWorldMapAreaStorage& area = m_Areas.emplace_back(row);
    // The handlers get only the control, and read this number to find the area in m_Areas.
    area.m_nUserData = std::ssize(m_Areas) - 1;
    Resize(area, ButtonSize, ButtonSize);
    UnstretchObject(Centred, area);
    CentreOn(area, {s_cMapCoords.left +
                        along(FrameWidth, row.Float(MapColumn::ButtonX), world.Float(MapColumn::Right)),
                    s_cMapCoords.top +
                        along(FrameHeight, row.Float(MapColumn::ButtonY), world.Float(MapColumn::Bottom))});
    // Such an area still takes its place in the list, so that indices and user data stay in step.
    if (!area.HasImage() || area.GetState() == AreaState::Hidden)
        area.IgnoreMouse();
    AddControl(&area);
    BindMapEvents(area);
    area.AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &CPanelWorldMap::OnA);
    area.AddEvent(GuiEvent::FocusIn, this, &CPanelWorldMap::OnEnterArea);
}

CWorldMapAreaStorage* CPanelWorldMap::PlayerArea() {
    return m_nPlayerArea >= 0 ? &m_Areas[m_nPlayerArea] : nullptr;
}

void CPanelWorldMap::GetAreaMapNotes() {
    if (!PlayerArea())
        return;
    // Runs only while the page is being made, so the icons stay where their objects were at that
    // moment. The object is kept by id and looked up again when needed, since it may be gone by
    // then.
    for (CGameObject* object : ObjectsThatMayHaveNotes()) {
        if (!HasMapNote(*object))
            continue;
        MapNote& note = m_Notes.emplace_back();
        note.object = object->GetId();
        note.icon.Initialize(m_NoteProto.m_Extent, &m_NoteProto);
        note.icon.m_Border.m_Params.SetFillImage(MapNoteIcon(*object));
        CentreOn(note.icon, ConvertAreaToScreen(object->GetPosition()));
        // The icon isn't added to the panel's controls, as it would then be drawn under the fog.
        // It gets its parent by hand, and DrawAfterAllControls draws it.
        note.icon.m_pParent = this;
        BindMapEvents(note.icon);
        note.icon.AddEvent(GuiEvent::FocusIn, this, &CPanelWorldMap::OnEnter);
    }
}

CGuiExtent CPanelWorldMap::GetMaxScreenSize(const MapBounds& bounds) const {
    if (bounds.width <= 0 || bounds.height <= 0)
        return s_cMapCoords;
    // The tighter side sets the scale, so the map keeps its proportions. An area of 64 by 64 could
    // grow 8 times in width but only 4 in height: it becomes 256 by 256, starting 128 units into
    // the frame.
    const float scale = std::min(FrameWidth / bounds.width, FrameHeight / bounds.height);
    CGuiExtent place{0, 0, FloatToInt(bounds.width * scale), FloatToInt(bounds.height * scale)};
    place.left = s_cMapCoords.left + FrameWidth / 2 - place.width / 2;
    place.top = s_cMapCoords.top + FrameHeight / 2 - place.height / 2;
    return place;
}

// The caller must make sure that PlayerArea() isn't null. A flipped map is turned by half a
// circle, so both fractions are mirrored.
GuiPoint CPanelWorldMap::ConvertAreaToScreen(const Vector& position) {
    Vector place = PlayerArea()->m_bounds.Locate(position);
    if (PlayerArea()->m_bFlipped)
        place = Vector{1, 1, 0} - place;
    // Heights in the area count upwards but on the screen downwards, hence the subtraction from
    // the bottom. In a rectangle of 256 by 256, the fractions 0.25 and 0.75 give 64 from the left
    // and 192 above the bottom; flipped, they give 192 and 64.
    return {m_AreaRect.left + FloatToInt(static_cast<float>(m_AreaRect.width) * place.x),
            m_AreaRect.Bottom() - FloatToInt(static_cast<float>(m_AreaRect.height) * place.y)};
}

// A note whose object no longer exists counts as unexplored.
bool CPanelWorldMap::IsMapNoteExploredTo(const MapNote& note) {
    const CGameObject* object = FindObject(note.object);
    return object && ActiveArea()->GetFOWCellWorldSpace(object->GetPosition());
}

void CPanelWorldMap::ShowArea(float seconds) {
    const CWorldMapAreaStorage* area = PlayerArea();
    CGuiBorder& map = m_AreaMapLabel.m_Border;
    map.m_Params.SetFillImage(area ? area->m_row.Text(MapColumn::Image) : "");
    m_NoMapText.m_nFlags.visible = !map.m_Params.m_FillImage.IsValid();
    if (area) {
        map.m_Params.m_fRotation = area->m_bFlipped ? FlippedDegrees : 0;
        map.m_bFillInset = true;
        m_Title.m_Text.m_Params.SetStrRef(area->m_row.Int(MapColumn::Name));
        // When swapping views the map grows out of the area's button. When the page opens, it is
        // at full size from the start.
        Move(m_AreaMapLabel, seconds > 0 ? area->m_Extent : m_AreaRect, m_AreaRect, seconds);
        PlacePlayerInArea();
    }
    Fade(m_AreaMapLabel, 0, 1, CoarseStep, seconds);
    Fade(m_Title, 0, 1, CoarseStep, seconds);
    // Notes exist only if the hero's area is in the list, so `area` isn't null inside this loop.
    for (MapNote& note : m_Notes)
        note.shown =
            !m_NoMapText.m_nFlags.visible && (area->m_fFogAlpha <= OpaqueShade || IsMapNoteExploredTo(note));

    Fade(m_LegendButton, DisabledAlpha, 1, FadeStep, seconds);
    // Undoes the IgnoreMouse of ShowWorld by resetting all flags but `active`. LinkInRing goes by
    // these flags, so it has to come afterwards.
    m_LegendButton.m_nFlags = {.active = m_LegendButton.m_nFlags.active};
    LinkInRing({&m_LegendButton, &m_ToggleButton, &m_BackButton});
}

void CPanelWorldMap::HideArea(float seconds) {
    m_NoMapText.m_nFlags.visible = false;
    if (const CWorldMapAreaStorage* area = PlayerArea())
        Move(m_AreaMapLabel, m_AreaRect, area->m_Extent, seconds);
    Fade(m_AreaMapLabel, 1, 0, CoarseStep, seconds);
    Fade(m_Title, 1, 0, FadeStep, seconds);
    for (MapNote& note : m_Notes)
        note.shown = false;
}

void CPanelWorldMap::ShowWorld(float seconds) {
    Fade(m_WorldMapLabel, 0, 1, FadeStep, seconds);
    Fade(m_Select, 0, 1, FadeStep, seconds);
    for (CWorldMapAreaStorage& area : m_Areas)
        Fade(area, 0, 1, CoarseStep, seconds);
    // Starts wherever the label is now. After HideWorld that is far beyond the frame, so the world
    // appears to zoom out into it.
    Move(m_WorldMapLabel, m_WorldMapLabel.m_Extent, s_cMapCoords, seconds);
    if (!m_Areas.empty()) {
        // Puts the cursor on the selected area's button, so the next search near the cursor finds
        // that area again.
        const CGuiExtent& button = m_Areas[m_nSelectedArea].m_Extent;
        MovePlayerIcon({button.left + button.width / 2, button.top + button.height / 2});
    }

    Fade(m_LegendButton, 1, DisabledAlpha, FadeStep, seconds);
    m_LegendButton.IgnoreMouse();
    LinkInRing({&m_ToggleButton, &m_BackButton});
}

void CPanelWorldMap::HideWorld(float seconds) {
    constexpr CGuiExtent ZoomedIn{-640, -480, 1920, 1440};
    Fade(m_WorldMapLabel, 1, 0, FadeStep, seconds);
    Fade(m_Select, 1, 0, FadeStep, seconds);
    // The buttons don't move with the zooming map, so they fade in a quarter of the time.
    for (CWorldMapAreaStorage& area : m_Areas)
        Fade(area, 1, 0, CoarseStep, seconds / 4);
    Move(m_WorldMapLabel, m_WorldMapLabel.m_Extent, ZoomedIn, seconds);
    // Without this, the first frame of the page would still show them.
    if (seconds == 0) {
        m_WorldMapLabel.m_nFlags.visible = m_Select.m_nFlags.visible = false;
        for (CWorldMapAreaStorage& area : m_Areas)
            area.m_nFlags.visible = false;
    }
}

void CPanelWorldMap::PlacePlayerInArea() {
    if (!Player())
        return CExoDebug::Warning(__LINE__, __FILE__,
                                  "CPanelWorldMap::PlacePlayerInArea - PlayerCreature is NULL");
    const GuiPoint place = ConvertAreaToScreen(Player()->GetPosition());
    CentreOn(m_PlayerArrow, place);
    // The cursor starts at the hero, so the next Draw selects a note close by, if there is one.
    MovePlayerIcon(place);
    m_PlayerArrow.m_Border.m_Params.m_fRotation =
        Yaw(Player()->GetOrientation()) + (PlayerArea()->m_bFlipped ? FlippedDegrees : 0);
}

void CPanelWorldMap::Draw(float dt) {
    // The stick comes first, so the selection and its caption already fit the cursor's new place
    // in this same frame.
    MoveByStick(dt);
    if (std::exchange(m_bDirty, false))
        SelectNearCursor();
    CGuiPanel::Draw(dt);
}

void CPanelWorldMap::DrawFogOfWar() {
    // Uses the label's present extent rather than m_AreaRect, so the fog covers the map while it
    // is still growing.
    m_pFogOfWar.Draw(m_AreaMapLabel.m_Border.GetInnerExtent(), PlayerArea()->m_bFlipped, false,
                     PlayerArea()->m_fFogAlpha);
}

void CPanelWorldMap::DrawAfterAllControls(float dt) {
    if (m_bAreaView && PlayerArea() && !m_NoMapText.m_nFlags.visible) {
        DrawFogOfWar();
        // What stands on the map waits until that has grown to its size.
        if (m_AreaMapLabel.m_Extent != m_AreaRect)
            return;
        for (MapNote& note : m_Notes)
            if (note.shown)
                note.icon.Draw(dt);
        m_PlayerArrow.Draw(dt);
    }
    if (m_Caption.m_nFlags.visible)
        m_Caption.Draw(dt);
}
