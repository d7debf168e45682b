/*
 * Gets and releases a light's flare textures, one slot for each texture name, where a slot may be
 * null.
 */
#include "engine/models/MdlNodeKinds.h"

#include "engine/textures/CZypTexture.h"

MdlNodeLight::~MdlNodeLight() {
    ReleaseTextures();
}

void MdlNodeLight::LoadTextures() {
    ReleaseTextures();
    m_textures.allocate(texturenames.count);
    m_textures.count = texturenames.count;
    for (int flare = texturenames.count - 1; flare >= 0; --flare)
        m_textures[flare] = ZypTextureGet(texturenames[flare].c_str());
}

void MdlNodeLight::ReleaseTextures() {
    for (CZypTexture* texture : m_textures)
        if (texture)
            ZypTextureRelease(texture);
    // Emptying the list keeps a later call from releasing the same textures twice.
    m_textures.count = 0;
}
