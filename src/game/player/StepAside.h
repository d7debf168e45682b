#pragma once

// A follower keeps out of the player's body and path, and out of the camera's view of him and his foe.
// One who supports him also keeps off the foes.

#include "core/math/Vector.h"

#include <optional>

class CCreature;
class CPlayerCreature;

// Makes way if need be. It is asked in every frame, and a follower who is busy stays where it is.
void StepAside(CPlayerCreature& player, CCreature& follower);
bool WouldStandInTheWay(const CPlayerCreature& player, const CCreature& follower, const Vector& point);

// Outside a fight, a follower waits beside a player who stands, and out of the picture's middle.
bool IsResting(const CPlayerCreature& player);
// The goal is where the follower stands or is going. It stays the place if it is good enough.
std::optional<Vector> FindPlaceBeside(const CPlayerCreature& player, CCreature& follower, const Vector& goal);
