#pragma once

// All that came of baking one source, in a form that the cache can keep.

#include "kit/Bytes.h"
#include "kit/baker/Sources.h"

#include <map>

namespace kit {

struct Product {
    struct File {
        std::string path;
        bool besideSource; // otherwise the path counts from the top of the data
        std::string contents;
    };

    // A name that a source defines or refers to.
    struct Name {
        SourcePlace place;
        std::string kind;
        std::string name;
    };

    std::vector<File> files;
    std::vector<Name> definitions;
    std::vector<Name> references;
    // The other sources that were read, with their digests: by path, or by "*" and an ending.
    std::map<std::string, std::string> inputs;

    void NoteInput(const Sources& sources, const std::string& input);
    bool InputsAreUnchanged(const Sources& sources) const;

    std::string Pack() const;
    // Nothing for a text that is cut short.
    static std::optional<Product> Unpack(std::string_view packed);
};

} // namespace kit
