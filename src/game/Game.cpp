/*
 * Gives short access to the services that the application object owns. The functions that return
 * references follow g_pAppBase unchecked, so they need a running application with its services
 * made. Those that return pointers, and IsCutsceneRunning, check first and can be called at any
 * time on the main thread.
 */
#include "game/Game.h"

#include "game/app/CAppBase.h"
#include "game/campaign/CCampaign.h"
#include "game/world/CObjectStorage.h"

// The finders ask this first, because Objects() would follow a null pointer before the storage
// exists.
static CObjectStorage* StorageIfAny() {
    return g_pAppBase ? g_pAppBase->m_pObjectStorage.get() : nullptr;
}

CAppBase& App() {
    return *g_pAppBase;
}

CAIMaster& AIMaster() {
    return *App().m_pAIMaster;
}

CAnimationSystem& Animations() {
    return *App().m_pAnimationSystem;
}

CCombat& Combat() {
    return *App().m_pCombat;
}

CManagerVorlings& Gui() {
    return *App().m_pGuiManager;
}

CObjectStorage& Objects() {
    return *App().m_pObjectStorage;
}

CGameOptions& Options() {
    return *App().m_pOptions;
}

CVirtualMachine& Scripts() {
    return *App().m_pVirtualMachine;
}

CWorldTimer& WorldTimer() {
    return App().m_worldTimer;
}

CWorldTimer& CombatTimer() {
    return App().m_combatTimer;
}

CWorldTimer& RealTimer() {
    return App().m_realTimer;
}

// Player, MainCamera and IsCutsceneRunning build on this null check.
CCampaign* Campaign() {
    return g_pAppBase ? g_pAppBase->m_pCampaign.get() : nullptr;
}

CArea* ActiveArea() {
    return StorageIfAny() ? Objects().GetActiveArea() : nullptr;
}

CPlayerCreature* Player() {
    return Campaign() ? Campaign()->GetPlayerCreature() : nullptr;
}

CZypCamera* MainCamera() {
    return Campaign() ? Campaign()->GetCamera() : nullptr;
}

bool IsCutsceneRunning() {
    return Campaign() && Campaign()->IsInCutscene();
}

CGameObject* FindObject(CObjectId id) {
    return StorageIfAny() ? Objects().GetGameObject(id) : nullptr;
}

CCreature* FindCreature(CObjectId id) {
    return StorageIfAny() ? Objects().GetCreature(id) : nullptr;
}
