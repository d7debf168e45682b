/*
 * Collects the texts of the game from files of named texts and from words quoted in quests,
 * conversations, areas and objects, gives each a number, and writes them as talk tables for each
 * language. The constructor of TextNumbers reads all files before NumberTexts derives numbers from
 * keys, so numbers written in a source are taken first. Other compilers then ask for a number by
 * the name of a text or by the line that holds the words. Mistakes in sources are collected on the
 * way: a lookup throws them only when it finds nothing, but CompileTalkTables refuses to write
 * anything while there are some.
 */
#include "kit/compilers/Texts.h"

#include "kit/formats/TalkTable.h"

#include <algorithm>
#include <filesystem>
#include <regex>
#include <set>
#include <zlib.h>

namespace kit {

namespace {

// Above every number that the code looks up in the table. Saved games rely on both values.
constexpr uint32_t FirstDerivedNumber = 131072;
constexpr uint32_t DerivedNumbers = 131072;
// 131072 + 131072 - 1 = 262143, the highest number that NumberFor can give.
constexpr uint32_t LastNumber = FirstDerivedNumber + DerivedNumbers - 1;
// A text with a higher number than that stands only among the mobile variants.
constexpr uint32_t LastMobileNumber = 999999;
constexpr const char* NamedTexts = ".texts";
constexpr const char* Devices[] = {"mobile", "touch", "expert"};
const std::string English;
constexpr const char* EndingsWithTexts[] = {NamedTexts, ".quest", ".conversation", ".area", ".objects"};
// Quoted words at the end of a line count as a text only if the line begins with one of these. The
// words for variants, such as "female", must stay out of the list, or IsVariant would take them
// for texts of their own.
constexpr const char* LinesWithWords[] = {"name", "summary", "task",  "before", "after",
                                          "say",  "bark",    "reply", "note",   "caption"};

// The number depends on the key alone, not on the order of the sources. A checksum of 300000
// leaves 37856 when divided by 131072, and so gives 168928.
uint32_t NumberFor(std::string_view key) {
    const auto checksum = crc32_z(0, reinterpret_cast<const Bytef*>(key.data()), key.size());
    return FirstDerivedNumber + checksum % DerivedNumbers;
}

bool HasWordsInPlace(const SourceLine& line) {
    return line.words.back().quoted && std::ranges::count(LinesWithWords, line.Word(0));
}

// Gives the first child that begins with the word. The pointer leads into the line, which must
// outlive it.
const SourceLine* FindChild(const SourceLine& line, std::string_view word) {
    const auto child =
        std::ranges::find_if(line.children, [&](const auto& child) { return child.Word(0) == word; });
    return child == line.children.end() ? nullptr : &*child;
}

const std::string& TextOf(const SourceLine& line) {
    const SourceWord& last = line.words.back();
    if (!last.quoted || last.text.empty())
        line.Fail("a text in quotes is missing");
    return last.text;
}

void CheckVariants(const SourceLine& line, const std::vector<std::string>& languages) {
    for (const auto& child : line.children) {
        const std::string& word = child.Word(0);
        child.EndsAfter(2);
        // FindChild stops at the first child with this word, so any later one has another address
        // and is a repetition.
        if (FindChild(line, word) != &child)
            child.Fail("\"" + word + "\" is there twice");
        // Without languages in the inner call, a translation may have variants for women, devices
        // and sound, but no translation of its own.
        if (std::ranges::count(languages, word))
            CheckVariants(child, {});
        else if (word != "female" && word != "sound" && !std::ranges::count(Devices, word))
            child.Fail("\"" + word + "\" means nothing here, and is none of the languages");
    }
}

// What the game replaces in a text: the tokens of its table, and a doubled sign, which stands for a single one.
std::set<std::string> ReadTokens(Job& job) {
    std::set<std::string> tokens{"<<"};
    for (const Source& table : job.ReadAll("stringtokens.table"))
        for (const SourceLine& row : table.Lines())
            if (row.words.size() > 2)
                tokens.insert("<" + row.Word(2) + ">");
    return tokens;
}

void CheckTokens(const SourceLine& line, const std::set<std::string>& tokens) {
    // The doubled sign is tried first, so "<<b>" is a plain sign and not a token. The closing
    // bracket is optional in order that an unclosed "<Name" is found too and refused. Tokens such
    // as <CUSTOM12> need no row in the table.
    static const std::regex Token("<<|<[^>]*>?"), NumberedToken("<CUSTOM[0-9]+>");
    const std::string& text = line.words.back().text;
    for (std::sregex_iterator found(text.begin(), text.end(), Token), end; found != end; ++found)
        if (const std::string token = found->str();
            !tokens.contains(token) && !std::regex_match(token, NumberedToken))
            line.Fail("there is no token \"" + token + "\" in the table stringtokens");
    for (const SourceLine& variant : line.children)
        CheckTokens(variant, tokens);
}

// Every font has the letters of ASCII. Others have several bytes, of which all but the first begin with the bits 10.
void ReferToLetters(Job& job, const SourceLine& line) {
    const std::string& text = line.words.back().text;
    // Goes from letter to letter: in "né" the n ends after one byte and is passed over, while the
    // é takes the two bytes C3 A9 and is referred to as a whole.
    for (size_t start = 0, end; start < text.size(); start = end) {
        end = start + 1;
        while (end < text.size() && (text[end] & 0xC0) == 0x80)
            ++end;
        if (end > start + 1)
            job.Refer(line, Letter, text.substr(start, end - start));
    }
    for (const SourceLine& variant : line.children)
        ReferToLetters(job, variant);
}

// Goes through all texts before it throws, so one run reports the first mistake of each text
// together with those from reading the files. Letters are looked up only if there is a source of
// fonts.
void CheckTexts(Job& job, const TextNumbers& texts, const std::vector<std::string>& languages) {
    const std::set<std::string> tokens = ReadTokens(job);
    const bool hasFonts = !job.ReadAll(".fonts").empty();
    std::string mistakes = texts.Mistakes();
    for (const auto& [number, line] : texts.Lines())
        try {
            CheckVariants(line, languages);
            CheckTokens(line, tokens);
            if (hasFonts)
                ReferToLetters(job, line);
        } catch (const SourceError& error) {
            mistakes += error.what() + std::string("\n");
        }
    if (!mistakes.empty())
        throw SourceError(mistakes);
}

void WriteLanguage(Job& job, const TextNumbers& texts, const std::string& language) {
    TalkEntries male, female;
    // A device gets an entry, and thereby a file, only when some text has words for it.
    std::map<std::string, std::map<uint32_t, std::string>> byDevice;
    for (const auto& [number, english] : texts.Lines()) {
        const SourceLine* translated = FindChild(english, language);
        // A text without a translation falls back to the English line, together with its variants.
        const SourceLine& line = translated ? *translated : english;
        const SourceLine* sound = FindChild(english, "sound");
        if (number > LastNumber) {
            if (sound)
                sound->Fail("a text with so high a number can't have a sound");
            // These numbers are kept out of both talk tables, and out of the replacements for
            // other devices.
            byDevice["mobile"][number] = TextOf(line);
            continue;
        }
        // Both tables start with the same words, so a text without a female variant reads the same
        // in each. Without a sound the entry holds -1.
        male[number] =
            female[number] = {TextOf(line), sound ? static_cast<int32_t>(sound->Integer(1, 0)) : -1};
        // Looked up under the chosen line: a translation without a female variant uses its own
        // words for both, not the English variant.
        if (const SourceLine* variant = FindChild(line, "female"))
            female[number].text = TextOf(*variant);
        for (const char* device : Devices)
            if (const SourceLine* variant = FindChild(line, device))
                byDevice[device][number] = TextOf(*variant);
    }
    const std::string path = language == English ? job.Name() : language + "/" + job.Name();
    job.Write(path + ".tlk", WriteTalkTable(male));
    job.Write(path + "f.tlk", WriteTalkTable(female));
    for (const auto& [device, replacements] : byDevice)
        job.Write(path + ".tlk_" + device, WriteReplacementTexts(replacements));
}

} // namespace

// Numbering must wait for the last file, as a number written there might otherwise be taken
// already by a derived one.
TextNumbers::TextNumbers(Job& job) {
    for (const char* ending : EndingsWithTexts)
        for (const auto& source : job.ReadAll(ending))
            AddFile(source);
    NumberTexts();
}

// A mistake ends the reading of this file only. Its earlier lines stay, and the other files are
// still read, so a text may be missing merely because of a mistake above it.
void TextNumbers::AddFile(const Source& source) try {
    for (const auto& line : source.Lines())
        if (source.path.ends_with(NamedTexts))
            AddNamed(line);
        else
            AddWordsInPlace(line, std::filesystem::path(source.path).filename());
} catch (const SourceError& error) {
    m_mistakes += error.what() + std::string("\n");
}

void TextNumbers::Check() const {
    if (!m_mistakes.empty())
        throw SourceError(m_mistakes);
}

void TextNumbers::AddNamed(const SourceLine& line) {
    line.EndsAfter(3);
    const std::string& name = line.Word(0);
    const auto [entry, isNew] = m_numbers.try_emplace(name, 0);
    if (!isNew)
        line.Fail("there is a text \"" + name + "\" already");
    // Without a number of its own the text waits for NumberTexts, which writes the derived one
    // through this pointer. The entry must therefore stay where it is while more names are added.
    if (line.words.size() < 3) {
        m_unnumbered[name] = {line, &entry->second};
        return;
    }
    entry->second = static_cast<uint32_t>(line.Integer(1, 0, LastMobileNumber));
    const auto [other, isFree] = m_lines.try_emplace(entry->second, line);
    if (!isFree)
        line.Fail("this is the number of \"" + other->second.Word(0) + "\" already");
}

// `owner` names the file, and in a quest also the task that the line stands under.
void TextNumbers::AddWordsInPlace(const SourceLine& line, std::string owner) {
    const bool inQuest = line.file.ends_with(".quest");
    if (inQuest && line.Word(0) == "task")
        owner += " " + line.Word(1);
    if (HasWordsInPlace(line)) {
        // In a quest the key is made of the task and the line's first word, so new wording keeps
        // the key. Elsewhere the words themselves belong to it: a line can move within its file,
        // but new wording makes a new key.
        const std::string key = owner + " " + (inQuest ? line.Word(0) : line.words.back().text);
        // The count tells equal keys apart: two lines with "Hello" in inn.conversation become
        // "inn.conversation Hello 0" and "inn.conversation Hello 1", in the order of the file.
        Unnumbered& text = m_unnumbered[key + " " + std::to_string(m_usesOfKeys[key]++)];
        text = {line, &m_inPlace[{line.file, line.number}]};
        // Keeps only variants under the stored copy. A reply under a spoken line would otherwise
        // be refused by CheckVariants; it gets its own number in the loop below, which uses the
        // original line.
        std::erase_if(text.line.children, [&](const auto& child) { return !IsVariant(line, child); });
    }
    for (const auto& child : line.children)
        AddWordsInPlace(child, owner);
}

// Whoever comes too late for his number looks for another only when all have had their first choice. So a new text can
// move no other than the one in whose place it comes.
void TextNumbers::NumberTexts() {
    std::vector<std::pair<const std::string, Unnumbered>*> late;
    for (auto& entry : m_unnumbered)
        if (!Take(NumberFor(entry.first), entry.second))
            late.push_back(&entry);
    for (auto* entry : late)
        for (int attempt = 1; !Take(NumberFor(entry->first + "\n" + std::to_string(attempt)), entry->second);)
            ++attempt;
    m_unnumbered.clear();
}

// Claims the number and passes it on through the text's pointer, or changes nothing if another
// text has it.
bool TextNumbers::Take(uint32_t number, const Unnumbered& text) {
    const bool isFree = m_lines.try_emplace(number, text.line).second;
    if (isFree)
        *text.number = number;
    return isFree;
}

// Under a line such as say "Hello", a sound or a quoted female line is a variant, but a quoted
// reply is a text of its own.
bool IsVariant(const SourceLine& line, const SourceLine& child) {
    return HasWordsInPlace(line) &&
           (child.Word(0) == "sound" || (child.words.back().quoted && !HasWordsInPlace(child)));
}

// Quoted words are found by file and line number, an unquoted word by its name among the named
// texts. The text must be the last word of the line.
uint32_t TextNumbers::FindAt(const SourceLine& line, size_t index) const {
    line.EndsAfter(index + 1);
    const std::string& word = line.Word(index);
    if (!HasWordsInPlace(line))
        return Find(line, word);
    const std::pair place(line.file, line.number);
    if (!m_inPlace.contains(place))
        Check();
    return m_inPlace.at(place);
}

uint32_t TextNumbers::FindAlone(const SourceLine& line) const {
    for (const auto& child : line.children)
        if (!IsVariant(line, child))
            child.Fail("only variants of its words may stand under \"" + line.Word(0) + "\"");
    return FindAt(line, 1);
}

uint32_t TextNumbers::Find(const SourcePlace& namedAt, const std::string& name) const {
    const auto found = m_numbers.find(name);
    if (found == m_numbers.end())
        Check();
    if (found == m_numbers.end())
        namedAt.Fail("there is no text \"" + name + "\"");
    return found->second;
}

void CompileTalkTables(Job& job) {
    std::vector<std::string> languages;
    for (const auto& line : job.Lines()) {
        if (line.Word(0) != "languages")
            line.Fail("\"languages\" is expected here");
        for (size_t i = 1; i < line.words.size(); ++i)
            languages.push_back(line.Word(i));
    }
    const TextNumbers texts(job);
    // Comes before the first file is written, so mistakes in the texts leave no talk table half
    // done.
    CheckTexts(job, texts, languages);
    WriteLanguage(job, texts, English);
    for (const auto& language : languages)
        WriteLanguage(job, texts, language);
}

} // namespace kit
