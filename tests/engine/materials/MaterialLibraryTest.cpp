/*
 * Checks the library that shares materials among their users: loading by id or by name, sharing by
 * content, numbering, and the refusal of damaged files. AddByID counts a reference that Delete
 * gives back, while LoadLocalMaterial hands the caller a material that stays outside the library.
 * The fixture works on the one global library, so a test must not leave anything switched on
 * there; the destructor empties it.
 */
#include "engine/materials/MaterialLibrary.h"

#include "engine/support/TextureBench.h"
#include "kit/formats/Material.h"

#include <gtest/gtest.h>

namespace {

class MaterialLibrary : public testing::Test, public TextureBench {
protected:
    // Runs before the destructor of TextureBench, so the library is emptied while the bench still
    // stands.
    ~MaterialLibrary() override {
        EXPECT_EQ(CZyphraInterface::GetHolderCount(), 0u);
        library.Clear();
    }

    void AddText(std::initializer_list<const char*> lines) {
        auto material = std::make_unique<CNodeMaterial>();
        for (const char* line : lines)
            material->ParseField(line);
        library.AddASCIIMaterial(std::move(material));
    }

    CZypMaterialLibrary& library = *g_pMaterialLibrary;
};

// Says the same as Glaze in an awkward form: comments, blank lines, CRLF, indentation, keys in
// mixed case and no line break at the end. A value changed in one of the two has to be changed in
// the other.
constexpr char GlazeText[] =
    "# A pot\r\n\r\n  \tRenderPathID 12 \r\nblending 1\nTexture0 a\nTexture3 d\nbumpmap e\nenvmap f\n"
    "Diffuse 1 2 3\nAmbient 4 5 6\nDoubleSided true\nOpacity1 7\nOpacity2 8\nCubeMultiplier 9\n"
    "BumpCoordMultiplier 10\nTerrainCoordMultiplier 11\n#Falloff 0\nFalloff 12\nWaterAlpha 13";

const kit::Material Glaze{.renderPath = kit::RenderPath::Glaze,
                          .blending = kit::Blending::Additive,
                          .textures = {"a", "", "", "d"},
                          .bumpMap = "e",
                          .environmentMap = "f",
                          .diffuse = {1, 2, 3},
                          .ambient = {4, 5, 6},
                          .doubleSided = true,
                          .opacity1 = 7,
                          .opacity2 = 8,
                          .cubeMultiplier = 9,
                          .bumpCoordMultiplier = 10,
                          .terrainCoordMultiplier = 11,
                          .falloff = 12,
                          .waterAlpha = 13};

std::string TextOf(const CNodeMaterial& material) {
    std::string text;
    material.Write(text);
    return text;
}

} // namespace

TEST_F(MaterialLibrary, TheBinaryAndTheTextFormGiveOneMaterial) {
    AddResource("binary.mab", kit::WriteMaterial(Glaze));
    // Lies beside the binary form, which has to win: this file would give render path 1 in place
    // of 12.
    AddResource("binary.mat", "RenderPathID 1");
    AddResource("text.mat", GlazeText);
    const auto binary = library.LoadLocalMaterial("binary"), text = library.LoadLocalMaterial("text");
    ASSERT_TRUE(binary && text);
    EXPECT_EQ(TextOf(*binary), TextOf(*text));
    for (const CNodeMaterial* material : {binary.get(), text.get()}) {
        EXPECT_STREQ(material->m_textures[3]->GetName(), "d");
        EXPECT_TRUE(material->m_textures[1]->IsNull() && material->m_bumpMap && material->HasEnvMap());
    }
    EXPECT_EQ(library.LoadLocalMaterial("neither"), nullptr);
    EXPECT_EQ(library.GetCount(), 0);
}

TEST_F(MaterialLibrary, IdsAreSharedAndCounted) {
    std::map<uint32_t, CNodeMaterial*> materials;
    // Resource names use the signed form of the id, so 0x90000000 is looked for as
    // -1879048192.mab. File 7 carries the id 5 inside and must still be found under 7.
    for (const uint32_t id : {5u, 2000000000u, 0u, 0x90000000u, 7u, 6u}) {
        // The id within a resource may be wrong.
        AddResource(std::to_string(static_cast<int32_t>(id)) + ".mab",
                    kit::WriteMaterial({.textures = {"stone"}}, id == 7 ? 5 : id));
        materials[id] = library.AddByID(nullptr, id);
    }
    EXPECT_EQ(library.AddByID(nullptr, 8), nullptr);
    for (const auto& [id, material] : materials) {
        ASSERT_EQ(library.AddByID(nullptr, id), material);
        EXPECT_EQ(material->m_referenceCount, 2);
    }
    // Each material has two references, so the first round leaves all six in place and the second
    // removes them, and their texture with them.
    for (const int left : {6, 0}) {
        for (const auto& [id, material] : materials)
            library.Delete(material);
        EXPECT_EQ(library.GetCount(), left);
    }
    EXPECT_EQ(ZypTextureSetFrame("stone", 0, TextureFrameMode::Wrap), nullptr);

    const CNodeMaterial* cleared = library.AddByID(nullptr, 5);
    library.Clear();
    // The library no longer holds this pointer after Clear, and Delete has to put up with that.
    library.Delete(cleared);
}

