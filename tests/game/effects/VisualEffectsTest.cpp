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

enum : uint16_t { GLOW = 2, BLUR = 5, SHAKE = 6, FLASH = 7, BEAM = 8, TEXTURE = 9, NO_SUCH_EFFECT = 999 };
constexpr bool INSTANT = CGameObject_VisualEffects::INSTANT, LASTING = CGameObject_VisualEffects::LASTING;
constexpr int FIRST_CRUST = 300, CRUST_ROWS = 25;

std::string CrustTable() {
    std::string table = "columns Label Postponeable PositionMdl PositionMat Head HeadMat Tail TailMat\n"
                        "0 nodes - - root - HeadBone - no_such_node\n";
    for (int row = FIRST_CRUST; row < FIRST_CRUST + CRUST_ROWS; ++row)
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
            float time = 0, length = 0;
            count += model->GetScene() && CExoString(model->GetModelName()).CompareNoCase("test_glow") &&
                     (!animation || model->GetAnimation(animation, &time, &length));
        }
        return count;
    }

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
    ASSERT_TRUE(effects.Create(GLOW, LASTING, Exempt, 1000));
    EXPECT_EQ(Glows("impact"), 1);
    game.Run(1);
    effects.Create(GLOW, LASTING, Exempt, 2000);
    game.Run(1.8f);
    EXPECT_EQ(Glows("duration"), 1);
    game.Run(0.4f);
    EXPECT_EQ(Glows("cessation"), 1);
    game.Run(0.6f);
    EXPECT_EQ(Glows(), 0);

    // A permanent effect needs as many stops as it had applications, and then lingers.
    effects.Create(GLOW, LASTING, Exempt);
    effects.Create(GLOW, LASTING, Exempt);
    game.Run(1);
    EXPECT_TRUE(effects.Destroy(GLOW) && effects.Destroy(GLOW));
    EXPECT_FALSE(effects.Destroy(GLOW));
    game.Run(3);
    EXPECT_TRUE(effects.HasVisualEffectApplied(GLOW));
    game.Run(1);
    EXPECT_FALSE(effects.HasVisualEffectApplied(GLOW));
}

TEST_F(VisualEffects, ChangeLooksAndAllComeToAnEnd) {
    CGameObject_VisualEffects& effects = *Player()->m_pVisualEffects;
    CGameObject_VisualEffects& inArea = *ActiveArea()->GetCGameObject_VisualEffects();
    effects.Create(BLUR, INSTANT, Exempt);
    effects.Create(BLUR, LASTING, Exempt);
    effects.Create(BEAM, INSTANT, Exempt, 0, 0, SpawnCreature("wearer", {8, 6, 0}).GetId(), "HeadBone",
                   "no_such_node");
    EXPECT_EQ(Glows(), 1);
    for (const uint16_t id : {TEXTURE, FLASH, NO_SUCH_EFFECT})
        EXPECT_TRUE(effects.Create(id, INSTANT, Exempt));
    EXPECT_TRUE(inArea.CreateInArea(GLOW, INSTANT, Exempt, {10, 8, 0}) &&
                inArea.CreateInArea(SHAKE, INSTANT, Exempt, {}));
    EXPECT_FALSE(inArea.CreateInArea(NO_SUCH_EFFECT, INSTANT, Exempt, {}) ||
                 inArea.Create(GLOW, INSTANT, Exempt));
    game.Run(4);
    EXPECT_FLOAT_EQ(GetTheFloat(*ActiveArea()->GetScene(), Scene_PixelFlareCutoff), 3);
    EXPECT_TRUE(D3DRender::m_bSpeedBlurEnabled);
    effects.Destroy(BLUR);
    EXPECT_FALSE(D3DRender::m_bSpeedBlurEnabled);
    game.Step(2);
    for (const uint16_t id : {GLOW, BLUR, SHAKE, BEAM, TEXTURE, NO_SUCH_EFFECT})
        EXPECT_FALSE(effects.HasVisualEffectApplied(id) || inArea.HasVisualEffectApplied(id)) << id;
    EXPECT_EQ(Glows(), 0);
}

TEST_F(VisualEffects, ACrustIsWornPostponedAndFinished) {
    const CObjectId wearer = SpawnCreature("wearer", {8, 6, 0}).GetId();
    const CrustId crust =
        CCrustEffect::Create(FIRST_CRUST, wearer, Exempt, CCrustEffect::DURATION_OF_ANIMATION);
    game.Run(1);
    EXPECT_EQ(Glows("duration"), 2) << "The third part has no node to hang on.";
    EXPECT_EQ(CCrustEffect::Create(FIRST_CRUST, wearer, Exempt, CCrustEffect::UNTIL_FINISHED), crust);
    CCrustEffect::PostponeAllEffects(wearer);
    EXPECT_FALSE(CCrustEffect::IsEffectActive(wearer, FIRST_CRUST, false));
    CCrustEffect::RestorePostponedEffects(wearer);
    game.Run(3);
    EXPECT_EQ(Glows("duration"), 2);
    CCrustEffect::Finish(crust, false);
    EXPECT_EQ(Glows("cessation"), 2);

    EXPECT_TRUE(CCrustEffect::CreateFireAndForget("test_glow", {9, 6, 0}, Exempt,
                                                  CCrustEffect::DURATION_OF_ANIMATION, xaxis));
    game.Run(1.8f);
    EXPECT_EQ(Glows(), 1);
    game.Run(0.7f);
    EXPECT_EQ(CCrustEffect::GetCount(), 0);
    CCrustEffect::Finish(crust, true);

    CCrustEffect::Create(FIRST_CRUST, wearer, Exempt, CCrustEffect::UNTIL_FINISHED);
    CCrustEffect::PostponeAllEffects(wearer);
    CCrustEffect::Finish(wearer, FIRST_CRUST, false);
    CCrustEffect::RestorePostponedEffects(wearer);
    EXPECT_FALSE(CCrustEffect::IsEffectActive(wearer, FIRST_CRUST, false))
        << "It ended during the other form.";
}

TEST_F(VisualEffects, AreLimitedInNumber) {
    const auto wear = [](int row, CObjectId wearer) {
        return CCrustEffect::Create(FIRST_CRUST + row, wearer, Lodable, CCrustEffect::UNTIL_FINISHED);
    };
    std::vector<CObjectId> wearers;
    for (int index = 0; index < 24; ++index)
        wearers.push_back(SpawnCreature("wearer", {2 + index % 6 * 1.5f, 2 + index / 6 * 1.5f, 0}).GetId());

    for (int row = 0; row < 10; ++row) {
        EXPECT_EQ(CEffectLodManager::AllowFootsteps(), row <= 5);
        wear(row, wearers[0]);
        wear(row, Player()->GetId());
    }
    EXPECT_EQ(Glows(), 40);
    Player()->m_pVisualEffects->Create(GLOW, INSTANT, Lodable);
    EXPECT_EQ(Glows(), 39) << "The oldest has lost its two models.";
    CCrustEffect::DestroyAllEffects(Player()->GetId());
    game.Step();

    for (const CObjectId wearer : wearers)
        for (int row = 0; row < CRUST_ROWS; ++row)
            wear(row, wearer);
    EXPECT_EQ(CCrustEffect::GetCount(), CCrustEffect::MAXIMUM_COUNT);
    for (const CObjectId wearer : wearers)
        Objects().DeleteGameObject(wearer);
    game.Run(1);
    EXPECT_EQ(CCrustEffect::GetCount(), 0);
    EXPECT_TRUE(CEffectLodManager::AllowFootsteps());
}

} // namespace
