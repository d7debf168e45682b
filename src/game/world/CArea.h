#pragma once

// The place where the game is played at the moment: its rooms, its ground, its fog of war and its
// sound. Only the active area exists as an object. The object storage owns it and its objects.
//
// The campaign enters an area in this order: CObjectStorage::LoadAreaSave, the player's Load, ActivateArea,
// the player's Activate, ActivateAreaObjects.

#include "game/effects/CEngineAnimation.h"
#include "game/world/CGameObject.h"
#include "game/world/FogOfWar.h"
#include "game/world/ground/CWalkHitInfo.h"
#include "game/world/rooms/IRoomSettingsReader.h"
#include "game/world/rooms/RoomSet.h"

#include <map>
#include <optional>
#include <vector>

class AreaSound;
class C2DA;
class CGrid;
class CGroundPile;
class CPathEngine;
class CPathInfo;
class CResArea;
class SavedFields;

class CArea final : public CGameObject, public IRoomSettingsReader {
public:
    CArea();
    ~CArea() override;

    // --- Life (CArea.cpp).

    void CreateStaticCResObject() override;
    // Makes the rooms and the grid. False when the layout is missing or damaged.
    bool LoadRooms(CZypScene& scene);
    int Load(CResGFF* file, CResStruct* fields) override;
    int Save(CResGFF* file, CResStruct* fields) override;
    // Activates every object that has the active flag, and shows the ground piles.
    void ActivateArea();
    // Once the player stands in the area: enters his room, starts the sound, makes the HUD, and has the
    // area's "OnEnter" run.
    void ActivateAreaObjects();
    // Advances the fades, the scene's animations, the ground piles and every updateable object but the
    // player.
    void Update() override;

    CArea* AsCArea() override { return this; }
    CGameObject_AI* GetCGameObject_AI() override { return m_pAI.get(); }
    CGameObject_VisualEffects* GetCGameObject_VisualEffects() override { return m_pVisualEffects.get(); }

    // --- The template.

    CExoString GetLayoutName() const;
    CResRef GetMapImage() const;
    int GetMapImageWidth() const;
    int GetMapImageHeight() const;
    // Both give null for an area without that table.
    const C2DA* GetRewardTable() const;
    const C2DA* GetTreasureTable() const;

    // --- Rooms and views. RoomSet.h tells what these do.

    CZypScene* GetScene() const { return m_pScene; }
    RoomSet& GetRooms() const { return *m_pRooms; }
    CRoom* GetCurrentRoom() const { return m_pRooms->GetCurrentRoom(); }
    CRoom* GetRoom(const Vector& point, CRoomSurfaceMeshHitInfo* hit = nullptr,
                   CRoom* likely = nullptr) const {
        return m_pRooms->GetRoom(point, hit, likely);
    }
    int GetRoomIndex(const Vector& point) const { return m_pRooms->GetRoomIndex(point); }
    // Makes `to` the current room. Its settings fade in, unless it is the `first` room.
    void OnEnterNewRoom(CRoom* from, CRoom* to, int first);
    // Enters the room under the point, if that is another than the current one.
    void TrackRoom(const Vector& point);
    int SaveVisibilityGraph() { return m_pRooms->SaveVisibilityGraph(); }
    int RestoreVisibilityGraph() { return m_pRooms->RestoreVisibilityGraph(); }
    int PreloadRoom(const CResRef& name) { return m_pRooms->PreloadRoom(name); }
    int UnloadRoom(const CResRef& name) { return m_pRooms->UnloadRoom(name); }
    void EnableHalfShadowsAllCreatures();

    // --- The pace of time (CArea_Time.cpp).

    // Multiplies the speed of the scene, of its creatures and of the player. A save keeps what scripts have made of
    // it, because the calls that put it right again may still be waiting.
    void MultiplyGameSpeed(float factor, CObjectId setter);
    // Takes back what scripts have made of the speed, except those of objects that still have delayed calls waiting.
    // The call that was to put the speed right may have been the player's, and his are dropped on a journey.
    void RestoreGameSpeedForJourney();
    // All but stops the scene and the creatures in it, or lets them run again.
    void StopTime(bool stop);

    CZypScene* RSRGetScene() override { return GetScene(); }
    CZypCamera* RSRGetCamera() override;
    CPlayerCreature* RSRGetPlayerCreature() override;
    int RSRAllowFadingSettings() override { return 1; }
    CInterpManager& RSRGetInterpManager() override;

    // --- Ground and lines (CArea_Lines.cpp). Every CWalkHitInfo may be null.

    CGrid& GetGrid() const { return *m_pGrid; }
    CPathEngine& GetPathEngine() const { return *m_pPathEngine; }
    // NoHeight where there is no ground.
    float ComputeHeight(const Vector& point, int walkable = 1, int drivable = 0) const {
        return m_pRooms->ComputeHeight(point, walkable, drivable);
    }
    int ClearLineOfSight(const Vector& from, const Vector& to, Vector* hit = nullptr) const {
        return m_pRooms->ClearLineOfSight(from, to, hit);
    }
    // Whether a body can go straight, past walls, placeables, creatures and, if `hit` asks for that, the
    // triggers that refuse it. `mover` doesn't block itself. The nearest obstacle is reported.
    LineResult TestDirectLine(const Vector& from, const Vector& to, float radius, float height,
                              CWalkHitInfo* hit, CObjectId mover) const;
    // 1 when the line is free. With `mark`, each placeable in the way gets its transparency mark.
    int NoPlaceablesOnLine(const Vector& from, const Vector& to, float radius, CWalkHitInfo* hit, int mark,
                           CObjectId ignore) const;
    // 1 when the line is free. The dead, and creatures without collision, are never in the way.
    int NoCreaturesOnLine(const Vector& from, const Vector& to, float radius, CWalkHitInfo* hit,
                          CObjectId ignore, CObjectId alsoIgnore = {}) const;
    // Asks the creatures that stand on the segment to step aside.
    void ClearCreaturesFromPath(CGameObject* mover, const Vector& from, const Vector& to, float radius);

