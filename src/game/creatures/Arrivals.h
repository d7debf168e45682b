#pragma once

// What is seen when a creature comes out of nowhere. To fade in, it must have its models.

#include <cstdint>

class CCreature;

// A flash round a follower that a script has called.
void ShowSummoning(CCreature& follower);
// A follower fades in, as when it takes the place of another.
void ShowArrival(CCreature& follower);
// A fighter who found no way on foot appears as if by magic.
void ShowTeleport(CCreature& fighter);
