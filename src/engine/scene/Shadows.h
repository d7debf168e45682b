#pragma once

// Stencil shadows: what the scene's shadow pass shares with the parts that it projects, and the grafts.
//
// Characters cast shadows from one light in a frame. A casting mesh must be closed, and either share the
// normals at its edges or have fins there. A graft is a simpler model that is projected in place of an
// object's own; objects that name the same one share it.

#include <cstdint>
#include <memory>
#include <vector>

#include "core/base/List.h"
#include "core/math/Vector.h"

class Gob;
class Part;
class PartLight;

// The current pass draws soft shadows.
inline bool g_bShadowBlurThisFrame = false;
// The reach of the current shadow light.
inline float fShadowRadiusHack = 0;

inline constexpr uint32_t AllStencilBits = 0xFFFFFFFF;
inline constexpr uint32_t AllColorChannels = 0xF;

// The stencil value outside every volume. It lies in the middle, so that the order of the faces doesn't
// matter.
constexpr uint32_t UnshadowedStencilValue(int stencilBits) {
    return (1u << (stencilBits - 1)) - 1;
}

// The colour of beaming volumes.
inline constexpr Vector projectioncolor{1, 1, 1};
inline constexpr float projectionalpha = 0.2F;

// Projects the object's shadow volume into the stencil buffer. The shadow pass has set the states.
void ProjectDynamicShadow(Gob* object, PartLight* light);
// Makes the volumes that follow visible, as added light, and keeps them out of the stencil buffer.
void SetBeaming();
// Fills the stencil buffer with the value that means "outside every volume".
void SetShadowStencilBuffer();

class CShadowGraft {
public:
    // Without a model of that name there is no object.
    explicit CShadowGraft(const char* name);
    CShadowGraft(const CShadowGraft&) = delete;
    CShadowGraft& operator=(const CShadowGraft&) = delete;
    ~CShadowGraft();

    // By the name index of the part's node. Null when there is none.
    Part* GetShadowPart(int index) const;

    List<Part*> m_shadowParts;
    Gob* m_shadowObject = nullptr;
    int m_refCount = 0;

private:
    void CreateInlineList();
};

class CZypShadowGraftManager {
public:
    // The one manager, made at the first call.
    static CZypShadowGraftManager* CreateCZypShadowGraftManager();

    // With a reference for the caller. Null unless the two models have a supermodel in common.
    CShadowGraft* GetShadowGraft(Gob* object, const char* name);
    // An index, or -1.
    int FindShadowGraft(const char* name) const;
    // Takes null too.
    void DeleteReference(CShadowGraft* graft);

    static inline CZypShadowGraftManager* ShadowGraftManagerInstance = nullptr;

private:
    std::vector<std::unique_ptr<CShadowGraft>> m_grafts;
};

inline CZypShadowGraftManager* const g_pShadowGraftManager =
    CZypShadowGraftManager::CreateCZypShadowGraftManager();
