/*
 * Turns a product into one text for the cache and back, and tells whether its inputs are still the
 * same. Pack and Unpack go through the same fields in the same order, so a change in one needs its
 * counterpart in the other. NoteInput stores a digest for each input, and InputsAreUnchanged
 * compares it with one made from the sources as they are now.
 */
#include "kit/baker/Product.h"

#include "kit/baker/Cache.h"

#include <algorithm>
#include <charconv>

namespace kit {

namespace {

std::string DigestOfInput(const Sources& sources, const std::string& input) {
    if (!input.starts_with('*')) {
        const auto source = sources.Read(input);
        // No digest can be this word, as they begin with a hexadecimal digit. So a file that
        // appears later counts as a change.
        return source ? Digest(source->text) : "missing";
    }
    std::string digests;
    for (const auto& source : sources.ReadAll(input.substr(1)))
        digests += source.path + Digest(source.text);
    return Digest(digests);
}

// The packed form is a row of fields: a number and a blank, or a text behind its length.
class Packer {
public:
    void Number(size_t number) { packed += std::to_string(number) + ' '; }
    // "quay" becomes "4 quay". The length in front lets a text hold blanks, line breaks and nulls.
    void Text(std::string_view text) {
        Number(text.size());
        packed += text;
    }
    void Names(const std::vector<Product::Name>& names) {
        Number(names.size());
        for (const auto& [place, kind, name] : names) {
            Text(place.file);
            Number(place.number);
            Text(kind);
            Text(name);
        }
    }

    std::string packed;
};

// Throws std::out_of_range at the end of the text.
class Unpacker {
public:
    explicit Unpacker(std::string_view packed)
        : m_rest(packed) {}

    size_t Number() {
        size_t number = 0;
        const char* end = std::from_chars(m_rest.data(), m_rest.data() + m_rest.size(), number).ptr;
        // Skips the blank as well: of "4 quay" the rest is "quay". At the end of the text there is
        // no such blank to skip, and substr throws.
        m_rest = m_rest.substr(end - m_rest.data() + 1);
        return number;
    }
    std::string Text() {
        const size_t size = Number();
        std::string text(m_rest.substr(0, size));
        // The first substr takes what there is, even if it is too short; this one throws when
        // fewer than `size` characters are left.
        m_rest = m_rest.substr(size);
        return text;
    }
    std::vector<Product::Name> Names() {
        std::vector<Product::Name> names;
        for (size_t left = Number(); left > 0; --left)
            names.push_back({{Text(), Number()}, Text(), Text()});
        return names;
    }

private:
    std::string_view m_rest;
};

} // namespace

void Product::NoteInput(const Sources& sources, const std::string& input) {
    // An input that is read repeatedly is digested once.
    if (!inputs.contains(input))
        inputs[input] = DigestOfInput(sources, input);
}

bool Product::InputsAreUnchanged(const Sources& sources) const {
    // Reads the inputs again and stops at the first that differs. A product without inputs counts
    // as unchanged.
    return std::ranges::all_of(inputs,
                               [&](const auto& input) { return DigestOfInput(sources, input.first) == input.second; });
}

std::string Product::Pack() const {
    Packer out;
    out.Number(files.size());
    for (const auto& [path, besideSource, contents] : files) {
        out.Text(path);
        out.Number(besideSource);
        out.Text(contents);
    }
    out.Names(definitions);
    out.Names(references);
    out.Number(inputs.size());
    for (const auto& [input, digest] : inputs) {
        out.Text(input);
        out.Text(digest);
    }
    return std::move(out.packed);
}

std::optional<Product> Product::Unpack(std::string_view packed) try {
    Unpacker in(packed);
    Product product;
    for (size_t left = in.Number(); left > 0; --left)
        product.files.push_back({in.Text(), in.Number() != 0, in.Text()});
    product.definitions = in.Names();
    product.references = in.Names();
    for (size_t left = in.Number(); left > 0; --left)
        product.inputs.insert({in.Text(), in.Text()});
    return product;
} catch (const std::out_of_range&) {
    return std::nullopt;
}

} // namespace kit
