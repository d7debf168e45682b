/*
 * Bakes a folder of sources into the files of the game. Bake lists the tasks, compiles them in
 * parallel or takes products from the cache, then in one thread gathers the complaints, checks
 * references and packs the files. Mistakes that compilers, references and packing report are
 * collected and thrown together, whereas one in contents.txt ends the bake at once.
 */
#include "kit/baker/Baker.h"

#include "kit/Parallel.h"
#include "kit/baker/Cache.h"
#include "kit/baker/Compiler.h"
#include "kit/baker/Packing.h"

#include <algorithm>
#include <set>
#include <sstream>

namespace kit {

namespace {

namespace fs = std::filesystem;

constexpr const char* Contents = "contents.txt";
constexpr std::string_view LeftOut = "-";

struct Task {
    std::string path;
    fs::path dataFolder;
    Product product{};
    std::string complaint{}; // why it can't be baked
};

// All that is wrong with the sources, to be told at once.
class Complaints {
public:
    // Sources that read the same file may all complain about the same mistake in it.
    void Add(const std::string& complaints) {
        // A complaint may hold several lines, and each is told once. The empty text of a task that
        // went well has no lines and adds nothing.
        std::istringstream lines(complaints);
        for (std::string line; std::getline(lines, line);)
            if (m_told.insert(line).second)
                m_text += (m_text.empty() ? "" : "\n") + line;
    }
    void Throw() const {
        if (!m_text.empty())
            throw SourceError(m_text);
    }

private:
    std::set<std::string> m_told;
    std::string m_text;
};

// Where folders go, or nothing when the sources are laid out like the data.
std::optional<std::map<std::string, std::string>> ReadContents(const Sources& sources) {
    const auto contents = sources.Read(Contents);
    // It isn't enough that contents.txt can be read: the listed paths must hold it too.
    // binary_search needs those in sorted order.
    if (!contents || !std::ranges::binary_search(sources.Paths(), Contents))
        return std::nullopt;
    std::map<std::string, std::string> places;
    for (const auto& line : WithoutMark(*contents).Lines()) {
        line.EndsAfter(2);
        if (!places.try_emplace(line.Word(0), line.Word(1)).second)
            line.Fail("this folder is named twice");
    }
    return places;
}

// The folder that the contents name, from the file's own upwards.
std::string ListedFolder(const std::map<std::string, std::string>& places, fs::path path) {
    // With "a" listed, "a/b/c.tga" tries "a/b" and then "a". An empty result means that no folder
    // above the file is listed.
    do {
        path = path.parent_path();
    } while (!path.empty() && !places.contains(path.string()));
    return path.string();
}

std::vector<Task> ListTasks(const Sources& sources) {
    const auto places = ReadContents(sources);
    std::vector<Task> tasks;
    for (const auto& path : sources.Paths()) {
        if (path == Contents)
            continue;
        std::string dataPath = path;
        if (places && path.find('/') != path.npos) {
            const std::string folder = ListedFolder(*places, path);
            if (folder.empty())
                throw SourceError(std::string(Contents) + " doesn't name the folder of " + path);
            const std::string& place = places->at(folder);
            if (place == LeftOut)
                continue;
            // Only the listed part is exchanged: with "a" at "x", "a/b/c.tga" becomes "x/b/c.tga"
            // and its data folder "x/b".
            dataPath.replace(0, folder.size(), place);
        }
        tasks.push_back({path, fs::path(LowerCase(dataPath)).lexically_normal().parent_path()});
    }
    return tasks;
}

// The talk tables hold the texts of all sources, so those of a foundation don't do once there are more.
void AddTalkTasks(const Sources& sources, std::vector<Task>& tasks) {
    const auto isWordless = [](const Task& task) {
        return task.path.ends_with(".script") || task.path.ends_with(".table") ||
               task.path.ends_with(".fields");
    };
    // Only tasks other than scripts, tables and fields make this necessary. Talk sources that are
    // tasks already aren't added twice.
    if (!std::ranges::all_of(tasks, isWordless))
        for (const Source& talk : sources.ReadAll(".talk"))
            if (std::ranges::count(tasks, talk.path, &Task::path) == 0)
                tasks.push_back({talk.path});
}

Product Compile(const Sources& sources, Source source, const Compiler& compiler, const BakeOptions& options) {
    // Runs on the threads of ParallelFor, so calls may overlap. A product from the cache makes no
    // call.
    options.onCompile(source.path);
    Job job(sources, std::move(source), compiler.ending, options);
    try {
        compiler.compile(job);
    } catch (const SourceError&) {
        // Caught ahead of its base class, std::invalid_argument, or the path would be put before
        // it a second time.
        throw;
    } catch (const std::invalid_argument& error) {
        throw SourceError(job.Path() + ": " + error.what());
    }
    return job.TakeProduct();
}

Product BakeSource(const Sources& sources, const std::string& path, const BakeOptions& options) {
    auto source = sources.Read(path);
    if (!source)
        throw SourceError(path + " can't be read");
    const Compiler* compiler = FindCompiler(path);
    // A source that no compiler takes is copied under its name in lower case; one whose compiler
    // has no function yields no files. Neither goes through the cache.
    if (!compiler)
        return {.files = {{LowerCase(fs::path(path).filename().string()), true, std::move(source->text)}}};
    if (!compiler->compile)
        return {};

    const Cache cache(options.cacheFolder);
    // The digest covers the version, the path and the source's own text. Other inputs aren't in
    // it, so a kept product must also pass InputsAreUnchanged.
    const std::string digest = Digest(options.version + '\n' + path + '\n' + source->text);
    if (const auto kept = cache.Find(digest))
        if (auto product = Product::Unpack(*kept); product && product->InputsAreUnchanged(sources))
            return std::move(*product);
    Product product = Compile(sources, std::move(*source), *compiler, options);
    cache.Keep(digest, product.Pack());
    return product;
}

std::string KindOfFile(const fs::path& path) {
    constexpr std::pair<std::string_view, const char*> Kinds[] = {
        {".tga", "texture"},  {".txb", "texture"},  {".mdl", "model"},        {".ncs", "script"},
        {".2da", "table"},    {".are", "area"},     {".dlg", "conversation"}, {".qst", "quest"},
        {".lyt", "place"},    {".fsm", "machine"},  {".gui", "screen"},       {".amp", "curves"},
        {".cre", "template"}, {".pla", "template"}, {".trg", "template"},     {".way", "template"},
        {".sto", "template"}, {".snd", "template"}};
    const std::string extension = path.extension().string();
    for (const auto& [known, kind] : Kinds)
        if (extension == known)
            return kind;
    return extension.empty() ? extension : extension.substr(1);
}

using Definitions = std::set<std::pair<std::string, std::string>>; // of kind and name

// What is wrong with a reference, or nothing.
std::string ComplaintAbout(const std::string& kind, const std::string& name, const Definitions& defined) {
    // Asked first, as a mute script may also be defined as a script and would pass the test below.
    if (kind == Condition && defined.contains({MuteScript, name}))
        return "the script \"" + name + "\" gives no answer: it must begin at \"int main()\"";
    const std::string needed = kind == Condition ? "script" : kind;
    if (defined.contains({needed, name}))
        return {};
    return "there is no " + needed + " \"" + name + "\"" + (kind == Letter ? " in any font" : "");
}

// Whether this is a source that can't be baked, and would define the name otherwise.
bool MayDefine(const Task& task, const std::string& kind, const std::string& name) {
    const Compiler* compiler = task.complaint.empty() ? nullptr : FindCompiler(task.path);
    return compiler &&
           (std::ranges::count(compiler->defines, kind) ||
            LowerCase(fs::path(task.path).filename().string()) == name + std::string(compiler->ending));
}

// Whether the name belongs to one of these, as the group "last_lamp 2" does to its quest.
bool BelongsTo(const std::set<std::string>& owners, const std::string& name) {
    // Only what follows the last blank is cut off: "last_lamp 2" asks for "last_lamp".
    const size_t blank = name.rfind(' ');
    return blank != name.npos && owners.contains(name.substr(0, blank));
}

// Tells each name that leads nowhere, at the first place that refers to it. What belongs to something that is
// missing isn't told as well.
void CheckReferences(const std::vector<Task>& tasks, Complaints& complaints) {
    // Definitions of all tasks are gathered first, since a source may refer to one that comes
    // later.
    Definitions defined;
    for (const auto& task : tasks) {
        for (const auto& file : task.product.files)
            defined.emplace(KindOfFile(file.path), fs::path(file.path).stem().string());
        for (const auto& definition : task.product.definitions)
            defined.emplace(definition.kind, definition.name);
    }
    std::set<std::string> told, missing;
    for (const auto& task : tasks)
        for (const auto& [place, kind, name] : task.product.references) {
            const std::string complaint = ComplaintAbout(kind, name, defined);
            if (complaint.empty() || !told.insert(complaint).second)
                continue;
            // Noted even when the complaint is held back below, so that names belonging to this
            // one can stay quiet too.
            missing.insert(name);
            if (BelongsTo(missing, name) ||
                std::ranges::any_of(tasks, [&](const Task& other) { return MayDefine(other, kind, name); }))
                continue;
            complaints.Add((place.file.empty() ? task.path : place.file) + ":" +
                           std::to_string(place.number) + ": " + complaint);
        }
}

} // namespace

BakedFiles Bake(const fs::path& folder, const BakeOptions& options) {
    const Sources sources(folder, options.foundations);
    auto tasks = ListTasks(sources);
    if (!options.foundations.empty())
        AddTalkTasks(sources, tasks);
    // Each call writes to its own task and the vector doesn't grow, so no lock is needed.
    // Exceptions other than SourceError leave through ParallelFor and end the bake.
    ParallelFor(tasks.size(), [&](size_t i) {
        try {
            tasks[i].product = BakeSource(sources, tasks[i].path, options);
        } catch (const SourceError& error) {
            tasks[i].complaint = error.what();
        }
    });
    Complaints complaints;
    for (const auto& task : tasks)
        complaints.Add(task.complaint);
    // CheckReferences knows just the names that the tasks' products define, so it is left out when
    // there are foundations.
    if (options.foundations.empty())
        CheckReferences(tasks, complaints);

    Packing packing;
    // Packs even after complaints, so that those of packing are told along with the others. A
    // failure skips the rest of that task's files alone.
    for (const auto& task : tasks)
        try {
            // A file beside its source goes to the task's data folder; otherwise the product's
            // path is taken as it stands.
            for (const auto& [path, besideSource, contents] : task.product.files)
                packing.Add(task.path, besideSource ? task.dataFolder / path : fs::path(path),
                            ToBytes(contents));
        } catch (const SourceError& error) {
            complaints.Add(error.what());
        }
    // Comes before Finish, so a single complaint is enough for the bake to return no files.
    complaints.Throw();
    return packing.Finish();
}

} // namespace kit
