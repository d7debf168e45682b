/*
 * Reads a DLG resource into a ConversationTree and gives it out after its links have been checked.
 * Load calls ReadTree, which fills the lists of lines through ReadEntry and ReadLinks, and then
 * IsWhole compares the links with those lists. Links are plain positions in the lists, so reading
 * checks nothing, and the check has to wait until both lists are complete.
 */
#include "game/conversation/ConversationTree.h"

#include "core/base/Log.h"
#include "game/world/SavedFields.h"

#include <algorithm>

namespace {

// No line may hold the player for longer, whatever the file says.
constexpr float LongestMinimumSeconds = 600;

std::vector<ConversationLink> ReadLinks(const SavedFields& owner, GffLabel label) {
    std::vector<ConversationLink> links;
    // A link without an Index gets -1, which LeadInto rejects, so one such link makes the whole
    // conversation fail to load.
    for (const SavedFields& link : owner.GetList(label))
        links.push_back({.index = link.Value<int>("Index", -1),
                         .condition = link.Value<CResRef>("Condition"),
                         .action = link.Value<CResRef>("Action"),
                         .designerNumber = link.Value<int>("DesignerNumber"),
                         .oneLiner = link.Value<bool>("OneLiner")});
    return links;
}

ConversationEntry ReadEntry(const SavedFields& entry) {
    // A MinTime that is negative, or not a number, fails the comparison below and becomes 0. So -5
    // gives 0, 90 stays 90, and 4000 is cut to 600.
    const float seconds = entry.Value<float>("MinTime");
    return {.speaker = entry.Value<CExoString>("Speaker").LowerCase(),
            .listener = entry.Value<CExoString>("Listener").LowerCase(),
            .text = entry.Text("Text"),
            .voice = entry.Value<CResRef>("Voice"),
            .alienVoice = entry.Value<bool>("AlienVoice"),
            .emotion = entry.Value<int>("Emotion", ConversationEntry::None),
            .animation = entry.Value<int>("Animation", ConversationEntry::None),
            .minimumSeconds = seconds > 0 ? std::min(seconds, LongestMinimumSeconds) : 0,
            .cameraEntry = entry.Value<CExoString>("CameraEntry").LowerCase(),
            .cameraReplies = entry.Value<CExoString>("CameraReplies").LowerCase(),
            .replies = ReadLinks(entry, "Links")};
}

ConversationTree ReadTree(const SavedFields& top) {
    ConversationTree tree;
    tree.starts = ReadLinks(top, "Starts");
    // An entry's place in the list is the number by which links find it. Leaving out a bad one
    // here would make the links to all later entries lead to the wrong line.
    for (const SavedFields& entry : top.GetList("Entries"))
        tree.entries.push_back(ReadEntry(entry));
    for (const SavedFields& reply : top.GetList("Replies"))
        tree.replies.push_back({reply.Text("Text"), ReadLinks(reply, "Links")});
    tree.endScript = top.Value<CResRef>("EndScript");
    tree.abortScript = top.Value<CResRef>("AbortScript");
    return tree;
}

// An empty list of links passes, so a line may end the conversation. With 3 lines the indices 0 to
// 2 pass, while -1 and 3 fail.
bool LeadInto(const std::vector<ConversationLink>& links, const auto& lines) {
    return std::ranges::all_of(
        links, [&](const auto& link) { return link.index >= 0 && link.index < std::ssize(lines); });
}

// Without a start nothing could be said, so an empty list of starts fails here, although LeadInto
// would let it pass.
bool IsWhole(const ConversationTree& tree) {
    return !tree.starts.empty() && LeadInto(tree.starts, tree.entries) &&
           std::ranges::all_of(tree.entries,
                               [&](auto& entry) { return LeadInto(entry.replies, tree.replies); }) &&
           std::ranges::all_of(tree.replies,
                               [&](auto& reply) { return LeadInto(reply.entries, tree.entries); });
}

} // namespace

std::unique_ptr<ConversationTree> ConversationTree::Load(const CResRef& name) {
    CResGFF gff(RESTYPE_DLG, "DLG ", name);
    auto tree = std::make_unique<ConversationTree>(ReadTree(SavedFields::Top(gff)));
    if (IsWhole(*tree))
        return tree;
    LogLine("The conversation %s is missing or damaged\n", name.GetResRefStr());
    return nullptr;
}
