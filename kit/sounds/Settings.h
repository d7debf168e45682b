#pragma once

// The words of a line in a bank's source. Behind the first word, each is a plain word or a setting:
// "low=400", or with several numbers "band=300,1400,500".

#include "kit/SourceText.h"

#include <initializer_list>
#include <map>

namespace kit {

class SoundSettings {
public:
    // Refuses a setting whose name isn't among the known ones.
    SoundSettings(const SourceLine& line, std::initializer_list<std::string_view> known);

    // The plain words, in their order.
    const std::vector<std::string>& Words() const { return m_words; }
    // Takes a plain word such as "loop" out of them, and tells whether it was there.
    bool TakeWord(std::string_view word);
    // Refuses a line that hasn't exactly this many plain words left.
    void ExpectWords(size_t count) const;

    bool Has(const std::string& name) const { return m_values.contains(name); }
    // These refuse numbers outside the limits. A missing setting gives no numbers, or `otherwise`.
    std::vector<double> Numbers(const std::string& name, double lowest, double highest) const;
    double Number(const std::string& name, double otherwise, double lowest, double highest) const;
    std::string Text(const std::string& name) const;

private:
    SourcePlace m_place;
    std::vector<std::string> m_words;
    std::map<std::string, std::string> m_values;
};

} // namespace kit
