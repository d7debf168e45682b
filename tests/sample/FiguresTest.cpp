// The sample's figures through the engine, on Lantern Quay. The pictures stay in the build folder.

#include "engine/animation/AnimRun.h"
#include "engine/objects/PartCollision.h"
#include "sample/Actor.h"
#include "sample/PlaceBench.h"
#include "sample/SampleFolders.h"

#include <gtest/gtest.h>

namespace {

// A power of two, so sums of ticks are exact in a float and the loops that add it up don't drift.
constexpr float Tick = 1.0f / 64;
const Vector Stage{33, 33.5f, 0.012f};

// A speed above 0 also marks a move that repeats. The tests then play it for more than one length,
// while the others are played once.
struct Move {
    const char* animation;
    float speed = 0; // at which the game moves a figure that plays it
};

// The name becomes part of the test's name, so it may hold only letters, digits and underscores
// and must differ from the others of its list. It also names the picture of the strips.
struct Repertoire {
    const char* name;
    Role role;
    std::vector<Move> moves;
};

// googletest finds this by the type of its argument. Without it, a failure would print the
// parameter as raw bytes.
void PrintTo(const Repertoire& repertoire, std::ostream* out) {
    *out << repertoire.name;
}

// The tests of Figures also play "m1" and "deadbck2" for every entry here, and Play throws if one
// is missing. Each list ends with the fall, because the last row of the strips shows the figure
// lying where that left it. A name that begins with m gets a trail.
const Repertoire Repertoires[] = {
    {"unarmed",
     UnarmedApprentice,
     {{"pause"},
      {"chat"},
      {"walk", 1.5f},
      {"jog", 3},
      {"run", 4.5f},
      {"ready"},
      {"m1"},
      {"m1b"},
      {"m1c"},
      {"m2"},
      {"blkl1"},
      {"cddgb1"},
      {"cddgl1"},
      {"hit"},
      {"diebck1"}}},
    {"pole",
     Apprentice,
     {{"pause"},
      {"chat"},
      {"walk", 1.5f},
      {"jog", 3},
      {"run", 4.5f},
      {"ready"},
      {"m1"},
      {"m1b"},
      {"m1c"},
      {"m2"},
      {"blkl1"},
      {"hit"},
      {"diebck1"}}},
    {"wader",
     Wader,
     {{"pause"}, {"chat"}, {"walk", 0.9f}, {"run", 2.6f}, {"ready"}, {"m1"}, {"m2"}, {"hit"}, {"diebck1"}}},
};

// The last move of each list is the one that the sheet of faces shows beside "pause" and "chat",
// so the order matters.
const Repertoire Townsfolk[] = {
    {"teveth", Teveth, {{"pause"}, {"chat"}, {"walk", 0.6f}}},
    {"ysolt", Ysolt, {{"pause"}, {"chat"}, {"run", 4.5f}, {"m1"}}},
    {"orsa", Orsa, {{"pause"}, {"chat"}, {"walk", 0.8f}}},
    {"netmender", NetMender, {{"pause"}, {"chat"}, {"walk", 1.5f}}},
};

// Moves one figure along while the whole scene plays. Counting from half a tick rounds the time to
// the nearest number of ticks: 0.3 seconds are 19.2 ticks and give 19 steps, one tick gives
// exactly one, and 0 gives none.
void Pass(SceneBench& bench, Actor& actor, float seconds, float speed = 0) {
    for (float time = Tick / 2; time < seconds; time += Tick) {
        actor.Advance(speed * Tick);
        bench.Step(Tick);
    }
}

// The steps of Pass aren't read as pictures, so a frame has to be drawn before the scene as it now
// stands can be read.
Picture Shoot(SceneBench& bench) {
    bench.RenderFrame();
    return bench.Read();
}

// Copies line by line into a grid whose cells have the size of the frame. A frame of 260 x 200 in
// column 3 and row 2 starts at 780, 400. The sheet has to be large enough, as nothing here checks
// it.
void Paste(Picture& sheet, const Picture& frame, int column, int row) {
    for (int y = 0; y < frame.height; ++y)
        std::copy_n(&frame.At(0, y), frame.width, &sheet.At(column * frame.width, row * frame.height + y));
}

void Save(const Picture& picture, const std::string& name) {
    SavePng(picture, PicturesFolder() / ("figures_" + name + ".png"));
}

// The share of the pixels that differ plainly.
float Difference(const Picture& a, const Picture& b) {
    // Red and green are added up and blue is left out. Changes of 10 and 14 make 24 and don't
    // count, while 10 and 15 do. Both pictures must have the same size, and at least one pixel.
    constexpr int Plainly = 24;
    int count = 0;
    for (size_t i = 0; i < a.pixels.size(); ++i)
        count += std::abs(a.pixels[i].r - b.pixels[i].r) + std::abs(a.pixels[i].g - b.pixels[i].g) > Plainly;
    return static_cast<float>(count) / static_cast<float>(a.pixels.size());
}

// Black where the pictures differ, and white elsewhere.
Picture Outline(Picture figure, const Picture& background) {
    // Here blue counts as well, and a total change of 4 is enough. The result is pure black and
    // white, so Difference between two outlines counts each pixel in which they disagree.
    constexpr int Faintly = 3;
    for (size_t i = 0; i < figure.pixels.size(); ++i) {
        auto& pixel = figure.pixels[i];
        const auto behind = background.pixels[i];
        const int change =
            std::abs(pixel.r - behind.r) + std::abs(pixel.g - behind.g) + std::abs(pixel.b - behind.b);
        pixel.r = pixel.g = pixel.b = change > Faintly ? 0 : 255;
    }
    return figure;
}

// Two suites over one kind of parameter, so that the townsfolk can take the tests of Bodies
// without those of Figures, which need a fighter's moves.
class Figures : public testing::TestWithParam<Repertoire> {};
class Bodies : public testing::TestWithParam<Repertoire> {};

} // namespace

