#pragma once

// A named place with a direction: where the player arrives, where a creature walks to, or a note on the map.

#include "game/world/CGameObject.h"
#include "game/world/aspects/CGameObject_Positional.h"

class CWaypoint final : public CGameObject {
public:
    void CreateStaticCResObject() override;
    int Load(CResGFF* file, CResStruct* fields) override;
    int Save(CResGFF* file, CResStruct* fields) override;

    CWaypoint* AsCWaypoint() override { return this; }
    CGameObject_Positional* GetCGameObject_Positional() override { return &m_cPositional; }

    CResRef GetMapNoteIcon() const;
    CExoString GetMapNoteString() const;

    CExoLocString m_mapNote;
    bool m_bMapNoteEnabled = false; // The waypoint carries a note.
    bool m_bMapNoteDisplay = false; // The maps show it.
    int m_nMapNoteType = 0;         // a row of the table of map notes

private:
    CGameObject_Positional m_cPositional;
};
