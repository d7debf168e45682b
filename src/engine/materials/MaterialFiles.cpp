/*
 * Turns material resources into CNodeMaterial objects that hold texture names but no textures; the
 * caller then loads these with InitializeTextures. The binary form is one fixed record, checked as
 * a whole before a material is made from it. The text form is read line by line, and a field that
 * no line sets keeps its default.
 */
#include "engine/materials/MaterialFiles.h"

#include "engine/backend/TranslationTables.h"
#include "engine/resources/Refusals.h"
#include "engine/resources/ZypResources.h"
#include "platform/ByteReader.h"

namespace {

struct NodeMaterialRecord {
    CBaseMaterial32 base;
    char textureNames[CNodeMaterial::NameCount][CNodeMaterial::NameSize];
    uint32_t id;
};
// 96 bytes of values, 6 names of 32 bytes and an id of 4 make 292. The record is read as raw
// bytes, so its layout is the file format.
static_assert(sizeof(NodeMaterialRecord) == 292);

// Null for a sound record.
const char* FindFault(const NodeMaterialRecord& record) {
    // The larger of the two stands for both, and being unsigned they can't be below 0.
    if (std::max(record.base.sourceBlend, record.base.destinationBlend) >= std::size(blendTranslationTable))
        return "it has an unknown blend mode";
    for (const auto& name : record.textureNames) {
        if (!std::memchr(name, '\0', sizeof(name)))
            return "a texture's name has no end";
    }
    return nullptr;
}

} // namespace

// The blend modes are cast without a check, so FindFault must have passed the record before.
CBaseMaterial::CBaseMaterial(const CBaseMaterial32& record)
    : RenderPathID(record.RenderPathID)
    , Opacity1(record.Opacity1)
    , Opacity2(record.Opacity2)
    , CubeMultiplier(record.CubeMultiplier)
    , BumpCoordMultiplier(record.BumpCoordMultiplier)
    , TerrainCoordMultiplier(record.TerrainCoordMultiplier)
    , Falloff(record.Falloff)
    , WaterAlpha(record.WaterAlpha)
    , BumpMapIsSpecular(record.BumpMapIsSpecular)
    , DoubleSided(record.DoubleSided)
    , Diffuse(record.Diffuse)
    , Ambient(record.Ambient)
    , m_sourceBlend(static_cast<Zyphra::ZyphraBlendModes>(record.sourceBlend))
    , m_destinationBlend(static_cast<Zyphra::ZyphraBlendModes>(record.destinationBlend))
    , m_referenceCount(record.referenceCount) {}

std::unique_ptr<CNodeMaterial> ReadBinaryMaterial(ByteReader file, const char* name) {
    const auto length = file.Read<uint32_t>();
    ByteReader in(file.Bytes(length));
    const auto record = in.Read<NodeMaterialRecord>();
    // Ok is asked first, because after a short read the record's contents mean nothing.
    if (const char* fault = in.Ok() ? FindFault(record) : "it is cut short") {
        ReportRefusal(name, ".mab", fault);
        return nullptr;
    }
    auto material = std::make_unique<CNodeMaterial>(record.base);
    std::memcpy(material->m_textureNames, record.textureNames, sizeof(record.textureNames));
    material->m_id = record.id;
    return material;
}

// A comment begins with '#', which no keyword does.
std::unique_ptr<CNodeMaterial> ReadTextMaterial() {
    auto material = std::make_unique<CNodeMaterial>();
    // Indentation is skipped, since ParseField expects the keyword at the very start of the line.
    while (const char* line = ZypResGetNextLine())
        material->ParseField(line + std::strspn(line, " \t"));
    return material;
}
