/*
 * Turns one controller line into a controller entry plus a run of key times and values at the ends
 * of a node's stores. The two functions for plain values go through AppendLinear, which drops
 * needless keys and packs rotations; curve keys go straight to Append. A key's count travels with
 * it and decides how many floats are stored, so a step that changes the shape of the values must
 * set the count too. Culling has to precede packing, because a packed key no longer holds a
 * readable quaternion.
 */
#include "engine/models/text/ControllerKeys.h"

#include "engine/models/Model.h"
#include "engine/models/ModelDiagnostics.h"
#include "engine/models/ModelRegistry.h"
#include "engine/resources/Parse.h"

#include <bit>
#include <numbers>

namespace {

using Keys = std::vector<ZypGenericKey>;

constexpr int RotationValues = 4;
constexpr int VectorValues = 3;
constexpr int ValuesPerBezierKey = 3;
constexpr float SmallestChange = 0.0001f;
constexpr float LongestTime = 256;

// The count includes the time, so five numbers make four values. The clamp holds the result
// between 0 and 12 whatever the count says, which keeps later copies inside the key's array.
int ValueCountOf(const ZypGenericKey& key) {
    return std::clamp(key.count, 1, ZypGenericKey::MaxValues + 1) - 1;
}

KeyKind KindOfValue(int numbers) {
    switch (numbers) {
    case 1:
        return KeyKind::Float;
    case VectorValues:
        return KeyKind::Vector;
    case RotationValues:
        return KeyKind::Quaternion;
    default:
        return KeyKind::None;
    }
}

Vector VectorOf(const ZypGenericKey& key) {
    return {key.values[0], key.values[1], key.values[2]};
}

Quaternion RotationOf(const ZypGenericKey& key) {
    return {key.values[3], key.values[0], key.values[1], key.values[2]};
}

// Measures the turn that leads from one key to the other. Past half a turn a full turn is
// subtracted, so a quaternion and its negative count as equal: a step with w = -1 gives 2 pi, then
// 0.
bool SameRotation(const ZypGenericKey& a, const ZypGenericKey& b) {
    constexpr float HalfTurn = std::numbers::pi_v<float>;
    const Quaternion step = RotationOf(b) * -RotationOf(a);
    const auto angle =
        static_cast<float>(2 * std::atan2(double{magnitude({step.x, step.y, step.z})}, double{step.w}));
    return std::abs(angle > HalfTurn ? angle - 2 * HalfTurn : angle) < SmallestChange;
}

bool SameVector(const ZypGenericKey& a, const ZypGenericKey& b) {
    return magnitude(VectorOf(b) - VectorOf(a)) < SmallestChange;
}

// Goes backwards, so that erasing shifts only keys that were already tested. The first and last
// keys stay and keep the time span: of five equal keys, 3, 2 and 1 go. The size check also keeps
// size() - 2 from wrapping round.
void Cull(Keys& keys, bool (*same)(const ZypGenericKey&, const ZypGenericKey&)) {
    if (keys.size() < 3)
        return;
    for (size_t index = keys.size() - 2; index >= 1; --index)
        if (same(keys[index - 1], keys[index]) && same(keys[index], keys[index + 1]))
            keys.erase(keys.begin() + index);
}

uint32_t ToSteps(float component, float range) {
    return static_cast<uint32_t>(
        std::lround(std::fmin(std::fmax((component + 1) * range * 0.5f, 0.f), range)));
}

// Only the low 16 bits of a later time are kept.
uint16_t ToTicks(float seconds) {
    // A float outside the range of int32_t has no defined conversion, hence the limits. The second
    // cast then wraps, for negative times too.
    constexpr float Limit = 1e9f;
    return static_cast<uint16_t>(
        static_cast<int32_t>(std::fmin(std::fmax(seconds * KeyTicksPerSecond, -Limit), Limit)));
}

void RemarkOnLateKeys(const char* name, const Keys& keys) {
    if (std::ranges::none_of(keys, [](const ZypGenericKey& key) { return key.time >= LongestTime; }))
        return;
    const Animation* animation = g_ModelParsingFlags.m_animation;
    const MaxTree* model = g_ModelParsingFlags.m_tree;
    ModelDiagnostic(
        "Controller %s on node %s on animation %s on model %s has key time greater than 256 seconds.\n", name,
        g_ModelParsingFlags.m_nodeName.c_str(), animation ? animation->m_name.c_str() : "",
        model ? model->m_name.c_str() : "");
}

// Needs at least one key, since the first fixes how many values are copied from all. With 5 times
// and 15 values in store, two vector keys take times 5 and 6 and values 15 to 20.
void Append(const char* name, const Keys& keys, uint8_t type, ControllerStores stores, PartAttribute target,
            RestValue base) {
    const int keyCount = static_cast<int>(keys.size()), valuesPerKey = ValueCountOf(keys.front());
    const int firstTime = stores.times.count, firstValue = stores.values.count;
    // These numbers go into 16-bit fields. The test comes before the stores are touched, so a
    // refused line leaves no stray times or values.
    if (std::max({keyCount, firstTime, firstValue}) > UINT16_MAX)
        return;
    RemarkOnLateKeys(name, keys);

    stores.times.allocate(firstTime + keyCount);
    stores.values.allocate(firstValue + keyCount * valuesPerKey);
    for (int index = 0; index < keyCount; ++index) {
        stores.times[firstTime + index] = ToTicks(keys[index].time);
        std::copy_n(keys[index].values.begin(), valuesPerKey,
                    stores.values.begin() + firstValue + index * valuesPerKey);
    }
    stores.controllers.Add({static_cast<uint32_t>(target), base, static_cast<uint16_t>(keyCount),
                            static_cast<uint16_t>(firstTime), static_cast<uint16_t>(firstValue), type});
}

// The first key decides the kind of all.
void AppendLinear(const char* name, Keys keys, ControllerStores stores, PartAttribute target,
                  RestValue base) {
    // The kind is settled before packing, which leaves two values per key, a number that
    // KindOfValue doesn't know.
    KeyKind kind = keys.empty() ? KeyKind::None : KindOfValue(ValueCountOf(keys.front()));
    if (kind == KeyKind::Vector)
        CullUnnecessaryVectorKeys(keys);
    if (kind == KeyKind::Quaternion) {
        CullUnnecessaryKeys(keys);
        CompressQuaternionKey64Bit(keys);
        kind = KeyKind::Quaternion64Bit;
    }
    if (kind != KeyKind::None)
        Append(name, keys, static_cast<uint8_t>(kind), stores, target, base);
}

} // namespace

