/*
 * Offers helpers that build tracks of keys, and writes a model animation into the image. Tracks
 * are first gathered by node, with an entry for each ancestor too; a node's tracks share one array
 * of times and one of slots, into which their controllers point by index. The gathered nodes are
 * then placed as a tree, and the animation's record, whose space was reserved before them, is
 * filled in last.
 */
#include "kit/formats/model/Records.h"

#include <bit>
#include <stdexcept>

namespace kit {

Track VectorTrack(std::string node, std::string attribute,
                  const std::vector<std::pair<float, Vec3>>& vectors) {
    Track track{.node = std::move(node), .attribute = std::move(attribute)};
    for (const auto& [time, v] : vectors)
        track.keys.push_back({time, {v.x, v.y, v.z}});
    return track;
}

Track PositionTrack(std::string node, const std::vector<std::pair<float, Vec3>>& offsets) {
    return VectorTrack(std::move(node), "position", offsets);
}

// The values stand as x, y, z, w, the order that the packing below expects.
Track OrientationTrack(std::string node, const std::vector<std::pair<float, Quat>>& orientations) {
    Track track{.node = std::move(node), .attribute = "orientation"};
    for (const auto& [time, q] : orientations)
        track.keys.push_back({time, {q.x, q.y, q.z, q.w}});
    return track;
}

Track NumberTrack(std::string node, std::string attribute,
                  const std::vector<std::pair<float, float>>& numbers) {
    Track track{.node = std::move(node), .attribute = std::move(attribute)};
    for (const auto& [time, number] : numbers)
        track.keys.push_back({time, {number}});
    return track;
}

} // namespace kit

