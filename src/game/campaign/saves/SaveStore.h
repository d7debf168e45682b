#pragma once

// Where games are kept: the working folder of the running game, and the saves made of it.
//
// The working folder holds "save.sav" for the campaign and a file for each visited area. A save holds all of
// it in "save.sac", and the picture "SaveImage.tga". Every change here is made as a whole or not at all:
// after a failure, which the result tells, or after the program has died, the old state is there, whole.
//
// Functions that take a name accept that of a listed folder, or the text that WriteSave was given. Main
// thread only.

#include "core/base/CExoString.h"
#include "game/campaign/saves/SaveArchive.h"

#include <functional>
#include <vector>

inline constexpr const char* WorkingFolderName = "INPROGRESS";
// For reading. Files that belong together are written through UpdateWorkingFolder.
inline constexpr const char* WorkingFolder = "SCRATCH:\\INPROGRESS\\";

// The screens show these numbers.
enum class SaveResult { Ok = 0, CannotOpen = 1, CannotRead = 2, Damaged = 3, CannotWrite = 4 };

// Gets a folder with its alias and a closing '\', and answers whether it could do its work there.
using FolderWork = std::function<bool(const CExoString& folder)>;

// Mends what an earlier run left half done. The application calls this at its start, before all the rest.
void RecoverSaves();

// --- The working folder.

// The files that `write` puts into its folder replace those of the same names; the others stay. A name that
// an archive can't hold is a failure.
SaveResult UpdateWorkingFolder(const FolderWork& write);
// For a new game.
SaveResult ClearWorkingFolder();

// --- Saves.

// Makes a save of the working folder, or replaces the one of that name. `takePicture` writes a TGA file at
// the path that it gets; when it doesn't, the save has a black picture.
//
// To overwrite a save of another name, call RemoveGame after this has succeeded.
SaveResult WriteSave(const CExoString& name, const std::function<void(const char* path)>& takePicture);
// Checks that the save is whole, and with `unpack` makes it the working folder.
SaveResult CopyToInProgress(const CExoString& name, bool unpack);
// Lets `read` look at the files of a save, and leaves the working folder alone. Its false gives Damaged.
SaveResult LookIntoSave(const CExoString& name, const FolderWork& read);
// 1 when the folder is gone. The name must be that of a listed folder, and gets "SAVE:" put before it.
int RemoveGame(CExoString& name);

// --- Pictures.

// The resolved path of a save's picture.
CExoString GetSaveImagePath(const CExoString& name);
// Checks that a picture can be read. With `stage` it becomes the texture resource "SaveImage".
SaveResult ValidateSaveImage(const CExoString& path, bool stage);

// Reads a whole file by its resolved path.
SaveResult ReadCRCFile(const char* path, std::vector<std::byte>& contents,
                       size_t largest = LargestSaveArchive);
