/*
 * Turns the lines below a material's name into a Material and writes it as a resource.
 * CompileMaterials gathers the sources in a MaterialBook, then asks Find for each name in its own
 * file, writes the result and registers the names it defines and uses. Find builds a material on
 * the first request and keeps it; it hands the lines to ReadTrait one by one and calls itself for
 * a leading "like". ReadTrait finds most words in the tables, which tie them to enumerators or to
 * members of Material.
 */
#include "kit/compilers/Materials.h"

#include <algorithm>
#include <utility>

namespace kit {
namespace {

constexpr size_t LongestResourceName = 16;

template <class T>
using Named = std::pair<std::string_view, T>;

constexpr Named<RenderPath> Paths[] = {
    {"none", RenderPath::None},
    {"decal", RenderPath::FlatDecal},
    {"environment", RenderPath::EnvironmentMapped},
    {"lightmapped", RenderPath::LightMapped},
    {"overlay_lightmapped", RenderPath::OverlayLightMapped},
    {"irradiance", RenderPath::IrradianceSphereMapped},
    {"irradiance_light", RenderPath::IrradianceSphereMappedLight},
    {"glaze", RenderPath::Glaze},
    {"glaze_lightmapped", RenderPath::GlazeLightMapped},
    {"fabric", RenderPath::Fabric},
    {"fabric_lightmapped", RenderPath::FabricLightMapped},
    {"fresnel_lightmapped", RenderPath::FresnelLightMapped},
    {"rim", RenderPath::FlatRimLight},
    {"rim_tint_mask", RenderPath::FlatRimLightTintMask},
    {"bumped", RenderPath::BumpedIrradiance},
};

constexpr Named<Blending> Blendings[] = {
    {"opaque", Blending::PunchThrough}, {"alpha", Blending::Alpha}, {"additive", Blending::Additive}};

// These tables hold pointers to members, so one branch of ReadTrait serves a whole table, and a
// further number needs just a row here.
constexpr Named<float Material::*> Numbers[] = {
    {"reflection", &Material::cubeMultiplier},
    {"falloff", &Material::falloff},
    {"water_alpha", &Material::waterAlpha},
    {"bump_repeat", &Material::bumpCoordMultiplier},
    {"terrain_repeat", &Material::terrainCoordMultiplier},
};
constexpr Named<std::array<float, 3> Material::*> Colours[] = {{"diffuse", &Material::diffuse},
                                                               {"ambient", &Material::ambient}};
constexpr Named<bool Material::*> Switches[] = {{"double_sided", &Material::doubleSided},
                                                {"specular_bump", &Material::bumpMapIsSpecular}};
constexpr Named<std::string Material::*> Maps[] = {{"bump", &Material::bumpMap},
                                                   {"environment", &Material::environmentMap}};

// The result points into the table, or is null for an unknown word. ReadTrait uses that null to go
// on to the next table.
template <class T, size_t count>
const T* Lookup(const Named<T> (&table)[count], std::string_view word) {
    const auto found = std::ranges::find(table, word, &Named<T>::first);
    return found == std::end(table) ? nullptr : &found->second;
}

template <class T, size_t count>
T Choose(const SourceLine& line, const Named<T> (&table)[count]) {
    line.EndsAfter(2);
    if (const T* chosen = Lookup(table, line.Word(1)))
        return *chosen;
    // Reached when the word isn't in the table; the message lists the table's words, so it stays
    // right when a row is added.
    std::string words;
    for (const auto& choice : table)
        (words += words.empty() ? "" : ", ") += choice.first;
    line.Fail("\"" + line.Word(1) + "\" is none of " + words);
}

const std::string& ResourceName(const SourceLine& line, size_t index) {
    if (line.Word(index).size() > LongestResourceName)
        line.Fail("the name \"" + line.Word(index) + "\" has more than 16 characters");
    return line.Word(index);
}

// A "-" becomes the empty name of an unused slot and skips the check of the length.
std::string TextureName(const SourceLine& line, size_t index) {
    return line.Word(index) == "-" ? "" : ResourceName(line, index);
}

void ReadTrait(const SourceLine& line, Material& material) {
    const std::string& word = line.Word(0);
    if (word == "path") {
        material.renderPath = Choose(line, Paths);
    } else if (word == "blend") {
        material.blending = Choose(line, Blendings);
    } else if (word == "textures") {
        // The trait's own word plus one for each slot.
        line.EndsAfter(1 + material.textures.size());
        // Assigning the whole array empties the other slots. After "like" a material with the
        // textures stone and moss, "textures brick" leaves brick alone, not brick and moss.
        material.textures = {TextureName(line, 1)};
        for (size_t i = 2; i < line.words.size(); ++i)
            material.textures[i - 1] = TextureName(line, i);
    } else if (word == "opacity") {
        line.EndsAfter(3);
        material.opacity1 = line.Integer(1, 0, 1);
        material.opacity2 = line.Integer(2, 0, 1);
    } else if (const auto* map = Lookup(Maps, word)) {
        line.EndsAfter(2);
        // The lookup gives a pointer to a table's value, which is itself a pointer to a member:
        // one star goes with the dot, the other reads the table.
        material.** map = TextureName(line, 1);
    } else if (const auto* number = Lookup(Numbers, word)) {
        line.EndsAfter(2);
        material.** number = line.Float(1);
    } else if (const auto* colour = Lookup(Colours, word)) {
        line.EndsAfter(4);
        material.** colour = {line.Float(1), line.Float(2), line.Float(3)};
    } else if (const auto* flag = Lookup(Switches, word)) {
        // A switch takes no value, so a material can't turn off one that it got through "like".
        line.EndsAfter(1);
        material.** flag = true;
    } else if (word == "named") {
        // Nothing is stored, so "like" doesn't pass this on. CompileMaterials looks for the word
        // among the material's own lines.
        line.EndsAfter(1);
    } else {
        // Find handles a "like" on the first line itself, so one that arrives here stands further
        // down.
        line.Fail(word == "like" ? "\"like\" must be the first line of a material"
                                 : "a material has no \"" + word + "\"");
    }
}

// Sees a material's own lines, not those it got through "like"; the other material's lines are
// referred to when its own file is compiled.
void ReferToTextures(Job& job, const SourceLine& line) {
    if (line.Word(0) != "textures" && !Lookup(Maps, line.Word(0)))
        return;
    for (size_t i = 1; i < line.words.size(); ++i)
        if (const std::string name = TextureName(line, i); !name.empty())
            job.Refer(line, "texture", name);
}

} // namespace

// FNV-1a, cut to 31 bits. Should two names ever meet, the baker finds one resource made twice.
int32_t MaterialId(std::string_view name) {
    // The arithmetic is unsigned, so the product wraps around at 32 bits. The characters are
    // unsigned too, or a byte above 0x7F would flip the upper bits of the hash as well.
    uint32_t hash = 2166136261;
    for (const unsigned char character : LowerCase(name))
        hash = (hash ^ character) * 16777619;
    // The shift drops the lowest bit and makes the number fit a positive int32_t. A hash of 0 or 1
    // would give 0, which is raised to 1.
    return std::max<int32_t>(hash >> 1, 1);
}

int32_t UseMaterial(Job& job, const SourcePlace& namedAt, const std::string& name) {
    job.Refer(namedAt, "material", name);
    return MaterialId(name);
}

// Files each material under its name in lower case, without reading its traits yet. A mistake in
// them shows up when Find first needs that material.
MaterialBook::MaterialBook(Job& job) {
    for (const Source& source : job.ReadAll(".materials"))
        for (const SourceLine& line : source.Lines()) {
            line.EndsAfter(1);
            if (const auto [entry, isNew] = m_entries.try_emplace(LowerCase(line.Word(0)), Entry{line});
                !isNew)
                line.Fail("the material \"" + line.Word(0) + "\" is also in " + entry->second.source.file);
        }
}

// The reference stays good as long as the book: a map doesn't move its entries, and nothing
// removes them.
const Material& MaterialBook::Find(const SourcePlace& namedAt, const std::string& name) {
    const auto found = m_entries.find(LowerCase(name));
    if (found == m_entries.end())
        namedAt.Fail("there is no material \"" + name + "\"");
    Entry& entry = found->second;
    if (entry.material)
        return *entry.material;
    // Set before the lines are read, and tested after the finished material. If a is like b and b
    // is like a, the second call for a finds the mark but no material, and fails instead of
    // recursing without end.
    if (std::exchange(entry.beingRead, true))
        namedAt.Fail("the material \"" + name + "\" is like itself");

    Material material;
    for (const SourceLine& line : entry.source.children) {
        if (!line.children.empty())
            line.children.front().Fail("this line is indented too far");
        // Compares addresses, so just the first line qualifies. The copy replaces the whole
        // material, which would wipe out any trait read before it.
        if (line.Word(0) == "like" && &line == &entry.source.children.front()) {
            line.EndsAfter(2);
            material = Find(line, line.Word(1));
        } else {
            ReadTrait(line, material);
        }
    }
    return entry.material.emplace(std::move(material));
}

bool NeedsTangents(const Material& material) {
    using enum RenderPath;
    return material.renderPath == Glaze || material.renderPath == GlazeLightMapped ||
           material.renderPath == BumpedIrradiance;
}

// A render path that isn't listed here counts as one without a lightmap.
bool NeedsLightmap(const Material& material) {
    using enum RenderPath;
    constexpr RenderPath Lit[] = {LightMapped,      OverlayLightMapped, IrradianceSphereMappedLight,
                                  GlazeLightMapped, FabricLightMapped,  FresnelLightMapped};
    return std::ranges::count(Lit, material.renderPath) > 0;
}

void CompileMaterials(Job& job) {
    MaterialBook book(job);
    for (const SourceLine& line : job.Lines()) {
        const std::string& name = line.Word(0);
        const Material& material = book.Find(line, name);
        job.Define("material", name);
        job.Write(std::to_string(MaterialId(name)) + ".mab", WriteMaterial(material, MaterialId(name)));
        for (const SourceLine& trait : line.children) {
            ReferToTextures(job, trait);
            // The length is checked for this file alone; the other is named by an id of at most
            // ten digits.
            if (trait.Word(0) == "named")
                job.Write(ResourceName(line, 0) + ".mab", WriteMaterial(material));
        }
    }
}

} // namespace kit
