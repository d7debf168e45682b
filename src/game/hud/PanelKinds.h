#pragma once

// How the GUI manager makes each type of panel, and what it does with it.

#include "game/hud/Panel.h"

class CGuiPanel;
class CManagerVorlings;

namespace PanelTrait {
enum : uint32_t {
    Modal = 0x1,
    GrabsInput = 0x2,  // while it is visible, the GUI has the input
    BlocksScene = 0x4, // while it is visible, the 3D scene isn't drawn
    ShowsCursor = 0x8,
    DeafWhenHidden = 0x10,
    LeavesAfterDrawing = 0x20,
    OpensUnasked = 0x40, // out of a talk or a script, where early presses are meant for something else
};
}

struct PanelKind {
    bool Has(uint32_t trait) const { return traits & trait; }

    Panel type;
    CGuiPanel* (*make)(CManagerVorlings* manager, unsigned argument);
    uint32_t traits = 0;
    uint32_t tutorial = 0; // the text that is shown when the panel first opens
};

// Null for a number that no class has.
const PanelKind* FindPanelKind(Panel type);
