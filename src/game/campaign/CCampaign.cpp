// The campaign's life, its areas and the tags of their objects.

#include "game/campaign/CCampaign.h"

#include "engine/FrameGlobals.h"
#include "engine/scene/CZypCamera.h"
#include "engine/scene/CZypScene.h"
#include "game/Game.h"
#include "game/animation/CCutsceneStuntModelManager.h"
#include "game/app/CAppBase.h"
#include "game/app/CGameOptions.h"
#include "game/campaign/CampaignParts.h"
#include "game/campaign/advice/CTutorial.h"
#include "game/conversation/Speech.h"
#include "game/effects/visual/CCrustEffect.h"
#include "game/hud/CManagerVorlings.h"
#include "game/minigame/CMiniGame.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "game/world/CObjectStorage.h"
#include "game/world/TableRow.h"

#include <algorithm>

namespace {

// An object's id has eight bits for its area.
constexpr size_t MostAreas = 256;
constexpr size_t HistoryLength = 100;
constexpr float DeathDelay = 3; // seconds

} // namespace

CCampaign::CCampaign()
    : m_nMinDifficulty(Options().GetCombatDifficulty())
    , m_pScene(NewCZypScene("scene"))
    , m_pCamera(NewCZypCamera("camera"))
    , m_pTutorial(std::make_unique<CTutorial>())
    , m_pCutscene(std::make_unique<Cutscene>())
    , m_pFXStates(std::make_unique<SceneValues>())
    , m_nLoadedAt(RealTimer().GetSnapshotTime()) {
    // The scene is declared before the camera, so it is built first and destroyed after it.
    m_pCamera->AttachToScene(m_pScene.get(), AttachFlag::All);
}

// Defined here because the owned types are only declared in the header, and deleting them needs
// their full definitions.
CCampaign::~CCampaign() = default;

CArea* CCampaign::GetActiveArea() const {
    return ActiveArea();
}

void CCampaign::Update() {
    if (CArea* area = ActiveArea()) {
        area->Update();
        if (m_pPlayer->IsUpdateable())
            m_pPlayer->Update();
    }
    // The countdown is cleared before the panel opens, so it fires once. A player who is alive
    // again by then gets no panel.
    if (m_deathCountdown && (*m_deathCountdown -= DeltaT) <= 0) {
        m_deathCountdown.reset();
        if (m_pPlayer && m_pPlayer->IsDeadOrDying())
            Gui().NewPanel(Panel::PlayerDeath);
    }
}

void CCampaign::UpdateCamera() {
    if (m_pMiniGame)
        m_pMiniGame->Update();
    UpdateCutscene();
}

void CCampaign::StartPlayerIsDeadTimer() {
    // A further call while the countdown runs doesn't start it afresh.
    if (!m_deathCountdown)
        m_deathCountdown = DeathDelay;
}

// --- Areas.

int CCampaign::GetAreaNumberByTag(const CExoString& tag) const {
    const auto area = std::ranges::find(m_areas, tag.LowerCase(), &KnownArea::tag);
    // An area's number is its index in m_areas, so reordering or erasing entries would change what
    // stored numbers mean.
    return tag.IsEmpty() || area == m_areas.end() ? None : static_cast<int>(area - m_areas.begin());
}

// Gives the area's number, or -1 when there is no room for it.
int CCampaign::AddArea(const CExoString& tag) {
    // A new area goes to the end and leaves the earlier numbers alone. The limit keeps numbers
    // within 0 to 255, which fit the eight bits of an object's id.
    if (!tag.IsEmpty() && GetAreaNumberByTag(tag) == None && m_areas.size() < MostAreas)
        m_areas.push_back({tag.LowerCase()});
    return GetAreaNumberByTag(tag);
}

void CCampaign::AddWorldMapAreas() {
    constexpr int TagColumn = 1;
    for (int row = 0; row < RowCount(RulesTable::WorldMap); ++row)
        AddArea(TableRow(RulesTable::WorldMap, row).Text(TagColumn));
}

uint16_t CCampaign::GetAreaStateByTag(const CExoString& tag) const {
    constexpr uint16_t NoTag = 0xFFFF;
    if (tag.IsEmpty())
        return NoTag;
    const int area = GetAreaNumberByTag(tag);
    return area == None ? 0 : m_areas[area].state;
}

void CCampaign::SetAreaStateByTag(const CExoString& tag, uint16_t state) {
    // An unknown area is ignored here, whereas SetHintsUsedByTag adds it.
    if (const int area = GetAreaNumberByTag(tag); area != None)
        m_areas[area].state = state;
}

int CCampaign::GetHintsUsedByTag(const CExoString& tag) const {
    const int area = GetAreaNumberByTag(tag);
    return area == None ? 0 : m_areas[area].hintsUsed;
}

void CCampaign::SetHintsUsedByTag(const CExoString& tag, int count) {
    if (const int area = AddArea(tag); area != None)
        m_areas[area].hintsUsed = count;
}