    // --- Places to stand (CArea_Places.cpp). `path` names the creature, and may be null.

    // 1 with the standable point that is nearest to the given one, within the range. With `reachable`, no
    // wall may lie between the two. A height of NoHeight means any height.
    int ComputeSafeLocation(const Vector& point, float range, const CPathInfo* path, int reachable,
                            Vector* out) const;
    // The same, but it looks first at from + direction, and then in widening rows beyond that.
    int ComputeSafeLocationInDirection(const Vector& from, const Vector& direction, float range,
                                       const CPathInfo* path, int reachable, Vector* out) const;
    // A point at that distance from `away` to which the creature can go straight, or else `from`.
    Vector ComputeAwayVector(CObjectId self, const Vector& from, const Vector& away, float distance,
                             float personalSpace) const;

    // --- Objects (CArea_Objects.cpp). The object storage has the plain walks over them.

    // The nth nearest active object of a type, counted from 0, or no object. `n` is at most 30.
    CObjectId GetNearest(const Vector& point, ObjectType type, float range, unsigned n) const;
    // The creature or placeable at position `index` among those that the player could select, the nearest
    // first. The index wraps round. Walls hide what lies behind them at `eyeHeight` above the ground.
    CObjectId GetNearestSelectable(const Vector& point, float range, int& index, float eyeHeight,
                                   CObjectId ignore) const;
    std::vector<CObjectId> GetAllInRange(const Vector& point, ObjectType type, float radius) const;

    // The active triggers that contain the point.
    std::vector<CObjectId> InSubAreas(const Vector& point) const;
    // `left` goes in as the triggers in which an object stands, and comes out as those that it leaves at the
    // point. True when it leaves or enters any.
    bool ResolveSubAreaTransitions(const Vector& point, std::vector<CObjectId>& left,
                                   std::vector<CObjectId>& entered) const;
    // Adds the triggers that the move passes right through to both lists. True when there are any.
    bool ResolveSubAreaTransitionsIntersect(const Vector& from, const Vector& to,
                                            std::vector<CObjectId>& left,
                                            std::vector<CObjectId>& entered) const;

    // A new pile, which the caller gives its Init and activates. The area deletes it when it has gone.
    CGroundPile& AddGroundPile();
    // Picking one up adds and removes none.
    const std::vector<std::unique_ptr<CGroundPile>>& GetGroundPiles() const { return m_groundPiles; }
    void ShowAllGroundPiles(int show);

    // --- Attachments (CArea_Attachments.cpp).

    // Hangs an object's model on a part of another's, and does so again after a load. False without that part.
    bool AttachObject(CObjectId attached, CObjectId holder, const CExoString& part);

    // --- Sound.

    // The value of the first environment trigger that holds the point and whose value isn't 0, or else 0.
    int GetSoundEnvironmentAt(const Vector& point) const;
    void ChangeSoundEnvironment(int value);
    // That of the first sound environment, for a combat area that has none of its own.
    uint16_t GetCombatMusicState() const;
    // The state 0xFFFF gives the area its own music back.
    void OverrideMainAreaMusic(uint16_t state);
    void PCCueDeleted(void* instance);

    // --- Fog of war. In an area without it these do nothing, and nothing is explored.

    void SetFOWCellWorldSpace(const Vector& point);
    void ClearFOWCellWorldSpace(const Vector& point);
    void SetAllFOWExplored();
    int GetFOWCellWorldSpace(const Vector& point) const;

    std::optional<FogOfWar> m_fogOfWar;
    EngineAnimationList m_engineAnimations;
    bool m_bOceanOverride = false; // A script has switched the sea on or off, and rooms leave it alone.
    bool m_bLeaving = false;       // The area is being taken down.

private:
    const CResArea& Template() const;
    void OnScriptEvent(const CScriptEvent& event, CObjectId caller) override;
    bool IsStandable(const Vector& point, const CPathInfo* path, Vector& onGround) const;
    void RestoreOcean();

    void ScaleTime(float factor);
    static void SlowSound(float speed);
    bool SetsGameSpeedAgain(CObjectId setter) const;
    void SaveGameSpeed(SavedFields& fields) const;
    void LoadGameSpeed(const SavedFields& fields);

    struct Attachment {
        CObjectId attached, holder;
        CExoString part;
    };
    static bool Hang(const Attachment& attachment);
    void SaveAttachments(SavedFields& fields) const;
    void LoadAttachments(const SavedFields& fields);

    CZypScene* m_pScene = nullptr;
    std::unique_ptr<RoomSet> m_pRooms;
    std::unique_ptr<CGrid> m_pGrid;
    std::unique_ptr<CPathEngine> m_pPathEngine;
    std::unique_ptr<AreaSound> m_pSound;
    std::unique_ptr<CGameObject_AI> m_pAI;
    std::unique_ptr<CGameObject_VisualEffects> m_pVisualEffects;
    std::vector<std::unique_ptr<CGroundPile>> m_groundPiles;
    std::vector<Attachment> m_attachments;   // those that have been undone included
    std::map<CObjectId, float> m_gameSpeeds; // what the scripts of each object have multiplied the speed by
    bool m_bTimeStopped = false;
};
