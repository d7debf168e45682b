/*
 * Runs the resource manager on real containers that are written for each test. A Holder binds a
 * name to a CountingResource, Demand loads the bytes and Release gives them back, while the
 * manager decides which container serves the name and how long released bytes stay cached. Many
 * tests remove or replace a container between those steps and then look at the text, the return
 * values and the free memory. When nothing is held or cached any more, the available memory must
 * equal the budget again.
 */
#include "core/resources/CExoResMan.h"

#include "core/resources/CRes.h"
#include "core/resources/CResHelper.h"
#include "kit/formats/Containers.h"
#include "support/ResourceLibrary.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <memory>

namespace {

// Both counters run on across objects and tests, so a test that reads them has to reset them
// first.
int g_serviced;
int g_freed;

class CountingResource : public CRes {
public:
    int OnResourceServiced() override {
        ++g_serviced;
        return m_accepts;
    }
    int OnResourceFreed() override {
        ++g_freed;
        return 1;
    }
    // Shared by all instances: with 0, each resource refuses its bytes until a test sets this back
    // to 1.
    static inline int m_accepts = 1;
};

// Gives tests direct access to the bound resource, so that they can pair or leave out demands and
// releases themselves.
class Holder : public CResHelper<CountingResource, RESTYPE_TXT> {
public:
    Holder() = default;
    explicit Holder(const char* name) { SetResRef(name); }

    CRes* operator->() { return m_resource; }

    // What a demand gives, released at once.
    std::string Text() {
        const auto* data = static_cast<const char*>(m_resource->Demand());
        // Copied before the release, after which the manager is free to drop the bytes. Demand
        // returns null when no container has the name.
        const std::string text = data ? std::string(data, m_resource->GetSize()) : "no data";
        m_resource->Release();
        return text;
    }
};

std::string TextOf(const char* name) {
    return Holder(name).Text();
}

// The name is the same in each container, so the text alone tells which one answered.
kit::Resources Thing(const char* text) {
    return {{"thing.txt", text}, {"other.txt", "other"}};
}

// Resources from an image report four zero bytes more than were stored: "image" has five bytes and
// comes back with nine.
const std::string Padding(4, '\0');

} // namespace

class ResourceManager : public testing::Test, protected ResourceLibrary {
protected:
    // Adds the containers in another order than they are searched in, so the order of adding can't
    // explain the result. The second argument of AddEncapsulatedResourceFile places a module: 1
    // puts it before the images, 2 behind them.
    void AddEverywhere() {
        // The key file is just an index. The bytes lie in the bif, so both must be made from the
        // same resources.
        data.Write("CHITIN.key", kit::WriteKeyTable({{"data\\things.bif", Thing("key table")}}));
        data.Write("data/things.bif", kit::WriteBif(Thing("key table")));
        data.Write("late.mod", kit::WriteModule(Thing("late module"), {{0, "a text"}}));
        data.Write("image.rim", kit::WriteResourceImage(Thing("image")));
        data.Write("early.mod", kit::WriteModule(Thing("early module")));
        // The upper-case file name must still be found as "thing".
        data.Write("folder/THING.txt", "folder");
        ASSERT_EQ(resources.AddFixedKeyTableFile("HD0:CHITIN"), 1);
        ASSERT_EQ(resources.AddEncapsulatedResourceFile("HD0:late", 2), 1);
        ASSERT_EQ(resources.AddResourceImageFile("HD0:image", 0, 0, 1), 1);
        ASSERT_EQ(resources.AddEncapsulatedResourceFile("HD0:early", 1), 1);
        ASSERT_EQ(resources.AddResourceDirectory("HD0:folder"), 1);
    }

