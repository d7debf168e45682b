/*
 * Builds small meshes from text and checks what post-processing makes of them: welded and split
 * vertices, normals, tangents, index order, box trees, cloth, bones, seams and snaps. Most tests
 * put one mesh below the root m through Build and look at its vertices or lists; those that need
 * several nodes or a supermodel write the whole tree. Options go in through the global parsing
 * flags, which must be set before the text is read and processed.
 */
#include "engine/models/processing/PostProcess.h"
#include "engine/materials/MaterialLibrary.h"
#include "engine/models/MeshVertices.h"
#include "engine/models/ModelBench.h"
#include "engine/resources/ZypResources.h"
#include "kit/formats/Texture.h"

namespace {

// Two faces that meet at a right angle along the x axis: one faces +z, the other +y.
const std::string Corner = "verts 4\n0 0 0\n1 0 0\n0 1 0\n0 0 1\n";
// The fourth number of a face is its smoothing group, and the next three pick its texture
// coordinates.
const std::string Floor = "faces 1\n0 1 2 1 0 1 2 0\n";
// One full weight for each of the four vertices of Corner; a skin with fewer would get no
// vertices.
const std::string OnTheRoot = "weights 4\nroot 1\nroot 1\nroot 1\nroot 1\n";

// The fields must end with a line break, or endnode would run into the last of them. The default
// parent is the root that ModelFromText writes.
std::string Node(const std::string& kindAndName, const std::string& fields, const std::string& parent = "m") {
    return "node " + kindAndName + "\nparent " + parent + "\n" + fields + "endnode\n";
}

class PostProcess : public testing::Test, public ModelBench {
protected:
    // The flags are global, so one test's options would otherwise steer the next.
    ~PostProcess() override { g_ModelParsingFlags.Clear(); }

    // The mesh belongs to m_model, so the reference is good only until the next Build replaces
    // that.
    MdlNodeTriMesh& Build(const std::string& kind, const std::string& fields) {
        m_model = ModelFromText("m", Node(kind + " mesh", fields));
        return MeshOf(*m_model);
    }

    // As a member it goes before the bench, which is a base class, so the model is freed while the
    // engine is still up.
    std::unique_ptr<Model> m_model;
};

} // namespace

TEST_F(PostProcess, SmoothingGroupsDecideWhichCornersShareANormal) {
    const struct {
        std::string floor, wall;
        int vertices;
        // Groups are bits. 1 and 2 share none, so both corners on the common edge are doubled, 3 +
        // 3 = 6, and the floor keeps its +z. 3 and 2 share a bit, so four vertices do and the
        // normal lies halfway between +z and +y. With group 0 nothing is split, and the normal is
        // the x axis whatever the faces.
        Vector normal;
    } cases[] = {{"1", "2", 6, zaxis}, {"3", "2", 4, {0, 0.7071f, 0.7071f}}, {"0", "0", 4, xaxis}};
    for (const auto& [floor, wall, vertices, normal] : cases) {
        SCOPED_TRACE(floor + " and " + wall);
        const MeshVertices built(
            Build("trimesh", Corner + "faces 2\n0 1 2 " + floor + "\n0 3 1 " + wall + "\n"));
        EXPECT_EQ(vertices, built.Count());
        EXPECT_TRUE(Near(normal, built.Normal(0)));
    }
}

TEST_F(PostProcess, NearCornersAreWeldedAndFacesThatCollapseAreDropped) {
    const auto sliver = [](const char* gap) {
        return std::string("verts 3\n0 0 0\n1 0 0\n1 ") + gap + " 0\n" + Floor;
    };
    // The gap is the distance between the last two corners. At 0.0005 they become one and the
    // triangle has no area left; at 0.002 they stay two.
    EXPECT_EQ(0, Build("trimesh", sliver("0.0005")).m_indexCount);
    EXPECT_EQ(3, Build("trimesh", sliver("0.002")).m_indexCount);
    // Here the collapsed face stays in the list, because the boxes of the tree name their faces by
    // number.
    EXPECT_EQ(1, Build("aabb", sliver("0.0005")).m_faces.count);
}

TEST_F(PostProcess, MergedVerticesSmoothAcrossTheirFacesUnlessTheirBonesDiffer) {
    g_ModelParsingFlags.m_mergeVertices = true;
    // Vertex 3 repeats 0 and vertex 5 repeats 1, so six become four. In the skin 3 still joins 0,
    // as M and m are the same bone, but 5 hangs on mesh and 1 on m, which leaves five.
    const std::string apart =
        "verts 6\n0 0 0\n1 0 0\n0 1 0\n0 0 0\n0 0 1\n1 0 0\nfaces 2\n0 1 2 1\n3 4 5 1\n";
    EXPECT_EQ(4, Build("trimesh", apart).m_vertexCount);
    EXPECT_EQ(5, Build("skin", apart + "weights 6\nm 1\nm 1\nm 1\nM 1\nm 1\nmesh 1\n").m_vertexCount);
}

