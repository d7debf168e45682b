/*
 * The key bindings and input options start from defaults, are overwritten by whatever the settings
 * file holds, and are written back by name. Those names come from the talk table and so depend on
 * the texts that are loaded; a "#" and a number stand in where a name won't do, and reading
 * accepts both forms. Load therefore finds named entries only if the talk table is there first.
 * Bindings are addressed by action and column, and a pair that doesn't exist reads as
 * KeyCode::None and is ignored when set.
 */
#include "input/InputSettings.h"

#include "core/base/CExoBase.h"
#include "core/base/SettingsSerializer.h"
#include "core/formats/CTlkTable.h"
#include "input/LastDevice.h"
#include "platform/app/Sdl.h"
#include "platform/win32/input/DirectInput.h"

#include <SDL_keyboard.h>

#include <algorithm>
#include <charconv>
#include <optional>

namespace {

// The action's number indexes this table and default_keyconfig, so both must keep the order of
// KeyAction. It also goes into the settings file as the "#" form, so an action inserted in the
// middle would change what saved numbers mean.
constexpr uint32_t keyconfig_names[KeyAction::Count] = {
    130556, 130557, 130558, 130559, 130560, 235,    130561, 237,    130562, 378,    130563, 130564,
    130565, 130566, 130568, 130569, 130570, 130573, 130574, 130575, 130576, 130577, 130578, 130579,
    130580, 130581, 130582, 130583, 122770, 130586, 130588, 130589, 130590, 130591, 130592, 130567,
};

// clang-format off
constexpr uint32_t default_keyconfig[KeyAction::Count][2] = {
    {DIK_W, DIK_UP}, {DIK_S, DIK_DOWN}, {DIK_A, DIK_LEFT}, {DIK_D, DIK_RIGHT},
    {KeyCode::LeftMouse, DIK_COMMA}, {DIK_SPACE, KeyCode::MiddleMouse}, {KeyCode::RightMouse, DIK_PERIOD}, {DIK_F},
    {DIK_E}, {DIK_LSHIFT}, {DIK_Q, DIK_END}, {DIK_TAB, DIK_HOME},
    {DIK_P, DIK_RETURN}, {DIK_ESCAPE}, {DIK_T}, {}, {},
    {DIK_1, DIK_NUMPAD1}, {DIK_2, DIK_NUMPAD2}, {DIK_3, DIK_NUMPAD3}, {DIK_4, DIK_NUMPAD4}, {DIK_5, DIK_NUMPAD5},
    {DIK_6, DIK_NUMPAD6}, {DIK_7, DIK_NUMPAD7}, {DIK_8, DIK_NUMPAD8}, {DIK_9, DIK_NUMPAD9}, {DIK_0, DIK_NUMPAD0},
    {DIK_LCONTROL}, {DIK_I}, {DIK_SYSRQ}, {DIK_H}, {DIK_J}, {DIK_M}, {DIK_F9}, {DIK_F5}, {},
};
// clang-format on

constexpr const char* OptionsSection = "InputOptions";

constexpr uint32_t DIK_to_STR(uint32_t code) {
    constexpr uint32_t FirstKeyName = 130287;
    // The key names stand in the talk table in the order of their codes: DIK_W, which is 17, has
    // its name at 130304.
    return FirstKeyName + code;
}

bool Exists(int action, int column) {
    // Columns count from 1, so the column is looked up among the known ones instead of being
    // compared with a size.
    return action >= 0 && action < KeyAction::Count && std::ranges::count(InputSettings::Columns, column);
}

CExoString Text(uint32_t stringReference) {
    CTlkTable* texts = g_pExoBase ? g_pExoBase->m_pTalkTable : nullptr;
    // Without a talk table the text is empty, which makes SettingName fall back to the number.
    return texts ? texts->GetSimpleString(stringReference, 1, 0) : CExoString();
}

// What stands for a thing in the settings file: its name, or its number where the name won't do in such a
// file.
std::string SettingName(uint32_t stringReference, uint32_t number) {
    const std::string name = Text(stringReference).CStr();
    // These characters have a meaning in the file itself. A key with code 39 that is named ";" is
    // therefore written as "#39".
    return name.empty() || name.find_first_of("=;[\r\n") != name.npos ? "#" + std::to_string(number) : name;
}

std::string KeysSection(int column) {
    return "Config" + std::to_string(column);
}

std::string ReadSetting(const std::string& section, uint32_t stringReference, uint32_t number) {
    // The name is tried first, so it wins if both are in the file. The number finds what was saved
    // while the name wasn't usable. An empty value counts as missing.
    for (const std::string& key : {SettingName(stringReference, number), "#" + std::to_string(number)})
        if (auto value = SettingsSerializer::GetSettingText(section.c_str(), key.c_str(), "", true);
            !value.empty())
            return value;
    return {};
}

std::optional<uint32_t> FindKey(const std::string& name) {
    // This undoes SettingName by trying the codes in turn, so of two keys with the same name the
    // lower code is found. "#17" is understood even if key 17 has a name, and an empty text finds
    // nothing.
    for (uint32_t code = 0; !name.empty() && code <= KeyCode::LastNamed; ++code)
        if (name == SettingName(DIK_to_STR(code), code) || name == "#" + std::to_string(code))
            return code;
    return std::nullopt;
}

// The name of the key as the player's keyboard has it. The talk table names the keys of a US keyboard, and
// such a name goes with what the key types, not with its place. Other characters name themselves, but fonts
// may lack those beyond the Western ones.
CExoString NameOnKeyboard(uint32_t code) {
    constexpr int LastWesternCharacter = 0xFF;
    const int keycode = PLX::SDL::DirectInputKeyToKeycode(static_cast<int>(code));
    // On a French keyboard the key in the place of the US Q types an A, so it gets the talk
    // table's name for A.
    if (const int usKey = PLX::SDL::UsKeycodeToDirectInputKey(keycode))
        return Text(DIK_to_STR(usKey));
    // An unknown key has keycode 0, and SDL gives keys without a character very large codes, so
    // both fall outside this range and are named by their place.
    const bool canBeShown = keycode > ' ' && keycode <= LastWesternCharacter;
    return canBeShown ? CExoString(SDL_GetKeyName(keycode)) : Text(DIK_to_STR(code));
}

} // namespace

