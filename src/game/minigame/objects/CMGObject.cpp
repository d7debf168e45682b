/*
 * Gives a flying minigame object its model, life cycle, damage and collision tests. Spawn loads
 * and places the model, sets the numbers and calls Activate; after that m_eState decides what
 * Update, TakeDamage and the animation callbacks may do. A fatal hit leads from TakeDamage into
 * Die, and the end of the "die" animation then leads to Deactivate. The weapon hooks and callback
 * handles belong to the current model, so DeleteModel drops them before it frees it.
 */
#include "game/minigame/objects/CMGObject.h"

#include "core/base/CExoDebug.h"
#include "engine/animation/AnimRun.h"
#include "engine/objects/CZypPart.h"
#include "engine/objects/Gob.h"
#include "game/minigame/CMiniGame.h"
#include "platform/text/Ascii.h"
#include "sound/CExoSound.h"

#include <algorithm>

namespace {

int EnumPrimWeapHooks(CZypPart* part) {
    return StartsWithIgnoringCase(part->Name(), "WeapHook_prim");
}

int EnumSecWeapHooks(CZypPart* part) {
    return std::string_view(part->Name()).starts_with("WeapHook_sec");
}

// Orders hooks by the number in the last two characters of their names, so "WeapHook_prim02"
// counts as 2 and comes before "WeapHook_prim10". A name that ends in no digits counts as 0.
bool CompZypPart(const CZypPart* first, const CZypPart* second) {
    const auto number = [](const CZypPart* part) { return std::atoi(CExoString(part->Name()).Right(2).CStr()); };
    return number(first) < number(second);
}

std::vector<CZypPart*> SortedParts(CZypObject& model, int (*accept)(CZypPart*)) {
    List<CZypPart*> found;
    model.EnumParts(accept, &found);
    std::vector<CZypPart*> parts(found.begin(), found.end());
    std::ranges::stable_sort(parts, CompZypPart);
    return parts;
}

} // namespace

CMGObject::~CMGObject() {
    DeleteModel();
}

bool CMGObject::Spawn(const CExoString& model, const Vector& position, float speed, int hitPoints,
                      int collisionDamage, MGSide side, CMGElement element) {
    constexpr float Instant = 0.000001f;
    if (!LoadModel(model))
        return false;
    SetPosition(position);
    m_pModel->AnimateExternal(Instant);

    m_fSpeed = speed;
    m_vDirection = {};
    m_nHitPoints = hitPoints;
    m_nDamageTaken = 0;
    m_nCollisionDamage = collisionDamage;
    m_eSide = side;
    m_eElement = element;
    Activate();

    Vector min, max;
    m_pModel->GetLooseBoundingBox(min, max);
    m_fRadius = magnitude(max - min) / 2;
    // Die is what starts this cue, so an object that is used again may still be sounding its last
    // death.
    m_Cue.Stop(true);
    return true;
}

bool CMGObject::LoadModel(const CExoString& name) {
    DeleteModel();
    if (!name.IsEmpty())
        m_pModel.reset(NewCZypObject(name.CStr(), ""));
    m_ModelResRef = m_pModel ? name : CExoString();
    if (!m_pModel)
        return false;
    // Collision parts only follow a model that is posed, which one out of view otherwise isn't.
    m_pModel->SetForceAnimate(true);
    m_collisionTree.BuildUnknown(static_cast<Gob*>(m_pModel.get()), false);
    // The order must match CMGWeaponId, whose values index this array in GetHooks.
    m_hooks = {SortedParts(*m_pModel, EnumPrimWeapHooks), SortedParts(*m_pModel, EnumSecWeapHooks)};
    return true;
}

void CMGObject::DeleteModel() {
    m_eState = MGSTATE_INACTIVE;
    // Deregister calls into the model while a handle is set, so both handles must go before the
    // model does. Without a model they are null, which lets this run on an object that never
    // loaded one.
    Deregister(m_hDeathCallback);
    Deregister(m_hSpawnCallback);
    m_hooks = {};
    m_nFlashFrames = 0;
    m_pModel.reset();
}

void CMGObject::Deregister(StringCallBack*& handle) {
    if (handle)
        m_pModel->DeregisterStringCallback(std::exchange(handle, nullptr));
}

void CMGObject::Activate() {
    m_pModel->AttachToScene(&g_pMiniGame->GetScene(), AttachFlag::All);
    // The death callback lasts as long as the model, so an object that is activated again with the
    // same model mustn't register it twice.
    if (!m_hDeathCallback)
        m_hDeathCallback = m_pModel->RegisterStringCallBack(DoneDie, "donedie", this, UsualCallbackNumber, true);
    Deregister(m_hSpawnCallback);
    if (PlayOnce("spawn"))
        m_hSpawnCallback =
            m_pModel->RegisterStringCallBack(DoneSpawn, "donespawn", this, UsualCallbackNumber, true);
    else
        PlayLoop("pause");
    m_nDamageStage = 0;
    m_eState = MGSTATE_SPAWNED;
}

void CMGObject::Deactivate() {
    if (std::exchange(m_eState, MGSTATE_INACTIVE) == MGSTATE_INACTIVE)
        return;
    m_pModel->AttachToScene(nullptr, AttachFlag::All);
    if (m_bDeleteModel)
        DeleteModel();
}

void CMGObject::DoneSpawn(CZypObject*, const char*, void* object, void*) {
    auto& self = *static_cast<CMGObject*>(object);
    if (self.IsAlive() && !self.PlayLoop("pause"))
        self.Kill();
}

