// The sample has what the code asks for by number, and its effects can be seen.

#include "EffectBench.h"
#include "engine/objects/Gob.h"
#include "game/creatures/CreatureCrust.h"
#include "game/effects/EffectRow.h"
#include "game/effects/visual/CGameObject_VisualEffects.h"
#include "sound/CExoSound.h"
#include "tests/support/Diagnostics.h"

#include <algorithm>

namespace {

// The number of a visual effect, used both in the list of models and in the pictures.
constexpr uint16_t TargetMark = 8009;

// Models outside a scene aren't counted, so the number grows only when one is really put into the
// world.
auto ModelsInScene() {
    return std::ranges::count_if(gobs, [](Gob* model) { return model->GetScene() != nullptr; });
}

// The sound engine learns a cue's range when the cue is first played.
bool WasPlayed(const char* cue) {
    // This makes the range a sign that the cue has been played, without listening to any output.
    return g_pExoSound->GetSoundCueBank(cue)->audibleDistance > 0;
}

// It looks to the right of the hero, and below the arrow over the selected creature.
bool ShowsAmber(const Picture& picture) {
    // A pixel counts when its red exceeds its blue by more than 60. In a picture of 1000 by 500
    // the search covers x from 600 to 799 and y from 200 down to the bottom. More than 100 such
    // pixels are asked for, so that a few stray ones don't decide.
    int count = 0;
    for (int y = picture.height * 2 / 5; y < picture.height; ++y)
        for (int x = picture.width * 3 / 5; x < picture.width * 4 / 5; ++x)
            count += picture.At(x, y).r > picture.At(x, y).b + 60;
    return count > 100;
}

TEST(SampleEffects, HaveTheRowsModelsAndSoundsThatTheCodeNames) {
    EffectBench game;
    // Begins after the game has started, so that only warnings from the effects below are
    // recorded.
    const RecordedWarnings warnings;
    using enum EffectType;
    // The code uses these rows as fixed numbers. If a table were reordered, a number would still
    // find a row but one of another type, which the comparison below reveals.
    const std::pair<EffectType, std::vector<int>> effects[] = {
        {Decapitation, {EffectRow::Decapitation}},
        {Knockback, {EffectRow::Knockback}},
        {StatModify,
         {EffectRow::ModHealth, EffectRow::ModChi, EffectRow::ModFocus, EffectRow::ModDrunk,
          EffectRow::DrainHealth, EffectRow::DamageHealth, EffectRow::DamageChi, EffectRow::DamageFocus,
          EffectRow::DamageDrunk, EffectRow::StatChange}},
        {Debilitation, {EffectRow::DisableAI}},
        {RingOut, {EffectRow::RingOut}},
        {Dying, {EffectRow::Dying}},
        {Death, {EffectRow::Death}},
        {Resurrection, {EffectRow::Resurrection}},
        {StatModifyBase, {EffectRow::ModHealthBase, EffectRow::ModChiBase, EffectRow::ModFocusBase}},
        {StatTransfer, {EffectRow::StatTransfer}},
        {Transformation, {EffectRow::Transformation}},
        {Transform, {EffectRow::Transform}},
        {Transformed, {EffectRow::StyleCost}},
        {Evade, {EffectRow::Evade}},
        {StatBatteryProjectile, {EffectRow::BatteryProjectile}},
        {HarmonicStart, {EffectRow::HarmonicStart}},
        {TimeStop, {EffectRow::SlamPause}},
    };
    for (const auto& [type, rows] : effects)
        for (const int row : rows)
            EXPECT_EQ(CCampaign::Create2DAEffect(row, 1)->m_nType, type) << row;

    // Each crust gets a model onto the hero and onto a foe.
    const C2DA* crusts = g_pRules->GetTable(RulesTable::VisualCrusts);
    // The constants are row numbers used by the code, while the names added below are looked up in
    // the table.
    std::vector<int> rows = {CreatureCrust::Healing,
                             CreatureCrust::ChiGlow,
                             CreatureCrust::SlideDust,
                             CreatureCrust::PlotGiver,
                             CreatureCrust::Block,
                             CreatureCrust::Unblockable,
                             CreatureCrust::UnblockableEffect,
                             CreatureCrust::TravelGiver,
                             CreatureCrust::OutOfChi,
                             CreatureCrust::OutOfFocus,
                             CreatureCrust::Slam,
                             CreatureCrust::BlockHit,
                             CreatureCrust::BossResists,
                             CreatureCrust::LargeBlockHit,
                             CreatureCrust::LargeBlock,
                             CreatureCrust::LargeSlam,
                             CreatureCrust::LargeBossResists,
                             CreatureCrust::FirstEyeGlow,
                             CreatureCrust::SecondEyeGlow};
    for (const char* name : {"harmonic_mark", "poisoned", "burning", "smothered", "stunned", "singing"})
        rows.push_back(crusts->GetRowIndex(name));
    for (const CObjectId wearer :
         {Player()->GetId(), game.Dummy(Player()->GetPosition() + yaxis * 2).GetId()})
        for (const int row : rows) {
            // Counted anew for each crust, so models left from earlier ones don't spoil the
            // comparison.
            const auto before = ModelsInScene();
            const CrustId crust = CreatureCrust::Start(row, wearer);
            EXPECT_GT(ModelsInScene(), before) << row;
            game.Step();
            // Each crust goes before the next begins, after one step in which it has been part of
            // the running game.
            CCrustEffect::Destroy(crust);
        }
    // The braces turn the mark into an int, since the elements of the list must have one type.
    for (const int id : {int{TargetMark}, 8016, 8020, 8104, 8777}) {
        const auto before = ModelsInScene();
        Player()->VisualEffect_Create(id);
        EXPECT_GT(ModelsInScene(), before) << id;
    }
    // Nothing here plays these cues directly. They have to come from the crusts and visual effects
    // above, so this check must stay behind them.
    for (const char* cue : {"fx_healing", "fx_fizzle", "fx_mist_step"})
        EXPECT_TRUE(WasPlayed(cue)) << cue;
    // Comparing with an empty list prints the texts of the warnings when there are any.
    EXPECT_EQ(warnings.texts, std::vector<std::string>{});
}

TEST(SampleEffectPictures, AMarkAndACrustAreSeenUntilTheyEnd) {
    EffectBench game;
    // One step ahead of the hero and 1.5 to the side, which puts the dummy into the part of the
    // picture that is searched.
    CCreature& dummy = game.Dummy(Player()->GetPosition() + Player()->GetOrientation() + xaxis * 1.5f);
    // Lights come on, and particles are born, only in frames that are drawn.
    const auto watch = [&](int frames) {
        // Lets time pass first, then draws as many frames as asked for and returns the last of
        // them.
        game.Run(0.3f);
        while (--frames > 0)
            game.Look();
        return game.Look();
    };
    // Without an effect there must be no amber, or the later pictures would prove nothing.
    EXPECT_FALSE(ShowsAmber(watch(2)));

    dummy.m_pVisualEffects->Create(TargetMark, CGameObject_VisualEffects::Lasting, EffectLodability::Exempt);
    EXPECT_TRUE(ShowsAmber(watch(1)));
    dummy.VisualEffect_Destroy(TargetMark);
    EXPECT_FALSE(ShowsAmber(watch(1)));

    const CrustId flames = CreatureCrust::Start(RowNamed(RulesTable::VisualCrusts, "burning"), dummy.GetId());
    // The flames get eight frames to grow, where the mark needs one.
    EXPECT_TRUE(ShowsAmber(watch(8)));
    CCrustEffect::Finish(flames, false);
    // The crust is told to finish rather than destroyed, so it gets a second to die down before
    // the picture.
    game.Run(1);
    EXPECT_FALSE(ShowsAmber(watch(1)));
}

} // namespace
