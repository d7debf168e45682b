#pragma once

// NAME.dlg: a conversation, as a GFF of the type "DLG ". A missing field is 0 or empty, unless said otherwise.
//
//     NAME EndScript, NAME AbortScript
//     LIST Starts     links to entries, at least one
//     LIST Entries    STRING Speaker, STRING Listener, LOCALIZED Text, NAME Voice, INT AlienVoice,
//                     INT Emotion and INT Animation (-1 when missing), FLOAT MinTime in seconds,
//                     STRING CameraEntry, STRING CameraReplies, LIST Links to replies
//     LIST Replies    LOCALIZED Text, LIST Links to entries
//
//     a link          INT Index, NAME Condition, NAME Action, INT DesignerNumber, INT OneLiner
//
// Of the links to entries, the first whose condition holds is followed. Of the links to replies, all whose
// condition holds are offered.

#include "kit/Bytes.h"

#include <optional>

namespace kit {

struct Conversation {
    using Text = std::optional<uint32_t>; // a number in the talk table

    struct Link {
        int index = 0;
        std::string condition{}, action{};
        int designerNumber = 0;
        bool oneLiner = false;
    };
    struct Entry {
        Text text{};
        std::string speaker{}, listener{}; // tags
        std::string voice{};
        bool alienVoice = false;
        int emotion = -1, animation = -1;
        float minimumSeconds = 0;
        std::string cameraEntry{}, cameraReplies{};
        std::vector<Link> links{};
    };
    struct Reply {
        Text text{};
        std::vector<Link> links{};
    };

    std::vector<Link> starts{};
    std::vector<Entry> entries{};
    std::vector<Reply> replies{};
    std::string endScript{}, abortScript{};
};

Bytes WriteConversation(const Conversation& conversation);

} // namespace kit
