/*
 * Makes, prepares and empties a creature's slot. The constructor builds the parts that last as
 * long as the object, Init builds those of a single life, and Clean takes the latter away so that
 * the slot can be used again. ResetCommonState holds what Init and Clean both have to restore.
 */
#include "game/creatures/CCreature.h"

#include "engine/scene/CZypScene.h"
#include "engine/text/ConsoleText.h"
#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/animation/CAnimBaseHead.h"
#include "game/animation/CAnimationController.h"
#include "game/animation/CCreatureAppearance.h"
#include "game/animation/CReplayAnimState.h"
#include "game/combat/CFocus.h"
#include "game/combat/CTargetingSystem.h"
#include "game/combat/ai/CCombatAI.h"
#include "game/combat/hits/CKnockbackInfo.h"
#include "game/combat/hits/CRingOutInfo.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/combat/styles/CStyleDescriptor.h"
#include "game/combat/styles/CTransformationList.h"
#include "game/creatures/AnimationEvents.h"
#include "game/creatures/CResCreature.h"
#include "game/effects/CGameObject_Effects.h"
#include "game/effects/visual/CGameObject_VisualEffects.h"
#include "game/world/CArea.h"
#include "game/world/CRandomRewards.h"
#include "game/world/aspects/CGameObject_SoundSource.h"
#include "game/world/triggers/CTriggerList.h"
#include "sound/CSoundCue.h"

namespace {

// What both a new creature and an emptied slot start from.
void ResetCommonState(CCreature& creature) {
    // The saved colours follow the order of the parts in the old models, so they mustn't be
    // applied to new ones.
    creature.m_pBodyModelPartIllumination.clear();
    creature.m_pHeadModelPartIllumination.clear();
    creature.m_fIlluminationDuration = 0;
    creature.m_vIllumination = {};
    creature.m_fChargedChi = 0;
    // Later changes multiply the present factors, so a value left from an earlier life would carry
    // on into the next.
    creature.m_fTimeFactor = creature.m_fScriptedSpeed = creature.m_fOwnScriptedSpeed = 1;
    creature.m_nAlignment = CCreature::NeutralAlignment;
    creature.m_nCombatState = 0;
    creature.m_nScriptedAnimationFrames = 0;
    creature.m_TargetingSystem->Init(&creature);
    creature.m_fHealAccumHealth = 0;
    creature.m_fHealAccumChi = 0;
    creature.m_bIsHenchman = false;
    creature.m_nHenchmanActivation = HenchmanActivation::None;
    creature.m_bFadeInOnActivate = false;
}

} // namespace

// The parts made here survive each Init and Clean, which is why other code may use them without a
// null test. The combat AI, the knockback and the ring-out info stay null until Init.
CCreature::CCreature()
    : m_pAI(std::make_unique<CGameObject_AI>())
    , m_pEffects(std::make_unique<CGameObject_Effects>())
    , m_pVisualEffects(std::make_unique<CGameObject_VisualEffects>())
    , m_pSoundSource(std::make_unique<CGameObject_SoundSource>())
    , m_cAnimationController(std::make_unique<CAnimationController>())
    , m_TargetingSystem(std::make_unique<CTargetingSystem>())
    , m_cFocus(std::make_unique<CFocus>())
    , m_cTransformationList(std::make_unique<CTransformationList>())
    , m_cRandomRewards(std::make_unique<CRandomRewards>())
    , m_cScriptedAnimation(std::make_unique<CCombatAnimationElement>())
    , m_pTriggerList(std::make_unique<CTriggerList>())
    , m_pLoopingSoundCue(std::make_unique<CSoundCue>())
    , m_nAttackSoundCountdown(DrawAttackSoundCountdown()) {
    m_cAnimationController->Init(this);
    m_TargetingSystem->Init(this);
    m_cPathInfo.m_pCreature = this;
    m_pAI->m_nAILevel = AI_LEVEL_CREATURE;
    SetParents();
}