namespace kit::model {

namespace {

constexpr size_t AnimationRecordSize = 140;
constexpr int32_t DefaultVisemeIndex = 6;

// The last value is a flag that is added to one of the kinds: a vector with bezier keys is 0x12.
enum KeyType : uint8_t {
    FloatKey = 1,
    VectorKey = 2,
    RotationKey = 3,
    Rotation32Key = 4,
    Rotation64Key = 5,
    BezierKeys = 0x10
};
enum RestField : int16_t { NoRestField = -1, RestPosition = 16, RestOrientation = 28 };

struct Attribute {
    NodeType owner; // and every kind that builds on it
    std::string_view keyword;
    uint32_t code;
    size_t width;
};

// A code is unique only within a kind of node: 92 is the shadow colour of a light but the
// self-illumination of a mesh. The lookup therefore has to match the type as well as the keyword.
constexpr Attribute Attributes[] = {
    {NodeType::Dummy, "position", 8, 3},
    {NodeType::Dummy, "orientation", 20, 4},
    {NodeType::Dummy, "scale", 36, 1},
    {NodeType::Light, "color", 68, 3},
    {NodeType::Light, "radius", 80, 1},
    {NodeType::Light, "shadowradius", 88, 1},
    {NodeType::Light, "shadowcolor", 92, 3},
    {NodeType::Light, "verticaldisplacement", 108, 1},
    {NodeType::Light, "multiplier", 144, 1},
    {NodeType::Light, "rimlightColor", 164, 3},
    {NodeType::Mesh, "selfillumcolor", 92, 3},
    {NodeType::Mesh, "alpha", 108, 1},
    {NodeType::Mesh, "m_fTextureWCoord", 116, 1},
    {NodeType::Gob, "m_fAccuracyMultiplier", 84, 1},
};

Attribute FindAttribute(const Track& track, NodeType type) {
    for (const Attribute& attribute : Attributes) {
        // Types are sets of bits, and a node has an attribute if its type includes all bits of the
        // owner.
        const auto owner = static_cast<uint32_t>(attribute.owner);
        if (attribute.keyword == track.attribute && (static_cast<uint32_t>(type) & owner) == owner)
            return attribute;
    }
    // Attributes of emitters are found by a separate lookup, which applies only to the exact type.
    // Names that begin with "color" have three values, all others one.
    if (const auto code = EmitterValueCode(track.attribute); code && type == NodeType::Emitter)
        return {type, track.attribute, *code, track.attribute.starts_with("color") ? 3u : 1u};
    throw std::invalid_argument("node " + track.node + " has no attribute " + track.attribute);
}

// Packing matters only for a width of 4; for numbers and vectors it is ignored.
uint8_t KeyTypeOf(const Track& track, size_t width) {
    const uint8_t kind = width == 1                                 ? FloatKey
                         : width == 3                               ? VectorKey
                         : track.packing == RotationPacking::Bits32 ? Rotation32Key
                         : track.packing == RotationPacking::Bits64 ? Rotation64Key
                                                                    : RotationKey;
    return kind | (track.bezier ? BezierKeys : 0);
}

// The packed forms leave w out and take it as positive. The rotation stands as x, y, z, w.
void AppendPacked(std::vector<uint32_t>& slots, std::span<const float> rotation, RotationPacking packing) {
    const auto steps = [&](int component, double range, uint32_t largest) {
        // A rotation and its negative are the same, so flipping the signs when w is negative makes
        // w positive without changing the result.
        const double value = rotation[3] < 0 ? -rotation[component] : rotation[component];
        // Maps -1 to 1 onto 0 to the range: with 2046, a component of 0 gives 1023. Negative
        // results are raised to 0 before the cast, as they would otherwise wrap round and end up
        // at the largest step.
        return std::min(static_cast<uint32_t>(std::max(std::lround((value + 1) / 2 * range), 0L)), largest);
    };
    if (packing == RotationPacking::Bits32) {
        // The components take 11, 11 and 10 bits, x lowest.
        slots.push_back(steps(0, 2046, 2046) | steps(1, 2046, 2046) << 11 | steps(2, 1022, 1022) << 22);
        return;
    }
    const auto bits = [&](int component, int count) {
        // A component of 1 would reach 1 << count, one bit too many, so it is cut to the largest
        // step that fits.
        return steps(component, 1 << count, (1 << count) - 1);
    };
    const uint32_t x = bits(0, 21), y = bits(1, 21), z = bits(2, 22);
    // The first slot holds the 22 bits of z above the upper 10 of y. The second holds the 21 bits
    // of x below the lower 11 of y; the shift drops the rest of y.
    slots.insert(slots.end(), {z << 10 | y >> 11, x | y << 21});
}

// The controllers of one node and their keys.
struct NodeKeys {
    void Add(const Track& track, NodeType type) {
        const Attribute attribute = FindAttribute(track, type);
        // Equal times are allowed, but a time may not go back.
        if (track.keys.empty() || !std::ranges::is_sorted(track.keys, {}, &TrackKey::time))
            throw std::invalid_argument("a track of node " + track.node + " has no keys in order");

        const RestField rest = !track.fromRest                    ? NoRestField
                               : track.attribute == "position"    ? RestPosition
                               : track.attribute == "orientation" ? RestOrientation
                                                                  : NoRestField;
        // The sizes of both arrays are the places of this track's first time and first slot, so
        // the controller has to be written before its keys are added.
        controllers.U32(attribute.code).U16(rest).U16(track.keys.size()).U16(times.size()).U16(slots.size());
        controllers.U8(KeyTypeOf(track, attribute.width)).Zeros(3);
        ++count;
        for (const TrackKey& key : track.keys)
            AddKey(track, key, attribute.width);
        // Counts and places are written as 16 bits. Testing after each track keeps the places
        // valid for the next one, and a count that was cut ends here in an exception.
        if (times.size() > UINT16_MAX || slots.size() > UINT16_MAX)
            throw std::invalid_argument("node " + track.node + " has too many keys");
    }

