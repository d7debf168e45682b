#include "game/app/CVorTlkTable.h"

#include "core/base/CExoDebug.h"
#include "core/formats/C2DA.h"
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/app/CGameOptions.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/TableRow.h"
#include "input/InputSettings.h"
#include "input/LastDevice.h"

namespace {

// The column "Action" of the table of tokens. Any other code up to the last gives the first argument's text.
enum TokenAction : int32_t {
    ByPlayerGender = 1, // the first argument's text for a man, and the second's for a woman
    ByObjectGender = 2,
    PlayerName = 3,
    ObjectName = 4,
    Control = 5, // The first argument is a KeyAction.
    Suppress = 19,
    SuppressToo = 20,
    EndSuppress = 22,
    LastAction = 43,
};

// A name may speak of others by their names, and one of those might lead back to it.
CExoString NameOf(const CGameObject* object) {
    static std::vector<const CGameObject*> beingNamed;
    if (!object || std::ranges::count(beingNamed, object) > 0)
        return {};
    beingNamed.push_back(object);
    CExoString name = object->GetFullName().GetString(object->GetGender());
    beingNamed.pop_back();
    return name;
}

// Keys press the buttons of the pad, and in a fight the player may have chosen another layout of those.
int FollowLayout(int action) {
    constexpr int CombatMode = 1;
    const int usualButton = action - KeyAction::A;
    if (!App().IsPlayerInCombatState() || usualButton < 0 || action > KeyAction::RightTrigger)
        return action;
    const int button =
        Options().GetButtonForAction(CombatMode, CGameOptions().GetActionForButton(CombatMode, usualButton));
    return button < 0 ? action : KeyAction::A + button;
}

CExoString KeyName(int action) {
    const InputSettings& settings = *App().m_pInputSettings;
    CExoString name;
    for (const int column : InputSettings::Columns)
        if (name.IsEmpty() && settings.GetKeySetting(action, column) != KeyCode::None)
            settings.GetKeySettingName(action, column, name);
    return name;
}

// The table has a row for each KeyAction, with the names of its button and of its touch control.
CExoString ControlName(CTlkTable& texts, int action) {
    C2DA names("controlnames");
    names.Load2DArray();
    const bool byTouch = g_lastInputDevice == InputDevice::Touch;
    const bool byKeys = g_lastInputDevice == InputDevice::KeysAndMouse;
    const int bound = byTouch ? action : FollowLayout(action);
    const int text = TableRow(&names, bound).Int(byTouch ? "Touch" : byKeys ? "Keys" : "Pad", -1);
    if (text < 0)
        return KeyName(byKeys ? bound : action);
    // Such a name may be made of those of single keys, but no deeper: it might be a part of itself.
    static bool isPart = false;
    CExoString name = texts.GetSimpleString(text, 1, texts.m_nGender);
    if (!std::exchange(isPart, true)) {
        texts.ParseStrInternal(name);
        isPart = false;
    }
    return name;
}

} // namespace

uint8_t CVorTlkTable::GetObjectGender() const {
    const CGameObject* object = FindObject(m_oidTokenObject);
    return object ? object->GetGender() : 0;
}

CExoString CVorTlkTable::GetArgumentText(const CTlkTableToken& token, size_t argument) {
    return GetSimpleString(token.m_aArguments[argument], 1, m_nGender);
}

// A value is fetched in the middle of another text, whose gender must stay as it is.
void CVorTlkTable::GetTokenValue(const CTlkTableToken& token, CExoString& value) {
    const uint8_t gender = m_nGender;
    switch (token.m_nActionCode) {
    case ByPlayerGender:
        value = GetArgumentText(token, Player() && Player()->GetGender() == Gender::Female);
        break;
    case ByObjectGender:
        value = GetArgumentText(token, GetObjectGender() == Gender::Female);
        break;
    case PlayerName:
        value = NameOf(Player());
        break;
    case ObjectName:
        value = NameOf(FindObject(m_oidTokenObject));
        break;
    case Control:
        value = ControlName(*this, token.m_aArguments[0]);
        break;
    case Suppress:
    case SuppressToo:
    case EndSuppress:
        m_bSuppress = token.m_nActionCode != EndSuppress;
        value = "";
        break;
    default:
        if (token.m_nActionCode >= 0 && token.m_nActionCode <= LastAction)
            value = GetArgumentText(token, 0);
        else
            CExoDebug::Warning(__LINE__, __FILE__, "Unknown action code in StringTokens 2DA file");
    }
    m_nGender = gender;
}

int CVorTlkTable::GetCombatStatus() {
    return App().IsPlayerInCombatState();
}

int CVorTlkTable::GetInputClass() {
    return static_cast<int>(App().m_eInputClass);
}
