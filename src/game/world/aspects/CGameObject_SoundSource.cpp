/*
 * Plays the cries of an object's sound set and looks after the cues that it has sounding. A cry
 * given by number is looked up in the table of sound sets, then the overload by name decides
 * whether it may sound over the one before. Cues sit in numbered slots that are emptied and
 * reused, and the remaining functions act on them through ForEachCue.
 */
#include "game/world/aspects/CGameObject_SoundSource.h"

#include "game/Game.h"
#include "game/app/CWorldTimer.h"
#include "game/world/TableRow.h"
#include "sound/CExoSound.h"
#include "sound/banks/CSoundBank.h"

#include <algorithm>

namespace {

// For this long a cry counts as being heard.
constexpr uint64_t CryMicroseconds = 700'000;
constexpr int EntriesInMask = 32;

} // namespace

CGameObject_SoundSource::CGameObject_SoundSource() = default;

CGameObject_SoundSource::~CGameObject_SoundSource() {
    CleanUp();
    SetSoundSet({});
}

void CGameObject_SoundSource::SetSoundSet(const CExoString& name) {
    // The same name does nothing only while the set is still held. If the set is gone, it is
    // acquired again.
    if (m_pSoundSet && name.CompareNoCase(m_sSoundSet))
        return;
    // The engine deletes its sets when it shuts down between two areas, whoever still uses them.
    if (CSoundSet* held = m_pSoundSet.Get())
        g_pExoSound->UnacquireSoundSet(&held);
    // Stays null without a sound engine. The name is stored all the same, and a later call with it
    // tries again.
    CSoundSet* acquired = nullptr;
    if (g_pExoSound)
        g_pExoSound->AcquireSoundSet(name, &acquired);
    m_pSoundSet = acquired;
    m_sSoundSet = name;
}

void CGameObject_SoundSource::PlaySoundSet(int entry) {
    // Bit n of the mask stands for entry n: a mask of 10 has bits 1 and 3 set and allows entries 1
    // and 3. The range check keeps the shift within the 32 bits.
    const bool allowed = m_nAllowedEntries == AllEntries ||
                         (entry > 0 && entry < EntriesInMask && (m_nAllowedEntries >> entry & 1));
    if (entry <= 0 || !allowed)
        return;
    const TableRow row(RulesTable::SoundSets, entry);
    PlaySoundSet(row.Text("Name"), 0, row.Int("Priority"));
}

void CGameObject_SoundSource::PlaySoundSet(const CExoString& entry, int interrupt, int priority) {
    CSoundBank* bank = m_pSoundSet ? m_pSoundSet->GetSoundBank() : nullptr;
    const std::optional<uint32_t> cue = bank ? bank->FindCue(entry) : std::nullopt;
    const uint64_t now = RealTimer().GetSnapshotTime();
    // A cry gets through if the last one's time is over, if its priority is higher, or if it may
    // interrupt. After a cry of priority 2 at 1,000,000, another of priority 2 at 1,500,000 is
    // dropped, one of priority 3 plays, and from 1,700,000 on either does.
    if (!cue || (now < m_nCryEnd && priority <= m_nCryPriority && !interrupt))
        return;
    PlayOneShotCue(*bank, *cue);
    m_nCryPriority = priority;
    m_nCryEnd = now + CryMicroseconds;
}

// A narrower mask is accepted only while all entries are allowed. To change from one such mask to
// another, AllEntries has to be set in between.
void CGameObject_SoundSource::DisableSoundSet(int mask) {
    if (mask == AllEntries || m_nAllowedEntries == AllEntries)
        m_nAllowedEntries = mask;
}

void CGameObject_SoundSource::ForEachCue(const std::function<void(CSoundCue&)>& visit) {
    for (size_t slot = 0; slot < m_cues.size(); ++slot)
        if (CSoundCue* cue = m_cues[slot])
            visit(*cue);
}

// The source must stay in range for as long as any of its cues is heard.
void CGameObject_SoundSource::UpdateMaxDistance(float distance) {
    // With a current cue the distance can only grow: 30 stays 30 when 20 is asked for. Without
    // one, 20 is taken.
    m_fMaxDistance = m_pCurrentCue ? std::max(m_fMaxDistance, distance) : distance;
}

void CGameObject_SoundSource::AddSoundCue(CSoundCue* cue) {
    auto slot = std::ranges::find_if(m_cues, [](const auto& held) { return !held; });
    if (slot == m_cues.end())
        slot = m_cues.emplace(slot);
    *slot = cue;
    // The cue remembers its slot, which is why slots are reused but never closed up.
    cue->m_nSlot = static_cast<int32_t>(slot - m_cues.begin());
    m_pCurrentCue = cue;
}

CSoundCue* CGameObject_SoundSource::GetSoundCue(uint32_t slot) {
    return slot < m_cues.size() ? m_cues[slot].Get() : nullptr;
}

void CGameObject_SoundSource::PCCueDeleted(void* instance) {
    ForEachCue([&](CSoundCue& cue) {
        if (cue.m_pInstance.Get() == instance)
            cue.m_pInstance = nullptr;
    });
}

void CGameObject_SoundSource::RemoveSoundCue(uint32_t slot) {
    if (slot >= m_cues.size())
        return;
    // Emptied and not erased, so the other cues keep their numbers and a running ForEachCue
    // doesn't skip one.
    m_cues[slot] = nullptr;
    m_pCurrentCue = nullptr;
    // Each visit overwrites the last, so the cue in the highest filled slot becomes the current
    // one, or none if all are empty.
    ForEachCue([&](CSoundCue& cue) { m_pCurrentCue = &cue; });
}

void CGameObject_SoundSource::StopAllCues(int keep) {
    ForEachCue([&](CSoundCue& cue) { StopCue(&cue, !keep); });
}

int CGameObject_SoundSource::HandleNotification(const _PCSoundCue* instance, long kind) {
    bool handled = false;
    // Once a cue has handled the notification, the others aren't asked.
    ForEachCue([&](CSoundCue& cue) { handled = handled || CheckNotication(instance, kind, &cue); });
    return handled;
}

// A source on the muted list keeps its own flag, but its cues are muted or unmuted in either case.
void CGameObject_SoundSource::HandleMute(int inRange) {
    if (!IsOnMutedList())
        m_bMuted = !inRange;
    ForEachCue([&](CSoundCue& cue) { inRange ? UnMuteSoundCue(&cue) : cue.Mute(); });
}

int CGameObject_SoundSource::GetCuesOutOfRangeMuted() {
    return std::ranges::any_of(m_cues, [](const auto& cue) { return cue && cue->m_bMuted; });
}

void CGameObject_SoundSource::SlowModePitchShift() {
    ForEachCue([&](CSoundCue& cue) { SetParameterControl(&cue, "Pitch", g_pExoSound->GetPitchShift()); });
}

// Adds to the caller's counters without resetting them, so they must be set beforehand and can
// gather several sources.
void CGameObject_SoundSource::Debug_NumberCuesPlaying(uint32_t* first, uint32_t* second) {
    ForEachCue([&](CSoundCue& cue) {
        if (cue.IsPlaying())
            ++*(cue.m_pBank->m_bActivationFlag ? first : second);
    });
}
