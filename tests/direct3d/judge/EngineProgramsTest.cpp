/*
 * Draws one point for each vertex with the engine's vertex programs and compares what they put out
 * with the same formulas written in C++. GlazeScene fills the 96 constants and the vertex streams,
 * keeps copies of both, and computes the expected values from these copies. Its Expect shows one
 * output register at a time through a small pixel shader, and fog is checked by its effect on the
 * color. A test has to set its program before it calls either check.
 */
#include <algorithm>

#include "direct3d/judge/EngineProgramTexts.h"
#include "direct3d/judge/Nearness.h"
#include "direct3d/judge/PointTarget.h"
#include "direct3d/judge/Vectors.h"

using namespace judge;

namespace {

constexpr int Vertices = 8;

struct Vertex {
    Float3 position;
    Float3 normal;
};
using Coordinates = std::array<float, 2>;
using Frame = std::array<Float3, 3>;

// Both Glaze programs share this declaration, though each reads only a part of it. The offsets
// follow from Vertex and Frame: a Float3 takes 12 bytes, so the normal starts at 12 and the
// frame's vectors at 0, 12 and 24.
constexpr D3DVERTEXELEMENT9 GlazeElements[] = {
    {0, 0, D3DDECLTYPE_FLOAT3, D3DDECLMETHOD_DEFAULT, D3DDECLUSAGE_POSITION, 0},
    {0, 12, D3DDECLTYPE_FLOAT3, D3DDECLMETHOD_DEFAULT, D3DDECLUSAGE_NORMAL, 0},
    {2, 0, D3DDECLTYPE_FLOAT2, D3DDECLMETHOD_DEFAULT, D3DDECLUSAGE_TEXCOORD, 0},
    {3, 0, D3DDECLTYPE_FLOAT3, D3DDECLMETHOD_DEFAULT, D3DDECLUSAGE_TANGENT, 0},
    {3, 12, D3DDECLTYPE_FLOAT3, D3DDECLMETHOD_DEFAULT, D3DDECLUSAGE_TANGENT, 1},
    {3, 24, D3DDECLTYPE_FLOAT3, D3DDECLMETHOD_DEFAULT, D3DDECLUSAGE_TANGENT, 2},
    D3DDECL_END(),
};

// A scene with constants for everything that the programs read, and vertices in front of them.
class GlazeScene {
public:
    GlazeScene()
        : target(Vertices) {
        // Every constant gets a value first, so that the lines below need to replace only those
        // that must lie in some range.
        for (int i = 0; i < 96; ++i)
            c[i] = Noise4(i);
        // The transform to the target takes the second component across it, at twice the size.
        c[0] = {0, 4, 0, 0};
        // With c[3] the w is 2, so x comes to 4 * y / 2 = 2 * y. That is why the vertices below
        // get half of PlaceOf(i) as their y. The depth is (0.25 * z + 0.5) / 2, which stays
        // between 0 and 0.5 for z from -2 to 2.
        c[1] = {0.25F, 0, 0, 0};
        c[2] = {0, 0, 0.25F, 0.5F};
        c[3] = {0, 0, 0, 2};
        // Near the eye, since fog ends at 1.
        c[8] = {0.25F, 0.125F, 0, 0.25F};
        c[9] = {0, 0.25F, -0.125F, 0.125F};
        c[10] = {0.125F, 0, 0.25F, -0.25F};
        // Keeps the w of eye positions at 1, as c[89] does for the positions that the lights use.
        c[11] = {0, 0, 0, 1};
        c[13][3] = 1.5F;
        // The bounds of the lit color: x is the upper one and w the lower one.
        c[15] = {1, 1, 1, 0};
        // The programs take x as 0 and w as 1; they don't read the other two.
        c[16] = {0, 2, 3, 1};
        c[89] = {0, 0, 0, 1};
        // Colours are within 0 and 1.
        for (int color : {6, 93, 94, 95})
            for (float& component : c[color])
                component = std::abs(component) / 2;
        // These are the lights' registers 87, 82 and 77, less 4. The divisor is at least 0.5 at
        // any distance, so it can't reach 0.
        for (int attenuation : {83, 78, 73})
            c[attenuation] = {0.5F, 0.25F, 0.125F, 1};
        // Has to follow all changes to c, or the program and the expected values would use
        // different constants.
        for (int i = 0; i < 96; ++i)
            target.SetConstant(i, c[i]);

        for (int i = 0; i < Vertices; ++i) {
            vertices.push_back({Noise3(i + 500), Normalize(Noise3(i + 600))});
            vertices[i].position[1] = target.PlaceOf(i) / 2;
            coordinates.push_back({Noise(i + 700), Noise(i + 800)});
            frames.push_back({Noise3(i + 900), Noise3(i + 1000), Noise3(i + 1100)});
        }
        // The stream numbers must match the first column of GlazeElements.
        target.SetStream(0, vertices);
        target.SetStream(2, coordinates);
        target.SetStream(3, frames);
    }

