/*
 * Writes containers with the kit, reads them back through the resource manager and compares the
 * bytes. CountReadable does the comparing: it binds an object to each expected resource, demands
 * them together and counts those whose data came back whole. The tests cover intact images,
 * modules and key tables as well as huge, cut and damaged files, and how names are indexed and
 * found.
 */
#include "kit/formats/Containers.h"
#include "support/DamagedFiles.h"
#include "support/ResourceLibrary.h"

#include "core/base/Hooks.h"
#include "core/resources/CExoKeyTable.h"
#include "core/resources/CExoResMan.h"
#include "core/resources/CRes.h"
#include <gtest/gtest.h>

#include <algorithm>
#include <memory>
#include <tuple>

namespace {

// Like the parts of a model: sizes with and without a remainder, and one without any data.
kit::Resources ImageParts() {
    kit::Resources parts;
    // Runs on from part to part, so that the parts differ. The first begins with 7, the second
    // with 501 * 7 = 3507, which is 179 as a byte.
    int seed = 0;
    for (const auto& [name, size] : std::initializer_list<std::pair<const char*, size_t>>{
             {"hero.mdl", 500}, {"hero.mdx", 1001}, {"hero.txb", 0}, {"hero.tga", 18}, {"hero.mat", 3}}) {
        kit::Bytes data(size);
        std::ranges::generate(data, [&] { return static_cast<std::byte>(++seed * 7); });
        parts.emplace_back(name, data);
    }
    return parts;
}

} // namespace

class Containers : public testing::Test, protected ResourceLibrary {
protected:
    // Demands every resource at once, then lets all of them go.
    int CountReadable(const kit::Resources& parts) {
        std::vector<std::unique_ptr<CRes>> objects;
        int readable = 0;
        for (const auto& resource : parts) {
            // Held by pointer, because the manager knows the object's address, which must not
            // change when the vector grows.
            auto& object = objects.emplace_back(std::make_unique<CRes>());
            resources.SetResObject(resource.name.c_str(), resource.type, object.get());
            const auto* bytes = static_cast<const std::byte*>(object->Demand());
            if (!bytes)
                continue;
            // Reads every byte, for the sanitisers.
            m_sum += std::count(bytes, bytes + object->GetSize(), std::byte{0});
            // More than the expected size is fine, since images add zero bytes. An empty resource
            // counts too, provided that its demand doesn't give null.
            readable += object->GetSize() >= resource.data.size() &&
                        std::equal(resource.data.begin(), resource.data.end(), bytes);
        }
        for (const auto& object : objects)
            object->Release();
        return readable;
    }

    ptrdiff_t m_sum = 0;
};

TEST_F(Containers, GiveEveryPartOfAnImageUnchanged) {
    const auto parts = ImageParts();
    const auto image = kit::WriteResourceImage(parts);
    data.Write("image.rim", image);
    const CExoString name("HD0:image");
    for (const bool background : {false, true}) {
        SCOPED_TRACE(background ? "in the background" : "at once");
        if (background) {
            // Starts the reading and returns. When it is done the image is in memory but not yet
            // indexed, so its resources can't be found until the second call.
            EXPECT_EQ(resources.AddResourceImageFile(name, 1, 0, 1), 1);
            while (resources.GetResourceImageFileState(name) == CExoResMan::ImageLoading)
                ;
            EXPECT_EQ(resources.GetResourceImageFileState(name), CExoResMan::ImageRead);
            EXPECT_EQ(resources.Exists("hero", RESTYPE_MDL), 0);
        }
        // Completes the background read, or does the whole work in the round without one.
        EXPECT_EQ(resources.AddResourceImageFile(name, 0, 0, 1), 1);
        EXPECT_EQ(resources.GetResourceImageFileSize(name), background ? 2048u : image.size());
        EXPECT_EQ(CountReadable(parts), 5);

        CRes texture;
        resources.SetResObject("hero", RESTYPE_TGA, &texture);
        const auto* bytes = static_cast<const std::byte*>(texture.Demand());
        EXPECT_EQ(texture.GetSize(), 18u + 4);
        // Twelve zero bytes must follow the eighteen of data, although the reported size covers
        // only four of them.
        EXPECT_EQ(std::count(bytes + 18, bytes + 30, std::byte{0}), 12);
        texture.Release();
        EXPECT_EQ(resources.RemoveResourceImageFile(name), 0u);
    }
}

