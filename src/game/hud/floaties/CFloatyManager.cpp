/*
 * Builds descriptions of floaties from the rules table and hands them to one of two storages: one
 * for floaties that nobody follows up, one for those that can be killed by id. PurgeAllMemory
 * makes and drops both storages together, so it has to run once before anything can be shown;
 * while they are null, adding and updating do nothing. The reasons for hiding are kept here as
 * bits, and the storages are told only whether any is left. Both draw their free ids from the same
 * counter.
 */
#include "game/hud/floaties/CFloatyManager.h"

#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/app/CGameOptions.h"
#include "game/app/CVorTlkTable.h"
#include "game/campaign/CCampaign.h"
#include "game/hud/floaties/CFloatyStorage.h"
#include "game/player/CPlayerCreature.h"
#include "platform/win32/runtime/Runtime.h"

namespace {

// The object's gender goes to the talk table with the string's number; without an object it is
// male.
CExoString TextAbout(const CGameObject* object, int strRef) {
    return App().m_pTalkTable->GetSimpleString(strRef, true, object ? object->GetGender() : Gender::Male);
}

} // namespace

std::unique_ptr<CFloatyStorage> CFloatyManager::m_FireAndForget;
std::unique_ptr<CFloatyStorage> CFloatyManager::m_Managed;

// New storages start out visible, so the reasons for hiding must be cleared with them. The id
// counter runs on, so that a free id kept from before the purge is not soon given to another
// floaty.
void CFloatyManager::PurgeAllMemory(bool forGood) {
    m_FireAndForget = forGood ? nullptr : std::make_unique<CFloatyStorage>();
    m_Managed = forGood ? nullptr : std::make_unique<CFloatyStorage>();
    m_cHideAllElementsReasons = 0;
}

void CFloatyManager::Update() {
    // One check serves for both, as they are made and dropped together.
    if (!m_Managed)
        return;
    m_FireAndForget->Update();
    m_Managed->Update();
}

void CFloatyManager::ShowAllElements(bool show, FloatyHiding reason) {
    const auto bits = static_cast<uint32_t>(reason);
    // Each reason is lifted by itself: with Cutscene (2) and Store (4) set the value is 6, and
    // showing again for Store leaves 2, so the floaties stay hidden.
    m_cHideAllElementsReasons = show ? m_cHideAllElementsReasons & ~bits : m_cHideAllElementsReasons | bits;
    if (!m_Managed)
        return;
    m_FireAndForget->SetVisible(m_cHideAllElementsReasons == 0);
    m_Managed->SetVisible(m_cHideAllElementsReasons == 0);
}

uint32_t CFloatyManager::TakeId(const CFloatyConfigBase& config) {
    return config.m_nUniqueID != 0 ? config.m_nUniqueID : m_nNextAvailableID++;
}

void CFloatyManager::AddElementFireAndForget(CFloatyConfigBase& config) {
    if (m_FireAndForget)
        m_FireAndForget->Add(config, TakeId(config));
}

uint32_t CFloatyManager::AddElementManaged(CFloatyConfigBase& config) {
    // CFloatyLabel takes only a negative duration as endless; a 0 left as it is would give a life
    // of one microsecond.
    if (config.m_fDuration <= 0) {
        config.m_fDuration = -1;
        config.m_bTimed = false;
    }
    // The id is returned even if the storage refuses the floaty. For a unique id that the object
    // has already, it is then the id of the floaty that stands there.
    config.m_nAssignedID = TakeId(config);
    if (m_Managed)
        m_Managed->Add(config, config.m_nAssignedID);
    return config.m_nAssignedID;
}

void CFloatyManager::KillElementManaged(uint32_t id, CObjectId object) {
    if (m_Managed)
        m_Managed->Remove(id, object);
}

CFloatyStorageElement* CFloatyManager::GetElementManaged(CObjectId object) {
    return m_Managed ? m_Managed->Get(object) : nullptr;
}

CFloatyText CFloatyManager::CreateFloatyText(CGameObject* object, int row, const CExoString& text) {
    constexpr int RandomSteps = 100;
    const TableRow look(RulesTable::Floaties, row);
    CFloatyText config;
    config.m_oidObject = object ? object->GetId() : CObjectId();
    config.m_sText = text;
    config.m_fStartHeight = look.Float("StartHeight");
    config.m_fEndHeight = look.Float("EndHeight");
    // Adds 0.00 to 0.99 to the end height, so that texts of the same row can rise to different
    // heights: a random 137 gives 37, and so 0.37.
    if (look.Int("Randomize") > 0)
        config.m_fEndHeight += static_cast<float>(rand_wincompatible() % RandomSteps) / RandomSteps;
    // A negative number would become a huge id when made unsigned. As 0 it takes a free id
    // instead.
    config.m_nUniqueID = std::max(look.Int("UniqueID"), 0);
    config.m_vColor = {look.Float("ColorR"), look.Float("ColorG"), look.Float("ColorB")};
    config.UseFanX(look.Int("Fan") != 0);
    config.m_sImage = look.Text("Image");
    config.m_fDuration =
        look.Float(Campaign() && Campaign()->IsInCutscene() ? "DurationWidescreen" : "Duration");
    config.m_bTimed = true;
    return config;
}

uint32_t CFloatyManager::CreateFloatyTextManaged(CGameObject* object, int row, const CExoString& text) {
    CFloatyText config = CreateFloatyText(object, row, text);
    return AddElementManaged(config);
}

uint32_t CFloatyManager::CreateFloatyTextManaged(CGameObject* object, int row, int strRef) {
    return CreateFloatyTextManaged(object, row, TextAbout(object, strRef));
}

void CFloatyManager::CreateFloatyTextFireAndForget(CGameObject* object, int row, const CExoString& text) {
    CFloatyText config = CreateFloatyText(object, row, text);
    AddElementFireAndForget(config);
}

void CFloatyManager::CreateFloatyTextFireAndForget(CGameObject* object, int row, int strRef) {
    CreateFloatyTextFireAndForget(object, row, TextAbout(object, strRef));
}

void CFloatyManager::ShowImmunity(CGameObject* object) {
    constexpr int ImmunityRow = 17;
    constexpr int NoEffectText = 116743;
    CreateFloatyTextFireAndForget(object, ImmunityRow, NoEffectText);
}

// Texts that involve the player pass before the other tests, so a neutral target in combat hides
// only what others do to it. A mode that is neither PlayerAndFollower nor CombatArea leaves just
// the player's own.
bool CFloatyManager::ResolveFloatyDisplayed(CObjectId target, CObjectId source) {
    const FloatyMode mode = Options().m_eFloatyMode;
    CCreature* creature = FindCreature(target);
    CPlayerCreature* player = Player();
    if (mode == FloatyMode::Off || !creature || !player)
        return false;
    if (target == player->GetId() || source == player->GetId())
        return true;
    if (creature->GetIsNeutral() && creature->IsInCombatMode())
        return false;
    if (mode == FloatyMode::PlayerAndFollower) {
        const CObjectId follower = player->GetCurrentHenchmenObjectId();
        // Without a follower the id is the invalid one, which would otherwise match a source that
        // is invalid too.
        return follower != CObjectId::INVALID_OID && (target == follower || source == follower);
    }
    return mode == FloatyMode::CombatArea && CGameObject::SameCombatArea(target, player->GetId());
}
