#pragma once

// Texts, pictures and health bars that float over objects. A floaty ends with its object.
//
// A managed floaty has an id by which it can be killed; the others end by themselves. The application calls
// Update once a frame, also while a fight is paused, and purges all before a reboot.

#include "game/hud/floaties/CFloatyConfig.h"

#include <memory>

class CFloatyStorage;
class CFloatyStorageElement;
class CGameObject;

// Why floaties are hidden. Each is a bit.
enum class FloatyHiding : uint32_t {
    InGameMenu = 1,
    Cutscene = 2,
    Store = 4,
    Script = 8,
    Transformation = 16,
    All = 0xFFFFFFFF,
};

class CFloatyManager {
public:
    // Ends all floaties, and every reason to hide them. After a purge for good no more are shown.
    static void PurgeAllMemory(bool forGood);
    static void Update();
    static void ShowAllElements(bool show, FloatyHiding reason);
    static bool AreAllHidden() { return m_cHideAllElementsReasons != 0; }

    static void AddElementFireAndForget(CFloatyConfigBase& config);
    // Gives the id. Without a duration the floaty stays until it is killed.
    static uint32_t AddElementManaged(CFloatyConfigBase& config);
    // With no object, the floaties of all are searched.
    static void KillElementManaged(uint32_t id, CObjectId object);
    // The managed floaties of that object, or null. Valid until the next change.
    static CFloatyStorageElement* GetElementManaged(CObjectId object);

    // The row is one of the table of floaties, which has the look. Without an object nothing is shown.
    static CFloatyText CreateFloatyText(CGameObject* object, int row, const CExoString& text);
    static uint32_t CreateFloatyTextManaged(CGameObject* object, int row, const CExoString& text);
    static uint32_t CreateFloatyTextManaged(CGameObject* object, int row, int strRef);
    static void CreateFloatyTextFireAndForget(CGameObject* object, int row, const CExoString& text);
    static void CreateFloatyTextFireAndForget(CGameObject* object, int row, int strRef);
    // Says over the object that something has no effect on it.
    static void ShowImmunity(CGameObject* object);

    // Whether the player's options allow a text about what one creature has done to another.
    static bool ResolveFloatyDisplayed(CObjectId target, CObjectId source);

private:
    static constexpr uint32_t FirstFreeId = 7;

    static uint32_t TakeId(const CFloatyConfigBase& config);

    static std::unique_ptr<CFloatyStorage> m_FireAndForget;
    static std::unique_ptr<CFloatyStorage> m_Managed;
    static inline uint32_t m_cHideAllElementsReasons = 0;
    static inline uint32_t m_nNextAvailableID = FirstFreeId;
};
