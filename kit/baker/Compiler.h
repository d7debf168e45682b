#pragma once

// What a compiler of the baker sees: one source, the means to read others, and where to put what it makes.
//
// A compiler is a function in a file of its own under kit/compilers, with a row in the table of
// kit/baker/Compilers.cpp. Compilers run side by side and in no order, so none sees what another has made. They
// read files only through their job: that is how the baker knows when a source must be baked again.
// A compiler refuses a source through SourcePlace::Fail, or by throwing std::invalid_argument.

#include "kit/baker/Baker.h"
#include "kit/baker/Product.h"

#include <array>
#include <mutex>

namespace kit {

// A reference of the first kind wants a script that gives an answer. Those that give none are defined as the second.
constexpr const char* Condition = "condition";
constexpr const char* MuteScript = "mute script";
// What a text holds and a font draws, in UTF-8.
constexpr const char* Letter = "letter";

class Job {
public:
    Job(const Sources& sources, Source source, std::string_view ending, const BakeOptions& options);

    const std::string& Path() const { return m_source.path; }
    const std::string& Text() const { return m_source.text; }
    std::vector<SourceLine> Lines() const { return m_source.Lines(); }
    // The file's name in lower case, without the compiler's ending: "lamp" for "quay/Lamp.prop".
    const std::string& Name() const { return m_name; }
    // Stands for the source as a whole in a complaint.
    SourcePlace Place() const { return {Path(), 1}; }
    const BakeOptions& Options() const { return m_options; }

    // Another source: beside the file that names it, or else counted from the top of the sources.
    Source Read(const SourcePlace& namedAt, const std::string& path);
    // Every source whose name has this ending, in the order of their paths.
    std::vector<Source> ReadAll(std::string_view ending);

    // Puts a file where the source's folder goes: into its container, if it has one.
    void Write(const std::string& fileName, const Bytes& bytes);
    // Puts a file at a path from the top of the data, which may lead into a container: "data/pier.rim/pier.mdl".
    void WriteAt(const std::string& path, const Bytes& bytes);

    // When all is baked, each reference must have a definition of the same kind and name, in any case. Written
    // files define themselves: as "texture", "conversation" and the other kinds that Baker.cpp lists, or else by
    // their extension. Further kinds ("animation", "cue", "tag", ...) are the compilers' own.
    void Define(const std::string& kind, const std::string& name);
    void Refer(const SourcePlace& place, const std::string& kind, const std::string& name);
    // Refers to the name in a line of the form "WORD NAME", and gives it.
    std::string Reference(const SourceLine& line, const std::string& kind);

    // For slow work that depends on nothing but `recipe`: its result outlives changes of the kit.
    Bytes Remember(std::string_view recipe, const std::function<Bytes()>& make) const;

    Product TakeProduct() { return std::move(m_product); }

private:
    const Sources& m_sources;
    Source m_source;
    std::string m_name;
    const BakeOptions& m_options;
    std::mutex m_mutex; // a compiler may share its job among threads
    Product m_product;
};

struct Compiler {
    std::string_view ending;   // of the source's file name
    void (*compile)(Job& job); // null for sources that only other sources use
    // The kinds of the names that its sources may define, besides the one that they have themselves.
    std::array<std::string_view, 2> defines{};
};

// Some editors put a byte order mark before a text.
Source WithoutMark(Source source);

// The compiler with the longest ending that fits. Null for a file that goes into the data as it is.
const Compiler* FindCompiler(std::string_view path);

} // namespace kit
