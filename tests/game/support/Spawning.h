#pragma once

// Objects that a test makes for itself, from the templates of a BenchSource "NAME.objects".

#include "game/Game.h"
#include "game/creatures/CCreature.h"
#include "game/world/CObjectStorage.h"

#include <stdexcept>

// A missing template or slot fails the test and ends it.
inline CGameObject& Spawn(const char* name, ObjectType type, const Vector& position) {
    CGameObject* object = Objects().CreateDynamicGameObject(name, type);
    if (!object)
        throw std::runtime_error(std::string("Can't make ") + name);
    object->GetCGameObject_Positional()->SetPosition(position);
    object->Activate();
    return *object;
}

inline CCreature& SpawnCreature(const char* name, const Vector& position) {
    return *Spawn(name, ObjectType::Creature, position).AsCCreature();
}