InputSettings::InputSettings() {
    for (int action = 0; action < KeyAction::Count; ++action)
        for (const int column : Columns)
            m_keys[action][column] = GetDefaultKeySetting(action, column);
    RestoreDefaultOptions();
}

void InputSettings::Load() {
    for (int action = 0; action < KeyAction::Count; ++action)
        for (const int column : Columns)
            if (const auto code = FindKey(ReadSetting(KeysSection(column), keyconfig_names[action], action)))
                m_keys[action][column] = *code;

    for (int option = 0; option < InputOption::Count; ++option) {
        const std::string text = ReadSetting(OptionsSection, def_options[option].name, option);
        int value = m_options[option];
        // If the text is empty or isn't a number, from_chars leaves the value alone and the
        // present setting is kept. SetOption then brings a number from the file into its range.
        std::from_chars(text.data(), text.data() + text.size(), value);
        SetOption(option, value);
    }
}

void InputSettings::Save() const {
    for (const int column : Columns) {
        for (int action = 0; action < KeyAction::Count; ++action) {
            const uint32_t code = m_keys[action][column];
            // Load looks entries up with the same section, name and number, so the two must be
            // changed together.
            SettingsSerializer::WriteSettingText(KeysSection(column).c_str(),
                                                 SettingName(keyconfig_names[action], action).c_str(),
                                                 SettingName(DIK_to_STR(code), code).c_str());
        }
    }
    for (int option = 0; option < InputOption::Count; ++option)
        SettingsSerializer::WriteSetting(
            OptionsSection, SettingName(def_options[option].name, option).c_str(), m_options[option]);
}

void InputSettings::SetOption(int option, int value) {
    // The option isn't checked, so it must be from 0 to Count - 1.
    m_options[option] = std::clamp(value, def_options[option].minimum, def_options[option].maximum);
}

void InputSettings::RestoreDefaultOptions() {
    // The values are copied by position, so m_options must have the order of def_options.
    std::ranges::transform(def_options, m_options.begin(), &InputOptionFacts::usual);
}

float InputSettings::GetLookScale() const {
    constexpr float ScalePerStep = 3;
    // GetPlayState multiplies the camera's turn by this, so a LookSpeed of 4 turns it by 12 times
    // the input.
    return ScalePerStep * static_cast<float>(GetOption(InputOption::LookSpeed));
}

float InputSettings::GetTouchScale() const {
    constexpr float StepBelowUsual = 0.1f, StepAboveUsual = 0.2f;
    const int steps =
        GetOption(InputOption::TouchSensitivity) - def_options[InputOption::TouchSensitivity].usual;
    // The steps are larger upwards: three below the usual setting give 0.7, three above give 1.6.
    // The minimum must stay less than ten steps below the usual one, or the factor would reach 0.
    return 1 + static_cast<float>(steps) * (steps < 0 ? StepBelowUsual : StepAboveUsual);
}

uint32_t InputSettings::GetKeySetting(int action, int column) const {
    return Exists(action, column) ? m_keys[action][column] : KeyCode::None;
}

uint32_t InputSettings::GetDefaultKeySetting(int action, int column) {
    // The table of defaults has no unused first column, unlike m_keys, which is indexed with the
    // column itself.
    return Exists(action, column) ? default_keyconfig[action][column - 1] : KeyCode::None;
}

void InputSettings::SetKeySetting(int action, int column, uint32_t code) {
    if (Exists(action, column))
        m_keys[action][column] = code;
}

int InputSettings::GetMouseSetting(uint32_t code, int column) const {
    for (int action = 0; action < KeyAction::Count; ++action)
        if (GetKeySetting(action, column) == code)
            return action >= KeyAction::A && action <= KeyAction::RightTrigger ? action - KeyAction::A : -1;
    return -1;
}

void InputSettings::GetKeySettingName(int action, int column, CExoString& name) const {
    // A code beyond the named ones leaves the caller's text unchanged, whereas GetKeyName would
    // write "INVALID" into it.
    if (const uint32_t code = GetKeySetting(action, column); code <= KeyCode::LastNamed)
        GetKeyName(code, name);
}

void InputSettings::GetActionName(int action, CExoString& name) {
    if (action >= 0 && action < KeyAction::Count)
        name = Text(keyconfig_names[action]);
}

void InputSettings::GetKeyName(uint32_t code, CExoString& name) {
    name = code <= KeyCode::LastNamed ? NameOnKeyboard(code) : CExoString("INVALID");
}

int InputSettings::GetLastUsedDevice() {
    // This gives 1 for a controller and 0 for anything else, touch included.
    return g_lastInputDevice == InputDevice::Controller;
}
