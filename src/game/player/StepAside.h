#pragma once

// A follower keeps out of the player's body and path, and out of the camera's view of him and his foe.
// One who supports him also keeps off the foes.

#include "core/math/Vector.h"

class CCreature;
class CPlayerCreature;

// Makes way if need be. It is asked in every frame, and a follower who is busy stays where it is.
void StepAside(CPlayerCreature& player, CCreature& follower);
bool WouldStandInTheWay(const CPlayerCreature& player, const CCreature& follower, const Vector& point);
