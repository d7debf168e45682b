#pragma once

// A door, a chest, a lever or any other thing with a model that stands in an area.
//
// What it does is told by its state machine (CFSM.h): each state has an animation, and inputs lead from state
// to state. A click feeds it the first input that does anything. The placeable's walk mesh blocks the way,
// except in the states that its template calls passable.

#include "game/ai/CGameObject_AI.h"
#include "game/effects/CGameObject_Effects.h"
#include "game/effects/visual/CGameObject_VisualEffects.h"
#include "game/world/CGameObject.h"
#include "game/world/aspects/CGameObject_Inventory.h"
#include "game/world/aspects/CGameObject_Positional.h"
#include "game/world/aspects/CGameObject_SoundSource.h"
#include "game/world/ground/CCollisionMesh.h"
#include "game/world/triggers/CTriggerList.h"

class CCdTree;
class CFSM;
class CGrid;
class CResPlaceable;
class Gob;
struct CActionTrigger;

// Where a creature stands to use a placeable, as seen from the placeable.
struct CWalkToPoint {
    Vector GetWorldPosition(const Vector& position, const Quaternion& orientation) const;

    Vector m_vOffset;
};

class CArtPlaceable final : public CGameObject {
public:
    // What GetUse answers when no input is left.
    static constexpr const char* NoUseLeft = "DUMBASS";
    // In this state a placeable is no target any more.
    static constexpr int BrokenState = 2;

    CArtPlaceable();
    ~CArtPlaceable() override;

    // --- Life (CArtPlaceable.cpp).

    void CreateStaticCResObject() override;
    int Load(CResGFF* file, CResStruct* fields) override;
    int Save(CResGFF* file, CResStruct* fields) override;
    int Activate() override;
    int Deactivate(int) override;
    void Update() override;
    void SetPositionFar(const Vector& position, int) override;

    CArtPlaceable* AsCArtPlaceable() override { return this; }
    CGameObject_Positional* GetCGameObject_Positional() override { return &m_cPositional; }
    CGameObject_Inventory* GetCGameObject_Inventory() override { return &m_cInventory; }
    CGameObject_AI* GetCGameObject_AI() override { return &m_cAI; }
    CGameObject_Effects* GetCGameObject_Effects() override { return &m_cEffects; }
    CGameObject_VisualEffects* GetCGameObject_VisualEffects() override { return &m_cVisualEffects; }
    CGameObject_SoundSource* GetCGameObject_SoundSource() override { return &m_cSoundSource; }

    // --- The body. All of it is there only while the placeable is active.

    CAnimBase* GetAnimBase() override { return m_pAnimBase.get(); }
    Gob* GetBodyModel() const;
    CCdTree* GetCollisionTree() const { return m_pCdTree.get(); }
    bool HasCollisionVolume() const override { return m_pCdTree != nullptr; }
    float GetPersonalSpace() const override;
    // Null while the placeable blocks nothing.
    const CCollisionMesh* GetBlockingMesh() const;
    // Whether it is in the way of a body that stands at the point.
    bool Covers(const Vector& point, float radius) const;
    // Blocks or frees the cells of the area's grid that the placeable covers in its present state.
    int ToggleHexGridPatch(int on);
    // Nobody can walk out of a solid thing. Whatever makes one solid calls this, in case the player stands there.
    // During a cut-scene he stays, and is put beside it as that ends if he still stands in it.
    void PutPlayerBeside();

    // Null for a placeable without walk-to points.
    const CWalkToPoint* GetNearestWalkTo(const Vector& from) const;
    // The nearest walk-to point in the world.
    bool GetActionPoint(const Vector& from, Vector& point) const override;

    // --- Use (CArtPlaceable_Use.cpp). An input is named by its tag or by its number (DoorAction).

