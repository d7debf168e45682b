#pragma once

// The services of the running game, by short names. They belong to the application (game/app/CAppBase.h),
// and are for the main thread.
//
// A reference is valid from the start of the services to their end. A pointer is null while there is no such
// thing, as in the main menu, and stays valid only until the frame ends.

#include "game/world/CObjectId.h"

class CAIMaster;
class CAnimationSystem;
class CAppBase;
class CArea;
class CCampaign;
class CCombat;
class CCreature;
class CGameObject;
class CGameOptions;
class CManagerVorlings;
class CObjectStorage;
class CPlayerCreature;
class CVirtualMachine;
class CWorldTimer;
class CZypCamera;

CAppBase& App();
CAIMaster& AIMaster();
CAnimationSystem& Animations();
CCombat& Combat();
CManagerVorlings& Gui();
CObjectStorage& Objects();
CGameOptions& Options();
CVirtualMachine& Scripts();

// Stands still while the game is paused.
CWorldTimer& WorldTimer();
// Also slows down in focus mode.
CWorldTimer& CombatTimer();
// Never stands still.
CWorldTimer& RealTimer();

CCampaign* Campaign();
CArea* ActiveArea();
CPlayerCreature* Player();
CZypCamera* MainCamera();
bool IsCutsceneRunning();

// Null for an id to which nothing answers any more. The player counts as a creature.
CGameObject* FindObject(CObjectId id);
CCreature* FindCreature(CObjectId id);
