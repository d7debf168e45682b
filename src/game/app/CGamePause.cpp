/*
 * Counts the living pause objects and calls the application's UpdatePause after each change of the
 * count.
 */
#include "game/app/CGamePause.h"

#include "game/Game.h"
#include "game/app/CAppBase.h"

static int holders = 0;

CGamePause::CGamePause() {
    ++holders;
    App().UpdatePause();
}

CGamePause::~CGamePause() {
    --holders;
    App().UpdatePause();
}

int CGamePause::CountHolders() {
    return holders;
}
