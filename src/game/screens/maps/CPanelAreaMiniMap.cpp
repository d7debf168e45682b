/*
 * Shows the area's map in a small or large window at the top right, or hides it. SetArea reads the
 * image, bounds and scale from the world map table, loads the notes and the fog, and then has
 * SetMapMode fit the window to the map. Each frame, FollowPlayer scrolls the map under the hero,
 * and RepositionMapNotes places the icons from the label's new extent, so it has to run second.
 * Notes, fog, compass and north mark are drawn after the controls, in that order.
 */
#include "game/screens/maps/CPanelAreaMiniMap.h"

#include "core/math/Scalars.h"
#include "game/Game.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/player/CPlayerCreature.h"
#include "input/touch/TouchControls.h"

namespace {

constexpr CGuiExtent g_cOffExtent{-1, -1, 1, 1};
constexpr CGuiExtent g_cSmallExtent{512, 8, 120, 120};
constexpr CGuiExtent g_cLargeExtent{432, 8, 200, 200};
constexpr float GrowingSeconds = 0.25f;

constexpr float ScreenWidth = CManagerVorlings::ScreenWidth;
constexpr float ScreenHeight = CManagerVorlings::ScreenHeight;

// Keeps the map's edges out of the window. Gives by how much the offset was changed.
int KeepCovering(int& offset, int mapSize, int windowSize) {
    const int wanted = offset;
    // With a window of 120 and a map of 300, an offset of 20 becomes 0 and gives -20, and one of
    // -200 becomes -180 and gives 20.
    offset = std::max(std::min(offset, 0), windowSize - mapSize);
    return offset - wanted;
}

// The button that brings a hidden minimap back lies at the right edge, beside those for help and saving.
CGuiExtent PlaceOfHiddenMap() {
    CGuiExtent place{576, 0, 64, 128};
    std::optional<float> helpTop, saveBottom;
    float x0, y0, x1, y1;
    // The loop ends at the first number for which there is no control.
    for (int control = 0; GetControlName(control, &x0, &y0, &x1, &y1); ++control) {
        if (GetControlType(control) == TOUCH_HELP)
            helpTop = y1;
        else if (GetControlType(control) == TOUCH_SAVE)
            saveBottom = y0;
    }
    // Centres the button in the gap between the two controls, whose coordinates count upwards from
    // the bottom. With a height of 480, edges at 0.5 and 0.8 leave the gap from 96 to 240, and a
    // button of 128 gets its top at 104. If either control is missing, the top stays 0.
    if (helpTop && saveBottom)
        place.top =
            FloatToInt((1 - *helpTop) * ScreenHeight +
                       ((*helpTop - *saveBottom) * ScreenHeight - static_cast<float>(place.height)) / 2);
    return place;
}

} // namespace

CPanelAreaMiniMap::CPanelAreaMiniMap(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    StartLoadFromLayout("areaminimap");
    InitControl(m_MapLabel, "LabelMapImage");
    InitControl(m_PlayerLabel, "LabelPlayer");
    // These lie over the fog, which is drawn after the listed controls.
    InitControl(m_Compass, "LabelCompass", Unlisted);
    InitControl(m_North, "lNorth", Unlisted);
    InitControl(m_NoteProto, "lMapNote", Unlisted);
    StopLoadFromLayout();
    m_MapLabel.m_Border.m_bFillRotatePivot = m_Compass.m_Border.m_bFillRotatePivot = true;
    // Behind the other listed controls, or the map would cover the hero's arrow.
    if (m_Controls.Contains(&m_MapLabel))
        SendControlToBack(&m_MapLabel);
    SetMapMode(Options().m_eMiniMapMode);
}

void CPanelAreaMiniMap::SetArea(const CExoString& tag) {
    // The first row with this tag wins. Without one the current map stays.
    for (int row = 0; row < RowCount(RulesTable::WorldMap); ++row)
        if (TableRow(RulesTable::WorldMap, row).Text(MapColumn::Tag).CompareNoCase(tag))
            return SetArea(row);
}

