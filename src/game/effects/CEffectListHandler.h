#pragma once

// Turns the type of an effect into what it does. The AI master owns the one instance, and the objects' lists
// of effects call it through the AI master. The handlers themselves are in handlers/.
//
// An effect of a type without handlers does nothing and is deleted, and a pulse of a type that doesn't pulse
// ends the effect.

#include <array>

class CGameEffect;
class CGameObject;

enum EffectResult {
    STORE_EFFECT = 0,  // the effect stays in the object's list
    DELETE_EFFECT = 1, // it is done, or its removal is accepted
};

class CGameEffectApplierRemover {
public:
    virtual ~CGameEffectApplierRemover() = default;

    virtual void InitializeEffects() = 0;
    // `loading` tells that the effect comes from a save.
    virtual EffectResult OnEffectApplied(CGameObject* target, CGameEffect* effect, bool loading) = 0;
    virtual EffectResult OnEffectRemoved(CGameObject* target, CGameEffect* effect) = 0;
    virtual EffectResult OnEffectPulsed(CGameObject* target, CGameEffect* effect) = 0;
};

struct EffectHandlers;

class CEffectListHandler : public CGameEffectApplierRemover {
public:
    void InitializeEffects() override;
    EffectResult OnEffectApplied(CGameObject* target, CGameEffect* effect, bool loading) override;
    EffectResult OnEffectRemoved(CGameObject* target, CGameEffect* effect) override;
    EffectResult OnEffectPulsed(CGameObject* target, CGameEffect* effect) override;

private:
    static constexpr unsigned TypeCount = 56;

    const EffectHandlers* Find(CGameObject* target, const CGameEffect* effect) const;

    std::array<const EffectHandlers*, TypeCount> m_handlers{};
};
