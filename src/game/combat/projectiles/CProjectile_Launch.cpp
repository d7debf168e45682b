// Building a projectile's model and flight from its row of the table.

#include "core/resources/CExoResMan.h"
#include "engine/animation/AnimRun.h"
#include "engine/objects/Gob.h"
#include "game/Game.h"
#include "game/animation/CAnimBaseHead.h"
#include "game/combat/projectiles/CAnimBaseProjectile.h"
#include "game/combat/projectiles/CProjectile.h"
#include "game/combat/projectiles/CProjectileBehaviorBolt.h"
#include "game/combat/projectiles/CProjectileBehaviorHoming.h"
#include "game/combat/styles/CStyleTreeStorage.h"
#include "game/creatures/CCreature.h"
#include "game/world/CArea.h"
#include "game/world/TableRow.h"
#include "game/world/ground/FlatGeometry.h"

namespace {

// The columns "Type" and "TypeNoTarget" hold these numbers.
enum class Flight { Bolt = 1, Homing = 2, Spiralling = 3, Beam = 4, ChainBeam = 5 };

constexpr uint32_t MostHeldImages = 3;
// A shot is aimed at a target only within 30 degrees of the facing, and a bolt only from some distance.
constexpr float CosineOfLargestAim = 0.8660254f;
constexpr float NearestAimedSquared = 6;
constexpr Vector ChestOffset{0, 0, 1.3f};

CExoString HookName(const TableRow& projectile, const char* column) {
    return TableRow(RulesTable::CreatureHooks, projectile.Int(column)).Text("Hook");
}

// The creature's own position where its model lacks the part.
Vector HookPosition(const CCreature& creature, const CExoString& hook) {
    Vector position;
    Quaternion orientation;
    Gob* model = creature.GetBodyModel();
    return model && model->GetPartPosition(hook.CStr(), &position, &orientation) ? position
                                                                                 : creature.GetPosition();
}

// The ways that a shot can take: straight at the target, or ahead at the target's height.
struct Aim {
    Aim(const Vector& facing, const std::optional<Vector>& toTarget)
        : direct(toTarget ? normalize(*toTarget) : Flat(normalize(facing)))
        , ahead(Flat(normalize(facing)) + zaxis * direct.z) {}

    Vector WithinAngle() const { return dot(direct, ahead) >= CosineOfLargestAim ? direct : ahead; }

    Vector direct;
    Vector ahead;
};

} // namespace

bool CProjectile::ResolveBehaviors(int row, CObjectId source, CObjectId target, float speed, float range) {
    m_oidSource = source;
    if (!HoldStyleImage())
        return false;
    BuildModel(row);

    CCreature* shooter = FindCreature(source);
    if (!shooter || !shooter->m_pAnimBase)
        return true;
    SetPositionFar(GetSpawnPoint(*shooter));

    switch (const auto flight = static_cast<Flight>(Row().Int(target.IsValid() ? "Type" : "TypeNoTarget"))) {
    case Flight::Bolt:
        return LaunchAimedBolt(*shooter, FindCreature(target), speed, range);
    case Flight::Beam:
    case Flight::ChainBeam:
        LaunchBeam(*shooter, FindCreature(target), flight == Flight::ChainBeam, speed, range);
        break;
    case Flight::Homing:
    case Flight::Spiralling:
        LaunchHoming(target, flight == Flight::Spiralling, speed);
        break;
    }
    return true;
}

bool CProjectile::ResolveBehaviorsNonCreatureOwner(int row, CObjectId owner, const Vector& start,
                                                   CObjectId target, float speed, float range) {
    m_oidSource = owner;
    BuildModel(row);
    SetPositionFar(start);

    const CGameObject* shooter = FindObject(owner);
    if (!shooter || static_cast<Flight>(Row().Int("TypeNoTarget")) != Flight::Bolt)
        return true;
    const CGameObject* victim = FindObject(target);
    const Vector direction = victim ? normalize(victim->GetPosition() + ChestOffset - start)
                                    : Flat(normalize(shooter->GetOrientation()));
    LaunchBolt(direction, false, speed, range);
    SetOrientation(direction);
    return true;
}

