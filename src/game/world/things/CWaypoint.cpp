/*
 * Loads and saves a waypoint with its note for the map, and gives the maps the icon and text of
 * that note.
 */
#include "game/world/things/CWaypoint.h"

#include "game/world/ObjectTemplate.h"
#include "game/world/TableRow.h"

namespace {

enum class MapNoteColumn { Icon = 1 };

} // namespace

void CWaypoint::CreateStaticCResObject() {
    m_pTemplate = std::make_unique<ObjectTemplate>(ObjectType::Waypoint, m_cTemplateResRef);
}

int CWaypoint::Load(CResGFF* file, CResStruct* owner) {
    const SavedFields fields(file, owner);
    m_mapNote = fields.Text("MapNote");
    fields.Read("MapNoteEnabled", m_bMapNoteEnabled);
    // Falls back on the value of MapNoteEnabled, which must therefore be read first. Save uses the
    // same fallback, so that both agree on what a missing field means.
    fields.Read("MapNoteDisplay", m_bMapNoteDisplay, m_bMapNoteEnabled);
    fields.Read("MapNoteType", m_nMapNoteType);
    return CGameObject::Load(file, owner);
}

int CWaypoint::Save(CResGFF* file, CResStruct* owner) {
    SavedFields fields(file, owner);
    fields.WriteText("MapNote", m_mapNote);
    fields.Write("MapNoteEnabled", m_bMapNoteEnabled);
    fields.Write("MapNoteDisplay", m_bMapNoteDisplay, m_bMapNoteEnabled);
    fields.Write("MapNoteType", m_nMapNoteType);
    return CGameObject::Save(file, owner);
}

CResRef CWaypoint::GetMapNoteIcon() const {
    const CExoString icon = TableRow(RulesTable::MapNotes, m_nMapNoteType).Text(MapNoteColumn::Icon);
    // A note type without an icon in the table gets the general one, so the maps always have a
    // name to load.
    return icon.IsEmpty() ? CResRef("ui_mapnote") : CResRef(icon);
}

CExoString CWaypoint::GetMapNoteString() const {
    return m_mapNote.GetString(Gender::Male);
}
