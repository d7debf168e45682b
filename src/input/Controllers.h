#pragma once

// The game controllers that are plugged in, read through DirectInput, and their motors.

#include "direct3d/Held.h"
#include "input/PadState.h"
#include "platform/win32/input/DirectInput.h"

#include <array>
#include <vector>

class Controllers {
public:
    static constexpr int MostControllers = 4;
    enum Motor : unsigned char { HeavyMotor = 1, LightMotor = 2 };

    Controllers();
    ~Controllers();

    // Reads every controller, after looking for new ones if any came or went. Returns whether one has gone.
    bool Poll();
    int Count() const { return static_cast<int>(m_states.size()); }
    // An idle state for a controller that isn't there.
    PadState GetState(int controller) const;

    // Runs a motor at a strength from 0 to 1, in place of what it did before.
    void RunMotor(int controller, unsigned char motor, float strength, float seconds);
    // Lets time pass for the motors.
    void UpdateMotors(float seconds);

private:
    struct MotorRun {
        float strength = 0;
        float secondsLeft = 0;
    };
    using Motors = std::array<MotorRun, 2>;

    void FindAll();
    void SendMotors(int controller) const;

    Held<IDirectInput8A> m_directInput;
    std::vector<Held<IDirectInputDevice8A>> m_devices;
    std::vector<PadState> m_states;
    std::array<Motors, MostControllers> m_motors{};
};