    // Listed in search order. Tests walk through it and remove the current winner, which makes the
    // next entry the one that answers.
    const struct {
        const char* name;
        uint32_t kind;
        std::string text;
    } m_winners[5] = {
        {"HD0:folder", ContainerKind::Directory, "folder"},
        {"HD0:early", ContainerKind::Module, "early module"},
        {"HD0:image", ContainerKind::ResourceImage, "image" + Padding},
        {"HD0:late", ContainerKind::Module, "late module"},
        {"HD0:CHITIN", ContainerKind::KeyTable, "key table"},
    };
};

TEST_F(ResourceManager, ServesTheFirstContainerInItsOrder) {
    AddEverywhere();
    for (const auto& winner : m_winners) {
        uint32_t kind = 0;
        EXPECT_EQ(resources.Exists("thing", RESTYPE_TXT, &kind), 1);
        EXPECT_EQ(kind, winner.kind);
        EXPECT_EQ(TextOf("thing"), winner.text);
        EXPECT_EQ(resources.RemoveKeyTable(winner.name, winner.kind), 1);
    }
    EXPECT_EQ(resources.Exists("thing", RESTYPE_TXT), 0);
    EXPECT_EQ(TextOf("thing"), "no data");
}

TEST_F(ResourceManager, KeepsDemandedBytesWhenTheirContainerGoes) {
    AddEverywhere();
    for (const auto& winner : m_winners) {
        SCOPED_TRACE(winner.name);
        // A new holder in each round, bound while the current winner is still there.
        Holder holder("thing");
        const void* data = holder->Demand();
        ASSERT_TRUE(data);
        resources.RemoveKeyTable(winner.name, winner.kind);
        EXPECT_EQ(std::string(static_cast<const char*>(data), holder->GetSize()), winner.text);
        // The bytes are already loaded, so a second demand needs no container and gives the same
        // pointer.
        EXPECT_EQ(holder->Demand(), data);
        // The result isn't the number of demands left: one is still open after the first release,
        // which returns 2. The last one returns 0.
        EXPECT_EQ(holder->Release(), 2);
        EXPECT_EQ(holder->Release(), 0);
    }
    // Bytes whose container is gone must not stay behind in the cache.
    EXPECT_EQ(resources.GetAvailableMemory(), resources.GetMemoryBudget());
}

TEST_F(ResourceManager, LeavesOtherImagesAloneWhenAnImageWentBeforeItsUsers) {
    data.Write("old.rim", kit::WriteResourceImage(Thing("old")));
    data.Write("new.rim", kit::WriteResourceImage({{"fresh.txt", "new"}}));
    resources.AddResourceImageFile("HD0:old", 0, 0, 1);
    Holder old("thing");
    const auto* text = static_cast<const char*>(old->Demand());
    // Added with 0 as third argument, the image goes at once although its bytes are in use. With
    // 1, as for the new image below, removal waits for the users.
    EXPECT_EQ(resources.RemoveResourceImageFile("HD0:old"), 0u);

    // The new image takes the old one's place among the tables.
    resources.AddResourceImageFile("HD0:new", 0, 1, 1);
    Holder fresh("fresh");
    fresh->Demand();
    EXPECT_STREQ(text, "old");
    // This must not be counted against the new image, which sits where the old one was. Otherwise
    // the removal below would find no user and wouldn't return 1.
    old->Release();
    EXPECT_EQ(resources.RemoveResourceImageFile("HD0:new"), 1u);
    EXPECT_EQ(old.Text(), "no data");
    fresh->Release();
}

