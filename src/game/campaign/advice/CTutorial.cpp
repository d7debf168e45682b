/*
 * Shows each lesson once per campaign and picks the form that suits its type. ShowTutorial looks
 * up a key made of type and id in the campaign's counts, then sends pictures to their own panel
 * and text to a passing panel, a screen's message box or the queue of lesson boxes. Text comes
 * from the string table or from a dialogue, which can also give it a voice. The counts are saved
 * and loaded with the campaign, so a lesson already seen stays seen.
 */
#include "game/campaign/advice/CTutorial.h"

#include "game/Game.h"
#include "game/app/CGameOptions.h"
#include "game/campaign/CCampaign.h"
#include "game/conversation/ConversationTree.h"
#include "game/conversation/Speech.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/hud/boxes/CPanelConfirmation.h"
#include "game/hud/boxes/TeachingPanels.h"
#include "game/world/SavedFields.h"

#include <algorithm>
#include <deque>
#include <optional>

namespace {

constexpr int TypeShift = 24;
constexpr uint32_t IdMask = (1u << TypeShift) - 1;
constexpr int32_t ShowLimit = 1;

// A type may arrive already shifted into the top byte. 0x03000000 is above the mask and becomes 3,
// while a plain 3 stays as it is.
eTutorial PlainType(eTutorial type) {
    const auto number = static_cast<uint32_t>(type);
    return number > IdMask ? static_cast<eTutorial>(number >> TypeShift) : type;
}

// Packs the type into the top 8 bits and the id into the lower 24: type 3 with id 5 gives
// 0x03000005. Both forms of a type give the same key. These keys are stored in saves, so another
// layout would lose track of what has been seen.
uint32_t KeyOf(eTutorial type, uint32_t id) {
    return static_cast<uint32_t>(PlainType(type)) << TypeShift | (id & IdMask);
}

bool IsPicture(eTutorial type) {
    // Relies on the picture types standing next to each other in the enumeration, as does the
    // table in ShowTutorial_Image.
    return type >= eTutorial::FocusPicture && type <= eTutorial::DemonPicture;
}

struct TutorialText {
    void Speak() const {
        if (voice)
            Speech::Say(*voice);
    }

    CExoString text;
    std::optional<Speech::Line> voice;
};

// The dialogue's first one-liner.
TutorialText ReadOneLiner(const CResRef& dialogue, CObjectId speaker) {
    const std::unique_ptr<ConversationTree> tree = ConversationTree::Load(dialogue);
    // Without a dialogue or a first line the result has neither text nor voice, and ShowText then
    // shows and says nothing.
    if (!tree || tree->starts.empty())
        return {};
    const auto oneLiner = std::ranges::find(tree->starts, true, &ConversationLink::oneLiner);
    // If no start is marked as a one-liner, the first start is taken. The link holds only an index
    // into the tree's entries.
    const ConversationEntry& line =
        tree->entries[(oneLiner == tree->starts.end() ? tree->starts[0] : *oneLiner).index];
    return {line.text.m_dwStringReference == CExoLocString::NoReference
                ? line.text.m_sText
                : FetchText(line.text.m_dwStringReference),
            Speech::Line{speaker, line.text, 0, line.voice.GetResRefStr(), dialogue, line.alienVoice}};
}

// The lessons that scripts give in message boxes. Each waits until the one before has been read.
class LessonBoxes : public CGuiObject {
public:
    void Add(const TutorialText& lesson) {
        if (m_box)
            return m_waiting.push_back(lesson);
        // A box that went unread has gone with its area, and what waited behind it belongs there too.
        m_waiting.clear();
        Show(lesson);
    }

private:
    void Show(const TutorialText& lesson) {
        lesson.Speak();
        m_box = &CPanelConfirmation::Tell(lesson.text);
        m_box->DoAutoPause();
        m_box->OnOk(this, &LessonBoxes::OnRead);
    }

    // The next box opens before this one has gone, so that the game stands still all the time.
    void OnRead(CGuiControl*, long value) {
        // Only a positive value counts as read; anything else leaves the box and the queue as they
        // are.
        if (!IsPositive(value))
            return;
        m_box.Close();
        if (m_waiting.empty())
            return;
        // Copied, not referenced, because pop_front destroys the element before Show uses it.
        const TutorialText next = m_waiting.front();
        m_waiting.pop_front();
        Show(next);
    }

    KeptPanel<CPanelConfirmation> m_box;
    std::deque<TutorialText> m_waiting;
} lessonBoxes;

// What comes up in a fight passes by itself. All else holds the game until it has been read.
void ShowText(eTutorial type, const TutorialText& lesson) {
    constexpr float PassingSeconds = 5;
    const bool passes = type == eTutorial::GeneralText || type == eTutorial::Combat;
    // A lesson without text is only spoken, so no empty box stops the game.
    if (lesson.text.IsEmpty())
        return lesson.Speak();
    // A screen's lesson comes while that screen is open, whatever else waits below it.
    if (type == eTutorial::Screen)
        return CPanelConfirmation::Tell(lesson.text).DoAutoPause();
    if (!passes)
        return lessonBoxes.Add(lesson);
    lesson.Speak();
    CPanelTextAndImages::ShowFor(PassingSeconds, lesson.text);
}

} // namespace

void CTutorial::ShowTutorial(eTutorial type, uint32_t id, const CExoString& dialogue, CObjectId speaker) {
    if (!Campaign() || !Options().m_bShowTutorials)
        return;
    // A lesson not yet in the map gets an entry with the count 0 here. The reference lets the
    // count be raised in place.
    int32_t& shown = Campaign()->GetTutorial().m_shown[KeyOf(type, id)];
    if (shown >= ShowLimit)
        return;
    ++shown;
    // Must come before the type is compared below, since a shifted type would match none of the
    // cases.
    type = PlainType(type);
    if (IsPicture(type))
        ShowTutorial_Image(type);
    else
        ShowText(type, dialogue.IsEmpty() ? TutorialText{FetchText(id & IdMask), {}}
                                          : ReadOneLiner(dialogue, speaker));
}

void CTutorial::ShowTutorialForce(eTutorial type, uint32_t id) {
    // Forgetting the count lets the lesson through once more, after which it counts as shown
    // again. The player's option to hide tutorials still holds.
    if (Campaign())
        Campaign()->GetTutorial().m_shown.erase(KeyOf(type, id));
    ShowTutorial(type, id);
}

void CTutorial::ShowTutorial_Image(eTutorial type) {
    // In the order of the enumeration: FocusPicture gives index 0 and DemonPicture index 4. A new
    // picture type needs its entry at the same place here.
    constexpr const char* Pictures[] = {"ui_e3_focus", "ui_e3_cycle", "ui_e3_evade", "ui_e3_switch",
                                        "ui_e3_demon"};
    if (auto* panel = Gui().Open<CPanelTutorial>())
        panel->SetImage(
            Pictures[static_cast<uint32_t>(type) - static_cast<uint32_t>(eTutorial::FocusPicture)]);
}

void CTutorial::Save(SavedFields top) const {
    // Runs beside the list, which has one element per lesson, and moves on only after the count
    // has been written.
    auto lesson = m_shown.begin();
    for (SavedFields& element : top.AddList("Tutorials", m_shown.size(), 0)) {
        element.Write("Key", lesson->first);
        element.Write("Count", lesson++->second);
    }
}

void CTutorial::Load(const SavedFields& top) {
    // The key is read first, as it creates or finds the entry into which the count is then read.
    for (const SavedFields& element : top.GetList("Tutorials"))
        element.Read("Count", m_shown[element.Value<uint32_t>("Key")]);
}
