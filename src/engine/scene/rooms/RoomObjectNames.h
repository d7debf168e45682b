#pragma once

// The names that make an object of a piece of a room's model, so that it can animate.
//
// Such a piece is a child of the root whose name is the room's, then "a" (shadows don't fall on it) or "b"
// (they do), and then nothing or a digit: "m01aa" has the pieces "m01aaa", "m01aaa2" and "m01aab01".

#include "core/base/List.h"

class MdlNode;

// Appends to the lists. Here the case of the letters counts.
void FindRoomGobNodes(MdlNode* root, const char* roomName, List<MdlNode*>& nonShadowed,
                      List<MdlNode*>& shadowed);

// These look only at the letter behind the length of the room's name, in any case.
bool IsNonShadowedRoomGobName(const char* objectName, const char* roomName);
bool IsShadowedRoomGobName(const char* objectName, const char* roomName);
