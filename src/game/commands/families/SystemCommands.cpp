// The clock, the tables of rules, the build, and output for developers.

#include "core/base/CExoBase.h"
#include "core/base/Log.h"
#include "core/formats/C2DA.h"
#include "core/formats/CTlkTable.h"
#include "core/resources/CExoResMan.h"
#include "engine/text/ConsoleText.h"
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/app/Editions.h"
#include "game/campaign/CCampaign.h"
#include "game/combat/CCombatLog.h"
#include "game/commands/ScriptValues.h"
#include "game/commands/families/Families.h"
#include "game/world/CRules.h"
#include "platform/win32/runtime/Runtime.h"

namespace {

// --- The clock

int32_t ExecuteCommandGetTimeHour() {
    // The clock answers with its own number type, and the cast turns it into the signed 32-bit
    // integer that this command returns. The three commands below do the same.
    return static_cast<int32_t>(WorldTimer().GetWorldTimeHour());
}

int32_t ExecuteCommandGetTimeMinute() {
    return static_cast<int32_t>(WorldTimer().GetWorldTimeMinute());
}

int32_t ExecuteCommandGetTimeSecond() {
    return static_cast<int32_t>(WorldTimer().GetWorldTimeSecond());
}

int32_t ExecuteCommandGetTimeMillisecond() {
    return static_cast<int32_t>(WorldTimer().GetWorldTimeMillisecond());
}

// The template argument is a pointer to one of the clock's yes-or-no methods, so this one body
// serves the commands 405 to 408. Another time of day needs only another line in
// AddSystemCommands.
template <bool (CWorldTimer::*IsThatTime)() const>
bool ExecuteCommandGetIsTimeOfDay() {
    return (WorldTimer().*IsThatTime)();
}

// Moves the game clock, then tells the world timer how far it moved, so that the two stay in step.
// Whoever sets the clock elsewhere in this way must do both.
void ExecuteCommandSetTime(int32_t hour, int32_t minute, int32_t second, int32_t millisecond) {
    // The snapshot must be taken before the clock moves, since the difference between the two
    // snapshots is what is passed on.
    const uint64_t before = WorldTimer().GetSnapshotTime();
    WorldTimer().AdvanceToTime(hour, minute, second, millisecond);
    UpdateGameWorldTimerForChangeInGameTimer(WorldTimer().GetSnapshotTime() - before);
}

// The calendar never goes back.
void ExecuteCommandSetCalendar(int32_t year, int32_t month, int32_t day) {
    // Day numbers run from 0 to 28 and month numbers from 0 to 11 once the surplus is carried
    // over. Negative input is refused first, because division and remainder of a negative number
    // would give negative parts.
    constexpr int DayNumbers = 29;
    constexpr int Months = 12;
    constexpr int LastYear = 1400;
    if (year < 0 || month < 0 || day < 0)
        return;
    // Surplus days carry into months, and surplus months into years. Year 1372, month 11, day 30
    // gives months = 11 + 1 = 12, so the date becomes year 1373, month 0, day 1. The sums are in
    // 64 bits, so that a large month or year from a script cannot overflow.
    const int64_t months = int64_t{month} + day / DayNumbers;
    const int64_t years = year + months / Months;
    // The limit is tested after the carry: year 1400 with month 12 counts as 1401 and is refused.
    if (years > LastYear)
        return;
    const uint32_t date = CWorldTimer::ConvertToCalendarDay(years, months % Months, day % DayNumbers);
    uint32_t today = 0, time = 0;
    // Both halves of the present time are needed: the day to compare with, and the time of day to
    // hand back to SetWorldTime, so that a change of date leaves the hour alone.
    WorldTimer().GetWorldTime(&today, &time);
    // The present day is refused as well as the past, so the clock and the world timer are touched
    // only when the date really moves forward.
    if (today >= date)
        return;
    const uint64_t before = WorldTimer().GetSnapshotTime();
    WorldTimer().SetWorldTime(date, time);
    UpdateGameWorldTimerForChangeInGameTimer(WorldTimer().GetSnapshotTime() - before);
}

// Whole minutes, rounded down: 150,000,000 microseconds give 2. Without a campaign the answer is
// 0.
int32_t ExecuteCommandGetTimePlayed() {
    constexpr uint64_t MicrosecondsInMinute = 60'000'000;
    return Campaign() ? static_cast<int32_t>(Campaign()->GetPlayedTime() / MicrosecondsInMinute) : 0;
}

// Gives the low half of the system's time, which counts steps of 100 nanoseconds. It starts again
// from 0 about every 430 seconds and is negative for half of that span, so it can't serve as a
// date or measure long periods.
int32_t ExecuteCommandGetSystemTime() {
    FILETIME now;
    GetSystemTimeAsFileTime(&now);
    return static_cast<int32_t>(now.dwLowDateTime);
}

// --- Tables

// Scripts know a table by its row in the list of those that they may read. Null when either is missing.
const C2DA* FindScriptTable(int32_t id) {
    // Two steps lead to a table: the id picks a row of the list, and the number in that row's 2DA
    // column is the table's place in RulesTable. A row that holds 17 leads to table 17.
    const C2DA* list = g_pRules->GetTable(RulesTable::ScriptTables);
    int index = 0;
    if (list)
        list->GetINTEntry(id, CExoString("2DA"), &index);
    return list ? g_pRules->GetTable(static_cast<RulesTable>(index)) : nullptr;
}

// Column is either a number or a name, and is passed on as it comes to the table's own overloads.
// T is the type of the answer.
template <class T, class Column>
T ReadCell(int32_t id, int32_t row, const Column& column) {
    const C2DA* table = FindScriptTable(id);
    // The braces set numbers to 0 and leave a string empty, which is the answer when there is no
    // table.
    T value{};
    if (!table)
        return value;
    // The choice is made at compile time because each reader wants a pointer to its own type. With
    // an ordinary if, the branches for the other types would not compile.
    if constexpr (std::is_same_v<T, int32_t>)
        table->GetINTEntry(row, column, &value);
    else if constexpr (std::is_same_v<T, float>)
        table->GetFLOATEntry(row, column, &value);
    else
        table->GetCExoStringEntry(row, column, &value);
    return value;
}

// Reads a cell by the number of its column. A missing list of tables fails the call, while an id
// that leads to no table just gives 0 or an empty string.
template <class T>
T ExecuteCommandGet2DAEntry(CommandCall& call, int32_t id, int32_t row, int32_t column) {
    if (!g_pRules->GetTable(RulesTable::ScriptTables)) {
        CExoDebug::Warning(__LINE__, __FILE__, "Missing scriptlist.2da");
        call.Fail(CommandError::CannotPush);
    }
    return ReadCell<T>(id, row, column);
}

// Reads a cell by the name of its column. Unlike the form by number, it neither warns nor fails
// the call when the list is missing: ReadCell then gives the empty value.
template <class T>
T ExecuteCommandGet2DAEntryByString(int32_t id, int32_t row, const CExoString& column) {
    return ReadCell<T>(id, row, column);
}

// Count is the method that counts rows or columns. A missing table has size 0, so a script that
// loops over the rows does nothing.
template <int (C2DA::*Count)() const>
int32_t ExecuteCommandGet2DASize(int32_t id) {
    const C2DA* table = FindScriptTable(id);
    return table ? (table->*Count)() : 0;
}

void ExecuteCommandSetCustomToken(int32_t number, const CExoString& text) {
    g_pExoBase->m_pTalkTable->SetCustomToken(number, text);
}

// --- The build

int32_t ExecuteCommandGetBuildNumber() {
    return CAppBase::BuildNumber;
}

// These values go to scripts as plain integers, so their numbers must stay as they are.
enum class BuildType { Normal = 0, Show = 1, Kiosk = 2, CoverMount = 3 };

// The order of the tests decides when several flags are set: CoverMount comes before Kiosk, and
// Kiosk before E3. With Kiosk and E3 both set the answer is 2.
int32_t ExecuteCommandGetBuildType() {
    return static_cast<int32_t>(CoverMount ? BuildType::CoverMount
                                : Kiosk    ? BuildType::Kiosk
                                : E3       ? BuildType::Show
                                           : BuildType::Normal);
}

int32_t ExecuteCommandGetE3Num() {
    return E3;
}

// The type is the plain number of a RESTYPE and is cast without a check, so scripts must use the
// same numbers as the resource manager.
bool ExecuteCommandGetFileExists(const CResRef& name, int32_t type) {
    return g_pExoResMan->Exists(name, static_cast<RESTYPE>(type));
}

// --- Output for developers

void ExecuteCommandPrintString(const CExoString& text, int32_t labelled) {
    // The text goes both to the screen, at this fixed place for one second, and to the log. The
    // other Print commands write to the log only.
    constexpr int TextColumn = 5;
    constexpr int TextRow = 24;
    constexpr float Seconds = 1;
    ZypPostString(text.CStr(), TextColumn, TextRow, Seconds);
    // Only the value 1 adds the label; 0, 2 or -1 leave it out. The text is an argument and not
    // the format, so a percent sign in it is printed as it stands.
    LogLine("%s%s\n", labelled == 1 ? "PRINTSTRING: " : "", text.CStr());
}

void ExecuteCommandPrintFloat(float x, int32_t width, int32_t decimals, bool labelled) {
    LogLine("%s%s\n", labelled ? "PRINTFLOAT: " : "", FormatScriptFloat(x, width, decimals).CStr());
}

void ExecuteCommandPrintInteger(int32_t n, int32_t labelled) {
    LogLine("%s%d\n", labelled == 1 ? "PRINTINTEGER: " : "", n);
}

// The id is turned into a plain number first, because a formatted print takes no class objects. It
// appears in hexadecimal without a prefix: 255 is printed as ff.
void ExecuteCommandPrintObject(CObjectId object, int32_t labelled) {
    LogLine("%s%x\n", labelled == 1 ? "PRINTOBJECT: " : "", uint32_t{object});
}

// Three decimals for each part: (1, 2.5, 0) is printed as 1.000, 2.500, 0.000.
void ExecuteCommandPrintVector(Vector v, int32_t labelled) {
    LogLine("%s%.3f, %.3f, %.3f\n", labelled == 1 ? "PRINTVECTOR: " : "", v.x, v.y, v.z);
}

void ExecuteCommandPrintLogEntry(const CExoString& text) {
    LogLine("%s %s\n", CExoDebug::GetCurrentTimeStamp(": ").CStr(), text.CStr());
}

// The script chooses place and duration here, where PrintString has them fixed. Nothing goes to
// the log.
void ExecuteCommandZypPostString(const CExoString& text, int32_t column, int32_t row, float seconds) {
    ZypPostString(text.CStr(), column, row, seconds);
}

void ExecuteCommandLogMemory() {
    CCombatLog::LogMemory();
}

// These two are for the designers' own builds. Scripts that still call them run on.
void ExecuteCommandDesignerAssert(const CExoString&, int32_t, int32_t) {}
void ExecuteCommandConsoleCommand(const CExoString&) {}

} // namespace

