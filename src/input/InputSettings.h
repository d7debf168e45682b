#pragma once

// The player's key bindings and input options. It is a plain value: an options screen edits a copy, and
// assigns and saves that. In the settings file actions, keys and options go by their names in the talk table,
// whatever keyboard the player has.

#include "core/base/CExoString.h"

#include <array>
#include <cstdint>

// The actions that keys are bound to, named after what they do to the game pad.
namespace KeyAction {
enum : int {
    Forward = 0,
    Backward = 1,
    Left = 2,
    Right = 3,
    A = 4,
    B = 5,
    X = 6,
    Y = 7,
    Black = 8,
    White = 9,
    LeftTrigger = 10,
    RightTrigger = 11,
    Back = 12,
    Start = 13,
    BothTriggers = 14,
    LookUp = 15,
    LookDown = 16,
    FirstStyle = 17, // of ten
    Walk = 27,
    Amulet = 28,
    Screenshot = 29,
    Followers = 30,
    Journal = 31,
    Map = 32,
    QuickLoad = 33,
    QuickSave = 34,
    RightThumb = 35,
    Count = 36,
};
}

// Codes from 1 to 255 are DirectInput's keys.
namespace KeyCode {
enum : uint32_t {
    None = 0,
    LeftMouse = 256,
    RightMouse = 257,
    MiddleMouse = 258,
    FourthMouse = 259,
    LastNamed = 265
};
}

namespace InputOption {
enum : int {
    InvertLook = 0,
    TouchSensitivity = 1,
    LookSpeed = 2,
    Evade = 3, // one of EvadeScheme
    CameraFollow = 4,
    RightThumbKey = 5,
    Steering = 6,
    ExpertTouch = 7,
    AutoRun = 8,
    Count = 9,
};
}

enum EvadeScheme { EVADE_BY_DOUBLE_TAP = 0, EVADE_BY_BUTTON = 1, EVADE_BY_BOTH = 2 };

struct InputOptionFacts {
    uint32_t name; // in the talk table
    int usual;
    int minimum;
    int maximum;
};

inline constexpr InputOptionFacts def_options[InputOption::Count] = {
    {130147, 0, 0, 1}, {130553, 5, 1, 10}, {130554, 5, 1, 10}, {130150, 2, 0, 2}, {130151, 2, 0, 10},
    {130567, 0, 0, 1}, {130555, 0, 0, 1},  {910000, 0, 0, 1},  {920000, 0, 0, 1},
};

class InputSettings {
public:
    // The columns of an action's two keys.
    static constexpr int Columns[] = {1, 2};

    InputSettings();

    // Takes what the settings file holds, and keeps the rest.
    void Load();
    void Save() const;

    int GetOption(int option) const { return m_options[option]; }
    // The value is brought into the option's range.
    void SetOption(int option, int value);
    void CopyOptions(const InputSettings* other) { m_options = other->m_options; }
    void RestoreDefaultOptions();
    float GetLookScale() const;
    float GetTouchScale() const;

    // KeyCode::None for an action or a column that doesn't exist.
    uint32_t GetKeySetting(int action, int column) const;
    static uint32_t GetDefaultKeySetting(int action, int column);
    void SetKeySetting(int action, int column, uint32_t code);
    // Which of the eight buttons from A on the code presses in this column, or -1.
    int GetMouseSetting(uint32_t code, int column) const;

    // These two leave the name as it is for a code or an action that has none.
    void GetKeySettingName(int action, int column, CExoString& name) const;
    static void GetActionName(int action, CExoString& name);
    static void GetKeyName(uint32_t code, CExoString& name);

    // 1 when the last input came from a controller, else 0.
    static int GetLastUsedDevice();

    bool operator==(const InputSettings&) const = default;

private:
    std::array<std::array<uint32_t, 3>, KeyAction::Count> m_keys{};
    std::array<int, InputOption::Count> m_options{};
};
