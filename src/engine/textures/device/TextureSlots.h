#pragma once

// What the back end's creation functions share. They fill the current slot, which is the one that was bound
// last, and leave it as it is when the picture or the device doesn't allow a texture.

#include "direct3d/Held.h"
#include "direct3d/d3d9.h"
#include "engine/backend/ZyphraEnums.h"
#include "engine/textures/TextureInfo.h"

#include <span>

class CZypTexture;

// Gives the current slot this texture and a new sampler record. Its old texture is taken off all stages.
TextureInfo& StoreInCurrentSlot(Held<IDirect3DBaseTexture9> texture);

// A managed texture with one level or with all. Null when the device refuses it.
Held<IDirect3DTexture9> NewDeviceTexture(int width, int height, bool oneLevel,
                                         Zyphra::ZyphraTextureFormats format);
// Pixels of one byte become four, since the device can show them in no other way.
D3DFORMAT DeviceFormat(Zyphra::ZyphraTextureFormats format);

// Fill a level from rows of texels or of blocks. False when the rows are too few, or the level doesn't exist.
bool WriteLevel(IDirect3DTexture9& texture, int level, std::span<const uint8_t> rows,
                Zyphra::ZyphraTextureFormats format);
bool WriteLevel(IDirect3DCubeTexture9& cube, int face, int level, std::span<const uint8_t> rows,
                Zyphra::ZyphraTextureFormats format);

// The mip levels that the settings ask for; 0 means all.
int WantedLevels(const CZypTexture& texture);
// How often the shorter side can be halved.
int MipLevelCap(int width, int height);
bool HasPowerOfTwoSides(const CZypTexture& texture);
// Sets the three filters of a record from the texture's filter setting.
void SetFilters(TextureInfo& info, const CZypTexture& texture, bool mipMapped);
