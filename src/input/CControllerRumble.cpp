#include "input/CControllerRumble.h"

#include "input/Controllers.h"
#include "input/Hooks.h"

#include <algorithm>
#include <cmath>

namespace {

// One pulse of a motor, and the rest after it.
struct Pattern {
    Controllers::Motor motor;
    float strength;
    float pulseSeconds;
    float periodSeconds;
};

// Patterns other than heartbeats repeat these eight, from a tick to a long shake.
constexpr Pattern Blows[] = {
    {Controllers::LightMotor, 0.3f, 0.06f, 0.12f}, {Controllers::LightMotor, 0.6f, 0.1f, 0.18f},
    {Controllers::LightMotor, 1.0f, 0.15f, 0.25f}, {Controllers::HeavyMotor, 0.4f, 0.12f, 0.2f},
    {Controllers::HeavyMotor, 0.7f, 0.2f, 0.3f},   {Controllers::HeavyMotor, 1.0f, 0.3f, 0.45f},
    {Controllers::HeavyMotor, 0.5f, 0.8f, 0.8f},   {Controllers::HeavyMotor, 1.0f, 1.2f, 1.2f},
};

constexpr Pattern Heartbeats[] = {
    {Controllers::HeavyMotor, 0.3f, 0.12f, 1.0f},
    {Controllers::HeavyMotor, 0.45f, 0.12f, 0.75f},
    {Controllers::HeavyMotor, 0.6f, 0.12f, 0.5f},
};

bool IsHeartbeat(int pattern) {
    return pattern >= CControllerRumble::FirstHeartbeat && pattern <= CControllerRumble::LastHeartbeat;
}

const Pattern& PatternOf(int pattern) {
    return IsHeartbeat(pattern) ? Heartbeats[pattern - CControllerRumble::FirstHeartbeat]
                                : Blows[pattern % std::size(Blows)];
}

} // namespace

int CControllerRumble::PlayRumblePattern(int pattern, int count, int force) {
    if (pattern < 0 || pattern >= PatternCount || (!force && !g_inputHooks.allowsRumble()))
        return 0;
    const auto isSame = [&](const Playing& playing) { return playing.pattern == pattern; };
    if (IsHeartbeat(pattern) && std::ranges::any_of(m_playing, isSame))
        return 0;
    std::erase_if(m_playing, isSame);
    m_playing.push_back(
        {pattern, 0, PatternOf(pattern).periodSeconds * static_cast<float>(std::max(count, 1))});
    return 1;
}

void CControllerRumble::StopRumblePattern(int pattern) {
    std::erase_if(m_playing, [pattern](const Playing& playing) { return playing.pattern == pattern; });
}

void CControllerRumble::UpdateRumble(float gameStep, float realStep) {
    // A motor is asked for little more than a frame at a time, so it stops by itself when the game stands
    // still.
    constexpr float LongestFrame = 0.05f;
    for (const Controllers::Motor motor : {Controllers::HeavyMotor, Controllers::LightMotor}) {
        float strength = 0;
        for (const Playing& playing : m_playing) {
            const Pattern& pattern = PatternOf(playing.pattern);
            const bool runs = IsHeartbeat(playing.pattern) || gameStep > 0;
            if (runs && pattern.motor == motor &&
                std::fmod(playing.elapsed, pattern.periodSeconds) < pattern.pulseSeconds)
                strength = std::max(strength, pattern.strength);
        }
        // A controller's motors keep their number when another is unplugged, so every number is asked.
        for (int controller = 0; strength > 0 && controller < Controllers::MostControllers; ++controller)
            m_controllers.RunMotor(controller, motor, strength, std::max(realStep, LongestFrame));
    }
    for (Playing& playing : m_playing)
        playing.elapsed += IsHeartbeat(playing.pattern) ? realStep : gameStep;
    std::erase_if(m_playing, [](const Playing& playing) { return playing.elapsed >= playing.length; });
}
