#pragma once

// The engine bench for tests of textures and materials: textures by name, their texels, and a way to draw
// them.

#include "direct3d/Held.h"
#include "engine/backend/D3DRender.h"
#include "engine/resources/CZyphraInterface.h"
#include "engine/shading/PixelEffects.h"
#include "engine/support/EngineBench.h"
#include "engine/textures/CZypTexture.h"
#include "kit/formats/Texture.h"
#include "support/DamagedFiles.h"

#include <cstring>

struct TextureReleaser {
    void operator()(CZypTexture* texture) const { ZypTextureRelease(texture); }
};
using HeldTexture = std::unique_ptr<CZypTexture, TextureReleaser>;

// As 0xAARRGGBB, the row of v = 0 first.
using Texels = std::vector<uint32_t>;

class TextureBench : public EngineBench {
public:
    using EngineBench::EngineBench;

    void AddPlain(const std::string& name, const kit::Image& image, const std::string& settings = {}) {
        AddResource(name + ".tga", kit::WriteTga(image));
        if (!settings.empty())
            AddResource(name + ".txi", settings);
    }

    // Adds many damaged copies of a file, and returns their names without the extension.
    std::vector<std::string> AddDamagedCopies(const std::string& stem, const std::string& extension,
                                              const kit::Bytes& file) {
        std::vector<std::string> names;
        ForEachDamagedCopy(file, [&](std::span<const std::byte> copy) {
            names.push_back(stem + std::to_string(names.size()));
            data.Write("damaged/" + names.back() + extension, copy);
        });
        resources.AddResourceDirectory("HD0:damaged");
        return names;
    }

    static HeldTexture Build(const std::string& name) {
        HeldTexture texture(ZypTextureGet(name.c_str()));
        ZypTextureMakeCurrent();
        return texture;
    }

    // Of the cell that is shown.
    static IDirect3DBaseTexture9& DeviceTexture(const HeldTexture& texture) {
        return *D3DRender::cm_listTextureList[ZypTextureGetTID(texture.get())];
    }

    // Only for levels of 32 bits. Empty for a texture without a picture.
    static Texels ReadLevel(const HeldTexture& texture, int level = 0, int face = 0) {
        if (ZypTextureGetTID(texture.get()) == 0)
            return {};
        Held<IDirect3DSurface9> surface;
        if (texture->IsCubeMap())
            static_cast<IDirect3DCubeTexture9&>(DeviceTexture(texture))
                .GetCubeMapSurface(D3DCUBEMAP_FACES(face), level, Into(surface));
        else
            static_cast<IDirect3DTexture9&>(DeviceTexture(texture)).GetSurfaceLevel(level, Into(surface));
        D3DSURFACE_DESC size;
        D3DLOCKED_RECT locked;
        if (!surface || FAILED(surface->GetDesc(&size)) ||
            FAILED(surface->LockRect(&locked, nullptr, D3DLOCK_READONLY)))
            return {};
        Texels texels(size.Width * size.Height);
        for (UINT row = 0; row < size.Height; ++row)
            std::memcpy(&texels[row * size.Width], static_cast<char*>(locked.pBits) + row * locked.Pitch,
                        size.Width * 4);
        surface->UnlockRect();
        return texels;
    }

    // Covers the screen with the texture, v = 0 at the top, as often across and down as `repeats` says.
    static void DrawTexture(CZypTexture* texture, float repeats = 1) {
        using namespace Zyphra;
        const ScopedRenderState bothSides(D3DRS_CULLMODE, D3DCULL_NONE);
        D3DRender::EnableStandardVertexShader(VertexFormatVT);
        D3DRender::SetUpMatrixConstantsForShaders();
        D3DRender::EnablePixelShaders(PixelEffect::Decal, true, texture);
        D3DRender::BeginImmediatePrimitive(PrimitiveTriangleStrip);
        for (const auto& [u, v] : {std::pair{0.0f, 0.0f}, {1, 0}, {0, 1}, {1, 1}}) {
            D3DRender::SetVertexData2f(StreamTexCoord0, u * repeats, v * repeats);
            D3DRender::SetVertexData4f(StreamPosition, 2 * u - 1, 1 - 2 * v, 0.5f, 1);
        }
        D3DRender::EndImmediatePrimitive();
    }

    // How often the log holds the text.
    size_t CountInLog(const std::string& text) const {
        const std::string log = Log();
        size_t count = 0;
        for (size_t at = log.find(text); at != log.npos; at = log.find(text, at + 1))
            ++count;
        return count;
    }
};
