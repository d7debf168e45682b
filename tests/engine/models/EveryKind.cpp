/*
 * Builds one sample model with a node of many different kinds, and holds the same content as text
 * in EveryKindNodes and EveryKindAnimation. EveryKindModel puts the nodes together from the small
 * functions above it, one for each of the larger kinds, and adds the animation from Act. Nodes
 * refer to each other by name, as bones, colliders, parents or animated targets, so a renamed node
 * has to be renamed in all those places. A value changed in the model must be changed in the text
 * as well, or the two no longer agree.
 */
#include "engine/models/EveryKind.h"

#include "engine/support/TestModels.h"

namespace {

// Most numbers here occur once, so a loader that mixes up two fields gives a visibly different
// light. Each flare is a texture, a size, a position and a colour shift: "halo" has 12, 13 and 14
// 15 16, which the text spreads over four separate lists.
kit::ModelLight Lamp() {
    return {.color = {0.1f, 0.2f, 0.3f},
            .radius = 4,
            .multiplier = 5,
            .priority = 6,
            .ambientOnly = true,
            .affectType = 3,
            .fading = false,
            .rimColor = {0.4f, 0.5f, 0.6f},
            .shadow = false,
            .shadowColor = {0.7f, 0.8f, 0.9f},
            .shadowRadius = 7,
            .verticalDisplacement = 8,
            .shadowFadeStart = 9,
            .shadowFadeEnd = 10,
            .shadowAlpha = 11,
            .flares = {{"halo", 12, 13, {14, 15, 16}}, {"star", 17, 18, {19, 20, 21}}},
            .flareRadius = 22};
}

kit::Emitter Smoke() {
    using enum kit::Emitter::Flag;
    // Entries of `values` go by keyword, while the other settings have members of their own. The
    // five flags are combined into one value, and in the text each has its own line, such as
    // "random 2" for RandomFrameOrder.
    return {.update = "Fountain",
            .render = "Linked",
            .blend = "Lighten",
            .texture = "puff",
            .values = {{"alphaStart", 1},
                       {"percentMid", 2},
                       {"frameStart", 3},
                       {"birthrate", 4},
                       {"mass", 5},
                       {"grav", 6},
                       {"lifeExp", 7},
                       {"tangentlength", 8},
                       {"detonate", 1}},
            .colorStart = {1, 0, 0},
            .colorMid = {0, 1, 0},
            .colorEnd = {0, 0, 1},
            .flags = BezierPath | AffectedByWind | RandomFrameOrder | InheritLocal | SortedAsObject,
            .chunkModel = "chip",
            .spawnType = 1,
            .loop = true,
            .xGrid = 2,
            .yGrid = 3,
            .frameBlending = true,
            .renderOrder = 9,
            .deadSpace = 10,
            .initialRandomRotation = 11,
            .detonateCode = 12,
            .blastRadius = 13,
            .blastLength = 14,
            .branches = 15,
            .controlPointSmoothing = 16,
            .batchPositions = {{17, 18, 19}}};
}

kit::ModelMesh Panel() {
    // The quad brings four vertices, so the lists of coordinates, colours and alphas below need
    // four entries each, in the same order.
    kit::ModelMesh mesh = kit::QuadMesh();
    mesh.texCoords[1] = {{0, 0}, {0.5f, 0}, {0, 0.5f}, {0.5f, 0.5f}};
    // The bytes are alpha, red, green and blue from the top down: 0xFFFF0000 is the "1 0 0" of the
    // text, fully opaque.
    mesh.colors = {0xFFFF0000, 0xFF00FF00, 0xFF0000FF, 0xFFFFFFFF};
    mesh.alphas = {0, 0.25f, 0.5f, 1};
    mesh.hittable = false;
    mesh.beaming = true;
    mesh.lightmap = "baked";
    // The text gives uvdirection a third number, 0.3, which has no place here.
    mesh.scroll = {0.1f, 0.2f};
    mesh.transparencyHint = 3;
    mesh.materialGroup = 4;
    mesh.selfIllumination = {0.5f, 0.6f, 0.7f};
    mesh.alpha = 0.8f;
    mesh.textureW = 0.9f;
    return mesh;
}

// A closed tetrahedron: each of its six edges is used by two faces in opposite directions, so all
// faces look outward. It is hidden and has no texture coordinates, leaving the shadow as its
// visible effect.
kit::ModelMesh Caster() {
    return {.positions = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}},
            .indices = {0, 2, 1, 0, 1, 3, 1, 2, 3, 2, 0, 3},
            .shadow = kit::Shadow::Half,
            .render = false};
}

