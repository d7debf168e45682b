#pragma once

// The sounds of blows that land. A `move` is a row of the style's animation table.

class CArtPlaceable;
class CCreature;

// A block sounds by the target's style. A hit sounds by the move, and by what the target is made of.
void PlayBlockOrHitSound(CCreature& target, const CCreature& attacker, int move, int style, bool unblockable);
void PlayPlaceableHitSound(const CCreature& attacker, CArtPlaceable& placeable, int move, int style);
