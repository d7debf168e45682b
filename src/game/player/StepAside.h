#pragma once

// Lets a follower make way: out of the player's body and path, and out of the camera's view of him and his foe.
// It is asked in every frame, and a follower who is busy stays where it is.

class CCreature;
class CPlayerCreature;

void StepAside(const CPlayerCreature& player, CCreature& follower);
