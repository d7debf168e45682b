/*
 * Points the home, data, temporary and bundle folders into one temporary folder. The variables are
 * set before PLX_FileInit is called, and the bundle becomes the current folder last, so relative
 * paths start there.
 */
#include "platform/files/GameFolders.h"

#include "platform/files/Paths.h"

#include <cstdlib>

GameFolders::GameFolders() {
    folder.Write("bundle/assets/none", "");
    sentinel = folder.Write("shared/belongs to somebody else", "x");
    setenv("HOME", (folder / "home").c_str(), 1);
    setenv("XDG_DATA_HOME", (folder / "home/Data").c_str(), 1);
    setenv("XDG_CONFIG_HOME", (folder / "home/config").c_str(), 1);
    setenv("XDG_RUNTIME_DIR", (folder / "shared").c_str(), 1);
    setenv("TMPDIR", (folder / "shared").c_str(), 1);
    setenv("BRELVANDOR_BUNDLE", (folder / "bundle").c_str(), 1);
    PLX::PLX_FileInit();
    std::filesystem::current_path(folder / "bundle");
}
