#pragma once

// Where the application's files lie: full native paths without a '/' at the end.
//
// Each is found on the first call and then stays the same for the life of the process. The folders below are
// not made by asking for them, except the temporary one, which belongs to this process alone.

#include <string>

namespace PLX {

// The archives: the subfolder assets of the bundle.
const std::string& PLX_GetAppAssetsPath();
// The platform's own localized texts and fonts: the subfolder tovanassets of the bundle.
const std::string& PLX_GetTovanAssetsPath();

// What the player keeps: the documents folder, and below it the folders of the game and of the platform.
const std::string& PLX_GetAppDataParentPath();
const std::string& PLX_GetAppDataPath();
const std::string& PLX_GetTovanDataPath();

// Made new for this process and removed with everything in it at the end.
const std::string& PLX_GetAppTempPath();
const std::string& PLX_GetTovanTempPath();

} // namespace PLX