TEST(FigureViews, ShowAFightFromTheGamesCamera) {
    PlaceBench quay("quay");
    Actor hero(quay, Apprentice), near(quay, Wader), far(quay, Wader);
    hero.Place(Stage, 0);
    near.Place(Stage + Vector(-0.6f, 2.3f, 0), 195);
    far.Place(Stage + Vector(3.4f, 2, 0), 120);
    hero.Play("ready");
    near.Play("ready");
    far.Play("walk");
    quay.Follow(Stage, -12);
    quay.Settle();
    // The blow starts only after the scene has settled, so that the settling doesn't use up any of
    // it.
    hero.Play("m1");
    hero.ShowTrail(true);
    // This gives 19 ticks, which brings the blow to the moment for the foe's reaction and the
    // spark.
    Pass(quay, hero, 0.3f);
    near.Play("hit");
    Gob* spark = quay.AddObject("blow_spark");
    ASSERT_TRUE(spark);
    spark->SetPositionFar(near.PartPosition("impact"));
    spark->PlayAnimation("impact", 1, AnimFlag::PlayOnce, 0, 0, nullptr);
    // Particles move only in frames that are drawn.
    for (int frame = 0; frame < 5; ++frame)
        quay.RenderFrame(Tick);
    const Picture fight = Shoot(quay);
    Save(fight, "fight");

    // From here on one thing is taken away at a time, and each picture is compared with the one
    // just before it. So each difference has one cause: first the spark, then the trail, then the
    // shadows.
    spark->SetPositionFar(Stage - zaxis * 100);
    const Picture withoutSpark = Shoot(quay);
    EXPECT_GT(Difference(fight, withoutSpark), 0.002f) << "the blow strikes no spark";
    ZypSetWeaponStreakEnabled(hero.weapon, false);
    const Picture withoutTrail = Shoot(quay);
    EXPECT_GT(Difference(withoutSpark, withoutTrail), 0.002f) << "the pole leaves no trail";
    for (const Actor* actor : {&hero, &near, &far})
        actor->body->TurnOffShadows();
    EXPECT_GT(Difference(withoutTrail, Shoot(quay)), 0.002f) << "the figures cast no shadows";
}

