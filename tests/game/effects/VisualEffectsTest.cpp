// Visual effects and crusts on real creatures, and the limits on their number.

#include "engine/backend/D3DRender.h"
#include "engine/objects/Gob.h"
#include "game/app/CAppBase.h"
#include "game/effects/SceneParameters.h"
#include "game/effects/visual/CCrustEffect.h"
#include "game/effects/visual/CEffectLodManager.h"
#include "game/effects/visual/CGameObject_VisualEffects.h"
#include "game/player/CPlayerCreature.h"
#include "game/support/GameBench.h"
#include "game/support/Spawning.h"
#include "game/world/CArea.h"

#include <gtest/gtest.h>

namespace {

using enum EffectLodability;

// The numbers are rows of the effects table below; 999 has no row there.
enum : uint16_t { Glow = 2, Blur = 5, Shake = 6, Flash = 7, Beam = 8, TEXTURE = 9, NoSuchEffect = 999 };
constexpr bool Instant = CGameObject_VisualEffects::Instant, Lasting = CGameObject_VisualEffects::Lasting;
constexpr int FirstCrust = 300, CrustRows = 25;

std::string CrustTable() {
    // Row 0 names the nodes, and each crust puts effect 2, the glow, in the same three places. The
    // last node doesn't exist, so a crust shows two models.
    std::string table = "columns Label Postponeable PositionMdl PositionMat Head HeadMat Tail TailMat\n"
                        "0 nodes - - root - HeadBone - no_such_node\n";
    for (int row = FirstCrust; row < FirstCrust + CrustRows; ++row)
        table += std::to_string(row) + " - - - 2 - 2 - 2\n";
    return table;
}

class VisualEffects : public testing::Test {
protected:
    VisualEffects() { game.NewGame("testyard"); }

    // The models of the test's effect that are in the scene, and of those the ones that play an animation.
    static int Glows(const char* animation = nullptr) {
        int count = 0;
        for (Gob* model : gobs) {
            // CompareNoCase is true for equal names. GetAnimation fills in time and length, but
            // only its answer counts here.
            float time = 0, length = 0;
            count += model->GetScene() && CExoString(model->GetModelName()).CompareNoCase("test_glow") &&
                     (!animation || model->GetAnimation(animation, &time, &length));
        }
        return count;
    }

