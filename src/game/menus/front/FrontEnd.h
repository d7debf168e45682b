#pragma once

// What the screens of the front end share.

class CExoString;
class CGuiScene;
class CRoom;
struct Vector;

// Loads a layout into a panel's scene, and gives the room whose camera is in use. Where no room has one, the
// camera stands at a fixed place and looks at `fallbackTarget`.
CRoom* LoadMenuRoom(CGuiScene& scene, const CExoString& layout, const Vector& fallbackTarget);

// Does nothing without a help bar.
void FadeHelpBar(bool in);

// Plays the credits, or says that movies are switched off.
void ShowCredits();

// Shows the main menu again, which is made anew if it is gone. At a trade show the choice of
// demonstrations opens over it.
void ReturnToMainMenu();
