#pragma once

// The collision parts of one model that can hit and be hit, numbered so that a mask of 32 bits selects them.
//
// Bits 0 to 27 of an attack mask select the tree's own colliders. The four highest bits go to its appendages,
// the trees of the weapons that it carries: bits 30 and 31 to the first, bits 28 and 29 to the second.
//
// The colliders belong to the model, so the tree is built again whenever the model is replaced. A tree that
// couldn't be built is empty: it hits nothing and can't be hit. The tests allocate nothing.

#include "core/math/Vector.h"

#include <array>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

class Gob;
class PartCollision;

class CCdTree {
public:
    static constexpr int MaxColliders = 32;

    CCdTree();
    virtual ~CCdTree();

    // Each of these replaces the colliders, and answers 1 on success.
    // The parts whose names start with these and "_Collision", in this order. One missing part fails it.
    int Build(Gob* model, std::span<const std::string_view> partNames);
    // The model's first 32 collision parts, in the model's order or sorted by name.
    int BuildUnknown(Gob* model, int sort);
    // One part that the caller made. The second form takes it over.
    int BuildUnknownOnePart(PartCollision* part);
    int BuildUnknownOnePart(std::unique_ptr<PartCollision> part);

    // The first collision part whose name starts with the text, or null. Case matters.
    static PartCollision* FindCollider(Gob* model, std::string_view name);

    std::span<PartCollision* const> GetColliders() const { return {m_ppColliders.data(), m_nColliders}; }

    // The mask of the other tree's colliders that the selected ones touch, when these are thicker by `range`.
    // When a weapon hits, the body isn't tested.
    unsigned Attack(CCdTree& other, unsigned mask, float range);
    // Attacks with every collider.
    unsigned AttackViciously(CCdTree& other, float range);
    // The mask of this tree's own colliders that touch the sphere.
    unsigned AttackSphereViciously(const Vector& centre, float radius);
    // The tests mark colliders as striking or struck. This takes the marks off, also in the appendages.
    virtual void SetIdle();

    // Lets go of the present weapons. The trees stay the caller's, unless it hands them to HoldWeapons.
    void SetAppendages(CCdTree* trees, int count);
    // Keeps whatever owns the appendages and their models alive, together with its other holders.
    void HoldWeapons(std::shared_ptr<const void> weapons) { m_pWeapons = std::move(weapons); }
    void FreeWeapons();

protected:
    void AddAppendages(CCdTree* trees, int count);

private:
    void ClearColliders();
    unsigned AttackWithAppendages(CCdTree& other, unsigned mask, float range);
    unsigned TouchedBy(PartCollision& attacker, float range);

    std::array<PartCollision*, MaxColliders> m_ppColliders{};
    size_t m_nColliders = 0;
    std::unique_ptr<PartCollision> m_pOwnCollider;
    std::vector<CCdTree*> m_lstAppendages;
    std::shared_ptr<const void> m_pWeapons;
};
