/*
 * Stores statuses in a vector and searches it from the front, so the oldest match wins. Lookups
 * and removals share the two Is predicates, by id alone or by id and value. The timed list works
 * out an expiry when a status is added, and Update later sweeps out what has run out.
 */
#include "game/creatures/CStatusList.h"

#include "game/app/CWorldTimer.h"

#include <algorithm>

namespace {

auto Is(Status id) {
    return [=](const CStatus& status) { return status.m_nId == id; };
}

auto Is(Status id, uint32_t value) {
    return [=](const CStatus& status) { return status.m_nId == id && status.m_nValue == value; };
}

int IndexOf(const auto& records, auto matches) {
    const auto found = std::ranges::find_if(records, matches);
    return found == records.end() ? -1 : static_cast<int>(found - records.begin());
}

} // namespace

template <class Record>
int StatusRecords<Record>::FindStatus(Status id) const {
    return IndexOf(m_lstStatuses, Is(id));
}

template <class Record>
int StatusRecords<Record>::FindStatus(Status id, uint32_t value) const {
    return IndexOf(m_lstStatuses, Is(id, value));
}

template <class Record>
const Record* StatusRecords<Record>::GetStatus(Status id) const {
    const int index = FindStatus(id);
    return index < 0 ? nullptr : &m_lstStatuses[index];
}

template <class Record>
bool StatusRecords<Record>::AddStatus(const Record& record, bool unique) {
    // Only the id is compared, so a record with another value is refused too.
    if (unique && HasStatus(record.m_nId))
        return false;
    m_lstStatuses.push_back(record);
    return true;
}

template <class Record>
void StatusRecords<Record>::RemoveAllOfStatus(Status id) {
    std::erase_if(m_lstStatuses, Is(id));
}

template <class Record>
void StatusRecords<Record>::RemoveAllOfStatus(Status id, uint32_t value) {
    std::erase_if(m_lstStatuses, Is(id, value));
}

template <class Record>
void StatusRecords<Record>::ClearStatus(int index) {
    // The check also takes the -1 that RemoveStatus passes on when nothing was found.
    if (index >= 0 && index < std::ssize(m_lstStatuses))
        m_lstStatuses.erase(m_lstStatuses.begin() + index);
}

// The member bodies are visible only here, so another record type needs its own instantiation in
// this place.
template class StatusRecords<CStatus>;
template class StatusRecords<CDurationStatus>;

void CDurationStatus::ResolveExpiry(const CWorldTimer& timer) {
    uint32_t day, time;
    timer.GetWorldTime(&day, &time);
    timer.AddWorldTimes(day, time, timer.GetCalendarDayFromSeconds(m_fDuration),
                        timer.GetTimeOfDayFromSeconds(m_fDuration), &m_nExpiryDay, &m_nExpiryTime);
}

bool CDurationStatusList::AddStatus(const CStatus& status, float seconds, const CWorldTimer& timer,
                                    bool unique) {
    CDurationStatus record{status, seconds};
    // Must come before the record is copied into the list: until then its expiry is 0, which
    // Update would take for long past.
    record.ResolveExpiry(timer);
    return StatusRecords::AddStatus(record, unique);
}

void CDurationStatusList::Update(const CWorldTimer& timer) {
    uint32_t day, time;
    timer.GetWorldTime(&day, &time);
    std::erase_if(m_lstStatuses, [&](const CDurationStatus& status) {
        // A status whose expiry is exactly now stays until the clock moves on.
        return timer.CompareWorldTimes(day, time, status.m_nExpiryDay, status.m_nExpiryTime) > 0;
    });
}