void Parse(const char* text, ZypGenericKey& key) {
    for (key.count = 0; key.count <= ZypGenericKey::MaxValues; ++key.count) {
        char* end;
        const float number = std::strtof(text, &end);
        // Without a number to read, strtof leaves `end` where it began, and the loop stops with
        // `count` at the numbers read so far.
        if (end == std::exchange(text, end))
            break;
        (key.count == 0 ? key.time : key.values[key.count - 1]) = number;
    }

    const int values = ValueCountOf(key);
    if (values != RotationValues && values != ValuesPerBezierKey * RotationValues)
        return;
    for (int first = 0; first < values; first += RotationValues) {
        float* group = &key.values[first];
        const Quaternion q({group[0], group[1], group[2]}, group[3]);
        std::ranges::copy(std::array{q.x, q.y, q.z, q.w}, group);
    }
}

void AddGenericControllerSingle(const char* name, const char* text, ControllerStores stores,
                                PartAttribute target, RestValue base) {
    ZypGenericKey keyAtStart;
    // The added zero is the key's time, so "1 2 3" becomes one vector key at time 0. Empty text
    // gives a key without values, and nothing is added.
    Parse((std::string("0 ") + text).c_str(), keyAtStart);
    AppendLinear(name, {keyAtStart}, stores, target, base);
}

void AddGenericController(const char* name, char* text, ControllerStores stores, PartAttribute target,
                          RestValue base) {
    Keys keys;
    Parse(text, keys);
    AppendLinear(name, std::move(keys), stores, target, base);
}

void AddBezierController(const char* name, char* text, ControllerStores stores, PartAttribute target,
                         RestValue base) {
    Keys keys;
    Parse(text, keys);
    if (keys.empty())
        return;
    // A curve key holds three groups, so 3, 9 and 12 values mean float, vector and quaternion.
    // These keys aren't culled: the comparisons look at the first group alone.
    const KeyKind kind = KindOfValue(ValueCountOf(keys.front()) / ValuesPerBezierKey);
    Append(name, keys, GenericController::BezierBit | static_cast<uint8_t>(kind), stores, target, base);
}

void CullUnnecessaryKeys(Keys& keys) {
    Cull(keys, SameRotation);
}

void CullUnnecessaryVectorKeys(Keys& keys) {
    Cull(keys, SameVector);
}

// A component of exactly 1 wraps round to -1, which is the same rotation.
void CompressQuaternionKey64Bit(Keys& keys) {
    for (ZypGenericKey& key : keys) {
        // A rotation equals its negative, so the sign is chosen to make w non-negative. That lets
        // w be left out and found again from the unit length.
        const Vector v = RotationOf(key).w < 0 ? -VectorOf(key) : VectorOf(key);
        // Bits 0 to 20 hold x, 21 to 41 y and 42 to 63 z, and the high word goes first. No
        // rotation gives steps of 2^20, 2^20 and 2^21, hence the words 0x80000200 and 0x00100000.
        // They are bit patterns, not usable as numbers.
        const uint32_t x = ToSteps(v.x, 1 << 21), y = ToSteps(v.y, 1 << 21), z = ToSteps(v.z, 1 << 22);
        key.values[0] = std::bit_cast<float>(z << 10 | y >> 11);
        key.values[1] = std::bit_cast<float>(x | y << 21);
        key.count = 3;
    }
}
