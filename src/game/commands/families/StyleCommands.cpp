// Fighting styles, and the moves that scripts make creatures perform.

#include "core/base/CExoDebug.h"
#include "game/Game.h"
#include "game/app/Editions.h"
#include "game/campaign/CCampaign.h"
#include "game/combat/CCombat.h"
#include "game/combat/ai/CCombatAI.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/combat/moves/CCombatStyles.h"
#include "game/combat/moves/CCutsceneMoveSystem.h"
#include "game/combat/styles/CStyleDescriptor.h"
#include "game/commands/families/Families.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/CPanelCombatStyleSelector1.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/TableRow.h"

namespace {

// --- Styles

// How a script asks for a quick slot. From FromSlot on, the number tells at which slot the search begins.
namespace QuickSlot {
// Any and FromSlot both begin the search at slot 0, since the caller subtracts FromSlot and raises
// negative results to 0. So 1 and 2 start at slot 0, 3 at slot 1, and so on.
enum : int32_t { None = 0, Any = 1, FromSlot = 2 };
}

// Whatever was in the slot is overwritten. The slot is used as an index without a check, so
// callers must pass 0 to SlotCount - 1. The icons are set up after the change so that they show
// it, and if there is no selector the mapping alone changes.
void MapStyle(CPlayerCreature& player, int style, int slot) {
    player.m_cStyleMapping.m_nStyles[slot] = style;
    if (CPanelCombatStyleSelector1* cross = Gui().m_pStyleSelector)
        cross->SetupIcons();
}

// The search goes round, and ends where it began when no slot is empty.
int FirstEmptySlot(const CStyleMapping& mapping, int from) {
    // The remainder makes the search wrap: from the last slot it goes on to slot 0. When each slot
    // is taken the starting slot is returned, and the caller then replaces the style that was
    // there. The start must not be negative, or the remainder could be too.
    for (int step = 0; step < CStyleMapping::SlotCount; ++step)
        if (const int slot = (from + step) % CStyleMapping::SlotCount;
            mapping.m_nStyles[slot] == CStyleMapping::Empty)
            return slot;
    return from;
}

// A temporary style is no reward.
void Announce(CPlayerCreature& player, int style) {
    // A style without a group counts as lasting and is announced; one whose group has a duration
    // other than 0 is not. A style that already waits in the list isn't added again.
    // ExecuteCommandShowAmuletGui empties this list.
    const CStyleGroup* group = FindStyleGroup(style);
    std::vector<uint32_t>& pending = player.m_lstRewardStyles;
    if (!Kiosk && (!group || group->m_nDuration == 0) &&
        std::ranges::count(pending, static_cast<uint32_t>(style)) == 0)
        pending.push_back(static_cast<uint32_t>(style));
}

void ExecuteCommandAddCombatStyle(CCreature* creature, int32_t style, int32_t, std::optional<int32_t> quickSlot,
                                  std::optional<bool> announce) {
    if (!creature || style < 0)
        return;
    // Any creature can learn the style. The announcement and the quick slot that follow concern
    // the player alone, so other creatures are done after this step.
    creature->AddStyle(style);
    CPlayerCreature* player = creature->AsCPlayerCreature();
    if (!player)
        return;
    // Leaving out the argument means that the style is announced. A script has to pass false to
    // add it silently.
    if (announce.value_or(true))
        Announce(*player, style);
    // An empty optional compares as less than any number, so the first test fails for it and the
    // value is not read. The highest accepted number is FromSlot + SlotCount - 1, which starts at
    // the last slot. None and larger numbers leave the mapping alone.
    if (quickSlot >= QuickSlot::Any && *quickSlot < QuickSlot::FromSlot + CStyleMapping::SlotCount)
        MapStyle(*player, style,
                 FirstEmptySlot(player->m_cStyleMapping, std::max(*quickSlot - QuickSlot::FromSlot, 0)));
}

void ExecuteCommandRemoveCombatStyle(CCreature* creature, int32_t style) {
    // The test for combat comes first, so during a fight the style stays and a warning is logged,
    // whichever style was named. A null creature or a negative style is passed over without one.
    if (creature && creature->IsInCombatMode())
        CExoDebug::Warning(__LINE__, __FILE__,
                           "Can not remove temporary style from a creature while it is in combat");
    else if (creature && style >= 0)
        creature->RemoveStyle(style);
}

void ExecuteCommandAddCombatStylePoints(CCreature* creature, int32_t points) {
    if (CPlayerCreature* player = creature ? creature->AsCPlayerCreature() : nullptr) {
        int32_t& available = player->m_cStyleMapping.m_nAvailablePoints;
        // The sum is formed in double, which holds the sum of two 32-bit numbers exactly. In plain
        // int, 2147483647 + 1 would overflow. Negative points reduce what is available.
        available = FloatToInt(static_cast<double>(available) + points);
    }
}

// Null when the creature doesn't know the style.
CStyleDescriptor* FindKnownStyle(const CCreature* creature, int style) {
    // A null creature and a negative style are sorted out before the lookup, so callers may pass
    // script arguments straight in. The pointer still belongs to the creature's list and must not
    // be kept beyond the life of that entry.
    const int index = creature && style >= 0 ? creature->GetStyleIndex(style) : -1;
    return index >= 0 ? creature->m_lstStyles[index].get() : nullptr;
}

void ExecuteCommandApplyStyleAdvanceLine(CCreature* creature, int32_t style, int32_t row) {
    if (CStyleDescriptor* known = FindKnownStyle(creature, style)) {
        // The row is applied first and the weapon definition loaded afterwards, so the load works
        // on the advanced style.
        creature->ApplyStyleLevelUpRow(known, row);
        known->LoadWeaponDefinition();
    }
    // An active creature in a fight has its weapons equipped again. This step doesn't depend on
    // whether the style was found.
    if (creature && creature->IsActive() && creature->IsInCombatMode())
        creature->EquipWeapons(false);
}

int32_t ExecuteCommandGetCombatStyleLevel(CCreature* creature, int32_t style) {
    const CStyleDescriptor* known = FindKnownStyle(creature, style);
    return known ? known->m_nStyleLevel : 0;
}

int32_t ExecuteCommandGetCurrentStyle(CCreature* creature) {
    // The current style is asked for when the creature has at least one. A null creature or an
    // empty list gives 0, not CCreature::NoStyle as in ExecuteCommandGetStyle.
    return creature && !creature->m_lstStyles.empty() ? creature->GetCurrentStyle() : 0;
}

void ExecuteCommandSetCurrentStyle(CCreature* creature, int32_t style, std::optional<int32_t> switchFlag) {
    // The style is cut to 16 bits, so -1 would be passed on as 65535. An omitted flag counts as 1.
    if (creature)
        creature->StartStyleSwitch(static_cast<uint16_t>(style), false, switchFlag.value_or(1));
}

bool ExecuteCommandGetHasStyle(CCreature* creature, int32_t style) {
    return FindKnownStyle(creature, style) != nullptr;
}

int32_t ExecuteCommandGetNumberOfStyles(CCreature* creature) {
    return creature ? creature->GetNumValidStyles() : 0;
}

int32_t ExecuteCommandGetStyle(CCreature* creature, int32_t index) {
    return creature ? creature->GetStyle(index) : CCreature::NoStyle;
}

int32_t ExecuteCommandGetStyleType(int32_t style) {
    const CStyleGroup* group = FindStyleGroup(style);
    return group ? group->m_nType : -1;
}

int32_t ExecuteCommandGetStyleOfHarmonicCombo(CCreature* creature) {
    // The status flag holds a style number here rather than a yes or no, and so it is returned as
    // it is.
    return creature ? static_cast<int32_t>(creature->GetStatusFlag(Status::HarmonicCombo))
                    : CCreature::NoStyle;
}

void ExecuteCommandLockCurrentStyle(bool locked) {
    if (Player())
        Player()->SetStatus(Status::StyleLocked, locked);
}

void ExecuteCommandSetStayTransformed(CCreature* creature, bool on) {
    if (creature)
        creature->SetStatus(Status::StayTransformed, on);
}

void ExecuteCommandMapStyleToQuickBar(int32_t style, int32_t slot) {
    // FindKnownStyle gives null for a missing player, so this one condition also covers the
    // dereference below. Unlike adding a style, this puts it in exactly the slot named, with no
    // search for an empty one.
    if (slot >= 0 && slot < CStyleMapping::SlotCount && FindKnownStyle(Player(), style))
        MapStyle(*Player(), style, slot);
}

void ExecuteCommandSetCombatStyleShoutOverride(int32_t value) {
    if (Campaign())
        Campaign()->m_nStyleShoutOverride = value;
}

// --- Combat animations

CCombatAnimation* AnimationOf(const CCreature* creature) {
    // Null stands for a missing creature as well as for one without combat animations. A result
    // that isn't null therefore proves that the creature exists, which the functions below rely
    // on. The creature keeps ownership.
    return creature ? creature->m_pCombatAnimation.get() : nullptr;
}

// The three kinds of hit reaction share one element kind, and a reaction to a block becomes a held
// one. A move type not named here is queued as an ordinary Move.
ElementKind KindOf(MoveType type) {
    switch (type) {
    case MoveType::Death:
        return ElementKind::Death;
    case MoveType::LightReaction:
    case MoveType::HeavyReaction:
    case MoveType::OtherReaction:
        return ElementKind::HitReaction;
    case MoveType::Block:
        return ElementKind::Block;
    case MoveType::BlockReaction:
        return ElementKind::HeldReaction;
    case MoveType::Knockback:
        return ElementKind::Knockback;
    case MoveType::GetUp:
        return ElementKind::GetUp;
    case MoveType::Evasion:
        return ElementKind::Evasion;
    default:
        return ElementKind::Move;
    }
}

// A move that the style doesn't have is refused before anything changes.
bool ExecuteCommandPlayCombatAnimation(CCreature* creature, bool byRow, int32_t move, bool keepQueue,
                                       int32_t repeat) {
    constexpr int32_t WithoutEnd = -1;
    CCombatAnimation* animation = AnimationOf(creature);
    if (!animation || !creature->IsInCombatMode())
        return false;
    const int style = creature->GetCurrentStyle();
    // The meaning of move depends on byRow: it is either a line of the style's moves or an index
    // of an animation. For an unknown index StyleAnimation returns a reference to a shared default
    // entry, so a missing animation is recognised by its address, not by its contents.
    const CAnimMoveStorage& row = StyleAnimation(style, move);
    if (byRow ? !FindStyleMove(style, move) : &row == &g_GetMoveByIndexDefaultMove)
        return false;

    // Without keepQueue, both the count of scripted frames and the running animations are cleared,
    // so the new move starts from nothing.
    if (!keepQueue) {
        creature->m_nScriptedAnimationFrames = 0;
        animation->Reset();
    }
    // A move given by its line goes through the combat styles. In that case repeat has no effect.
    if (byRow) {
        Combat().m_pCombatStyles->ExecuteMoveByLineNumber(move, creature);
        return true;
    }
    *creature->m_cScriptedAnimation = animation->MakeElement(move, KindOf(row.m_nMoveType));
    // Values from -1 upward are kept, with -1 for an animation without end. Anything lower, such
    // as -5, becomes 0.
    creature->m_nScriptedAnimationFrames = repeat >= WithoutEnd ? repeat : 0;
    animation->QueueCombatAnimation(*creature->m_cScriptedAnimation);
    return true;
}

void ExecuteCommandClearCombatAnimations(CCreature* creature) {
    CCombatAnimation* animation = AnimationOf(creature);
    if (!animation)
        return;
    // The count goes back to 0 along with the reset, so no scripted animation is left marked as
    // running.
    creature->m_nScriptedAnimationFrames = 0;
    animation->ResetExcludingMeta(true);
}

int32_t ExecuteCommandGetOverrideCombatStance(CCreature* creature) {
    return AnimationOf(creature) ? AnimationOf(creature)->GetOverrideCombatStance() : 0;
}

void ExecuteCommandSetOverrideCombatStance(CCreature* creature, int32_t stance) {
    CCombatAnimation* animation = AnimationOf(creature);
    // The exchange stores the new stance and yields the old one within the condition. Going from 3
    // to 3 plays nothing, and going from 3 to -1 stores the value but plays nothing either. A
    // change to a stance of 0 or more plays the ready animation.
    if (animation && std::exchange(animation->m_nOverrideStance, stance) != stance && stance >= 0)
        animation->PlayReadyAnimation();
}

// --- Staged moves

enum class Staging { InTurn, AtOnce };

// The attacker must have a combat AI and a combat animation, as both are dereferenced at once. The
// caller makes sure of the animation.
void BreakOffMove(CCreature& attacker) {
    attacker.m_pCombatAI->StopBlocking();
    CCombatAnimation& animation = *attacker.m_pCombatAnimation;
    // This is worked out before the reset, so the removal below goes by the state in which the
    // creature was found.
    const bool isStaged = attacker.m_nCutsceneMove != CCreature::NoCutsceneMove;
    // A creature that is neither staged nor playing an animation keeps its pose, and the reset and
    // the ready animation are skipped.
    if (isStaged || animation.IsAnimationPlaying()) {
        animation.SoftReset();
        animation.PlayReadyAnimation();
    }
    if (isStaged)
        Combat().m_pCutsceneMoveSystem->RemoveCutsceneMove(attacker.m_nCutsceneMove, true, false);
}

// Scripts declare a result, which tells nothing.
template <Staging When>
int32_t ExecuteCommandPerformStyleMove(CCreature* attacker, CCreature* defender, int32_t moveRow,
                                       int32_t reaction, int32_t effectRow, int32_t effectValue,
                                       float effectTime, int32_t moveDataRow) {
    enum MoveDataColumn { WalksUp = 1, DefenderKeepsTarget = 2 };
    // A missing attacker, one without combat animations or one that is dead or dying gets no move.
    // The defender isn't tested here.
    if (!AnimationOf(attacker) || attacker->IsDeadOrDying())
        return 0;
    // When is fixed for each of the two registered variants. The old move has to be broken off
    // before the new one is added, or the removal would work on a list that already holds it.
    if (When == Staging::AtOnce)
        BreakOffMove(*attacker);

    CCutsceneMoveSystem& moves = *Combat().m_pCutsceneMoveSystem;
    const TableRow data(RulesTable::MoveData, moveDataRow);
    moves.AddNewCutsceneMove(attacker, defender, moveRow, reaction, effectRow, effectValue, effectTime,
                             data.Int(WalksUp, 1), data.Int(DefenderKeepsTarget, 1));
    if (When == Staging::AtOnce) {
        // The move just added is taken to be the last in the list. With three moves listed, index
        // 2 runs now, ahead of the two that were waiting.
        moves.ExecuteNextCutsceneMove(moves.GetCount() - 1, true);
    } else if (moves.GetCount() == 1) {
        // In turn, a move is started from here if it is the only one. With others before it, it
        // stays in the list and nothing is started.
        moves.CleanCreatures();
        moves.ExecuteNextCutsceneMove(0, true);
    }
    return 0;
}

// --- Staged steps

// The kind of step toward this direction that needs the least turning.
MoveKind StepToward(const Vector& direction, const Vector& facing) {
    // Both vectors must have length 1, so that the dot product is the cosine of the angle between
    // them. A value of 0.7 is about 45 degrees, which splits the circle into four nearly equal
    // parts. Facing (1, 0), the direction (0.8, 0.6) gives 0.8 and so Closer, (-1, 0) gives Away,
    // and (0, 1) gives 0 with a positive cross product, so Left.
    constexpr float AlongTheFacing = 0.7f;
    if (const float ahead = dot(facing, direction); std::abs(ahead) > AlongTheFacing)
        return ahead > 0 ? MoveKind::Closer : MoveKind::Away;
    return cross_z(facing, direction) < 0 ? MoveKind::Right : MoveKind::Left;
}

// The facing with which such a step goes in this direction.
Vector FacingForStep(MoveKind step, const Vector& direction) {
    // This is the counterpart of StepToward. To go toward (0, 1) with a step to the left the
    // creature must face (1, 0), and with a step to the right (-1, 0). The results have the length
    // of the direction, so it should be normalized.
    switch (step) {
    case MoveKind::Closer:
        return direction;
    case MoveKind::Away:
        return -direction;
    case MoveKind::Left:
        return {direction.y, -direction.x, 0};
    case MoveKind::Right:
        return {-direction.y, direction.x, 0};
    default:
        return xaxis;
    }
}

void ExecuteCommandCombatMoveCreature(CCreature* creature, CGameObject* target, MoveKind step, float distance,
                                      std::optional<SpeedKind> speed, std::optional<Vector> point) {
    if (!AnimationOf(creature) || !creature->IsInCombatMode())
        return;
    // A creature other than the player is moved when at least one of its two AI switches is off.
    // While its AI is in charge, the command is ignored.
    if (!creature->IsPlayer() && !creature->m_bDisableCombatAIEngine && !creature->m_bDisableCombatAI)
        return;

    CCombatAI& ai = *creature->m_pCombatAI;
    ai.SetCreatureVariables(target ? target->GetId() : CObjectId());
    // Movement and animation still under way are cleared before the new step is set up, so nothing
    // of them mixes with it.
    if (ai.GetIsMoving(true))
        ai.CleanMovementVariables();
    if (creature->m_pCombatAnimation->IsAnimationPlaying())
        creature->m_pCombatAnimation->Reset();

    // The zero vector counts the same as no point at all, so the origin of the area can't be given
    // as a destination.
    if (point.value_or(Vector{}) == Vector{}) {
        // This relies on the order of MoveKind, in which Right is the last of the four plain
        // steps. Kinds beyond it become Closer when there is no point to aim for.
        if (step > MoveKind::Right)
            step = MoveKind::Closer;
        if (target && target->AsCCreature())
            creature->ReorientToCombatTarget(target, true, false);
    } else {
        Vector way = *point - creature->GetPosition();
        // Height is left out, so that slopes affect neither the facing nor the length of the step.
        way.z = 0;
        // A kind below Closer leaves the choice to StepToward, which picks the step that suits the
        // present facing. A kind that the script did name is kept, and the creature is turned to
        // fit it.
        if (step < MoveKind::Closer)
            step = StepToward(normalize(way), creature->GetOrientation());
        const Vector facing = FacingForStep(step, normalize(way));
        creature->SetOrientation(facing, true);
        creature->SetOrientationFar(facing);
        ai.m_bOwnFacing = true;
        // The distance from the script is replaced by the way to the point. From (1, 1) to (4, 5)
        // the way is (3, 4), so the step covers 5.
        distance = magnitude(way);
    }

    // The step counts as staged from the start, or a creature that likes to roll would do that instead.
    creature->m_bCutsceneMove = true;
    // The queue is emptied before the step is given, since doing so afterwards could remove the
    // step itself.
    ai.m_pQueue->CleanCombatQueue();
    if (step == MoveKind::Closer)
        ai.MoveCloser(distance);
    else if (step == MoveKind::Away)
        ai.MoveAway(distance);
    else
        ai.Rotate(distance, step == MoveKind::Left);
    // An omitted speed is set to Automatic, so the speed of an earlier step doesn't carry over.
    ai.m_nSpeedKind = speed.value_or(SpeedKind::Automatic);
}

} // namespace

