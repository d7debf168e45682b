#pragma once

// The base of everything that stands in an area: creatures, triggers, placeables, waypoints and the rest.
//
// The object storage makes an object in this order: constructor, SetId, Init, CreateStaticCResObject, Load,
// Activate. Update runs in every frame while it is active, and Deactivate and Clean end it. An object may be
// activated and deactivated many times. Main thread only.
//
// What an object can do lies in its aspects. A class embeds those that it has, returns them from their
// getters, and calls SetParents at the end of its constructor.

#include "core/base/CExoLocString.h"
#include "core/math/Vector.h"
#include "core/resources/CResRef.h"
#include "game/ai/AIEvents.h"
#include "game/ai/CAIVariantData.h"
#include "game/commands/CScriptLocation.h"
#include "game/world/CObjectId.h"
#include "game/world/ScriptSlot.h"

#include <array>
#include <memory>

class CAnimBase;
class CArea;
class CArtPlaceable;
class CCameraWaypoint;
class CCreature;
class CCrowdObject;
class CGameObject_AI;
class CGameObject_Effects;
class CGameObject_Inventory;
class CGameObject_Positional;
class CGameObject_SoundSource;
class CGameObject_VisualEffects;
class CPlayerCreature;
class CProjectile;
class CResGFF;
class CScriptEvent;
class CSoundObject;
class CStore;
class CTrigger;
class CWaypoint;
class ObjectTemplate;
struct CResStruct;

// The bits of an object's flag word, which saves hold as "BitArray".
enum class GameObjectFlag : uint32_t {
    Active = 0x1,
    Untargetable = 0x2,
    Unselectable = 0x4,
    Stunt = 0x8, // A cut-scene's stunt model drives the object.
    AnimationHold = 0x10,
    Plot = 0x20, // The object takes no damage.
    NoCollision = 0x40,
};

namespace Gender {
enum : int { Male = 0, Female = 1 };
}

class CGameObject {
public:
    static constexpr int NoRoom = -1;
    static constexpr int DamageTypes = 4;

    CGameObject();
    virtual ~CGameObject();
    CGameObject(const CGameObject&) = delete;
    CGameObject& operator=(const CGameObject&) = delete;

    // --- Life. What gives an int gives 1 on success.

    virtual void SetId(const CObjectId& id) { m_oidSelf = id; }
    virtual void Init();
    virtual void Clean();
    // Makes m_pTemplate from m_cTemplateResRef. A missing resource gives a template without fields.
    virtual void CreateStaticCResObject() {}
    // The base's own fields are the tag, the flags, the place, the items, and those of the AI and the
    // effects. A tag or a place that the struct lacks stays as it is.
    virtual int Load(CResGFF* file, CResStruct* fields);
    virtual int Save(CResGFF* file, CResStruct* fields);
    // A template holds the fields of a save too: the state in which a new object starts. Set the place first.
    virtual int LoadFromTemplate();
    // The base sets or clears the active flag. It also finds the room and posts a new creature's spawn
    // event, or stops the object's sounds.
    virtual int Activate();
    virtual int Deactivate(int);

    virtual void Update() { DefaultUpdate(); }
    // Advances the effects and visual effects, finds the room, and keeps the previous place.
    void DefaultUpdate();
    virtual int AIUpdate() { return 1; }
    // The base runs timed scripts, destroys the object on request, and hands script events to OnScriptEvent.
    virtual void EventHandler(AIEventId event, CObjectId caller, CAIVariantData payload);

    // --- What the object is.

    virtual CArea* AsCArea() { return nullptr; }
    virtual CArtPlaceable* AsCArtPlaceable() { return nullptr; }
    virtual CCameraWaypoint* AsCCameraWaypoint() { return nullptr; }
    virtual CCreature* AsCCreature() { return nullptr; }
    virtual CCrowdObject* AsCCrowdObject() { return nullptr; }
    virtual CPlayerCreature* AsCPlayerCreature() { return nullptr; }
    virtual CProjectile* AsCProjectile() { return nullptr; }
    virtual CSoundObject* AsCSoundObject() { return nullptr; }
    virtual CStore* AsCStore() { return nullptr; }
    virtual CTrigger* AsCTrigger() { return nullptr; }
    virtual CWaypoint* AsCWaypoint() { return nullptr; }

    CObjectId GetId() const { return m_oidSelf; }
    ObjectType GetType() const { return m_oidSelf.GetType(); }
    const CExoString& GetTag() const { return m_sTag; }
    // Stores the tag in lower case, and enters it into the campaign's lookup.
    void SetTag(const CExoString& tag);
    virtual CExoLocString GetFullName() const;
    virtual int GetGender() const { return Gender::Male; }

