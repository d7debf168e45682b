// Making, applying and removing effects.

#include "core/base/CExoDebug.h"
#include "core/base/FormatText.h"
#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/campaign/CCampaign.h"
#include "game/commands/CScriptLocation.h"
#include "game/commands/families/Families.h"
#include "game/creatures/CCreature.h"
#include "game/effects/CGameEffect.h"
#include "game/effects/CGameObject_Effects.h"
#include "game/effects/EffectRow.h"
#include "game/effects/visual/CCrustEffect.h"
#include "game/effects/visual/CGameObject_VisualEffects.h"
#include "game/world/CArea.h"
#include "game/world/TableRow.h"
#include "game/world/ground/WalkMeshFile.h"

namespace {

using Effect = std::unique_ptr<CGameEffect>;

// Gives null both for a missing object and for one that can't hold effects, so callers need a
// single test.
CGameObject_Effects* EffectsOf(CGameObject* object) {
    return object ? object->GetCGameObject_Effects() : nullptr;
}

// --- Making effects

Effect EmptyEffect() {
    // Also the answer where a script must get an effect and there is none to give, as at the end
    // of a walk in ExecuteCommandGetEffect().
    return std::make_unique<CGameEffect>(CGameEffect::NewId);
}

// Takes the effect over and hands it back, so that makers can be nested. The class bits are added
// with OR, and the other bits of the subtype stay.
Effect WithBothClasses(Effect effect) {
    effect->m_nSubtype |= CGameEffect::SubtypeClassMask;
    return effect;
}

// Records the id of the script's own object without asking whether that object exists, where
// OfType() asks first.
Effect MadeBySelf(const CommandCall& call, Effect effect) {
    effect->SetCreator(call.SelfId());
    return effect;
}

// A table that lacks the row gives an effect that does nothing.
Effect FromTable(int row, int32_t value = 0) {
    if (Effect effect = CCampaign::Create2DAEffect(row, value))
        return effect;
    // The warning is all that happens: the result is never null, and WithAmount(),
    // WithBothClasses() and MadeBySelf() rely on that when they use it untested.
    CExoDebug::Warning(__LINE__, __FILE__, FormatText("The table of effects has no row %d", row).CStr());
    return EmptyEffect();
}

// The row is made with a value of 0 and the amount is written afterwards, over whatever the row
// put in integer 0. ExecuteCommandEffectModBase() instead hands its amount to the row as the
// value.
Effect WithAmount(int row, int32_t amount) {
    Effect effect = FromTable(row);
    effect->SetInteger(0, amount);
    return effect;
}

// Builds an effect without the table, from a type and two integers. An ability command with
// ability 2 and amount 4 puts 2 in integer 0 and 4 in integer 1. A command with one number leaves
// integer 1 at 0.
Effect OfType(const CommandCall& call, EffectType type, int32_t first, int32_t second = 0) {
    Effect effect = WithBothClasses(EmptyEffect());
    effect->m_nType = type;
    effect->SetInteger(0, first);
    effect->SetInteger(1, second);
    // A script can run without an object of its own, and then the creator stays as the constructor
    // left it.
    if (call.Self())
        effect->SetCreator(call.SelfId());
    return effect;
}

// Gives null, unlike FromTable(), which falls back on an empty effect. The warning goes first, so
// the complaint is out even if the assertion stops the program.
Effect Failure(const char* complaint) {
    CExoDebug::Warning(__LINE__, __FILE__, complaint);
    CExoDebug::Assert(__LINE__, __FILE__, complaint);
    return nullptr;
}

// The type is a template argument, so one body serves both the increase and the decrease.
template <EffectType Type>
Effect ExecuteCommandEffectAbility(CommandCall& call, int32_t ability, int32_t amount) {
    return OfType(call, Type, ability, amount);
}

// A script that passes anything but the amount alone ends here.
template <EffectType Type>
Effect ExecuteCommandEffectMovementSpeed(CommandCall& call, std::optional<int32_t> amount,
                                         std::optional<int32_t> surplus) {
    // What counts is whether an argument was given, not its value: an amount of 0 is accepted, and
    // a surplus of 0 is still a surplus.
    if (amount && !surplus)
        return OfType(call, Type, *amount);
    call.Fail(CommandError::CannotPop);
    return nullptr;
}

// Counts the whole tree, links included: a null is 0, a plain effect is 1, and a link of two plain
// effects is 1 + 1 + 1 = 3.
int CountEffects(const CGameEffect* effect) {
    return effect ? 1 + CountEffects(effect->GetFirstLinked()) + CountEffects(effect->GetSecondLinked()) : 0;
}

// Links hold copies, so a script that keeps linking an effect to itself would soon fill the memory.
Effect ExecuteCommandEffectLinkEffects(CommandCall& call, Effect first, Effect second) {
    constexpr int MostLinked = 100;
    // The new link itself isn't counted, so two trees of 50 pass and make one of 101, which can't
    // be linked again. An effect linked to itself over and over grows from 1 to 3, 7, 15, 31 and
    // 63. The next try counts 63 + 63 = 126 and is refused.
    if (CountEffects(first.get()) + CountEffects(second.get()) > MostLinked)
        return Failure("ExecuteCommandEffectLinkEffects(): Too many effects are linked!");
    Effect link = MadeBySelf(call, WithBothClasses(EmptyEffect()));
    link->m_nType = EFFECT_LINK;
    // Both parts now belong to the link, and first and second must not be used after this. The
    // count has to be taken before it.
    link->SetLinked(std::move(first), std::move(second));
    // Has to follow SetLinked(), which puts the parts in place.
    link->UpdateLinked();
    return link;
}

// The row is fixed when the command is registered, so the script passes only the amount. It ends
// up in integer 0.
template <int Row>
Effect ExecuteCommandEffectModStat(CommandCall& call, int32_t amount) {
    return MadeBySelf(call, WithBothClasses(WithAmount(Row, amount)));
}

// Differs from ExecuteCommandEffectModStat() in one point: it doesn't make the script's object the
// creator.
Effect ExecuteCommandEffectModHealth(int32_t amount) {
    return WithBothClasses(WithAmount(EffectRow::ModHealth, amount));
}

// The amount goes in as the row's value, and no class bits are added here.
template <int Row>
Effect ExecuteCommandEffectModBase(CommandCall& call, int32_t amount) {
    return MadeBySelf(call, FromTable(Row, amount));
}

Effect ExecuteCommandEffectResurrection(CommandCall& call, int32_t value) {
    return MadeBySelf(call, WithAmount(EffectRow::Resurrection, value));
}

// dyingRow is the value handed to the Dying row, not a row of the table of effects itself.
Effect ExecuteCommandEffectDeath(int32_t dyingRow) {
    Effect effect = WithBothClasses(FromTable(EffectRow::Dying, dyingRow));
    effect->m_bScripted = true;
    return effect;
}

Effect ExecuteCommandEffectEvade(CObjectId target, int32_t row) {
    Effect effect = FromTable(EffectRow::Evade, row);
    effect->SetObjectID(0, target);
    return effect;
}

Effect ExecuteCommandCreate2DAEffect(int32_t row, const CExoString& value, std::optional<bool> scripted) {
    // Only a row of 0 or less leads to the failure below. A positive row that the table lacks
    // comes back from FromTable() as an empty effect, with a warning. The value arrives as text,
    // so "12" becomes 12.
    Effect effect = row > 0 ? FromTable(row, value.AsINT()) : nullptr;
    if (!effect)
        return Failure("ExecuteCommandCreate2DAEffect():: Could not create effect!");
    // The flag is only ever switched on. False, or no argument, leaves what the row has set.
    if (scripted.value_or(false))
        effect->m_bScripted = true;
    return effect;
}

Effect ExecuteCommandCreate2DAEffectByLabel(const CExoString&, const CExoString&) {
    return Failure("ExecuteCommandCreate2DAEffectByLabel():: Could not create effect!");
}

Effect ExecuteCommandSetCreatureStatus(std::optional<int32_t>) {
    return EmptyEffect();
}

// Poison is a row of the table of effects.
void ExecuteCommandEffectPoison() {}

// --- Applying and removing

// The number isn't cut to the bits of the duration type, so a script can set the bits above them with it.
void TakeDurationType(CGameEffect& effect, int32_t durationType) {
    // The old duration bits are cleared first, or they would mix with the new ones. The cast then
    // keeps the lower 16 bits.
    effect.m_nSubtype =
        static_cast<uint16_t>((effect.m_nSubtype & ~CGameEffect::SubtypeDurationMask) | durationType);
}

void ExecuteCommandApplyEffectToObject(CCreature* target, int32_t durationType, Effect effect,
                                       float seconds) {
    if (!target)
        return;
    // Death and Dying keep the duration type they were made with, whatever the script asks for.
    // The seconds are still written to them.
    if (effect->m_nType != EffectType::Death && effect->m_nType != EffectType::Dying)
        TakeDurationType(*effect, durationType);
    effect->m_fDuration = seconds;
    // The target owns the effect from here on, so every change to it comes before this line.
    target->ApplyEffect(std::move(effect));
}

void ExecuteCommandApplyEffectInRadius(CommandCall& call, const CScriptLocation& centre, int32_t durationType,
                                       Effect effect, float seconds, float radius, bool spareSelf) {
    if (!ActiveArea())
        return;
    // Done once on the original, before the loop, so that each clone carries the same type and
    // duration. Death and Dying aren't excepted here.
    TakeDurationType(*effect, durationType);
    effect->m_fDuration = seconds;
    // When nobody is to be spared, this is an unset id, which stands for no creature.
    const CObjectId spared = spareSelf ? call.SelfId() : CObjectId();
    // The area gives ids, and each is looked up at its own turn. One that finds no object by then
    // is passed over.
    for (const CObjectId id : ActiveArea()->GetAllInRange(centre.m_vPosition, ObjectType::Creature, radius)) {
        CGameObject_Effects* effects = id != spared ? EffectsOf(FindObject(id)) : nullptr;
        if (!effects)
            continue;
        // The flag marks only this one application, and only for a link. It is taken back right
        // after, or later effects on the creature would count as applied by radius too.
        effects->m_bRadiusApplication = effect->m_nType == EFFECT_LINK;
        // Each creature gets a clone of its own, since the original is needed for the next one.
        effects->ApplyEffect(effect->Clone(), false, true);
        effects->m_bRadiusApplication = false;
    }
}

void ExecuteCommandRemoveEffect(CGameObject* object, Effect effect, std::optional<int32_t> row,
                                std::optional<CExoString> value) {
    CGameObject_Effects* effects = EffectsOf(object);
    if (!effects)
        return;
    // An optional without a value compares as less than any number, so a missing row takes the
    // other branch and *row is read only when there is one.
    if (row > 0) {
        const TableRow kind(RulesTable::Effects, *row);
        // The table's own "Row" wins if it is 1 or more. With 7 in the table and "3" from the
        // script, 7 is used. With 0 in the table, it is 3.
        const int rowIndex = kind.Int("Row") >= 1 ? kind.Int("Row") : value.value_or("").AsINT();
        effects->RemoveEffect(effects->FindEffect(static_cast<EffectType>(kind.Int("EffectID", -1)), rowIndex));
    } else {
        // Only the id matters here, so the script's copy will do. In the branch above the effect
        // isn't looked at.
        effects->RemoveEffectById(effect->m_nId, true);
    }
}

void ExecuteCommandClearAllEffects(CommandCall& call) {
    if (CGameObject* self = call.Self())
        self->ClearAllEffects();
}

// --- Asking

bool IsSeenByScripts(const CGameEffect& effect) {
    // An effect that has neither an expiry time nor the permanent type is passed over, as are
    // effects that aren't exposed and icons.
    const bool lasts = effect.HasExpiryTime() || effect.GetDurationType() == CGameEffect::DURATION_TYPE_PERMANENT;
    return lasts && effect.m_bExposed && effect.m_nType != EFFECT_EFFECT_ICON;
}

// The place in the walk is kept on the object, not in the script. Two walks over the same object
// therefore share it and disturb each other, and a Next without a First goes on from wherever the
// last walk stopped.
template <Walk Step>
Effect ExecuteCommandGetEffect(CGameObject* object) {
    CGameObject_Effects* effects = EffectsOf(object);
    if (!effects)
        return EmptyEffect();
    uint16_t& position = effects->m_nEffectListPosition;
    if (Step == Walk::First)
        position = 0;
    // The position moves on before the effect is judged, so the next call starts behind the one
    // returned. With a hidden effect at 0 and visible ones at 1 and 2, First returns 1 and leaves
    // 2, and Next returns 2 and leaves 3.
    while (const CGameEffect* effect = effects->GetEffect(position++))
        if (IsSeenByScripts(*effect))
            return effect->Clone();
    // The failed read has moved the position too. Setting it back makes a further Next start from
    // the beginning.
    position = 0;
    return EmptyEffect();
}

// An effect that isn't exposed counts as invalid, even if its type is a proper one.
bool ExecuteCommandIsEffectValid(Effect effect) {
    return effect->m_nType != EffectType::Invalid && effect->m_bExposed;
}

int32_t ExecuteCommandGetEffectType(Effect effect) {
    return static_cast<int32_t>(effect->m_nType);
}

int32_t ExecuteCommandGetEffectDurationType(Effect effect) {
    return effect->GetDurationType();
}

// The subtype also holds the duration type, which the mask cuts away.
// ExecuteCommandGetEffectDurationType() asks for that part.
int32_t ExecuteCommandGetEffectSubType(Effect effect) {
    return effect->m_nSubtype & CGameEffect::SubtypeClassMask;
}

CObjectId ExecuteCommandGetEffectCreator(Effect effect) {
    return effect->m_oidCreator;
}

int32_t ExecuteCommandGetEffectSpellId(Effect effect) {
    return static_cast<int32_t>(effect->m_nSpellId);
}

// The spell is compared as an unsigned number, so -1 goes in as 4294967295.
bool ExecuteCommandGetHasSpellEffect(int32_t spell, CGameObject* object) {
    return EffectsOf(object) && EffectsOf(object)->HasSpellEffectApplied(static_cast<uint32_t>(spell));
}

int32_t ExecuteCommandGetSpellId(CommandCall& call) {
    return call.SelfAI() ? call.SelfAI()->m_nLastSpellId : -1;
}

CScriptLocation ExecuteCommandGetSpellTargetLoc(CommandCall& call) {
    const CCreature* caster = call.SelfCreature();
    if (!caster)
        return {};
    const CGameObject* target = FindObject(caster->m_pAI->m_oidLastSpellTarget);
    // The area is that of the target, or the caster's if the target no longer exists. The position
    // is the stored point of the spell, not where the target stands now, and the orientation is
    // the caster's.
    const CArea* area = (target ? target : caster)->GetArea();
    return {.m_vPosition = caster->m_pAI->m_vLastSpellTarget,
            .m_vOrientation = caster->GetOrientation(),
            .m_oidArea = area ? area->GetId() : CObjectId()};
}

// A command gets a copy of an effect, so the script's own stays as it is.
void ExecuteCommandSetOverrideEffectDuration(Effect effect, float seconds) {
    effect->m_fOverrideDuration = seconds;
}

// --- What is only seen

void ExecuteCommandApplyVisualEffectToObject(CGameObject* object, int32_t id, std::optional<int32_t> degrees) {
    // The id is cut to 16 bits: 65537 would come out as 1.
    if (CGameObject_VisualEffects* visuals = object ? object->GetCGameObject_VisualEffects() : nullptr)
        visuals->Create(static_cast<uint16_t>(id), CGameObject_VisualEffects::Instant,
                        EffectLodability::Exempt, 0, degrees.value_or(0));
}

void ExecuteCommandApplyVisualEffectAtPoint(const CScriptLocation& place, int32_t id,
                                            std::optional<int32_t> degrees) {
    CGameObject* area = FindObject(place.m_oidArea);
    // The id may lead to nothing or to an object that isn't an area, and the point may lie outside
    // the world. In each case nothing is made.
    if (area && area->AsCArea() && IsInWorld(place.m_vPosition))
        area->VisualEffect_CreateInArea(id, place.m_vPosition, degrees.value_or(0));
}

// The time is in milliseconds, while the effects above take seconds. Create() wants the row before
// the owner, and Finish() the other way round.
void ExecuteCommandCreateCrustEffect(CObjectId owner, int32_t row, int32_t milliseconds) {
    CCrustEffect::Create(row, owner, EffectLodability::Exempt, milliseconds);
}

void ExecuteCommandFinishCrustEffect(CObjectId owner, int32_t row) {
    CCrustEffect::Finish(owner, row, false);
}

// Differs from ExecuteCommandFinishCrustEffect() only in the last flag.
void ExecuteCommandDestroyCrustEffect(CObjectId owner, int32_t row) {
    CCrustEffect::Finish(owner, row, true);
}

} // namespace

