#pragma once

// What the combat input and the move resolver both ask about the player's stick and block button.

#include "core/math/Vector.h"

class CCreature;
class CPlayerCreature;

// Hands the stick to the player's control, which walks him.
void Steer(CPlayerCreature& player, float x, float y);
// The stick's direction as the player sees it in the side view, in which the stick is read turned by a quarter.
Vector TurnForSideView(CPlayerCreature& player, float x, float y);
// Whether the player's style evades by the stick at this moment.
bool MayEvadeByStick(const CCreature& player);
// One style can't block while it plays certain animations.
bool IsBlockDisabled(const CCreature& player);