kit::ModelMesh Skin() {
    kit::ModelMesh mesh = kit::QuadMesh();
    mesh.hittable = false;
    // One list of bones for each vertex. A bone without a number has the full weight of 1, and the
    // second vertex splits it into 0.75 and 0.25. The bones are nodes of EveryKindModel, with
    // "every" being the root.
    mesh.weights = {{{"every"}}, {{"arm", 0.75f}, {"every", 0.25f}}, {{"lamp"}}, {{"arm"}}};
    return mesh;
}

kit::Cloth Flag() {
    kit::Cloth cloth = HangingCloth(1);
    // Both names must exist in the model: "every" is the root, and "ball" is one of the collision
    // volumes.
    cloth.pinnedTo = "every";
    cloth.colliders = {"ball"};
    cloth.gravity = {1, 2, 3};
    cloth.friction = 0.4f;
    cloth.accuracy = 5;
    cloth.windMultiplier = 6;
    return cloth;
}

kit::ModelAnimation Act() {
    kit::Track turn = kit::OrientationTrack("arm", {{0, {}}, {0.5f, kit::Turn({0, 1, 0}, 60)}});
    // Packing the rotation makes its keys take two slots each, the case that KeyFacts in the
    // description has to unpack.
    turn.packing = kit::RotationPacking::Bits64;
    // The tracks cover different ways to store keys: plain positions, a packed rotation, a bezier
    // track with three numbers for each key, and single keys. The three equal alpha keys stay
    // three. Events are listed as given, the one at 1 before the one at 0.5, and the text has them
    // in the same order.
    return {.name = "act",
            .length = 2,
            .tracks = {kit::PositionTrack("arm", {{0, {}}, {1.f / 3, {1, 2, 3}}}),
                       turn,
                       {.node = "lamp",
                        .attribute = "radius",
                        .keys = {{0, {1, 2, 3}}, {1, {4, 5, 6}}},
                        .bezier = true},
                       kit::VectorTrack("smoke", "colorMid", {{0, {7, 8, 9}}}),
                       kit::NumberTrack("panel", "alpha", {{0, 1}, {1, 1}, {2, 1}}),
                       kit::NumberTrack("mover", "m_fAccuracyMultiplier", {{0, 3}})},
            .events = {{1, "late", 7}, {0.5f, "early"}},
            .transition = 0.1f,
            .sensitive = true,
            .root = "arm",
            .visemeIndices = {{"arm", 2}}};
}

} // namespace

kit::Model EveryKindModel() {
    kit::WalkMesh ground = LevelGround(1);
    // One surface for each of the two faces, so face 0 has 4 and face 1 has 7. The puddle is on
    // face 1.
    ground.surfaces = {4, 7};
    ground.puddleFaces = {1};
    // A node without a parent hangs from the root, which bears the model's name and isn't listed.
    // The order matters outside this function too, as the damage tests pick "panel" as node 3. The
    // bounds are set by hand and don't follow from the meshes.
    return {
        .name = "every",
        .nodes =
            {
                {.name = "arm",
                 .position = {1, 2, 3},
                 .orientation = kit::Turn({0, 0, 1}, 90),
                 .scale = 2,
                 .maxAnimDistance = 30},
                {.name = "lamp", .content = Lamp(), .parent = "arm", .position = {1, 0, 0}},
                {.name = "smoke", .content = Smoke()},
                {.name = "panel", .content = Panel(), .position = {0, 0, 5}},
                {.name = "mover", .content = kit::GobNode{false, true, {1, 2, 3}, 4, 5, 6}},
                {.name = "caster", .content = Caster()},
                {.name = "skin", .content = Skin(), .position = {0, 0, 9}},
                {.name = "ground", .content = ground},
                {.name = "flag", .content = Flag()},
                {.name = "trail",
                 .content = kit::WeaponTrail{.additive = true,
                                             .taper = 1,
                                             .segmentInterval = 2,
                                             .segmentLife = 3,
                                             .minDeltaT = 4}},
                {.name = "guest", .content = kit::Reference{"other", "idle", true, 2, 3, 4, "lm"}},
                {.name = "ball", .content = kit::CollisionVolume{{{1, 2, 3}}, 4, 5, true, false}},
                {.name = "rod", .content = kit::CollisionVolume{{{1, 2, 3}, {4, 5, 6}}, 7, 8}},
                {.name = "slab", .content = kit::CollisionVolume{{{1, 2, 3}, {4, 5, 6}, {7, 8, 0}}, 1, 2}},
                {.name = "tail",
                 .content = kit::DanglyBone{2, 4, 5, 6, 7, 60, {1, 2, 3}, {8, 9, 10}, true, {"rod", "slab"}}},
                {.name = "eye", .content = kit::CameraNode{}},
            },
        .animations = {Act()},
        .bounds = kit::Bounds{{-1, -2, -3}, {4, 5, 6}},
    };
}

