/*
 * Stores the data of an effect and keeps the rules for copying, linking, extending and saving it.
 * Copying is layered: CopyOrigin takes what links share, Inherit adds what a derived effect
 * shares, and CopyEffect adds the type, table row, heartbeat, links and parameters. The subtype
 * packs several values into one number, so it is changed through masks. Ids come from one static
 * counter, which loading pushes past the ids that it reads.
 */
#include "game/effects/CGameEffect.h"

#include "core/base/CExoDebug.h"
#include "game/app/CWorldTimer.h"
#include "game/world/SavedFields.h"

#include <algorithm>

namespace {

constexpr float LongestExtension = 20;
constexpr float LongestShortExtension = 5;

constexpr uint32_t ParameterStructId = 0;

bool CheckIndex(const auto& values, int index) {
    if (index >= 0 && index < std::ssize(values))
        return true;
    CExoDebug::Assert(__LINE__, __FILE__, "The effect has no parameter of this index");
    return false;
}

template <class T, size_t count>
const T& Get(const std::array<T, count>& values, int index) {
    // A bad index returns a reference to this static value, which stays valid after the call as a
    // local one wouldn't.
    static const T unset{};
    return CheckIndex(values, index) ? values[index] : unset;
}

template <class T, size_t count>
void Set(std::array<T, count>& values, int index, const T& value) {
    if (CheckIndex(values, index))
        values[index] = value;
}

// Elements that are missing are 0 or empty, and those beyond the array are left out.
template <class T, size_t count>
void ReadArray(const SavedFields& fields, GffLabel list, std::array<T, count>& values) {
    auto saved = fields.ReadValues<T>(list, "Value");
    // The list gets exactly the length of the array, so the move below can't run past its end: of
    // 6 saved floats the last 2 go, and 3 gain a zero.
    saved.resize(count, SavedFields::Zero<T>());
    std::ranges::move(saved, values.begin());
}

// Replaces the bits of the mask and keeps the others: 0x12 with 0x05 under the mask 0x07 becomes
// 0x15.
void CopyBits(uint16_t& to, uint16_t from, uint16_t mask) {
    to = (to & ~mask) | (from & mask);
}

} // namespace

// Counting starts at 1 because 0 means that an effect has no id.
uint64_t CGameEffect::m_nNextID = 1;

CGameEffect::CGameEffect(Identity identity)
    : m_nId(identity == NewId ? m_nNextID++ : 0)
    , m_bExposed(identity == NewId) {}

// Sharing the source's id lets a removal by id take both effects. A null source leaves the plain
// defaults, with no id.
CGameEffect::CGameEffect(const CGameEffect* source) {
    if (!source)
        return;
    m_nId = source->m_nId;
    Inherit(*source);
}

// What an effect shares with its links.
void CGameEffect::CopyOrigin(const CGameEffect& source) {
    m_fDuration = source.m_fDuration;
    m_expiry = source.m_expiry;
    m_oidCreator = source.m_oidCreator;
    m_nSpellId = source.m_nSpellId;
    m_nEffectiveDamage = source.m_nEffectiveDamage;
}

// What an effect shares with its copies, and with the effects that follow from it.
void CGameEffect::Inherit(const CGameEffect& source) {
    CopyOrigin(source);
    m_nSubtype = source.m_nSubtype;
    m_bScripted = source.m_bScripted;
    m_bImmediatePulse = source.m_bImmediatePulse;
    m_bKeepBlockEffect = source.m_bKeepBlockEffect;
}

void CGameEffect::SetDurationType(DurationType type) {
    CopyBits(m_nSubtype, type, SubtypeDurationMask);
}

bool CGameEffect::HasExpiryTime() const {
    return Pulses() || GetDurationType() == DURATION_TYPE_TEMPORARY ||
           GetDurationType() == DURATION_TYPE_TEMPORARY2;
}

