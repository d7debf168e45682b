// Global and local variables, and the registered script.

#include "core/base/CExoDebug.h"
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/campaign/CCampaign.h"
#include "game/commands/families/Families.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CRules.h"

namespace {

// A script may run without a game, as from a screen of the front end. Nothing is remembered then.
CScriptVarTable& Variables() {
    // The table is static because a reference to it is returned. Without a campaign each call
    // empties it first, so a value set by one command is gone at the next, and a reference must
    // not be kept from one call to another.
    static CScriptVarTable forgetful;
    return Campaign() ? Campaign()->m_varTable : forgetful = {};
}

// The table's functions for each type of variable.
template <class T>
struct Access;
// The general template has no body, so a type without its own version here fails to compile. There
// is none for bool, since the commands for booleans call their own methods of the table.
template <>
struct Access<int32_t> {
    static constexpr auto get = &CScriptVarTable::GetInt;
    static constexpr auto set = &CScriptVarTable::SetInt;
    static constexpr auto destroy = &CScriptVarTable::DestroyInt;
};
template <>
struct Access<float> {
    static constexpr auto get = &CScriptVarTable::GetFloat;
    static constexpr auto set = &CScriptVarTable::SetFloat;
    static constexpr auto destroy = &CScriptVarTable::DestroyFloat;
};
template <>
struct Access<CExoString> {
    static constexpr auto get = &CScriptVarTable::GetString;
    static constexpr auto set = &CScriptVarTable::SetString;
    static constexpr auto destroy = &CScriptVarTable::DestroyString;
};
template <>
struct Access<CObjectId> {
    static constexpr auto get = &CScriptVarTable::GetObjectA;
    static constexpr auto set = &CScriptVarTable::SetObject;
    static constexpr auto destroy = &CScriptVarTable::DestroyObject;
};
template <>
struct Access<CScriptLocation> {
    static constexpr auto get = &CScriptVarTable::GetLocation;
    static constexpr auto set = &CScriptVarTable::SetLocation;
    static constexpr auto destroy = &CScriptVarTable::DestroyLocation;
};

// The call fails for a name that the table of globals lacks.
std::optional<uint32_t> FindGlobal(CommandCall& call, const CExoString& name) {
    // A global is known to scripts by name but stored under the index that is found here. An empty
    // result means that the call has already been failed, so callers must test it before use and
    // simply leave.
    const auto index = FindGlobalVariable(g_pRules->GetTable(RulesTable::Globals), name);
    if (!index) {
        const CExoString warning = "Global variable " + name + " not found, used in " + call.ScriptName();
        CExoDebug::Warning(__LINE__, __FILE__, warning.CStr());
        call.Fail(CommandError::UnknownVariable);
    }
    return index;
}

// The player has another id in each area.
template <class T>
T MeetAgain(const T& value) {
    // An id that was stored in one area may be out of date when it is read in another, so the
    // player's present id replaces it on reading. Other types, other objects, and any id read
    // while there is no player pass through unchanged.
    if constexpr (std::is_same_v<T, CObjectId>)
        if (value.GetType() == ObjectType::PlayerCreature && Player())
            return Player()->GetId();
    return value;
}

// Finds the index of the name, then reads from the table. An unknown name gives false, 0 or an
// empty value of the type, beside the failure that FindGlobal has set.
template <class T>
T ExecuteCommandGetVar(CommandCall& call, const CExoString& name) {
    const auto index = FindGlobal(call, name);
    if (!index)
        return T();
    if constexpr (std::is_same_v<T, bool>)
        return Variables().GetGlobalBoolean(*index);
    else
        return MeetAgain((Variables().*Access<T>::get)(*index, 0));
}

// An unknown name changes nothing. The value is stored as given, and an id of the player is
// brought up to date only by the reading side.
template <class T>
void ExecuteCommandSetVar(CommandCall& call, const CExoString& name, const T& value) {
    const auto index = FindGlobal(call, name);
    if (!index)
        return;
    if constexpr (std::is_same_v<T, bool>)
        Variables().SetGlobalBoolean(*index, value);
    else
        (Variables().*Access<T>::set)(*index, 0, value);
}

// Turns an object's id into the key for its local variables. Reading, writing and deleting must
// all come through here, or they would look under different keys.
uint32_t OwnerKey(CObjectId owner) {
    // Stays empty when there is neither a player nor an active area. The player's own area is
    // preferred, and the campaign's is asked only when there is no player.
    std::optional<uint32_t> presentArea;
    if (Player())
        presentArea = Player()->GetId().GetArea();
    else if (ActiveArea())
        presentArea = Campaign()->GetActiveAreaNumber();
    return LocalVariableOwner(owner, presentArea);
}

// Locals are numbered, not named, so there is no lookup that can fail the call. Except for
// booleans the number is cut to 16 bits, which leaves 0 to 65535 distinct.
template <class T>
T ExecuteCommandGetVarLocal(CObjectId owner, int32_t number) {
    if constexpr (std::is_same_v<T, bool>)
        return Variables().GetLocalBoolean(OwnerKey(owner), number);
    else
        return MeetAgain((Variables().*Access<T>::get)(OwnerKey(owner), static_cast<uint16_t>(number)));
}

// Only writing checks what kind of creature the owner is. Reading and deleting take any owner.
template <class T>
void ExecuteCommandSetVarLocal(CObjectId owner, int32_t number, const T& value) {
    // Such a creature has another id each time that it is made, and its variables would be lost.
    if (owner.GetType() == ObjectType::Creature && !owner.IsPersistent())
        CExoDebug::Assert(__LINE__, __FILE__, "Error: Calling SetLocalXXX on dynamic object (ie. henchman)");
    if constexpr (std::is_same_v<T, bool>)
        Variables().SetLocalBoolean(OwnerKey(owner), number, value);
    else
        (Variables().*Access<T>::set)(OwnerKey(owner), static_cast<uint16_t>(number), value);
}

// Works for the five types that have an Access. Booleans have no delete command, so a script can
// only set one to false.
template <class T>
void ExecuteCommandDeleteVarLocal(CObjectId owner, int32_t number) {
    (Variables().*Access<T>::destroy)(OwnerKey(owner), static_cast<uint16_t>(number));
}

// Nothing in the game sets this value.
int32_t ExecuteCommandGetRunScriptVar() {
    return 0;
}

// A cut-scene can be skipped only from its second showing on.
void ExecuteCommandSetRegisteredScript(const CResRef& script, const std::optional<CExoString>& cutscene) {
    // The order matters: without a cut-scene's name, or with an empty one, the script counts as
    // skippable and TestAndSetCutscene isn't called. With a name it is called even when there is
    // no campaign. If it answers false, the script registered before stays in place.
    const bool skippable = !cutscene || cutscene->IsEmpty() || App().TestAndSetCutscene(*cutscene);
    if (skippable && Campaign())
        Campaign()->m_cRegisteredScript = script;
}

// The campaign is tested first because the flag lives in it. Without one the answer is false.
bool ExecuteCommandGetRunningRegisteredScript() {
    return Campaign() && Campaign()->m_bRunningRegisteredScript;
}

} // namespace

