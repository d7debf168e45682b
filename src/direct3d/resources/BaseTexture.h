#pragma once

// What 2D and cube textures have in common: one OpenGL texture and the record of its parameters.

#include "direct3d/resources/Resource.h"
#include "platform/opengl/StateDefaults.h"

// How a texture with depth is read.
enum class DepthKind { Color, Compared, Raw };

class IDirect3DBaseTexture_Mac : public IDirect3DResource_Mac {
public:
    static constexpr GLuint NoName = 0xFFFFFFFF;

    IDirect3DBaseTexture_Mac(IDirect3DDevice_Mac* device, D3DRESOURCETYPE type, DWORD usage, D3DFORMAT format,
                             D3DPOOL pool);
    ~IDirect3DBaseTexture_Mac() override;

    // The texture behind an interface; null for null.
    static IDirect3DBaseTexture_Mac* From(IDirect3DBaseTexture9* texture);
    virtual IDirect3DBaseTexture9* GetInterface() = 0;

    void PLXBind();
    virtual void PLXSet_sRGB(bool on) = 0;

    UINT m_width = 0; // Of level 0.
    UINT m_height = 0;
    UINT m_levelCount = 0;
    DWORD m_lod = 0;
    GLenum m_target = GL_TEXTURE_2D;
    GLuint m_name = NoName;
    GLTexState m_state; // Kept by the device.
    bool m_nonPowerOfTwo = false;
    DepthKind m_depthKind = DepthKind::Color;
    bool m_clientMemory = false; // The last upload took the surface's own memory.
    DWORD m_flipFlags = 0;
    bool m_flipped = false; // Stored upside down.
    bool m_sRGB = false;
    int m_swizzle = 0;

protected:
    void PLXSetTextureSwizzle();
    DWORD ChangeLOD(DWORD lod);

    // Decides the number of levels, makes the OpenGL texture and gives it the parameters that its size
    // allows.
    void CreateName(UINT levels);
    void DeleteName();
};

template <class Interface, const GUID& InterfaceId>
class TextureObject : public ResourceObject<Interface, InterfaceId, IDirect3DBaseTexture_Mac> {
public:
    using ResourceObject<Interface, InterfaceId, IDirect3DBaseTexture_Mac>::ResourceObject;

    HRESULT QueryInterface(REFIID iid, void** out) override {
        return GiveInterface(
            this, {IID_IUnknown, IID_IDirect3DResource9, IID_IDirect3DBaseTexture9, InterfaceId}, iid, out);
    }
    DWORD SetLOD(DWORD lod) override { return this->ChangeLOD(lod); }
    DWORD GetLOD() override { return this->m_pool == D3DPOOL_MANAGED ? this->m_lod : 0; }
    DWORD GetLevelCount() override { return this->m_levelCount; }
    HRESULT SetAutoGenFilterType(D3DTEXTUREFILTERTYPE) override { return S_OK; }
    D3DTEXTUREFILTERTYPE GetAutoGenFilterType() override { return D3DTEXF_NONE; }
    void GenerateMipSubLevels() override {}

    IDirect3DBaseTexture9* GetInterface() override { return this; }
};