    bool HasFlag(GameObjectFlag flag) const { return m_nFlags & static_cast<uint32_t>(flag); }
    void SetFlag(GameObjectFlag flag, bool on);
    virtual bool IsActive() const { return HasFlag(GameObjectFlag::Active); }
    virtual bool IsUpdateable() const { return HasFlag(GameObjectFlag::Active); }
    virtual bool GetDead() const { return false; }
    virtual bool GetIsObjectValid() const { return true; }

    // --- Aspects. Each getter gives null for an object without that aspect.

    virtual CGameObject_Positional* GetCGameObject_Positional() { return nullptr; }
    virtual CGameObject_Inventory* GetCGameObject_Inventory() { return nullptr; }
    virtual CGameObject_AI* GetCGameObject_AI() { return nullptr; }
    virtual CGameObject_Effects* GetCGameObject_Effects() { return nullptr; }
    virtual CGameObject_VisualEffects* GetCGameObject_VisualEffects() { return nullptr; }
    virtual CGameObject_SoundSource* GetCGameObject_SoundSource() { return nullptr; }
    // Makes this object the owner of each of its aspects.
    void SetParents();

    // These assert, and do nothing else, for an object without the aspect.
    void SoundSource_PlaySoundSet(int entry);
    void SoundSource_PlayStyleSwitchSound(const CExoString& entry, int interrupt, int priority);
    void SoundSource_PlayOneShotCue(const CExoString& cue);
    void SoundSource_SetSoundSet(const CExoString& soundSet);
    // An effect that starts at once, at the root of the object's model or at a point of the area.
    int VisualEffect_Create(int effect);
    int VisualEffect_CreateInArea(int effect, const Vector& position, int degrees = 0);
    void VisualEffect_Destroy(int effect);
    void VisualEffect_DestroyAll();

    // --- Place.

    // Both assert, and give zero, for an object without a position.
    Vector GetPosition() const;
    Vector GetOrientation() const;
    virtual void SetPositionFar(const Vector& position, int);
    CScriptLocation GetScriptLocation() const;
    // Null unless the id names the active area.
    CArea* GetArea() const;
    virtual void DetermineRoom();
    // Where a creature stands to use the object. False when it has no such point.
    virtual bool GetActionPoint(const Vector& from, Vector& point) const { return false; }
    virtual float GetPersonalSpace() const { return 0; }
    virtual bool HasCollisionVolume() const { return false; }
    // Whether `b` stands in an active combat area with `a`, which is a creature or a placeable.
    static bool SameCombatArea(CObjectId a, CObjectId b);

    // --- Scripts.

    // Null for an empty slot.
    virtual const CResRef* GetScript(ScriptSlot slot) const;
    // Runs the slot's script, if there is one, on this object. The script may delete the object: its id then
    // no longer answers, but its memory stays until the frame ends.
    void RunScript(ScriptSlot slot);
    void RunScript(CExoString name);
    // Posts a script event without parameters to this object.
    void PostScriptEvent(ScriptEventType type, CObjectId caller, uint32_t milliseconds = 0);

    // --- Looks.

    virtual void Hilite() {}
    virtual void Unhilite() {}
    virtual CAnimBase* GetAnimBase() { return nullptr; }
    virtual uint32_t GetAnimModFlags() { return 0; }
    virtual uint32_t GetAnimGroupsBlocked() { return 0; }

    // --- Damage and effects.

    // In per cent.
    virtual int GetEffectResistance(unsigned attackerStyle, int ignoreBlock, CObjectId attacker,
                                    int& blocked) {
        return 0;
    }
    // Only the last amount is kept. Both ignore a type that isn't 0 to 3.
    virtual void SetLastDamageAmount(int type, int amount);
    int GetLastDamageAmountByType(int type) const;
    // Spares the effects that are part of the object or of its equipment, and those of the player's follower.
    void ClearAllEffects();
    void NoSeriously_ClearALLEffects();

    CObjectId m_oidSelf;
    CResRef m_cTemplateResRef;
    std::unique_ptr<ObjectTemplate> m_pTemplate; // Null for a type without templates.
    CExoString m_sTag;
    int m_nRoom = NoRoom; // It is below NoRoom in a room whose model isn't loaded.
    uint32_t m_nFlags = 0;
    CObjectId m_oidLastDamager;
    CObjectId m_oidLastKiller;
    bool m_bClearingEffects = false; // ClearAllEffects is running.

protected:
    // The base answers requests for a conversation, a one-liner or a script, and user-defined events.
    virtual void OnScriptEvent(const CScriptEvent& event, CObjectId caller);

private:
    const CGameObject_Positional* Positional() const;
    void MoveSoundSource();

    std::array<int, DamageTypes> m_nLastDamage{};
};
