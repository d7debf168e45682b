/*
 * Parses short mesh sources and checks the geometry that results. The first test looks at the
 * normals, tangents and texture coordinates of turned shapes, the second compares the vertices of
 * repeated copies, and the last expects complaints to begin with the line at fault.
 */
#include "kit/formats/Mesh.h"

#include <gtest/gtest.h>

#include <cmath>
#include <stdexcept>

namespace {

float Dot(const float* a, const float* b) {
    return a[0] * b[0] + a[1] * b[1] + a[2] * b[2];
}

} // namespace

TEST(KitMesh, TurnsShapesWithTheirOutsidesOut) {
    for (const char* shape :
         {"TURN 8 0.01\n 0 0\n 1 0\n 1 2\n 0 2\n", "TURN CURVED 0 0.01\n 0 0\n 1 1\n 0 2\n"}) {
        SCOPED_TRACE(shape);
        const auto parts = kit::ParseMeshText(std::string("MATERIAL stone\nTEXTURE 2 0\n") + shape);
        ASSERT_EQ(parts.size(), 1u);
        EXPECT_EQ(parts[0].material, "stone");
        for (const auto& vertex : parts[0].vertices) {
            // Both shapes reach from y = 0 to 2 around the y axis, so their middle is at (0, 1,
            // 0). They bulge outwards everywhere, so a normal that points out has a positive
            // product with the way from the middle.
            const float fromMiddle[] = {vertex.position[0], vertex.position[1] - 1, vertex.position[2]};
            EXPECT_GT(Dot(vertex.normal, fromMiddle), 0);
            EXPECT_NEAR(Dot(vertex.normal, vertex.normal), 1, 1e-4);
            EXPECT_NEAR(Dot(vertex.normal, vertex.tangent), 0, 1e-4);
            // The texture runs downwards over the height of 2: y = 0 gives 1, and y = 2 gives 0.
            EXPECT_NEAR(vertex.texture[1], 1 - vertex.position[1] / 2, 1e-5);
        }
        for (const auto index : parts[0].indices)
            EXPECT_LT(index, parts[0].vertices.size());
    }
}

TEST(KitMesh, RepeatsAroundTheAxisAndUpwards) {
    const auto height = [](const kit::MeshPart& part, size_t vertex) {
        return part.vertices[vertex].position[1];
    };
    const auto around = kit::ParseMeshText("REPEAT 4\nBAR 4 0.1 0.1\n 1 0 0\n 1 1 0\n")[0];
    const auto upwards = kit::ParseMeshText("REPEAT 4 0.5 90\nBAR 4 0.1 0.1\n 1 0 0\n 1 1 0\n")[0];
    // The four copies lie one after another with equally many vertices, so vertex "one" is the
    // first of the second copy.
    const size_t one = around.vertices.size() / 4;
    EXPECT_EQ(height(around, one), height(around, 0));
    // The fourth copy has been raised three times: 3 * 0.5 = 1.5.
    EXPECT_FLOAT_EQ(height(upwards, 3 * one), height(upwards, 0) + 1.5F);
    // Four copies around the axis are 90 degrees apart, which turns the x of the first into the z
    // of the second.
    EXPECT_NEAR(around.vertices[one].position[2], around.vertices[0].position[0], 1e-5);
}

TEST(KitMesh, NamesTheLineThatItCannotUse) {
    for (const char* source : {"\n1 2 3\n", "\nTURN 8 0.1\n", "\nBAR 4 wide 0.1\n 1 0 0\n 1 1 0\n"}) {
        try {
            kit::ParseMeshText(source);
            FAIL() << source;
        } catch (const std::invalid_argument& error) {
            EXPECT_TRUE(std::string(error.what()).starts_with("line 2")) << error.what();
        }
    }
}
