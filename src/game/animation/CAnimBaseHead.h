#pragma once

// The anim base of every creature: a body, and perhaps a head that is a model of its own.
//
// The head follows the body's neck, and takes part in whatever changes the creature's looks.

#include "game/animation/CAnimBase.h"

#include <array>

class CAnimBaseCreature : public CAnimBase {
public:
    CAnimBaseCreature()
        : CAnimBase(ModelKind::Creature) {}

    // Weapons are attached by the creature's style, so this always refuses.
    bool Wield(const CObjectId* /*item*/, const CExoString& /*hook*/, ModelPart) { return false; }
    bool SetSpeedOrAccel(int kind, float value);

    std::array<float, 4> m_afSpeedOrAccel{};
};

class CAnimBaseHead : public CAnimBaseCreature {
public:
    ~CAnimBaseHead() override;

    bool LoadModel(const CResRef& name, ModelPart part = ModelPart::Body) override;
    void UnloadModel(ModelPart part = ModelPart::Body) override;
    CZypObject* GetModel(ModelPart part = ModelPart::Body) const override;

    bool SetAnimationVisemes(const float* weights, const uint8_t* visemes, const float* times, int count,
                             float duration, bool cutscene) override;
    bool SaveModelAnimState(CResGFF* file, CResStruct* object) const override;
    bool LoadModelAnimState(const CReplayAnimState& state) override;

    bool FadeAlpha(float target, float seconds) override;
    // Tints the head alone.
    bool SetDecalTint(const Vector& color) override;
    bool EnableBumpedOutShell(const CResRef& texture, float thickness) override;
    bool EnableDistortion() override;
    bool DisableDistortion() override;

    // These three tell whether there is a body. They don't need a head.
    bool RestoreTexture() override;
    bool RestoreEnvMap() override;
    bool DisableBumpedOutShell() override;

    // Not owned. Its animations are saved and replayed with the creature's.
    SafePointer<CZypObject> m_pWeaponModel;

private:
    Slot* GetSlot(ModelPart part) override;
    CZypObject* Head() const { return m_head.m_pModel.get(); }
    void AttachHead();

    Slot m_head;
};
