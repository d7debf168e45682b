/*
 * Holds items on the ground from the moment they fall until they are taken or run out. Init takes
 * the items over and sorts the pile into ordinary items or a power-up, Activate then builds the
 * model, and Update does the rest in each step until it gives false. Ordinary items wait without
 * limit, while a power-up ages, drifts to the player and goes by itself. Once a pile has been
 * picked up, m_fSecondsLeft counts the rest of its animation instead of its lifetime.
 */
#include "game/world/things/CGroundPile.h"

#include "engine/animation/AnimRun.h"
#include "game/Game.h"
#include "game/animation/CAnimBase.h"
#include "game/animation/CMoveData.h"
#include "game/animation/CMovementSystem.h"
#include "game/campaign/CCampaign.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "game/world/SavedFields.h"
#include "game/world/ground/FlatGeometry.h"

namespace {

constexpr const char* UsualModel = "IW_groundpile";
constexpr float UsualPowerUpSeconds = 20;
constexpr float PlayerReach = 0.8f;
// A power-up mostly falls at the player's feet, and must be seen before it is gone.
constexpr float SecondsToBeSeen = 1;
// One this near to the player comes to him, at that speed.
constexpr float AttractionRange = 2.5f;
constexpr float AttractionSpeed = 4;

} // namespace

TableRow PowerUpOfItem(int item) {
    return {RulesTable::PowerUps, TableRow(RulesTable::Items, item).Int(ItemColumn::Row, -1)};
}

CGroundPile::CGroundPile() = default;
CGroundPile::~CGroundPile() = default;

void CGroundPile::Init(CGameObject_Inventory* items, const Vector& position, const Vector& orientation) {
    // The source is left empty, so the items exist in one place only.
    m_cInventory.m_slots = std::exchange(items->m_slots, {});
    m_vPosition = position;
    m_vOrientation = orientation;
    Classify();
}

void CGroundPile::Init(int item, int count, const Vector& position, const Vector& orientation) {
    CGameObject_Inventory items;
    // An unknown item gives an empty pile, which Activate passes over and which Update reports as
    // gone at once. The count is clamped because a slot holds it in eight bits.
    if (TableRow(RulesTable::Items, item).Exists())
        items.AddItem(static_cast<uint16_t>(item),
                      static_cast<uint8_t>(std::clamp<int>(count, 0, CInventorySlot::Unlimited)), 1);
    Init(&items, position, orientation);
}

// Only a pile that holds nothing else is a power-up, which others may take and which goes by itself.
void CGroundPile::Classify() {
    const CInventorySlot* only = m_cInventory.GetCount() == 1 ? m_cInventory.GetSlot(0) : nullptr;
    m_bAvailable = m_cInventory.GetCount() > 0;
    if (!only || only->GetType() != ItemType::PowerUp)
        return;
    const TableRow powerUp = PowerUpOfItem(only->m_nItem);
    m_eKind = Kind::PowerUp;
    m_bUseableByNPC = powerUp.Int("UseableByNPC");
    m_fSecondsLeft = powerUp.Float("Lifetime", UsualPowerUpSeconds);
    m_fSecondsToBeSeen = SecondsToBeSeen;
}

void CGroundPile::Activate() {
    const CArea* area = ActiveArea();
    if (!area || !m_bAvailable)
        return;
    // What falls beside the ground, as from a foe who is thrown off a ledge, must stay within reach.
    area->ComputeSafeLocation(m_vPosition, WorldLimit, nullptr, 0, &m_vPosition);
    // An available pile has at least one item, so slot 0 exists. The first item alone decides the
    // look of the whole pile.
    const CExoString own =
        TableRow(RulesTable::Items, m_cInventory.GetSlot(0)->m_nItem).Text(ItemColumn::Model);
    m_pModel = std::make_unique<CAnimBase>(ModelKind::Placeable);
    m_pModel->LoadModel(own.IsEmpty() ? CResRef(UsualModel) : CResRef(own));
    m_pModel->SetPositionFar(m_vPosition);
    m_pModel->SetOrientationFar(m_vOrientation);
    // During a cutscene the model is made but stays out of the scene until UnHide is called.
    if (!Campaign()->IsInCutscene())
        UnHide();
}

