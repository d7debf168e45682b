// How a creature looks and sounds when it is hurt, healed or killed.

#include "engine/objects/Gob.h"
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/app/CGameOptions.h"
#include "game/creatures/CCreature.h"
#include "game/creatures/CreatureCry.h"
#include "game/effects/CGameEffect.h"
#include "game/effects/CGameObject_Effects.h"
#include "game/effects/EffectRow.h"
#include "game/effects/handlers/EffectHandlers.h"
#include "game/effects/visual/CDyingEffects.h"
#include "game/hud/CManagerVorlings.h"
#include "game/world/TableRow.h"

namespace {

// Rows of the table of ways to die.
constexpr int FirstSpecialDeath = 2;
// Players and henchmen get this row whenever the row they came with may not be used.
constexpr int HerosDeath = 9;

// The columns of a death type that choose the way to die.
enum class DeathTypeColumn { Effect = 4, Parameter = 5 };

// This is more than 27 hours, so in practice the tint stays until IlluminationRestore takes it
// away.
constexpr float LastingTint = 100000; // in seconds
constexpr uint64_t SecondsBetweenHealingCries = 5;
constexpr uint64_t MicrosecondsPerSecond = 1'000'000;

// Gives the row that the creature's kind dies by. A kind that dies by another effect gets that here.
int ApplyDeathType(CCreature& creature, int row) {
    const TableRow appearance = creature.GetAppearanceRow();
    if (!appearance.Has("DeathType"))
        return row;

    const CDyingEffects::Row type = App().m_pDyingEffects->GetRow(appearance.Int("DeathType"));
    const int effect = type[DeathTypeColumn::Effect];
    // These two need no second effect, because the Parameter is itself the row to die by.
    if (effect == EffectRow::Dying || effect == EffectRow::Death)
        return type[DeathTypeColumn::Parameter];
    // Another effect is added beside the current one, whose row is returned as it came. The
    // creature already counts as dying when the new effect reaches it.
    if (effect > 0) {
        creature.SetStatus(Status::Dying, true);
        creature.ApplyEffect(MakeEffect(effect, type[DeathTypeColumn::Parameter], creature.GetId()));
    }
    return row;
}

} // namespace

// Settles the row in a fixed order of precedence and writes it back into the effect, so that the
// caller and the effect agree on it.
int CCreature::VerifyDyingIndex(CGameEffect& effect) {
    int row = effect.m_nRowIndex;
    if (IsPlayer() || m_bIsHenchman) {
        // A special row holds for a hero only during a cut-scene. Row 5 stays 5 there and becomes
        // 9 elsewhere, while row 1 becomes 9 in both cases.
        if (row < FirstSpecialDeath || !IsCutsceneRunning())
            row = HerosDeath;
    } else if (!Options().m_bGore) {
        // With gore off, the death type of the creature's kind is not looked up, even when the row
        // has no milder one.
        if (const int mild = TableRow(RulesTable::Dying, row).Int("LowGoreEffect"); mild > 0)
            row = mild;
    } else if (!effect.m_bScripted && m_bUseDefaultDeath) {
        row = ApplyDeathType(*this, row);
    }
    return effect.m_nRowIndex = row;
}

void CCreature::ClearEffect(EffectType type) {
    for (CGameEffect* effect : m_pEffects->GetEffects())
        if (effect->m_nType == type)
            m_pEffects->RemoveEffect(effect);
}

bool CCreature::ResolveTextureReplace(int row) {
    if (!GetBodyModel())
        return false;
    // Row 0 or less means the creature's own look. The result is false here too, since true stands
    // for a replaced texture.
    if (row <= 0) {
        RestoreMaterials();
        IlluminationRestore();
        return false;
    }

    const TableRow look(RulesTable::BloodTextures, row);
    for (Gob* model : GetModels())
        if (!model->SetLocalMaterial(look.Text("Texture").CStr()))
            return false;
    if (look.Has("R") && look.Has("G") && look.Has("B"))
        IlluminationSet({look.Float("R"), look.Float("G"), look.Float("B")}, LastingTint);
    return true;
}

void CCreature::ResolveSound(int cry) {
    if (!GetStatus(Status::DiedInvisibly) && !GetStatus(Status::Brittle))
        SoundSource_PlaySoundSet(cry);
}

// Heals that come in quick succession share one cry. After a cry at second 12, those at seconds 13
// to 16 give the interface sound, which leaves the stored time alone, and second 17 cries again.
void CCreature::PlayHealSound() {
    const uint64_t now = WorldTimer().GetSnapshotTime() / MicrosecondsPerSecond;
    if (now - m_nLastHealSoundTime < SecondsBetweenHealingCries)
        return Gui().PlayGuiSound(GuiSound::Heal);
    SoundSource_PlaySoundSet(CreatureCry::Healing);
    m_nLastHealSoundTime = now;
}
