#pragma once

// The two kinds of material resource. Their readers give a material whose textures aren't loaded yet.

#include "engine/materials/Material.h"

#include <memory>

class ByteReader;

// The first part of a binary material (.mab), which is followed by the six texture names and the id.
struct CBaseMaterial32 {
    int32_t RenderPathID;
    int32_t Opacity1;
    int32_t Opacity2;
    float CubeMultiplier;
    float BumpCoordMultiplier;
    float TerrainCoordMultiplier;
    float Falloff;
    float WaterAlpha;
    uint8_t BumpMapIsSpecular;
    uint8_t DoubleSided;
    uint8_t reserved[2];
    Vector Diffuse;
    Vector Ambient;
    uint32_t toolHandles[6];
    uint32_t sourceBlend;
    uint32_t destinationBlend;
    int32_t referenceCount;
};
static_assert(sizeof(CBaseMaterial32) == 96);

// Null for a damaged resource, which is reported under the name.
std::unique_ptr<CNodeMaterial> ReadBinaryMaterial(ByteReader file, const char* name);

// Reads the rest of the current resource.
std::unique_ptr<CNodeMaterial> ReadTextMaterial();
