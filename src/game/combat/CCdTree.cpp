/*
 * Gathers the collision parts of a model into a numbered list and tests such lists against one
 * another. An attack goes to the appendages first, and to the tree's own colliders when no
 * appendage touches anything. Each selected collider is tried against the other tree's own
 * colliders, and the index of each one touched becomes a bit of the result. Building starts by
 * emptying the list, so a failed build leaves nothing from the model before. Attacks leave marks
 * on the colliders that stay until SetIdle is called.
 */
#include "game/combat/CCdTree.h"

#include "core/base/CExoDebug.h"
#include "engine/objects/Gob.h"
#include "engine/objects/PartCollision.h"

#include <algorithm>
#include <string>

namespace {

constexpr unsigned AppendageBits = 0xF0000000;
constexpr int FirstAppendageShift = 30, BitsPerAppendage = 2;
constexpr unsigned OneAppendage = (1u << BitsPerAppendage) - 1;

std::string_view NameOf(const PartCollision* part) {
    return part->Name();
}

} // namespace

CCdTree::CCdTree() = default;
// The header only declares PartCollision, and the unique_ptr needs the full type to delete it, so
// this can't be defaulted there.
CCdTree::~CCdTree() = default;

// Old pointers stay in the array beyond the count, so every reader must stop at m_nColliders.
void CCdTree::ClearColliders() {
    m_nColliders = 0;
    m_pOwnCollider.reset();
}

int CCdTree::Build(Gob* model, std::span<const std::string_view> partNames) {
    ClearColliders();
    if (!model) {
        CExoDebug::Warning(__LINE__, __FILE__,
                           "CCdTree::Build(): pAnimBase->GetModel(CANIMBASE_CREATURE_BODY) == NULL");
        return 0;
    }
    for (const std::string_view name : partNames) {
        PartCollision* collider = FindCollider(model, std::string(name) + "_Collision");
        // A 33rd name fails the whole build instead of being dropped, because a shortened list
        // would lack a limb that masks may name.
        if (!collider || m_nColliders == MaxColliders) {
            ClearColliders();
            return 0;
        }
        m_ppColliders[m_nColliders++] = collider;
    }
    return 1;
}

int CCdTree::BuildUnknown(Gob* model, int sort) {
    ClearColliders();
    if (!model) {
        CExoDebug::Warning(__LINE__, __FILE__, "CCdTree::BuildUnknown(): model == NULL");
        return 0;
    }
    std::vector<PartCollision*> parts(model->m_collisionParts.begin(), model->m_collisionParts.end());
    // This must come before the sort, which calls Name() on each part.
    if (std::ranges::count(parts, nullptr) > 0)
        return 0;
    if (sort)
        std::ranges::stable_sort(parts, {}, NameOf);
    // The cut follows the sort, so the order decides which parts are kept: of 40 sorted parts, the
    // first 32 by name.
    m_nColliders = std::min(parts.size(), m_ppColliders.size());
    std::copy_n(parts.begin(), m_nColliders, m_ppColliders.begin());
    return m_nColliders > 0;
}

int CCdTree::BuildUnknownOnePart(PartCollision* part) {
    ClearColliders();
    if (part)
        m_ppColliders[m_nColliders++] = part;
    return part != nullptr;
}

int CCdTree::BuildUnknownOnePart(std::unique_ptr<PartCollision> part) {
    const int built = BuildUnknownOnePart(part.get());
    // The part is taken over only now because the call above resets m_pOwnCollider. The pointer
    // already in the list stays good, as a move doesn't relocate the part.
    m_pOwnCollider = std::move(part);
    return built;
}

PartCollision* CCdTree::FindCollider(Gob* model, std::string_view name) {
    for (PartCollision* part : model->m_collisionParts)
        if (part && NameOf(part).starts_with(name))
            return part;
    return nullptr;
}

unsigned CCdTree::Attack(CCdTree& other, unsigned mask, float range) {
    if (mask & AppendageBits)
        if (const unsigned hits = AttackWithAppendages(other, mask, range))
            return hits;

    // Bits 28 to 31 were meant for weapons. Left in, they would select the body's colliders with
    // those numbers.
    mask &= ~AppendageBits;
    unsigned hits = 0;
    for (size_t i = 0; i < m_nColliders && mask != 0; ++i, mask >>= 1)
        if (mask & 1) {
            m_ppColliders[i]->AddState(PartCollision::Striking);
            hits |= other.TouchedBy(*m_ppColliders[i], range);
        }
    return hits;
}

unsigned CCdTree::AttackWithAppendages(CCdTree& other, unsigned mask, float range) {
    unsigned hits = 0;
    int shift = FirstAppendageShift;
    // The first appendage reads the mask at shift 30, the second at 28. Mask 0x40000000 gives 1
    // for the first, its collider 0. The loop ends before the shift turns negative, which would be
    // undefined.
    for (size_t i = 0; i < m_lstAppendages.size() && shift >= 0; ++i, shift -= BitsPerAppendage)
        hits |= m_lstAppendages[i]->Attack(other, mask >> shift & OneAppendage, range);
    return hits;
}

unsigned CCdTree::TouchedBy(PartCollision& attacker, float range) {
    unsigned hits = 0;
    for (size_t i = 0; i < m_nColliders; ++i) {
        PartCollision* target = m_ppColliders[i];
        // Only the attacker is thickened by the range. Appendages aren't tried, so a carried
        // weapon can't be struck through its bearer.
        if (attacker.Intersect(target, attacker.GetRadius() + range, target->GetRadius())) {
            target->AddState(PartCollision::Struck);
            hits |= 1u << i;
        }
    }
    return hits;
}

unsigned CCdTree::AttackViciously(CCdTree& other, float range) {
    // A tree without colliders of its own still attacks with its weapons.
    const bool allBits = m_nColliders == 0 || m_nColliders == MaxColliders;
    // Shifting by 32 is undefined, hence the special case for a full tree. Eleven colliders give
    // (1 << 11) - 1 = 0x7FF, which has no appendage bit, so only the body strikes.
    return Attack(other, allBits ? ~0u : (1u << m_nColliders) - 1, range);
}

unsigned CCdTree::AttackSphereViciously(const Vector& centre, float radius) {
    unsigned hits = 0;
    for (size_t i = 0; i < m_nColliders; ++i) {
        m_ppColliders[i]->SetState(PartCollision::Striking);
        if (m_ppColliders[i]->CollideSphere(centre, radius))
            hits |= 1u << i;
    }
    return hits;
}

void CCdTree::SetIdle() {
    for (PartCollision* collider : GetColliders())
        collider->SetState(PartCollision::Idle);
    for (CCdTree* appendage : m_lstAppendages)
        appendage->SetIdle();
}

void CCdTree::SetAppendages(CCdTree* trees, int count) {
    // This also drops the holder given to HoldWeapons, so that function has to be called after
    // this one.
    FreeWeapons();
    AddAppendages(trees, count);
}

void CCdTree::AddAppendages(CCdTree* trees, int count) {
    for (int i = 0; i < count; ++i)
        m_lstAppendages.push_back(&trees[i]);
}

void CCdTree::FreeWeapons() {
    m_lstAppendages.clear();
    m_pWeapons.reset();
}
