#pragma once

// The effects that a creature's move puts on others, as far as blows, spells and projectiles share them.

#include <memory>

class CCreature;
class CGameEffect;
struct CAnimMoveStorage;
struct CCutsceneStyleMove;

// Whether no block holds against this move of the creature.
bool IsUnblockable(const CCreature& attacker, const CAnimMoveStorage& move);

// The cut-scene move that the creature is making, if it brings an effect of its own instead of the usual one.
const CCutsceneStyleMove* FindScriptedMoveWithEffect(const CCreature& attacker);
// Null for a move that is meant to have no effect at all.
std::unique_ptr<CGameEffect> CreateScriptedMoveEffect(const CCutsceneStyleMove& move);