void CCampaign::SetPendingNewArea(const CExoString& area, const CExoString& waypoint) {
    // A later request replaces one that is still waiting.
    if (m_pPlayer && !m_pPlayer->IsDeadOrDying())
        m_pendingArea = AreaDestination{area.LowerCase(), waypoint.LowerCase()};
}

std::optional<AreaDestination> CCampaign::TakePendingNewArea() {
    // Empties the request as it hands it out, so one journey is not made twice.
    return std::exchange(m_pendingArea, std::nullopt);
}

// The order matters. What refers to the cut-scene's owner and the player's place in the area is
// undone while the objects still exist; then the area's objects go, then the player, and last the
// lookup that names them by id.
void CCampaign::DeactivateCurrentArea() {
    UnloadAnimatedCamera();
    m_pCutscene->input.reset();
    if (m_pStuntModels)
        m_pStuntModels->Clean(GetCutsceneObject());
    if (m_pPlayer && m_pPlayer->IsActive())
        m_pPlayer->Deactivate(0);
    CCrustEffect::Clean();
    Objects().UnloadArea();
    if (m_pPlayer)
        m_pPlayer->Clean();
    m_pPlayer.reset();
    // The objects may have left crusts as they went.
    CCrustEffect::Clean();
    m_tags.clear();
    m_nActiveArea = None;
}

// --- Objects.

void CCampaign::AddObjectToTagLookup(const CExoString& tag, CObjectId id, unsigned) {
    if (tag.IsEmpty() || !id.IsValid())
        return;
    TaggedObject entry{tag.LowerCase(), id};
    // The binary search needs m_tags sorted by lower-case tag. Inserting at the end of the equal
    // range keeps that order and puts later arrivals behind earlier ones: a new "b" among a, b, b,
    // c lands just before c. The same pair of tag and id is not added twice.
    const auto same = std::ranges::equal_range(m_tags, entry.tag, std::less(), &TaggedObject::tag);
    if (std::ranges::find(same, id, &TaggedObject::id) == same.end())
        m_tags.insert(same.end(), std::move(entry));
}

void CCampaign::RemoveObjectFromTagLookup(CObjectId id) {
    // Goes through the whole list, since it is sorted by tag and not by id. The rest keep their
    // order.
    std::erase_if(m_tags, [id](const TaggedObject& entry) { return entry.id == id; });
}

CObjectId CCampaign::FindObjectInTagLookup(const CExoString& tag, unsigned n, ObjectType type) const {
    const CExoString wanted = tag.LowerCase();
    for (const TaggedObject& entry :
         std::ranges::equal_range(m_tags, wanted, std::less(), &TaggedObject::tag))
        if ((type == ObjectType{} || entry.id.GetType() == type) && FindObject(entry.id) && n-- == 0)
            return entry.id;
    return {};
}

CCreature* CCampaign::GetTotalCreature(int index) const {
    // Static creatures come before dynamic ones, so the index of a dynamic creature depends on how
    // many static ones there are. As above, the index drops only for a slot that gives an object.
    for (const bool isStatic : {true, false})
        for (unsigned slot = 0; slot < Objects().GetListSize(ObjectType::Creature, isStatic); ++slot)
            if (CGameObject* object = Objects().GetSlot(ObjectType::Creature, slot, isStatic);
                object && index-- == 0)
                return object->AsCCreature();
    return nullptr;
}

// --- Conversations.

void CCampaign::AddConversationString(const CExoLocString& speaker, const CExoLocString& text,
                                      const CResRef& sound) {
    // The oldest line makes room, so the history never grows past HistoryLength here.
    if (m_history.size() >= HistoryLength)
        m_history.erase(m_history.begin());
    m_history.push_back({speaker, text, sound});
}

void CCampaign::StopLastConversationVO(int) {
    Speech::Stop();
}

// --- The player's record.

uint64_t CCampaign::GetPlayedTime() const {
    // The time stored from earlier sessions plus what has passed since this campaign was made.
    return m_nStoredPlayedTime + (RealTimer().GetSnapshotTime() - m_nLoadedAt);
}

void CCampaign::GetFormattedPlayedTime(int* hours, int* minutes, int* seconds) const {
    // The clock counts microseconds. 3,725,000,000 of them are 3725 seconds, which gives 1 hour, 2
    // minutes and 5 seconds. Hours are not wrapped into days.
    const uint64_t total = GetPlayedTime() / 1'000'000;
    *hours = static_cast<int>(total / 3600);
    *minutes = static_cast<int>(total / 60 % 60);
    *seconds = static_cast<int>(total % 60);
}

void CCampaign::OnDifficultyChange(uint32_t difficulty) {
    // Keeps the lowest difficulty that was set, so raising it again later doesn't lift the record.
    m_nMinDifficulty = std::min(m_nMinDifficulty, difficulty);
}
