/*
 * Feeds altered, cut and looped model files to the loader and checks that it refuses them or loads
 * them without a crash, a leftover object or a flood of log lines. The tests write a good model
 * with the kit, find a record by following links with Follow, and swap single words with WithWord.
 * Some hand the bytes straight to NewCZypObject, others add them to a ModelBench and call
 * FindModel. The bare offsets are places inside the written records, so a change of the file
 * layout must be carried over here.
 */
#include "engine/models/EveryKind.h"
#include "engine/models/ModelBench.h"
#include "engine/objects/CHitInfo.h"
#include "engine/objects/Gob.h"
#include "support/DamagedFiles.h"

#include <set>

namespace {

// Links count from the end of the header, so a link of 0 leads to byte 20.
constexpr size_t HeaderSize = 20;

// Four bytes must remain from `position` on. Copying them keeps the read valid at an unaligned
// position.
uint32_t WordAt(const kit::Bytes& file, size_t position) {
    uint32_t word;
    std::memcpy(&word, &file.at(position), sizeof word);
    return word;
}

// The file comes by value, so the caller's bytes stay as they were and calls can be nested to
// change several words.
kit::Bytes WithWord(kit::Bytes file, size_t position, uint32_t word) {
    std::memcpy(&file.at(position), &word, sizeof word);
    return file;
}

// The place in the file of the record that the link at `position` leads to.
size_t Follow(const kit::Bytes& file, size_t position) {
    return HeaderSize + WordAt(file, position);
}

kit::ModelFiles EveryKindFiles() {
    kit::Model model = EveryKindModel();
    // Node 3 is "panel" in EveryKindModel. A node added before it shifts the index, and std::get
    // throws if it then finds something other than a mesh.
    std::get<kit::ModelMesh>(model.nodes[3].content).indicesAsDrawCommands = true;
    model.transitionSnaps = {{"lamp", "arm"}};
    return kit::WriteModel(model);
}

// Whatever loads must bear being made an object, animated and measured.
bool LoadAndUse(std::span<const std::byte> mdl, std::span<const std::byte> mdx) {
    const std::unique_ptr<Gob> object(
        static_cast<Gob*>(NewCZypObject("every", "object", OpenBytes(mdl), OpenBytes(mdx))));
    if (!object)
        return false;
    object->PlayAnimation("act", 1, 3, 0, -1, nullptr);
    object->Animate(0.4f);
    Vector min, max, hit;
    object->GetMinimumBoundingBox(min, max);
    CHitInfo query;
    // The line runs straight down at x 0.2, y 0.1, away from the diagonal x = y where the two
    // triangles of a quad meet.
    object->HitCheck({0.2f, 0.1f, 20}, {0.2f, 0.1f, -20}, &hit, &query);
    return true;
}

} // namespace

TEST(DamagedModels, NoAlteredWordCrashesOrLeavesAnythingBehind) {
    ModelBench bench;
    const auto [mdl, mdx] = EveryKindFiles();
    // The good files go first, so whatever their first load leaves in place is already counted in
    // `before`.
    ASSERT_TRUE(LoadAndUse(mdl, mdx));
    const auto counts = [] {
        return std::tuple(Models().count, CountPools(), countnode, animationfootprint);
    };
    const auto before = counts();

    // The limit is 8 bytes rather than 4 because the following word serves as a replacement too.
    // The set drops duplicates: a 0 followed by another 0 leaves just two altered copies to load.
    for (size_t position = 0; position + 8 <= mdl.size(); position += 4)
        for (const uint32_t word : std::set{0u, 0xFFFFFFFFu, 0x7FFFFFFFu, WordAt(mdl, position + 4)})
            if (word != WordAt(mdl, position)) {
                // The answer doesn't matter here, since an altered file may still load. What
                // counts is that the totals return to `before`.
                LoadAndUse(WithWord(mdl, position, word), mdx);
                ASSERT_EQ(before, counts()) << "word " << word << " at " << position;
            }
    // Read as a float, 0x7FFFFFFF is a NaN.
    for (size_t position = 0; position + 4 <= mdx.size(); position += 4)
        LoadAndUse(mdl, WithWord(mdx, position, 0x7FFFFFFF));
    ForEachDamagedCopy(mdl, [&](auto damaged) { LoadAndUse(damaged, mdx); });
    EXPECT_EQ(before, counts());
}

TEST(DamagedModels, EveryCutIsRefused) {
    ModelBench bench;
    const auto [mdl, mdx] = kit::WriteModel(SkinnedQuadModel("every"));
    for (size_t length = 0; length < mdl.size(); ++length) {
        const auto cut = std::span(mdl).first(length);
        EXPECT_FALSE(LoadAndUse(cut, mdx)) << length;
        // With a header that agrees, each record has to notice by itself.
        if (length >= HeaderSize) {
            // The word at 4 is the number of bytes after the header, so a cut of 100 bytes gets
            // 80.
            EXPECT_FALSE(LoadAndUse(WithWord({cut.begin(), cut.end()}, 4, length - HeaderSize), mdx))
                << length;
        }
    }
    for (size_t length = 0; length < mdx.size(); ++length)
        EXPECT_FALSE(LoadAndUse(mdl, std::span(mdx).first(length))) << length;
}

