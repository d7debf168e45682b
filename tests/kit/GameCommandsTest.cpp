// The declarations of the game's commands, in sample/scripts.

#include "kit/formats/Script.h"
#include "kit/scripts/Generator.h"

#include <gtest/gtest.h>

namespace {

using namespace kit::script;

Program GameCommands() {
    const kit::Sources sources(SAMPLE_SCRIPTS);
    const auto read = [&](const kit::SourcePlace&, const std::string& path) {
        return sources.Read(path).value();
    };
    Program program;
    Parse(read({}, "game.commands"), program, read);
    EXPECT_EQ(program.files.size(), sources.ReadAll(".commands").size()) << "a file isn't used";
    return program;
}

// Each argument is a variable that is named after its type.
std::string CallOf(const std::string& name, const Routine& command, bool leaveOutUsualValues) {
    std::string arguments;
    for (const Parameter& parameter : command.parameters) {
        if (leaveOutUsualValues && parameter.usualValue)
            continue;
        arguments += arguments.empty() ? "" : ", ";
        // An action can't be passed as a variable, so an empty block stands in its place.
        arguments +=
            parameter.type == Type::Action ? "{}" : "some_" + std::string(FactsOf(parameter.type).name);
    }
    return name + "(" + arguments + ");\n";
}

TEST(GameCommands, EachHasANumberOfItsOwn) {
    std::map<int, std::string> names;
    for (const auto& [name, routine] : GameCommands().routines) {
        // value() throws for a routine without a number. emplace keeps the first holder of a
        // number, so the message can name both routines.
        const auto [holder, isNew] = names.emplace(routine.command.value(), name);
        EXPECT_TRUE(isNew) << name << " has the number of " << holder->second;
    }
    // Pins the count, so adding or removing a command means changing it here too.
    EXPECT_EQ(names.size(), 771u);
}

TEST(GameCommands, EveryCallAndEveryConstantCompiles) {
    Program program = GameCommands();
    std::string script = "void main() {\n";
    // Types that take no cells can't have a variable, and get none.
    for (const TypeFacts& type : Types)
        if (type.cells > 0)
            script += std::string(type.name) + " some_" + std::string(type.name) + ";\n";
    // The second call leaves out the parameters with a usual value, which makes the compiler fill
    // them in.
    for (const auto& [name, command] : program.routines)
        script += CallOf(name, command, false) + CallOf(name, command, true);
    for (const auto& [name, constant] : program.constants)
        script += "some_" + std::string(FactsOf(constant.type).name) + " = " + name + ";\n";

    // The script is parsed into the program that already holds the commands, so its calls find
    // them. It includes no files and needs no reader.
    Parse({"all.script", script + "}"}, program, nullptr);
    const DataNames noData;
    EXPECT_NO_THROW(kit::AssembleScript(Generator(program, noData).Run({"all.script", 1})));
}

} // namespace
