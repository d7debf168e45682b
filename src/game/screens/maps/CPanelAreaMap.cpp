/*
 * Draws the area's map with the hero's arrow and markers for noted objects, as a scrolling inset
 * or over the whole screen. SetMiniMapMode switches between the two by changing the scale, the
 * extents and the pause. Each frame, FollowPlayer explores cells and moves the map and arrow, and
 * then WayPointUpdate places the markers. That order matters, because MarkerAt measures from the
 * map label's current place. A marker and its list row share one index.
 */
#include "game/screens/maps/CPanelAreaMap.h"

#include "core/math/Scalars.h"
#include "game/Game.h"
#include "game/app/CGamePause.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/Captions.h"
#include "game/hud/GuiHelpers.h"
#include "game/hud/boxes/TeachingPanels.h"
#include "game/player/CPlayerCreature.h"
#include "game/screens/CExplainedPanel.h"
#include "game/screens/maps/Maps.h"
#include "game/world/CArea.h"
#include "game/world/CObjectStorage.h"

namespace {

constexpr CGuiExtent Inset{512, 40, 88, 88};
constexpr GuiPoint MapOnFullScreen{65, 80};
// At this scale the inset's 88 pixels show 176 units of the world.
constexpr float InsetScale = 0.5f;
constexpr int MarkerSize = 16;
constexpr int CellSize = 24;
constexpr int RowHeight = 25;

void MakeMarker(CGuiImage& marker, const char* image) {
    marker.Initialize({0, 0, MarkerSize, MarkerSize}, GuiImageValues{.m_Image = image});
}

int Scaled(int length, float scale) {
    return FloatToInt(static_cast<float>(length) * scale);
}

} // namespace

CPanelAreaMap::CPanelAreaMap(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    StartLoadFromLayout("areamap");
    AddEvent({GuiEvent::Back, GuiEvent::MenuBack, GuiEvent::RightButtonDown}, this,
             &CPanelAreaMap::OnBackButton);
    InitControl(m_MapLabel, "LabelMapImage");
    InitControl(m_PointList, "ListBoxPoints");
    StopLoadFromLayout();
    BindClick(m_MapLabel, this, &CPanelAreaMap::OnBackButton);
    MakeMarker(m_PlayerArrow, "maparrow");

    if (const CArea* area = ActiveArea()) {
        // Not below 0, because PixelOf uses it as the upper bound of a clamp that starts at 0.
        // Without an area both sizes stay 0.
        m_nMapWidth = std::clamp<int>(area->GetMapImageWidth(), 0, INT16_MAX);
        m_nMapHeight = std::clamp<int>(area->GetMapImageHeight(), 0, INT16_MAX);
        m_MapLabel.m_Border.m_Params.SetFillImage(area->GetMapImage());
    }
    // Comes last, since it sizes the label from the map's width and height and places the arrow.
    SetMiniMapMode(true);
}

// Defined here, where CGamePause is a complete type; the header only declares it, and m_pause has
// to delete it.
CPanelAreaMap::~CPanelAreaMap() = default;

void CPanelAreaMap::SetMiniMapMode(bool mini) {
    m_bMiniMap = mini;
    // The game is paused for as long as this object exists, so returning to the inset ends the
    // pause.
    m_pause = mini ? nullptr : std::make_unique<CGamePause>();
    // The game's own input would never reach the list, or the way back.
    m_bGrabInput = !mini;
    SetVisible(GetVisible());

    m_fScale = mini ? InsetScale : 1;
    SetBackground(mini ? "" : "opt_control");
    Resize(m_MapLabel, Scaled(m_nMapWidth, m_fScale), Scaled(m_nMapHeight, m_fScale));
    SetExtent(mini ? Inset : CGuiExtent{0, 0, CManagerVorlings::ScreenWidth, CManagerVorlings::ScreenHeight});
    m_PointList.m_nFlags.visible = !mini;
    ShowWayBack(!mini);
    SetActiveControl(&m_PointList, Silently);
    // Needs the new scale and extents from above, and gives the markers below the map's final
    // place.
    FollowPlayer();
    WayPointUpdate(!mini);
}

