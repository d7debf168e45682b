// How a line is cast, framed, acted and spoken.

#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/app/CGameOptions.h"
#include "game/cameras/CCutsceneCamera.h"
#include "game/campaign/CCampaign.h"
#include "game/conversation/CConversation.h"
#include "game/conversation/ConversationPanels.h"
#include "game/conversation/Speech.h"
#include "game/hud/CManagerVorlings.h"
#include "game/player/CPlayerCreature.h"
#include "sound/CExoSound.h"

#include <algorithm>

namespace {

// An empty tag, a missing campaign, or an object that is gone, dead or not updateable gives the
// fallback, so a tag that leads nowhere never empties a role.
CObjectId FindByTag(const CExoString& tag, CObjectId otherwise) {
    const CObjectId found =
        tag.IsEmpty() || !Campaign() ? CObjectId() : Campaign()->FindObjectInTagLookup(tag);
    const CGameObject* object = FindObject(found);
    return object && object->IsUpdateable() && !object->GetDead() ? found : otherwise;
}

// Turns a creature at once and locks it onto its target. A looker that is no creature, or a target
// without a position, leaves everything as it was.
void Face(CObjectId looker, CObjectId targetId) {
    CCreature* creature = FindCreature(looker);
    CGameObject* target = FindObject(targetId);
    if (!creature || !target || !target->GetCGameObject_Positional())
        return;
    Vector direction = target->GetPosition() - creature->GetPosition();
    direction.z = 0;
    // Two at the same spot, or one who speaks to himself, give no direction, and a zero vector
    // can't be normalized.
    if (direction == Vector{})
        return;
    // The lock outlasts the line. Release clears it for the participants when the conversation
    // ends.
    creature->m_pAI->SetLockOrientationToObject(targetId);
    creature->SetOrientation(normalize(direction), false);
}

// An entry without an emotion keeps the one from an earlier line, which stays until Release sets
// it back to normal.
void ShowEmotion(CObjectId speaker, const ConversationEntry& entry) {
    if (CCreature* creature = FindCreature(speaker); creature && entry.emotion != ConversationEntry::None)
        creature->SetEmotion(static_cast<ECreatureEmotions>(entry.emotion), 1);
}

// The gender that picks the form of the text is the player's, not the speaker's, and male when
// there is no player.
Speech::Line LineOf(const ConversationEntry& entry, CObjectId speaker, const CResRef& dialogue) {
    return {.speaker = speaker,
            .text = entry.text,
            .gender = static_cast<uint8_t>(Player() ? Player()->GetGender() : Gender::Male),
            .voice = entry.voice.GetResRefStr(),
            .dialogue = dialogue,
            .alien = entry.alienVoice};
}

CExoLocString NameOf(CObjectId speaker) {
    const CGameObject* object = FindObject(speaker);
    return object ? object->GetFullName() : CExoLocString();
}

// The screen of messages replays only the recordings that belong to texts.
void Remember(const Speech::Line& line) {
    if (Campaign() && !line.text.GetString(line.gender).IsEmpty())
        Campaign()->AddConversationString(NameOf(line.speaker), line.text,
                                          line.text.GetSound(line.gender).IsEmpty() ? CResRef()
                                                                                    : line.dialogue);
}

} // namespace

void CConversation::SayOneLiner(bool show) {
    if (const ConversationLink* start = FindStart(true)) {
        const ConversationEntry& entry = m_pTree->entries[start->index];
        SetEntry(start->index);
        // The script runs before the line is built, so a change it makes to m_oidSpeaker decides
        // who says it.
        RunLinkScript(start->action, *start);
        const Speech::Line line = LineOf(entry, m_oidSpeaker, m_rName);
        Remember(line);
        ShowEmotion(m_oidSpeaker, entry);
        Speech::SayInPassing(line, m_oidPartner, show);
    }
    // The empty script means that neither closing script of the tree runs.
    End({});
}

bool CConversation::IsWaitingForVoiceOver() const {
    const auto hasRecording = [](const ConversationEntry& entry) {
        return !entry.text.GetSound(Gender::Male).IsEmpty();
    };
    // The order matters: Prepare is asked only when sound is on and some entry has a recording, so
    // a tree without recordings never waits.
    return SoundIsOn() && std::ranges::any_of(m_pTree->entries, hasRecording) && !Speech::Prepare(m_rName);
}

// A speaker who isn't there leaves the line to the owner.
void CConversation::SetEntry(int index) {
    m_nCurrentEntry = index;
    const ConversationEntry& entry = m_pTree->entries[index];
    m_oidSpeaker = FindByTag(entry.speaker, m_oidOwner);
    // The speaker must be settled first, as the fallback depends on him: the owner listens to the
    // partner, and the partner listens to anyone else, such as a guest.
    m_oidListener = FindByTag(entry.listener, m_oidSpeaker == m_oidPartner ? m_oidOwner : m_oidPartner);
}

// A line that has a camera tag is staged by its script.
void CConversation::FrameSpeakers(const ConversationEntry& entry) const {
    // TakeEntry calls this before the line's script, so whatever shot the script sets comes later
    // than this one.
    if (!m_bWithPlayer || !m_bBands || !entry.cameraEntry.IsEmpty() || !FindCreature(m_oidSpeaker))
        return;
    if (CCutsceneCamera* camera = Campaign()->GetCutsceneCameraBehavior())
        camera->DialogShotCamera({}, 0, false, m_oidSpeaker, m_oidListener, false, ShotSide::Undecided);
}

// Runs after the line's script, and so uses the speaker, listener and m_bAutoFace as that script
// left them.
void CConversation::Perform(const ConversationEntry& entry) const {
    if (m_bAutoFace) {
        Face(m_oidSpeaker, m_oidListener);
        Face(m_oidListener, m_oidSpeaker);
    }
    ShowEmotion(m_oidSpeaker, entry);
    CGameObject_AI* speaker = FindAI(m_oidSpeaker);
    if (speaker && entry.animation != ConversationEntry::None)
        speaker->AddActionToFront(ActionId::PlayAnimation, NewActionGroup, entry.animation, 1.0f, 0.0f, 1);
}

void CConversation::Say(const ConversationEntry& entry) {
    Join(m_oidSpeaker);
    Join(m_oidListener);
    Speech::Line line = LineOf(entry, m_oidSpeaker, m_rName);
    line.ofTalk = m_bWithPlayer;
    float seconds = 0;
    if (m_bWithPlayer) {
        const Speech::Delivery delivery = Speech::Say(line);
        // The words are left out only when the line is voiced and the subtitle option is
        // NoReplies. Remember still records them.
        const bool written = !delivery.voiced || Options().m_eSubtitles != SubtitleMode::NoReplies;
        // Clearing comes first, so that the line before doesn't stay up when this one isn't
        // written.
        ClearConversationPanels();
        if (auto* panel = Gui().Find<CPanelConversationEntry>(); panel && written)
            panel->SetEntry(NameOf(m_oidSpeaker), entry.text);
        Remember(line);
        seconds = delivery.seconds;
    } else {
        seconds = Speech::SayInPassing(line, m_oidListener, false);
    }
    // The longer time wins: 3.5 seconds of speech with a minimum of 2 gives 3.5. If both are 0,
    // the loop in Update moves on without waiting, unless the line is held.
    m_fLineSecondsLeft = std::max(seconds, entry.minimumSeconds);
    if (m_fLineSecondsLeft > 0)
        m_nSilentSteps = 0;
}
