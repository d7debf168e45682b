/*
 * Builds small models with the kit, loads them through a bench and checks what the engine makes of
 * them: parts, vertex and index data, bone weights, walk mesh faces and packed rotations. The
 * vertices of a mesh lie in pools; a MeshStream names the pool, the offset and the vertex size,
 * and the tests read the contents back through the RequestPoolManager. The bench comes first,
 * since its settings decide which vertex format a skin is loaded into.
 */
#include "engine/materials/MaterialLibrary.h"
#include "engine/models/EveryKind.h"
#include "engine/models/MeshVertices.h"
#include "engine/models/ModelBench.h"
#include "engine/objects/Part.h"
#include "kit/formats/Material.h"

#include <bit>
#include <set>

TEST(BinaryModel, EveryKindOfNodeMakesItsPart) {
    ModelBench bench;
    kit::Model source = EveryKindModel();
    // This node and the next are loaded but make no part, the second because a volume without
    // points has no shape.
    source.nodes.push_back({.name = "trigger", .content = kit::TriggerNode{}});
    source.nodes.push_back({.name = "shapeless", .content = kit::CollisionVolume{.points = {}}});
    const Model* model = bench.Load(source);
    ASSERT_TRUE(model) << bench.Log();
    const auto partOf = [&](const char* name) {
        return std::unique_ptr<Part>(FindMdlNode(model->m_root, name)->CreateInstanceDispatch());
    };

    EXPECT_TRUE(Near({1, 2, 3}, partOf("arm")->m_position));
    EXPECT_TRUE(partOf("lamp")->AsPartLight());
    EXPECT_TRUE(partOf("smoke")->AsPartEmitter());
    EXPECT_TRUE(partOf("panel")->AsPartTriMesh());
    EXPECT_TRUE(partOf("mover")->AsPartGob());
    EXPECT_TRUE(partOf("skin")->AsPartSkin());
    EXPECT_TRUE(partOf("ground")->AsPartAABB());
    EXPECT_TRUE(partOf("flag")->AsPartCloth());
    EXPECT_TRUE(partOf("trail")->AsPartWeaponTrail());
    EXPECT_TRUE(partOf("guest")->AsPartReference());
    EXPECT_TRUE(partOf("ball")->AsPartCollisionSphere());
    EXPECT_TRUE(partOf("rod")->AsPartCollisionCapsule());
    EXPECT_TRUE(partOf("slab")->AsPartCollisionLozenge());
    EXPECT_TRUE(partOf("tail")->AsPartDanglyBone());
    EXPECT_TRUE(partOf("eye")->AsPartCamera());
    EXPECT_FALSE(partOf("trigger"));
    EXPECT_FALSE(partOf("shapeless"));
}

TEST(BinaryModel, DeletingItGivesBackAllThatItTook) {
    ModelBench bench;
    bench.Add(kit::MaterialResource(7, {}));
    kit::Model source = EveryKindModel();
    source.nodes.push_back({.name = "mesh", .content = kit::QuadMesh(1, 7), .parent = "tail"});
    // Whatever loading adds to one of these five totals has to be gone again once the model is
    // deleted.
    const auto counts = [] {
        return std::tuple(Models().count, CountPools(), countnode, animationfootprint,
                          g_pMaterialLibrary->GetCount());
    };
    const auto before = counts();

    Model* model = bench.Load(source);
    ASSERT_TRUE(model);
    EXPECT_TRUE(MeshOf(*model).m_material);
    // Loading leaves the count at 0, so the first user brings it to 1. The DelRef after it deletes
    // the model, which must not be touched from there on.
    EXPECT_EQ(1, model->AddRef(model));
    EXPECT_EQ(0, model->DelRef(model));
    EXPECT_EQ(before, counts());
}

TEST(BinaryModel, MeshesShareAPoolAtMultiplesOfTheirOwnVertexSizes) {
    ModelBench bench;
    const kit::ModelMesh colored{.positions = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}},
                                 .indices = {0, 1, 2},
                                 .colors = {1, 2, 3},
                                 .scroll = {1, 0}};
    kit::ModelMesh bumped = kit::GridMesh({}, {0, 1, 0}, {0, 0, -1}, 1, 1);
    bumped.tangents = true;
    const Model* model = bench.Load({.name = "pair", .nodes = {{"colored", colored}, {"bumped", bumped}}});
    ASSERT_TRUE(model);
    const MdlNodeTriMesh &first = MeshOf(*model, "colored"), &second = MeshOf(*model, "bumped");

    EXPECT_EQ(first.GetStream(ExtraStream).pool, second.GetStream(ExtraStream).pool);
    // The 12 shorts of a vertex of the second mesh take 24 bytes, and its data starts at a
    // multiple of that, so a whole vertex number leads to it.
    EXPECT_EQ(24u, second.GetStream(ExtraStream).offset);
    EXPECT_EQ(3u, VertexValue<uint32_t>(first, 2, ExtraStream, first.m_offsets.color));
    EXPECT_TRUE(Near({-1, 0, 0}, MeshVertices(second).Normal(3)));
    using Shorts = std::array<int16_t, 12>;
    // Each direction is packed into four shorts, with 32767 for 1 and a 0 at the end: the two
    // edges (0, 1, 0) and (0, 0, -1), then their cross product (-1, 0, 0), which is the normal.
    EXPECT_EQ((Shorts{0, 32767, 0, 0, 0, 0, -32767, 0, -32767, 0, 0, 0}),
              VertexValue<Shorts>(second, 3, ExtraStream, 0));

    // Coordinates that scroll have a pool of their own, with room for an even number of them.
    const MeshStream scrolling = first.GetStream(TexCoordStream);
    EXPECT_EQ(model->GetPool(TexCoordStream, StreamUsage::Dynamic), scrolling.pool);
    // Three pairs of floats take 24 bytes; a fourth pair makes their number even and the pool 32
    // bytes long.
    EXPECT_EQ(32u, ZypDirectX::RequestPoolManager::GetRef().GetPoolSize(scrolling.pool));
}