void CMGObject::DoneDie(CZypObject*, const char*, void* object, void*) {
    auto& self = *static_cast<CMGObject*>(object);
    // The siege engine stays in the dying state with its model in the scene, which is what leaves
    // the wreck.
    if (self.m_eState == MGSTATE_DYING && self.m_ModelResRef != CResRef(SiegeModel))
        self.Deactivate();
}

void CMGObject::Update(float) {
    if (!IsAlive())
        return;
    // An object that is still only spawned may be off the screen, because it hasn't arrived yet;
    // one that has been seen and leaves is finished.
    if (IsOnScreen())
        m_eState = MGSTATE_ONSCREEN;
    else if (m_eState == MGSTATE_ONSCREEN)
        return Deactivate();
    UpdateFlash();
}

bool CMGObject::TakeDamage(int damage) {
    if (!IsAlive() || m_nHitPoints == Indestructible)
        return false;
    // KillDamage is 2^30, and added to damage of the same size it would overflow an int, so the
    // sum is formed in double.
    m_nDamageTaken = FloatToInt(static_cast<double>(m_nDamageTaken) + damage);
    if (m_nDamageTaken >= m_nHitPoints) {
        Die();
        return true;
    }
    if ((!IsProjectile() || IsShield()) && m_ModelResRef != CResRef(SpiritModel))
        Flash();
    // With 100 hit points, damage that rises from 10 to 80 goes from stage 0 to 3 and plays
    // "damage03" alone.
    if (const int stage = GetDamageStage(); std::exchange(m_nDamageStage, stage) != stage)
        PlayOnce(DamageAnimation(stage).CStr());
    return false;
}

void CMGObject::Die() {
    m_Cue.Stop(true);
    g_pExoSound->Play3DCue(&m_Cue, m_sDeathSound, GetPosition());
    Deregister(m_hSpawnCallback);
    m_eState = MGSTATE_DYING;
    if (m_ModelResRef == CResRef(SiegeModel)) {
        PlayOnce("die", SiegeDeathSpeed);
        return;
    }
    // Update stops counting flashes once the object is dying, so a flash in progress has to end
    // here.
    m_pModel->DeleteLocalMaterial();
    // Without the animation no "donedie" would come to finish the object.
    if (!PlayOnce("die"))
        Deactivate();
}

int CMGObject::GetDamageStage() const {
    constexpr int64_t Stages = 4;
    // Damage of 49 out of 100 gives 196 / 100, which is stage 1, and 50 gives 2. The 64-bit
    // product can't overflow, and objects without positive hit points, such as indestructible
    // ones, stay at 0.
    return m_nHitPoints > 0 ? static_cast<int>(Stages * std::max(m_nDamageTaken, 0) / m_nHitPoints) : 0;
}

void CMGObject::Flash() {
    m_nFlashFrames = 2;
    m_pModel->SetLocalMaterial(FlashMaterial);
}

void CMGObject::UpdateFlash() {
    if (m_nFlashFrames > 0 && --m_nFlashFrames == 0)
        m_pModel->DeleteLocalMaterial();
}

bool CMGObject::PlayOnce(const char* animation, float speed) {
    return m_pModel &&
           m_pModel->PlayAnimation(animation, speed, AnimFlag::PlayOnce, 0, DefaultTransition, nullptr);
}

bool CMGObject::PlayLoop(const char* animation) {
    return m_pModel && m_pModel->PlayAnimation(animation, 1, 0, 0, DefaultTransition, nullptr);
}

CMGProjectile* CMGObject::Fire(int weapon, CMGWeaponId set, size_t hook) {
    if (weapon == NoRow)
        return nullptr;
    CMGProjectile* shot = g_pMiniGame->SpawnWeapon(weapon, GetWeaponHook(set, hook), m_eSide, m_eElement);
    PlayOnce(set == CMGWeaponId::Primary ? "Fire_prim" : "fire_sec");
    return shot;
}

Vector CMGObject::GetWeaponHook(CMGWeaponId set, size_t index) const {
    // The index is a place in the sorted list, not the number in the name: with hooks 01 and 02,
    // index 0 is 01.
    if (index >= GetHooks(set).size())
        return GetPosition();
    Vector position;
    Quaternion orientation;
    GetHooks(set)[index]->GetWorld(position, orientation);
    return position;
}

Vector CMGObject::GetPosition() const {
    if (m_pModel)
        return m_pModel->GetPosition();
    CExoDebug::Warning(__LINE__, __FILE__, "CMGObject::GetPosition(): The model for this CMGObject is NULL.");
    return {};
}

Vector CMGObject::Scrolled(float dt) {
    return yaxis * (g_pMiniGame->m_fScrollSpeed * dt);
}

bool CMGObject::IsOnScreen() const {
    return g_pMiniGame->InScreen(GetPosition(), m_fRadius);
}

bool CMGObject::InRange(const CMGObject& other) const {
    return magnitude(GetPosition() - other.GetPosition()) < m_fRadius + other.m_fRadius;
}

// The tree points into the model, so it counts only while there is one.
bool CMGObject::Touches(CMGObject& other) {
    return m_pModel && other.m_pModel && m_collisionTree.AttackViciously(other.m_collisionTree, 0) != 0;
}

bool CMGObject::TouchesSphere(const Vector& centre, float radius) {
    return m_pModel && m_collisionTree.AttackSphereViciously(centre, radius) != 0;
}
