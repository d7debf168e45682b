#pragma once

// Items that lie on the ground until a creature walks over them. A pile is no game object: the area keeps a
// list of them (CArea::AddGroundPile).

#include "core/math/Vector.h"
#include "game/world/aspects/CGameObject_Inventory.h"

#include <memory>

class CAnimBase;
class CCreature;
class TableRow;

// The row of the table of power-ups that belongs to such an item.
TableRow PowerUpOfItem(int item);

class CGroundPile {
public:
    enum class Kind : int { Items = 0, PowerUp = 1 };

    CGroundPile();
    ~CGroundPile();

    // Takes all items out of the inventory.
    void Init(CGameObject_Inventory* items, const Vector& position, const Vector& orientation);
    void Init(int item, int count, const Vector& position, const Vector& orientation);
    // Puts the pile into the active area's scene.
    void Activate();
    void Hide();
    void UnHide();
    // False once the pile has gone, and may be deleted.
    bool Update(float seconds);
    // Gives the creature every item, unless it is dead, dying or can't take them.
    void PickUp(CCreature* creature);
    void SetPositionFar(const Vector& position);

    void Save(SavedFields& fields) const;
    void Load(const SavedFields& fields);

    Kind m_eKind = Kind::Items;
    bool m_bAvailable = false; // It can be picked up.
    bool m_bShown = false;
    bool m_bUseableByNPC = false;
    Vector m_vPosition{};
    Vector m_vOrientation{};
    CGameObject_Inventory m_cInventory;

private:
    void Classify();
    float Play(const char* animation, int flags);
    void DriftToPlayer(float seconds);

    std::unique_ptr<CAnimBase> m_pModel;
    float m_fSecondsToBeSeen = 0; // until a power-up can be picked up by the player
    float m_fSecondsLeft = 0;     // until a power-up goes, or until a pile that was picked up has vanished
};