TEST_F(Containers, RefuseCutImages) {
    const auto image = kit::WriteResourceImage(ImageParts());
    for (const size_t length : {size_t{0}, size_t{19}, size_t{100}, size_t{700}, image.size() - 1})
        for (const int background : {0, 1}) {
            SCOPED_TRACE(length);
            data.Write("cut.rim", std::span(image).first(length));
            // The answer isn't checked, because a background read may find the damage later. The
            // next call must refuse the image and leave nothing of it behind.
            resources.AddResourceImageFile("HD0:cut", background, 0, 1);
            EXPECT_EQ(resources.AddResourceImageFile("HD0:cut", 0, 0, 1), 0);
            EXPECT_EQ(resources.GetResourceImageFileState("HD0:cut"), CExoResMan::NoImage);
        }
}

TEST_F(Containers, MayBeLargerThan2GiB) {
    constexpr uintmax_t size = 3ull << 30; // takes no room on the disk
    const auto parts = ImageParts();
    // The module is stretched to 3221225472 bytes, more than a signed 32-bit length can hold. Its
    // resources stay at the front.
    std::filesystem::resize_file(data.Write("large.mod", kit::WriteModule(parts)), size);
    ASSERT_EQ(resources.AddEncapsulatedResourceFile("HD0:large", 1), 1);
    EXPECT_EQ(CountReadable(parts), 5);
}

TEST_F(Containers, IndexOnlyFilesOfAKnownType) {
    data.Write("folder/notes.txt", "x");
    data.Write("folder/readme", "x");
    data.Write("folder/notes.xyz", "x");
    data.Write("folder/.txt", "x");
    CExoKeyTable table(ContainerKind::Directory, "HD0:folder", 0);
    ASSERT_EQ(table.BuildNewTable(0), 1);
    // The slots include free ones, which have no valid name. The file without an extension, the
    // one of unknown type and the one without a name must be missing.
    EXPECT_EQ(std::ranges::count_if(table.GetSlots(), [](auto& entry) { return entry.name.IsValid(); }), 1);
    EXPECT_TRUE(table.FindKey("notes", RESTYPE_TXT));
}

TEST_F(Containers, FindEachOfManyNames) {
    kit::Resources parts;
    for (int i = 0; i < 1000; ++i)
        parts.emplace_back("r" + std::to_string(i) + (i % 2 ? ".txt" : ".tga"), std::to_string(i));
    // The first r7.txt wins. This entry is asked for as well but gets the text "7", so 1000 of the
    // 1001 parts match.
    parts.emplace_back("r7.txt", "a second one, ignored");
    data.Write("many.mod", kit::WriteModule(parts));
    ASSERT_EQ(resources.AddEncapsulatedResourceFile("HD0:many", 2), 1);
    EXPECT_EQ(CountReadable(parts), 1000);
    EXPECT_EQ(resources.Exists("r7", RESTYPE_TGA), 0);
    // An empty name must not match a free slot.
    EXPECT_EQ(resources.Exists("", RESTYPE_TXT), 0);

    // The table of a single key has no free slot that ends a search.
    data.Write("one.mod", kit::WriteModule({{"only.txt", "x"}}));
    ASSERT_EQ(resources.AddEncapsulatedResourceFile("HD0:one", 1), 1);
    EXPECT_EQ(resources.Exists("only", RESTYPE_TXT), 1);
    // With no free slot to stop at, the search must end by itself after looking at the one entry.
    EXPECT_EQ(resources.Exists("other", RESTYPE_TXT), 0);
}

