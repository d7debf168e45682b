// NAME.script: a script in the language of kit/scripts/README.md.

#include "kit/formats/Script.h"
#include "kit/compilers/Table.h"
#include "kit/compilers/Texts.h"
#include "kit/scripts/Generator.h"

namespace kit {

namespace {

// A .commands file in the script's own folder takes precedence; otherwise game.commands is used,
// whatever folder it lies in.
Source FindCommands(Job& job) {
    using std::filesystem::path;
    const auto files = job.ReadAll(".commands");
    for (const Source& file : files)
        if (path(file.path).parent_path() == path(job.Path()).parent_path())
            return file;
    for (const Source& file : files)
        if (path(file.path).filename() == "game.commands")
            return file;
    job.Place().Fail("there is no file game.commands");
}

// Reads texts and tables only for a script that names them, so that no other is baked again when they change.
class Numbers {
public:
    explicit Numbers(Job& job)
        : m_job(job) {}

    // The group "text" is looked up among the texts, and any other must be a table. Each source is
    // read at its first use and kept for later names.
    int64_t Find(const SourcePlace& namedAt, const std::string& group, const std::string& name) {
        if (group == "text")
            return (m_texts ? *m_texts : m_texts.emplace(m_job)).Find(namedAt, name);
        if (!m_rows)
            m_rows.emplace(m_job);
        if (!m_rows->HasTable(group))
            namedAt.Fail("there is no variable or table \"" + group + "\"");
        return m_rows->Find(namedAt, group, name);
    }

private:
    Job& m_job;
    std::optional<TextNumbers> m_texts;
    std::optional<RowNumbers> m_rows;
};

} // namespace

void CompileScript(Job& job) {
    script::Program program;
    // Both sources are parsed into the same program, the commands before the script.
    for (const Source& source : {FindCommands(job), Source{job.Path(), job.Text()}})
        script::Parse(source, program, std::bind_front(&Job::Read, &job));

    // The callbacks in names hold a pointer to this object, so it has to outlive the generator's
    // run.
    Numbers numbers(job);
    const script::DataNames names{std::bind_front(&Numbers::Find, &numbers),
                                  std::bind_front(&Job::Refer, &job)};
    job.Write(job.Name() + ".ncs", AssembleScript(script::Generator(program, names).Run(job.Place())));
    // Only a script whose main returns nothing is defined as a MuteScript; one that returns a
    // value is not.
    if (program.routines.at("main").result == script::Type::Void)
        job.Define(MuteScript, job.Name());
}

} // namespace kit