// Ties each function to the number by which scripts call it. Compiled scripts hold these numbers,
// so changing one would make them reach another command.
void AddSystemCommands(CommandTable& table) {
    table.Add(16, ExecuteCommandGetTimeHour);
    table.Add(17, ExecuteCommandGetTimeMinute);
    table.Add(18, ExecuteCommandGetTimeSecond);
    table.Add(19, ExecuteCommandGetTimeMillisecond);
    table.Add(405, ExecuteCommandGetIsTimeOfDay<&CWorldTimer::IsDay>);
    table.Add(406, ExecuteCommandGetIsTimeOfDay<&CWorldTimer::IsNight>);
    table.Add(407, ExecuteCommandGetIsTimeOfDay<&CWorldTimer::IsDawn>);
    table.Add(408, ExecuteCommandGetIsTimeOfDay<&CWorldTimer::IsDusk>);
    table.Add(12, ExecuteCommandSetTime);
    table.Add(11, ExecuteCommandSetCalendar);
    table.Add(171, ExecuteCommandGetTimePlayed);
    table.Add(1047, ExecuteCommandGetSystemTime);

    // The template argument sets the type of the answer. The numbers 859 to 861 take a column's
    // number and 301 to 303 its name, and the types come in a different order in the two groups.
    table.Add(859, ExecuteCommandGet2DAEntry<CExoString>);
    table.Add(860, ExecuteCommandGet2DAEntry<float>);
    table.Add(861, ExecuteCommandGet2DAEntry<int32_t>);
    table.Add(301, ExecuteCommandGet2DAEntryByString<int32_t>);
    table.Add(302, ExecuteCommandGet2DAEntryByString<float>);
    table.Add(303, ExecuteCommandGet2DAEntryByString<CExoString>);
    table.Add(1015, ExecuteCommandGet2DASize<&C2DA::GetNumRows>);
    table.Add(1016, ExecuteCommandGet2DASize<&C2DA::GetNumColumns>);
    table.Add(284, ExecuteCommandSetCustomToken);

    table.Add(251, ExecuteCommandGetBuildNumber);
    table.Add(161, ExecuteCommandGetBuildType);
    table.Add(953, ExecuteCommandGetE3Num);
    table.Add(1034, ExecuteCommandGetFileExists);

    table.Add(1, ExecuteCommandPrintString);
    table.Add(2, ExecuteCommandPrintFloat);
    table.Add(4, ExecuteCommandPrintInteger);
    table.Add(5, ExecuteCommandPrintObject);
    table.Add(141, ExecuteCommandPrintVector);
    table.Add(560, ExecuteCommandPrintLogEntry);
    table.Add(582, ExecuteCommandZypPostString);
    table.Add(1018, ExecuteCommandLogMemory);
    table.Add(13, ExecuteCommandDesignerAssert);
    table.Add(105, ExecuteCommandConsoleCommand);
}
