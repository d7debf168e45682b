#pragma once

// Living floaties, grouped by the objects over which they float.

#include "game/world/CObjectId.h"

#include <memory>
#include <vector>

class CFloatyConfigBase;
class CFloatyObject;

class CFloatyStorageElement {
public:
    explicit CFloatyStorageElement(CObjectId object);
    ~CFloatyStorageElement();

    // False when there is no such floaty.
    bool Remove(uint32_t id);
    bool CheckForDuplicateID(uint32_t id) const;
    // Null when there is no such floaty.
    CFloatyObject* Find(uint32_t id) const;
    void SetVisible(bool visible);
    void Update();

    const CObjectId m_oidObject;
    // A floaty that would cover an earlier one goes above it.
    bool m_bPreventOverlaps = true;
    std::vector<std::unique_ptr<CFloatyObject>> m_aFloaties;

private:
    void PreventOverlaps();
};

class CFloatyStorage {
public:
    // Refuses a floaty without an object, and one whose unique id the object has already.
    void Add(const CFloatyConfigBase& config, uint32_t id);
    // These two take the invalid id for any object.
    void Remove(uint32_t id, CObjectId object);
    CFloatyStorageElement* Get(CObjectId object) const;

    void SetVisible(bool visible);
    void Update();

private:
    bool IsDuplicate(const CFloatyConfigBase& config) const;

    std::vector<std::unique_ptr<CFloatyStorageElement>> m_aElements;
    bool m_bVisible = true;
};
