#pragma once

// The hero in an empty combat area, with a ledge along x = 0, a wall along y = 20 and open ends elsewhere. He
// stands at 10, 30 and faces north. Tests put foes in from the templates of tests/game/data/fighters.objects.

#include "game/Game.h"
#include "game/cameras/CameraType.h"
#include "game/combat/CTargetingSystem.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CObjectStorage.h"
#include "tests/game/support/GameBench.h"

class Arena : public GameBench {
public:
    static constexpr SDL_Scancode Strike = SDL_SCANCODE_COMMA;
    static constexpr SDL_Scancode HeavyStrike = SDL_SCANCODE_PERIOD;
    static constexpr SDL_Scancode Block = SDL_SCANCODE_SPACE;
    static constexpr SDL_Scancode Focus = SDL_SCANCODE_F;
    // Of the hero's blows.
    static constexpr Vector InReach{10, 31.2f, 0};

    explicit Arena(const std::vector<BenchSource>& sources = {})
        : GameBench(sources) {
        NewGame("testarena");
    }

    // The foe faces the hero.
    CCreature& AddFoe(const char* templateName, const Vector& position) {
        CCreature& foe =
            *Objects().CreateDynamicGameObject(CResRef(templateName), ObjectType::Creature)->AsCCreature();
        foe.m_cPositional.SetPosition(position);
        foe.m_cPositional.SetOrientation(normalize(Player()->GetPosition() - position));
        foe.Activate();
        return foe;
    }

    // Runs until the hero has a target, the camera has arrived and he may move. False when that doesn't
    // happen.
    bool BeginFight() {
        const bool begun = RunUntil([] {
            return Target().IsValid() && CurrentCameraType() == CameraType::Combat &&
                   !Player()->GetStatus(Status::CombatCameraTransition) &&
                   !Player()->GetStatus(Status::SwitchingStyle);
        });
        // What is pressed in the first frame of a class of input is ignored.
        Step(2);
        return begun;
    }

    static CObjectId Target() { return Player()->m_TargetingSystem->GetMainCombatTarget(); }

    static void Toughen(CCreature& creature) {
        constexpr int Plenty = 100'000;
        creature.m_bHealthBaseOverride = true;
        creature.m_nHealthBaseOverride = Plenty;
        if (creature.IsPlayer())
            creature.SetHealthBase(Plenty);
        creature.SetHealth(Plenty, true);
    }
};