void CPanelAreaMap::ShowWayBack(bool shown) {
    // Opens a help bar only if there is none, and remembers it. A bar that was opened elsewhere is
    // therefore left alone when the map shrinks.
    if (shown && !Gui().GetHelpBar()) {
        m_wayBack = Gui().Open<CPanelHelpBar>();
        Gui().SetHelpBarText(BackToGameHelpText);
    } else if (!shown && m_wayBack) {
        Gui().DeletePanel(Panel::HelpBar);
    }
}

void CPanelAreaMap::SetToBeDeleted(RemovalTime time) {
    // The help bar is a panel of its own and would otherwise outlast the map.
    ShowWayBack(false);
    CGuiPanel::SetToBeDeleted(time);
}

void CPanelAreaMap::OnBackButton(CGuiControl*, long value) {
    if (IsPositive(value) && !m_bMiniMap)
        SetMiniMapMode(true);
}

GuiPoint CPanelAreaMap::PixelOf(const Vector& position) const {
    return {std::clamp(FloatToInt(position.x), 0, m_nMapWidth),
            std::clamp(FloatToInt(position.y), 0, m_nMapHeight)};
}

CGuiExtent CPanelAreaMap::MarkerAt(const Vector& position) const {
    const GuiPoint pixel = PixelOf(position);
    const int size = Scaled(MarkerSize, m_fScale);
    const CGuiExtent& map = m_MapLabel.m_Extent;
    // The marker is centred on its point. At scale 0.5 it is 8 pixels wide, so pixel 100 puts its
    // left edge at 50 - 4 = 46 from the map's.
    return {map.left + Scaled(pixel.x, m_fScale) - size / 2, map.top + Scaled(pixel.y, m_fScale) - size / 2,
            size, size};
}

void CPanelAreaMap::SetFOWCell(GuiPoint pixel) {
    // Pixels 48 to 71 all fall into cell 2. Exploring a cell again changes nothing, as this is a
    // set.
    m_FogOfWar.emplace(pixel.x / CellSize, pixel.y / CellSize);
}

bool CPanelAreaMap::GetFOWCell(GuiPoint pixel) const {
    return m_FogOfWar.contains({pixel.x / CellSize, pixel.y / CellSize});
}

void CPanelAreaMap::FollowPlayer() {
    // One less than a cell, so that the steps to either side reach no further than the
    // neighbouring cells. From x = 50 the three columns are at 27, 50 and 73, in the cells 1, 2
    // and 3.
    constexpr float Reach = CellSize - 1;
    if (!Player())
        return;
    const Vector position = Player()->GetPosition();
    for (const float across : {-Reach, 0.0f, Reach})
        for (const float along : {-Reach, 0.0f, Reach})
            SetFOWCell(PixelOf(position + Vector{across, along, 0}));

    const GuiPoint pixel = PixelOf(position);
    const auto scroll = [this](int point, int mapSize, int windowSize) {
        // Centres the hero but keeps the map's edges out of the window. For a map 200 pixels wide
        // on screen, the hero at 100 gives 44 - 50 = -6, at 20 it gives 0, and at 400 it stops at
        // 88 - 200 = -112.
        return std::max(std::min(windowSize / 2 - Scaled(point, m_fScale), 0), windowSize - mapSize);
    };
    const CGuiExtent& map = m_MapLabel.m_Extent;
    if (m_bMiniMap)
        MoveTo(m_MapLabel, scroll(pixel.x, map.width, Inset.width),
               scroll(pixel.y, map.height, Inset.height));
    else
        MoveTo(m_MapLabel, MapOnFullScreen.x, MapOnFullScreen.y);

    m_PlayerArrow.SetExtent(MarkerAt(position));
    m_PlayerArrow.m_Params.m_fRotation = Yaw(Player()->GetOrientation());
}

