#pragma once

// The aspect that holds an object's running visual effects. Creatures and placeables carry them on the nodes
// of their models, and an area has them stand at its points.
//
// An effect is asked for by its id in the table of visual effects. It deletes itself when it is over, and
// none is saved. Durations are milliseconds. A lasting effect with the duration 0 runs until it is destroyed
// as often as it was created.

#include "core/base/CExoString.h"
#include "core/math/Vector.h"
#include "game/effects/visual/EffectLodability.h"
#include "game/world/CObjectId.h"

#include <memory>
#include <vector>

class CGameObject;
class CResGFF;
class CVisualEffect;
enum class HardCodedEffect : uint8_t;
struct CResStruct;

class CGameObject_VisualEffects {
public:
    static constexpr bool Instant = true;
    static constexpr bool Lasting = false;
    // The marks on the player's target in a fight, and on whom he has selected outside.
    static constexpr uint16_t TargetMark = 8009, SelectionMark = 8016;

    CGameObject_VisualEffects();
    ~CGameObject_VisualEffects();

    int Load(CResGFF*, CResStruct*) { return 1; }
    int Save(CResGFF*, CResStruct*) const { return 1; }

    // The effect hangs on the carrier's node. A beam reaches there from the source's node. False on an area.
    // The angle and the offset have no effect on an object.
    bool Create(uint16_t id, bool instant, EffectLodability lodability, uint32_t duration = 0, int angle = 0,
                CObjectId source = {}, const CExoString& sourceNode = "Root",
                const CExoString& carrierNode = "Root", const Vector& offset = {});
    // The angle is in degrees, about the vertical. False on anything but an area, or without a model to show.
    bool CreateInArea(uint16_t id, bool instant, EffectLodability lodability, const Vector& position,
                      uint32_t duration = 0, int angle = 0);
    // Each takes a row of its own table, and gives true.
    bool CreatePixelFlare(int row);
    bool CreateAmpEffect(int row);

    // Lets the oldest running effect of that id come to its end. False when there is none.
    bool Destroy(uint16_t id);
    // An effect that is coming to its end counts too.
    bool HasVisualEffectApplied(uint32_t id) const;
    void UpdateVisualEffectsList();
    void KillAllVisualEffects();

    CGameObject* m_pObject = nullptr; // set by CGameObject::SetParents

private:
    bool Reapply(uint16_t id, const CExoString& carrierNode, uint32_t duration);
    void Begin(std::unique_ptr<CVisualEffect> effect);
    // Of the effects that compete for one kind of look, only the foremost is attached.
    void ActivateHardCodedVisualWithHighestPriority(HardCodedEffect kind);
    void DetachVisualEffectsMatchingHardCodedClass(const CVisualEffect& effect);

    std::vector<std::unique_ptr<CVisualEffect>> m_lstVisualEffects; // the oldest first
};
