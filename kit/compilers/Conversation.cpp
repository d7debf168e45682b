// NAME.conversation: what can be said, as a tree. Its words stand in place, or are the names of texts
// (Texts.h).
//
//     bark "Off with you."                    said in passing, without a conversation
//         if has_pole
//     say "You're late, lad."                 the first start whose condition holds is taken
//         female "You're late, lass."
//         label late
//         reply "What's to be done?"          the player's choices
//             say "Three lamps."              what is answered: again the first whose condition holds
//                 do give_pole
//                 say "And be quick."         goes on without a choice
//         reply "Say that again?"
//             goto late                       a line elsewhere in the tree
//         reply "Good night."                 where nothing follows, the conversation ends
//     end teveth_rests                        a script for that moment
//     abort teveth_grumbles                   and one for a conversation that is broken off
//     murmur teveth                           the owner's voice (kit/sounds/Murmur.h)
//
// Under any "say", "bark", "reply" or "goto":
//
//     if SCRIPT                               the condition, a script that begins at "int main()"
//     do SCRIPT                               what is done as the line is said
//     number N                                both scripts can ask for it
//
// These belong to the way that leads to a line, so a "goto" has its own, and not those of its target.
//
// Under a "say" or a "bark" also:
//
//     speaker TAG, listener TAG               instead of the conversation's owner and the player
//     emotion N, animation N                  the speaker's face and gesture
//     seconds S                               the shortest time of the line
//     voice NAME                              a cue or a cry as its sound, where no line is murmured; or "1"
//                                             for the cue "teveth1" of a bank sounds/vo/tev/teveth.bank
//     alien                                   it is in a tongue that the player doesn't know
//     camera WORD ...                         the camera is left to scripts, which can ask for these words
//     reply_camera WORD ...                   more words for them, about the line's replies
//
// A line that names no sound is murmured, with moving lips: by the voice that is named like its speaker's
// tag, or without a speaker by the owner's. Where there is no such voice it is silent.

#include "kit/formats/Conversation.h"

#include "kit/compilers/Recordings.h"
#include "kit/compilers/Texts.h"

#include <algorithm>

namespace kit {

namespace {

using Link = Conversation::Link;

bool IsStep(const SourceLine& line) {
    const std::string& word = line.Word(0);
    return word == "say" || word == "reply" || word == "goto";
}

const std::string& OnlyArgument(const SourceLine& line) {
    line.EndsAfter(2);
    return line.Word(1);
}

int NumberOf(const SourceLine& line, int lowest) {
    line.EndsAfter(2);
    return static_cast<int>(line.Integer(1, lowest, INT32_MAX));
}

std::string RestOf(const SourceLine& line) {
    std::string rest = line.Word(1);
    for (size_t i = 2; i < line.words.size(); ++i)
        rest += " " + line.Word(i);
    return rest;
}

class ConversationCompiler {
public:
    explicit ConversationCompiler(Job& job)
        : m_job(job)
        , m_texts(job)
        , m_recordings(job) {}

    Conversation Compile() {
        const auto lines = m_job.Lines();
        for (const auto& line : lines)
            Declare(line);
        for (const auto& line : lines) {
            if (line.Word(0) == "end")
                m_result.endScript = m_job.Reference(line, "script");
            else if (line.Word(0) == "abort")
                m_result.abortScript = m_job.Reference(line, "script");
            else if (line.Word(0) == "murmur")
                m_ownersVoice = &VoiceNamedBy(line);
            else if (line.Word(0) == "bark" || IsStep(line))
                m_result.starts.push_back(ReadLinkToEntry(line));
            else
                line.Fail("a conversation has no \"" + line.Word(0) + "\"");
        }
        if (m_result.starts.empty())
            m_job.Place().Fail("a conversation needs something to say");
        for (Conversation::Entry& entry : m_result.entries)
            Record(entry);
        m_recordings.Write();
        return m_result;
    }

private:
    struct Target {
        bool isReply;
        int index;
    };

    const Voice& VoiceNamedBy(const SourceLine& line) const {
        const Voice* voice = m_recordings.FindVoice(OnlyArgument(line));
        if (!voice)
            line.Fail("there is no voice \"" + line.Word(1) + "\" in any .voices file");
        return *voice;
    }

    void Record(Conversation::Entry& entry) {
        const Voice* voice = entry.speaker.empty() ? m_ownersVoice : m_recordings.FindVoice(entry.speaker);
        const SourceLine& text = m_texts.Lines().at(*entry.text);
        const auto isSound = [](const SourceLine& variant) { return variant.Word(0) == "sound"; };
        if (voice && entry.voice.empty() && std::ranges::none_of(text.children, isSound))
            entry.voice = m_recordings.Add(*voice, text.words.back().text);
    }