TEST_F(ResourceManager, KeepsDeferredImagesWhileTheyAreInUse) {
    data.Write("Image.rim", kit::WriteResourceImage(Thing("x")));
    const CExoString name("HD0:Image");
    // Runs one way of using an image through its whole life. The image is added twice under names
    // that differ in case and must still be one image. Asking for removal just marks it while it
    // is in use, and RemoveRimsToBeRemoved may take it away only after leave() has ended that use.
    const auto useAndLeave = [&](auto use, auto leave) {
        EXPECT_EQ(resources.AddResourceImageFile(name, 0, 1, 1), 1);
        EXPECT_EQ(resources.AddResourceImageFile("HD0:IMAGE", 0, 1, 1), 1);
        use();
        EXPECT_EQ(resources.RemoveResourceImageFile("hd0:image"), 1u);
        EXPECT_EQ(resources.RemoveResourceImageFile("hd0:image"), 1u);
        resources.RemoveRimsToBeRemoved();
        EXPECT_EQ(resources.GetResourceImageFileState(name), CExoResMan::ImageLoaded);
        leave();
        resources.RemoveRimsToBeRemoved();
        EXPECT_EQ(resources.GetResourceImageFileState(name), CExoResMan::NoImage);
    };
    Holder holder;
    // The holder stays bound to the name after the release, so a plain binding doesn't keep an
    // image.
    useAndLeave([&] { holder.SetResRef("thing"), holder->Demand(); }, [&] { holder->Release(); });
    // A fake reference keeps the image without any resource being loaded from it.
    useAndLeave([&] { EXPECT_EQ(resources.AddFakeResourceReference(name), 1); },
                [&] {
                    EXPECT_EQ(resources.GetImagesWithFakeReferences(), 1u);
                    EXPECT_EQ(resources.RemoveFakeResourceReference(name), 1);
                });
    EXPECT_EQ(resources.GetImagesWithFakeReferences(), 0u);
    useAndLeave(
        [&] {
            // The 1 makes the binding itself a request that keeps the image. It outlasts the
            // release and ends when the holder is bound to another name.
            holder.SetResRef("other", 1);
            holder->Demand();
            // Bound while the resource is loaded: this holder's request isn't counted, nor is its end.
            Holder().SetResRef("other", 1);
            holder->Release();
        },
        [&] { holder.SetResRef(""); });
    EXPECT_EQ(resources.RemoveResourceImageFile(name), CExoResMan::RemovalFailed);
}

TEST_F(ResourceManager, ReadsAgainWhatHasChanged) {
    data.Write("folder/thing.txt", "first");
    data.Write("module.mod", kit::WriteModule(Thing("module")));
    resources.AddEncapsulatedResourceFile("HD0:module", 2);
    Holder holder("thing");
    EXPECT_EQ(holder.Text(), "module");
    // The holder was bound while the module served the name, and isn't bound again. The manager
    // has to move it to the folder.
    resources.AddResourceDirectory("HD0:folder");
    EXPECT_EQ(holder.Text(), "first") << "a new folder takes over the objects in use";

    data.Write("folder/thing.txt", "second");
    EXPECT_EQ(holder.Text(), "first") << "cached";
    // Adding a known folder again rebuilds its index and drops the cached bytes. Writing the file
    // alone did neither.
    EXPECT_EQ(resources.AddResourceDirectory("HD0:folder"), 1);
    EXPECT_EQ(holder.Text(), "second");
    std::filesystem::remove("folder/thing.txt");
    EXPECT_EQ(resources.AddResourceDirectory("HD0:folder"), 1);
    EXPECT_EQ(holder.Text(), "module") << "an empty folder hides nothing";

    data.Write("module.mod", "damaged");
    // A failed reload must leave the earlier index as it was.
    EXPECT_EQ(resources.AddEncapsulatedResourceFile("HD0:module", 2), 0);
    EXPECT_EQ(resources.Exists("other", RESTYPE_TXT), 1) << "the table in use stays";
}