bool CGameEffect::Pulses() const {
    return GetDurationType() == DURATION_TYPE_HEARTBEAT || GetDurationType() == DURATION_TYPE_HEARTBEAT2;
}

// The second temporary and heartbeat kinds expire and pulse in the same way, but they may stand
// beside others.
bool CGameEffect::IsExclusive() const {
    return GetDurationType() == DURATION_TYPE_TEMPORARY || GetDurationType() == DURATION_TYPE_HEARTBEAT;
}

int32_t CGameEffect::GetInteger(int index) const {
    return Get(m_parameters.integers, index);
}

float CGameEffect::GetFloat(int index) const {
    return Get(m_parameters.floats, index);
}

const CExoString& CGameEffect::GetString(int index) const {
    return Get(m_parameters.strings, index);
}

CObjectId CGameEffect::GetObjectID(int index) const {
    return Get(m_parameters.objects, index);
}

void CGameEffect::SetInteger(int index, int32_t value) {
    Set(m_parameters.integers, index, value);
}

void CGameEffect::SetFloat(int index, float value) {
    Set(m_parameters.floats, index, value);
}

void CGameEffect::SetString(int index, const CExoString& value) {
    Set(m_parameters.strings, index, value);
}

void CGameEffect::SetObjectID(int index, const CObjectId& value) {
    Set(m_parameters.objects, index, value);
}

// The new end is counted from now, and the duration becomes the time left, not the total since the
// effect began. With 18 seconds left and 10 added, the cap of 20 applies; with 4 left and 10
// added, it gets 14.
void CGameEffect::AddToExpiryTime(float seconds, bool shortCap, const CWorldTimer& timer) {
    // The old expiry time may stay, since a check for expiry looks at this duration first.
    if (seconds == NeverExpires) {
        m_fDuration = NeverExpires;
        return;
    }
    Time now, left;
    timer.GetWorldTime(&now.day, &now.milliseconds);
    timer.SubtractWorldTimes(m_expiry.day, m_expiry.milliseconds, now.day, now.milliseconds, &left.day,
                             &left.milliseconds);

    const float cap = shortCap ? LongestShortExtension : LongestExtension;
    const float secondsLeft = static_cast<float>(left.milliseconds) / CWorldTimer::MILLISECONDS_IN_SECOND;
    // A whole day left is beyond either cap, and then the milliseconds alone would say too little.
    m_fDuration = left.day > 0 ? cap : std::min(secondsLeft + seconds, cap);
    timer.AddWorldTimes(now.day, now.milliseconds, timer.GetCalendarDayFromSeconds(m_fDuration),
                        timer.GetTimeOfDayFromSeconds(m_fDuration), &m_expiry.day, &m_expiry.milliseconds);
}

void CGameEffect::CopyEffect(const CGameEffect* source, bool skipParameters) {
    if (!source)
        return;
    // Only an effect without an id takes over the source's, which is how a clone comes to share
    // it.
    if (m_nId == 0)
        m_nId = source->m_nId;
    Inherit(*source);
    m_nType = source->m_nType;
    m_bExposed = source->m_bExposed;
    m_fHeartbeatInterval = source->m_fHeartbeatInterval;
    m_nextHeartbeat = source->m_nextHeartbeat;
    m_n2DA = source->m_n2DA;
    m_nRowIndex = source->m_nRowIndex;
    // Links are cloned in depth, because each effect owns its links alone.
    for (size_t i = 0; i < m_links.size(); ++i)
        if (source->m_links[i])
            m_links[i] = source->m_links[i]->Clone();
    if (!skipParameters)
        m_parameters = source->m_parameters;
}

std::unique_ptr<CGameEffect> CGameEffect::Clone() const {
    // Built without an id, the copy uses up no number of the counter and is free to take this
    // effect's id.
    auto copy = std::make_unique<CGameEffect>(NoId);
    copy->CopyEffect(this);
    return copy;
}

