/*
 * Picks and plays the sound of a blow. Blocks are looked up by the blocker's style and hits by the
 * move's row together with a column for the material struck, unless an improvised weapon brings
 * its own cue. Sounds on creatures pass through a shared limiter, while those on placeables do
 * not.
 */
#include "game/combat/hits/HitSounds.h"

#include "game/Game.h"
#include "game/combat/ai/CCombatAI.h"
#include "game/combat/styles/CStyleTreeStorage.h"
#include "game/creatures/CreatureCry.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/TableRow.h"
#include "game/world/things/CArtPlaceable.h"
#include "sound/CExoSound.h"

namespace {

// The table of hit sounds has a column for each "HitSoundType", from column 1 on.
constexpr int FirstMaterialColumn = 1;
constexpr int UsualHitSoundType = 1;
constexpr int PlaceableHitSoundType = 2;

// The player's improvised weapons have sounds of their own.
constexpr int FirstImprovisedStyle = 42;
// In the order of the styles, from 42 to 45.
constexpr const char* ImprovisedSounds[] = {"hams", "cb_hit_lmetal_wood", "cb_hit_smetal_gen",
                                            "cb_hit_wood_wood"};

constexpr float ChanceOfCheerThroughBlock = 0.1f;

CExoString HitSound(const CCreature& wielder, int move, int style, int hitSoundType) {
    // Styles below 42 wrap round to huge numbers, so one comparison shuts out both sides. Style 43
    // gives index 1.
    const size_t improvised = static_cast<size_t>(wielder.GetCurrentStyle()) - FirstImprovisedStyle;
    if (wielder.IsPlayer() && improvised < std::size(ImprovisedSounds))
        return ImprovisedSounds[improvised];
    // The usual type 1 reads column 2, and the placeable type 2 reads column 3.
    return TableRow(RulesTable::HitSounds, StyleAnimation(style, move).m_nHitSound)
        .Text(FirstMaterialColumn + hitSoundType);
}

// The first of a style's own animations is its block.
CExoString BlockSound(const CCreature& blocker) {
    // The base animations are numbered first, so their count is the index of the style's own first
    // one.
    const int row = StyleAnimation(blocker.GetCurrentStyle(), BaseAnimationCount()).m_nHitSound;
    return TableRow(RulesTable::BlockSounds, row).Text("sound");
}

void Play(CGameObject& object, const CExoString& cue) {
    // An empty cue stands for silence.
    if (!cue.IsEmpty())
        object.SoundSource_PlayOneShotCue(cue);
}

} // namespace

void PlayBlockOrHitSound(CCreature& target, const CCreature& attacker, int move, int style,
                         bool unblockable) {
    const bool blocking = target.GetStatus(Status::Blocking);
    // Tested before the limiter, so a henchman may cheer even when the blow itself stays silent.
    // The coin comes last and is thrown only for a player's blow that breaks through a block.
    if (blocking && unblockable && attacker.IsPlayer() && CCombatAI::ThrowCoin(ChanceOfCheerThroughBlock))
        Player()->PlaySoundSetOnHenchman(CreatureCry::PlayersFeat);

    CSoundLimiter& limiter = g_pExoSound->GetLimiter();
    if (!limiter.UnderLimit_WithCreatureCheck(LimitedSound::BlockOrHit, &target))
        return;
    const int hitSoundType = target.GetAppearanceRow().Int("HitSoundType", UsualHitSoundType);
    // A target that blocks gives the block sound even when the blow is unblockable.
    Play(target, blocking ? BlockSound(target) : HitSound(target, move, style, hitSoundType));
    limiter.Increment(LimitedSound::BlockOrHit);
}

void PlayPlaceableHitSound(const CCreature& attacker, CArtPlaceable& placeable, int move, int style) {
    Play(placeable, HitSound(attacker, move, style, PlaceableHitSoundType));
}