TEST_F(ResourceManager, KeepsReleasedResourcesWithinTheBudget) {
    // Each resource takes 1 MiB, and r0 stays demanded throughout, so it can't be dropped to make
    // room.
    constexpr int Count = 20;
    for (int i = 0; i < Count; ++i)
        data.Write("folder/r" + std::to_string(i) + ".txt",
                   std::string(0x100000, static_cast<char>('a' + i)));
    resources.AddResourceDirectory("HD0:folder");
    g_serviced = g_freed = 0;

    std::vector<std::unique_ptr<Holder>> holders;
    const auto demand = [&](int i) { return static_cast<const char*>((*holders[i])->Demand()); };
    const auto release = [&](int i) { (*holders[i])->Release(); };
    for (int i = 0; i < Count; ++i)
        holders.push_back(std::make_unique<Holder>(("r" + std::to_string(i)).c_str()));
    const char* kept = demand(0);
    for (int i = 1; i < Count; ++i) {
        EXPECT_EQ(*demand(i), 'a' + i);
        release(i);
    }
    EXPECT_EQ(g_serviced, Count);
    // r0 to r15 fill the budget. r16 then pushes out r15, which was released last, and r17, r18
    // and r19 each push out the one before them. That makes four.
    EXPECT_EQ(g_freed, 4) << "the budget holds sixteen";
    EXPECT_EQ(kept[0xFFFFF], 'a');

    // What was released last went first: 1 to 14 and 19 are still there.
    for (int round = 0; round < 3; ++round)
        for (const int i : {1, 14, 19}) {
            demand(i);
            release(i);
        }
    // The rounds above were served from the cache. r15 is gone, so demanding it costs one more
    // load.
    EXPECT_EQ(g_serviced, Count);
    demand(15);
    release(15);
    EXPECT_EQ(g_serviced, Count + 1);

    release(0);
    holders.clear();
    // Each load must be matched by exactly one OnResourceFreed, including the second load of r15.
    EXPECT_EQ(g_freed, g_serviced);
    EXPECT_EQ(resources.GetAvailableMemory(), resources.GetMemoryBudget());
}

TEST(ResourceBudget, IsHalfOfTheMemoryWithinBounds) {
    // The odd byte is lost when halving.
    EXPECT_EQ(CExoResMan(0x2000001).GetMemoryBudget(), 0x1000000u);
    EXPECT_EQ(CExoResMan(0x4000000).GetMemoryBudget(), 0x2000000u);
    // Half would be 0x80000000, which is capped at 0x7FFFFFFF. Cut to 32 bits first, the memory
    // size would be just 1.
    EXPECT_EQ(CExoResMan(0x100000001).GetMemoryBudget(), 0x7FFFFFFFu) << "more than 32 bits";
}

TEST_F(ResourceManager, FreesWhatADestroyedOrRefusingObjectHeld) {
    data.Write("folder/thing.txt", "text");
    resources.AddResourceDirectory("HD0:folder");
    {
        // Released, demanded again and never given back.
        auto* resource = new CountingResource;
        resources.SetResObject("thing", RESTYPE_TXT, resource);
        resource->Demand();
        resource->Release();
        resource->Demand();
        EXPECT_EQ(resources.ReleaseResObject(resource), 0u);
        // The object belongs to the test. Its last demand was never matched by a release, so
        // destroying it has to return the memory, which is checked below.
        delete resource;
    }
    CountingResource::m_accepts = 0;
    Holder holder("thing");
    // OnResourceServiced returns 0, so the loaded bytes must be given up and the caller gets null.
    EXPECT_EQ(holder->Demand(), nullptr);
    EXPECT_EQ(holder->Demand(), nullptr) << "refused bytes aren't cached";
    CountingResource::m_accepts = 1;
    EXPECT_EQ(resources.GetAvailableMemory(), resources.GetMemoryBudget());
    EXPECT_EQ(holder.Text(), "text");
    // Text has ended its own demand, and the two refused ones never counted, so nothing is left to
    // release.
    EXPECT_EQ(holder->Release(), -1);
}

