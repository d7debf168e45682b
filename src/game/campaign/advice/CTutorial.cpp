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

namespace {

constexpr int TypeShift = 24;
constexpr uint32_t IdMask = (1u << TypeShift) - 1;
constexpr int32_t ShowLimit = 1;

eTutorial PlainType(eTutorial type) {
    const auto number = static_cast<uint32_t>(type);
    return number > IdMask ? static_cast<eTutorial>(number >> TypeShift) : type;
}

uint32_t KeyOf(eTutorial type, uint32_t id) {
    return static_cast<uint32_t>(PlainType(type)) << TypeShift | (id & IdMask);
}

bool IsPicture(eTutorial type) {
    return type >= eTutorial::FocusPicture && type <= eTutorial::DemonPicture;
}

// Starts the voice of the dialogue's first one-liner, and gives its text.
CExoString SayOneLiner(const CResRef& dialogue, CObjectId speaker) {
    const std::unique_ptr<ConversationTree> tree = ConversationTree::Load(dialogue);
    if (!tree || tree->starts.empty())
        return {};
    const auto oneLiner = std::ranges::find(tree->starts, true, &ConversationLink::oneLiner);
    const ConversationEntry& line =
        tree->entries[(oneLiner == tree->starts.end() ? tree->starts[0] : *oneLiner).index];
    Speech::Say({speaker, line.text, 0, line.voice.GetResRefStr(), dialogue, line.alienVoice});
    return line.text.m_dwStringReference == CExoLocString::NoReference
               ? line.text.m_sText
               : FetchText(line.text.m_dwStringReference);
}

// What comes up in a fight passes by itself. All else holds the game until it has been read.
void ShowText(eTutorial type, const CExoString& text) {
    constexpr float PassingSeconds = 5;
    if (text.IsEmpty())
        return;
    if (type != eTutorial::GeneralText && type != eTutorial::Combat)
        return CPanelConfirmation::Tell(text).DoAutoPause();
    CPanelTextAndImages::ShowFor(PassingSeconds, text);
}

} // namespace

void CTutorial::ShowTutorial(eTutorial type, uint32_t id, const CExoString& dialogue, CObjectId speaker) {
    if (!Campaign() || !Options().m_bShowTutorials)
        return;
    int32_t& shown = Campaign()->GetTutorial().m_shown[KeyOf(type, id)];
    if (shown >= ShowLimit)
        return;
    ++shown;
    type = PlainType(type);
    if (IsPicture(type))
        ShowTutorial_Image(type);
    else
        ShowText(type, dialogue.IsEmpty() ? FetchText(id & IdMask) : SayOneLiner(dialogue, speaker));
}

void CTutorial::ShowTutorialForce(eTutorial type, uint32_t id) {
    if (Campaign())
        Campaign()->GetTutorial().m_shown.erase(KeyOf(type, id));
    ShowTutorial(type, id);
}

void CTutorial::ShowTutorial_Image(eTutorial type) {
    constexpr const char* Pictures[] = {"ui_e3_focus", "ui_e3_cycle", "ui_e3_evade", "ui_e3_switch",
                                        "ui_e3_demon"};
    if (auto* panel = Gui().Open<CPanelTutorial>())
        panel->SetImage(
            Pictures[static_cast<uint32_t>(type) - static_cast<uint32_t>(eTutorial::FocusPicture)]);
}

void CTutorial::Save(SavedFields top) const {
    auto lesson = m_shown.begin();
    for (SavedFields& element : top.AddList("Tutorials", m_shown.size(), 0)) {
        element.Write("Key", lesson->first);
        element.Write("Count", lesson++->second);
    }
}

void CTutorial::Load(const SavedFields& top) {
    for (const SavedFields& element : top.GetList("Tutorials"))
        element.Read("Count", m_shown[element.Value<uint32_t>("Key")]);
}
