/*
 * Keeps the focus pool within its bounds, drains it by time, and saves it. Changes of the maximum
 * or the packet count also renew the packet size, by which draining turns seconds into points.
 * SetStat sorts a new maximum into a lent part and a lasting part before storing it, and only
 * growth of the lasting part brings rule effects.
 */
#include "game/combat/CFocus.h"

#include "game/Game.h"
#include "game/effects/CFocusRules.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/CPanelCombatHealth.h"
#include "game/world/SavedFields.h"

#include <algorithm>

void CFocusInternal::SetStatMax(float maximum) {
    // Worked out before the old maximum is overwritten: 60 of 100 becomes 80 of 120. Lowering to
    // 30 gives -10, which SetStatCur raises to 0.
    const float current = maximum - m_fStatMax + m_fStatCur;
    m_fStatMax = std::max(maximum, 0.f);
    SetStatCur(current);
    UpdatePacketSize();
}

void CFocusInternal::SetStatCur(float current) {
    m_fStatCur = std::min(std::max(current, 0.f), m_fStatMax);
}

void CFocusInternal::SetPacketsMax(int packets) {
    m_fPacketsMax = static_cast<float>(std::max(packets, 0));
    UpdatePacketSize();
}

void CFocusInternal::UpdatePacketSize() {
    // Without packets the size is 0, so draining takes nothing.
    m_fPacketSize = m_fPacketsMax > 0 ? m_fStatMax / m_fPacketsMax : 0;
}

int CFocusInternal::Load(CResGFF* file, CResStruct* fields) {
    const SavedFields saved(file, fields);
    saved.Read("STAT_MAX", m_fStatMax);
    saved.Read("STAT_CUR", m_fStatCur);
    saved.Read("PACKETS", m_fPacketsMax);
    UpdatePacketSize();
    return 1;
}

int CFocusInternal::Save(CResGFF* file, CResStruct* fields) const {
    SavedFields saved(file, fields);
    saved.Write("STAT_MAX", m_fStatMax);
    saved.Write("STAT_CUR", m_fStatCur);
    saved.Write("PACKETS", m_fPacketsMax);
    return 1;
}

void CFocus::SetStatMax(float maximum) {
    CFocusInternal::SetStatMax(maximum);
    if (m_idOwner.GetType() != ObjectType::PlayerCreature)
        return;
    if (auto* bars = Gui().Find<CPanelCombatHealth>())
        bars->m_bResizeBars = true;
}

void CFocus::SetStat(float maximum, bool applyRules) {
    CCreature* owner = applyRules ? FindCreature(m_idOwner) : nullptr;
    // Both values need the old maximum and the old loan, so they are read before either changes.
    const float lasting = maximum - m_fLent, rewarded = GetRewardedMax();
    if (m_bLends) {
        // A gem raising 100 to 120 lends 20; going back to 100 gives 20 + 100 - 120 = 0.
        m_fLent = std::max(m_fLent + maximum - m_fStatMax, 0.f);
    } else if (owner && owner->IsActive() && lasting > rewarded) {
        // Remembering the highest rewarded maximum prevents a second reward: after 150, falling to
        // 120 and returning to 150 applies nothing.
        m_fRewarded = lasting;
        CFocusRules::ApplyEffects(owner, FloatToInt(rewarded), FloatToInt(lasting));
    }
    SetStatMax(maximum);
}

float CFocus::LowerTimeRemaining(float seconds, bool focusMode) {
    // Ten seconds cost 2 packets in focus mode, but 0.1 in the super-run.
    const float packets = seconds / (focusMode ? SecondsPerPacket : SuperRunSecondsPerPacket);
    SetStatCur(m_fStatCur - packets * m_fPacketSize);
    return m_fStatCur;
}

// One list serves loading and saving, so the field names can't drift apart. The deduced type lets
// Save pass a const object.
void CFocus::ForEachModifier(auto& focus, auto visit) {
    visit("TIMEFACTOR", focus.m_fFocusTimeFactor);
    visit("DAMAGE", focus.m_fDamage);
    visit("SWING", focus.m_fSwing);
    visit("DAZED", focus.m_fDazed);
    visit("INVUL", focus.m_nInvulnerable);
    visit("VUL", focus.m_nVulnerable);
}

int CFocus::Load(CResGFF* file, CResStruct* fields) {
    const SavedFields saved(file, fields);
    // The base goes first because m_fStatMax is used below when REWARDED is read.
    CFocusInternal::Load(file, fields);
    ForEachModifier(*this, saved.Reader());
    saved.Read("LENT", m_fLent);
    saved.Read("REWARDED", m_fRewarded, m_fStatMax);
    return 1;
}

int CFocus::Save(CResGFF* file, CResStruct* fields) const {
    SavedFields saved(file, fields);
    CFocusInternal::Save(file, fields);
    ForEachModifier(*this, saved.Writer());
    saved.Write("LENT", m_fLent);
    saved.WriteAlways("REWARDED", GetRewardedMax());
    return 1;
}