TEST(BinaryModel, IndicesAreTakenFromSeveralPacketsOfDrawCommands) {
    ModelBench bench;
    kit::ModelMesh mesh = kit::GridMesh({}, {1, 0, 0}, {0, 1, 0}, 20, 20);
    // The 20 by 20 cells give 2400 indices. Without the last triangle 2397 are left, an odd
    // number, which does not divide into pairs.
    mesh.indices.resize(mesh.indices.size() - 3);
    mesh.indicesAsDrawCommands = true;
    const Model* model = bench.Load(OneNodeModel("grid", mesh));
    ASSERT_TRUE(model);
    EXPECT_TRUE(std::ranges::equal(mesh.indices, MeshIndices(MeshOf(*model)).All()));
}

TEST(BinaryModel, BonesTakeTheFormatThatTheSettingsAskFor) {
    // The last vertex has the slots 17 and 16, which lie on either side of the gap in the registers.
    kit::Model source{.name = "chain"};
    // 8 by 1 cells have 9 * 2 = 18 vertices, one for each bone.
    kit::ModelMesh skin = kit::GridMesh({}, {1, 0, 0}, {0, 1, 0}, 8, 1);
    for (int bone = 0; bone < 18; ++bone) {
        source.nodes.push_back({.name = std::to_string(bone)});
        skin.weights.push_back({{std::to_string(bone), 0.75f}});
    }
    skin.weights.back().push_back({"16", 0.25f});
    source.nodes.push_back({.name = "mesh", .content = skin});

    // Joins the raw bytes of its arguments without padding, to be compared with a vertex as it
    // lies in the pool.
    const auto bytes = [](auto... parts) {
        kit::ByteWriter out;
        (out.Append(std::as_bytes(std::span(parts))), ...);
        return out.Take();
    };
    using Floats = std::array<float, 4>;
    using Shorts = std::array<int16_t, 4>;
    using Bytes = std::array<uint8_t, 4>;
    // Weights drop their fractions: 0.75 is 24575 of 32767 or 191 of 255. Slot 16 has the register
    // 18 + 3 * 16 = 66, while slot 17 lies past the gap at 96 instead of 69; unused places hold
    // 18, as slot 0 would. Skinning in software counts without the 18 and the gap: 3 * 17 = 51 and
    // 3 * 16 = 48.
    const std::pair<const char*, kit::Bytes> cases[] = {
        {"", bytes(Shorts{24575, 8191}, Bytes{96, 66, 18, 18})},
        {"[Render]\nVertexOpt=0\n", bytes(Floats{0.75f, 0.25f}, Shorts{96, 66, 18, 18})},
        {"[Render]\nSkinSW=1\n", bytes(Floats{0.75f, 0.25f}, Shorts{51, 48}, Bytes{51, 48}, Bytes{191, 63})},
    };
    for (const auto& [settings, expected] : cases) {
        SCOPED_TRACE(settings);
        ModelBench bench(settings);
        const Model* model = bench.Load(source);
        ASSERT_TRUE(model);
        const MeshStream stream = MeshOf(*model).GetStream(SkinStream);
        // The model has a single mesh, so its last vertex ends the pool.
        const auto last =
            ZypDirectX::RequestPoolManager::GetRef().GetContents(stream.pool).last(stream.vertexSize);
        EXPECT_EQ(expected, kit::Bytes(last.begin(), last.end()));
    }
}