// The style's models stay loaded while the projectile flies, even when its source switches to another style.
bool CProjectile::HoldStyleImage() {
    const CStyleGroup* style = FindStyleGroup(m_nMoveStyle);
    if (!style || !m_sHeldImage.IsEmpty())
        return true;
    m_sHeldImage = StyleImagePath(style->m_refStyleImage);
    if (!g_pExoResMan->AddFakeResourceReference(m_sHeldImage))
        m_sHeldImage = {};
    return g_pExoResMan->GetImagesWithFakeReferences() <= MostHeldImages;
}

void CProjectile::ReleaseStyleImage() {
    if (!m_sHeldImage.IsEmpty())
        g_pExoResMan->RemoveFakeResourceReference(std::exchange(m_sHeldImage, {}));
}

void CProjectile::LoadAnimBase(const CResRef& model) {
    m_pAnimBase = std::make_unique<CAnimBaseProjectile>();
    if (model.IsValid())
        m_pAnimBase->LoadModel(model);
}

void CProjectile::BuildModel(int row) {
    m_nProjectileRow = row;
    LoadAnimBase(CResRef(Row().Text("Model")));
    m_pAnimBase->AttachToScene(ActiveArea()->GetScene());
    if (Gob* model = GetModel()) {
        // The projectile waits for its last animation, which must also end where nobody sees it.
        model->SetForceAnimate(true);
        model->PlayAnimation("travel01", 1, 0, 0, DefaultTransition, nullptr);
    }
}

Vector CProjectile::GetSpawnPoint(CCreature& source) const {
    return HookPosition(source, HookName(Row(), "SpawnPoint"));
}

bool CProjectile::LaunchAimedBolt(CCreature& source, CCreature* target, float speed, float range) {
    std::optional<Vector> toTarget;
    if (target) {
        const CExoString hook = Row().Int("TargetPoint") > 0 ? HookName(Row(), "TargetPoint") : CExoString();
        if (!hook.IsEmpty() && !target->GetBodyModel())
            return false;
        toTarget = (hook.IsEmpty() ? target->GetPosition() : HookPosition(*target, hook)) - GetPosition();
    }

    const Aim aim(source.IsPlayer() ? source.m_pAnimBase->GetOrientation() : source.GetOrientation(),
                  toTarget);
    const bool near =
        target && magnitudesqr(target->GetPosition() - source.GetPosition()) < NearestAimedSquared;
    LaunchBolt(IsCutsceneRunning() ? aim.direct : near ? aim.ahead : aim.WithinAngle(), false, speed, range);
    SetOrientation(aim.WithinAngle());
    return true;
}

void CProjectile::LaunchBeam(CCreature& source, CCreature* target, bool chain, float speed, float range) {
    const Aim aim(source.GetOrientation(),
                  target ? std::optional(target->GetPosition() - source.GetPosition()) : std::nullopt);
    LaunchBolt(aim.WithinAngle(), chain, speed, range);
    SetOrientation(aim.WithinAngle());
    AttachBeam(source);
}

void CProjectile::LaunchBolt(const Vector& direction, bool chain, float speed, float range) {
    m_sSoundName = Row().Text("Sound");
    if (chain)
        m_pBehavior =
            std::make_unique<CProjectileBehaviorChain>(*this, GetPosition(), direction, speed, range);
    else
        m_pBehavior =
            std::make_unique<CProjectileBehaviorBolt>(*this, GetPosition(), direction, speed, range);
}

void CProjectile::AttachBeam(CCreature& source) {
    if (!GetModel() || !source.GetBodyModel())
        return;
    m_pBeam.reset(NewCZypObject(Row().Text("BeamModel").CStr(), "beam"));
    if (!m_pBeam)
        return;
    m_pBeam->AttachToObject(source.GetBodyModel(), HookName(Row(), "SpawnPoint").CStr(), AttachKind::Plain,
                            AttachFlag::All);
    m_pBeam->ReattachReference(GetModel(), GetModel()->GetModelName());
}

void CProjectile::LaunchHoming(CObjectId target, bool spiralling, float speed) {
    const CExoString hook = HookName(Row(), "TargetPoint");
    if (spiralling)
        m_pBehavior =
            std::make_unique<CProjectileBehaviorHomingZot>(*this, GetPosition(), speed, target, hook);
    else
        m_pBehavior = std::make_unique<CProjectileBehaviorHoming>(*this, GetPosition(), speed, target, hook);
}
