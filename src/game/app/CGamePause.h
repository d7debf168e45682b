#pragma once

// Keeps the game paused, without the pause panel, for as long as it lives. The end of the last one resumes
// the game, unless the game was paused before the first.

class CGamePause {
public:
    CGamePause();
    ~CGamePause();
    CGamePause(const CGamePause&) = delete;
    CGamePause& operator=(const CGamePause&) = delete;

    static int CountHolders();
    static bool IsHeld() { return CountHolders() > 0; }
};
