/*
 * Lays a material out as one binary record, field by field in a fixed order, so moving a statement
 * changes the format. WriteMaterial leaves the leading size open and fills it in last;
 * MaterialResource pairs the bytes with a resource name made from the id.
 */
#include "kit/formats/Material.h"

#include <stdexcept>

namespace kit {
namespace {

enum BlendFactor : uint32_t { SourceAlpha, InverseSourceAlpha, One, Zero };

constexpr size_t NameSize = 32;
constexpr size_t TextureHandlesSize = 24;

// The source factor comes first, then the destination's: alpha blending gives 0 and 1, additive 0
// and 2, punch-through 2 and 3.
void WriteBlendPair(ByteWriter& out, Blending blending) {
    out.U32(blending == Blending::PunchThrough ? One : SourceAlpha);
    out.U32(blending == Blending::PunchThrough ? Zero
            : blending == Blending::Additive   ? One
                                               : InverseSourceAlpha);
}

void WriteName(ByteWriter& out, const std::string& name) {
    // A name of 31 characters still leaves one byte of padding in its field.
    if (name.size() >= NameSize)
        throw std::invalid_argument("the texture name " + name + " is too long");
    out.Padded(name.empty() ? "NULL" : name, NameSize);
}

} // namespace

Bytes WriteMaterial(const Material& material, uint32_t id) {
    ByteWriter out;
    out.U32(0)
        .Number(static_cast<int32_t>(material.renderPath))
        .Number(material.opacity1)
        .Number(material.opacity2);
    out.F32(material.cubeMultiplier).F32(material.bumpCoordMultiplier).F32(material.terrainCoordMultiplier);
    out.F32(material.falloff).F32(material.waterAlpha);
    out.U8(material.bumpMapIsSpecular).U8(material.doubleSided).Zeros(2);
    for (const auto& colour : {material.diffuse, material.ambient})
        out.F32(colour[0]).F32(colour[1]).F32(colour[2]);
    out.Zeros(TextureHandlesSize);
    WriteBlendPair(out, material.blending);
    out.U32(0); // the reference count
    for (const std::string& name : material.textures)
        WriteName(out, name);
    WriteName(out, material.bumpMap);
    WriteName(out, material.environmentMap);
    out.U32(id);
    // The size doesn't count its own four bytes: a record of 300 bytes stores 296.
    out.SetU32(0, out.Size() - sizeof(uint32_t));
    return out.Take();
}

Resource MaterialResource(uint32_t id, const Material& material) {
    return {std::to_string(id) + ".mab", WriteMaterial(material, id)};
}

} // namespace kit
