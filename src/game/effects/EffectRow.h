#pragma once

// The rows of the table of effects that the code asks for by number. Other tables and scripts name further
// rows, so a row stays a plain integer. Beside each stands the meaning of the value that it is made with.

namespace EffectRow {
enum : int {
    Decapitation = 2, // the row of the table of decapitations
    Knockback = 5,    // the row of the table of knockbacks

    // The amount is added to the stat.
    ModHealth = 9,
    ModChi = 10,
    ModFocus = 11,
    ModDrunk = 12,

    DisableAI = 14,
    RingOut = 20, // the row of the table of ring-outs

    // The amount is damage, which resistances, blocks and the difficulty change.
    DrainHealth = 21, // one pulse of damage over time
    DamageHealth = 22,
    DamageChi = 23,
    DamageFocus = 24,
    DamageDrunk = 25,

    StatChange = 27, // the row of the table of stat changes
    Dying = 32,      // the row of the table of ways to die
    Death = 33,
    Resurrection = 35,

    // The amount is added to the player's base.
    ModHealthBase = 37,
    ModChiBase = 38,
    ModFocusBase = 39,

    StatTransfer = 42,      // the row of the table of stat transfers
    Transformation = 53,    // the row of the table of transformations
    Transform = 54,         // the same
    StyleCost = 55,         // the row of the table of transformed states
    Evade = 57,             // the row of the table of evasions
    BatteryProjectile = 63, // the row of the table of stat batteries
    AlwaysScripted = 108,   // runs on the world timer, whoever makes it
    HarmonicStart = 110,    // the status that marks the target
    SlamPause = 112,        // holds a fighter still as his heavy blow lands
};
} // namespace EffectRow
