/*
 * Turns a conversation into nested GFF structures and hands the finished tree to WriteGff. The
 * same link list serves the starts, the entries and the replies, and what entries and replies
 * share is built first, before an entry gets the fields that only it has. Link numbers are written
 * as given, without a check that their targets exist.
 */
#include "kit/formats/Conversation.h"

#include "kit/formats/Gff.h"

namespace kit {

namespace {

std::vector<GffStruct> ListOf(const std::vector<Conversation::Link>& links) {
    std::vector<GffStruct> list;
    for (const auto& link : links)
        list.emplace_back(0)
            .Int("Index", link.index)
            .Name("Condition", link.condition)
            .Name("Action", link.action)
            .Int("DesignerNumber", link.designerNumber)
            .Int("OneLiner", link.oneLiner);
    return list;
}

// What entries and replies have in common.
GffStruct LineOf(const auto& line) {
    GffStruct fields(0);
    // A line without text gets no field at all, since 0 would be a number in the talk table.
    if (line.text)
        fields.Localized("Text", *line.text);
    fields.List("Links", ListOf(line.links));
    return fields;
}

} // namespace

Bytes WriteConversation(const Conversation& conversation) {
    std::vector<GffStruct> entries, replies;
    for (const auto& entry : conversation.entries)
        entries.emplace_back(LineOf(entry))
            .String("Speaker", entry.speaker)
            .String("Listener", entry.listener)
            .Name("Voice", entry.voice)
            .Int("AlienVoice", entry.alienVoice)
            .Int("Emotion", entry.emotion)
            .Int("Animation", entry.animation)
            .Float("MinTime", entry.minimumSeconds)
            .String("CameraEntry", entry.cameraEntry)
            .String("CameraReplies", entry.cameraReplies);
    for (const auto& reply : conversation.replies)
        replies.push_back(LineOf(reply));

    GffStruct top;
    top.Name("EndScript", conversation.endScript).Name("AbortScript", conversation.abortScript);
    top.List("Starts", ListOf(conversation.starts));
    // Both lists keep the conversation's order, because links refer to their targets by number.
    top.List("Entries", std::move(entries)).List("Replies", std::move(replies));
    return WriteGff("DLG ", top);
}

} // namespace kit