TEST(FigureViews, ShowBothFromAllSides) {
    constexpr int Width = 800, Height = 600;
    PlaceBench quay("quay", Width, Height);
    Actor hero(quay, Apprentice), wader(quay, Wader);
    hero.Play("pause");
    wader.Play("pause");
    const Vector middle = Stage + Vector(0.6f, -1, 0), aside(0.45f, 0.62f, 0);
    quay.Enter(middle);
    quay.camera->SetViewAngle(36);
    quay.Aim(middle + Vector(3.6f, -2.6f, 1.5f), middle + zaxis * 1.25f);
    Picture sheet(2 * Width, 2 * Height);
    for (int side = 0; side < 4; ++side) {
        // The camera stays and the figures turn, the hero by 75 degrees one way and the wader by
        // 70 the other, so each picture shows both from new sides.
        hero.Place(middle - aside, 250 + side * 75.0f);
        wader.Place(middle + aside * 1.3f, 210 - side * 70.0f);
        Pass(quay, hero, 1.5f);
        const Picture both = quay.Settle();
        // The four sides fill two rows of two: side 2 goes to column 0 of row 1.
        Paste(sheet, both, side % 2, side / 2);
        for (const Actor* actor : {&hero, &wader}) {
            // Each figure in turn is sunk out of sight and brought back. It has to return before
            // the next one goes, or the comparison with the picture of both would count two
            // missing figures.
            actor->body->SetPositionFar(actor->body->GetPosition() - zaxis * 100);
            EXPECT_GT(Difference(both, Shoot(quay)), 0.02f) << "side " << side;
            actor->body->SetPositionFar(actor->body->GetPosition() + zaxis * 100);
        }
    }
    Save(sheet, "sides");
}

TEST(FigureViews, SpeechMovesJawAndBrows) {
    // Three pairs of a mouth shape's time and its weight, then the weights of the brows and the eyelids.
    using Visemes = std::array<uint8_t, 9>;
    // Numbers left out are zeros, so {74, 255} is one mouth shape at full weight, with brows and
    // eyelids at rest. The first face is the calm one against which the others are compared.
    constexpr struct {
        int expression;
        Visemes visemes;
    } Faces[] = {{0, {}},
                 {0, {85, 255, 0, 0, 0, 0, 255, 255}},
                 {1, {74, 255}},
                 {3, {}},
                 {0, {0, 0, 0, 0, 0, 0, 0, 0, 255}}};
    constexpr int Side = 320;
    PlaceBench quay("quay", Side, Side);
    constexpr const char* Moods[] = {"facenrm", "faceangry", "facehappy", "facesad", "facescared"};
    // Each of the two figures takes two rows, one for speech and one for moods. The width comes
    // from Faces but serves the moods too, so there may not be more moods than faces.
    Picture sheet(std::size(Faces) * Side, 4 * Side);
    quay.Enter(Stage);
    quay.camera->SetViewAngle(28);
    int row = 0;
    for (const Role& role : {Apprentice, Wader}) {
        Actor actor(quay, role);
        // The bench keeps the first figure after its Actor is gone. By then row is 2, so the
        // second one stands 3 metres further south, clear of it.
        actor.Place(Stage + Vector(0, -1.5f * row, 0), 20);
        actor.Play("pause");
        Pass(quay, actor, 0.1f);
        // The 0 stands where the other calls pass 1. The body must hold still from here on, as the
        // pictures of the face are compared pixel by pixel.
        actor.body->PlayAnimation("pause", 0, 0, 0, 0, nullptr);
        const Vector face = actor.PartPosition("FBeyeL");
        quay.Aim(face + Vector(-0.6f, 1.1f, -0.05f), face);
        quay.Settle();

        std::vector<Picture> pictures;
        for (const auto& [expression, visemes] : Faces) {
            constexpr float Start = 0, Angles[7] = {};
            actor.body->SetEmotionalState(expression);
            actor.body->PlayWeightedOutOfOrderAnimation("talk", &Start, visemes.data(), Angles, 1, 1.2f, 6);
            Pass(quay, actor, 1.1f);
            pictures.push_back(Shoot(quay));
            Paste(sheet, pictures.back(), static_cast<int>(pictures.size()) - 1, row);
            // The face gets half a second to come to rest, so that one expression doesn't run into
            // the next.
            Pass(quay, actor, 0.5f);
        }
        for (size_t i = 1; i < pictures.size(); ++i)
            EXPECT_GT(Difference(pictures[0], pictures[i]), 0.001f) << role.model << ", face " << i;
        ++row;

        // The last face of speech has to fade before the moods are shown, since the first mood is
        // the measure for the rest.
        Pass(quay, actor, 1);
        pictures.clear();
        for (const char* mood : Moods) {
            actor.body->PlayAnimation(mood, 1, AnimFlag::Layer, 0, 0, nullptr);
            Pass(quay, actor, 0.5f);
            pictures.push_back(Shoot(quay));
            Paste(sheet, pictures.back(), static_cast<int>(pictures.size()) - 1, row);
            // A mood lies as a layer over the body's animation. If it stayed, the next one would
            // be added on top of it.
            actor.body->PlayAnimation(mood, 1, AnimFlag::Remove, 0, 0, nullptr);
        }
        for (size_t i = 1; i < pictures.size(); ++i)
            EXPECT_GT(Difference(pictures[0], pictures[i]), 0.001f) << role.model << ", " << Moods[i];
        ++row;
    }
    Save(sheet, "faces");
}