// Doesn't use the fixture, because the manager has to be destroyed in the middle of the test.
TEST(ResourceHolders, MayOutliveTheManager) {
    BaseLibrary library;
    library.data.Write("folder/thing.txt", "text");
    auto manager = std::make_unique<CExoResMan>(0);
    g_pExoResMan = manager.get();
    manager->AddResourceDirectory("HD0:folder");
    Holder first("thing"), second("thing");
    const auto* text = static_cast<const char*>(first->Demand());
    // Bytes in use must survive the manager. A holder that hasn't loaded anything yet gets null
    // from now on.
    manager.reset();
    EXPECT_EQ(std::string(text, 4), "text");
    EXPECT_EQ(second->Demand(), nullptr);
}

TEST_F(ResourceManager, ReadsTheStartOfAResourceWithoutLoadingIt) {
    AddEverywhere();
    g_serviced = 0;
    for (const auto& winner : m_winners) {
        SCOPED_TRACE(winner.name);
        Holder holder("thing");
        char start[32] = {};
        // Four bytes are in each text. The 32 asked for below are more than any of them has, and
        // the zeroed buffer ends the string.
        EXPECT_EQ(holder->ReadRaw(4, start), 1);
        EXPECT_EQ(std::string(start), winner.text.substr(0, 4));
        // A key table gives what there is.
        EXPECT_EQ(holder->ReadRaw(32, start), winner.kind == ContainerKind::KeyTable);
        resources.RemoveKeyTable(winner.name, winner.kind);
    }
    EXPECT_EQ(g_serviced, 0);
}

TEST_F(ResourceManager, HoldsAtMostSixtyThreeContainersOfAKind) {
    const ExpectedAssertions assertions;
    const auto name = [](int i) { return CExoString(("HD0:f" + std::to_string(i)).c_str()); };
    for (int i = 0; i < 64; ++i) {
        data.Write("f" + std::to_string(i) + "/r" + std::to_string(i) + ".txt", std::to_string(i));
        // f0 to f62 fill the table. f63 is refused, which causes the single assertion counted
        // below.
        EXPECT_EQ(resources.AddResourceDirectory(name(i)), i < 63);
    }
    EXPECT_EQ(assertions.texts.size(), 1u);
    EXPECT_EQ(resources.RemoveResourceDirectory(name(5)), 1);
    // The place that f5 left is enough for f63, and f62 must still be found afterwards.
    EXPECT_EQ(resources.AddResourceDirectory(name(63)), 1);
    EXPECT_EQ(TextOf("r63"), "63");
    EXPECT_EQ(TextOf("r62"), "62");
}

TEST_F(ResourceManager, DeletesFoldersOnlyBelowAnAlias) {
    g_pExoBase->m_aliasList.Add("GAMES", "saves");
    for (const char* file : {"saves/game1/save.sav", "saves/game1/save.sav.new", "saves/game1/area/.hidden",
                             "saves/game2/save.sav", "keep.sav"})
        data.Write(file, "x");
    // These name the alias folder itself, climb out of it, or don't lie below a suitable alias.
    // Each must be refused before anything is deleted.
    for (const char* path :
         {"GAMES:", "GAMES:\\", "GAMES:.", "GAMES:..", "GAMES:game1\\..\\..", "HD0:saves", "game1"})
        EXPECT_EQ(resources.NukeDirectory(path, 1, 1), 0) << path;
    EXPECT_EQ(resources.WipeDirectory("GAMES:..", 1, 0, 1, 1), 0);
    // Takes the nested folder and the hidden file along, but leaves game2 alone.
    EXPECT_EQ(resources.NukeDirectory("GAMES:game1", 1, 1), 1);

    namespace fs = std::filesystem;
    EXPECT_FALSE(fs::exists("saves/game1"));
    EXPECT_TRUE(fs::exists("saves/game2/save.sav"));
    EXPECT_TRUE(fs::exists("keep.sav"));
    // Unlike NukeDirectory, this accepts the alias folder itself: it empties the folder and keeps
    // it.
    EXPECT_EQ(resources.WipeDirectory("GAMES:", 1, 0, 0, 1), 1);
    EXPECT_TRUE(fs::is_empty("saves"));
}
