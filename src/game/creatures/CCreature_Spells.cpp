/*
 * Queues, carries out and finishes a creature's spell casts. AddCastSpellActions puts a cast into
 * the action queue, AIActionCastSpell takes it out again when its turn comes, and CastSpell does
 * the work. There the spell's row decides between a projectile, which brings the effect later, and
 * a strike that resolves within the call. Both ways share one Cast record, so the values of a cast
 * stay together.
 */
#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/combat/hits/MoveEffects.h"
#include "game/combat/projectiles/CProjectile.h"
#include "game/combat/styles/CStyleTreeStorage.h"
#include "game/creatures/CCreature.h"
#include "game/creatures/CreatureCrust.h"
#include "game/world/CObjectStorage.h"

namespace {

// One cast as the helpers see it. A cast from the action queue has NoStyle, a move of -1 and a
// rangeScale of 1, which leaves the range of the row as it is.
struct Cast {
    TableRow spell;
    CObjectId target;
    int style;
    int move;
    float rangeScale;
};

// A spell that flies out of its victim can't start from behind a block.
void BreakVictimsBlock(const CCreature& caster, const Cast& cast) {
    CCreature* victim = FindCreature(cast.target);
    // The block is broken only if the animation of the caster's move counts as unblockable;
    // against other moves the victim keeps it.
    if (victim && victim->GetStatus(Status::Blocking) &&
        IsUnblockable(caster, StyleAnimation(cast.style, cast.move)))
        victim->BreakBlock();
}

void LaunchProjectile(const CCreature& caster, const Cast& cast) {
    CProjectile* projectile = Objects().CreateDynamicProjectile();
    if (!projectile)
        return;
    // Only these local ids are swapped. The cast keeps the victim as its target, which is how
    // BreakVictimsBlock still finds him when the projectile flies from him to the caster.
    CObjectId source = caster.GetId(), target = cast.target;
    if (cast.spell.Int("SwapSourceAndTarget") > 0) {
        std::swap(source, target);
        BreakVictimsBlock(caster, cast);
    }
    projectile->m_oidSource = source;
    projectile->m_oidDesiredTarget = target;
    projectile->m_nMoveStyle = cast.style;
    projectile->m_nMoveAnimation = cast.move;
    projectile->m_nSpellId = cast.spell.Index();
    // A Range of 10 with a rangeScale of 1.5 gives 15. A projectile whose behaviors can't be
    // resolved is deleted again, or it would stay in the object storage without ever being
    // activated.
    if (projectile->ResolveBehaviors(cast.spell.Int("Projectile"), source, target, cast.spell.Float("Speed"),
                                     cast.spell.Float("Range") * cast.rangeScale))
        projectile->Activate();
    else
        Objects().DeleteGameObject(projectile->GetId());
}

void StrikeAtOnce(CCreature& caster, const Cast& cast) {
    // The impact script asks for these.
    caster.m_pAI->m_nLastSpellId = cast.spell.Index();
    caster.m_pAI->m_oidLastSpellTarget = cast.target;
    if (CGameObject* target = FindObject(cast.target); target && target->GetCGameObject_Positional())
        caster.m_pAI->m_vLastSpellTarget = target->GetPosition();
    caster.RunScript(cast.spell.Text("ImpactScript"));
    caster.ResolveCastSpellEffects(cast.spell.Index(), cast.target, cast.move, cast.style);
}

} // namespace

bool CCreature::AddCastSpellActions(int spell, CObjectId target, uint8_t flag) {
    // Both must stand in the same area, and the caster must be commandable. Nothing is queued
    // otherwise.
    const CCreature* victim = FindCreature(target);
    if (!victim || !GetArea() || victim->GetArea() != GetArea() || !m_pAI->m_bCommandable)
        return false;
    // Spell and target become parameters 0 and 1, the places AIActionCastSpell reads. The position
    // is the victim's at the time of queueing.
    m_pAI->AddAction(ActionId::CastSpell, LastActionGroup, spell, target, victim->GetPosition(),
                     int32_t{flag});
    return true;
}

ActionResult CCreature::AIActionCastSpell(CAIActionNode& node) {
    enum { Spell, Target };
    const CObjectId target = node.GetObjectID(Target);
    if (IsDeadOrDying() || !target.IsValid())
        return ACTION_FAILED;
    m_pAI->SetLockOrientationToObject(target);
    // A valid id may outlive its object, so the target is looked up again when the action runs.
    if (!FindObject(target))
        return ACTION_FAILED;
    CastSpell(node.GetInteger(Spell), target, NoStyle, -1, 1);
    return ACTION_COMPLETE;
}

void CCreature::CastSpell(int spell, CObjectId target, int style, int move, float rangeScale) {
    const Cast cast{{RulesTable::Spells, spell}, target, style, move, rangeScale};
    if (cast.spell.Int("Projectile") != 0)
        LaunchProjectile(*this, cast);
    else
        StrikeAtOnce(*this, cast);

    // A row without a positive crust shows none, and m_nCastCrust then keeps its former value.
    if (const int crust = cast.spell.Int("CastVFXCrust"); crust > 0) {
        CCrustEffect::Create(crust, GetId(), EffectLodability::UsuallyLodable,
                             CCrustEffect::DurationOfAnimation);
        m_nCastCrust = crust;
    }
    // A cast uses up some of a temporary style, whichever way the spell went.
    if (m_bTemporaryStyle)
        DecrementTemporaryStyleDuration();
}

void CCreature::RemoveSlamVisualEffect() {
    const int crust = IsLarge() ? CreatureCrust::LargeSlam : CreatureCrust::Slam;
    if (CreatureCrust::IsRunning(crust, GetId()))
        CreatureCrust::Finish(crust, GetId());
}
