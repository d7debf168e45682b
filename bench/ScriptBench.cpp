/*
 * Times small programs in the script machine against the same programs in Lua. All scripts are
 * assembled into one resource image, which the resource manager must know before the machine can
 * run them by name. Each pair runs once untimed, and the process ends with an error if a script
 * fails or the two results differ, so only equal work is compared.
 */
#include "bench/Measure.h"
#include "bench/Workplace.h"
#include "core/base/CExoBase.h"
#include "core/resources/CExoResMan.h"
#include "core/script/CVirtualMachine.h"
#include "kit/formats/Containers.h"
#include "kit/formats/Script.h"

#include <cstdio>
#include <cstdlib>
#include <lua.hpp>

// The scripts are what a plain compiler makes of the Lua text beside them. Most scripts of the game are
// short, so each program runs in three lengths.

namespace {

// Lengths are indices from the longest program, 0, to the shortest, 2. The counts of a Program and
// the runs in Measure both follow this order.
constexpr int Lengths = 3, Shortest = 2;

// Both texts must compute the same integer, as Measure compares their results. Each holds the word
// COUNT exactly once, since WithCount replaces only the first.
struct Program {
    char const* name;
    char const* counts[Lengths]; // for the word COUNT in both texts
    char const* lua;
    char const* script;
};

// Offsets count bytes down from the top of the stack, four to a value. In the loop, i lies at -4,
// sum at -8 and the reserved result at -12. Each pushed copy moves them four further away, so the
// new sum is written to -12 while it is itself on top. A count of 9 gives 0 + 1 + ... + 8 = 36.
constexpr Program Loop = {"loop",
                          {"9000", "900", "9"},
                          R"(
    local sum, i = 0, 0
    while i < COUNT do
        sum = sum + i
        i = i + 1
    end
    return sum)",
                          R"(
        RESERVE int
        CALL main
        RETURN
      main:
        CONST int 0
        CONST int 0
      while:
        COPY_TOP_SP -4 4
        CONST int COUNT
        LESS int int
        JUMP_IF_ZERO done
        COPY_TOP_SP -8 4
        COPY_TOP_SP -8 4
        ADD int int
        COPY_DOWN_SP -12 4
        MOVE_SP -4
        COPY_TOP_SP -4 4
        INC_SP_INT -8
        MOVE_SP -4
        JUMP while
      done:
        COPY_TOP_SP -8 4
        COPY_DOWN_SP -16 4
        MOVE_SP -4
        JUMP return
      return:
        MOVE_SP -8
        RETURN)"};

// The caller reserves room for the result and pushes n; fib drops n before it returns, so that
// only the result is left on top. The counts are small because the calls grow like the numbers
// themselves: fib(16) = 987 takes 3,193 calls, fib(11) = 89 takes 287 and fib(2) = 1 takes 3.
constexpr Program Calls = {"calls",
                           {"16", "11", "2"},
                           R"(
    local function fib(n)
        if n < 2 then
            return n
        end
        return fib(n - 1) + fib(n - 2)
    end
    return fib(COUNT))",
                           R"(
        RESERVE int
        CALL main
        RETURN
      main:
        RESERVE int
        CONST int COUNT
        CALL fib
        COPY_DOWN_SP -8 4
        MOVE_SP -4
        RETURN
      fib:
        COPY_TOP_SP -4 4
        CONST int 2
        LESS int int
        JUMP_IF_ZERO more
        COPY_TOP_SP -4 4
        COPY_DOWN_SP -12 4
        MOVE_SP -4
        JUMP return
      more:
        RESERVE int
        COPY_TOP_SP -8 4
        CONST int 1
        SUB int int
        CALL fib
        RESERVE int
        COPY_TOP_SP -12 4
        CONST int 2
        SUB int int
        CALL fib
        ADD int int
        COPY_DOWN_SP -12 4
        MOVE_SP -4
        JUMP return
      return:
        MOVE_SP -4
        RETURN)"};

