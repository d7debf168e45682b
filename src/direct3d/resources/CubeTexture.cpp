/*
 * Builds the six faces of a cube texture under one OpenGL name, then passes each request for a
 * face and level to the surface code of the base class. PLXCreate has to run first, as it makes
 * the surfaces that the other methods look up.
 */
#include "direct3d/resources/CubeTexture.h"

#include <utility>

#include "direct3d/resources/Surface.h"

HRESULT IDirect3DCubeTexture_Mac::PLXCreate(UINT edge, UINT levels) {
    HRESULT result = CreateName(edge, edge, levels);
    // The first failure ends the loop and its code is returned. Both APIs number the faces in the
    // same order, so face 2 is positive Y in each.
    for (UINT face = 0; face < FaceCount && SUCCEEDED(result); ++face)
        result = CreateFace(GL_TEXTURE_CUBE_MAP_POSITIVE_X + face);

    // When the faces are stored upside down, the top and the bottom face are swapped.
    if (SUCCEEDED(result) && m_flipped) {
        std::swap(FindSurface(D3DCUBEMAP_FACE_POSITIVE_Y, 0)->m_uploadTarget,
                  FindSurface(D3DCUBEMAP_FACE_NEGATIVE_Y, 0)->m_uploadTarget);
    }
    return result;
}

HRESULT IDirect3DCubeTexture_Mac::GetCubeMapSurface(D3DCUBEMAP_FACES face, UINT level,
                                                    IDirect3DSurface9** surface) {
    return GiveSurface(face, level, surface);
}

HRESULT IDirect3DCubeTexture_Mac::LockRect(D3DCUBEMAP_FACES face, UINT level, D3DLOCKED_RECT* locked,
                                           const RECT* rect, DWORD flags) {
    return LockSurface(face, level, locked, rect, flags);
}

HRESULT IDirect3DCubeTexture_Mac::UnlockRect(D3DCUBEMAP_FACES face, UINT level) {
    return UnlockSurface(face, level);
}
