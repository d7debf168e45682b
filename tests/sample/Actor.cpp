/*
 * Puts a model into a test scene as an actor, with an optional style of animations and an optional
 * weapon in its hand. Whatever the scene can't find, be it a model, style, animation or part, ends
 * in an exception that names it, so a misspelt role can't pass as an empty result.
 */
#include "sample/Actor.h"

#include "engine/animation/AnimRun.h"

namespace {

Gob* Add(SceneBench& bench, const char* model) {
    Gob* object = bench.AddObject(model);
    if (!object)
        throw std::runtime_error(std::string("There is no model ") + model);
    return object;
}

} // namespace

Actor::Actor(SceneBench& bench, const Role& role)
    : body(Add(bench, role.model)) {
    if (role.style && !body->LoadAddInAnimations(role.style, 0))
        throw std::runtime_error(std::string("There is no style ") + role.style);
    if (role.weapon) {
        weapon = Add(bench, role.weapon);
        weapon->AttachToObject(body, "WeapHook1", AttachKind::Plain, AttachFlag::All);
    }
    body->SetForceAnimate(true);
    // The weapon starts with its trail closed. Without a weapon this does nothing.
    ShowTrail(false);
}

void Actor::Place(const Vector& feet, float heading) {
    body->SetPositionFar(feet);
    body->SetOrientationFar(YawPitchRoll(heading, 0, 0));
}

float Actor::Play(const char* animation) {
    float length = 0;
    const char* owner = nullptr;
    // Asked before playing, so an unknown name throws, and the length found here is returned to
    // the caller.
    if (!body->GetAnimationInfo(animation, &length, &owner))
        throw std::runtime_error(std::string("There is no animation ") + animation);
    body->PlayAnimation(animation, 1, AnimFlag::NoFadeIn | AnimFlag::NeverReuse, 0, DefaultTransition,
                        nullptr);
    return length;
}

void Actor::ShowTrail(bool on) {
    if (!weapon)
        return;
    weapon->PlayAnimation(on ? "open" : "closed", 1, AnimFlag::PlayOnce | AnimFlag::NoFadeIn, 0,
                          DefaultTransition, nullptr);
    ZypSetWeaponStreakEnabled(weapon, on);
}

void Actor::Advance(float metres) {
    // Moves along the body's own y axis: with heading 0, Advance(2) adds 2 to y.
    body->SetPosition(body->GetPosition() + body->GetOrientation() * yaxis * metres);
}

Vector Actor::PartPosition(const char* part) const {
    Vector position{};
    Quaternion orientation;
    if (!body->GetPartPosition(part, &position, &orientation))
        throw std::runtime_error(std::string("There is no part ") + part);
    return position;
}
