// Strings, and numbers as strings. Positions count from 0.

#include "core/base/CExoLocString.h"
#include "game/commands/ScriptValues.h"
#include "game/commands/families/Families.h"
#include "game/world/CGameObject.h"

namespace {

// The reading of the digits, and the answer for text that is no number, are left to CExoString.
int32_t ExecuteCommandStringConversionsToInt(const CExoString& text) {
    return text.AsINT();
}

float ExecuteCommandStringConversionsToFloat(const CExoString& text) {
    return text.AsFLOAT();
}

CExoString ExecuteCommandIntToString(int32_t n) {
    return CExoString(n);
}

// Always eight digits after the prefix: 255 gives 0x000000ff. A negative number shows its two's
// complement form, so -1 gives 0xffffffff.
CExoString ExecuteCommandIntToHexString(int32_t n) {
    CExoString text;
    text.Format("0x%08x", n);
    return text;
}

// The same form as in PrintObject, with neither prefix nor padding, so an id in a string can be
// compared with one in the log.
CExoString ExecuteCommandObjectToString(CObjectId object) {
    CExoString text;
    text.Format("%x", uint32_t{object});
    return text;
}

// Shares its formatter with PrintFloat, so a number looks the same in a string and in the log.
CExoString ExecuteCommandFloatToString(float x, int32_t width, int32_t decimals) {
    return FormatScriptFloat(x, width, decimals);
}

int32_t ExecuteCommandGetStringLength(const CExoString& text) {
    return text.GetLength();
}

CExoString ExecuteCommandGetStringUpperCase(const CExoString& text) {
    return text.UpperCase();
}

CExoString ExecuteCommandGetStringLowerCase(const CExoString& text) {
    return text.LowerCase();
}

CExoString ExecuteCommandGetStringRight(const CExoString& text, int32_t count) {
    return text.Right(count);
}

CExoString ExecuteCommandGetStringLeft(const CExoString& text, int32_t count) {
    return text.Left(count);
}

// The text is taken by value: Insert changes this copy, which is then returned, and the caller's
// string stays as it was.
CExoString ExecuteCommandInsertString(CExoString text, const CExoString& insert, int32_t position) {
    text.Insert(insert, position);
    return text;
}

CExoString ExecuteCommandGetSubString(const CExoString& text, int32_t start, int32_t count) {
    return text.SubString(start, count);
}

// An empty text or an empty part gives -1 without a search. Otherwise the answer is the place of
// the part: "st" in "castle" is at 2.
int32_t ExecuteCommandFindSubString(const CExoString& text, const CExoString& part) {
    return text.IsEmpty() || part.IsEmpty() ? -1 : text.Find(part);
}

// The cast keeps the bits, so -1 becomes 0xffffffff. The male form is asked for whatever the
// player's gender.
CExoString ExecuteCommandGetStrByStrRef(int32_t reference) {
    return CExoLocString(static_cast<uint32_t>(reference)).GetString(Gender::Male);
}

} // namespace

// The first group converts between strings and other values, the second works on strings and the
// table of texts.
void AddTextCommands(CommandTable& table) {
    table.Add(232, ExecuteCommandStringConversionsToInt);
    table.Add(233, ExecuteCommandStringConversionsToFloat);
    table.Add(92, ExecuteCommandIntToString);
    table.Add(396, ExecuteCommandIntToHexString);
    table.Add(272, ExecuteCommandObjectToString);
    table.Add(3, ExecuteCommandFloatToString);

    table.Add(59, ExecuteCommandGetStringLength);
    table.Add(60, ExecuteCommandGetStringUpperCase);
    table.Add(61, ExecuteCommandGetStringLowerCase);
    table.Add(62, ExecuteCommandGetStringRight);
    table.Add(63, ExecuteCommandGetStringLeft);
    table.Add(64, ExecuteCommandInsertString);
    table.Add(65, ExecuteCommandGetSubString);
    table.Add(66, ExecuteCommandFindSubString);
    table.Add(239, ExecuteCommandGetStrByStrRef);
}
