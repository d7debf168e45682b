/*
 * Recognises by name the pieces of a room's model that become objects. The builder compares the
 * whole name against the children of the root, while the two questions about a finished object
 * look at one letter only and depend on the model being marked as a room.
 */
#include "engine/scene/rooms/RoomObjectNames.h"

#include "engine/models/MdlNode.h"
#include "engine/models/Model.h"
#include "engine/objects/Gob.h"
#include "platform/text/Ascii.h"

namespace {

constexpr char NonShadowedLetter = 'a', ShadowedLetter = 'b';

bool IsPieceName(std::string_view name, std::string_view room, char letter) {
    if (!name.starts_with(room) || !name.substr(room.size()).starts_with(letter))
        return false;
    // An empty remainder failed the test for the letter above, so this start never lies behind the
    // end of the name. For room "m01aa", "m01aaa2" leaves "2" and passes, while "m01aaax" leaves
    // "x" and fails.
    const std::string_view rest = name.substr(room.size() + 1);
    return rest.empty() || (rest[0] >= '0' && rest[0] <= '9');
}

bool HasLetterBehindRoom(std::string_view name, std::string_view room, char letter) {
    // The length test keeps the index inside the name.
    return name.size() > room.size() && AsciiLower(name[room.size()]) == letter;
}

} // namespace

void FindRoomGobNodes(MdlNode* root, const char* roomName, List<MdlNode*>& nonShadowed,
                      List<MdlNode*>& shadowed) {
    for (MdlNode* child : root->m_children) {
        if (IsPieceName(child->TranslateNodeName(), roomName, NonShadowedLetter))
            nonShadowed.Add(child);
        else if (IsPieceName(child->TranslateNodeName(), roomName, ShadowedLetter))
            shadowed.Add(child);
    }
}

bool IsNonShadowedRoomGobName(const char* objectName, const char* roomName) {
    return HasLetterBehindRoom(objectName, roomName, NonShadowedLetter);
}

bool IsShadowedRoomGobName(const char* objectName, const char* roomName) {
    return HasLetterBehindRoom(objectName, roomName, ShadowedLetter);
}

bool Gob::IsNonShadowedRoomGob() {
    return HasModelFlag(ModelFlag::Room) && IsNonShadowedRoomGobName(GetName(), GetModelName());
}

bool Gob::IsShadowedRoomGob() {
    return HasModelFlag(ModelFlag::Room) && IsShadowedRoomGobName(GetName(), GetModelName());
}
