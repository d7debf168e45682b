/*
 * Creates the parts of the combat system, hands frames and resets on to them, and tells whether
 * there is fighting in the area. The combat state isn't stored: each query works it out from the
 * player and the area's triggers.
 */
#include "game/combat/CCombat.h"

#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/combat/Fighters.h"
#include "game/combat/hits/CCombatCD.h"
#include "game/combat/moves/CCombatInput.h"
#include "game/combat/moves/CCombatStyles.h"
#include "game/combat/moves/CCutsceneMoveSystem.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CObjectStorage.h"
#include "game/world/triggers/CCombatAreaInfo.h"
#include "game/world/triggers/CTrigger.h"
#include "game/world/triggers/CTriggerList.h"

// The input and the styles receive a pointer to an object still under construction, so their
// constructors can't rely on its later members.
CCombat::CCombat()
    : m_pCombatInput(std::make_unique<CCombatInput>(this))
    , m_pCombatStyles(std::make_unique<CCombatStyles>(this))
    , m_pCombatCD(std::make_unique<CCombatCD>())
    , m_pCutsceneMoveSystem(std::make_unique<CCutsceneMoveSystem>()) {
    m_ProbabilityModifiers.LoadProbabilityModifiers();
}

CCombat::~CCombat() = default;

void CCombat::Update() {
    // Only the buttons depend on the player's combat state; the collision step runs at every call.
    if (App().IsPlayerInCombatState())
        m_pCombatInput->Update();
    m_pCombatCD->Update();
}

void CCombat::ResetCombatSystem() {
    m_pCombatInput->Reset();
    m_pCombatStyles->Reset();
}

CombatState CCombat::GetCombatState() const {
    if (!Player() || !ActiveArea())
        return CombatState::None;
    // The player's own fight outranks combat areas, so the triggers are searched only when he
    // isn't fighting.
    if (Player()->IsInCombatMode())
        return CombatState::PlayerFighting;

    for (CGameObject* trigger : Objects().GetAll(ObjectType::Trigger))
        if (trigger->AsCTrigger()->GetCombatAreaInfo())
            return CombatState::CombatAreasPresent;
    return CombatState::None;
}

void CCombat::DeactivatePlayerCombatAreas(bool deactivate) {
    // False doesn't wake the areas again; it does nothing.
    if (!Player() || !deactivate)
        return;
    for (const CTrigger* area : Player()->m_pTriggerList->GetCombatAreas(true))
        area->GetCombatAreaInfo()->SetActive(CombatAreaState::Inactive);
}

void CCombat::DisableCombatAI(bool disable) {
    for (CCreature* creature : CreaturesOfArea())
        creature->DisableCreatureCombatAI(disable);
}
