/*
 * Passes the applying, removing and pulsing of an effect on to functions found in a table that is
 * indexed by the effect's type. InitializeEffects has to fill the table first: before that it
 * holds nulls, and each type counts as one without handlers. Find guards the three entry points,
 * so a handler gets a creature and an effect that exist.
 */
#include "game/effects/CEffectListHandler.h"

#include "game/effects/handlers/EffectHandlers.h"

void CEffectListHandler::InitializeEffects() {
    // The table keeps the addresses of the families' elements, so these must outlive this object.
    // A type past the end of the table throws in at(), and of two entries for one type the later
    // wins.
    for (const auto family : {StatEffects(), ModifierEffects(), PulsingEffects(), StatusEffects(),
                              LifeEffects(), ImpactEffects(), TransformationEffects(), CompoundEffects()})
        for (const EffectHandlers& handlers : family)
            m_handlers.at(static_cast<size_t>(handlers.type)) = &handlers;
}

// Handlers act on creatures only.
const EffectHandlers* CEffectListHandler::Find(CGameObject* target, const CGameEffect* effect) const {
    if (!effect || !target || !target->AsCCreature())
        return nullptr;
    // As an unsigned number a negative type becomes huge, so the one comparison below covers both
    // ends of the table.
    const auto type = static_cast<size_t>(effect->m_nType);
    return type < m_handlers.size() ? m_handlers[type] : nullptr;
}

EffectResult CEffectListHandler::OnEffectApplied(CGameObject* target, CGameEffect* effect, bool loading) {
    if (const EffectHandlers* handlers = Find(target, effect))
        return handlers->apply(*target->AsCCreature(), *effect, loading);
    // A countdown runs on any object, although only a creature gets what it ends in.
    return effect && effect->m_nType == EffectType::CountdownEffect ? STORE_EFFECT : DELETE_EFFECT;
}

EffectResult CEffectListHandler::OnEffectRemoved(CGameObject* target, CGameEffect* effect) {
    if (const EffectHandlers* handlers = Find(target, effect)) {
        // Removing is optional for a type, but the status text goes in either case.
        if (handlers->remove)
            handlers->remove(*target->AsCCreature(), *effect);
        ClearStatusText(*target->AsCCreature(), *effect);
    }
    return DELETE_EFFECT;
}

EffectResult CEffectListHandler::OnEffectPulsed(CGameObject* target, CGameEffect* effect) {
    const EffectHandlers* handlers = Find(target, effect);
    return handlers && handlers->pulse ? handlers->pulse(*target->AsCCreature(), *effect) : DELETE_EFFECT;
}
