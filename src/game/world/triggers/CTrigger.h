#pragma once

// An outline on the ground that notices who enters and leaves it. A trigger may also be a combat area, a way
// to another area, or the place where a follower waits during a conversation.

#include "game/ai/CGameObject_AI.h"
#include "game/world/CGameObject.h"
#include "game/world/CTriggerGeometry.h"
#include "game/world/aspects/CGameObject_Positional.h"

class CCombatAreaInfo;
class CRandomRewards;

class CTrigger final : public CGameObject {
public:
    static constexpr int NoMiniGame = -1;

    CTrigger();
    ~CTrigger() override;

    void CreateStaticCResObject() override;
    int Load(CResGFF* file, CResStruct* fields) override;
    int Save(CResGFF* file, CResStruct* fields) override;
    // Whoever stands in a combat area enters it then, and takes part. Other triggers wait for a step.
    int Activate() override;
    void Update() override;
    // The outline moves along.
    void SetPositionFar(const Vector& position, int) override;
    // These show and remove the caption of a transition.
    void Hilite() override;
    void Unhilite() override;

    CTrigger* AsCTrigger() override { return this; }
    CGameObject_Positional* GetCGameObject_Positional() override { return &m_cPositional; }
    CGameObject_AI* GetCGameObject_AI() override { return &m_cAI; }

    const CTriggerGeometry& GetGeometry() const { return m_geometry; }

    // --- Combat areas.

    // Both give null for a trigger that is no combat area.
    CCombatAreaInfo* GetCombatAreaInfo() const { return m_pCombatArea.get(); }
    CRandomRewards* GetRandomRewards() const;
    // Only a participant of the combat area can be refused.
    bool IsEnterable(CObjectId object) const;
    bool IsExitable(CObjectId object) const;

    // --- Transitions.

    bool GetIsAreaTransition() const { return !m_sToArea.IsEmpty(); }
    const CExoLocString* GetTransitionText() const { return &m_transitionText; }
    // Sends the player to the other area, unless a minigame is offered on the way.
    void OnEnterAreaTransition();

    // --- Followers.

    bool GetIsHenchmanData() const { return m_bHenchmanData; }
    // The corner at which a follower waits for the player.
    Vector GetHenchmanTriggerLocation() const;

    CObjectId m_oidLastEntered;
    CObjectId m_oidLastExited;
    CObjectId m_oidLastDisarmer;
    CExoString m_sToArea, m_sToWaypoint;
    int m_nMiniGameGroup = NoMiniGame;
    bool m_bRandomEncounter = false; // Every second time, the transition offers a minigame of that group.

private:
    void OnScriptEvent(const CScriptEvent& event, CObjectId caller) override;
    void OnEntered(CObjectId object);
    void OnJoin(CObjectId object);
    void AdmitThoseInside() const;
    void PlaceOutline();

    CGameObject_Positional m_cPositional;
    CGameObject_AI m_cAI;
    CTriggerGeometry m_geometry;
    std::unique_ptr<CCombatAreaInfo> m_pCombatArea;
    CExoLocString m_transitionText;
    bool m_bHenchmanData = false;
};

// Null for an id that names no living trigger.
CTrigger* FindTrigger(CObjectId id);
// Whether the mover may enter or leave all of these. Triggers that have gone refuse nothing.
bool AllAllow(const std::vector<CObjectId>& triggers, bool (CTrigger::*allows)(CObjectId) const,
              CObjectId mover);
