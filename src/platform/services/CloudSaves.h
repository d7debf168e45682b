#pragma once

// One save of the game, shared with the player's other computers.
//
// The save travels as the document "cloud.zip" in the cloud folder that the player's preferences name;
// without one the service stays off. A newer document replaces the local save as soon as it arrives, unless
// the player has gone on in that save since. Called on the main thread.

// Takes over a newer document at once and from then on. The save lies in the folder `unzipRoot` of the
// application's data; with `deleteRoot`, files in it that the document lacks are removed.
void PLX_CloudInit(const char* unzipRoot, bool deleteRoot);

bool PLX_CloudAvailable();

// Uploads the folder as the cloud's save. The local cloud save is updated too, unless the player has
// progressed in it since its last download. The last two arguments are ignored. False when the cloud
// keeps the save that it had.
bool PLX_CloudWriteDirectory(const char* folder, const char* name = "", int flag = 0);
bool PLX_CloudWrite(const char* folder);
// Sends the archive that was packed last.
void PLX_CloudWriteZip();

// Removes the document; the local save stays.
void PLX_CloudDelete();
