/*
 * Fills the small kinds of node from their records and checks animation keys. The readers take
 * fields one after another in the order of the record, with Skip for bytes that are not kept, so a
 * read that is moved or left out shifts those that follow it. Capsules and lozenges begin with the
 * fields of the plain collision volume. An animation node first gets its controllers and the two
 * key arrays they point into, and CheckKeys then turns down a controller that reaches outside
 * them.
 */
#include "engine/models/binary/PointerMap.h"

namespace {

constexpr size_t ControllerSize = 16;
constexpr size_t ChunkNameSize = 16;

// The table decides which members are read and in what order, so it has to match the record. An
// entry that names neither a number nor a vector reads nothing.
void ReadEmitterValues(StoredRecord& in, EmitterValues& values) {
    for (const EmitterValueField& field : EmitterValueFields()) {
        if (field.number)
            in.Read(values.*field.number);
        else if (field.vector)
            in.Read(values.*field.vector);
    }
    in.Read(values.detonate);
    in.Skip(3);
}

void ReadController(StoredRecord& in, GenericController& controller) {
    // Nothing resolves the target here: the stored number is kept, with UnresolvedMark set on top.
    controller.m_target = in.Get<uint32_t>() | GenericController::UnresolvedMark;
    // The stored offset is translated instead of copied, since native objects are laid out
    // differently from 32-bit records.
    controller.m_base = GetDefaultOffset64(in.Get<int16_t>());
    in.Read(controller.m_keyCount, controller.m_firstTime, controller.m_firstValue, controller.m_type);
    in.Skip(3);
}

// Bit for bit, because a slot may hold a packed rotation.
template <class T>
void CopyKeys(ModelImage& image, StoredRecord::Place place, TightList<T>& keys) {
    const ModelImage::Bytes bytes = image.Array(place.offset, place.count, sizeof(T));
    keys.allocate(static_cast<int>(bytes.size() / sizeof(T)));
    std::ranges::copy(bytes, reinterpret_cast<std::byte*>(keys.items));
}

// In these kinds a slot holds a bit pattern, not a number to calculate with.
bool IsPacked(KeyKind kind) {
    return kind == KeyKind::Quaternion32Bit || kind == KeyKind::Quaternion64Bit;
}

} // namespace

void PointerMap::ReadFields(StoredRecord& in, MdlNodeLight& light) {
    in.Read(light.flareradius);
    in.Skip(StoredRecord::ListSize); // The loaded textures.
    in.Read(light.flaresizes, light.flarepositions, light.flarecolorshifts, light.texturenames);
    in.Read(light.lightpriority, light.ambientonly, light.nAffectType, light.shadow, light.flarehitcheck,
            light.fadingLight, light.nSceneAmbientOnly);
    in.Read(light.color, light.shadowcolor, light.rimlightColor, light.radius, light.shadowradius,
            light.verticaldisplacement, light.multiplier);
    in.Read(light.shadowfadestart, light.shadowfadeend, light.shadowalpha);
}

void PointerMap::ReadFields(StoredRecord& in, MdlNodeEmitter& emitter) {
    in.Read(emitter.deadspace, emitter.blastRadius, emitter.blastLength, emitter.numBranches,
            emitter.controlptsmoothing, emitter.xgrid, emitter.ygrid, emitter.spawntype);
    in.Read(emitter.update, emitter.render, emitter.blend, emitter.texture);
    emitter.chunkName = in.Name(ChunkNameSize);
    in.Read(emitter.twosidedtex, emitter.loop, emitter.renderorder, emitter.m_bFrameBlending);
    in.Skip(1);
    in.Read(emitter.nDetonateCode, emitter.fInitialRandomRotation);
    // The block of values lies inside the record, with batchpositions and m_flags behind it, so
    // ReadEmitterValues must use up its exact size.
    ReadEmitterValues(in, emitter.m_values);
    in.Read(emitter.batchpositions, emitter.m_flags);
}

void PointerMap::ReadFields(StoredRecord& in, MdlNodeReference& reference) {
    in.Read(reference.refModel, reference.reattachable, reference.m_sStartAnimation, reference.m_fRandomSpeed,
            reference.m_fRandomStartTime, reference.m_fScale, reference.m_sLightmapPrefix);
}

