#include "bench/Measure.h"
#include "bench/Workplace.h"
#include "core/base/CExoBase.h"
#include "core/resources/CExoResMan.h"
#include "core/script/CVirtualMachine.h"
#include "kit/Containers.h"
#include "kit/Script.h"

#include <cstdio>
#include <cstdlib>
#include <lua.hpp>

// The scripts are what a plain compiler makes of the Lua text beside them.

namespace {

constexpr int RUNS = 50;

struct Program {
    char const* name;
    char const* lua;
    char const* script;
};

constexpr Program LOOP = {"loop", R"(
    local sum, i = 0, 0
    while i < 9000 do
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
        CONST int 9000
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

constexpr Program CALLS = {"calls", R"(
    local function fib(n)
        if n < 2 then
            return n
        end
        return fib(n - 1) + fib(n - 2)
    end
    return fib(16))",
                           R"(
        RESERVE int
        CALL main
        RETURN
      main:
        RESERVE int
        CONST int 16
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

constexpr Program ARITHMETIC = {"arithmetic", R"(
    local seed, mean, i = 1, 0.0, 0
    while i < 3000 do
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
        CONST int 3000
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

intptr_t RunScript(CVirtualMachine& machine, char const* name) {
    CExoString script(name);
    int type;
    void* value = nullptr;
    if (!machine.RunScript(&script, 0, 0) || !machine.GetRunScriptReturnValue(&type, &value)) {
        std::fprintf(stderr, "the script \"%s\" fails\n", name);
        std::exit(1);
    }
    return reinterpret_cast<intptr_t>(value);
}

// Of the function on top of the stack, which stays there.
intptr_t RunLua(lua_State* lua) {
    lua_pushvalue(lua, -1);
    lua_call(lua, 0, 1);
    const auto result = static_cast<intptr_t>(lua_tointeger(lua, -1));
    lua_pop(lua, 1);
    return result;
}

} // namespace

MEASURE(Scripts) {
    const Workplace workplace;
    CExoBase base;
    g_pExoBase = &base;
    CExoResMan resources(0);
    g_pExoResMan = &resources;
    kit::Resources scripts;
    for (const Program& program : {LOOP, CALLS, ARITHMETIC})
        scripts.push_back(
            kit::Resource(std::string(program.name) + ".ncs", kit::AssembleScript(program.script)));
    Workplace::Write("scripts.rim", kit::WriteResourceImage(scripts));
    resources.AddResourceImageFile("HD0:scripts", 0, 0, 0);
    CVirtualMachine machine;

    for (const Program& program : {LOOP, CALLS, ARITHMETIC}) {
        lua_State* lua = luaL_newstate();
        luaL_loadstring(lua, program.lua);
        if (RunScript(machine, program.name) != RunLua(lua)) {
            std::fprintf(stderr, "the results of \"%s\" differ\n", program.name);
            std::exit(1);
        }
        Compare({.what = std::string("scripts: ") + program.name,
                 .against = "the same program in Lua 5.4",
                 .ours =
                     [&] {
                         for (int i = 0; i < RUNS; ++i)
                             RunScript(machine, program.name);
                     },
                 .theirs =
                     [&] {
                         for (int i = 0; i < RUNS; ++i)
                             RunLua(lua);
                     },
                 .aim = 1.0});
        lua_close(lua);
    }
}