// The same nodes as in EveryKindModel, written with many variations. Lists end by a count or by
// "endlist", and names differ in case, as "ARM" does for "arm". Angles are in radians, so the 90
// degrees of "arm" are 1.5707963. Some lines say more than the model keeps: affectedByWind is true
// and then false, yet the flag is set; renderorder 65545 is 65536 + 9 and stands for 9; the weight
// of "nobody" is dropped. The panel lists its texture coordinates backwards, and its faces make up
// for it: "0 1 3 1 3 2 0 0" gives vertex 0 entry 3, which is 0 0.
const char* const EveryKindNodes = R"(
bmin -1 -2 -3
bmax 4 5 6
radius 12
node dummy arm
  parent every
  Position 1 2 3
  orientation 0 0 1 1.5707963
  scale 2
  maxanimdistance 30
endnode
node light lamp
  parent ARM
  position 1 0 0
  color 0.1 0.2 0.3
  radius 4
  multiplier 5
  lightpriority 6
  ambientonly true
  nAffectType 3
  fadingLight 0
  rimlightColor 0.4 0.5 0.6
  shadow 0
  shadowcolor 0.7 0.8 0.9
  shadowradius 7
  verticaldisplacement 8
  shadowfadestart 9
  shadowfadeend 10
  shadowalpha 11
  texturenames 2
    halo
    star
  flaresizes
    12
    17
  endlist
  flarepositions 2
    13
    18
  flarecolorshifts 2
    14 15 16
    19 20 21
  flareradius 22
endnode
node emitter smoke
  parent every
  update Fountain
  render Linked
  blend Lighten
  texture puff
  alphaStart 1
  percentMid 2
  frameStart 3
  birthrate 4
  mass 5
  grav 6
  lifeExp 7
  tangentlength 8
  detonate 1
  colorStart 1 0 0
  colorMid 0 1 0
  colorEnd 0 0 1
  p2p false
  p2p_sel 1
  affectedByWind true
  affectedByWind false
  random 2
  inherit_local 1
  sorttype particle
  sorttype Gob
  chunkName chip
  spawntype 1
  loop 1
  xgrid 2
  ygrid 3
  m_bFrameBlending 1
  renderorder 65545
  deadspace 10
  fInitialRandomRotation 11
  nDetonateCode 12
  blastRadius 13
  blastLength 14
  numBranches 15
  controlptsmoothing 16
  batchpositions 1
    17 18 19
endnode
node trimesh panel
  parent every
  position 0 0 5
  verts 4
    -1 -1 0
    1 -1 0
    -1 1 0
    1 1 0
  tverts 4
    1 1 0
    0 1 0
    1 0 0
    0 0 0
  tverts1 4
    0 0 0
    0.5 0 0
    0 0.5 0
    0.5 0.5 0
  texindices1 2
    0 1 3
    0 3 2
  colors 4
    1 0 0
    0 1 0
    0 0 1
    1 1 1
  vertexalphas 4
    0
    0.25
    0.5
    1
  faces 2
    0 1 3 1 3 2 0 0
    0 3 2 1 3 0 1 0
  beaming 1
  render maybe
  lightmapped true
  texture1 baked
  animateuv 1
  uvdirection 0.1 0.2 0.3
  transparencyhint 3
  m_nMaterialGroupID 4
  selfillumcolor 0.5 0.6 0.7
  alpha 0.8
  m_fTextureWCoord 0.9
endnode
node gob mover
  parent every
  m_bBillBoardGob 1
  m_vBillBoardAxis 1 2 3
  m_fFrictionMultiplier 4
  m_fAccuracyMultiplier 5
  m_fGravityMultiplier 6
endnode
node trimesh caster
  parent every
  shadow 258
  render false
  verts 4
    0 0 0
    1 0 0
    0 1 0
    0 0 1
  tverts 1
    0 0 0
  faces 4
    0 2 1 1 0 0 0 0
    0 1 3 1 0 0 0 0
    1 2 3 1 0 0 0 0
    2 0 3 1 0 0 0 0
