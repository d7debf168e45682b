#pragma once

// Small questions about those who fight, which targeting, the combat AI and the hits all ask. The lists are
// copies, and are good until the frame ends.

#include <vector>

class CCreature;
class CGameObject;

// In the order of the storage, and without the player.
std::vector<CCreature*> CreaturesOfArea();
// Those of each active combat area in which the creature stands. One who is in two of them is listed twice.
std::vector<CGameObject*> FellowParticipants(const CCreature& creature);

int FactionOf(const CCreature& creature);
// Debilitated, or held by damage over time.
bool IsHelpless(const CCreature& creature);
float DistanceBetween(const CGameObject& a, const CGameObject& b);
// The creature's main target, if that is a creature.
CCreature* MainTargetOf(const CCreature& creature);
// Of the head above the feet. 0 for a creature that isn't active.
float HeightOf(const CCreature& creature);
// The same for one who stands upright, however it bends or rears at present.
float StandingHeightOf(const CCreature& creature);

// Whether the creature's body could go straight to the other object, which may itself be in the way. Raised above the
// ground, it passes over creatures and placeables that are no taller than that.
bool IsWayFreeTo(const CCreature& creature, const CGameObject& other, float raisedBy = 0);
