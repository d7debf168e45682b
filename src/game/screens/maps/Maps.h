#pragma once

// What the maps share: the table of maps, the objects that get a note, and the shade over the unexplored.

#include "core/math/Vector.h"
#include "core/resources/CResRef.h"
#include "game/world/CObjectId.h"
#include "game/world/TableRow.h"
#include "gui/CGuiExtent.h"

#include <memory>
#include <vector>

class CGameObject;
class CZypGUIBitfield;

// The columns of RulesTable::WorldMap. Its row 0 is the world map, with its size as Right and Bottom.
enum class MapColumn {
    Tag = 1,
    Image = 2,
    Left = 3,
    Top = 4,
    Right = 5,
    Bottom = 6,
    ButtonOfLastState = 7, // then those of the states 2, 1 and 0
    ButtonX = 11,
    ButtonY = 12,
    Name = 13,
    Listed = 14,
    Scale = 15, // GUI units of the minimap for each unit of the world
    Flipped = 17,
    Scrolls = 19,
    Shade = 20,
};

// The part of the world that an area's map shows.
struct MapBounds {
    MapBounds() = default;
    explicit MapBounds(const TableRow& row);

    // From 0 to 1 across the map, with y upwards. A map without a size has everything at 0.
    Vector Locate(const Vector& position) const;

    float left = 0, bottom = 0, width = 0, height = 0;
};

inline constexpr float FlippedDegrees = 180;

// The waypoints, and then the creatures, that the area's file has placed.
std::vector<CGameObject*> ObjectsThatMayHaveNotes();
// A waypoint whose note is on, or a living creature who has a quest to give.
bool HasMapNote(CGameObject& object);
CResRef MapNoteIcon(CGameObject& object);
CExoString MapNoteText(CGameObject& object);

// A copy of the active area's fog of war that can be drawn. Without one it draws nothing.
class MapFog {
public:
    MapFog();
    ~MapFog();

    void CopyAll();
    // Only one map may use this: it takes the area's note of what has changed.
    void CopyChanges();
    void Draw(const CGuiExtent& place, bool flipped, bool aboutViewportCentre, float opacity);

private:
    std::unique_ptr<CZypGUIBitfield> m_pCells;
};