TEST(FigureViews, ShowTheTownsfolkAtTheirPlaces) {
    const struct {
        Role role;
        Vector feet;
        float heading;
    } Places[] = {{Teveth, {27, 39, 0}, 215}, {Ysolt, {27, 9.8f, 0}, 270}, {Orsa, {40.6f, 36, 0}, 110}};
    constexpr int Width = 480, Height = 600;
    PlaceBench quay("quay", Width, Height);
    Picture sheet(std::size(Places) * Width, Height);
    for (int column = 0; const auto& [role, feet, heading] : Places) {
        Actor actor(quay, role);
        actor.Place(feet, heading);
        actor.Play("pause");
        quay.Follow(feet, heading);
        quay.camera->SetViewAngle(36);
        // The eye is 4 metres in front of the figure, 25 degrees to one side and 1.5 up. For
        // Teveth that is a heading of 190, and the eye is at about {27.7, 35.1, 1.5}. Follow comes
        // first, since this replaces the view that it chose.
        quay.Aim(feet + YawPitchRoll(heading - 25, 0, 0) * Vector(0, 4, 1.5f), feet + zaxis * 1.1f);
        const Picture picture = quay.Settle();
        Paste(sheet, picture, column++, 0);
        // The bench keeps the figure, so sinking it gives the same view without it. A low
        // difference then means that something hides it or that it was never in view.
        actor.Place(feet - zaxis * 100, heading);
        EXPECT_GT(Difference(picture, Shoot(quay)), 0.02f) << role.model << " can't be seen";
    }
    Save(sheet, "townsfolk");
}