endnode
node skin skin
  parent every
  position 0 0 9
  verts 4
    -1 -1 0
    1 -1 0
    -1 1 0
    1 1 0
  tverts 4
    0 0 0
    1 0 0
    0 1 0
    1 1 0
  faces 2
    0 1 3 1 0 1 3 0
    0 3 2 1 0 3 2 0
  weights 4
    Root 1
    arm 0.75 every 0.25
    lamp 1 nobody 0.5
    arm 1
endnode
node aabb ground
  parent every
  verts 4
    -1 -1 0
    1 -1 0
    -1 1 0
    1 1 0
  faces 2
    0 1 3 1 0 0 0 4
    0 3 2 1 0 0 0 7
  aabb -1 -1 0 1 1 0 -1 1
    -1 -1 0 1 1 0 0
    -1 -1 0 1 1 0 1
  puddlefaces 1
    1
endnode
node cloth flag
  parent every
  verts 4
    0 0 0
    1 0 0
    0 0 -1
    1 0 -1
  tverts 4
    0 0 0
    1 0 0
    0 1 0
    1 1 0
  faces 2
    0 1 3 1 0 1 3 0
    0 3 2 1 0 3 2 0
  fixedconstraints 3
    1 3 1
    0 3 1.414
    0 2 1
  movableconstraints 1
    3 2 1
  attachments 2
    0 0 0 0 every
    1 1 0 0 every
  collisionvolumes 1
    ball
  gravity 1 2 3
  friction 0.4
  accuracy 5
  windmultiplier 6
endnode
node weapontrail trail
  parent every
  verts 4
    0.1 0 1
    0.1 0 0
    0 0 1
    0 0 0
  tverts 4
    1 1 0
    1 0 0
    0 1 0
    0 0 0
  colors 4
    0.0118 0 0
    0.0078 0 0
    0.0039 0 0
    0 0 0
  faces 2
    0 1 3 1 0 1 3 0
    0 3 2 1 0 3 2 0
  m_bAdditiveBlend 1
  m_bAdditiveBlend 0
  m_fTaper 1
  m_fSegmentInterval 2
  m_fSegmentLife 3
  m_fMinDeltaT 4
endnode
node reference guest
  parent every
  refModel other
  m_sStartAnimation idle
  reattachable 1
  m_fRandomSpeed 2
  m_fRandomStartTime 3
  m_fScale 4
  m_sLightmapPrefix lm
endnode
node collisionsphere ball
  parent every
  m_vPointA 1 2 3
  m_fRadius 4
  m_fClothRadius 5
  collidewithroomsonly 1
  blocklensflares 0
endnode
node collisioncapsule rod
  parent every
  m_vPointA 1 2 3
  m_vPointB 4 5 6
  m_fRadius 7
  m_fClothRadius 8
endnode
node collisionlozenge slab
  parent every
  m_vPointA 1 2 3
  m_vPointB 4 5 6
  m_vPointC 7 8 0
  m_fRadius 1
  m_fClothRadius 2
endnode
node danglybone tail
  parent every
  m_fLength 2
  m_fMass 4
  m_fRadius 5
  m_fDampening 6
  m_fDampeningVariance 7
  m_fConstraintAngle 60
  m_vLocalGravity 1 2 3
  m_vGlobalGravity 8 9 10
  m_bLocalCollisions true
  m_lCollisionVolumes 2
    rod
    slab
endnode
node camera eye
  parent every
)";

// The same animation as Act builds. The key time 0.33333 stands for 1.f / 3, and both come out as
// 0.33 in a description rounded to hundredths. The rotation axis 0 2 0 isn't of unit length but
// means the same as 0 1 0, and 1.0471976 radians are 60 degrees. "colorMid 7 8 9" and
// "m_fAccuracyMultiplier 3" have no key suffix and no times: each is a single key at 0. "parent
// NULL" marks the root, and "ARM" is again the node "arm".
const char* const EveryKindAnimation = R"(
animlength act 2
transtime 0.1
sensitive true
animroot arm
event 1 late 7
event 0.5 early
node dummy every
  parent NULL
endnode
node dummy ARM
  parent every
  visemeindex 2
  positionkey 2
    0 0 0 0
    0.33333 1 2 3
  orientationkey
    0 0 0 0 0
    0.5 0 2 0 1.0471976
  endlist
endnode
node light lamp
  parent arm
  radiusbezierkey 2
    0 1 2 3
    1 4 5 6
endnode
node emitter smoke
  parent every
  colorMid 7 8 9
endnode
node trimesh panel
  parent every
  alphakey 3
    0 1
    1 1
    2 1
endnode
node gob mover
  parent every
  m_fAccuracyMultiplier 3
endnode
)";
