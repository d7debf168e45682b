#pragma once

// All that can be said in one conversation. Entries are spoken by the people of the world, replies are chosen
// by the player, and links lead from each to the other, also back to earlier lines.
//
// A tree never changes, and every link of one that was loaded leads to a line that is there.
// kit/formats/Conversation.h describes the resource.

#include "core/base/CExoLocString.h"
#include "core/resources/CResRef.h"

#include <memory>
#include <vector>

struct ConversationLink {
    int index;          // of a reply in the links of an entry, and of an entry everywhere else
    CResRef condition;  // a script that must give a result other than 0; none always passes
    CResRef action;     // a script that runs when the link is followed
    int designerNumber; // which both scripts can ask for
    bool oneLiner;      // a start that is said in passing, without a conversation
};

struct ConversationEntry {
    static constexpr int None = -1;

    CExoString speaker;  // a tag; empty for the conversation's owner
    CExoString listener; // a tag; empty for the speaker's partner
    CExoLocString text;
    CResRef voice; // empty for the sound that belongs to the text
    bool alienVoice;
    int emotion;   // or None
    int animation; // or None
    float minimumSeconds;
    // What scripts get as the camera's tag while the line is spoken, and while its replies are shown.
    CExoString cameraEntry;
    CExoString cameraReplies;
    std::vector<ConversationLink> replies;
};

struct ConversationReply {
    CExoLocString text; // a reply without words only leads on
    std::vector<ConversationLink> entries;
};

struct ConversationTree {
    // Null for a resource that is missing or damaged. Tags and camera texts come in lower case.
    static std::unique_ptr<ConversationTree> Load(const CResRef& name);

    std::vector<ConversationLink> starts;
    std::vector<ConversationEntry> entries;
    std::vector<ConversationReply> replies;
    CResRef endScript;
    CResRef abortScript;
};