    void AddKey(const Track& track, const TrackKey& key, size_t width) {
        // With bezier keys, each key carries three sets of values instead of one, so a vector
        // needs nine.
        if (key.time < 0 || key.time >= 256 || key.values.size() != width * (track.bezier ? 3 : 1))
            throw std::invalid_argument("a key of " + track.attribute + " of node " + track.node +
                                        " doesn't fit");
        // Times are kept in steps of 1/256: 1.5 becomes 384. The limit of 256 keeps them within 16
        // bits.
        times.push_back(static_cast<uint16_t>(key.time * 256));
        if (width == 4 && track.packing != RotationPacking::None) {
            // Each rotation is packed on its own, into one slot or two, where an unpacked one
            // takes four.
            for (size_t first = 0; first < key.values.size(); first += width)
                AppendPacked(slots, std::span(key.values).subspan(first, width), track.packing);
        } else {
            for (const float value : key.values)
                slots.push_back(std::bit_cast<uint32_t>(value));
        }
    }

    Record controllers;
    size_t count = 0;
    std::vector<uint16_t> times;
    std::vector<uint32_t> slots;
    int32_t visemeIndex = DefaultVisemeIndex;
};

// An entry for each animated node and for all its ancestors.
std::map<int, NodeKeys> GatherKeys(const NodeTree& tree, const std::map<int, PendingNode>& modelNodes,
                                   const ModelAnimation& animation) {
    std::map<int, NodeKeys> keys;
    const auto keysOf = [&](int index) -> NodeKeys& {
        // Climbs to the root and adds what is missing; entries that already hold keys are left
        // alone.
        for (int above = index; above >= 0; above = tree[above].parent)
            keys.try_emplace(above);
        return keys[index];
    };
    // The root gets an entry even when there are no tracks, since WriteAnimation asks for the
    // place of node 0.
    keysOf(0);
    for (const Track& track : animation.tracks) {
        const int index = tree.IndexOf(track.node);
        // The type comes from the model's node, because it decides which attributes the track may
        // name. A node without an entry there makes at() throw.
        keysOf(index).Add(track, modelNodes.at(index).type);
    }
    for (const auto& [node, visemeIndex] : animation.visemeIndices)
        keysOf(tree.IndexOf(node)).visemeIndex = visemeIndex;
    return keys;
}

void WriteEvents(Image& image, Record& record, std::vector<AnimationEvent> events) {
    // Events at the same time keep their given order.
    std::ranges::stable_sort(events, {}, &AnimationEvent::time);
    Record keys;
    for (const AnimationEvent& event : events) {
        keys.F32(event.time);
        keys.Name(event.name).U32(event.value);
    }
    Image::List(record, image.Array(keys.Take()), events.size());
}

} // namespace

uint32_t WriteAnimation(Image& image, const NodeTree& tree, const std::map<int, PendingNode>& modelNodes,
                        const ModelAnimation& animation) {
    std::map<int, PendingNode> nodes;
    for (auto& [index, keys] : GatherKeys(tree, modelNodes, animation)) {
        Record fields;
        // The node is filed as Animated below, but its fields begin with the type of the model's
        // node.
        fields.U32(static_cast<uint32_t>(modelNodes.at(index).type));
        Image::List(fields, image.Array(keys.controllers.Take()), keys.count);
        fields.U32(image.Array(keys.times)).U32(keys.times.size());
        fields.U32(image.Array(keys.slots)).U32(keys.slots.size()).U32(keys.visemeIndex);
        nodes[index] = {NodeType::Animated, fields.Take()};
    }

    // The space is reserved first because the nodes are placed with its offset, while the record
    // itself needs the offset of their root.
    const uint32_t offset = image.Reserve(AnimationRecordSize);
    const uint32_t root = PlaceNodes(image, tree, nodes, offset).at(0);
    Record record = TreeRecord(animation.name, AnimationTreeKind, root, nodes.size());
    record.F32(animation.length).F32(animation.transition).U8(animation.movesObject).U8(animation.sensitive);
    record.Name(tree[tree.IndexOf(animation.root)].source->name).U16(0);
    WriteEvents(image, record, animation.events);
    record.U32(0);
    // The record can be placed only now, with the root and the events already in the image.
    image.Place(offset, record.Take());
    return offset;
}

} // namespace kit::model
