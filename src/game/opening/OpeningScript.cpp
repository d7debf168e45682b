/*
 * Runs the script "opening" and collects what it decides. While it runs, the virtual machine hands
 * each command's number to an implementer that lives only for this call. The command then pops its
 * arguments from the script stack straight into the caller's OpeningChoice. What the script
 * doesn't set keeps its default, such as the white light, and a script that fails midway may leave
 * the choice partly filled.
 */
#include "game/opening/OpeningScript.h"

#include "core/base/Log.h"
#include "core/script/CVirtualMachineCmdImplementer.h"
#include "game/CAppBase.h"

namespace {

class OpeningCommands : public CVirtualMachineCmdImplementer {
public:
    OpeningCommands(CAppBase& app, OpeningChoice& choice)
        : m_app(app)
        , m_choice(choice) {}

    void InitializeCommands() override {}

    // The command's number is its index in the table, and the count of arguments must match
    // exactly: command 2 runs ShowPicture with two arguments and gives -1 with one. A value that
    // can't be popped gives -1 as well.
    int ExecuteCommand(int command, int argumentCount) override {
        constexpr int Unknown = -1;
        static constexpr struct {
            int arguments;
            bool (OpeningCommands::*run)();
        } Commands[] = {{1, &OpeningCommands::ShowTitle},
                        {1, &OpeningCommands::ShowHelp},
                        {2, &OpeningCommands::ShowPicture},
                        {1, &OpeningCommands::ShowColor}};
        // The range is tested first, since the last test already reads the table.
        if (command < 0 || command >= static_cast<int>(std::size(Commands)) ||
            Commands[command].arguments != argumentCount)
            return Unknown;
        return (this->*Commands[command].run)() ? 0 : Unknown;
    }

    void RunScriptCallback(CExoString&) override {}
    void ReportError(CExoString& name, int error) override {
        LogLine("The script %s ended with the error %d.\n", name.CStr(), error);
    }

    // The opening has no structures of its own.
    void* CreateGameDefinedStructure(int) override { return nullptr; }
    void DestroyGameDefinedStructure(int, void*) override {}
    int GetEqualGameDefinedStructure(int, void*, void*) override { return 0; }
    void* CopyGameDefinedStructure(int, void*) override { return nullptr; }
    int SaveGameDefinedStructure(int, void*, CResGFF*, CResStruct*) override { return 0; }
    int LoadGameDefinedStructure(int, void**, CResGFF*, CResStruct*) override { return 0; }
    CExoString GetGameDefinedStructureName(int) override { return {}; }

private:
    bool PopText(CExoString& text) {
        int number = 0;
        if (!m_app.m_scripts.StackPopInteger(&number))
            return false;
        text = m_app.m_talkTable.GetSimpleString(static_cast<uint32_t>(number), 1, 0);
        return true;
    }

    bool ShowTitle() { return PopText(m_choice.title); }
    bool ShowHelp() { return PopText(m_choice.help); }
    bool ShowPicture() {
        auto& scripts = m_app.m_scripts;
        // The first argument is popped first. If the sky fails, the land stays on the stack and
        // the command fails.
        return scripts.StackPopString(&m_choice.sky) && scripts.StackPopString(&m_choice.land);
    }
    bool ShowColor() { return m_app.m_scripts.StackPopVector(&m_choice.color); }

    CAppBase& m_app;
    OpeningChoice& m_choice;
};

} // namespace

bool RunOpeningScript(CAppBase& app, OpeningChoice& choice) {
    OpeningCommands commands(app, choice);
    app.m_scripts.SetCommandImplementer(&commands);
    CExoString name("opening");
    constexpr uint32_t noObject = 0xFFFFFFFF;
    const bool done = app.m_scripts.RunScript(&name, noObject, 0);
    // The implementer is a local object, so the virtual machine must let go of it before this
    // function returns.
    app.m_scripts.SetCommandImplementer(nullptr);
    return done;
}
