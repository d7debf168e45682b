// Reads the text of a timeline.

#include "game/minigame/CMGTimeLine.h"

#include "core/base/CExoDebug.h"
#include "core/base/Log.h"
#include "game/world/ResourceBytes.h"
#include "platform/text/Ascii.h"

#include <algorithm>
#include <charconv>
#include <optional>

namespace {

using Kind = CMGTimeLineEvent::Kind;

// Takes a line from the front of the text. Two line ends in a row count as one.
std::string_view ReadNextTimeLineEntry(std::string_view& text) {
    constexpr size_t LongestLine = 255;
    const std::string_view line = text.substr(0, text.find_first_of("\r\n"));
    text.remove_prefix(line.size());
    for (int i = 0; i < 2 && (text.starts_with('\r') || text.starts_with('\n')); ++i)
        text.remove_prefix(1);
    // Cut after the whole line has been taken from the text, so the excess is dropped and not read
    // as a line of its own.
    return line.substr(0, LongestLine);
}

std::vector<std::string_view> TokenizeTimeLineEntry(std::string_view line) {
    // A WAYPOINT spawn with 10 places and a power-up has 18 tokens and fits. Tokens past the limit
    // are dropped.
    constexpr size_t MostTokens = 30;
    constexpr std::string_view Blanks = " \t";
    std::vector<std::string_view> tokens;
    for (size_t start = line.find_first_not_of(Blanks); start != line.npos && tokens.size() < MostTokens;) {
        const size_t end = line.find_first_of(Blanks, start);
        // For the last token end is npos; substr then stops at the end of the line, and the next
        // search returns npos and ends the loop.
        tokens.push_back(line.substr(start, end - start));
        start = line.find_first_not_of(Blanks, end);
    }
    return tokens;
}

// Hands out the tokens of a line in turn, and empty ones after the last.
class Tokens {
public:
    explicit Tokens(std::string_view line)
        : m_tokens(TokenizeTimeLineEntry(line)) {}

    size_t Count() const { return m_tokens.size(); }
    std::string_view Word() { return m_next < m_tokens.size() ? m_tokens[m_next++] : std::string_view(); }
    int Integer() { return FloatToInt(Number()); }
    MGPlace Place() { return CMGTimeLine::PositionFromString(Word()); }
    MGPowerUpType PowerUp() { return CMGTimeLine::PowerUpFromString(Word()); }