TEST_F(PostProcess, AMeshWhoseListsDoNotFitGetsNoVertices) {
    // Corner has vertices 0 to 3 and Floor one face. The cases are: no faces at all, two index
    // rows for one face, one colour, one alpha or one weight for four vertices, and a cloth face
    // that names vertex 4. Only the trail has lists of the right length, and is refused for the
    // values of its colours.
    const std::pair<const char*, std::string> cases[] = {
        {"trimesh", Corner},
        {"trimesh", Corner + Floor + "texindices2 2\n0 0 0\n0 0 0\n"},
        {"trimesh", Corner + Floor + "colors 1\n1 1 1\n"},
        {"trimesh", Corner + Floor + "vertexalphas 1\n1\n"},
        {"cloth", Corner + "faces 1\n0 1 4 1\nmovableconstraints 1\n0 1 1\n"},
        {"skin", Corner + Floor + "weights 1\nroot 1\n"},
        {"weapontrail", Corner + Floor + "colors 4\n0 0 0\n0.0039 0 0\n0.0078 0 0\n0.5 0 0\n"},
    };
    for (const auto& [kind, fields] : cases) {
        SCOPED_TRACE(fields);
        const MdlNodeTriMesh& mesh = Build(kind, fields);
        // No count is below 0, so a sum of 0 means that each of them is.
        EXPECT_EQ(0, mesh.m_vertexCount + mesh.m_indexCount + mesh.m_faces.count);
    }
}

TEST_F(PostProcess, FacesThatShareVerticesAreDrawnTogether) {
    const MdlNodeTriMesh& mesh = Build("trimesh", "verts 7\n0 0 0\n1 0 0\n0 1 0\n5 0 0\n6 0 0\n5 1 0\n1 1 0\n"
                                                  "faces 3\n0 1 2 1\n3 4 5 1\n2 1 6 1\n");
    // The last face shares vertices 1 and 2 with the first and moves up behind it. The face in
    // between, which shares none, goes to the end.
    EXPECT_TRUE(std::ranges::equal(std::array{0, 1, 2, 2, 1, 6, 3, 4, 5}, MeshIndices(mesh).All()));
}

TEST_F(PostProcess, ALightmapTableMovesTheCoordinatesOnce) {
    // The game serves no such tables, so a tool brings callbacks of its own.
    static char table[] = "texture1 packed\n  tverts1offset 12\n2\n1\n0\n4\n2\n1\n0\n4\n2\n1\n0\n4\n";
    // Function pointers allow no captures, so the lambdas can reach the table only because it is
    // static. For the same reason there is nothing to free.
    const auto release = std::exchange(ZypReleaseResource, [](void*, int32_t, RESTYPE) {});
    const auto get = std::exchange(ZypGetResource,
                                   [](const char*, const char* extension, int32_t* size, RESTYPE*) -> void* {
                                       *size = sizeof table - 1;
                                       // The size leaves out the closing zero of the string.
                                       return extension == std::string(".lmt") ? table : nullptr;
                                   });
    const MdlNodeTriMesh& mesh =
        Build("trimesh", "lightmapped 1\ntexture1 old\ntverts1 3\n0 0 0\n1 1 0\n0 1 0\n" + Corner + Floor);
    // The callbacks go back before the checks, so a failed one cannot leave them in place for
    // other tests.
    ZypGetResource = get;
    ZypReleaseResource = release;

    EXPECT_EQ("packed", mesh.texture1);
    const auto coord = VertexValue<TexCoord>(mesh, 1, ExtraStream, mesh.m_offsets.texCoords[1]);
    // The table has four numbers for each coordinate. Vertex 1 starts at (1, 1) and gets to (1 +
    // 2) / 4 = 0.75 and (1 + 1) / 4 = 0.5. A second pass would take it on to 0.6875 and 0.375.
    EXPECT_EQ(std::pair(0.75f, 0.5f), std::pair(coord.u, coord.v));
}