// A handler that is a template appears several times, each with its own type, row or step. That
// argument is all that tells such commands apart.
void AddEffectCommands(CommandTable& table) {
    table.Add(80, ExecuteCommandEffectAbility<EFFECT_ABILITY_INCREASE>);
    table.Add(446, ExecuteCommandEffectAbility<EFFECT_ABILITY_DECREASE>);
    table.Add(165, ExecuteCommandEffectMovementSpeed<EFFECT_MOVEMENT_SPEED_INCREASE>);
    table.Add(451, ExecuteCommandEffectMovementSpeed<EFFECT_MOVEMENT_SPEED_DECREASE>);
    table.Add(199, ExecuteCommandEffectLinkEffects);
    table.Add(771, ExecuteCommandEffectModStat<EffectRow::DamageHealth>);
    table.Add(772, ExecuteCommandEffectModStat<EffectRow::DamageChi>);
    table.Add(773, ExecuteCommandEffectModStat<EffectRow::DamageFocus>);
    table.Add(774, ExecuteCommandEffectModStat<EffectRow::DamageDrunk>);
    table.Add(746, ExecuteCommandEffectModHealth);
    table.Add(747, ExecuteCommandEffectModStat<EffectRow::ModFocus>);
    table.Add(748, ExecuteCommandEffectModStat<EffectRow::ModChi>);
    table.Add(886, ExecuteCommandEffectModBase<EffectRow::ModHealthBase>);
    table.Add(887, ExecuteCommandEffectModBase<EffectRow::ModChiBase>);
    table.Add(888, ExecuteCommandEffectModBase<EffectRow::ModFocusBase>);
    table.Add(82, ExecuteCommandEffectResurrection);
    table.Add(927, ExecuteCommandEffectDeath);
    table.Add(946, ExecuteCommandEffectEvade);
    table.Add(857, ExecuteCommandCreate2DAEffect);
    table.Add(858, ExecuteCommandCreate2DAEffectByLabel);
    table.Add({780, 781, 782}, ExecuteCommandSetCreatureStatus);
    table.Add(250, ExecuteCommandEffectPoison);

    table.Add(220, ExecuteCommandApplyEffectToObject);
    table.Add(868, ExecuteCommandApplyEffectInRadius);
    table.Add(87, ExecuteCommandRemoveEffect);
    table.Add(710, ExecuteCommandClearAllEffects);

    table.Add(85, ExecuteCommandGetEffect<Walk::First>);
    table.Add(86, ExecuteCommandGetEffect<Walk::Next>);
    table.Add(88, ExecuteCommandIsEffectValid);
    table.Add(170, ExecuteCommandGetEffectType);
    table.Add(89, ExecuteCommandGetEffectDurationType);
    table.Add(90, ExecuteCommandGetEffectSubType);
    table.Add(91, ExecuteCommandGetEffectCreator);
    table.Add(305, ExecuteCommandGetEffectSpellId);
    table.Add(304, ExecuteCommandGetHasSpellEffect);
    table.Add(248, ExecuteCommandGetSpellId);
    table.Add(222, ExecuteCommandGetSpellTargetLoc);
    table.Add(1013, ExecuteCommandSetOverrideEffectDuration);

    table.Add(209, ExecuteCommandApplyVisualEffectToObject);
    table.Add(216, ExecuteCommandApplyVisualEffectAtPoint);
    table.Add(949, ExecuteCommandCreateCrustEffect);
    table.Add(950, ExecuteCommandFinishCrustEffect);
    table.Add(951, ExecuteCommandDestroyCrustEffect);
}
