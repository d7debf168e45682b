#pragma once

// One effect on a game object: damage, a changed stat, a status, a transformation. This is only the record;
// the handlers of its type give meaning to its parameters.
//
// An effect belongs to its maker until it is applied, and from then on to the target's list of effects. Its
// times are those of the world timer when it is scripted, and otherwise those of the combat timer, which
// focus slows down.

#include "core/base/CExoString.h"
#include "game/effects/EffectType.h"
#include "game/world/CObjectId.h"

#include <array>
#include <memory>

class CGameObject;
class CResGFF;
class CWorldTimer;
struct CResStruct;

class CGameEffect {
public:
    enum DurationType : uint16_t {
        DURATION_TYPE_INSTANTANEOUS = 0,
        DURATION_TYPE_TEMPORARY = 1, // expires
        DURATION_TYPE_PERMANENT = 2,
        DURATION_TYPE_EQUIPPED = 3,
        DURATION_TYPE_INNATE = 4,
        DURATION_TYPE_HEARTBEAT = 5,  // pulses and expires
        DURATION_TYPE_TEMPORARY2 = 6, // expires
        DURATION_TYPE_HEARTBEAT2 = 7, // pulses and expires
    };

    // The parts of the subtype.
    static constexpr uint16_t SubtypeDurationMask = 0x07;
    static constexpr uint16_t SubtypeClassMask = 0x18;
    static constexpr uint16_t SubtypeClassMove = 0x08;   // the effect of a combat move
    static constexpr uint16_t SubtypeClassDamage = 0x10; // the damage of a hit
    static constexpr uint16_t SubtypeUnblockable = 0x20;

    static constexpr float NeverExpires = -1; // as a duration
    static constexpr uint32_t NoSpell = 0xFFFFFFFF;

    // Only an effect with an id is exposed to scripts.
    enum Identity { NoId, NewId };
    explicit CGameEffect(Identity identity);
    // An effect that follows from another: it has that one's id, subtype, timing, creator, spell and
    // strength, but no type, parameters or links. It isn't exposed.
    explicit CGameEffect(const CGameEffect* source);

    DurationType GetDurationType() const { return DurationType(m_nSubtype & SubtypeDurationMask); }
    void SetDurationType(DurationType type);
    bool HasExpiryTime() const;
    bool Pulses() const;
    // An object has only one effect of these kinds at a time.
    bool IsExclusive() const;
    void SetCreator(const CObjectId& creator) { m_oidCreator = creator; }
    bool IsUnblockable() const { return m_nSubtype & SubtypeUnblockable; }
    void SetUnblockable() { m_nSubtype |= SubtypeUnblockable; }

    // These two need the running game.
    CWorldTimer& Timer() const;
    // Whether this effect's floating texts are shown over the target.
    bool GetShowFloaties(CGameObject* target) const;

    // --- Parameters. An index outside its array asserts, reads as a new effect's value and writes nothing.
    int32_t GetInteger(int index) const;
    float GetFloat(int index) const;
    const CExoString& GetString(int index) const;
    CObjectId GetObjectID(int index) const;
    void SetInteger(int index, int32_t value);
    void SetFloat(int index, float value);
    void SetString(int index, const CExoString& value);
    void SetObjectID(int index, const CObjectId& value);

    // --- Times, as a calendar day and the milliseconds of that day.
    void SetExpiryTime(uint32_t day, uint32_t time) { m_expiry = {day, time}; }
    void SetNextHeartbeatTime(uint32_t day, uint32_t time) { m_nextHeartbeat = {day, time}; }
    void SetDelayTime(uint32_t day, uint32_t time) { m_delayEnd = {day, time}; }
    void GetExpiryTime(uint32_t* day, uint32_t* time) const { m_expiry.Get(day, time); }
    void GetNextHeartbeatTime(uint32_t* day, uint32_t* time) const { m_nextHeartbeat.Get(day, time); }
    void GetDelayTime(uint32_t* day, uint32_t* time) const { m_delayEnd.Get(day, time); }
    // Extends a running effect, to at most 20 seconds from now, or 5 with the short cap. `timer` is the one
    // that this effect runs on.
    void AddToExpiryTime(float seconds, bool shortCap, const CWorldTimer& timer);

    // --- Copies. They leave out the delay, the overriding duration and what concerns floating texts.
    // An effect that has an id keeps it. Null changes nothing.
    void CopyEffect(const CGameEffect* source, bool skipParameters = false);
    std::unique_ptr<CGameEffect> Clone() const;

    // --- Links: up to two effects that this one carries. They aren't saved.
    void SetLinked(std::unique_ptr<CGameEffect> first, std::unique_ptr<CGameEffect> second);
    // Gives the links this effect's id, class, timing, creator, spell and strength.
    void UpdateLinked();
    const CGameEffect* GetFirstLinked() const { return m_links[0].get(); }
    const CGameEffect* GetSecondLinked() const { return m_links[1].get(); }

    int SaveGameEffect(CResGFF* file, CResStruct* owner) const;
    // Effects that are made later get higher ids than the loaded one.
    int LoadGameEffect(CResGFF* file, CResStruct* owner);

    uint64_t m_nId = 0;
    EffectType m_nType = EffectType::Invalid;
    uint16_t m_nSubtype = 0;
    float m_fDuration = 0; // in seconds
    CObjectId m_oidCreator;
    uint32_t m_nSpellId = NoSpell;   // the style or move that made it
    uint32_t m_nEffectiveDamage = 0; // its strength against the target's resistance
    bool m_bExposed = false;         // scripts find it among an object's effects
    bool m_bShowFloaties = true;
    uint8_t m_bSkipOnLoad = 0;
    bool m_bRemoving = false;       // from the start of its removal on
    float m_fHeartbeatInterval = 0; // in seconds
    int32_t m_n2DA = -1;            // the table of rules that its data came from
    int32_t m_nRowIndex = -1;       // the row of that table, or the value of a simple effect
    float m_fDelay = 0;             // the seconds that it waits when it is applied
    bool m_bScripted = false;
    float m_fOverrideDuration = 0;   // when above 0, it counts instead of the duration
    bool m_bImmediatePulse = false;  // the first pulse comes at once, not after an interval
    uint32_t m_nManagedFloatyID = 0; // its floating text, or its text in the follower's panel
    bool m_bKeepBlockEffect = false; // applying it doesn't break the target's block

private:
    struct Time {
        uint32_t day = 0;
        uint32_t milliseconds = 0;

        void Get(uint32_t* outDay, uint32_t* outTime) const {
            *outDay = day;
            *outTime = milliseconds;
        }
    };

    struct Parameters {
        std::array<int32_t, 8> integers{};
        std::array<float, 4> floats{};
        std::array<CExoString, 6> strings;
        std::array<CObjectId, 4> objects;
    };

    void CopyOrigin(const CGameEffect& source);
    void Inherit(const CGameEffect& source);
    static void ForEachField(auto& effect, auto visit);

    static uint64_t m_nNextID;

    Time m_expiry;
    Time m_nextHeartbeat;
    Time m_delayEnd;
    Parameters m_parameters;
    std::array<std::unique_ptr<CGameEffect>, 2> m_links;
};
