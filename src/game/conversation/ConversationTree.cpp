#include "game/conversation/ConversationTree.h"

#include "core/base/Log.h"
#include "core/formats/GffFields.h"

#include <algorithm>

namespace {

// No line may hold the player for longer, whatever the file says.
constexpr float LongestMinimumSeconds = 600;

std::vector<ConversationLink> ReadLinks(const GffFields& owner, GffLabel label) {
    std::vector<ConversationLink> links;
    for (const GffFields& link : owner.List(label))
        links.push_back({.index = link.Int("Index", -1),
                         .condition = link.Name("Condition"),
                         .action = link.Name("Action"),
                         .designerNumber = link.Int("DesignerNumber"),
                         .oneLiner = link.Byte("OneLiner") != 0});
    return links;
}

ConversationEntry ReadEntry(const GffFields& entry) {
    const float seconds = entry.Float("MinTime");
    return {.speaker = entry.String("Speaker").LowerCase(),
            .listener = entry.String("Listener").LowerCase(),
            .text = entry.Localized("Text"),
            .voice = entry.Name("Voice"),
            .alienVoice = entry.Byte("AlienVoice") != 0,
            .emotion = entry.Int("Emotion", ConversationEntry::None),
            .animation = entry.Int("Animation", ConversationEntry::None),
            .minimumSeconds = seconds > 0 ? std::min(seconds, LongestMinimumSeconds) : 0,
            .cameraEntry = entry.String("CameraEntry").LowerCase(),
            .cameraReplies = entry.String("CameraReplies").LowerCase(),
            .replies = ReadLinks(entry, "Links")};
}

ConversationTree ReadTree(const GffFields& top) {
    ConversationTree tree;
    tree.starts = ReadLinks(top, "Starts");
    for (const GffFields& entry : top.List("Entries"))
        tree.entries.push_back(ReadEntry(entry));
    for (const GffFields& reply : top.List("Replies"))
        tree.replies.push_back({reply.Localized("Text"), ReadLinks(reply, "Links")});
    tree.endScript = top.Name("EndScript");
    tree.abortScript = top.Name("AbortScript");
    return tree;
}

bool LeadInto(const std::vector<ConversationLink>& links, const auto& lines) {
    return std::ranges::all_of(
        links, [&](const auto& link) { return link.index >= 0 && link.index < std::ssize(lines); });
}

bool IsWhole(const ConversationTree& tree) {
    return !tree.starts.empty() && LeadInto(tree.starts, tree.entries) &&
           std::ranges::all_of(tree.entries,
                               [&](auto& entry) { return LeadInto(entry.replies, tree.replies); }) &&
           std::ranges::all_of(tree.replies,
                               [&](auto& reply) { return LeadInto(reply.entries, tree.entries); });
}

} // namespace

std::unique_ptr<ConversationTree> ConversationTree::Load(const CResRef& name) {
    const CResGFF gff(RESTYPE_DLG, "DLG ", name);
    auto tree = std::make_unique<ConversationTree>(ReadTree(GffFields(gff)));
    if (IsWhole(*tree))
        return tree;
    LogLine("The conversation %s is missing or damaged\n", name.GetResRefStr());
    return nullptr;
}