void CGroundPile::Hide() {
    m_bShown = false;
    if (m_pModel)
        m_pModel->AttachToScene(nullptr);
}

void CGroundPile::UnHide() {
    // A pile that was picked up must not come back into view, nor must one already shown start its
    // animation again.
    if (!m_bAvailable || !m_pModel || m_bShown)
        return;
    m_bShown = true;
    m_pModel->AttachToScene(ActiveArea()->GetScene());
    Play("default", 0);
}

// Gives the animation's length in seconds.
float CGroundPile::Play(const char* animation, int flags) {
    CZypObject* model = m_pModel ? m_pModel->GetModel() : nullptr;
    float length = 0;
    if (model && model->GetAnimationInfo(animation, &length, nullptr))
        model->PlayAnimation(animation, 1, flags, 0, DefaultTransition, nullptr);
    return length;
}

bool CGroundPile::Update(float seconds) {
    // Time counts only while the pile is in view, so a cutscene doesn't use up the second in which
    // a power-up is to be seen.
    if (m_bShown)
        m_fSecondsToBeSeen -= seconds;
    // Creatures look for piles only during a fight, and what the last foe drops lies there after it.
    if (m_bShown && Player() && magnitude(Player()->GetPosition() - m_vPosition) < PlayerReach)
        PickUp(Player());
    const bool isPowerUp = m_eKind == Kind::PowerUp;
    // Ordinary items stay until they are taken, and a hidden power-up doesn't age. Past this point
    // are shown power-ups and piles that have been picked up or are empty.
    if (m_bAvailable && (!isPowerUp || !m_bShown))
        return true;
    if (m_bAvailable && m_fSecondsToBeSeen <= 0)
        DriftToPlayer(seconds);
    m_fSecondsLeft -= seconds;
    return m_fSecondsLeft > 0;
}

void CGroundPile::DriftToPlayer(float seconds) {
    const CPlayerCreature* player = Player();
    if (!player || player->IsDeadOrDying() || seconds <= 0 ||
        magnitude(player->GetPosition() - m_vPosition) > AttractionRange)
        return;
    CMoveDataGroundPile move(this);
    move.m_oidObject = player->GetId(); // He isn't in its way.
    move.m_fTimeStep = seconds;
    // The height is left out, so the pile moves along the ground. With a step of 0.05 seconds it
    // aims to cover 0.2 units.
    move.SetDesiredVelocity(normalize(Flat(player->GetPosition() - m_vPosition)) * AttractionSpeed);
    CMovementSystem::Move(move);
}

void CGroundPile::PickUp(CCreature* creature) {
    // Ordinary items have no time to be seen, so the player can take them at once. A transformed
    // creature can take power-ups but nothing else.
    if (!m_bAvailable || creature->IsDeadOrDying() || (creature->IsPlayer() && m_fSecondsToBeSeen > 0) ||
        (creature->GetStatus(Status::Transformed) && m_eKind != Kind::PowerUp))
        return;
    // Cleared before the items are handed over, so the pile can't be picked up a second time.
    m_bAvailable = m_bShown = false;
    // Without such an animation the length is 0, and the next count in Update reports the pile as
    // gone.
    m_fSecondsLeft = Play("pickedup", AnimFlag::PlayOnce);
    for (const CInventorySlot& slot : std::exchange(m_cInventory.m_slots, {}))
        creature->AcquireItem(slot.m_nItem, slot.m_nCount, false);
}

void CGroundPile::SetPositionFar(const Vector& position) {
    m_vPosition = position;
    if (m_pModel)
        m_pModel->SetPositionFar(position);
}

void CGroundPile::Save(SavedFields& fields) const {
    CGameObject_Positional{.m_vPosition = m_vPosition, .m_vOrientation = m_vOrientation}.Save(fields);
    m_cInventory.Save(fields);
}

void CGroundPile::Load(const SavedFields& fields) {
    CGameObject_Positional place;
    place.Load(fields);
    CGameObject_Inventory items;
    items.Load(fields);
    // Kind and times aren't saved. Init works them out again from the items, so a loaded power-up
    // has its full lifetime.
    Init(&items, place.m_vPosition, place.m_vOrientation);
}
