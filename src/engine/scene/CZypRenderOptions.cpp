/*
 * Passes the shared picture options on to statics of Scene and D3DRender, and keeps the film noise
 * as a texture reference in the scene that SetScene gave.
 */
#include "engine/scene/CZypRenderOptions.h"

#include "engine/backend/D3DRender.h"
#include "engine/scene/Scene.h"
#include "engine/textures/CZypTexture.h"

void CZypRenderOptions::SetGrassBinSize(float size) {
    Scene::binsize = size;
}

float CZypRenderOptions::GetAccumulationRatio() {
    return D3DRender::m_fAccumulationRatio;
}

void CZypRenderOptions::SetAccumulationRatio(float ratio) {
    D3DRender::m_fAccumulationRatio = ratio;
}

void CZypRenderOptions::GetPixelFlareThreshhold(float* red, float* green, float* blue, float* cutoff) {
    D3DRender::GetPixelFlareThreshhold(red, green, blue, cutoff);
}

void CZypRenderOptions::SetPixelFlareThreshhold(float red, float green, float blue, float cutoff) {
    D3DRender::SetPixelFlareThreshhold(red, green, blue, cutoff);
}

// SetScene must have given a scene before this, as the pointer is used unchecked.
void RenderOptions::SetFilmNoiseTexture(const char* name) {
    // The new one is fetched first, because the name may be that of the old one.
    CZypTexture* old = std::exchange(static_cast<Scene*>(m_pScene)->m_pFilmNoiseTexture, ZypTextureGet(name));
    if (!old)
        return;
    // The renderer may still hold the old texture, so it must let go before the release, or it
    // would keep a pointer to a texture given up here.
    if (D3DRender::m_pFilmNoiseTexture == old)
        D3DRender::SetFilmNoiseTexture(nullptr);
    ZypTextureRelease(old);
}

const char* RenderOptions::GetFilmNoiseTexture() {
    const CZypTexture* texture = static_cast<Scene*>(m_pScene)->m_pFilmNoiseTexture;
    return texture ? texture->GetName() : nullptr;
}
