#include "kit/Containers.h"
#include "core/ResourceTest.h"
#include "core/resources/CExoKeyTable.h"
#include "core/resources/CExoResMan.h"
#include "core/resources/CRes.h"

#include <algorithm>
#include <memory>
#include <random>

namespace {

// Like the parts of a model: sizes with and without a remainder, and one without any data.
kit::Resources ImageParts() {
    kit::Resources parts;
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

class Containers : public ResourceTest {
protected:
    // Demands every resource at once, then lets all of them go.
    int CountReadable(const kit::Resources& resources) {
        std::vector<std::unique_ptr<CRes>> objects;
        int readable = 0;
        for (const auto& resource : resources) {
            auto& object = objects.emplace_back(std::make_unique<CRes>());
            m_resources.SetResObject(resource.name.c_str(), resource.type, object.get());
            const auto* data = static_cast<const std::byte*>(object->Demand());
            if (!data)
                continue;
            // Reads every byte, for the sanitisers.
            m_sum += std::count(data, data + object->GetSize(), std::byte{0});
            readable += object->GetSize() >= resource.data.size() &&
                        std::equal(resource.data.begin(), resource.data.end(), data);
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
    m_folder.Write("image.rim", image);
    const CExoString name("HD0:image");
    for (const bool background : {false, true}) {
        SCOPED_TRACE(background ? "in the background" : "at once");
        if (background) {
            EXPECT_EQ(m_resources.AddResourceImageFile(name, 1, 0, 1), 1);
            while (m_resources.GetResourceImageFileState(name) == CExoResMan::ImageLoading)
                ;
            EXPECT_EQ(m_resources.GetResourceImageFileState(name), CExoResMan::ImageRead);
            EXPECT_EQ(m_resources.Exists("hero", RESTYPE_MDL), 0);
        }
        EXPECT_EQ(m_resources.AddResourceImageFile(name, 0, 0, 1), 1);
        EXPECT_EQ(m_resources.GetResourceImageFileSize(name), background ? 2048u : image.size());
        EXPECT_EQ(CountReadable(parts), 5);

        CRes texture;
        m_resources.SetResObject("hero", RESTYPE_TGA, &texture);
        const auto* data = static_cast<const std::byte*>(texture.Demand());
        EXPECT_EQ(texture.GetSize(), 18u + 4);
        EXPECT_EQ(std::count(data + 18, data + 30, std::byte{0}), 12);
        texture.Release();
        EXPECT_EQ(m_resources.RemoveResourceImageFile(name), 0u);
    }
}

TEST_F(Containers, RefuseCutImages) {
    const auto image = kit::WriteResourceImage(ImageParts());
    for (const size_t length : {size_t{0}, size_t{19}, size_t{100}, size_t{700}, image.size() - 1})
        for (const int background : {0, 1}) {
            SCOPED_TRACE(length);
            m_folder.Write("cut.rim", std::span(image).first(length));
            m_resources.AddResourceImageFile("HD0:cut", background, 0, 1);
            EXPECT_EQ(m_resources.AddResourceImageFile("HD0:cut", 0, 0, 1), 0);
            EXPECT_EQ(m_resources.GetResourceImageFileState("HD0:cut"), CExoResMan::NoImage);
        }
}

TEST_F(Containers, IndexOnlyFilesOfAKnownType) {
    m_folder.Write("folder/notes.txt", "x");
    m_folder.Write("folder/readme", "x");
    m_folder.Write("folder/notes.xyz", "x");
    m_folder.Write("folder/.txt", "x");
    CExoKeyTable table(ContainerKind::Directory, "HD0:folder", 0);
    ASSERT_EQ(table.BuildNewTable(0), 1);
    EXPECT_EQ(std::ranges::count_if(table.GetSlots(), [](auto& entry) { return entry.name.IsValid(); }), 1);
    EXPECT_TRUE(table.FindKey("notes", RESTYPE_TXT));
}

TEST_F(Containers, FindEachOfManyNames) {
    kit::Resources resources;
    for (int i = 0; i < 1000; ++i)
        resources.emplace_back("r" + std::to_string(i) + (i % 2 ? ".txt" : ".tga"), std::to_string(i));
    resources.emplace_back("r7.txt", "a second one, ignored");
    m_folder.Write("many.mod", kit::WriteModule(resources));
    ASSERT_EQ(m_resources.AddEncapsulatedResourceFile("HD0:many", 2), 1);
    EXPECT_EQ(CountReadable(resources), 1000);
    EXPECT_EQ(m_resources.Exists("r7", RESTYPE_TGA), 0);
    EXPECT_EQ(m_resources.Exists("", RESTYPE_TXT), 0);
    EXPECT_EQ(CExoKeyTable::Hash("A", 3), 0x71B18589u);
    EXPECT_EQ(CExoKeyTable::Hash("AB", 3), 0x92A33F1Eu);
}

// Whatever a damaged container holds, it is refused or gives what lies inside it.
TEST_F(Containers, SurviveDamage) {
    const kit::Resources resources = {{"a.txt", "first"}, {"b.txt", ""}, {"c.tga", "the third"}};
    const auto addKeyTable = [&] { return m_resources.AddFixedKeyTableFile("HD0:t"); };
    const struct {
        const char* file;
        kit::Bytes bytes;
        uint32_t kind;
        std::function<int()> add;
    } containers[] = {
        {"t.key", kit::WriteKeyTable({{"t.bif", resources}}), ContainerKind::KeyTable, addKeyTable},
        {"t.bif", kit::WriteBif(resources), ContainerKind::KeyTable, addKeyTable},
        {"t.mod", kit::WriteModule(resources, {{0, "text"}}), ContainerKind::Module,
         [&] { return m_resources.AddEncapsulatedResourceFile("HD0:t", 2); }},
        {"t.rim", kit::WriteResourceImage(resources), ContainerKind::ResourceImage,
         [&] { return m_resources.AddResourceImageFile("HD0:t", 0, 0, 1); }},
    };
    for (const auto& container : containers)
        m_folder.Write(container.file, container.bytes);

    std::mt19937 random(1);
    for (const auto& container : containers) {
        SCOPED_TRACE(container.file);
        const auto tryWith = [&](std::span<const std::byte> bytes) {
            m_folder.Write(container.file, bytes);
            if (!container.add())
                return 0;
            const int readable = CountReadable(resources);
            m_resources.RemoveKeyTable("HD0:t", container.kind);
            return readable;
        };
        for (size_t length = 0; length < container.bytes.size(); ++length)
            EXPECT_LT(tryWith(std::span(container.bytes).first(length)), 3);
        for (int i = 0; i < 1000; ++i) {
            auto bytes = container.bytes;
            for (int changes = random() % 3; changes >= 0; --changes)
                bytes[random() % bytes.size()] = static_cast<std::byte>(random() % 3 ? random() : 0xFF);
            tryWith(bytes);
        }
        EXPECT_EQ(tryWith(container.bytes), 3);
    }
    EXPECT_EQ(m_resources.GetAvailableMemory(), m_resources.GetMemoryBudget());
}