    // The waiting times in the tests build on these lengths: 0.5 seconds of impact, 1 of duration
    // and 0.5 of cessation. In the effects table a name without a column follows each row number,
    // so Model is the word after that name.
    GameBench game{{
        {"wearer.objects", "creature wearer\n    appearance wader\n    health 10\n"},
        {"test_glow.effect",
         "light name=flash colour=1,1,1 reach=1\n"
         "animation impact length=0.5\nanimation duration length=1\nanimation cessation length=0.5\n"},
        {"visualeffects.table", R"(
columns Model Type ProgModel ProgTexture ShakeType ShakeDuration CameraShake PixelFlare
2 glow    test_glow
5 blur    - R
6 shake   - - - - 1 500 1
7 flash   - - - - - - - 1
8 beam    - B test_glow
9 texture - T - spark
)"},
        {"visualcrusts.table", CrustTable()},
    }};
};

TEST_F(VisualEffects, RunThroughTheirStagesAndShareApplications) {
    CGameObject_VisualEffects& effects = *Player()->m_pVisualEffects;
    ASSERT_TRUE(effects.Create(Glow, Lasting, Exempt, 1000));
    EXPECT_EQ(Glows("impact"), 1);
    game.Run(1);
    // Comes at one second and stretches the same effect to 1 + 2 = 3 seconds, without a second
    // model. At 2.8 it is still in its duration, at 3.2 in its cessation and at 3.8 gone.
    effects.Create(Glow, Lasting, Exempt, 2000);
    game.Run(1.8f);
    EXPECT_EQ(Glows("duration"), 1);
    game.Run(0.4f);
    EXPECT_EQ(Glows("cessation"), 1);
    game.Run(0.6f);
    EXPECT_EQ(Glows(), 0);

    // A permanent effect needs as many stops as it had applications, and then lingers.
    effects.Create(Glow, Lasting, Exempt);
    effects.Create(Glow, Lasting, Exempt);
    game.Run(1);
    EXPECT_TRUE(effects.Destroy(Glow) && effects.Destroy(Glow));
    EXPECT_FALSE(effects.Destroy(Glow));
    // After the last stop the effect is still there at three seconds and gone at four.
    game.Run(3);
    EXPECT_TRUE(effects.HasVisualEffectApplied(Glow));
    game.Run(1);
    EXPECT_FALSE(effects.HasVisualEffectApplied(Glow));
}

TEST_F(VisualEffects, ChangeLooksAndAllComeToAnEnd) {
    CGameObject_VisualEffects& effects = *Player()->m_pVisualEffects;
    CGameObject_VisualEffects& inArea = *ActiveArea()->GetCGameObject_VisualEffects();
    effects.Create(Blur, Instant, Exempt);
    effects.Create(Blur, Lasting, Exempt);
    // The beam shows although one of its nodes doesn't exist. The blurs add no model, so the count
    // is one.
    effects.Create(Beam, Instant, Exempt, 0, 0, SpawnCreature("wearer", {8, 6, 0}).GetId(), "HeadBone",
                   "no_such_node");
    EXPECT_EQ(Glows(), 1);
    // A creature accepts even a number without a row. The area refuses it, and refuses a plain
    // Create too.
    for (const uint16_t id : {TEXTURE, Flash, NoSuchEffect})
        EXPECT_TRUE(effects.Create(id, Instant, Exempt));
    EXPECT_TRUE(inArea.CreateInArea(Glow, Instant, Exempt, {10, 8, 0}) &&
                inArea.CreateInArea(Shake, Instant, Exempt, {}));
    EXPECT_FALSE(inArea.CreateInArea(NoSuchEffect, Instant, Exempt, {}) ||
                 inArea.Create(Glow, Instant, Exempt));
    game.Run(4);
    EXPECT_FLOAT_EQ(GetTheFloat(*ActiveArea()->GetScene(), Scene_PixelFlareCutoff), 3);
    EXPECT_TRUE(D3DRender::m_bSpeedBlurEnabled);
    // The instant blur has run out by itself, so one stop is enough for the lasting one, and it
    // works without another frame.
    effects.Destroy(Blur);
    EXPECT_FALSE(D3DRender::m_bSpeedBlurEnabled);
    game.Step(2);
    for (const uint16_t id : {Glow, Blur, Shake, Beam, TEXTURE, NoSuchEffect})
        EXPECT_FALSE(effects.HasVisualEffectApplied(id) || inArea.HasVisualEffectApplied(id)) << id;
    EXPECT_EQ(Glows(), 0);
}

TEST_F(VisualEffects, ACrustIsWornPostponedAndFinished) {
    const CObjectId wearer = SpawnCreature("wearer", {8, 6, 0}).GetId();
    const CrustId crust = CCrustEffect::Create(FirstCrust, wearer, Exempt, CCrustEffect::DurationOfAnimation);
    game.Run(1);
    EXPECT_EQ(Glows("duration"), 2) << "The third part has no node to hang on.";
    // Asking again for a worn crust returns the same id but makes it last until finished. With its
    // first length it would end after 0.5 + 1 + 0.5 = 2 seconds, long before the second count.
    EXPECT_EQ(CCrustEffect::Create(FirstCrust, wearer, Exempt, CCrustEffect::UntilFinished), crust);
    CCrustEffect::PostponeAllEffects(wearer);
    EXPECT_FALSE(CCrustEffect::IsEffectActive(wearer, FirstCrust, false));
    CCrustEffect::RestorePostponedEffects(wearer);
    game.Run(3);
    EXPECT_EQ(Glows("duration"), 2);
    CCrustEffect::Finish(crust, false);
    EXPECT_EQ(Glows("cessation"), 2);

    EXPECT_TRUE(CCrustEffect::CreateFireAndForget("test_glow", {9, 6, 0}, Exempt,
                                                  CCrustEffect::DurationOfAnimation, xaxis));
    // The crust's half second of cessation is over by now. The free effect lasts 2 seconds: one
    // model at 1.8, none at 2.5.
    game.Run(1.8f);
    EXPECT_EQ(Glows(), 1);
    game.Run(0.7f);
    EXPECT_EQ(CCrustEffect::GetCount(), 0);
    CCrustEffect::Finish(crust, true);

    CCrustEffect::Create(FirstCrust, wearer, Exempt, CCrustEffect::UntilFinished);
    CCrustEffect::PostponeAllEffects(wearer);
    // Finished by wearer and row while postponed, so restoring has nothing to bring back.
    CCrustEffect::Finish(wearer, FirstCrust, false);
    CCrustEffect::RestorePostponedEffects(wearer);
    EXPECT_FALSE(CCrustEffect::IsEffectActive(wearer, FirstCrust, false))
        << "It ended during the other form.";
}

TEST_F(VisualEffects, AreLimitedInNumber) {
    const auto wear = [](int row, CObjectId wearer) {
        return CCrustEffect::Create(FirstCrust + row, wearer, Lodable, CCrustEffect::UntilFinished);
    };
    std::vector<CObjectId> wearers;
    // Six stand in a row, 1.5 apart: number 13 gets x = 2 + 1 * 1.5 = 3.5 and y = 2 + 2 * 1.5 = 5.
    // The whole-number division has to come before the multiplication.
    for (int index = 0; index < 24; ++index)
        wearers.push_back(SpawnCreature("wearer", {2 + index % 6 * 1.5f, 2 + index / 6 * 1.5f, 0}).GetId());

    // Each round adds two crusts of two models. Footsteps are still allowed at 5 * 4 = 20 models,
    // but not at 24.
    for (int row = 0; row < 10; ++row) {
        EXPECT_EQ(CEffectLodManager::AllowFootsteps(), row <= 5);
        wear(row, wearers[0]);
        wear(row, Player()->GetId());
    }
    EXPECT_EQ(Glows(), 40);
    // One more model costs the oldest crust: 40 - 2 + 1 = 39.
    Player()->m_pVisualEffects->Create(Glow, Instant, Lodable);
    EXPECT_EQ(Glows(), 39) << "The oldest has lost its two models.";
    CCrustEffect::DestroyAllEffects(Player()->GetId());
    game.Step();

    // These are 24 * 25 = 600 requests, more than fit, and the count must stop exactly at the
    // maximum.
    for (const CObjectId wearer : wearers)
        for (int row = 0; row < CrustRows; ++row)
            wear(row, wearer);
    EXPECT_EQ(CCrustEffect::GetCount(), CCrustEffect::MaximumCount);
    for (const CObjectId wearer : wearers)
        Objects().DeleteGameObject(wearer);
    game.Run(1);
    EXPECT_EQ(CCrustEffect::GetCount(), 0);
    EXPECT_TRUE(CEffectLodManager::AllowFootsteps());
}

} // namespace
