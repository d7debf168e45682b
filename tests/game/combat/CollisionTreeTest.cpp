/*
 * Checks how collision trees are built from a model's parts, and which parts a blow reports as
 * struck. The tests lay spheres out in rows ten apart and build attacker and target from them, so
 * that only spheres at about the same x can meet. A result has one bit for each struck part, in
 * the order of the target's tree, and can be worked out from the positions.
 */
#include "engine/objects/Gob.h"
#include "engine/objects/PartCollision.h"
#include "engine/support/SceneBench.h"
#include "game/combat/CCdFighter.h"
#include "kit/formats/Model.h"

#include <gtest/gtest.h>

namespace {

class CollisionTrees : public testing::Test {
protected:
    // A model with a sphere of radius 0.5 for each name, at x = 0, 10, 20 and so on from the position.
    Gob* Make(const std::vector<std::string>& names, const Vector& position = {}) {
        // The running number keeps the names apart, since one test puts several models into the
        // same bench.
        kit::Model model{.name = "model" + std::to_string(++m_models)};
        for (const std::string& name : names)
            model.nodes.push_back({name, kit::CollisionVolume(), {}, {10.0f * model.nodes.size(), 0, 0}});
        bench.AddResources(kit::ModelResources(model));
        Gob* object = bench.AddObject(model.name.c_str(), position);
        // The tests attack without running a frame in between, so the parts are brought to their
        // places here.
        for (PartCollision* part : object->m_collisionParts)
            part->UpdatePos();
        return object;
    }

    SceneBench bench;

private:
    int m_models = 0;
};

TEST_F(CollisionTrees, AFighterHasAllPartsOfItsSkeletonOrNone) {
    std::vector<std::string> names;
    for (const char* name : {"HeadBone", "SpinBone2", "SpinBone1", "LegLoweR", "LegUppeR", "LegLoweL", "LegUppeL",
                             "UlnaR01", "BLArmUppeR01", "UlnaL01", "BLArmUppeL01"})
        names.push_back(name + std::string("_Collision01"));
    Gob* body = Make(names);
    CCdFighter human(body, SkeletonType::Human);
    // The attacking sphere and the head are 1 apart, and their radii add up to 1.1. The head comes
    // first in the model but has the last of the eleven bits, so the tree has an order of its own.
    EXPECT_EQ(human.AttackSphereViciously({0, 1, 0}, 0.6f), 1u << 10) << "the head";
    EXPECT_TRUE(CCdFighter(body, SkeletonType::Toad).GetColliders().empty());

    const RecordedWarnings warnings;
    EXPECT_TRUE(CCdFighter(body, SkeletonType::Unknown).GetColliders().empty());
    EXPECT_TRUE(CCdFighter(nullptr, SkeletonType::Human).GetColliders().empty());
    EXPECT_EQ(warnings.texts.size(), 2);
}

TEST_F(CollisionTrees, TheMaskSelectsWhatStrikes) {
    CCdTree attacker, target;
    ASSERT_TRUE(attacker.BuildUnknown(Make({"a", "b", "c"}), false));
    ASSERT_TRUE(target.BuildUnknown(Make({"z", "y", "x"}, {0, 1.2f, 0}), true));
    // The rows are 1.2 apart and the radii add up to 1, which leaves a gap of 0.2. Only the added
    // 0.3 bridges it.
    EXPECT_EQ(attacker.AttackViciously(target, 0), 0);
    EXPECT_EQ(attacker.AttackViciously(target, 0.3f), 0b111);

    attacker.SetIdle();
    target.SetIdle();
    EXPECT_EQ(attacker.Attack(target, 0b001, 0.3f), 0b100) << "the target's parts are sorted by name";
    EXPECT_EQ(attacker.GetColliders()[0]->m_state, PartCollision::Striking);
    EXPECT_EQ(attacker.GetColliders()[1]->m_state, PartCollision::Idle);
    EXPECT_EQ(target.GetColliders()[2]->m_state, PartCollision::Struck);
}

TEST_F(CollisionTrees, AWeaponsHitComesBeforeTheBodys) {
    CCdTree attacker, target;
    attacker.BuildUnknown(Make({"fist"}), false);
    target.BuildUnknown(Make({"a", "b", "c"}), false);
    auto weapons = std::make_shared<std::array<CCdTree, 2>>();
    (*weapons)[0].BuildUnknown(Make({"blade"}, {10, 0, 0}), false);
    (*weapons)[1].BuildUnknownOnePart(Make({"blade"}, {20, 0, 0})->m_collisionParts[0]);
    attacker.SetAppendages(weapons->data(), 2);
    const std::weak_ptr watched = weapons;
    attacker.HoldWeapons(std::move(weapons));

    // 0x40000000 stands for the first weapon, 0x10000000 for the second and the low bit for the
    // fist. With 0x40000001 the blade at x = 10 strikes "b", and the fist's own hit on "a" is left
    // out. Without weapons the same mask gives "a".
    for (const auto& [mask, hits] : {std::pair{0x40000001u, 0b010u}, {0x10000001, 0b100}, {0x50000000, 0b110},
                                     {0x80000001, 0b001}, {0x80000000, 0}})
        EXPECT_EQ(attacker.Attack(target, mask, 0), hits) << std::hex << mask;

    attacker.FreeWeapons();
    EXPECT_TRUE(watched.expired());
    EXPECT_EQ(attacker.Attack(target, 0x40000001, 0), 0b001);
}

} // namespace