// The seed stays below 65,536, so the largest product and sum is 65,535 * 25,173 + 13,849 =
// 1,649,726,404. That fits a signed 32-bit integer and is never negative, so both languages agree
// on the remainder. The first step gives 39,022. Only the seed is returned, because the mean may
// be rounded differently on the two sides.
constexpr Program Arithmetic = {"arithmetic",
                                {"3000", "300", "3"},
                                R"(
    local seed, mean, i = 1, 0.0, 0
    while i < COUNT do
        seed = (seed * 25173 + 13849) % 65536
        mean = mean * 0.75 + seed * 0.25
        if seed > 32768 then
            mean = mean - 1.5
        end
        i = i + 1
    end
    return seed)",
                                R"(
        RESERVE int
        CALL main
        RETURN
      main:
        CONST int 1
        CONST float 0
        CONST int 0
      while:
        COPY_TOP_SP -4 4
        CONST int COUNT
        LESS int int
        JUMP_IF_ZERO done
        COPY_TOP_SP -12 4
        CONST int 25173
        MUL int int
        CONST int 13849
        ADD int int
        CONST int 65536
        MOD int int
        COPY_DOWN_SP -16 4
        MOVE_SP -4
        COPY_TOP_SP -8 4
        CONST float 0.75
        MUL float float
        COPY_TOP_SP -16 4
        CONST float 0.25
        MUL int float
        ADD float float
        COPY_DOWN_SP -12 4
        MOVE_SP -4
        COPY_TOP_SP -12 4
        CONST int 32768
        GREATER int int
        JUMP_IF_ZERO else
        COPY_TOP_SP -8 4
        CONST float 1.5
        SUB float float
        COPY_DOWN_SP -12 4
        MOVE_SP -4
      else:
        COPY_TOP_SP -4 4
        INC_SP_INT -8
        MOVE_SP -4
        JUMP while
      done:
        COPY_TOP_SP -12 4
        COPY_DOWN_SP -20 4
        MOVE_SP -4
        JUMP return
      return:
        MOVE_SP -12
        RETURN)"};

// Takes the text by value and changes that copy. Without the word, find gives npos and replace
// throws std::out_of_range.
std::string WithCount(std::string text, char const* count) {
    constexpr std::string_view word = "COUNT";
    return text.replace(text.find(word), word.size(), count);
}

// Gives "loop0" for the longest loop. The image stores the script under this name and Measure runs
// it by the same one, so both have to ask here.
std::string ScriptName(const Program& program, int length) {
    return program.name + std::to_string(length);
}

intptr_t RunScript(CVirtualMachine& machine, CExoString name) {
    int type;
    void* value = nullptr;
    if (!machine.RunScript(&name, 0, 0) || !machine.GetRunScriptReturnValue(&type, &value)) {
        std::fprintf(stderr, "the script \"%s\" fails\n", name.CStr());
        std::exit(1);
    }
    // The integer comes back in the pointer's own bits, so it is converted and not followed.
    return reinterpret_cast<intptr_t>(value);
}

// Of the function on top of the stack, which stays there.
intptr_t RunLua(lua_State* lua) {
    // lua_call takes the function off the stack, so it gets a copy. With the result popped as
    // well, the stack is as deep after a run as before it, however many follow.
    lua_pushvalue(lua, -1);
    lua_call(lua, 0, 1);
    const auto result = static_cast<intptr_t>(lua_tointeger(lua, -1));
    lua_pop(lua, 1);
    return result;
}

void Measure(CVirtualMachine& machine, const Program& program, int length) {
    // More runs make up for shorter programs: the loop makes 50 * 9,000 = 500 * 900 = 450,000
    // turns, and 20,000 * 9 = 180,000 at the shortest.
    constexpr int runs[Lengths] = {50, 500, 20'000};
    const CExoString script = ScriptName(program, length).c_str();
    lua_State* lua = luaL_newstate();
    // This only compiles the text and leaves it as a function on the stack, where RunLua expects
    // it. Compiling is therefore not part of the timing.
    luaL_loadstring(lua, WithCount(program.lua, program.counts[length]).c_str());
    if (RunScript(machine, script) != RunLua(lua)) {
        std::fprintf(stderr, "the results of \"%s\" differ\n", script.CStr());
        std::exit(1);
    }
    // The two longer lengths have an aim of 0.7, the shortest passes 0.
    Compare({.what = std::string("scripts: ") + program.name + ", " + program.counts[length],
             .against = "the same program in Lua 5.4",
             .ours =
                 [&] {
                     for (int i = 0; i < runs[length]; ++i)
                         RunScript(machine, script);
                 },
             .theirs =
                 [&] {
                     for (int i = 0; i < runs[length]; ++i)
                         RunLua(lua);
                 },
             .aim = length < Shortest ? 0.7 : 0});
    lua_close(lua);
}

} // namespace

MEASURE(Scripts) {
    const Workplace workplace;
    CExoBase base;
    g_pExoBase = &base;
    CExoResMan resources(0);
    g_pExoResMan = &resources;
    constexpr Program programs[] = {Loop, Calls, Arithmetic};
    kit::Resources scripts;
    for (const Program& program : programs)
        for (int length = 0; length < Lengths; ++length)
            scripts.push_back(
                kit::Resource(ScriptName(program, length) + ".ncs",
                              kit::AssembleScript(WithCount(program.script, program.counts[length]))));
    // The image has to be on disk before it is added, which is done by its name without the
    // ending.
    Workplace::Write("scripts.rim", kit::WriteResourceImage(scripts));
    resources.AddResourceImageFile("HD0:scripts", 0, 0, 0);
    CVirtualMachine machine;
    for (const Program& program : programs)
        for (int length = 0; length < Lengths; ++length)
            Measure(machine, program, length);
}
