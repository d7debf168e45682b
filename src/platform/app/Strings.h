#pragma once

// The platform's own localized texts (application name, button captions, error messages), apart from the
// game's talk table, and the message dialog that shows them.
//
// They are flat JSON files, string/app.json and string/plx.json, in the language folders of the studio assets
// and in the folder "global". Any thread may ask.

#include "platform/app/Languages.h"

#include <cstddef>
#include <string>
#include <vector>

namespace PLX {

// The first file of this relative path in the folders of the player's languages and then in "global"; empty
// when there is none.
std::string PLX_FindAsset(const char* relativePath);

// The text of a key. Without one: the default, where null stands for the empty text.
std::string PLX_GetAssetStr(const char* key, const char* defaultText = nullptr);
// The same, truncated into the buffer, which is returned.
char* PLX_GetAssetStr(char* buffer, size_t size, const char* key, const char* defaultText);

// Makes the next look-up read the files again.
void PLX_ReloadStrAssets();

enum PLX_DialogFlags {
    PLX_DIALOG_WARNING = 1,
    PLX_DIALOG_ERROR = 2,
    PLX_DIALOG_YES_NO = 4,
    PLX_DIALOG_NO_YES = 8 // Asks yes or no too, with no as the default.
};

// Shows the text of a key, or the key itself where it has none; "Title|Message" gives both. The result is 1
// for OK and yes, 0 for no. Waits for the player, from any thread.
int PLX_Dialog(const char* key, int flags);

// Tells the player that the game can't go on, notes the place in the log and ends the process with 1.
[[noreturn]] void PLX_Internal_Fatal(const char* function, const char* file, int line);

void PLX_DebugInit();
void PLX_LogInit();

namespace Internal {
// The languages with a folder in the studio assets, in the order of their numbers.
std::vector<PLX_Language> PLX_GetAssetsLanguages();
} // namespace Internal

} // namespace PLX

using PLX::PLX_Dialog;
using PLX::PLX_FindAsset;
using PLX::PLX_GetAssetStr;
using PLX::PLX_Internal_Fatal;
