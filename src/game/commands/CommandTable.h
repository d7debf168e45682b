#pragma once

// The commands of scripts, by their numbers. Each family of commands has a source file in families/, which
// ends with the function that adds them here. sample/scripts/commands declares them for scripts.
//
// A command is a plain function. Its parameters are the script's arguments in their order, and what it
// returns is the script's result. CommandCall::Take and Give list the types that it may use.
//
//     float ExecuteCommandGetFacing(CGameObject* object) { ... }
//     void ExecuteCommandActionWait(CommandCall& call, float seconds, std::optional<int32_t> signals) { ... }
//
//     table.Add(28, ExecuteCommandGetFacing);
//     table.Add({235, 236, 237}, ExecuteCommandGetEmotions);
//
// A command that needs the running object or its own number takes a CommandCall& first. It isn't called at
// all when an argument can't be taken. It must put up with any value of any argument.

#include "game/commands/CommandCall.h"

#include <array>
#include <initializer_list>
#include <tuple>

class CommandTable {
public:
    static constexpr int SlotCount = 1059;

    using Numbers = std::initializer_list<int>;

    template <class Result, class... Parameters>
    void Add(Numbers numbers, Result (*function)(Parameters...)) {
        Fill(numbers, {&Invoke<Result, Parameters...>, reinterpret_cast<AnyFunction>(function)});
    }
    template <class Result, class... Parameters>
    void Add(int number, Result (*function)(Parameters...)) {
        Add({number}, function);
    }

    bool Has(int number) const { return number >= 0 && number < SlotCount && m_slots[number].invoke; }
    // The table must have the call's number.
    void Execute(CommandCall& call) const;

private:
    using AnyFunction = void (*)();

    struct Slot {
        void (*invoke)(const Slot&, CommandCall&) = nullptr;
        AnyFunction function = nullptr; // `invoke` knows its type
    };

    // Takes a parameter's value from the script, and keeps it for the length of the call.
    template <class Parameter>
    struct Argument {
        explicit Argument(CommandCall& call) { call.Take(value); }
        Parameter Pass() { return std::forward<Parameter>(value); }

        std::remove_cvref_t<Parameter> value{};
    };
    template <class Parameter>
    requires std::is_same_v<Parameter, CommandCall&>
    struct Argument<Parameter> {
        explicit Argument(CommandCall& theCall)
            : call(theCall) {}
        CommandCall& Pass() { return call; }

        CommandCall& call;
    };

    template <class Result, class... Parameters>
    static void Invoke(const Slot& slot, CommandCall& call) {
        // The braces make the arguments be taken from left to right.
        std::tuple<Argument<Parameters>...> arguments{Argument<Parameters>(call)...};
        if (call.HasFailed())
            return;
        const auto function = reinterpret_cast<Result (*)(Parameters...)>(slot.function);
        const auto run = [function](auto&... taken) { return function(taken.Pass()...); };
        if constexpr (std::is_void_v<Result>)
            std::apply(run, arguments);
        else if (const Result result = std::apply(run, arguments); !call.HasFailed())
            call.Give(result);
    }

    void Fill(Numbers numbers, const Slot& slot);

    std::array<Slot, SlotCount> m_slots{};
};