    void EventHandler(AIEventId event, CObjectId caller, CAIVariantData payload) override;
    bool CanUse(const char* input) const;
    bool CanUse(int input) const;
    // Feeds the input to the machine, whatever the lock says. False when it does nothing in this state.
    bool Use(const char* input, CObjectId user);
    bool Use(int input, CObjectId user);
    // What a click does: a user who has the key unlocks it, and then it takes its first usable input.
    void Interact(CObjectId user);
    bool HasKey(CGameObject* user) const;
    // The tags of the inputs that are usable now, one with each call.
    const char* GetUse(int restart);
    // The tags of the states. They are empty without a machine.
    const char* GetState() const;
    const char* GetPreviousState() const;
    bool IsOpen() const;
    bool IsIndestructible() const;
    bool IsAreaTransition() const;
    // Whether `other` stands in one of the placeable's triggers.
    bool SameCombatArea(CObjectId other) const;
    // The spell's projectile starts at the point.
    void CastSpell(int spell, const Vector& point, CObjectId target, int effectRow, int effectValue);

    // A placeable such as a winch takes the player's input when he uses it. Null while none has it.
    static CArtPlaceable* GetInputHolder();
    static void RelinquishInput();
    // Takes the records of the exploration actions.
    void HandleInputEvent(CActionTrigger* actions);

    // --- Selection (CArtPlaceable_Marks.cpp).

    void Hilite() override;
    void Unhilite() override;
    // Shows the mark of a placeable that is in reach, or that of one which isn't.
    void LabelCanActivate(int inReach);

    int m_nState = 0;
    int m_nPreviousState = 0;
    int m_nLocked = 0;
    int m_nKeyName = CGameObject_Inventory::NoItem; // the item that unlocks it
    int m_nGold = 0;
    int m_nHitPoints = 0;
    int m_nMaxHitPoints = 0;
    int m_nTransparent = 1;           // It may fade when it stands between the camera and a fighter.
    bool m_bTransparencyMark = false; // It stands there now.
    float m_fStoredAlpha = 1;         // without the mark; a script may have faded it
    bool m_bHilited = false;
    CObjectId m_oidOwner;
    CObjectId m_oidLastUser;
    CObjectId m_oidLastLocker;
    CObjectId m_oidLastUnlocker;
    CObjectId m_oidLastDisarmer;
    CObjectId m_oidEntering;
    CTriggerList m_triggerList;

private:
    static constexpr uint32_t NoMark = 0xFFFFFFFF;

    const CResPlaceable& Template() const;
    void PlaceBody();
    bool BlocksCell(const CGrid& grid, int cell) const;
    void FreeCells(CGrid& grid);
    bool HoldsFast(const Vector& point) const;
    void PlayStateAnimation(const CExoString& transition);
    void OnScriptEvent(const CScriptEvent& event, CObjectId caller) override;
    void AnswerPlayer(CObjectId player);
    void RemoveMarks();
    void OnHit(CObjectId attacker);
    void GiveContents(CObjectId user);
    void GiveSilver(CPlayerCreature& player);

    CGameObject_Positional m_cPositional;
    CGameObject_Inventory m_cInventory;
    CGameObject_AI m_cAI;
    CGameObject_Effects m_cEffects;
    CGameObject_VisualEffects m_cVisualEffects;
    CGameObject_SoundSource m_cSoundSource;

    std::unique_ptr<CAnimBase> m_pAnimBase;
    std::unique_ptr<CCdTree> m_pCdTree;
    CCollisionMesh m_walkMesh;
    Vector m_vBodyOrientation{};
    bool m_bWaitsForScene = false; // It holds the player, who is put beside it as the scene ends.
    bool m_bPatchesGrid = false;
    // Each with the cost that it had before. A cell that several placeables cover is in the list of one of them.
    std::vector<std::pair<int, uint8_t>> m_patchedCells;
    int m_nUseWalk = -1;
    uint32_t m_nFarMark = NoMark;
    uint32_t m_nNearMark = NoMark;
};