    // Gives every line its index first, so that a "goto" may lead forward.
    void Declare(const SourceLine& line) {
        const bool isReply = line.Word(0) == "reply";
        if (!isReply && line.Word(0) != "say" && line.Word(0) != "bark")
            return;
        const auto append = [](auto& lines) {
            lines.emplace_back();
            return static_cast<int>(lines.size()) - 1;
        };
        const Target target{isReply, isReply ? append(m_result.replies) : append(m_result.entries)};
        m_targets[&line] = target;
        for (const auto& child : line.children) {
            if (child.Word(0) == "label" && !m_labels.try_emplace(OnlyArgument(child), target).second)
                child.Fail("there is a label \"" + child.Word(1) + "\" already");
            Declare(child);
        }
    }

    Target TargetOf(const SourceLine& step) const {
        if (step.Word(0) != "goto")
            return m_targets.at(&step);
        const auto label = m_labels.find(OnlyArgument(step));
        if (label == m_labels.end())
            step.Fail("there is no label \"" + step.Word(1) + "\"");
        return label->second;
    }

    Link ReadLinkToEntry(const SourceLine& step) {
        if (TargetOf(step).isReply)
            step.Fail("the player can't reply here: somebody must say something first");
        return ReadLink(step);
    }

    // Reads the line that stands here too, with all that follows it.
    Link ReadLink(const SourceLine& step) {
        const Target target = TargetOf(step);
        const bool isGoto = step.Word(0) == "goto";
        Link link{.index = target.index, .oneLiner = step.Word(0) == "bark"};
        std::vector<const SourceLine*> steps;
        for (const auto& child : step.children) {
            if (ReadTraitOfLink(child, link))
                continue;
            if (!isGoto && !link.oneLiner && IsStep(child))
                steps.push_back(&child);
            else if (isGoto || !ReadTraitOfLine(step, child))
                child.Fail("a \"" + step.Word(0) + "\" has no \"" + child.Word(0) + "\"");
        }
        if (!isGoto)
            target.isReply ? ReadReply(step, steps) : ReadEntry(step, steps);
        return link;
    }

    void ReadReply(const SourceLine& line, const std::vector<const SourceLine*>& steps) {
        Conversation::Reply reply{m_texts.FindAt(line, 1)};
        for (const SourceLine* step : steps)
            reply.links.push_back(ReadLinkToEntry(*step));
        m_result.replies[TargetOf(line).index] = reply;
    }

    // One entry leads to another through a reply without words.
    void ReadEntry(const SourceLine& line, const std::vector<const SourceLine*>& steps) {
        std::vector<Link> choices, sequels;
        for (const SourceLine* step : steps) {
            (TargetOf(*step).isReply ? choices : sequels).push_back(ReadLink(*step));
            if (!choices.empty() && !sequels.empty())
                step->Fail("a line is followed either by replies or by more lines, not by both");
        }
        if (!sequels.empty()) {
            choices.push_back({static_cast<int>(m_result.replies.size())});
            m_result.replies.push_back({.links = sequels});
        }
        Conversation::Entry& entry = m_result.entries[TargetOf(line).index];
        entry.text = m_texts.FindAt(line, 1);
        entry.links = choices;
    }

    bool ReadTraitOfLink(const SourceLine& trait, Link& link) {
        const std::string& word = trait.Word(0);
        if (word == "if")
            link.condition = m_job.Reference(trait, Condition);
        else if (word == "do")
            link.action = m_job.Reference(trait, "script");
        else if (word == "number")
            link.designerNumber = NumberOf(trait, INT32_MIN);
        else
            return false;
        return true;
    }

    bool ReadTraitOfLine(const SourceLine& line, const SourceLine& trait) {
        const Target target = TargetOf(line);
        return trait.Word(0) == "label" || IsVariant(line, trait) ||
               (!target.isReply && ReadTraitOfEntry(trait, m_result.entries[target.index]));
    }

    bool ReadTraitOfEntry(const SourceLine& trait, Conversation::Entry& entry) {
        const std::string& word = trait.Word(0);
        if (word == "speaker")
            entry.speaker = m_job.Reference(trait, "tag");
        else if (word == "listener")
            entry.listener = m_job.Reference(trait, "tag");
        else if (word == "voice")
            entry.voice = m_job.Reference(trait, "sound");
        else if (word == "alien")
            entry.alienVoice = true;
        else if (word == "emotion")
            entry.emotion = NumberOf(trait, 0);
        else if (word == "animation")
            entry.animation = NumberOf(trait, 0);
        else if (word == "seconds")
            entry.minimumSeconds = trait.Float(1);
        else if (word == "camera")
            entry.cameraEntry = RestOf(trait);
        else if (word == "reply_camera")
            entry.cameraReplies = RestOf(trait);
        else
            return false;
        return true;
    }

    Job& m_job;
    const TextNumbers m_texts;
    Recordings m_recordings;
    const Voice* m_ownersVoice = nullptr;
    Conversation m_result;
    std::map<const SourceLine*, Target> m_targets;
    std::map<std::string, Target> m_labels;
};

} // namespace

void CompileConversation(Job& job) {
    job.Write(job.Name() + ".dlg", WriteConversation(ConversationCompiler(job).Compile()));
}

} // namespace kit