// Takes ownership of both, either of which may be null, and destroys the links held before. Later
// changes to this effect reach the links only through another UpdateLinked.
void CGameEffect::SetLinked(std::unique_ptr<CGameEffect> first, std::unique_ptr<CGameEffect> second) {
    m_links = {std::move(first), std::move(second)};
    UpdateLinked();
}

// Only the class reaches all the way down: the links of a link get the rest as that link had it before.
void CGameEffect::UpdateLinked() {
    for (const auto& link : m_links) {
        if (!link)
            continue;
        CopyBits(link->m_nSubtype, m_nSubtype, SubtypeClassMask);
        // The recursion must stand between the class and the rest. Further up, the deeper links
        // would miss the new class; further down, they would get this effect's timing and id.
        link->UpdateLinked();
        link->CopyOrigin(*this);
        link->SetDurationType(GetDurationType());
        link->m_nId = m_nId;
    }
}

// Saving and loading share this one list, so they can't come to differ in names or fields. The
// effect is const when saving. The names are part of the save format: a renamed field is no longer
// found in existing saves.
void CGameEffect::ForEachField(auto& effect, auto visit) {
    visit("Id", effect.m_nId);
    visit("Type", effect.m_nType);
    visit("Subtype", effect.m_nSubtype);
    visit("Duration", effect.m_fDuration);
    visit("SkipOnLoad", effect.m_bSkipOnLoad);
    visit("ExpireDay", effect.m_expiry.day);
    visit("ExpireTime", effect.m_expiry.milliseconds);
    visit("Creator", effect.m_oidCreator);
    visit("SpellId", effect.m_nSpellId);
    visit("EffectiveDamage", effect.m_nEffectiveDamage);
    visit("Exposed", effect.m_bExposed);
    visit("RowIndex", effect.m_nRowIndex);
    visit("2DA", effect.m_n2DA);
    visit("Delay", effect.m_fDelay);
    visit("ShowFloaties", effect.m_bShowFloaties);
    visit("Scripted", effect.m_bScripted);
    visit("OverrideDuration", effect.m_fOverrideDuration);
    visit("ImmediatePulse", effect.m_bImmediatePulse);
    visit("ManagedFloatyID", effect.m_nManagedFloatyID);
    visit("KeepBlockEffect", effect.m_bKeepBlockEffect);
}

int CGameEffect::SaveGameEffect(CResGFF* file, CResStruct* owner) const {
    SavedFields fields(file, owner);
    ForEachField(*this, fields.Writer());
    fields.WriteValues("IntegerList", ParameterStructId, "Value", m_parameters.integers);
    fields.WriteValues("FloatList", ParameterStructId, "Value", m_parameters.floats);
    fields.WriteValues("StringList", ParameterStructId, "Value", m_parameters.strings);
    fields.WriteValues("ObjectList", ParameterStructId, "Value", m_parameters.objects);
    return 1;
}

int CGameEffect::LoadGameEffect(CResGFF* file, CResStruct* owner) {
    const SavedFields fields(file, owner);
    ForEachField(*this, fields.Reader());
    // The counter only ever rises: with the next id at 12, loading an effect of id 40 makes it 41,
    // while loading id 5 leaves it at 12. Otherwise a new effect could share its id with a loaded
    // one and be removed along with it.
    m_nNextID = std::max(m_nNextID, m_nId + 1);

    const auto integers = fields.ReadValues<int32_t>("IntegerList", "Value");
    // Unlike the arrays below, missing integers keep the value that the effect had, and one beyond
    // the eighth asserts and is dropped.
    for (int i = 0; i < std::ssize(integers); ++i)
        SetInteger(i, integers[i]);
    ReadArray(fields, "FloatList", m_parameters.floats);
    ReadArray(fields, "StringList", m_parameters.strings);
    ReadArray(fields, "ObjectList", m_parameters.objects);
    return 1;
}
