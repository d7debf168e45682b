#pragma once

// The vertex programs that the engine holds as text. VertexPrograms.h names the constants that they read.

// The first pass of a glaze with baked light. Coordinates 1 to 3 become the rows of the matrix from the bump
// map's space into the world, with the way to the eye in their last components.
inline constexpr char GlazeEnvironmentText[] = R"(vs_1_1
dcl_position v0
dcl_texcoord0 v1
dcl_tangent0 v2
dcl_tangent1 v3
dcl_tangent2 v4
dp4 oPos.x, v0, c0
dp4 oPos.y, v0, c1
dp4 oPos.z, v0, c2
dp4 oPos.w, v0, c3
mul oT0.xy, v1, c14.x
mov oT0.zw, c16.w

; The position in eye space gives the fog and the way to the eye.
dp4 r0.x, v0, c8
dp4 r0.y, v0, c9
dp4 r0.z, v0, c10
dp4 r0.w, v0, c11
dp3 r1.x, r0, r0
rsq r1.x, r1.x
rcp oFog.x, r1.x
rcp r1.x, r0.w
mul r1, -r0, r1.x

; The tangent, the binormal and the normal go into eye space.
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

; All four go on into the world.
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
)";

// Adds one light to r7, for the position r2 and the normal r3. An unused light stands at the origin, where a
// vertex may stand too, so the distance is kept above 0.
#define ADD_LIGHT(position, ambient, diffuse, attenuation) \
    "sub r4.xyz, " #position ", r2\n" \
    "dp3 r4.w, r4, r4\n" \
    "max r4.w, r4.w, c190.x\n" \
    "rsq r5.w, r4.w\n" \
    "mul r4.xyz, r4, r5.w\n" \
    "dst r5, r4.w, r5.w\n" \
    "dp3 r5.x, r5, " #attenuation "\n" \
    "rcp r5.x, r5.x\n" \
    "dp3 r5.y, r3, r4\n" \
    "max r5.y, r5.y, c16.x\n" \
    "mul r6.xyz, c94, r5.y\n" \
    "mul r6.xyz, r6, " #diffuse "\n" \
    "mad r6.xyz, " #ambient ", c95, r6\n" \
    "mad r7.xyz, r6, r5.x, r7\n"
#define ADD_THREE_LIGHTS ADD_LIGHT(c87, c86, c85, c83) ADD_LIGHT(c82, c81, c80, c78) ADD_LIGHT(c77, c76, c75, c73)

// The second pass of a lit glaze.
inline constexpr char GlazeText[] = R"(vs_1_1
dcl_position v0
dcl_normal v1
dcl_texcoord0 v2
def c190, 0.000001, 0, 0, 0
dp4 oPos.x, v0, c0
dp4 oPos.y, v0, c1
dp4 oPos.z, v0, c2
dp4 oPos.w, v0, c3
mov oT0, v2

; The position and the normal in eye space give the fog, and how squarely the surface faces the eye.
dp4 r0.x, v0, c8
dp4 r0.y, v0, c9
dp4 r0.z, v0, c10
dp4 r0.w, v0, c11
dp3 r1.x, v1, c8
dp3 r1.y, v1, c9
dp3 r1.z, v1, c10
mul r1.xyz, r1, c13.w
dp3 r2.x, r0, r0
rsq r2.x, r2.x
rcp oFog.x, r2.x
mul r2.xyz, r0, r2.x
dp3 r2.x, r2, r1
max r2.x, r2.x, -r2.x
add oT1, r2.x, c14.w

; The lights are in the world.
dp4 r2.x, r0, c92
dp4 r2.y, r0, c91
dp4 r2.z, r0, c90
dp3 r3.x, r1, c92
dp3 r3.y, r1, c91
dp3 r3.z, r1, c90
mov r7.xyz, c93
)" ADD_THREE_LIGHTS R"(
max r7.xyz, r7, c15.w
min oD0.xyz, r7, c15.x
mov oD0.w, c94.w

; The ways to the rim light and from the camera give the place in the rim map.
mov oD1, c6
sub r4.xyz, c7, r2
dp3 r4.w, r4, r4
max r4.w, r4.w, c190.x
rsq r4.w, r4.w
mul r4.xyz, r4, r4.w
sub r5.xyz, r2, c88
dp3 r5.w, r5, r5
rsq r5.w, r5.w
mul r5.xyz, r5, r5.w
dp3 r6.x, r5, r3
max r6.x, r6.x, -r6.x
dp3 r6.y, -r4, r3
max oT3.x, r6.x, r6.y
dp3 r6.z, r5, -r4
add oT3.y, r6.z, c16.w
)";

#undef ADD_THREE_LIGHTS
#undef ADD_LIGHT

// For vertices that are in clip space already.
inline constexpr char TransformedText[] = R"(vs_1_1
dcl_position v0
dcl_color0 v1
dcl_texcoord0 v2
def c190, 1, 0, 0, 0
mul oPos.xyz, v0, v0.w
mov oPos.w, c190.x
mov oD0, v1
mov oT0, v2
)";
