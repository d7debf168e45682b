/*
 * Holds vs_1_1 programs as strings. Two of them take positions to the target through the rows c0
 * to c3 and to the eye through c8 to c11, and give the distance from the eye to the fog. The third
 * passes on vertices that were placed beforehand. AddLight writes the part that repeats for each
 * light, and Glaze pastes it in three times.
 */
#pragma once

// The vertex programs that the engine holds as texts.

#include <string>

// The rsq gives 1 / length from the squared length, and the rcp after it turns that into the
// length for oFog. In oT1 to oT3 the w holds the vector from the vertex to the eye, seen along the
// same row as the frame.
inline constexpr const char* GlazeEnvironment = R"(
    vs_1_1
    dcl_position v0
    dcl_texcoord v1
    dcl_tangent v2
    dcl_tangent1 v3
    dcl_tangent2 v4
    dp4 oPos.x, v0, c0
    dp4 oPos.y, v0, c1
    dp4 oPos.z, v0, c2
    dp4 oPos.w, v0, c3
    dp4 r0.x, v0, c8
    dp4 r0.y, v0, c9
    dp4 r0.z, v0, c10
    dp4 r0.w, v0, c11
    dp3 r1.x, r0, r0
    rsq r1.x, r1.x
    rcp oFog.x, r1.x
    rcp r1.x, r0.w
    mul r1, -r0, r1.x
    dp3 r2.x, v2, c8
    dp3 r2.y, v2, c9
    dp3 r2.z, v2, c10
    mul r2.xyz, r2, c13.w
    dp3 r3.x, v3, c8
    dp3 r3.y, v3, c9
    dp3 r3.z, v3, c10
    mul r3.xyz, r3, c13.w
    dp3 r4.x, v4, c8
    dp3 r4.y, v4, c9
    dp3 r4.z, v4, c10
    mul r4.xyz, r4, c13.w
    dp3 oT1.x, r2, c92
    dp3 oT1.y, r3, c92
    dp3 oT1.z, r4, c92
    dp3 oT1.w, r1, c92
    dp3 oT2.x, r2, c91
    dp3 oT2.y, r3, c91
    dp3 oT2.z, r4, c91
    dp3 oT2.w, r1, c91
    dp3 oT3.x, r2, c90
    dp3 oT3.y, r3, c90
    dp3 oT3.z, r4, c90
    dp3 oT3.w, r1, c90
    mul oT0.xy, v1, c14.x
    mov oT0.zw, c16.w)";

// One of the three lights: its constants go from the position down.
inline std::string AddLight(int position) {
    // AddLight(87) reads c87, c86, c85 and c83. The text expects the position in r2, the normal in
    // r3 and the sum so far in r7, and overwrites r4 to r6.
    const auto constant = [&](int below) { return "c" + std::to_string(position - below); };
    return "sub r4.xyz, " + constant(0) + R"(, r2
    dp3 r4.w, r4, r4
    rsq r5.x, r4.w
    mul r4.xyz, r4, r5.x
    rcp r5.y, r5.x
    mad r5.z, )" +
           constant(4) + ".y, r5.y, " + constant(4) + R"(.x
    mad r5.z, )" +
           constant(4) + R"(.z, r4.w, r5.z
    rcp r5.z, r5.z
    dp3 r5.w, r3, r4
    max r5.w, r5.w, c16.x
    mul r5.w, r5.w, r5.z
    mul r6.xyz, )" +
           constant(1) + R"(, c95
    mad r7.xyz, r6, r5.z, r7
    mul r6.xyz, )" +
           constant(2) + R"(, c94
    mad r7.xyz, r6, r5.w, r7
    )";
}

// Registers are used again, so the order counts: r2.x goes to oT1 before r2 becomes the position
// for the lights, and r7 is set before the first light adds to it. The max of a value and its
// negative makes it absolute.
inline const std::string Glaze = R"(
    vs_1_1
    dcl_position v0
    dcl_normal v1
    dcl_texcoord v2
    dp4 oPos.x, v0, c0
    dp4 oPos.y, v0, c1
    dp4 oPos.z, v0, c2
    dp4 oPos.w, v0, c3
    mov oT0, v2
    dp4 r0.x, v0, c8
    dp4 r0.y, v0, c9
    dp4 r0.z, v0, c10
    dp4 r0.w, v0, c11
    dp3 r1.x, v1, c8
    dp3 r1.y, v1, c9
    dp3 r1.z, v1, c10
    dp3 r2.x, r0, r0
    rsq r2.x, r2.x
    rcp oFog.x, r2.x
    mul r2.xyz, r0, r2.x
    mul r3.xyz, r1, c13.w
    dp3 r2.x, r2, r3
    max r2.x, r2.x, -r2.x
    add oT1, r2.x, c14.w
    dp4 r2.x, r0, c92
    dp4 r2.y, r0, c91
    dp4 r2.z, r0, c90
    dp4 r2.w, r0, c89
    dp3 r3.x, r1, c92
    dp3 r3.y, r1, c91
    dp3 r3.z, r1, c90
    mul r3.xyz, r3, c13.w
    mov r7, c16.xxxw
    )" + AddLight(87) + AddLight(82) +
                                 AddLight(77) + R"(
    add r7.xyz, r7, c93
    max r7.xyz, r7, c15.w
    min oD0.xyz, r7, c15.x
    mov oD0.w, c94.w
    mov oD1, c6
    sub r4.xyz, c7, r2
    dp3 r4.w, r4, r4
    rsq r4.w, r4.w
    mul r4.xyz, r4, r4.w
    sub r5.xyz, r2, c88
    dp3 r5.w, r5, r5
    rsq r5.w, r5.w
    mul r5.xyz, r5, r5.w
    dp3 r6.x, r5, r3
    max r6.x, r6.x, -r6.x
    dp3 r6.y, -r4, r3
    max r6.y, r6.y, c16.x
    max oT3.x, r6.x, r6.y
    dp3 r6.z, r5, -r4
    add oT3.y, r6.z, c16.w)";

// An x of 0.25 with a w of 4 lands at 1, as the w that goes out is 1.
inline constexpr const char* Transformed = R"(
    vs_1_1
    dcl_position v0
    dcl_color v1
    dcl_texcoord v2
    def c4, 1, 0, 0, 0
    mul oPos.xyz, v0, v0.w
    mov oPos.w, c4.x
    mov oD0, v1
    mov oT0, v2)";