TEST(FigureViews, TownsfolkHaveFacesAndOutlinesOfTheirOwn) {
    // The seven columns are the calm face, the speaking face, three moves and two outlines.
    // Another picture in the loop below needs another column.
    constexpr int Side = 280, Columns = 7;
    const Vector feet(32.5f, 33, 0.012f), tenMetresSouth(-1.5f, -9.9f, 1.2f);
    PlaceBench quay("quay", Side, Side);
    quay.Enter(feet);
    quay.Settle();
    Picture sheet(Columns * Side, std::size(Townsfolk) * Side);
    // The front outlines are kept through all rows, and each new one is compared with those before
    // it. Four figures make six pairs.
    std::vector<Picture> fronts;
    for (int row = 0; const auto& [name, role, moves] : Townsfolk) {
        SCOPED_TRACE(name);
        int column = 0;
        // Puts the picture into the next cell and hands it back, so that it can be shown and
        // measured in one expression.
        const auto show = [&](const Picture& picture) {
            Paste(sheet, picture, column++, row);
            return picture;
        };
        Actor actor(quay, role);
        actor.Place(feet, 20);
        actor.Play("pause");
        Pass(quay, actor, 0.1f);
        actor.body->PlayAnimation("pause", 0, 0, 0, 0, nullptr);
        const Vector face = actor.PartPosition("FBeyeL");
        quay.camera->SetViewAngle(26);
        quay.Aim(face + Vector(-0.7f, 1.05f, 0), face);
        const Picture calm = show(quay.Settle());

        constexpr uint8_t OpenMouthAndRaisedBrows[9] = {85, 255, 0, 0, 0, 0, 255, 255};
        constexpr float Start = 0, Angles[7] = {};
        actor.body->PlayWeightedOutOfOrderAnimation("talk", &Start, OpenMouthAndRaisedBrows, Angles, 1, 1.2f,
                                                    6);
        Pass(quay, actor, 1.1f);
        EXPECT_GT(Difference(calm, show(Shoot(quay))), 0.002f) << "the face doesn't speak";
        Pass(quay, actor, 1);

        quay.camera->SetViewAngle(32);
        quay.Aim(feet + Vector(-2, 3.8f, 1.5f), feet + zaxis * 1.1f);
        // The share says how far into the animation the picture is taken, so it suits animations
        // of any length. At 0.55, one of 2 seconds is caught after 1.1.
        for (const auto& [animation, heading, share] : {std::tuple{"pause", 0.0f, 0.55f},
                                                        {"chat", 60.0f, 0.2f},
                                                        {moves.back().animation, 150.0f, 0.45f}}) {
            actor.Place(feet, heading);
            Pass(quay, actor, actor.Play(animation) * share);
            show(Shoot(quay));
        }

        quay.camera->SetViewAngle(13.5f);
        quay.Aim(feet + tenMetresSouth, feet + zaxis * 1.12f);
        // A shadow changes pixels as the body does, and would become part of the outline.
        actor.body->TurnOffShadows();
        // Takes the figure and then the same view without it, so that only the figure is left.
        // Each figure starts "pause" afresh and is caught after 0.8 seconds, so the outlines
        // compare shapes at like moments. It stays sunk afterwards, which clears the place for the
        // next one.
        const auto outline = [&](float heading) {
            actor.Place(feet, heading);
            actor.Play("pause");
            Pass(quay, actor, 0.8f);
            const Picture figure = Shoot(quay);
            actor.Place(feet - zaxis * 100, heading);
            return show(Outline(figure, Shoot(quay)));
        };
        // The side view only goes into the sheet. The front view, turned towards the camera in the
        // south, is the one that is compared.
        outline(260);
        const Picture front = outline(170);
        for (const Picture& other : fronts)
            EXPECT_GT(Difference(front, other), 0.04f) << "two have nearly the same outline";
        fronts.push_back(front);
        ++row;
    }
    Save(sheet, "townsfolk_faces");
}