TEST_F(PostProcess, ABumpMapGivesTangentsThatFollowTheTexture) {
    AddResource("bumps.txb", kit::WriteTexture({.pictures = {kit::PlainImage(4, 4, 0xFF8080FF)},
                                                .settings = "isbumpmap 1"}));
    auto material = std::make_unique<CNodeMaterial>();
    material->ParseField("BumpMap bumps");
    // The list must be there while the mesh is built, since materialID 0 is looked up in it, and
    // is taken away again afterwards.
    g_pMaterialLibrary->AddASCIIList();
    g_pMaterialLibrary->AddASCIIMaterial(std::move(material));
    const MdlNodeTriMesh& mesh =
        Build("trimesh", "materialID 0\ntverts 3\n0 0 0\n0 -2 0\n3 0 0\n" + Corner + Floor);
    g_pMaterialLibrary->RemoveASCIIList();

    ASSERT_TRUE(mesh.HasTangentBases());
    const auto basis = VertexValue<std::array<Vector, 3>>(mesh, 2, ExtraStream, mesh.m_offsets.tangentBasis);
    // From vertex 0 to 2 the mesh goes along +y and u grows by 3; from 0 to 1 it goes along +x and
    // v falls by 2. So u follows +y and v follows -x, both at length 1 whatever the scale of the
    // texture.
    EXPECT_TRUE(Near(yaxis, basis[0]));
    EXPECT_TRUE(Near(-xaxis, basis[1]));
    EXPECT_TRUE(Near(zaxis, basis[2]));
}

TEST_F(PostProcess, BoxesWithoutASplitCodeGetOneAndABrokenTreeIsDropped) {
    const std::string start = Corner + Floor + "aabb -9 -9 -9 9 9 9 -1\n0 0 0 1 1 1 0\n";
    // The two child boxes have their centres at (0.5, 0.5, 0.5) and (-1.5, 1.5, 1). They lie
    // farthest apart along x, with the second on the minus side.
    EXPECT_EQ(AABB::MinusX, Build("aabb", start + "-2 1 0.5 -1 2 1.5 0\n").AsMdlNodeAABB()->aabb->splitFlags);
    EXPECT_TRUE(Build("aabb", start + "0 0 0 1 1 1 1\n").AsMdlNodeAABB()->aabb)
        << "a face that is missing is never hit";
    // The outer box has no face and needs two children. With just one the whole tree goes, not
    // only the branch.
    EXPECT_FALSE(Build("aabb", start).AsMdlNodeAABB()->aabb);
}

TEST_F(PostProcess, ClothLosesTheConstraintsThatCollapseOrHoldNothing) {
    const MdlNodeCloth& cloth =
        *Build("cloth", "verts 5\n0 0 0\n2 0 0\n1 3 0\n0 0 0\n9 9 9\nfaces 2\n0 1 2 1\n3 1 2 1\n"
                        "fixedconstraints 4\n0 3 1\n3 0 1\n3 2 0\n0 4 1\n")
             .AsMdlNodeCloth();
    // Vertex 3 is welded to 0, so the first two constraints would tie 0 to itself. Vertex 4 is in
    // no face, so the last holds nothing. What is left is 3 to 2, now 0 to 2, and its distance of
    // 0 is raised to 0.001.
    ASSERT_EQ(1, cloth.fixedconstraints.count);
    EXPECT_EQ(0, cloth.fixedconstraints[0].a);
    EXPECT_EQ(0.001f, cloth.fixedconstraints[0].restDistance);
    EXPECT_EQ(0, cloth.m_centerVertex);
    // The middle of the three vertices in use is (1, 1, 0). Vertex 0 is nearest to it, level with
    // 1 but first, at the square root of 2, and the farthest vertex is 2 away. The radius is the
    // sum, which reaches every vertex from vertex 0.
    EXPECT_NEAR(2 + std::sqrt(2), cloth.m_radius, 1e-5);
}

TEST_F(PostProcess, ASkinInARoomObjectCountsItsBonesWithinThat) {
    Model room("m");
    room.SetFlag(ModelFlag::Room);
    ReadText(room,
             Node("dummy m", "", "NULL") + Node("dummy floor", "") + Node("dummy ma", "") +
                 Node("dummy bone", "", "ma") +
                 Node("skin mesh", Corner + Floor + "weights 4\nbone 1\nroot 1\nfloor 1\nroot 1\n", "ma"));
    PostProcessModel(&room);
    // The places are for m, ma, bone and mesh; floor hangs beside ma and has none. The weights
    // name bone first and root second, so bone's place holds 0 and that of the root 1. The places
    // no weight uses hold -1.
    EXPECT_TRUE(std::ranges::equal(std::array{1, -1, 0, -1}, MeshOf(room).AsMdlNodeSkin()->m_boneMap));
}

