#pragma once

// Chooses the lights of a scene and of each object in it, fades them when the choice changes, and loads them
// for the vertex programs. Each scene owns one.
//
// A frame first hands over the lights of the visible rooms. For the static geometry and for each object it
// then collects the lights around a position, sorts them, and fades the best into a container, which is
// loaded just before drawing. Distances in the choice are horizontal; times are seconds.

#include "core/base/List.h"
#include "core/math/Vector.h"
#include "engine/scene/CZypObjectLightContainer.h"

class Scene;

// The bits of a light's "nAffectType". As a filter, LightAffects_Anything lets every light pass.
enum LightAffectKind : int { LightAffects_Anything = 0, LightAffects_Static = 1, LightAffects_Dynamic = 2 };

inline constexpr int MaxLightsPerObject = CZypObjectLightContainer::m_capacity;

// Lights, shadows and flares gain or lose this much weight in a second.
inline constexpr float LightFadeRate = 3;

// Render paths clear this while they draw without rim light.
inline int enablerimlighting = 1;

// Off during cut-scenes: rim lights and flares then change at once.
inline bool g_bRimLightFadeEnabled = true;
void ZypSetRimLightFadeEnabled(bool enabled);

class LightManager {
public:
    // Once in a frame.
    void SetSceneLocalLights(const List<PartLight*>& lights);
    void UpdateOncePerSceneLights(const Vector& focus, float radius, float time);
    void FilterSceneLocalLights();
    void EnableHeadLight();

    // Must be called before a light of this scene dies.
    void RemoveLight(PartLight* light, Scene* scene);

    // The choice for one position, in this order.
    void SetupVolumeAffectingLights(const Vector& position, float radius);
    void SortAndPrioritizeLights(const Vector& position);
    void FadeIlluminationLightsInOut(float time, int maxLights, int affectKind,
                                     CZypObjectLightContainer* container);
    PartLight* DetermineRimLightForThisPosition(const Vector& position);

    // One step of a fade from the current light to the wanted one. Either may be null.
    void FadeLightInOut(PartLight** current, float* weight, PartLight* wanted, float time, float rate);
    void FadeSceneAmbientInOut(PartLight** current, float* weight, PartLight* wanted, float time, float rate);

    // Loads lights for drawing. The first form makes the whole choice too, and without a container takes the
    // best lights at full weight. Null weights mean 1.
    void SetupRenderLights(const Vector& position, float radius, float time, int maxLights, int affectKind,
                           CZypObjectLightContainer* container);
    void SetupRenderLights(CZypObjectLightContainer* container);
    void SetupRenderLights(const SafePointer<PartLight>* lights, const float* weights, int count);

    // These work on the loaded lights.
    void EnableThisLight(PartLight* light);
    void DisableThisLight(PartLight* light);
    void EnableBumpMapLights();
    void DisableBumpMapLights();
    void RefreshRenderLights();
    Vector GetAmbientLightAtPosition(const Vector& position, int count) const;
    void GetDiffuseLightColors(int count, Vector* colors) const;
    void SetupVertexProgramLightShaderConstants(int count, bool unused, bool eyeSpace) const;

    // Whether lights were loaded since the last call.
    bool GetAndSetIsChanged();

    void DebugPrintLightInfo(int unused, Vector position) const;

    float m_lightScale = 1; // Cloth sets it to -1 while it draws its back.
    List<PartLight*> m_flareLights;
    List<PartLight*> m_bumpMapLights; // At most one.
    CZypObjectLightContainer m_staticLights;
    CZypObjectLightContainer m_staticLightsAny; // The same choice among lights of every affect type.

private:
    void ClearRenderLights();
    void AddRenderLight(PartLight* light, float weight);
    void SwitchRenderLight(PartLight* light, bool on);
    PartLight* ChooseSceneAmbientLight(const Vector& focus) const;
    template <class Visit>
    int ForEachEnabledLight(int limit, Visit visit) const;

    bool m_bChanged = true;
    List<PartLight*> m_sceneLocalLights;
    List<PartLight*> m_volumeAffectingLights;
    List<PartLight*> m_illuminationLights;
    List<PartLight*> m_ambientLights;

    // A light that has left the scene may still be fading out, and can then die without RemoveLight.
    List<SafePointer<PartLight>> m_renderLights;
    List<float> m_renderWeights;
    List<bool> m_renderEnabled;

    PartLight* m_sceneAmbientLight = nullptr;
    Vector m_sceneAmbientColor{};
};
