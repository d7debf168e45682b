/*
 * Builds a small figure from text and checks where its bones end up. Puppet runs the shared
 * skeleton and an animation through one Builder, solves the pose at a given time and carries a
 * point of a bone up through its parents. The first tests compare such points for limbs, mirrored
 * poses and a hand that holds a shaft. The last one bakes faulty figures and looks for the line
 * and the reason in the complaint.
 */
#include "BakerBench.h"
#include "kit/figures/Repertoire.h"
#include "kit/figures/Solver.h"

#include <gtest/gtest.h>

namespace {

using namespace kit;

// Bones with mirror=x are there twice, with R and L after their names. An arm reaches 0.3 + 0.3 =
// 0.6 and a leg 0.45 + 0.45 = 0.9, and the sole lies 0.1 below the foot bone; the numbers in the
// tests rest on these lengths.
const std::string Bones = R"(bone hips at=0,0,1
    bone arm at=0.2,0,0.5 mirror=x
        bone forearm at=0,0,-0.3
            bone hand is=hand at=0,0,-0.3
                bone grip is=grip at=0,0,-0.1
    bone thigh at=0.1,0,0 mirror=x
        bone shin at=0,0,-0.45
            bone foot is=foot at=0,0,-0.45 sole=-0.1,0.2
)";
// Must be changed together with the text above, since the lines of the mistakes below are counted
// from its end.
constexpr int LinesOfBones = 8;

// Plays the first animation of a source.
class Puppet {
public:
    explicit Puppet(const std::string& source) {
        shapes::Builder builder({});
        // Both add their statements to the builder before it runs, as the source holds bones as
        // well as animations.
        m_skeleton.AddStatements(builder);
        m_repertoire.AddStatements(builder);
        builder.Run({"puppet", Bones + source});
    }

    Vec3 Where(const char* name, float time, Vec3 point = {}) const {
        const auto locals = Solve(m_skeleton, m_repertoire.Own()[0].At(m_skeleton, time));
        // Each matrix leads from a bone to its parent, so the point is moved from bone to parent
        // until the root, whose parent is negative.
        for (int bone = m_skeleton.Find(name); bone >= 0; bone = m_skeleton[bone].parent)
            point = locals[bone] * point;
        return point;
    }

private:
    // Must stay before the repertoire, which is initialised with it: members are made in the order
    // of their declaration.
    figures::Skeleton m_skeleton;
    figures::Repertoire m_repertoire{m_skeleton};
};

void ExpectAt(Vec3 point, Vec3 expected) {
    EXPECT_LT(Length(point - expected), 0.002f) << point.x << " " << point.y << " " << point.z;
}

} // namespace

TEST(Figures, LimbsReachTheirPlacesAndBendTheRightWay) {
    const Puppet puppet(R"(animation lunge length=1
    key 0
        hips 0 0 20
        footR 0.1 0.6 0
        footL -0.1 -0.3 0 -40
        handR 0 0 -0.4
)");
    // The height 0 is that of the sole, so the foot bone itself is 0.1 above it.
    ExpectAt(puppet.Where("footR", 0), {0.1f, 0.6f, 0.1f});
    // This point is the front end of the sole. The foot is tilted by 40 degrees, yet the end stays
    // on the ground at y = -0.3 + 0.2 = -0.1, as if the foot were flat.
    ExpectAt(puppet.Where("footL", 0, {0, 0.2f, -0.1f}), {-0.1f, -0.1f, 0});
    // Hips at height 1 would put the right foot about sqrt(0.6² + 0.9²) = 1.08 from its thigh,
    // leaving their turn aside. The leg is only 0.9 long, so the hips must sink.
    EXPECT_LT(puppet.Where("hips", 0).z, 0.85f);
    // The origin of the shin is the knee, which must be in front of the hip. The elbow below must
    // go the other way, behind the shoulder.
    EXPECT_GT(puppet.Where("shinL", 0).y, puppet.Where("thighL", 0).y);
    ExpectAt(puppet.Where("handR", 0), puppet.Where("armR", 0) - Vec3{0, 0, 0.4f});
    EXPECT_LT(puppet.Where("forearmR", 0).y, puppet.Where("armR", 0).y - 0.1f);
}

TEST(Figures, AFlippedPoseIsTheMirrorImage) {
    const Puppet puppet(R"(pose odd
    hips 10 15 20 0.1 0 -0.2
    footR 0.3 0.2 0.1 20 30
    handR 0.1 0.3 -0.2 40
    gripR 30 40 50
animation both length=1
    key 0 odd
    key 1 odd flip=1
)");
    for (const auto& [right, left] : {std::pair{"shinR", "shinL"}, {"footR", "footL"}, {"gripR", "gripL"}}) {
        // The point has x = 0, so the same point serves on both sides of the body, and only the
        // result has its x negated.
        const Vec3 point = puppet.Where(right, 0, {0, 0.1f, 0.2f});
        ExpectAt(puppet.Where(left, 1, {0, 0.1f, 0.2f}), {-point.x, point.y, point.z});
    }
}

TEST(Figures, TheSecondHandHoldsTheShaft) {
    const Puppet puppet(R"(animation ready length=1
    keep
        handR -0.1 0.2 -0.3
        gripR 20 60
        hold 0.3
)");
    // The left grip lies 0.3 along the y axis of the right one, however that hand is turned.
    ExpectAt(puppet.Where("gripL", 0), puppet.Where("gripR", 0, {0, 0.3f, 0}));
}

TEST(Figures, MistakesAreRefusedWithTheirLine) {
    const struct {
        const char* source;
        int line;
        const char* why;
    } Cases[] = {
        {"bone hips", 1, "is taken"},
        {"bone wrist is=hand", 1, "below three plain bones"},
        {"on tail\n  block size=1 material=cloth", 1, "no bone \"tail\""},
        {"block size=1 material=cloth", 1, "on no bone"},
        {"on hips\n  block size=1 open=1 shadow=1 material=cloth", 2, "closed shape"},
        {"on hips below=1\n  block size=1 material=cloth", 2, "on two bones"},
        {"on hips\n  net material=cloth\n    0 0 0 1 0 0\n    0 0 1 1 0 1 2 0 1", 2, "same number of points"},
        {"supermodel doll", 1, "before its own bones"},
        {"key 0", 1, "only below an animation"},
        {"animation a length=1\n  key 0 proud", 2, "no pose \"proud\""},
        {"animation a length=1\n  key 0\n    hand 1 2 3 4 5", 3, "4 numbers at most"},
        {"animation a length=1\n  key 0\n  key 0.5\n  key 0.2", 4, "order of their times"},
        {"animation a length=1\n  event HitOn time=2", 2, "outside the animation"},
        {"animation a length=1\n  keep\n    footR 0 2 0", 1, "out of its leg's reach"},
        {"animation a length=1 loop=1\n  keep\n    travel 0 0.1", 1, "a loop can't travel"},
    };
    for (const auto& [source, line, why] : Cases) {
        // The material exists, so that cases which use cloth fail only for the reason they name.
        const std::string complaint =
            ComplaintAbout({{"doll.figure", Bones + source}, {"doll.materials", "cloth\n  path rim\n"}});
        EXPECT_NE(complaint.find("doll.figure:" + std::to_string(LinesOfBones + line) + ":"), complaint.npos)
            << complaint;
        EXPECT_NE(complaint.find(why), complaint.npos) << complaint;
    }
    // Baked without the bones, because a supermodel that follows them is refused for its place, as
    // a case above shows.
    EXPECT_NE(ComplaintAbout({{"doll.figure", "supermodel doll"}}).find("its own supermodel"),
              std::string::npos);
}
