// What the commands of values, variables, events, the clock and places do, and how a call goes wrong.

#include "core/script/CVirtualMachine.h"
#include "game/Game.h"
#include "game/campaign/CCampaign.h"
#include "game/commands/CVirtualMachineCommands.h"
#include "game/commands/Conditions.h"
#include "game/player/CPlayerCreature.h"
#include "game/support/GameBench.h"
#include "support/Diagnostics.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

namespace {

// Scripts ask for a global by its name, while the campaign's variable table is addressed by the
// Index column, so Place is variable 2 there. Flag has index 33 so that it lies beyond the first
// 32 packed flags.
const BenchSource Globals{"globals.table", R"(
columns Index:int Type
defines global
0 LampsLit 0  int
+ Result   1  int
+ Place    2  location
+ Flag     33 boolean
)"};

// Arguments outside a function's domain give 0 instead of an error: the root of -4, the logarithm
// of 0, 0 to the power of -1. The lowest 32-bit integer has no positive counterpart, so
// AbsoluteInt returns it unchanged. The number of dice wraps at 256: 300 dice become 44, which
// with two sides reach 88 at most, and 256 become none. A plain 0 still rolls one die.
TEST(ScriptCore, ComputesWithNumbersAndStrings) {
    GameBench game;
    // Each string is a script expression that must be true. Among the string functions, a length
    // that runs past the end is cut off, a negative length gives an empty string, and inserting at
    // position 3 of "abc", which is its end, changes nothing. Searching for an empty string finds
    // nothing and gives -1. FloatToString pads 3.14 to the width 5, but a width of 25 yields only
    // 18 characters.
    ExpectAllHold(
        game, "",
        {
            "Near(Cosine(90), 0) && Near(Sine(30), 0.5) && Near(ArcTangent(1), 45)",
            "ArcCosine(1.5) == 0 && SquareRoot(-4) == 0 && NaturalLogarithm(0) == 0",
            "Power(2, 3) == 8 && Power(0, -1) == 0",
            "AbsoluteInt(-7) == 7 && AbsoluteInt(0x80000000) == 0x80000000",
            "Random(0) == 0 && Random(-10) >= 0 && Random(-10) < 10",
            "RollDice20(0) >= 1 && RollDice20(0) <= 20 && RollDice6(256) == 0 && RollDice2(300) <= 88",
            "Vector(1, 2, 3) == [1, 2, 3] && VectorMagnitude([3, 4, 0]) == 5",
            "VectorNormalize([0, 0, 0]) == [0, 0, 0] && Near(DirectionOfFacing(90).y, 1)",
            "Near(FacingOfDirection([0, -1, 0]), 270) && FacingOfDirection([0, 0, 0]) == 0",
            "Near(MetresOfFeet(10), 3.048) && SecondsOfHours(2) == 7200 && SecondsOfTenthMinutes(2) == 12",
            "FloatToInt(-2.7) == -2 && ParseInt(\"42 lamps\") == 42 && ParseFloat(\"lamps\") == 0",
            "FloatToString(3.14159, 5, 2) == \" 3.14\" && GetStringLength(FloatToString(1, 25, 12)) == 18",
            "IntToHexString(255) == \"0x000000ff\" && ObjectToString(nobody) == \"ffffffff\"",
            "GetSubString(\"abcdef\", 2, 10) == \"cdef\" && GetSubString(\"abc\", 3, 1) == \"\"",
            "InsertString(\"abc\", \"XY\", 1) == \"aXYbc\" && InsertString(\"abc\", \"XY\", 3) == \"abc\"",
            "GetStringRight(\"abc\", 2) == \"bc\" && GetStringLeft(\"abc\", -1) == \"\"",
            "FindSubString(\"abc\", \"c\") == 2 && FindSubString(\"abc\", \"\") == -1",
            "GetStringLength(RandomName()) > 0 && FindSubString(GetStrByStrRef(text.item_gate_key), \"ey\") "
            "> 0",
            "GetTableStringByLabel(scriptlist.items, items.ember, \"Kind\") == \"gems\"",
            "GetTableInt(scriptlist.items, items.ember, 2) == 4 && GetTableRowCount(scriptlist.items) > "
            "items.ember",
        });
}

TEST(ScriptCore, KeepsVariablesTheClockAndPlaces) {
    GameBench game({Globals});
    game.NewGame("testyard");
    // Integer and float locals may share the number 3: deleting the integer leaves the float at
    // 0.5. A flag is stored as a truth value, so 5 reads back as 1. Local flags are packed 16 to a
    // word: flag 20 is bit 4 of word 1, which reads as 16 through the number 0x8001. The two
    // places lie at y 8 and y 5, hence the distance of 3.
    ExpectAllHold(
        game, R"(
        location there = Location(GetArea(), [10, 8, 0], 270);
        SetLocationVar("Place", there);
        SetFlagVar("Flag", 5);
        SetIntVarLocal(self, 3, 7);
        SetFloatVarLocal(self, 3, 0.5);
        DeleteIntVarLocal(self, 3);
        SetFlagVarLocal(self, 20, true);
        SetTime(17, 30);
        SetCalendar(1, 0, 30);
        SetPosition(self, [10, 5, 0]);
        SetCommandable(false);)",
        {
            "GetLocationVar(\"Place\") == there && GetFlagVar(\"Flag\") == 1 && GetObjectVar(\"Result\") == "
            "nobody",
            "GetIntVarLocal(self, 3) == 0 && GetFloatVarLocal(self, 3) == 0.5 && GetIntVarLocal(self, "
            "0x8001) == 16",
            "GetTimeHour() == 17 && GetTimeMinute() == 30 && IsDuskHour() && !IsDaytime()",
            "Near(GetLocationFacing(there), -90) && GetFacing(nobody) == -1",
            "Near(GetDistanceBetweenLocations(there, GetLocation(self)), 3) && GetDistanceToObject(nobody) "
            "== -1",
            "!GetCommandable(self) && GetObjectValid(GetArea()) && !GetObjectValid(nobody)",
        });
    // Global flags are packed 32 to a word. Index 33 is bit 1 of word 1, so that word holds 2, and
    // the high bit of the number selects the flags instead of the plain integers.
    EXPECT_EQ(Campaign()->m_varTable.GetInt(0x80000001, 0), 2);