    Float4 EyePosition(int i) const { return Apply(8, 9, 10, 11, Point(vertices[i].position)); }
    Float4 Apply(int x, int y, int z, int w, const Float4& value) const {
        return {Dot(c[x], value), Dot(c[y], value), Dot(c[z], value), Dot(c[w], value)};
    }
    // Leaves out the fourth component of the rows, so directions turn but don't move.
    Float3 Turn(int x, int y, int z, const Float3& value) const {
        return {Dot(Xyz(c[x]), value), Dot(Xyz(c[y]), value), Dot(Xyz(c[z]), value)};
    }

    // Compares what the pixel shader shows with the value of each vertex.
    void Expect(const std::string& shown, const std::function<Float4(int)>& expected) {
        SCOPED_TRACE(shown);
        // For "t0" the shader declares t0 and moves it to oC0, so the pixel of vertex i holds the
        // register's four components as they are.
        const std::vector<Float4> drawn = target.Draw("ps_2_0\ndcl " + shown + "\nmov oC0, " + shown);
        for (int i = 0; i < Vertices; ++i)
            EXPECT_TRUE(IsNear(expected(i), drawn[i])) << "vertex " << i;
    }
    // White fog over black.
    void ExpectFogAtTheDistance() {
        // Fog mixes the pixel with the fog color, and a factor of 1 leaves the pixel alone. With
        // white over black, red is 1 - factor, and the factor is the distance that the program
        // wrote: 0.25 shows as 0.75. The state is reset at the end, or later draws would be fogged
        // too.
        target->SetRenderState(D3DRS_FOGENABLE, TRUE);
        target->SetRenderState(D3DRS_FOGCOLOR, 0xFFFFFF);
        const std::vector<Float4> drawn = target.Draw("ps_2_0\ndef c0, 0, 0, 0, 1\nmov oC0, c0");
        for (int i = 0; i < Vertices; ++i)
            EXPECT_NEAR(drawn[i][0], 1 - Length(Xyz(EyePosition(i))), 1e-4F) << "vertex " << i;
        target->SetRenderState(D3DRS_FOGENABLE, FALSE);
    }

    PointTarget target;
    std::array<Float4, 96> c;
    std::vector<Vertex> vertices;
    std::vector<Coordinates> coordinates;
    std::vector<Frame> frames;
};

} // namespace

TEST(EnginePrograms, GlazeEnvironmentCarriesTheFrameToTheCamera) {
    GlazeScene scene;
    if (!scene.target.IsReady())
        FAIL() << "The renderer draws no pixels of floats.";
    const auto& c = scene.c;
    scene.target.SetProgram(GlazeEnvironment, GlazeElements);
    scene.Expect("t0", [&](int i) {
        const auto& [u, v] = scene.coordinates[i];
        return Float4{u * c[14][0], v * c[14][0], c[16][3], c[16][3]};
    });
    for (const auto& [shown, row] : {std::pair{"t1", 92}, {"t2", 91}, {"t3", 90}}) {
        scene.Expect(shown, [&, row = row](int i) {
            Float4 result;
            // Component k belongs to vector k of the frame, so a register holds one row applied to
            // all three vectors and not one turned vector.
            for (int k = 0; k < 3; ++k)
                result[k] = Dot(Xyz(c[row]), Scale(scene.Turn(8, 9, 10, scene.frames[i][k]), c[13][3]));
            const Float4 eye = scene.EyePosition(i);
            result[3] = Dot(Xyz(c[row]), Scale(Xyz(eye), -1 / eye[3]));
            return result;
        });
    }
    scene.ExpectFogAtTheDistance();
}