void CPanelAreaMiniMap::SetArea(int row) {
    static constexpr float LargestMap = INT16_MAX;
    const TableRow area(RulesTable::WorldMap, row);
    if (!area.Exists())
        return CExoDebug::Warning(__LINE__, __FILE__,
                                  "Trying to get the minimap of an area not in the mini map 2da");

    m_bounds = MapBounds(area);
    m_fScale = area.Float(MapColumn::Scale);
    m_bFlipped = area.Int(MapColumn::Flipped);
    m_fFogAlpha = area.Float(MapColumn::Shade);
    m_bScrolls = area.Int(MapColumn::Scrolls);
    const auto size = [this](float length) {
        // Limited before the conversion, so that even a huge scale or a negative length gives a
        // usable size.
        return FloatToInt(std::clamp(length * m_fScale, 0.0f, LargestMap));
    };
    m_MapLabel.SetExtent({0, 0, size(m_bounds.width), size(m_bounds.height)});
    m_MapLabel.m_Border.m_Params.SetFillImage(area.Text(MapColumn::Image));
    m_MapLabel.m_Border.m_Params.m_fRotation = m_bFlipped ? FlippedDegrees : 0;

    LoadMapNotes();
    m_pFogOfWar.CopyAll();
    // Comes after the label has its size, which FitToMap reads. An area without an image hides the
    // window.
    SetMapMode(HasImage() ? m_eMode : MiniMapMode::Off);
}

void CPanelAreaMiniMap::LoadMapNotes() {
    m_MapNotes.clear();
    // Takes in all objects that may have a note; RepositionMapNotes decides in each frame which of
    // them show one. The id is kept because an object may vanish in the meantime.
    for (CGameObject* object : ObjectsThatMayHaveNotes()) {
        MapNote& note = m_MapNotes.emplace_back();
        note.object = object->GetId();
        note.icon.Initialize(m_NoteProto.m_Extent, &m_NoteProto);
        note.icon.m_Border.m_Params.SetFillImage(MapNoteIcon(*object));
    }
}

void CPanelAreaMiniMap::CycleMode() {
    // The order is off, small, large and off again.
    if (!HasImage() || m_eMode == MiniMapMode::Large)
        SetMapMode(MiniMapMode::Off);
    else
        SetMapMode(m_eMode == MiniMapMode::Off ? MiniMapMode::Small : MiniMapMode::Large);
}

// A small map keeps the right edge. The frame takes a little of the place.
CGuiExtent CPanelAreaMiniMap::FitToMap(CGuiExtent place) const {
    constexpr int Frame = 3;
    // A map 100 wide and 300 high in a place of 120 by 120 gives a window of 97 by 117.
    const int width = std::min(place.width, m_MapLabel.m_Extent.width);
    const int height = std::min(place.height, m_MapLabel.m_Extent.height);
    return {place.Right() - width + 1, place.top + 1, width - Frame, height - Frame};
}

void CPanelAreaMiniMap::SetMapMode(eMapMode mode) {
    const bool grows = mode == MiniMapMode::Large;
    if (!grows && mode != MiniMapMode::Small)
        mode = MiniMapMode::Off;
    // The constructor reads the mode back from the options, so a new panel starts in the mode that
    // was used last.
    Options().m_eMiniMapMode = m_eMode = mode;

    // Growing starts from the small place, whatever the window was before. The other modes take
    // effect at once.
    const CGuiExtent from = grows ? g_cSmallExtent : m_Extent;
    const CGuiExtent to = FitToMap(grows                        ? g_cLargeExtent
                                   : mode == MiniMapMode::Small ? g_cSmallExtent
                                                                : g_cOffExtent);
    // A growth that is still under way would otherwise go on changing the window after the new
    // mode is set.
    m_EventScheduler.CleanLists(CGuiEventScheduler::Moves);
    if (grows)
        m_EventScheduler.AddEventMove(from, to, GrowingSeconds, 0, GuiEventType::Replace);
    SetExtent(grows ? from : to);
    m_fAlpha = 1;
    m_bMoving = grows;
}

void CPanelAreaMiniMap::SetExtent(const CGuiExtent& extent) {
    CGuiPanel::SetExtent(extent);
    // One pixel larger than the window on each side. Since this is done here, the compass and the
    // north mark follow whenever the window's extent is set.
    m_Compass.SetExtent({-1, -1, extent.width + 2, extent.height + 2});
    MoveTo(m_North, extent.width / 2 - m_North.m_Extent.width / 2, m_North.m_Extent.top);
}

