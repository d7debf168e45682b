/*
 * Checks how a single effect is saved, loaded, copied, linked and extended, without a running
 * game. Helpers turn an effect into its saved fields and back, so the first four tests can compare
 * whole structures instead of single members. FullEffect is the common sample, and the tests of
 * copies and links name only what differs from it.
 */
#include "game/effects/CGameEffect.h"

#include "game/SavedBench.h"
#include "game/app/CWorldTimer.h"
#include "support/Diagnostics.h"

namespace {

using kit::GffStruct;

GffStruct SavedForm(const CGameEffect& effect) {
    return Saved(std::bind_front(&CGameEffect::SaveGameEffect, &effect));
}

// NoId leaves the id at zero, so an id found afterwards came from the saved fields.
CGameEffect Loaded(const GffStruct& saved) {
    CGameEffect effect(CGameEffect::NoId);
    Load(saved, std::bind_front(&CGameEffect::LoadGameEffect, &effect));
    return effect;
}

// A list of that many elements, of which only the last has a value.
std::vector<GffStruct> EndingIn(size_t count, const GffStruct& last) {
    // The count must be at least 1, since 0 would wrap round to a huge size.
    std::vector<GffStruct> list(count - 1, GffStruct(0));
    list.push_back(last);
    return list;
}

// No plain field here is zero, because zeros are left out of a save and would not show whether
// they were read. The id needs more than 32 bits, so a reader that cut it short would be noticed.
// In each list only the last place is filled, for example index 7 of the 8 integers, which a loop
// that ends too early would miss.
GffStruct FullEffect() {
    return GffStruct()
        .DWord64("Id", 0x500000000)
        .Word("Type", 3)
        .Word("Subtype", 0x35)
        .Float("Duration", 6)
        .Byte("SkipOnLoad", 1)
        .DWord("ExpireDay", 2)
        .DWord("ExpireTime", 700)
        .DWord("Creator", 0x10020001)
        .DWord("SpellId", 8)
        .DWord("EffectiveDamage", 9)
        .Int("Exposed", 1)
        .Int("RowIndex", 10)
        .Int("2DA", 14)
        .Float("Delay", 0.5f)
        .Int("ShowFloaties", 1)
        .Int("Scripted", 1)
        .Float("OverrideDuration", 1.5f)
        .Int("ImmediatePulse", 1)
        .DWord("ManagedFloatyID", 11)
        .Int("KeepBlockEffect", 1)
        .List("IntegerList", EndingIn(8, GffStruct(0).Int("Value", -12)))
        .List("FloatList", EndingIn(4, GffStruct(0).Float("Value", 2.5f)))
        .List("StringList", EndingIn(6, GffStruct(0).String("Value", "ember")))
        .List("ObjectList", EndingIn(4, GffStruct(0).DWord("Value", 13)));
}

GffStruct Without(GffStruct fields, const std::vector<std::string>& labels) {
    std::erase_if(fields.fields, [&](const auto& field) { return std::ranges::count(labels, field.label); });
    return fields;
}

TEST(GameEffect, ANewOneSavesOnlyWhatIsNotZero) {
    EXPECT_EQ(SavedForm(CGameEffect(CGameEffect::NoId)),
              GffStruct()
                  .DWord("Creator", 0xFFFFFFFF)
                  .DWord("SpellId", 0xFFFFFFFF)
                  .Int("RowIndex", -1)
                  .Int("2DA", -1)
                  .Int("ShowFloaties", 1)
                  .List("IntegerList", std::vector(8, GffStruct(0)))
                  .List("FloatList", std::vector(4, GffStruct(0)))
                  .List("StringList", std::vector(6, GffStruct(0)))
                  .List("ObjectList", std::vector(4, GffStruct(0).DWord("Value", 0xFFFFFFFF))));
}

TEST(GameEffect, ALoadedOneIsWholeAndItsIdIsNeverGivenOutAgain) {
    const CGameEffect effect = Loaded(FullEffect());
    EXPECT_EQ(SavedForm(effect), FullEffect());
    EXPECT_TRUE(effect.Pulses());
    EXPECT_EQ(effect.GetString(5), "ember");
    // Loading moves the counter past the loaded id, so after 0x500000000 the next new effect gets
    // 0x500000001. This holds only while nothing earlier in the same process has used a higher id.
    EXPECT_EQ(CGameEffect(CGameEffect::NewId).m_nId, effect.m_nId + 1);
}

TEST(GameEffect, ParametersOutsideTheirArraysAssertAndTouchNothing) {
    const ExpectedAssertions assertions;
    // One element more than the 8 integers an effect has room for, and five more than its 4
    // floats.
    const auto tooLong = EndingIn(9, GffStruct(0).Int("Value", 1));
    CGameEffect effect = Loaded(GffStruct().List("IntegerList", tooLong).List("FloatList", tooLong));
    const auto before = SavedForm(effect);
    // Index 8 is the first past the integers, as 4 is for the objects, and -1 lies below the
    // strings.
    effect.SetInteger(8, 1);
    effect.SetString(-1, "a");
    EXPECT_FALSE(effect.GetObjectID(4).IsValid());
    EXPECT_EQ(assertions.texts.size(), 4u);
    EXPECT_EQ(SavedForm(effect), before);
    // An object list that is absent from the save loads as 0, not as the 0xFFFFFFFF of a new
    // effect.
    EXPECT_EQ(effect.GetObjectID(3), 0u);
}

TEST(GameEffect, CopiesAndFollowersTakeOnlyTheirShare) {
    const CGameEffect source = Loaded(FullEffect());
    const auto copied = Without(FullEffect(), {"SkipOnLoad", "Delay", "OverrideDuration", "ManagedFloatyID"});
    EXPECT_EQ(SavedForm(*source.Clone()), copied);

    // These labels are dropped from both sides, as the follower has defaults there that are saved
    // too, such as a RowIndex of -1. Type and Exposed are dropped only from the expected side, so
    // the follower must have them at zero.
    const std::vector<std::string> notFollowed = {"RowIndex",  "2DA",        "IntegerList",
                                                  "FloatList", "StringList", "ObjectList"};
    const CGameEffect follower(&source);
    EXPECT_EQ(Without(SavedForm(follower), notFollowed),
              Without(Without(copied, notFollowed), {"Type", "Exposed"}));
    EXPECT_EQ(follower.m_nRowIndex, -1);

    CGameEffect named(CGameEffect::NewId);
    named.CopyEffect(&source, true);
    EXPECT_NE(named.m_nId, source.m_nId);
    EXPECT_EQ(named.m_nType, EffectType::DamageOverTime);
    // The source has -12 here, so this way of copying takes the type but not the integers.
    EXPECT_EQ(named.GetInteger(7), 0);
}

TEST(GameEffect, LinksTakeTheTimingAndIdOfTheirCarrier) {
    auto inner = std::make_unique<CGameEffect>(CGameEffect::NewId);
    const uint64_t innerId = inner->m_nId;
    // The order matters: this link is attached while inner still has its own id and a subtype of
    // 0. It keeps that id when the carrier later gives its own to inner.
    inner->SetLinked(nullptr, std::make_unique<CGameEffect>(CGameEffect::NewId));
    CGameEffect carrier = Loaded(FullEffect());
    carrier.SetLinked(std::move(inner), nullptr);

    const auto copy = carrier.Clone();
    const CGameEffect* link = copy->GetFirstLinked();
    ASSERT_NE(link, carrier.GetFirstLinked());
    EXPECT_EQ(link->m_nId, carrier.m_nId);
    EXPECT_EQ(link->m_oidCreator, carrier.m_oidCreator);
    EXPECT_EQ(link->m_fDuration, 6);
    // The carrier's subtype is 0x35, of which 0x20 is not passed on. The second link has 0x10
    // although inner's subtype was 0 when it was attached, so linking itself sets that bit.
    EXPECT_EQ(link->m_nSubtype, 0x15);
    EXPECT_EQ(link->GetSecondLinked()->m_nSubtype, 0x10);
    EXPECT_EQ(link->GetSecondLinked()->m_nId, innerId);
}

TEST(GameEffect, AnExtensionCountsFromWhatIsLeftAlsoAcrossMidnight) {
    CWorldTimer timer;
    const uint32_t midnight = timer.GetMillisecondsInDay();
    timer.SetWorldTime(1, midnight - 4000);
    // The clock stands 4 seconds before midnight and 4 seconds are added. An expiry 1 second
    // before midnight has 3 left, which makes 7, or 5 with the short cap. One second after
    // midnight makes 5 and 4, so 9. An expiry already 0.5 seconds past counts as nothing left and
    // gives 4, not 3.5. The last two would exceed 20 and are cut to it.
    const struct {
        uint32_t day, time;
        bool shortCap;
        float seconds;
    } cases[] = {
        {1, midnight - 1000, false, 7}, {1, midnight - 1000, true, 5}, {2, 1000, false, 9},
        {1, midnight - 4500, false, 4}, {2, 30000, false, 20},         {3, 0, false, 20},
    };
    for (const auto& [day, time, shortCap, seconds] : cases) {
        CGameEffect effect(CGameEffect::NoId);
        effect.SetExpiryTime(day, time);
        effect.AddToExpiryTime(4, shortCap, timer);
        uint32_t newDay, newTime;
        effect.GetExpiryTime(&newDay, &newTime);
        EXPECT_EQ(effect.m_fDuration, seconds);
        EXPECT_EQ(newDay, 2u);
        // The first 4 seconds are used up before midnight, so 7 seconds end at 3000 ms of day 2,
        // and 4 seconds exactly at 0.
        EXPECT_EQ(newTime, seconds * 1000 - 4000);
    }
}

} // namespace
