/*
 * Checks how particles look, by counting lit pixels, reading colours at the centre of the picture
 * or reading the vertices made for drawing. Dot gives a plain particle to which each test adds
 * what it needs. Make puts an emitter into the scene and leaves its object in the fixture, so a
 * test deletes that object before the next case if the pictures must not mix. Running an emitter
 * moves its time on, while vertices and frame numbers are read after drawing; a frame of zero
 * seconds does that without making the particles older.
 */
#include "engine/particles/EmitterBuckets.h"
#include "tests/engine/particles/EmitterBench.h"

#include <set>

namespace {

using enum kit::Emitter::Flag;

// From this far the camera sees 16 pixels for each unit.
const float Distance = 2 / std::tan(DegToRad(22.5f));

// One particle of size 1 that stays as it is.
kit::Emitter Dot(std::string render = "Normal", uint32_t flags = 0, kit::Vec3 color = {1, 0, 0},
                 float alpha = 1) {
    // Seen from the front at the usual distance, such a particle covers 16 by 16 = 256 pixels.
    return {.update = "Single",
            .render = std::move(render),
            .values = {{"birthrate", 9}, {"sizeStart", 1}, {"alphaStart", alpha}},
            .colorStart = color,
            .flags = flags};
}

class ParticlePictures : public EmitterTest {
protected:
    // The first frame of a scene runs its emitters ahead, so it comes before there are any.
    ParticlePictures() {
        // The view goes along y, so x and z span the picture and the origin falls on its centre.
        bench.Aim({0, -Distance, 0}, {});
        bench.RenderFrame();
    }

    Color Centre() { return bench.Shot(0.1f).At(32, 32); }

