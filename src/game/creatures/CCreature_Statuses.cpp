/*
 * Gives a creature its statuses, takes them away and looks up their values. SetStatus is the one
 * entrance for changes: it adds or removes records in m_cStatusList and then, for focus mode,
 * switches the panel, the sound and the look of the models. A record may carry a value and the id
 * of a floating text, which has to vanish with it.
 */
#include "engine/objects/Gob.h"
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/campaign/CCampaign.h"
#include "game/combat/ai/CCombatAI.h"
#include "game/creatures/CCreature.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/floaties/CFloatyManager.h"
#include "sound/CExoSound.h"

namespace {

constexpr int HealingFloatyRow = 18;
constexpr int HealingText = 21010;
// Later in the story the player is expected to know what focus mode is.
constexpr int LastChapterWithFocusPanel = 1;

// These come and go all the time in a fight, and are no reason for the combat AI to think again.
bool IsRoutine(Status id) {
    return id == Status::ReactingToDamage || id == Status::Blocking || id == Status::GettingUp ||
           id == Status::Turning;
}

void AddStatus(CCreature& creature, Status id, uint32_t value) {
    // Without a value, any record of this id makes the call a repeat. With one, only the same pair
    // does: a status held with 5 ignores another 5 but accepts a 7.
    if (value == CStatus::NoValue ? creature.GetStatus(id) : creature.GetStatus(id, value))
        return;
    CStatus record{.m_nId = id, .m_nValue = value};
    // The id of the text is kept in the record, since RemoveStatus needs it to take the text down.
    if (id == Status::HealingWithChi && creature.m_cStatusList.m_bShowFloaties)
        record.m_nFloatyElement =
            CFloatyManager::CreateFloatyTextManaged(&creature, HealingFloatyRow, HealingText);
    creature.m_cStatusList.AddStatus(record);
    // The combat AI is only flagged here and thinks again later, in its own time.
    if (!IsRoutine(id) && creature.m_pCombatAI)
        creature.m_pCombatAI->m_bStatusChanged = true;
}

void RemoveStatus(CStatusList& statuses, Status id, uint32_t value) {
    // The text goes first, because its id is lost once the record is removed.
    const CStatus* record = statuses.GetStatus(id);
    if (record && record->m_nFloatyElement != CStatus::NoFloaty)
        CFloatyManager::KillElementManaged(record->m_nFloatyElement, {});
    if (value == CStatus::NoValue)
        statuses.RemoveAllOfStatus(id);
    else
        statuses.RemoveStatus(id, value);
}

void ShowFocusMode(CCreature& creature, bool on) {
    constexpr float SamePitch = 1;
    constexpr int WithEffects = 1, SameMusic = 0;

    // The panel is deleted whatever the chapter, while opening it depends on a campaign and on the
    // chapter.
    if (!on)
        Gui().DeletePanel(Panel::FocusMode);
    else if (Campaign() && Campaign()->m_nChapter <= LastChapterWithFocusPanel)
        Gui().NewPanel(Panel::FocusMode);

    if (g_pExoSound && on)
        g_pExoSound->ActivateSlowMode(SamePitch, WithEffects, SameMusic);
    else if (g_pExoSound)
        g_pExoSound->DeactivateSlowMode(WithEffects, SameMusic);

    for (Gob* model : creature.GetModels())
        model->SetMotionTrail(on);
    App().UpdateGlobalSaturationSetting();
}

} // namespace

void CCreature::SetStatus(Status id, bool on, uint32_t value) {
    if (on)
        AddStatus(*this, id, value);
    else
        RemoveStatus(m_cStatusList, id, value);
    // Comes after the change of the list, so the status already has its new state when the display
    // is updated.
    if (id == Status::FocusMode)
        ShowFocusMode(*this, on);
}

// NoValue can mean that the status is absent or that it was set without a value. Ask GetStatus
// first where the difference matters, as AbsorbLoss does.
uint32_t CCreature::GetStatusFlag(Status id) const {
    const CStatus* record = m_cStatusList.GetStatus(id);
    return record ? record->m_nValue : CStatus::NoValue;
}
