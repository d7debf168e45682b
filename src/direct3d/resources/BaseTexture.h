#pragma once

// What 2D and cube textures have in common: one OpenGL texture, the record of its parameters, and a surface
// for each level of each face.
//
// Textures whose sizes aren't powers of two have one level and can't repeat.

#include <vector>

#include "direct3d/resources/Resource.h"
#include "platform/opengl/StateDefaults.h"

class IDirect3DSurface_Mac;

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

    HRESULT DescribeLevel(UINT level, D3DSURFACE_DESC* desc) const;
    void PLXBind();
    void PLXSet_sRGB(bool on);

    UINT m_width = 0; // Of level 0.
    UINT m_height = 0;
    UINT m_levelCount = 0;
    DWORD m_lod = 0;
    GLenum m_target;
    GLuint m_name = NoName;
    GLTexState m_state; // Kept by the device.
    bool m_nonPowerOfTwo = false;
    DepthKind m_depthKind;
    bool m_flipped; // Stored upside down, as OpenGL draws.
    bool m_sRGB = false;
    int m_swizzle; // D3DUtils::GetTexSwizzleForD3DFORMAT: shaders rebuild the channels.

protected:
    DWORD ChangeLOD(DWORD lod);

    // Validates the request and creates the OpenGL texture. A level count of 0 means a full chain.
    HRESULT CreateName(UINT width, UINT height, UINT levels);
    // Adds the surfaces of the next face.
    HRESULT CreateFace(GLenum uploadTarget);

    // Null for faces and levels that don't exist.
    IDirect3DSurface_Mac* FindSurface(UINT face, UINT level) const;
    HRESULT GiveSurface(UINT face, UINT level, IDirect3DSurface9** surface) const;
    HRESULT LockSurface(UINT face, UINT level, D3DLOCKED_RECT* locked, const RECT* rect, DWORD flags);
    HRESULT UnlockSurface(UINT face, UINT level);

    std::vector<IDirect3DSurface_Mac*> m_surfaces; // All levels of a face, then those of the next.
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
    DWORD GetLOD() override { return this->m_lod; }
    DWORD GetLevelCount() override { return this->m_levelCount; }
    HRESULT GetLevelDesc(UINT level, D3DSURFACE_DESC* desc) override {
        return this->DescribeLevel(level, desc);
    }
    HRESULT SetAutoGenFilterType(D3DTEXTUREFILTERTYPE) override { return S_OK; }
    D3DTEXTUREFILTERTYPE GetAutoGenFilterType() override { return D3DTEXF_NONE; }
    void GenerateMipSubLevels() override {}

    IDirect3DBaseTexture9* GetInterface() override { return this; }
};