    // The vertices of the first particle after so many seconds.
    std::array<RenderVertexVTC, 4> QuadAfter(PartEmitter& emitter, float seconds) {
        // The time passes here alone, and calls add up: 0.25 and then 0.5 seconds show the
        // particle at 0.75.
        Run(emitter, 1, seconds);
        bench.RenderFrame(0);
        return emitter.m_lstRenderParticles[0].m_aVertices;
    }
};

TEST_F(ParticlePictures, FaceAsTheirRenderTypeSays) {
    // A count of 0 means that the particle is seen edge-on or from its back. The last case shows
    // that render types are compared with regard to case.
    const struct {
        const char* render;
        int fromFront, fromAbove, fromBelow;
    } cases[] = {{"Normal", 256, 256, 256},
                 {"Billboard_to_Local_Z", 256, 0, 0},
                 {"Billboard_to_World_Z", 0, 256, 0},
                 {"Aligned_to_World_Z", 256, 0, 0},
                 {"Aligned_to_Particle_Dir", 0, 256, 256},
                 {"Motion_Blur", 256, 256, 256},
                 {"normal", 0, 0, 0}};
    for (const auto& [render, fromFront, fromAbove, fromBelow] : cases) {
        SCOPED_TRACE(render);
        Make(Dot(render));
        // The pitch lays the emitter's own z axis level. Otherwise the types that follow the local
        // and the world axis would look alike.
        object->SetOrientation(YawPitchRoll(0, 90, 0));
        bench.Aim({0, -Distance, 0}, {});
        EXPECT_EQ(CountLit(bench.Shot(0.1f)), fromFront);
        // Looking straight down or up needs another up vector, as z would be parallel to the view.
        bench.Aim({0, 0, Distance}, {}, yaxis);
        EXPECT_EQ(CountLit(bench.Shot(0.1f)), fromAbove);
        bench.Aim({0, 0, -Distance}, {}, yaxis);
        EXPECT_EQ(CountLit(bench.Shot(0.1f)), fromBelow);
        delete object;
    }
}

TEST_F(ParticlePictures, FormRibbonsAndBolts) {
    kit::Emitter ribbon = Dot("Linked");
    ribbon.batchPositions = {{-1.5f, 0, 0}, {0, 0, 0}, {1.5f, 0, 0}};
    Make(ribbon);
    // The ribbon spans 3 units from the first to the last particle, 48 pixels, and is one particle
    // size, 16 pixels, wide.
    EXPECT_EQ(CountLit(bench.Shot(0.1f)), 48 * 16);
    // The ribbon must be gone before the bolt's pixels are counted.
    delete object;

    kit::Emitter bolt = Dot("Linked");
    bolt.update = "Lightning";
    bolt.values["lightningSubDiv"] = 3;
    PartEmitter& emitter = Make(bolt, {0, 0, -1}, kit::Vec3{0, 0, 2});
    // From z = -1 to the target at 1 there are 2 units, 32 pixels. Subdividing must not change the
    // covered area here.
    EXPECT_EQ(CountLit(bench.Shot(0.1f)), 32 * 16);
    // A bolt without its target has no end to reach and is not drawn.
    delete emitter.m_pTarget.Get();
    EXPECT_EQ(CountLit(bench.Shot(0.1f)), 0);
}

TEST_F(ParticlePictures, BlendAsTheirTypeSaysWhereverTheyAreSorted) {
    // The dot gives 0.5 times its alpha of 0.5, about 64 of red. Normal blending also halves the
    // blue behind it from 128 to 64, additive blending leaves it, and punch-through replaces it
    // with the full red of 128. A distorting dot adds no colour of its own. Unlike render types,
    // blend names are accepted in any case.
    const struct {
        const char* blend;
        uint32_t flags;
        int red, blue;
    } cases[] = {
        {"normal", 0, 64, 64},   {"Normal", SortedAsObject, 64, 64}, {"Normal", SortedAsParticles, 64, 64},
        {"Lighten", 0, 64, 128}, {"Punch-Through", 0, 128, 0},       {"Normal", Distortion, 0, 128}};
    // This blue dot stands 1 behind the others and stays for all cases, since the deletion below
    // takes the newer object.
    Make(Dot("Normal", SortedAsObject, {0, 0, 0.5f}), {0, 1, 0});
    for (const auto& [blend, flags, red, blue] : cases) {
        SCOPED_TRACE(std::string(blend) + " " + std::to_string(flags));
        kit::Emitter dot = Dot("Normal", flags, {0.5f, 0, 0}, 0.5f);
        dot.blend = blend;
        Make(dot);
        const Color color = Centre();
        EXPECT_NEAR(color.r, red, 2);
        EXPECT_NEAR(color.b, blue, 2);
        delete object;
    }
}

TEST_F(ParticlePictures, ShowTheCellOfTheirFrame) {
    bench.AddResource("cells.txb",
                      kit::WriteTexture({.pictures = {kit::ImageOf(
                                             2, 2, {0xFF000080, 0xFF808080, 0xFF800000, 0xFF008000})}}));
    kit::Emitter dot = Dot();
    dot.texture = "cells";
    // White leaves the colours of the cells as they are.
    dot.colorStart = {1, 1, 1};
    dot.xGrid = dot.yGrid = 2;
    dot.values.insert({{"fps", 10}, {"frameEnd", 3}});
    Make(dot);
    // Two short frames put the age a little past zero, so the later steps of 0.1 don't fall on the
    // very moment a frame changes.
    bench.RenderFrame(0.01f);
    bench.RenderFrame(0.01f);
    // The first cell, red, is over by the first picture. After the fourth the animation rests, so
    // grey comes twice.
    for (const Color expected : {Color{0, 128, 0}, {0, 0, 128}, {128, 128, 128}, {128, 128, 128}}) {
        const Color color = Centre();
        EXPECT_TRUE(IsAt({float(color.r), float(color.g), float(color.b)},
                         {float(expected.r), float(expected.g), float(expected.b)}, 10));
    }
    delete object;

    // Halfway from the first frame to the second, which is green; the third is blue.
    dot.frameBlending = true;
    Make(dot);
    // The particle is less than 5 away and the fog begins at 50, so switching it on must not
    // change the blended colour.
    bench.scene->SetFog(true);
    bench.scene->SetFogRange(50, 90);
    bench.RenderFrame(0.05f);
    const Color blended = bench.Shot(0.05f).At(32, 32);
    EXPECT_NEAR(blended.g, 128 * 0.25, 5);
    EXPECT_NEAR(blended.b, 128 * 0.125, 5);
}

TEST_F(ParticlePictures, PlayTheirFramesInEitherDirection) {
    // In 0.55 seconds at 10 frames a second there are five steps. From 2 they reach 7, or stop at
    // a last frame of 5; from 9 down to 2 they reach 4. With wrapping, 2 to 5 goes 3, 4, 5, 2, 3,
    // and 5 to 2 goes 4, 3, 2, 5, 4.
    const struct {
        float first, last;
        bool wraps;
        int expected;
    } cases[] = {{2, 9, false, 7}, {2, 5, false, 5}, {9, 2, false, 4}, {2, 5, true, 3}, {5, 2, true, 4}};
    for (const auto& [first, last, wraps, expected] : cases) {
        kit::Emitter dot = Dot("Normal", wraps ? uint32_t{RandomStartFrame} : 0);
        dot.values.insert({{"fps", 10}, {"frameStart", first}, {"frameEnd", last}});
        PartEmitter& emitter = Make(dot);
        Run(emitter, 1, 0);
        // The flag that makes the frames wrap also picks the first one at random, so the start is
        // set by hand once the particle exists.
        emitter.m_lstParticles[0]->m_nFrame = static_cast<int>(first);
        Run(emitter, 1, 0.55f);
        bench.RenderFrame(0);
        EXPECT_EQ(emitter.m_lstParticles[0]->m_nFrame, expected) << first << " to " << last;
    }
}

TEST_F(ParticlePictures, GoOnWithTheirFramesWhenTheirLifeBeginsAnew) {
    kit::Emitter dot = Dot();
    dot.loop = true;
    dot.values.insert({{"fps", 10}, {"frameEnd", 9}, {"lifeExp", 0.3f}});
    PartEmitter& emitter = Make(dot);
    Run(emitter, 1, 0);
    for (int i = 0; i < 7; i++) {
        Run(emitter, 1, 0.11f);
        bench.RenderFrame(0);
    }
    // An age below 0.3 after 0.77 seconds proves that the life began anew. Frames reckoned from
    // the age alone could not get past 2, but the count goes on to 7.
    ASSERT_LT(emitter.m_lstParticles[0]->m_fAge, 0.3f);
    EXPECT_EQ(emitter.m_lstParticles[0]->m_nFrame, 7);
}

TEST_F(ParticlePictures, ShuffleTheirFramesWithinTheRange) {
    // The same range is given in both directions and must yield the same frames.
    for (const auto& [first, last] : {std::pair{2.0f, 4.0f}, {4, 2}}) {
        kit::Emitter dot = Dot("Normal", RandomFrameOrder | SortedAsParticles);
        dot.values.insert({{"fps", 10}, {"frameStart", first}, {"frameEnd", last}});
        PartEmitter& emitter = Make(dot);
        std::vector<int> frames;
        for (int i = 0; i < 30; i++) {
            Run(emitter, 1, 0.1f);
            // Calling RenderFunc outside a frame needs the global camera set by hand, and it must
            // not stay set afterwards.
            CurrentCamera = bench.camera.get();
            emitter.RenderFunc();
            CurrentCamera = nullptr;
            frames.push_back(emitter.m_lstParticles[0]->m_nFrame);
        }
        // Played in order, they would have come to rest on the last one by now.
        EXPECT_EQ(std::set(frames.begin() + 5, frames.end()), (std::set{2, 3, 4}));
    }
}

TEST_F(ParticlePictures, ChangeOverTheirLife) {
    kit::Emitter dot = Dot("Normal", SortedAsParticles, {3, 0, 0});
    dot.colorEnd = {1, 1, 0};
    // The middle colour is left at white, and the final alpha at zero. A height of its own is
    // given only for the end; as long as there is none, the height follows the width.
    dot.values.insert({{"lifeExp", 1},
                       {"percentStart", 0},
                       {"percentMid", 0.5f},
                       {"percentEnd", 1},
                       {"alphaMid", 1},
                       {"sizeMid", 3},
                       {"sizeEnd", 3},
                       {"sizeEnd_y", 2}});
    PartEmitter& emitter = Make(dot);
    Run(emitter, 1, 0);
    // The times add up to 0.25, 0.75 and 9.75. At first the size is halfway from 1 to 3, so the
    // corner is at 1, and red, halfway from 3 to 1, is cut to 255. At 0.75 the height is halfway
    // from 0 to 2, which puts the corner at 0.5. After the end of its life the particle keeps the
    // final values.
    const struct {
        float seconds;
        uint32_t color;
        Vector corner;
    } moments[] = {
        {0.25f, 0xFFFF8080, {1, 0, 1}}, {0.5f, 0x80FFFF80, {1.5f, 0, 0.5f}}, {9, 0x00FFFF00, {1.5f, 0, 1}}};
    for (const auto& [seconds, color, corner] : moments) {
        const RenderVertexVTC vertex = QuadAfter(emitter, seconds)[2];
        EXPECT_EQ(vertex.color, color);
        EXPECT_TRUE(IsAt(vertex.position, corner));
    }
}

TEST_F(ParticlePictures, SpinAndStreak) {
    kit::Emitter spinning = Dot("Normal", SortedAsParticles);
    spinning.values["particleRot"] = HalfTurn / 4;
    PartEmitter& wheel = Make(spinning);
    Run(wheel, 1, 0);
    // An eighth of a full turn in one second brings the corner from (0.5, 0.5) straight above the
    // centre, at the root of 0.5.
    EXPECT_TRUE(IsAt(QuadAfter(wheel, 1)[2].position, {0, 0, 0.7071f}));

    kit::Emitter flying = Dot("Motion_Blur", SortedAsParticles);
    flying.values["sizeStart"] = 0.25f;
    flying.values.insert({{"velocity", 1}, {"blurlength", 100}, {"lifeExp", 9}});
    PartEmitter& streak = Make(flying);
    Run(streak, 1, 0);
    const auto quad = QuadAfter(streak, 1);
    // After one second the particle is at z = 1. The streak reaches from half a size beyond it to
    // half a size behind its starting point, and fades to a quarter of the alpha there.
    EXPECT_TRUE(IsAt(quad[0].position, {0.125f, 0, 1.125f}));
    EXPECT_TRUE(IsAt(quad[2].position, {-0.125f, 0, -0.125f}));
    EXPECT_EQ(quad[0].color >> 24, 255u);
    EXPECT_EQ(quad[2].color >> 24, 63u);
}

TEST_F(ParticlePictures, AreWholeObjectsWithAChunkModel) {
    bench.InstallTexture("red", 0xFFFF0000);
    bench.Add(kit::MaterialResource(1, {.textures = {"red"}}));
    bench.Add(BoxModel("stone", 1));
    const int objects = g_nCountOfGobs;
    for (const char* chunk : {"stone", "missing"}) {
        SCOPED_TRACE(chunk);
        Make({.update = "Explosion",
              .values = {{"birthrate", 2}, {"lifeExp", 0.45f}, {"sizeStart", 0.25f}, {"velocity", 4}},
              .chunkModel = chunk});
        object->DoStringEvent("Detonate", nullptr);
        for (int frame = 0; frame < 4; frame++)
            bench.RenderFrame(0.1f);
        // Comparing with a std::string compares the text and not the two addresses.
        const bool exists = chunk == std::string("stone");
        EXPECT_EQ(bench.Read().At(32, 14).r, exists ? 255 : 0);
        EXPECT_EQ(bench.Read().At(32, 32).r, 0);
        // The emitter's object and two chunks make three. Without the model there is only the
        // emitter's object.
        EXPECT_EQ(g_nCountOfGobs, objects + (exists ? 3 : 1));

        object->DoStringEvent("Detonate", nullptr);
        for (int frame = 0; frame < 2; frame++)
            bench.RenderFrame(0.1f);
        // The second blast adds two chunks, but the first two have outlived their 0.45 seconds by
        // now, so the number stays.
        EXPECT_EQ(g_nCountOfGobs, objects + (exists ? 3 : 1));
        // Deleting the emitter in the midst of a frame takes the living chunks along.
        bench.RenderFrame(0.1f, [&] { delete object; });
        EXPECT_EQ(g_nCountOfGobs, objects);
    }
}

TEST_F(ParticlePictures, AreDrawnFromBackToFrontButByRenderOrderWithinAnObject) {
    kit::Emitter first = Dot("Normal", 0, {0.5f, 0, 0}), second = Dot("Normal", 0, {0, 0.5f, 0});
    first.texture = second.texture = "white";
    // The green dot is farther away and comes first in the model, yet its higher order draws it
    // over the red one.
    second.renderOrder = 1;
    bench.Make({.name = "pair",
                .nodes = {{.name = "second", .content = second, .position = {0, 0.5f, 0}},
                          {.name = "first", .content = first}}});
    Make(Dot("Normal", 0, {0, 0, 0.5f}));
    // Both ways of sorting must agree: the blue dot is hidden at y = 2, behind the pair, and
    // covers it at y = -2.
    for (const int oldSort : {1, 0}) {
        g_nEmittersOldSort = oldSort;
        object->SetPosition({0, 2, 0});
        EXPECT_NEAR(Centre().g, 128, 2);
        object->SetPosition({0, -2, 0});
        EXPECT_NEAR(Centre().b, 128, 2);
    }
    // The blue dot is still in front, so its absence shows that the switch stops the drawing.
    enableemitters = 0;
    EXPECT_EQ(Centre().b, 0);
}

TEST_F(ParticlePictures, OfARoomAreGroupedBySpotWithAdditiveOnesLast) {
    kit::Emitter glow = Dot("Normal", 0, {0.5f, 0, 0}), smoke = Dot("Normal", 0, {0, 0.5f, 0});
    // The glow lies 0.05 behind the opaque smoke. Sorted by distance alone it would be covered;
    // drawn last, it adds its red of 128 to the green.
    glow.texture = smoke.texture = "white";
    glow.blend = "Lighten";
    bench.Add(kit::Model{.name = "hall",
                         .nodes = {{.name = "glow", .content = glow, .position = {0, 0.05f, 0}},
                                   {.name = "smoke", .content = smoke},
                                   {.name = "ground", .content = LevelGround(20), .position = {0, 0, -1}}},
                         .flags = kit::Model::Room});
    bench.scene->SetCurrentRoom(bench.AddRoom("hall"));
    bench.RenderFrame(0.1f);
    const Color color = Centre();
    EXPECT_NEAR(color.r, 128, 2);
    EXPECT_NEAR(color.g, 128, 2);
}

} // namespace