TEST_F(PostProcess, NormalsAreAveragedWhereASkinMeetsAnotherMesh) {
    const struct {
        std::string kind, gap;
        Vector normal;
    } cases[] = {
        {"skin", "0.0009", {0, 0.7071f, 0.7071f}}, {"skin", "0.0011", zaxis}, {"trimesh", "0", zaxis}};
    for (const auto& [kind, gap, normal] : cases) {
        SCOPED_TRACE(kind + " " + gap);
        // A quarter turn about x makes a wall of the second floor.
        const auto model = ModelFromText(
            "m", Node(kind + " mesh", Corner + Floor + OnTheRoot) +
                     Node("trimesh wall",
                          "position 0 0 " + gap + "\norientation 1 0 0 -1.5707963\n" + Corner + Floor));
        const MdlNodeTriMesh& wall = MeshOf(*model, "wall");
        EXPECT_TRUE(Near(normal, MeshVertices(MeshOf(*model)).Normal(0)));
        // The wall keeps its normals in its own space, so they are turned by its orientation
        // before they are compared. If nothing is averaged, the turned wall faces +y.
        EXPECT_TRUE(Near(normal == zaxis ? yaxis : normal, wall.orientation * MeshVertices(wall).Normal(0)));
        // No vertex of the wall comes near vertex 2, so its normal stays as it was in each case.
        EXPECT_TRUE(Near(zaxis, MeshVertices(MeshOf(*model)).Normal(2)));
    }
}

TEST_F(PostProcess, ASeamTakesTheNormalOfTheStumpThatIsAttachedThere) {
    // A square in the plane x = 0 that faces +x, with one corner at the origin and one at the
    // socket. That normal differs from the skin's +z, so it shows which vertices took it over.
    kit::Model head = OneNodeModel("head", kit::GridMesh({}, {0, 0, 1}, {0, -1, 0}, 1, 1));
    head.nodes.push_back({.name = "socket", .position = {0, -1, 0}});
    Add(head);
    g_ModelParsingFlags.m_skinStumpModelName = "head";

    // The stump's origin comes to lie at the seam node, or its own seam node at the skin's origin.
    const std::tuple<const char*, const char*, int> cases[] = {{"neck", "NULL", 1}, {"", "socket", 0}};
    for (const auto& [seamNode, stumpNode, vertex] : cases) {
        SCOPED_TRACE(stumpNode);
        g_ModelParsingFlags.m_seamNodeName = seamNode;
        g_ModelParsingFlags.m_stumpSeamNodeName = stumpNode;
        const auto model = ModelFromText(
            "m", Node("dummy neck", "position 1 0 0\n") +
                     Node("skin mesh", Corner + Floor + OnTheRoot + "vertexalphas 4\n0\n0\n0\n0\n"));
        const MeshVertices vertices(MeshOf(*model));
        EXPECT_TRUE(Near(xaxis, vertices.Normal(vertex)));
        // The text gives each vertex an alpha of 0; the one on the seam is raised to 1.
        EXPECT_EQ(1, vertices.Get<float>(vertex, MeshOf(*model).m_offsets.alpha));
        EXPECT_TRUE(Near(zaxis, vertices.Normal(1 - vertex)));
        // The stump is needed only during post-processing and must not stay behind.
        EXPECT_FALSE(BinaryFindModel("head"));
    }
}

TEST_F(PostProcess, SnapsAndAnimationDistancesAreInheritedFromSupermodels) {
    const kit::Model top{.name = "top", .nodes = {{.name = "hand", .maxAnimDistance = 18}}};
    Add(top);
    Model* middle = Load({.name = "middle",
                          .nodes = {{"hand"}, {"hip"}, {"wing"}},
                          .supermodel = &top,
                          .transitionSnaps = {{"hand", "middle"}, {"wing", "hip"}, {"hip", "hand"}}});
    Model model("m");
    model.m_supermodel = middle;
    // The link is set by hand here, so the reference that belongs to it has to be added by hand
    // too.
    middle->AddRef(&model);
    g_ModelParsingFlags.m_transitionSnaps.Add({"HAND", "hip"});
    g_ModelParsingFlags.m_transitionSnaps.Add({"hand", "m"});
    g_ModelParsingFlags.m_transitionSnaps.Add({"nobody", "m"});
    ReadText(model, Node("dummy m", "", "NULL") + Node("dummy hand", "position 1 2 0\n") +
                        Node("dummy hip", "position 1 0 0\norientation 0 0 1 1.5707963\n"));
    PostProcessModel(&model);

    // Neither m nor middle gives its hand a distance, so the 18 comes from top, two steps up.
    EXPECT_EQ(18, FindMdlNode(model.m_root, "hand")->maxanimdistance);
    // A node has one snap, and its first counts. HAND to hip wins over hand to m and over middle's
    // own for hand; nobody and wing are not nodes of m. That leaves the first one and middle's hip
    // to hand.
    ASSERT_EQ(2, model.m_transitionSnaps.count);
    // Hand lies at (0, 2, 0) from hip, which is turned by a quarter about z. Seen from hip that is
    // (2, 0, 0), with hand turned back by a quarter.
    EXPECT_TRUE(Near({2, 0, 0}, model.m_transitionSnaps[0].position));
    EXPECT_TRUE(Near(-yaxis, model.m_transitionSnaps[0].orientation * xaxis));
    EXPECT_TRUE(Near({0, -2, 0}, model.m_transitionSnaps[1].position));
}
