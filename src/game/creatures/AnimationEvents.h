#pragma once

// What a creature does at the events of its body's animations that aren't part of a fight: sounds, footprints
// and the leading foot.
//
// Each is a callback of the engine. The first pointer is the creature, and the second the integer of the key.

class CZypObject;

void LandingEvent(CZypObject* model, const char* event, void* creature, void* argument);
void JumpSoundEvent(CZypObject* model, const char* event, void* creature, void* argument);
// The argument is 0 for the left foot.
void FootstepEvent(CZypObject* model, const char* event, void* creature, void* argument);
void SetFootstepL(CZypObject* model, const char* event, void* creature, void* argument);
void SetFootstepR(CZypObject* model, const char* event, void* creature, void* argument);
void AttackSoundEvent(CZypObject* model, const char* event, void* creature, void* argument);
void WeaponHitGroundEvent(CZypObject* model, const char* event, void* creature, void* argument);
// In these three the argument chooses the sound.
void SwingSoundEvent(CZypObject* model, const char* event, void* creature, void* argument);
void SoundSetEvent(CZypObject* model, const char* event, void* creature, void* argument);
void AmbientSoundEvent(CZypObject* model, const char* event, void* creature, void* argument);

// How many plain attack voices come before the next battle cry.
int DrawAttackSoundCountdown();
