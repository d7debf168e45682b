#pragma once

// One model of a crust, with the rumble, the shake and the colour curves that come with it.

#include "core/math/Quaternion.h"
#include "core/resources/CResRef.h"

#include <memory>

class CZypObject;

class CCrustVisualEffect {
public:
    static constexpr int NoMaterial = -1;

    static void InitializeColumnIndexLUTs();
    // Whether the player's options replace that visual effect's model by a tamer one.
    static bool UsesLowGoreModel(int visualEffect);
    // The material is a row of the table of effects' materials. Null when there is no such model.
    static std::unique_ptr<CCrustVisualEffect> LoadVisualEffect(int visualEffect, int material);
    static std::unique_ptr<CCrustVisualEffect> LoadVisualEffect(const CResRef& model, int material);
    ~CCrustVisualEffect();

    // False when the body has no such node. The flags are the engine's (AttachFlag).
    bool HangOn(CZypObject& body, const CExoString& node, uint32_t attachFlags, float scale);
    // In the active area. False without one.
    bool Place(const Vector& position, const Quaternion& orientation);

    std::unique_ptr<CZypObject> m_pModel;
    int32_t m_nRumblePattern = -1;
    float m_fRumbleRadius = 0;
    int32_t m_nShakeType = 0;
    int32_t m_nShakeDelay = 0;
    int32_t m_nShakeDuration = 0;

private:
    CResRef m_rAmpEffect;
    bool m_bOrientWithGround = false;
};
