#pragma once

// Lists of statuses, oldest first. A status may be in a list several times, with different values. The lists
// aren't saved.
//
// A record only names its floating text. Whoever removes a status and wants the text gone ends it first.

#include "game/creatures/Status.h"

#include <vector>

class CWorldTimer;

struct CStatus {
    static constexpr uint32_t NoFloaty = 0xFFFFFFFF;
    static constexpr uint32_t NoValue = 0xFFFFFFFF;

    Status m_nId = Status::None;
    uint32_t m_nFloatyElement = NoFloaty;
    uint32_t m_nValue = NoValue;
};

struct CDurationStatus : CStatus {
    // Sets the expiry to the duration from now.
    void ResolveExpiry(const CWorldTimer& timer);

    float m_fDuration = 0; // in seconds
    uint32_t m_nExpiryDay = 0;
    uint32_t m_nExpiryTime = 0;
};

template <class Record>
class StatusRecords {
public:
    // The index of the first such record, or -1.
    int FindStatus(Status id) const;
    int FindStatus(Status id, uint32_t value) const;
    bool HasStatus(Status id) const { return FindStatus(id) >= 0; }
    bool HasStatus(Status id, uint32_t value) const { return FindStatus(id, value) >= 0; }
    // The first such record, or null. It is valid until the list changes.
    const Record* GetStatus(Status id) const;
    const std::vector<Record>& GetStatuses() const { return m_lstStatuses; }

    // A unique record isn't added when the list has its id already. True when it was added.
    bool AddStatus(const Record& record, bool unique = false);

    // These remove the first such record.
    void RemoveStatus(Status id) { ClearStatus(FindStatus(id)); }
    void RemoveStatus(Status id, uint32_t value) { ClearStatus(FindStatus(id, value)); }
    // These remove every such record.
    void RemoveAllOfStatus(Status id);
    void RemoveAllOfStatus(Status id, uint32_t value);
    // An index outside the list does nothing.
    void ClearStatus(int index);
    void ClearAllStatuses() { m_lstStatuses.clear(); }

    // Whether a status that has a floating text is given one when it is set.
    bool m_bShowFloaties = true;

protected:
    std::vector<Record> m_lstStatuses;
};

extern template class StatusRecords<CStatus>;
extern template class StatusRecords<CDurationStatus>;

class CStatusList : public StatusRecords<CStatus> {};

// Statuses that end by themselves, at a time of the world timer.
class CDurationStatusList : public StatusRecords<CDurationStatus> {
public:
    bool AddStatus(const CStatus& status, float seconds, const CWorldTimer& timer, bool unique = false);
    // Removes the statuses whose expiry has passed.
    void Update(const CWorldTimer& timer);
};
