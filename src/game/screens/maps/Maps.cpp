/*
 * Turns a map's table row, the notes of objects and the area's fog of war into what a map can
 * draw. Locate gives a position as fractions of the map. ObjectsThatMayHaveNotes collects mere
 * candidates, and HasMapNote then judges each by its present state, so its answer can change while
 * the list stays the same. The fog is drawn from a copy: CopyAll has to make it before CopyChanges
 * or Draw have any effect.
 */
#include "game/screens/maps/Maps.h"

#include "engine/gui/CZypGUIBitfield.h"
#include "game/Game.h"
#include "game/creatures/CCreature.h"
#include "game/world/CArea.h"
#include "game/world/CObjectStorage.h"
#include "game/world/things/CWaypoint.h"

namespace {

FogOfWar* AreaFog() {
    CArea* area = ActiveArea();
    return area && area->m_fogOfWar ? &*area->m_fogOfWar : nullptr;
}

} // namespace

// Width and height are worked out from left and bottom, so those two fields have to stay declared
// first. Left -50 and Right 150 give a width of 200.
MapBounds::MapBounds(const TableRow& row)
    : left(row.Float(MapColumn::Left))
    , bottom(row.Float(MapColumn::Bottom))
    , width(row.Float(MapColumn::Right) - left)
    , height(row.Float(MapColumn::Top) - bottom) {}

Vector MapBounds::Locate(const Vector& position) const {
    // What lies far outside stays outside, without numbers that overflow.
    static constexpr float Farthest = 100;
    // With left 20 and width 80, x = 60 gives 0.5. A size of zero or less gives 0 instead of a
    // division.
    const auto fraction = [](float offset, float size) {
        return size > 0 ? std::clamp(offset / size, -Farthest, Farthest) : 0;
    };
    return {fraction(position.x - left, width), fraction(position.y - bottom, height), 0};
}

std::vector<CGameObject*> ObjectsThatMayHaveNotes() {
    std::vector<CGameObject*> objects;
    for (const ObjectType type : {ObjectType::Waypoint, ObjectType::Creature})
        for (CGameObject* object : Objects().GetAll(type))
            if (object->GetId().IsPersistent())
                objects.push_back(object);
    return objects;
}

bool HasMapNote(CGameObject& object) {
    if (const CWaypoint* waypoint = object.AsCWaypoint())
        return waypoint->m_bMapNoteEnabled && waypoint->m_bMapNoteDisplay;
    const CCreature* creature = object.AsCCreature();
    return creature && creature->m_bPlotGiver && creature->IsActive() && !creature->IsDeadOrDying();
}

CResRef MapNoteIcon(CGameObject& object) {
    const CWaypoint* waypoint = object.AsCWaypoint();
    if (!waypoint)
        return "ui_mp_plot";
    const CResRef icon = waypoint->GetMapNoteIcon();
    return icon.IsValid() ? icon : "ui_mp_reg";
}

CExoString MapNoteText(CGameObject& object) {
    const CWaypoint* waypoint = object.AsCWaypoint();
    return waypoint ? waypoint->GetMapNoteString() : object.GetFullName().GetString(0);
}

MapFog::MapFog() = default;
MapFog::~MapFog() = default;

void MapFog::CopyAll() {
    const FogOfWar* fog = AreaFog();
    // The old copy goes even when the area has no fog, or the shade of the area before would stay.
    m_pCells.reset(fog ? NewCZypGUIBitfield() : nullptr);
    if (!fog)
        return;
    m_pCells->ResizeArray(FogOfWar::Columns, FogOfWar::Rows);
    m_pCells->SetBitsFromBitfield(fog->GetRows().data());
}

void MapFog::CopyChanges() {
    FogOfWar* fog = AreaFog();
    if (!fog || !m_pCells)
        return;
    int left, top, right, bottom;
    fog->GetFogOfWarDirtyRect(left, top, right, bottom);
    if (left < right)
        m_pCells->SetBitsFromBitfield(fog->GetRows().data(), left, top, right, bottom);
    // Cleared after the copy, so that the next call finds just what has changed since this one.
    fog->ClearFogOfWarDirtyRect();
}

void MapFog::Draw(const CGuiExtent& place, bool flipped, bool aboutViewportCentre, float opacity) {
    if (!m_pCells || !AreaFog())
        return;
    ZypGUIDrawData data;
    data.SetExtent(place.left, place.top, place.width, place.height);
    data.SetTransforms(GuiFlip::Vertical, flipped ? FlippedDegrees : 0, aboutViewportCentre);
    data.SetColor({0, 0, 0}, opacity);
    m_pCells->Draw(data);
}