void AddStyleCommands(CommandTable& table) {
    table.Add(870, ExecuteCommandAddCombatStyle);
    table.Add(78, ExecuteCommandRemoveCombatStyle);
    table.Add(871, ExecuteCommandAddCombatStylePoints);
    table.Add(989, ExecuteCommandApplyStyleAdvanceLine);
    table.Add(138, ExecuteCommandGetCombatStyleLevel);
    table.Add(708, ExecuteCommandGetCurrentStyle);
    table.Add(709, ExecuteCommandSetCurrentStyle);
    table.Add(499, ExecuteCommandGetHasStyle);
    table.Add(500, ExecuteCommandGetNumberOfStyles);
    table.Add(501, ExecuteCommandGetStyle);
    table.Add(1036, ExecuteCommandGetStyleType);
    table.Add(318, ExecuteCommandGetStyleOfHarmonicCombo);
    table.Add(1003, ExecuteCommandLockCurrentStyle);
    table.Add(1051, ExecuteCommandSetStayTransformed);
    table.Add(924, ExecuteCommandMapStyleToQuickBar);
    table.Add(954, ExecuteCommandSetCombatStyleShoutOverride);

    table.Add(940, ExecuteCommandPlayCombatAnimation);
    table.Add(148, ExecuteCommandClearCombatAnimations);
    // Both numbers use the same template. Under 980 a move waits for those before it, and under
    // 991 it breaks off what the attacker is doing.
    table.Add(980, ExecuteCommandPerformStyleMove<Staging::InTurn>);
    table.Add(991, ExecuteCommandPerformStyleMove<Staging::AtOnce>);
    table.Add(1010, ExecuteCommandCombatMoveCreature);
    table.Add(1004, ExecuteCommandGetOverrideCombatStance);
    table.Add(1005, ExecuteCommandSetOverrideCombatStance);
}