TEST(KeyTable, HashesNamesOfAnyLength) {
    for (const auto& [name, type, hash] : std::initializer_list<std::tuple<const char*, RESTYPE, uint32_t>>{
             {"A", 3, 0x71B18589},
             {"AB", 3, 0x92A33F1E},
             {"RESOURCE1", 10, 0x8868FF16},
             {"ABCDEFGHIJKLMNOP", 2017, 0x489A4455}})
        EXPECT_EQ(CExoKeyTable::Hash(name, type), hash) << name;
}

// Each table has one bif with one resource, so their positions are the same in both. A resource
// must also remember which table it came from.
TEST_F(Containers, TellTwoKeyTablesApart) {
    const kit::Resources first = {{"a.txt", "first"}}, second = {{"b.txt", "second"}};
    data.Write("first.key", kit::WriteKeyTable({{"1.bif", first}}));
    data.Write("1.bif", kit::WriteBif(first));
    data.Write("second.key", kit::WriteKeyTable({{"2.bif", second}}));
    data.Write("2.bif", kit::WriteBif(second));
    ASSERT_EQ(resources.AddFixedKeyTableFile("HD0:first"), 1);
    ASSERT_EQ(resources.AddFixedKeyTableFile("HD0:second"), 1);
    EXPECT_EQ(CountReadable(first) + CountReadable(second), 2);
}

// Whatever a damaged container holds, it is refused or gives what lies inside it.
TEST_F(Containers, SurviveDamage) {
    const ExpectedAssertions assertions;
    g_coreHooks.log = [](const char*) {}; // thousands of names that don't exist
    const kit::Resources parts = {{"a.txt", "first"}, {"b.txt", ""}, {"c.tga", "the third"}};
    // Damage to the bif shows up only through the key table that refers to it, so both are tested
    // with the same call.
    const auto addKeyTable = [&] { return resources.AddFixedKeyTableFile("HD0:t"); };
    const struct {
        const char* file;
        kit::Bytes bytes;
        uint32_t kind;
        std::function<int()> add;
    } containers[] = {
        {"t.key", kit::WriteKeyTable({{"t.bif", parts}}), ContainerKind::KeyTable, addKeyTable},
        {"t.bif", kit::WriteBif(parts), ContainerKind::KeyTable, addKeyTable},
        {"t.mod", kit::WriteModule(parts, {{0, "text"}}), ContainerKind::Module,
         [&] { return resources.AddEncapsulatedResourceFile("HD0:t", 2); }},
        {"t.rim", kit::WriteResourceImage(parts), ContainerKind::ResourceImage,
         [&] { return resources.AddResourceImageFile("HD0:t", 0, 0, 1); }},
    };
    // Written up front, since the key table needs an intact bif from the start.
    for (const auto& container : containers)
        data.Write(container.file, container.bytes);

    for (const auto& container : containers) {
        SCOPED_TRACE(container.file);
        int whole = 0;
        const auto tryWith = [&](std::span<const std::byte> bytes) {
            data.Write(container.file, bytes);
            if (container.add()) {
                // Reading is worthwhile even when the result is wrong: it touches each byte that a
                // damaged container claims to have.
                whole += CountReadable(parts) == 3;
                resources.RemoveKeyTable("HD0:t", container.kind);
            }
        };
        ForEachDamagedCopy(container.bytes, tryWith);
        // Some damaged copies may still read correctly, so their count is dropped.
        whole = 0;
        // Also puts the intact file back, which the next container may rely on, as t.bif does on
        // t.key.
        tryWith(container.bytes);
        EXPECT_EQ(whole, 1);
    }
    EXPECT_EQ(resources.GetAvailableMemory(), resources.GetMemoryBudget());
}