std::vector<CGameObject*> CPanelAreaMap::FindMarkedObjects() const {
    std::vector<CGameObject*> marked;
    for (const ObjectType type : {ObjectType::Waypoint, ObjectType::Creature})
        for (CGameObject* object : Objects().GetAll(type))
            if (HasMapNote(*object) && (type == ObjectType::Creature || !MapNoteText(*object).IsEmpty()) &&
                GetFOWCell(PixelOf(object->GetPosition())))
                marked.push_back(object);
    return marked;
}

void CPanelAreaMap::WayPointUpdate(bool rebuild) {
    const std::vector<CGameObject*> objects = FindMarkedObjects();
    m_nNumPoints = static_cast<int>(objects.size());
    // Markers are added but not removed; m_nNumPoints tells how many of them are in use.
    while (m_Points.size() < objects.size())
        MakeMarker(m_Points.emplace_back(), "mappoint");
    for (size_t index = 0; index < objects.size(); ++index)
        m_Points[index].SetExtent(MarkerAt(objects[index]->GetPosition()));

    if (rebuild)
        ListMarkers(objects);
    // On the full screen the closest marker is chosen only when the list is built, so later frames
    // do not undo the player's own choice.
    if (rebuild || m_bMiniMap)
        SelectClosestWaypoint();
}

void CPanelAreaMap::ListMarkers(const std::vector<CGameObject*>& objects) {
    // Has to happen while m_nSelected still belongs to the old rows, or the old marker would keep
    // its highlight.
    SetSelectedMarker("mappoint");
    const auto* prototype = m_PointList.GetProtoItem<CGuiLabelHilight>();
    if (!prototype)
        return;
    std::vector<CGuiControl*> rows;
    for (CGameObject* object : objects) {
        auto* row = new CGuiLabelHilight;
        row->Initialize(prototype->m_Extent, prototype);
        Resize(*row, row->m_Extent.width, RowHeight);
        row->m_Text.m_Params.SetText(MapNoteText(*object));
        row->AddEvent(GuiEvent::FocusIn, this, &CPanelAreaMap::OnEnterWaypoint);
        row->AddEvent(GuiEvent::FocusOut, this, &CPanelAreaMap::OnExitWaypoint);
        rows.push_back(row);
    }
    m_PointList.AddControls(rows, {.prune = true});
}

void CPanelAreaMap::SetSelectedMarker(const char* image) {
    if (const int index = m_PointList.m_nSelected; index >= 0 && index < std::ssize(m_Points))
        m_Points[index].m_Params.SetImage(image);
}

// All markers are as large as the arrow, so their corners are as far apart as their middles.
void CPanelAreaMap::SelectClosestWaypoint() {
    const auto distance = [this](const CGuiImage& marker) {
        return std::hypot(marker.m_Extent.left - m_PlayerArrow.m_Extent.left,
                          marker.m_Extent.top - m_PlayerArrow.m_Extent.top);
    };
    // Stops at m_nNumPoints, as the markers behind it are left over from earlier frames.
    const auto closest =
        std::ranges::min_element(m_Points.begin(), m_Points.begin() + m_nNumPoints, {}, distance);
    if (const int index = static_cast<int>(closest - m_Points.begin()); index != m_PointList.m_nSelected)
        m_PointList.SetSelectedControl(index, Silently);
}

void CPanelAreaMap::Draw(float dt) {
    FollowPlayer();
    WayPointUpdate(false);
    CGuiPanel::Draw(dt);
}

void CPanelAreaMap::DrawAfterAllControls(float dt) {
    // Drawn after the controls, so that the map image does not cover the markers. The arrow comes
    // last and lies on top of them.
    for (int index = 0; index < m_nNumPoints; ++index)
        m_Points[index].Draw(dt);
    m_PlayerArrow.Draw(dt);
}
