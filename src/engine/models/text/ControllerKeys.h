#pragma once

// Turns the controller lines of the model text into the controllers, key times and key values of an
// animation's node. Keys that add nothing are dropped, and rotations are packed into 64 bits.

#include "engine/models/Controllers.h"

#include <array>
#include <vector>

// One key of the text. A raw list holds these bytes.
struct ZypGenericKey {
    static constexpr int MaxValues = 12;

    float time = 0;
    std::array<float, MaxValues> values{}; // A rotation stands as x, y, z, w.
    int32_t count = 0;                     // The numbers that were read, the time included.
};
static_assert(sizeof(ZypGenericKey) == 56);

// A time and its values. Four values, or three groups of four, are an axis and an angle in radians.
void Parse(const char* text, ZypGenericKey& key);

// `name` is the line's keyword and `text` the rest of it. A line without keys of a known shape adds nothing,
// and neither does one that would take a node beyond the reach of a controller's 16-bit indices.
void AddGenericControllerSingle(const char* name, const char* text, ControllerStores stores,
                                PartAttribute target, RestValue base);
void AddGenericController(const char* name, char* text, ControllerStores stores, PartAttribute target,
                          RestValue base);
void AddBezierController(const char* name, char* text, ControllerStores stores, PartAttribute target,
                         RestValue base);

// Drop the keys that equal both their neighbours: rotations, and vectors.
void CullUnnecessaryKeys(std::vector<ZypGenericKey>& keys);
void CullUnnecessaryVectorKeys(std::vector<ZypGenericKey>& keys);

// Each key is left with the two values that UncompressQuaternion64Bit takes.
void CompressQuaternionKey64Bit(std::vector<ZypGenericKey>& keys);