TEST_P(Figures, MoveInStripsOfFrames) {
    constexpr int Width = 260, Height = 200, Frames = 8;
    constexpr float MoreThanTheSea = 0.012f; // which moves behind the figure
    const auto& [name, role, moves] = GetParam();
    PlaceBench quay("quay", Width, Height);
    Actor actor(quay, role);
    quay.Enter(Stage);
    quay.camera->SetViewAngle(role.weapon ? 34 : 28);
    // The camera goes along with the figure. Otherwise mere travel would change the picture, and a
    // figure that slides without moving its limbs would pass.
    const auto watch = [&] {
        const Vector feet = actor.body->GetPosition();
        quay.Aim(feet + Vector(-0.8f, 4.6f, 1.7f),
                 feet + (role.weapon ? Vector(-0.3f, 0, 1.2f) : zaxis * 0.95f));
        quay.scene->SetSceneFocus(feet);
    };
    actor.Place(Stage, 90);
    watch();
    quay.Settle();

    Picture sheet(Frames * Width, static_cast<int>(moves.size() + 1) * Height);
    for (int row = 0; const auto& [animation, speed] : moves) {
        // A heading of 90 goes west, so the figure starts to the east by the way it covers in one
        // second, and then passes through the stage.
        actor.Place(Stage + Vector(speed, 0, 0), 90);
        const float length = actor.Play(animation);
        actor.ShowTrail(animation[0] == 'm');
        // A walk or run first goes through one whole length, so that its frames show it well under
        // way. For the other moves no time passes here, because their beginning matters.
        Pass(quay, actor, speed > 0 ? length : 0, speed);
        std::vector<Picture> frames;
        float change = 0;
        for (int frame = 0; frame < Frames; ++frame) {
            // The frames lie whole ticks apart and end before the animation does. A length of 1
            // second would give exactly 8 ticks. The small deduction makes them 7, so the eighth
            // frame comes after 56 of the 64 ticks.
            Pass(quay, actor, std::floor(length / Frames / Tick - 0.01f) * Tick, speed);
            watch();
            frames.push_back(Shoot(quay));
            Paste(sheet, frames.back(), frame, row);
            // The largest change from the first frame counts, since a move may end in the pose in
            // which it began.
            change = std::max(change, Difference(frames.front(), frames.back()));
        }
        EXPECT_GT(change, MoreThanTheSea) << animation << " stands still";
        ++row;
    }

    // The last row goes round the dead.
    actor.Play("deadbck2");
    Pass(quay, actor, 0.9f);
    for (int frame = 0; frame < Frames; ++frame) {
        const Vector middle = actor.body->GetPosition();
        // Eight views, 45 degrees apart, look down from 2 metres above the body.
        quay.Aim(middle + YawPitchRoll(frame * 360.0f / Frames, 0, 0) * Vector(0, 2.8f, 2), middle);
        Paste(sheet, Shoot(quay), frame, static_cast<int>(moves.size()));
    }
    Save(sheet, name);
}

TEST_P(Bodies, KeepPlantedFeetStill) {
    // In metres. A part lower than 3 mm counts as planted, may then slide less than 12 mm, and may
    // sink less than 10 mm into the ground. A speed that doesn't match the stride shows up as
    // sliding.
    constexpr float OnGround = 0.003f, MostSlide = 0.012f, DeepestInGround = -0.01f;
    PlaceBench bench("quay", 64, 64);
    Actor actor(bench, GetParam().role);
    for (const auto& [animation, speed] : GetParam().moves)
        for (const char* part : {"heelR", "heelL", "toeR", "toeL"}) {
            SCOPED_TRACE(std::string(animation) + ", " + part);
            // The figure starts at the origin, so the height of a part is its height above the
            // soles' ground, with nothing to subtract.
            actor.Place({}, 30);
            const float length = actor.Play(animation);
            std::optional<Vector> planted;
            float slide = 0, lowest = 1;
            // What repeats is followed for two lengths, so that the passage from its end to its
            // beginning is checked too.
            for (float time = 2 * Tick; time < length * (speed > 0 ? 2 : 1); time += Tick) {
                Pass(bench, actor, Tick, speed);
                const Vector point = actor.PartPosition(part);
                lowest = std::min(lowest, point.z);
                // The first point of contact is kept until the part lifts. If it lands at A and is
                // at B a tick later, the slide is the way from A to B. Once lifted there is no
                // such point, so the next line adds nothing. The order of these two lines matters.
                planted = point.z < OnGround ? std::optional(planted.value_or(point)) : std::nullopt;
                slide = std::max(slide, magnitude(point - planted.value_or(point)));
            }
            EXPECT_LT(slide, MostSlide);
            EXPECT_LT(lowest, OnGround) << "it never touches the ground";
            EXPECT_GT(lowest, DeepestInGround);
        }
}