TEST(EnginePrograms, GlazeIsLitByThreeLightsAndARim) {
    GlazeScene scene;
    if (!scene.target.IsReady())
        FAIL() << "The renderer draws no pixels of floats.";
    const auto& c = scene.c;
    scene.target.SetProgram(Glaze.c_str(), GlazeElements);
    // The normal is turned to the eye and from there to the space of the lights. The scale
    // c[13][3] is applied once, after both turns.
    const auto eyeNormal = [&](int i) { return scene.Turn(8, 9, 10, scene.vertices[i].normal); };
    const auto position = [&](int i) { return Xyz(scene.Apply(92, 91, 90, 89, scene.EyePosition(i))); };
    const auto normal = [&](int i) { return Scale(scene.Turn(92, 91, 90, eyeNormal(i)), c[13][3]); };

    // The stream gives two floats, and Direct3D fills up the missing components with 0 and 1.
    scene.Expect("t0", [&](int i) { return Float4{scene.coordinates[i][0], scene.coordinates[i][1], 0, 1}; });
    scene.Expect("t1", [&](int i) {
        const float facing =
            c[14][3] + std::abs(Dot(Normalize(Xyz(scene.EyePosition(i))), Scale(eyeNormal(i), c[13][3])));
        return Float4{facing, facing, facing, facing};
    });
    scene.Expect("v0", [&](int i) {
        Float4 color{0, 0, 0, c[94][3]};
        for (int light = 0; light < 3; ++light) {
            // Points at the light's position, with its other constants at negative indexes. For
            // the second light that is c[82], with below[-1] as c[81], below[-2] as c[80] and the
            // falloff in c[78].
            const Float4* below = &c[87 - 5 * light];
            const Float3 way = Subtract(Xyz(below[0]), position(i));
            const float distance = Length(way);
            const Float4& falloff = below[-4];
            const float attenuation =
                1 / (falloff[0] + falloff[1] * distance + falloff[2] * distance * distance);
            const float facing = std::max(Dot(normal(i), Normalize(way)), 0.0F);
            for (int k = 0; k < 3; ++k)
                color[k] += attenuation * (below[-1][k] * c[95][k] + facing * below[-2][k] * c[94][k]);
        }
        for (int k = 0; k < 3; ++k)
            color[k] = std::clamp(color[k] + c[93][k], c[15][3], c[15][0]);
        return color;
    });
    scene.Expect("v1", [&](int) { return c[6]; });
    scene.Expect("t3", [&](int i) {
        // Points from the light to the vertex, which is the program's -r4. So the second term of
        // the rim grows where the normal points away from the light.
        const Float3 fromLight = Scale(Normalize(Subtract(Xyz(c[7]), position(i))), -1);
        const Float3 view = Normalize(Subtract(position(i), Xyz(c[88])));
        const float rim = std::max(std::abs(Dot(view, normal(i))), std::max(Dot(fromLight, normal(i)), 0.0F));
        return Float4{rim, Dot(view, fromLight) + c[16][3], 0, 1};
    });
    scene.ExpectFogAtTheDistance();
}

TEST(EnginePrograms, TransformedVerticesStayWhereTheyAre) {
    PointTarget target(Vertices);
    if (!target.IsReady())
        FAIL() << "The renderer draws no pixels of floats.";
    // The members lie at the offsets 0, 16 and 20 that the declaration below names.
    struct Vertex {
        Float4 position;
        D3DCOLOR color;
        Coordinates coordinates;
    };
    target.SetProgram(
        Transformed,
        std::array{
            D3DVERTEXELEMENT9{0, 0, D3DDECLTYPE_FLOAT4, D3DDECLMETHOD_DEFAULT, D3DDECLUSAGE_POSITION, 0},
            D3DVERTEXELEMENT9{0, 16, D3DDECLTYPE_D3DCOLOR, D3DDECLMETHOD_DEFAULT, D3DDECLUSAGE_COLOR, 0},
            D3DVERTEXELEMENT9{0, 20, D3DDECLTYPE_FLOAT2, D3DDECLMETHOD_DEFAULT, D3DDECLUSAGE_TEXCOORD, 0},
            D3DVERTEXELEMENT9 D3DDECL_END()}
            .data());
    std::vector<Vertex> vertices;
    // The program multiplies by the w of 4, which brings x back to PlaceOf(i). The color's bytes
    // are multiples of 17, so they come out as short fractions: 51 / 255 = 0.2 for alpha, 0.4 for
    // red, 0.6 for green and 17 * i / 255 = i / 15 for blue.
    for (int i = 0; i < Vertices; ++i)
        vertices.push_back(
            {{target.PlaceOf(i) / 4, 0, 0, 4}, D3DCOLOR_ARGB(51, 102, 153, 17 * i), {Noise(i), 1}});
    target.SetStream(0, vertices);
    const std::vector<Float4> colors = target.Draw("ps_2_0\ndcl v0\nmov oC0, v0");
    const std::vector<Float4> coordinates = target.Draw("ps_2_0\ndcl t0\nmov oC0, t0");
    for (int i = 0; i < Vertices; ++i) {
        EXPECT_TRUE(IsNear({0.4F, 0.6F, i / 15.0F, 0.2F}, colors[i])) << "vertex " << i;
        EXPECT_TRUE(IsNear({Noise(i), 1, 0, 1}, coordinates[i])) << "vertex " << i;
    }
}
