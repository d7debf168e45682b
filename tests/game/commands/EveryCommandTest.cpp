// Calls each command that the scripts' declarations list, through the real machine in a running area.

#include "core/script/CVirtualMachine.h"
#include "game/ai/CGameObject_AI.h"
#include "game/app/CAppBase.h"
#include "game/campaign/CCampaign.h"
#include "game/commands/CVirtualMachineCommands.h"
#include "game/commands/CommandTable.h"
#include "game/loading/LoadingScreen.h"
#include "game/player/CPlayerCreature.h"
#include "game/support/GameBench.h"
#include "game/support/Spawning.h"
#include "game/world/CArea.h"
#include "kit/scripts/Syntax.h"
#include "support/Diagnostics.h"

#include <gtest/gtest.h>

#include <filesystem>

namespace {

using kit::script::Parameter;
using kit::script::Routine;
using kit::script::Type;
using Commands = std::map<std::string, Routine>;

Commands DeclaredCommands() {
    const kit::Sources sources(SCRIPT_SOURCES);
    // The parser gets this reader as well, to fetch further files by their paths. A file that
    // can't be read makes value() throw, which fails the test instead of shortening the list.
    const auto read = [&](const kit::SourcePlace&, const std::string& path) {
        return sources.Read(path).value();
    };
    kit::script::Program program;
    kit::script::Parse(read({}, "game.commands"), program, read);
    // Routines without a command number are dropped here, and that is why the code below may
    // dereference the number without asking whether there is one.
    std::erase_if(program.routines, [](const auto& named) { return !named.second.command; });
    return program.routines;
}

Commands DeclaredIn(const std::string& file) {
    Commands commands = DeclaredCommands();
    // The slash before the name makes the whole file name count: "sound" would match
    // "commands/sound.commands" but not "commands/ambientsound.commands".
    std::erase_if(commands, [&](const auto& named) {
        return !named.second.place.file.ends_with("/" + file + ".commands");
    });
    return commands;
}

std::vector<std::string> DeclarationFiles() {
    // A directory is listed in no particular order, so the set sorts the names and the tests keep
    // their order from run to run.
    std::set<std::string> names;
    for (const auto& entry : std::filesystem::directory_iterator(SCRIPT_SOURCES "/commands"))
        names.insert(entry.path().stem());
    return {names.begin(), names.end()};
}

// The script gets its command and its arguments in local variables of an id that no object has.
constexpr uint32_t Mailbox = CObjectId::INVALID_OID;
// One id serves for the int, the float, the string and the object, as the table keeps a variable
// of each type apart.
constexpr uint16_t Command = 100, Argument = 101;
// Getting this number back also proves that the command's branch was reached, since a script that
// fails or finds no branch yields 0.
constexpr int Guard = 271828;

std::string ArgumentFor(const Parameter& parameter) {
    // The short names are the local variables that ScriptThatCalls declares at the top of its
    // script, so the two functions must change together.
    switch (parameter.type) {
    case Type::Int:
        return "n";
    case Type::Float:
        return "x";
    case Type::String:
        // A parameter that refers to a global gets this fixed name, so the odd texts among the
        // test cases don't reach it.
        return parameter.refersTo == "global" ? "\"LampsLit\"" : "s";
    case Type::Object:
        return "o";
    case Type::Vector:
        return "[x, x, x]";
    case Type::Effect:
        return "e";
    case Type::Event:
        return "EventUserDefined(n)";
    case Type::Location:
        return "Location(GetArea(o), [x, x, x], x)";
    default:
        // What is left is a parameter that takes a piece of code to run later. The block uses n,
        // so it depends on a local variable of the script.
        return "{ PrintInteger(n); }";
    }
}

// Variables are found by their distance from the top of the stack, so the guard comes back only if the
// command has taken its arguments and left its result, and nothing else. Comparing the result checks its
// type.
std::string ScriptThatCalls(const Commands& commands) {
    // The text starts in the middle of a name: "GetInt" in front of it gives
    // GetIntVarLocal(nobody, 101), and likewise for the other types.
    const std::string from = "VarLocal(nobody, " + std::to_string(Argument) + ");\n";
    // The effect e gets no value, so commands that take an effect are tried with an empty one in
    // every case.
    std::string script = "int main() {\nint n = GetInt" + from + "float x = GetFloat" + from +
                         "string s = GetString" + from + "object o = GetObject" + from + "effect e;\n" +
                         "int guard = " + std::to_string(Guard) + ";\n" +
                         "int command = GetIntVarLocal(nobody, " + std::to_string(Command) + ");\n";
    for (const auto& [name, command] : commands) {
        std::string call;
        for (const Parameter& parameter : command.parameters)
            call += (call.empty() ? "" : ", ") + ArgumentFor(parameter);
        // A command Wait(float seconds) with the number 202 would become "if (command == 202) {
        // Wait(x); return guard; }". With an int result, the call would be stored in result and
        // compared with itself before the return.
        call = name + "(" + call + ");";
        if (command.result != Type::Void)
            call = std::string(FactsOf(command.result).name) + " result = " + call +
                   " int same = result == result;";
        script += "if (command == " + std::to_string(*command.command) + ") { " + call + " return guard; }\n";
    }
    // Reached when no branch has the wanted number; the 0 differs from the guard, so the test
    // notices.
    return script + "return 0;\n}\n";
}

// The cases below list their values in the order of these members and leave out the trailing ones
// that keep their defaults. The text in about serves the failure message alone.
struct Arguments {
    const char* about;
    CObjectId self;
    CObjectId object;
    int32_t integer = 1;
    float number = 1;
    const char* text = "mat";
};

int Call(int command, const Arguments& arguments) {
    // The script reads its variables in its first lines, so all of them must be set before it
    // runs.
    CScriptVarTable& variables = Campaign()->m_varTable;
    variables.SetInt(Mailbox, Command, command);
    variables.SetInt(Mailbox, Argument, arguments.integer);
    variables.SetFloat(Mailbox, Argument, arguments.number);
    variables.SetString(Mailbox, Argument, arguments.text);
    variables.SetObject(Mailbox, Argument, arguments.object);
    CExoString script = "every_command";
    int type = 0;
    void* result = nullptr;
    // If the script doesn't run, result stays null and the function returns 0, which the caller
    // sees as a failure.
    if (Scripts().RunScript(&script, arguments.self, arguments.self.IsValid()))
        Scripts().GetRunScriptReturnValue(&type, &result);
    // The test must stay in its area.
    App().SetRebootInfo(nullptr);
    Campaign()->TakePendingNewArea();
    CloseLoadingScreen();
    // The script's int arrives in the pointer itself, not behind it. It goes through intptr_t
    // because a 64-bit pointer can't be cast straight to int.
    return static_cast<int>(reinterpret_cast<intptr_t>(result));
}

// The last command may have destroyed, killed or revived the creature, or given it orders.
void Renew(CObjectId& id, bool dead) {
    CCreature* creature = FindCreature(id);
    // An id that was never set finds no creature, so the first call spawns one. Later calls keep
    // the creature as long as it is active and still as dead or alive as wanted.
    if (!creature || !creature->IsActive() || creature->IsDeadOrDying() != dead) {
        Objects().DeleteGameObject(id);
        creature = &SpawnCreature("stand_in", {dead ? 6.0f : 8.0f, 6, 0});
        creature->SetStatus(Status::Dead, dead);
        // The caller's id changes here, so anything that copies it must do so after the call.
        id = creature->GetId();
    }
    // This applies to a creature that was kept as well as to a new one, so no order of the last
    // command carries over.
    creature->m_pAI->m_bCommandable = true;
    creature->m_pAI->ClearAllActions();
}

TEST(EveryCommand, IsDeclaredAndHasItsNumberInTheTable) {
    CVirtualMachineCommands commands;
    commands.InitializeCommands();
    std::set<int> declared;
    for (const auto& [name, command] : DeclaredCommands())
        EXPECT_TRUE(declared.insert(*command.command).second) << name;
    // Adding or removing a declaration means changing this number too.
    EXPECT_EQ(declared.size(), 771u);
    // The test below goes by the files, so none may be empty, and no command may stand elsewhere.
    size_t inFiles = 0;
    for (const std::string& file : DeclarationFiles()) {
        const size_t count = DeclaredIn(file).size();
        EXPECT_GT(count, 0u) << file;
        inFiles += count;
    }
    // A command declared outside the listed files would be missing from the sum.
    EXPECT_EQ(inFiles, declared.size());
    // The comparison works both ways: it catches a declared command with an empty slot and a
    // filled slot that nothing declares.
    for (int number = 0; number < CommandTable::SlotCount; ++number)
        EXPECT_EQ(commands.GetCommandTable().Has(number), declared.contains(number)) << number;
}

class CommandsOfFile : public testing::TestWithParam<std::string> {};

// One script holds all the commands of a file. For each command the test renews its two creatures,
// calls it with every set of arguments, and expects the guard back each time.
TEST_P(CommandsOfFile, LeaveTheirResultWhateverTheyAreGiven) {
    const Commands commands = DeclaredIn(GetParam());

    GameBench game({{"every_command.script", ScriptThatCalls(commands)},
                    {"stand_ins.objects", "creature stand_in\n    appearance teveth\n    health 10\n"}});
    game.NewGame("testyard");
    const CObjectId player = Player()->GetId();
    const CObjectId chest = game.Object("chest").GetId();
    const CObjectId arena = game.Object("arena").GetId();
    const CObjectId area = ActiveArea()->GetId();
    // Some commands complain of such arguments, and go on.
    const ExpectedAssertions complaints;

    CObjectId alive, corpse;
    for (const auto& [name, command] : commands) {
        // A slide show ends in the main menu.
        if (!ActiveArea())
            game.NewGame("testyard");
        Renew(alive, false);
        Renew(corpse, true);
        // Built anew for each command, because Renew may just have changed the ids of both
        // creatures. Without an object the script also runs without a self.
        const Arguments cases[] = {
            {"sound arguments", alive, alive},
            {"the player", player, player},
            {"a placeable", chest, chest},
            {"a trigger", arena, arena},
            {"the area", area, area},
            {"no object", {}, {}, 0, 0, ""},
            {"the dead", corpse, corpse},
            {"huge numbers", alive, player, INT32_MAX, 1e30f},
            {"negative numbers", player, alive, -1, -1},
            {"the lowest numbers", alive, alive, INT32_MIN, -1e30f, "%s%n no such thing, and far too long"},
        };
        const auto callWithAll = [&, &name = name, number = *command.command] {
            for (const Arguments& arguments : cases)
                EXPECT_EQ(Call(number, arguments), Guard) << name << " with " << arguments.about;
            // Two frames pass after the whole set, so that orders and delayed work left by the
            // calls run before the next command.
            game.Step(2);
        };
        callWithAll();
        // These act only in cut-scene mode.
        if (name.starts_with("Cutscene")) {
            Campaign()->StartCutscene(alive, true, true);
            callWithAll();
        }
        // Any command may have left a cut-scene running, not just those named for it, so this
        // stands outside the condition and repeats until none is left.
        while (IsCutsceneRunning())
            Campaign()->EndCutscene(true, true, true);
    }
}

// The directory is read when the tests are registered. The file names become test names, so they
// may hold only letters, digits and underscores.
INSTANTIATE_TEST_SUITE_P(EveryCommand, CommandsOfFile, testing::ValuesIn(DeclarationFiles()),
                         [](const auto& test) { return test.param; });

} // namespace
