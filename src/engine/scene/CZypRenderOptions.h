#pragma once

// Options of the picture. Each scene has its own brighten switch and film noise. The static options hold for
// all scenes, and the game sets them when an area loads.

class CZypScene;
class Scene;

// The distances from the camera beyond which a detail is left out.
inline constexpr float DefaultDetailDistance = 24;
inline constexpr float DefaultAnimationDistance = 48;
inline constexpr float DefaultGrassBinSize = 12.6f;

inline float shadowlodfar = DefaultDetailDistance;
inline float clothlodfar = DefaultDetailDistance;
inline float danglybonelodfar = DefaultDetailDistance;
inline float windupdatelodfar = DefaultDetailDistance;
inline float animatehierarchylodfar = DefaultAnimationDistance;
inline int use2passocean = 0;

// Switches of the section "Debug" of the settings, read whenever a scene is made.
inline int enableemitters = 1;
inline int enableshadows = 1;
inline int enable_crusteffects = 1;

class CZypRenderOptions {
public:
    virtual ~CZypRenderOptions() = default;

    virtual void SetBrightenEnabled(bool enabled) = 0;
    virtual bool GetBrightenEnabled() = 0;
    virtual void SetFilmNoiseTexture(const char* name) = 0;
    virtual const char* GetFilmNoiseTexture() = 0; // Null without a texture.
    virtual CZypScene* GetScene() = 0;
    virtual void SetScene(CZypScene* scene) = 0;

    static float GetShadowLODFarDefault() { return DefaultDetailDistance; }
    static float GetClothLODFarDefault() { return DefaultDetailDistance; }
    static float GetDanglyBoneLODFarDefault() { return DefaultDetailDistance; }
    static float GetWindUpdateLODFarDefault() { return DefaultDetailDistance; }
    static float GetAnimateHierarchyLODFarDefault() { return DefaultAnimationDistance; }
    static float GetGrassBinSizeDefault() { return DefaultGrassBinSize; }
    static int Get2PassOceanDefault() { return 0; }

    static void SetShadowLODFar(float distance) { shadowlodfar = distance; }
    static void SetClothLODFar(float distance) { clothlodfar = distance; }
    static void SetDanglyBoneLODFar(float distance) { danglybonelodfar = distance; }
    static void SetWindUpdateLODFar(float distance) { windupdatelodfar = distance; }
    static void SetAnimateHierarchyLODFar(float distance) { animatehierarchylodfar = distance; }
    static void SetGrassBinSize(float size);
    static void Set2PassOcean(int on) { use2passocean = on; }

    // Characters fade out between two distances from the camera. The setter stores twice the far one.
    static void GetCharacterFadeDistanceDefault(float* fadeNear, float* fadeFar);
    static void GetCharacterFadeDistance(float* fadeNear, float* fadeFar);
    static void SetCharacterFadeDistance(float fadeNear, float fadeFar);

    // Speed blur and bloom.
    static float GetAccumulationRatio();
    static void SetAccumulationRatio(float ratio);
    static void GetPixelFlareThreshhold(float* red, float* green, float* blue, float* cutoff);
    static void SetPixelFlareThreshhold(float red, float green, float blue, float cutoff);
};

class RenderOptions final : public CZypRenderOptions {
public:
    void SetBrightenEnabled(bool enabled) override { m_bBrighten = enabled; }
    bool GetBrightenEnabled() override { return m_bBrighten; }
    void SetFilmNoiseTexture(const char* name) override;
    const char* GetFilmNoiseTexture() override;
    CZypScene* GetScene() override { return m_pScene; }
    void SetScene(CZypScene* scene) override { m_pScene = scene; }

private:
    CZypScene* m_pScene = nullptr;
    bool m_bBrighten = false;
};