GuiPoint CPanelAreaMiniMap::ScrollTo(const Vector& position) {
    CGuiExtent map = m_MapLabel.m_Extent;
    const Vector place = m_bounds.Locate(position);
    map.left = m_Extent.width / 2 - FloatToInt(place.x * static_cast<float>(map.width));
    // Locate counts upwards and the screen downwards, hence 1 - place.y.
    map.top = m_Extent.height / 2 - FloatToInt((1 - place.y) * static_cast<float>(map.height));
    const GuiPoint shift{KeepCovering(map.left, map.width, m_Extent.width),
                         KeepCovering(map.top, map.height, m_Extent.height)};
    m_MapLabel.SetExtent(map);
    // Tells how far the hero is from the window's middle. With a window of 120, a map of 300 and
    // the hero at 0.1, the left edge would be 60 - 30 = 30 but is held at 0, so the shift is -30
    // and the arrow belongs at 30.
    return shift;
}

void CPanelAreaMiniMap::FollowPlayer() {
    const CPlayerCreature* player = Player();
    if (!player)
        return;
    const GuiPoint shift = m_bScrolls ? ScrollTo(player->GetPosition()) : GuiPoint();
    const auto place = [this](int window, int offset, int size) {
        // A flipped map is turned about, so the shift counts the other way. The arrow is then kept
        // inside the window.
        return std::max(std::min(window / 2 + (m_bFlipped ? -offset : offset) - size / 2, window - size), 0);
    };
    const CGuiExtent& arrow = m_PlayerLabel.m_Extent;
    MoveTo(m_PlayerLabel, place(m_Extent.width, shift.x, arrow.width),
           place(m_Extent.height, shift.y, arrow.height));
    m_PlayerLabel.m_Border.m_Params.m_fRotation =
        Yaw(player->GetOrientation()) + (m_bFlipped ? FlippedDegrees : 0);
}

void CPanelAreaMiniMap::RepositionMapNotes() {
    const CGuiExtent& map = m_MapLabel.m_Extent;
    for (MapNote& note : m_MapNotes) {
        CGameObject* object = FindObject(note.object);
        note.icon.m_nFlags.visible = object && HasMapNote(*object);
        if (!note.icon.m_nFlags.visible)
            continue;
        const Vector place = m_bounds.Locate(object->GetPosition());
        GuiPoint point{map.left + FloatToInt(static_cast<float>(map.width) * place.x),
                       map.Bottom() - FloatToInt(static_cast<float>(map.height) * place.y)};
        // Mirrored through the window's middle to match the turned image: in a window 120 wide, 30
        // becomes 90.
        if (m_bFlipped)
            point = {m_Extent.width - point.x, m_Extent.height - point.y};
        MoveTo(note.icon, point.x, point.y);
    }
}

void CPanelAreaMiniMap::PlaceTouchButton() const {
    constexpr int NarrowestButton = 64;
    // A hidden window is far narrower than this, so the button moves to the place from which the
    // map can be brought back.
    const CGuiExtent place = m_Extent.width >= NarrowestButton ? m_Extent : PlaceOfHiddenMap();
    // Converts to fractions of the screen counted from the bottom, which is why the lower edge is
    // passed before the upper one.
    SetControlPlacement(PLACEMENT_MINIMAP, static_cast<float>(place.left) / ScreenWidth,
                        1 - static_cast<float>(place.Bottom()) / ScreenHeight,
                        static_cast<float>(place.Right()) / ScreenWidth,
                        1 - static_cast<float>(place.top) / ScreenHeight);
}

void CPanelAreaMiniMap::Draw(float dt) {
    // Also done while the map is off, since the button is then needed to show it again.
    PlaceTouchButton();
    if (m_eMode != MiniMapMode::Off && HasImage()) {
        FollowPlayer();
        RepositionMapNotes();
        CGuiPanel::Draw(dt);
    }
    // This can only end the moving state; SetMapMode starts it.
    m_bMoving &= m_EventScheduler.GetNumPendingEvents() > 0;
}

void CPanelAreaMiniMap::DrawAfterAllControls(float dt) {
    for (MapNote& note : m_MapNotes)
        if (note.icon.m_nFlags.visible && !m_bMoving)
            note.icon.Draw(dt);
    m_pFogOfWar.CopyChanges();
    m_pFogOfWar.Draw(m_MapLabel.m_Extent, m_bFlipped, true, m_fFogAlpha);
    m_Compass.Draw(dt);
    m_North.Draw(dt);
}