CCreature::~CCreature() {
    // Runs while the members still exist. The slot may have been emptied before, so the steps of
    // Clean must bear being repeated.
    CCreature::Clean();
}

void CCreature::SetId(const CObjectId& id) {
    CGameObject::SetId(id);
    // The focus and the trigger list keep their own copies of the id, which would go on naming the
    // old owner if only the base were told.
    m_cFocus->m_idOwner = id;
    m_pTriggerList->m_oidOwner = id;
}

void CCreature::Init() {
    constexpr int DebugColumn = 6, DebugRow = 6;
    constexpr float DebugSeconds = 3;

    CGameObject::Init();
    DeleteModels();
    m_pCombatAnimation.reset();
    // Has to come before the scene's speed is read, because it sets the time factor to 1. In a
    // scene at half speed the factor then becomes 0.5.
    ResetCommonState(*this);
    // Whoever comes while scripts have slowed the scene moves like those who are there.
    if (const CArea* area = ActiveArea())
        m_fTimeFactor = area->GetScene()->GetSceneSpeed();
    SetFlag(GameObjectFlag::Untargetable, false);
    SetFlag(GameObjectFlag::AnimationHold, false);
    m_nRoom = NoRoom;

    ZypPostString("Setting Min Health", DebugColumn, DebugRow, DebugSeconds);
    m_nMinimumHealth = 0;
    m_nAppearance = -1;
    m_nHeadType = -1;
    m_nAppearanceBeforeTransform = 0;
    m_fPersonalSpace = UsualPersonalSpace;
    m_bHexGrid = true;

    m_nExtraAnimModFlags = 0;
    m_nAnimGroupsBlockedToggle = 0;
    m_nPauseType = UsualPauseType;
    // A million seconds lies far above RunEndsAfter, so a new creature doesn't count as having
    // just run.
    m_fTimeSinceLocomotion = NeverRan;
    m_fLocomotionTime = 0;
    m_fSpeed = m_fStrafe = m_fSpeedRatio = 0;

    m_nChargeGlowCounter = 1;
    m_nCurrentStyleIndex = -1;
    m_bTemporaryStyle = false;
    // These three keep to this creature and are made afresh, so a repeated Init frees the earlier
    // ones.
    m_pCombatAI = std::make_unique<CCombatAI>(*this);
    m_pKnockbackInfo = std::make_unique<CKnockbackInfo>(*this);
    m_pRingOutInfo = std::make_unique<CRingOutInfo>(*this);
}

void CCreature::Clean() {
    CGameObject::Clean();
    CCrustEffect::DestroyAllEffects(GetId());
    // A creature that was deleted during its deactivation animation still has its models.
    DeleteModels();
    m_pCombatAnimation.reset();
    m_pDefaultSoundCue.reset();
    DeleteReplayModelAnimState();
    ResetCommonState(*this);

    // From here until the next Init these are null.
    m_pCombatAI.reset();
    m_pKnockbackInfo.reset();
    m_pRingOutInfo.reset();
    m_cStatusList.ClearAllStatuses();
    m_lstStyles.clear();

    // Init doesn't set the fields from here down itself. The next user of the slot relies on Clean
    // for them, so a new field of this kind needs its reset here.
    m_fHealth = 0;
    m_nPendingStyle = 0;
    m_bAlwaysPacking = false;
    m_nPowerUpWaitFrames = 0;
    m_bDisableCombatAIEngine = false;
    m_bDisableCombatAI = false;
    m_bUseDefaultDeath = true;
    m_bPlotGiver = false;
    m_nOverrideBody = 0;
    m_nOverrideHead = 0;
    m_nMaterialOverride = 0;
}

void CCreature::CreateStaticCResObject() {
    // Reads m_cTemplateResRef, which must be set by then, and replaces any earlier template.
    m_pTemplate = std::make_unique<CResCreature>(m_cTemplateResRef);
}

CAnimBase* CCreature::GetAnimBase() {
    // Null while the creature has no models. The creature keeps ownership.
    return m_pAnimBase.get();
}
