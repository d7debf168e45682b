#pragma once

// The folders of the player's language.

// A language code such as "fr", with "-" and a script code where the language has one.
const char* GetLocalizationFolderName();

// The folders whose files take the place of the game's own: that of the player's language, and then the
// English one. Null past the last.
const char* GetOverridePath(int index);