// The parts are looked up by name, so a model with a renamed bone would load and yet fail here.
TEST_P(Bodies, HaveThePartsThatTheGameLooksFor) {
    PlaceBench bench("quay", 64, 64);
    const Actor actor(bench, GetParam().role);
    for (const char* part : {"camerahook", "halohook", "HeadBone", "hturn_g", "WeapHook1", "WeapHook2"})
        EXPECT_TRUE(actor.body->GetPart(part)) << part;
    for (const std::string volume :
         {"BLArmUppeL01", "UlnaL01", "BLArmUppeR01", "UlnaR01", "LegUppeL", "LegLoweL", "LegUppeR",
          "LegLoweR", "SpinBone1", "SpinBone2", "HeadBone"})
        EXPECT_TRUE(actor.body->GetPart((volume + "_Collision").c_str())) << volume;
}

TEST_P(Figures, StrikeAFoeAheadBetweenTheEventsOfTheBlow) {
    PlaceBench bench("quay", 64, 64);
    Actor actor(bench, GetParam().role), foe(bench, Wader);
    actor.Place(Stage, 0);
    foe.Place(Stage + yaxis * 2, 180);
    foe.Play("ready");

    bool armed = false, struck = false;
    // Serves both events: "HitOn" sets the flag and "HitOff" clears it. The flag is the address
    // given at registration. The lambda captures nothing, so it can be passed as a plain function.
    const auto arm = [](CZypObject*, const char* event, void* flag, void*) {
        *static_cast<bool*>(flag) = event == std::string_view("HitOn");
    };
    StringCallBack* const listeners[] = {actor.body->RegisterStringCallBack(arm, "HitOn", &armed, 0, true),
                                         actor.body->RegisterStringCallBack(arm, "HitOff", &armed, 0, true)};
    // The weapon's first collision part strikes, or the right forearm if there is no weapon.
    PartCollision* striker = actor.weapon ? actor.weapon->m_collisionParts[0]
                                          : actor.body->PartNamed("UlnaR01_Collision")->AsPartCollision();
    const auto touches = [&](PartCollision* part) {
        return striker->Intersect(part, striker->GetRadius(), part->GetRadius());
    };
    const float length = actor.Play("m1");
    for (float time = 2 * Tick; time < length; time += Tick) {
        // The bench is stepped directly, without Advance. The way forward that is checked at the
        // end can therefore come only from the blow's own animation.
        bench.Step(Tick);
        // A touch counts only between the two events. One that comes before or after them is not
        // enough, and one good touch is remembered.
        struck |= armed && std::ranges::any_of(foe.body->m_collisionParts, touches);
    }
    EXPECT_TRUE(struck);
    // The touch above needs "HitOn", so a cleared flag shows that "HitOff" came after it.
    EXPECT_FALSE(armed);
    EXPECT_GT(actor.body->GetPosition().y, Stage.y + 0.3f) << "the blow doesn't carry the figure forward";
    // The listeners hold the address of a local variable, so they have to go before it does. The
    // checks above aren't fatal, so this is reached even when they fail.
    for (StringCallBack* listener : listeners)
        actor.body->DeregisterStringCallback(listener);
}

// The names replace the running numbers, so a test reads Sample/Figures.MoveInStripsOfFrames/pole.
INSTANTIATE_TEST_SUITE_P(Sample, Figures, testing::ValuesIn(Repertoires),
                         [](const auto& info) { return info.param.name; });
INSTANTIATE_TEST_SUITE_P(Fighters, Bodies, testing::ValuesIn(Repertoires),
                         [](const auto& info) { return info.param.name; });
// The second set for Bodies needs its own prefix, which keeps its tests apart from those of the
// fighters.
INSTANTIATE_TEST_SUITE_P(Townsfolk, Bodies, testing::ValuesIn(Townsfolk),
                         [](const auto& info) { return info.param.name; });