void PointerMap::ReadFields(StoredRecord& in, MdlNodeGob& gob) {
    in.Read(gob.m_bMoveGob, gob.m_bBillBoardGob);
    in.Skip(2);
    in.Read(gob.m_vBillBoardAxis, gob.m_fFrictionMultiplier, gob.m_fAccuracyMultiplier,
            gob.m_fGravityMultiplier);
}

// Also reads the first part of capsules and lozenges, so it has to stop exactly where their
// further points begin; the closing Skip sees to that.
void PointerMap::ReadFields(StoredRecord& in, MdlNodeCollision& volume) {
    in.Read(volume.m_vPointA, volume.m_fRadius, volume.m_fClothRadius, volume.collidewithroomsonly,
            volume.blocklensflares);
    in.Skip(2);
}

void PointerMap::ReadFields(StoredRecord& in, MdlNodeCollisionCapsule& capsule) {
    ReadFields(in, static_cast<MdlNodeCollision&>(capsule));
    in.Read(capsule.m_vPointB);
}

void PointerMap::ReadFields(StoredRecord& in, MdlNodeCollisionLozenge& lozenge) {
    ReadFields(in, static_cast<MdlNodeCollision&>(lozenge));
    in.Read(lozenge.m_vPointB, lozenge.m_vPointC);
}

void PointerMap::ReadFields(StoredRecord& in, MdlNodeDanglyBone& bone) {
    in.Read(bone.m_fLength, bone.m_fMass, bone.m_fRadius, bone.m_fDampening, bone.m_fConstraintAngle,
            bone.m_constraintSine, bone.m_fDampeningVariance, bone.m_inverseMass, bone.m_bLocalCollisions);
    in.Skip(3);
    in.Read(bone.m_vLocalGravity, bone.m_vGlobalGravity);
    ReadColliders(in, bone.m_lCollisionVolumes);
}

// Shared by dangly bones and cloths. Just the name is read, and the node it names isn't looked up
// here.
void PointerMap::ReadColliders(StoredRecord& in, List<tmpCollider>& colliders) {
    in.ReadList(colliders, StoredRecord::NameSize,
                [](StoredRecord& stored, tmpCollider& collider) { stored.Read(collider.name); });
}

void PointerMap::ReadFields(StoredRecord& in, MdlNodeAnim& node) {
    in.Read(node.m_drivenTypeId);
    in.ReadList(node.m_controllers, ControllerSize, ReadController);
    CopyKeys(m_image, in.ArrayPlace(), node.m_keyTimes);
    CopyKeys(m_image, in.ArrayPlace(), node.m_keyValues);
    in.Read(node.visemeindex);
    // The check needs the final lengths of both key arrays, so it can't run earlier.
    CheckKeys(node);
}

void PointerMap::CheckKeys(MdlNodeAnim& node) {
    // Controllers without keys are moved behind the others, which keep their order, and the count
    // is then cut to leave them out.
    const auto keyless = std::ranges::remove(node.m_controllers, 0, &GenericController::m_keyCount);
    node.m_controllers.count -= static_cast<int>(keyless.size());

    for (const GenericController& controller : node.m_controllers) {
        // A controller with 5 keys of 3 slots each, m_firstTime 2 and m_firstValue 10 needs at
        // least 7 times and 25 values.
        const int slots = controller.m_keyCount * controller.SlotsPerKey();
        const bool inside = controller.m_firstTime + controller.m_keyCount <= node.m_keyTimes.count &&
                            controller.m_firstValue + slots <= node.m_keyValues.count;
        // The range must be proved before the span below is made over it. Controllers may share
        // values, so the work isn't bounded by the length of the array; the slots are therefore
        // put to Spend, and a refusal ends the check.
        if (!m_image.Require(inside, "A controller lacks some of its keys.") || !m_image.Spend(slots))
            return;
        // A packed rotation may look like a NaN when taken for a float: a slot of 0x7FC00001 would
        // be turned into 0 and the rotation lost.
        if (!IsPacked(controller.Kind()))
            for (float& value : std::span(node.m_keyValues.items + controller.m_firstValue, slots))
                value = FiniteOrZero(value);
    }
}