void AddVariableCommands(CommandTable& table) {
    // For globals, the command that sets a type has the number after the one that gets it, such as
    // 574 and 575.
    table.Add(574, ExecuteCommandGetVar<CObjectId>);
    table.Add(576, ExecuteCommandGetVar<CExoString>);
    table.Add(578, ExecuteCommandGetVar<float>);
    table.Add(580, ExecuteCommandGetVar<int32_t>);
    table.Add(692, ExecuteCommandGetVar<CScriptLocation>);
    table.Add(776, ExecuteCommandGetVar<bool>);

    table.Add(575, ExecuteCommandSetVar<CObjectId>);
    table.Add(577, ExecuteCommandSetVar<CExoString>);
    table.Add(579, ExecuteCommandSetVar<float>);
    table.Add(581, ExecuteCommandSetVar<int32_t>);
    table.Add(693, ExecuteCommandSetVar<CScriptLocation>);
    table.Add(777, ExecuteCommandSetVar<bool>);

    table.Add(51, ExecuteCommandGetVarLocal<int32_t>);
    table.Add(52, ExecuteCommandGetVarLocal<float>);
    table.Add(53, ExecuteCommandGetVarLocal<CExoString>);
    table.Add(54, ExecuteCommandGetVarLocal<CObjectId>);
    // Locations break the pattern of the other locals: here the getter is 153 and the setter 152.
    table.Add(153, ExecuteCommandGetVarLocal<CScriptLocation>);
    table.Add(778, ExecuteCommandGetVarLocal<bool>);

    table.Add(55, ExecuteCommandSetVarLocal<int32_t>);
    table.Add(56, ExecuteCommandSetVarLocal<float>);
    table.Add(57, ExecuteCommandSetVarLocal<CExoString>);
    table.Add(58, ExecuteCommandSetVarLocal<CObjectId>);
    table.Add(152, ExecuteCommandSetVarLocal<CScriptLocation>);
    table.Add(779, ExecuteCommandSetVarLocal<bool>);

    // The argument can't be deduced from the parameters, as the type appears only inside the
    // function, so it must be written out for each line.
    table.Add(265, ExecuteCommandDeleteVarLocal<int32_t>);
    table.Add(266, ExecuteCommandDeleteVarLocal<float>);
    table.Add(267, ExecuteCommandDeleteVarLocal<CExoString>);
    table.Add(268, ExecuteCommandDeleteVarLocal<CObjectId>);
    table.Add(269, ExecuteCommandDeleteVarLocal<CScriptLocation>);

    table.Add(565, ExecuteCommandGetRunScriptVar);
    table.Add(497, ExecuteCommandSetRegisteredScript);
    table.Add(498, ExecuteCommandGetRunningRegisteredScript);
}