    float Number() {
        std::string_view word = Word();
        // from_chars accepts a minus but no leading plus.
        if (word.starts_with('+'))
            word.remove_prefix(1);
        float value = 0;
        // A failed read leaves value at 0, and characters after the number are ignored, so "12abc"
        // gives 12.
        std::from_chars(word.data(), word.data() + word.size(), value);
        // from_chars also reads "inf" and "nan", which are turned into 0 here.
        return std::isfinite(value) ? value : 0;
    }

private:
    std::vector<std::string_view> m_tokens;
    size_t m_next = 0;
};

struct NamedKind {
    std::string_view name;
    Kind kind;
};

constexpr NamedKind Settings[] = {{"sss", Kind::ScrollSpeed},
                                  {"sch", Kind::CameraHeight},
                                  {"sfph", Kind::FlightHeight},
                                  {"ebm", Kind::CombatMusic},
                                  {"eol", Kind::EndOfLevel}};
constexpr NamedKind Popups[] = {{"NONBLOCKING", Kind::Caption}, {"BLOCKING", Kind::MessageBox}};
constexpr NamedKind Spawns[] = {{"KAMIKAZE", Kind::Kamikaze},     {"WAYPOINT", Kind::WaypointEnemy},
                                {"TURRET", Kind::Turret},         {"ENDBOSS", Kind::EndBoss},
                                {"SPIRITBOSS", Kind::SpiritBoss}, {"MINE", Kind::Mine}};

Kind FindKind(std::span<const NamedKind> kinds, std::string_view name) {
    const auto found =
        std::ranges::find_if(kinds, [&](const NamedKind& kind) { return EqualsIgnoringCase(kind.name, name); });
    return found == kinds.end() ? Kind::Nothing : found->kind;
}

bool ReadWaypoints(Tokens& tokens, CMGTimeLineEvent& event) {
    // Every word but C, a missing one included, selects the B-spline.
    event.curve = EqualsIgnoringCase(tokens.Word(), "C") ? MGCurve::CatmullRom : MGCurve::BSpline;
    const int count = tokens.Integer();
    if (count < 1 || count > CMGTimeLine::MostWaypoints)
        return false;
    // Missing places are added as None, so places ends up with exactly count entries.
    for (int i = 0; i < count; ++i)
        event.places.push_back(tokens.Place());
    return true;
}

void ReadSpawn(Tokens& tokens, int lineNumber, CMGTimeLineEvent& event) {
    event.kind = FindKind(Spawns, tokens.Word());
    event.row = tokens.Integer();
    if (event.kind == Kind::Kamikaze) {
        event.places = {tokens.Place()};
        event.turn = tokens.Number();
    } else if (event.kind == Kind::Turret) {
        // Braces guarantee evaluation from left to right, which the order of the tokens depends
        // on; the bosses below need it too.
        event.position = {tokens.Number(), tokens.Number(), tokens.Number()};
    } else if (event.kind == Kind::EndBoss || event.kind == Kind::SpiritBoss) {
        event.places = {tokens.Place(), tokens.Place()};
    } else if (event.kind == Kind::WaypointEnemy && !ReadWaypoints(tokens, event)) {
        LogLine("Line %d of the timeline needs 1 to %d waypoints.\n", lineNumber, CMGTimeLine::MostWaypoints);
        // Just this spawn is disabled, and reading goes on with the next line.
        event.kind = Kind::Nothing;
    }
    // Speed, yaw or position along the top edge, depending on the kind. For "4 se KAMIKAZE 2 TL
    // 0.5 30 BOMB" the row is 2, the turn 0.5, this value 30 and the power-up the one named BOMB.
    event.value = tokens.Number();
    event.powerUp = tokens.PowerUp();
}

// Nothing for an unknown keyword.
std::optional<CMGTimeLineEvent> ReadEvent(Tokens& tokens, int lineNumber) {
    constexpr size_t KeywordLength = 5;
    CMGTimeLineEvent event;
    event.time = tokens.Number();
    // Letters after the fifth are ignored, so "popups" works like "popup".
    const std::string_view keyword = tokens.Word().substr(0, KeywordLength);
    if (EqualsIgnoringCase(keyword, "se")) {
        ReadSpawn(tokens, lineNumber, event);
    } else if (EqualsIgnoringCase(keyword, "spu")) {
        event.kind = Kind::PowerUp;
        event.value = tokens.Number();
        event.powerUp = tokens.PowerUp();
    } else if (EqualsIgnoringCase(keyword, "popup")) {
        event.row = tokens.Integer();
        event.value = tokens.Number();
        event.opacity = tokens.Number();
        event.kind = FindKind(Popups, tokens.Word());
    } else {
        event.kind = FindKind(Settings, keyword);
        event.value = tokens.Number();
        // An unknown word after se or popup doesn't get here: it yields an event of kind Nothing,
        // which takes a slot and does nothing when fired.
        if (event.kind == Kind::Nothing)
            return std::nullopt;
    }
    return event;
}

} // namespace

bool CMGTimeLine::ReadFromResource(const CResRef& name) {
    const ResourceBytes<RESTYPE_TXT> resource(name);
    if (!resource.Found()) {
        CExoDebug::Warning(__LINE__, __FILE__, "CMiniGame::ReadTimeLine - Could not find TimeLine file");
        return false;
    }
    ByteReader bytes = resource.Reader();
    ReadFromDataBuffer(bytes.Text(bytes.Left()));
    return true;
}

void CMGTimeLine::ReadFromDataBuffer(std::string_view text) {
    // Clears the events but not the elapsed time or the next index, so a timeline that has already
    // run must be Reset before it is read again.
    m_events.clear();
    for (int lineNumber = 1; !text.empty(); ++lineNumber) {
        const std::string_view line = ReadNextTimeLineEntry(text);
        Tokens tokens(line);
        // The mark counts in the first column alone: " # note" is read as an event with the
        // keyword "note", which ends the reading.
        if (tokens.Count() < 2 || line.starts_with('#'))
            continue;
        // Comes after the skip, so blank lines and comments past the 400th event raise no warning.
        if (m_events.size() == MostEvents)
            return CExoDebug::Warning(__LINE__, __FILE__, "Too many time line events to fit in event table");

        std::optional<CMGTimeLineEvent> event = ReadEvent(tokens, lineNumber);
        if (!event) {
            CExoString warning;
            warning.Format("CMiniGame::ReadTimeLine - Error reading line %d", lineNumber);
            LogLine("%s\n", warning.CStr());
            return CExoDebug::Warning(__LINE__, __FILE__, warning.CStr());
        }
        m_events.push_back(std::move(*event));
    }
}

MGPowerUpType CMGTimeLine::PowerUpFromString(std::string_view name) {
    // In the order of the types.
    constexpr std::string_view Names[] = {"NOPOWERUP", "HEALTH", "WEAPON", "BOMB", "LIFE"};
    for (size_t i = 0; i < std::size(Names); ++i)
        if (EqualsIgnoringCase(name, Names[i]))
            return static_cast<MGPowerUpType>(i);
    // Also the result for a missing token, since an empty word matches none of the names.
    return MGPowerUpType::None;
}
