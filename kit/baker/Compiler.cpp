/*
 * Gives a compiler its view of one source and gathers what it makes. Files, definitions,
 * references and the inputs that were asked for all go into one product, under one mutex, since
 * several threads may work on the same job. Names of things and of files are put into lower case
 * on the way in. Remember stands apart: it goes straight to the cache, takes no lock and notes no
 * input.
 */
#include "kit/baker/Compiler.h"

#include "kit/baker/Cache.h"

namespace kit {

namespace fs = std::filesystem;

Source WithoutMark(Source source) {
    constexpr std::string_view ByteOrderMark = "\xEF\xBB\xBF";
    if (source.text.starts_with(ByteOrderMark))
        source.text.erase(0, ByteOrderMark.size());
    return source;
}

Job::Job(const Sources& sources, Source source, std::string_view ending, const BakeOptions& options)
    : m_sources(sources)
    , m_source(WithoutMark(std::move(source)))
    , m_name(LowerCase(fs::path(m_source.path).filename().string()))
    , m_options(options) {
    // "lamp.prop" has 9 characters and ".prop" 5, which leaves "lamp". The ending must be one that
    // the name really has, or the difference would wrap around.
    m_name.resize(m_name.size() - ending.size());
}

Source Job::Read(const SourcePlace& namedAt, const std::string& path) {
    const std::lock_guard lock(m_mutex);
    // For "../lib/rope.svg" named in "quay/pier.place" this gives "lib/rope.svg" once it is
    // normalized.
    const fs::path beside = fs::path(namedAt.file.empty() ? Path() : namedAt.file).parent_path() / path;
    for (const std::string& candidate : {beside.lexically_normal().generic_string(), path}) {
        // Noted before the reading, so that a missing file is an input too. If one appears beside
        // the source later, it would win over the one from the top, and the source must be baked
        // again.
        m_product.NoteInput(m_sources, candidate);
        if (auto source = m_sources.Read(candidate))
            return WithoutMark(std::move(*source));
    }
    namedAt.Fail("there is no file \"" + path + "\"");
}

std::vector<Source> Job::ReadAll(std::string_view ending) {
    const std::lock_guard lock(m_mutex);
    // The star marks an ending instead of a path. A file that is added or removed under this
    // ending changes the digest as well.
    m_product.NoteInput(m_sources, "*" + std::string(ending));
    auto sources = m_sources.ReadAll(ending);
    for (Source& source : sources)
        source = WithoutMark(std::move(source));
    return sources;
}

void Job::Write(const std::string& fileName, const Bytes& bytes) {
    const std::lock_guard lock(m_mutex);
    m_product.files.push_back({LowerCase(fileName), true, ToText(bytes)});
}

void Job::WriteAt(const std::string& path, const Bytes& bytes) {
    const std::lock_guard lock(m_mutex);
    m_product.files.push_back({LowerCase(path), false, ToText(bytes)});
}

void Job::Define(const std::string& kind, const std::string& name) {
    const std::lock_guard lock(m_mutex);
    m_product.definitions.push_back({Place(), kind, LowerCase(name)});
}

void Job::Refer(const SourcePlace& place, const std::string& kind, const std::string& name) {
    const std::lock_guard lock(m_mutex);
    m_product.references.push_back({place, kind, LowerCase(name)});
}

std::string Job::Reference(const SourceLine& line, const std::string& kind) {
    line.EndsAfter(2);
    if (!line.children.empty())
        line.children.front().Fail("nothing may stand under \"" + line.Word(0) + "\"");
    Refer(line, kind, line.Word(1));
    // The name as it was written; only the reference that is kept is in lower case.
    return line.Word(1);
}

// The recipe must hold everything that the result depends on, as nothing else is compared. When
// `make` throws, nothing is kept. Threads that ask for the same recipe at once may each make it.
Bytes Job::Remember(std::string_view recipe, const std::function<Bytes()>& make) const {
    const Cache cache(m_options.cacheFolder);
    const std::string digest = Digest(recipe);
    if (const auto kept = cache.Find(digest))
        return ToBytes(*kept);
    Bytes made = make();
    cache.Keep(digest, ToText(made));
    return made;
}

} // namespace kit