    // A creature takes its new facing in its next update.
    const CObjectId talker = game.Creature("talker").GetId();
    // The point lies two units towards negative y from the talker, which is a facing of 270
    // degrees.
    game.RunScript("void main() { FacePoint(GetPosition(self) - [0, 2, 0]); }", talker);
    game.Step();
    // FloatToInt cuts off the fraction, so adding 0.5 first rounds a facing such as 269.9 to 270.
    EXPECT_EQ(game.RunScript("int main() { return FloatToInt(GetFacing(self) + 0.5); }", talker), 270);
}

TEST(ScriptCore, AFailedCallEndsOnlyItsOwnScript) {
    // These declarations are wrong, or shorter than the game's.
    const BenchSource declarations{"odd/odd.commands", R"(
        void SetIntVar(string name, int value) = 581;
        int WrongType(string limit) = 0;
        void EmptySlot() = 264;
        void FaceAngle(float facing) = 10;
        void FaceAngleOf(float facing, int gradually, object target) = 10;)"};
    // Result tells how far such a script came: it stays 1 if the call in the middle ended the
    // script and becomes 2 if the script went on.
    const auto odd = [](const std::string& name, const std::string& call) {
        return BenchSource{"odd/" + name + ".script", "void main() { SetIntVar(\"Result\", 1); " + call +
                                                          "; SetIntVar(\"Result\", 2); }"};
    };
    GameBench game({Globals,
                    declarations,
                    odd("wrong_type", "WrongType(\"x\")"),
                    odd("empty_slot", "EmptySlot()"),
                    odd("no_global", "SetIntVar(\"Nothing\", 1)"),
                    odd("short_form", "FaceAngle(270)"),
                    odd("longer_form", "FaceAngleOf(0, 0, nobody)"),
                    {"who.script", "void main() { SetObjectVar(\"Result\", self); }"}});
    game.NewGame("testyard");
    const CGameObject& chest = game.Object("chest");
    // Variable 2 is Place in the table above. It hands the chest to the script below, which runs
    // short_form on it.
    Campaign()->m_varTable.SetObject(2, 0, chest.GetId());
    // This must exist before the scripts run, because the list compared at the end comes from it.
    const RecordedWarnings warnings;
    // The calling script must survive three failing calls, so it copies Result after each one
    // before the next script overwrites it. The last script runs with the area as self and stores
    // that. Afterwards the caller's own self must still be the object remembered in me.
    ExpectAllHold(game, R"(
        object me = self;
        ExecuteScript(GetArea(), "wrong_type");
        int wrongType = GetIntVar("Result");
        ExecuteScript(self, "empty_slot");
        int emptySlot = GetIntVar("Result");
        ExecuteScript(self, "no_global");
        int noGlobal = GetIntVar("Result");
        ExecuteScript(GetObjectVar("Place"), "short_form");
        ExecuteScript(self, "longer_form");
        ExecuteScript(GetArea(), "who");)",
                  {
                      "wrongType == 1",
                      "emptySlot == 1",
                      "noGlobal == 1",
                      "GetIntVar(\"Result\") == 2",
                      "GetObjectVar(\"Result\") == GetArea(me) && self == me && GetDistanceToObject(me) == 0",
                  });
    // The order is that of the calls. The call with the wrong argument type ends its script too,
    // but leaves no warning here.
    EXPECT_EQ(warnings.texts,
              (std::vector<std::string>{"This kelscript command is not mapped to a function #264",
                                        "Global variable Nothing not found, used in no_global"}));
    EXPECT_EQ(Scripts().GetCommandImplementer()->ExecuteCommand(1059, 0), -103);
    EXPECT_NEAR(chest.GetOrientation().y, -1, 0.001f) << "The short form turns the running object.";
}

TEST(ScriptCore, TellsTheLogWhatScriptsPrintAndWhyTheyAreStopped) {
    // The script never returns by itself, so the test can only finish because the machine stops
    // it.
    GameBench game({{"endless.script", "void main() { while (true) {} }"}});
    game.NewGame("testyard");
    // The text holds a %s to show that it is written as it stands and not taken for a format.
    game.RunScript(R"(void main() { PrintString("50%s lit"); PrintVector([1, 2, 3], true); })");
    game.Object("chest").RunScript("endless");
    // Only the end of the log is compared, since starting the game may write to it as well. The
    // three lines must come last and in the order of the scripts.
    EXPECT_TRUE(ReadWholeFile("logs/d3d.log")
                    .ends_with("50%s lit\nPRINTVECTOR: 1.000, 2.000, 3.000\n"
                               "The script endless is stopped with error 93: it doesn't end.\n"));
}

} // namespace