TEST(BinaryModel, OnlyOneClothPartAtATimeWritesIntoTheModelsPool) {
    ModelBench bench;
    const Model* model =
        bench.Load({.name = "flags", .nodes = {{"other", HangingCloth()}, {"mesh", HangingCloth(1)}}});
    ASSERT_TRUE(model);
    MdlNodeCloth& cloth = *MeshOf(*model).AsMdlNodeCloth();
    const MeshStream shared = cloth.GetStream(PositionStream);
    const auto take = [&] {
        std::pair<uint32_t, uint32_t> place;
        cloth.GetVertexBuffer(place.first, place.second);
        return place;
    };

    const size_t pools = CountPools();
    // The first taker writes into the model's own pool, 216 bytes in, behind the other cloth. One
    // that comes while it is taken gets a new pool with the same vertices at offset 0.
    EXPECT_EQ(std::pair(shared.pool, 9 * 24u), take());
    const auto [copy, offset] = take();
    auto& manager = ZypDirectX::RequestPoolManager::GetRef();
    EXPECT_EQ(0u, offset);
    EXPECT_TRUE(std::ranges::equal(manager.GetContents(shared.pool).subspan(shared.offset),
                                   manager.GetContents(copy)));
    cloth.ReleaseVertexBuffer(copy);
    // Giving back the model's pool only frees it for the next taker, whereas the copy is deleted,
    // which brings the number of pools back.
    cloth.ReleaseVertexBuffer(shared.pool);
    EXPECT_EQ(pools, CountPools());
    EXPECT_EQ(shared.pool, take().first);
}

TEST(BinaryModel, AWalkMeshFindsTheFacesNearACapsule) {
    ModelBench bench;
    const Model* model = bench.Load(OneNodeModel("floor", LevelGround(4, 4)));
    ASSERT_TRUE(model);
    const MdlNodeAABB& floor = *MeshOf(*model).AsMdlNodeAABB();
    List<int> faces;
    // From z 2 upwards with a radius of 0.2 this capsule stays clear of the ground; the next one
    // passes through it.
    EXPECT_EQ(0, floor.GetTrianglesInCapsule(floor.aabb.get(), {3, 3, 2}, {3, 3, 3}, zaxis, 0.2f, faces));
    EXPECT_NE(0, floor.GetTrianglesInCapsule(floor.aabb.get(), {3, 3, -1}, {3, 3, 1}, zaxis, 0.2f, faces));
    // Compared as sets, so neither the order nor a repeated face matters. With two faces to a
    // cell, the last of the 16 cells has 30 and 31.
    EXPECT_EQ((std::set{30, 31}), std::set(faces.begin(), faces.end()));
}

TEST(BinaryModel, PackedRotationsComeBack) {
    ModelBench bench;
    kit::Model source = OneNodeModel("spin", kit::Dummy{});
    kit::Track track = kit::OrientationTrack("mesh", {{0, kit::Turn({1, -2, 3}, 250)}});
    for (const auto packing : {kit::RotationPacking::Bits32, kit::RotationPacking::Bits64}) {
        // The track is copied into each animation, so the first keeps its 32 bits when the second
        // is given 64.
        track.packing = packing;
        source.animations.push_back({.name = "turn", .tracks = {track}});
    }
    const Model* model = bench.Load(source);
    ASSERT_TRUE(model);
    const auto slots = [&](int index) {
        return model->m_animations[index]->m_root->AsMdlNodeAnim()->Child(0)->m_keyValues;
    };

    const Vector expected = Quaternion({1, -2, 3}, 250 * kit::RadiansPerDegree) * xaxis;
    // 32 bits fill one key value and 64 bits two. The results are compared by turning an axis,
    // since a quaternion and its negative are the same rotation.
    EXPECT_TRUE(Near(expected, UncompressQuaternion32Bit(slots(0)[0]) * xaxis, 0.01f));
    EXPECT_TRUE(Near(expected, UncompressQuaternion64Bit(slots(1)[0], slots(1)[1]) * xaxis, 1e-5f));

    // With all bits zero the unpacked vector is longer than 1 and leaves nothing for w, which
    // becomes 0 while the vector is brought back to length 1.
    const Quaternion tooLong = UncompressQuaternion32Bit(std::bit_cast<float>(0u));
    EXPECT_EQ(0, tooLong.w);
    EXPECT_NEAR(1, magnitude({tooLong.x, tooLong.y, tooLong.z}), 1e-6);
}

TEST(BinaryModel, AControllerCodeMeansWhatTheKindOfPartMakesOfIt) {
    EXPECT_EQ(PartAttribute::Scale, GetOffset64(36, MdlNode::MDLNODE_TRIMESH_ID));
    EXPECT_EQ(PartAttribute::MeshAlpha, GetOffset64(108, MdlNode::MDLNODE_WEAPONTRAIL_ID));
    // The same code 108 was an alpha for the weapon trail above, so a code cannot be read without
    // the kind of its node.
    EXPECT_EQ(PartAttribute::LightVerticalDisplacement, GetOffset64(108, MdlNode::MDLNODE_LIGHT_ID));
    EXPECT_EQ(PartAttribute::EmitterDetonate, GetOffset64(284, MdlNode::MDLNODE_EMITTER_ID));
    EXPECT_EQ(PartAttribute::None, GetOffset64(88, MdlNode::MDLNODE_GOB_ID));
    EmitterValues values;
    // Compares addresses and not values, so a neighbouring field that happens to hold the same
    // number cannot pass.
    EXPECT_EQ(&values.grav, values.FindFloat(GetOffset64(188, MdlNode::MDLNODE_EMITTER_ID)));
    EXPECT_EQ(&values.colorMid, values.FindVector(GetOffset64(144, MdlNode::MDLNODE_EMITTER_ID)));
}
