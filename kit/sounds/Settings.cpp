/*
 * Sorts the words of a source line into plain words and named settings, and reports what doesn't
 * fit at the line's place. The constructor does the sorting. A reader then takes its flags out
 * with TakeWord, checks what is left with ExpectWords, and asks for values by name. Values stay
 * text until then, so a bad number is found when it is asked for.
 */
#include "kit/sounds/Settings.h"

#include <algorithm>
#include <charconv>
#include <sstream>

namespace kit {

SoundSettings::SoundSettings(const SourceLine& line, std::initializer_list<std::string_view> known)
    : m_place(line) {
    for (size_t i = 1; i < line.words.size(); ++i) {
        const std::string& word = line.Word(i);
        const size_t equals = word.find('=');
        const std::string name = word.substr(0, equals);
        if (equals == std::string::npos)
            m_words.push_back(word);
        else if (!std::ranges::count(known, name))
            line.Fail(line.Word(0) + " has no setting " + name);
        else if (!m_values.emplace(name, word.substr(equals + 1)).second)
            line.Fail(name + " is set twice");
    }
}

bool SoundSettings::TakeWord(std::string_view word) {
    // This erases every copy, so a flag given twice counts as one.
    return std::erase(m_words, word) > 0;
}

void SoundSettings::ExpectWords(size_t count) const {
    if (m_words.size() > count)
        m_place.Fail("the word " + m_words[count] + " means nothing here");
    if (m_words.size() < count)
        m_place.Fail("a name is missing");
}

std::vector<double> SoundSettings::Numbers(const std::string& name, double lowest, double highest) const {
    std::vector<double> numbers;
    // The added comma turns an empty value into one empty word, so "low=" is refused and doesn't
    // pass for a missing setting.
    std::istringstream list(Has(name) ? Text(name) + ',' : "");
    for (std::string word; std::getline(list, word, ',');) {
        double& number = numbers.emplace_back();
        const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), number);
        // Comparing the end refuses "400x", and the limits are put so that a NaN fails them too.
        if (error != std::errc() || end != word.data() + word.size() ||
            !(number >= lowest && number <= highest)) {
            std::ostringstream why;
            why << name << " takes numbers from " << lowest << " to " << highest;
            m_place.Fail(why.str());
        }
    }
    return numbers;
}

double SoundSettings::Number(const std::string& name, double otherwise, double lowest, double highest) const {
    const std::vector<double> numbers = Numbers(name, lowest, highest);
    if (numbers.size() > 1)
        m_place.Fail(name + " takes one number");
    // `otherwise` isn't held to the limits.
    return numbers.empty() ? otherwise : numbers[0];
}

std::string SoundSettings::Text(const std::string& name) const {
    return Has(name) ? m_values.at(name) : "";
}

} // namespace kit
