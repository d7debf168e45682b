#pragma once

// The saves that the game makes without the save screen, and what it tells the player about them.
//
// F5 goes to the disk this way:
//   1. CAppBase::AnswerQuickKeys notes the press in g_wqkQuickSave.
//   2. CAppBase::TakeSaveRequests finds it at the end of the frame, and says so when the game can't be saved just then.
//   3. SaveDuringPlay puts the progress bar up and calls CCampaign::Save.
//   4. That writes the campaign and the active area into the working folder (UpdateWorkingFolder in SaveStore.h),
//      where the areas that the hero has left are already.
//   5. WriteSave packs the working folder into one archive, and puts that and a picture into a new folder.
//   6. StagedFolder lets the new folder take the place of the old save, once all of it is on the disk.

#include <cstdint>

class CExoLocString;
class CExoString;
enum class SaveResult;
enum class SaveType;

// The one save that the quick-save key replaces.
CExoString QuickSaveName();
// The one that leaving the game or going into the background replaces.
CExoString LeavingSaveName();
// Where a game stands, for the names of automatic saves: "- Lantern Quay, 0 h 12 min".
CExoString DescribeProgress(const CExoLocString& place, uint64_t playedMicroseconds);
// In bytes. A disk that doesn't tell gets its chance, since a save that fails does no harm.
uint64_t RoomForSaves();
bool HasRoomForAutomaticSave();

// Whether the picture and the archive of a save can be read. It changes nothing.
SaveResult CheckSave(const CExoString& name);
// Without a sound quick save, the player is told so.
void QuickLoad();

// Saves behind a small progress bar. False when that has failed, of which the player has been told.
bool SaveDuringPlay(const CExoString& name, SaveType type);

// The program may be ended while it is in the background, so the game is saved if it can be.
void HandleEnteredBackground();
// The same at the program's end, when only a box of the system can still tell of a failure. Where play can't be saved, the
// player is asked first: false while the game goes on. Whoever closes the window again, after he can have read the
// question, isn't asked again.
bool HandleWindowClosed();

// Shows a message box, and holds the game until the player has closed it.
void TellAndPause(uint32_t strRef);