TEST(DamagedModels, WhatIsRefusedIsLoggedOnceWithItsName) {
    ModelBench bench;
    const auto [mdl, mdx] = kit::WriteModel(QuadModel("quad"));
    // The link at 40 past the header leads to the root, and the one at 44 in a node leads to its
    // list of children. The first entry of that list is itself a link, hence the double Follow.
    const size_t root = Follow(mdl, HeaderSize + 40), mesh = Follow(mdl, Follow(mdl, root + 44));
    const struct {
        std::string name;
        kit::Bytes mdl;
        bool hasVertices;
        const char* reason;
    } cases[] = {
        {"cut", {mdl.begin(), mdl.end() - 1}, true, "cut short"},
        {"alone", mdl, false, "Missing resource alone.mdx"},
        {"text", kit::ToBytes("newmodel text\nnode dummy text\n"), false, "model text"},
        {"index", WithWord(mdl, Follow(mdl, mesh + 156), 4), true, "An index names no vertex"},
        {"range", WithWord(mdl, mesh + 240, 4), true, "outside the file"},
        {"renamed", mdl, true, "modelname=quad"},
    };
    for (const auto& [name, file, hasVertices, reason] : cases) {
        SCOPED_TRACE(name);
        bench.AddResource(name + ".mdl", file);
        if (hasVertices)
            bench.AddResource(name + ".mdx", mdx);
        const size_t start = bench.Log().size();
        EXPECT_FALSE(FindModel(name.c_str()));
        // The second lookup has to fail without another log line, which the count of one newline
        // below checks.
        EXPECT_FALSE(FindModel(name.c_str()));

        const std::string logged = bench.Log().substr(start);
        EXPECT_EQ(1, std::ranges::count(logged, '\n')) << logged;
        EXPECT_TRUE(logged.starts_with(name + ".mdl") && logged.find(reason) != std::string::npos) << logged;
    }
}

TEST(DamagedModels, ANodeThatIsItsOwnAncestorAppearsOnce) {
    ModelBench bench;
    const kit::Bytes mdl =
        kit::WriteModel({.name = "ring", .nodes = {{"a"}, {.name = "b", .parent = "a"}}}).mdl;
    const size_t root = Follow(mdl, HeaderSize + 40), a = Follow(mdl, Follow(mdl, root + 44));
    // The entry that led from "a" to "b" now leads back to the root. Subtracting HeaderSize undoes
    // what Follow adds.
    bench.AddResource("ring.mdl", WithWord(mdl, Follow(mdl, a + 44), root - HeaderSize));

    const Model* model = FindModel("ring");
    ASSERT_TRUE(model);
    EXPECT_EQ(0, FindMdlNode(model->m_root, "a")->m_children.count);
}

TEST(DamagedModels, BoxesThatShareTheirChildrenDoNotMultiplyWithoutBound) {
    ModelBench bench;
    kit::Bytes mdl = kit::WriteModel(OneNodeModel("floor", LevelGround(1, 8))).mdl;
    const size_t root = Follow(mdl, HeaderSize + 40), mesh = Follow(mdl, Follow(mdl, root + 44));
    // The boxes stand in a row. Each of sixty gets the next one as both children, and the last is a leaf.
    size_t box = Follow(mdl, mesh + 288);
    for (int level = 0; level < 60; ++level, box += 40) {
        // With both children the same box, a walk that visits each child would double at every
        // level and reach the leaf 2^60 times.
        const auto next = static_cast<uint32_t>(box + 40 - HeaderSize);
        mdl = WithWord(WithWord(WithWord(mdl, box + 24, next), box + 28, next), box + 32, -1);
    }
    bench.AddResource("floor.mdl", WithWord(mdl, box + 32, 0));

    EXPECT_FALSE(FindModel("floor"));
    EXPECT_NE(std::string::npos, bench.Log().find("far more data"));
}

TEST(DamagedModels, AMeshOfAnotherPrimitiveThanTrianglesLoadsButIsNeverHit) {
    ModelBench bench;
    const auto [mdl, mdx] = kit::WriteModel(QuadModel("quad"));
    const size_t root = Follow(mdl, HeaderSize + 40), mesh = Follow(mdl, Follow(mdl, root + 44));
    for (const uint32_t primitive : {3u, 5u, 6u, 99u}) {
        SCOPED_TRACE(primitive);
        const std::unique_ptr<Gob> object(static_cast<Gob*>(NewCZypObject(
            "quad", "object", OpenBytes(WithWord(mdl, mesh + 164, primitive)), OpenBytes(mdx))));
        ASSERT_TRUE(object) << bench.Log();
        Vector hit;
        CHitInfo query;
        // Primitive 3 proves that the line does cross the quad, so a miss for the others comes
        // from their primitive.
        EXPECT_EQ(primitive == 3,
                  object->HitCheck({0.2f, 0.1f, 2}, {0.2f, 0.1f, -2}, &hit, &query) != nullptr);
    }
}

TEST(DamagedModels, AnotherVersionLoadsAllTheSame) {
    ModelBench bench;
    bench.AddResource("old.mdl", WithWord(kit::WriteModel({.name = "old"}).mdl, 0, 0x00060000));
    EXPECT_TRUE(FindModel("old"));
}