TEST_F(MaterialLibrary, TextMaterialsAreSharedByContent) {
    EXPECT_EQ(library.GetLocalMaterial(0), nullptr);
    // Lists are stacked and positions are looked up in the newest, so the empty list added further
    // down hides these three materials until it is removed.
    library.AddASCIIList();
    AddText({"Texture0 stone", "Falloff 1"});
    // Counts as the first material: the case of names is ignored, a falloff that is off by 0.00001
    // is the same, and the blending line does not set it apart. The next one, off by 0.001, is a
    // different material.
    AddText({"Texture0 STONE", "Falloff 1.00001", "blending 1"});
    AddText({"Texture0 stone", "Falloff 1.001"});
    library.AddASCIIList();
    EXPECT_EQ(library.GetLocalMaterial(0), nullptr);
    library.RemoveASCIIList();

    const CNodeMaterial* first = library.GetLocalMaterial(0);
    EXPECT_NE(library.GetLocalMaterial(2), first);
    EXPECT_EQ(library.GetLocalMaterial(1), first);
    EXPECT_EQ(library.GetLocalMaterial(3), nullptr);
    library.RemoveASCIIList();
    // Two positions shared it, and two references outlive the list.
    EXPECT_EQ(first->m_referenceCount, 2);
}

TEST_F(MaterialLibrary, BinarizingNumbersEachDifferentMaterial) {
    library.m_binarize = true;
    library.AddASCIIList();
    for (const char* line : {"Texture0 b", "Texture0 a", "Texture0 b"})
        AddText({line});
    // Ids follow the first appearance: b gets 0, a gets 1, and the second b shares the 0.
    for (uint32_t position = 0; const uint32_t id : {0, 1, 0})
        EXPECT_EQ(library.GetLocalMaterial(position++)->m_id, id);
    library.RemoveASCIIList();
    // The library is global, so the flag would otherwise reach the next test.
    library.m_binarize = false;
}

TEST_F(MaterialLibrary, ADamagedMaterialIsRefusedAndLoggedOnce) {
    const std::string good = kit::ToText(kit::WriteMaterial(Glaze));
    // Overwrites bytes in a copy without changing its length, so that only the two cut files
    // differ in size.
    const auto with = [&](size_t place, const std::string& bytes) {
        return std::string(good).replace(place, bytes.size(), bytes);
    };
    for (uint32_t id = 1; const std::string& file :
                          {good.substr(0, 2), good.substr(0, 295), with(0, "\x23"),
                           with(0, "\xFF\xFF\xFF\xFF"), with(88, "\x08"), with(260, std::string(32, 'n'))}) {
        const std::string name = std::to_string(id) + ".mab";
        AddResource(name, file);
        // The first call gives null, so the second is made as well: two attempts, but one line in
        // the log.
        EXPECT_FALSE(library.AddByID(nullptr, id) || library.LoadLocalMaterial(std::to_string(id).c_str()))
            << name;
        EXPECT_EQ(CountInLog(name + " is refused"), 1u) << name;
        ++id;
    }
}

TEST_F(MaterialLibrary, CutAndAlteredFilesGiveAUsableMaterialOrNone) {
    for (const auto& [stem, bytes] :
         {std::pair{"mab", kit::WriteMaterial(Glaze)}, {"mat", kit::ToBytes(GlazeText)}}) {
        for (const std::string& name : AddDamagedCopies(stem, std::string(".") + stem, bytes)) {
            if (const auto material = library.LoadLocalMaterial(name.c_str())) {
                material->SetBlendingMode();
                material->UnSetBlendingMode();
                // The material is written out right afterwards, so Add and Delete have to leave
                // the caller's own object usable.
                library.Delete(library.Add(material.get()));
                // A material is written as 19 lines, which allows each an average of 63
                // characters.
                EXPECT_LE(TextOf(*material).size(), 19u * 63) << name;
            }
        }
    }
}
