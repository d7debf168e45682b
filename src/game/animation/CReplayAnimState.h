#pragma once

// The running animations of an object's models, as the struct "AnimState" of a save holds them.
//
// An anim base writes the struct. A loaded object keeps this record until its models exist, and then hands it
// to CAnimBase::LoadModelAnimState.

#include "core/math/Quaternion.h"
#include "core/resources/CResRef.h"

#include <memory>
#include <vector>

class CZypObject;
class SavedFields;

class CReplayAnimState {
public:
    struct Run {
        CResRef name;
        float time = 0;
        float speed = 0;
        int32_t flags = 0;
    };

    struct ModelState {
        // The runs in the model's order, and how far they have moved it. Empty for null.
        static ModelState Of(CZypObject* model);

        // The list has this name, and the two offsets have it in front of theirs.
        void Read(SavedFields state, const char* name);
        void Write(SavedFields& state, const char* name) const;

        void Replay(CZypObject& model) const;

        std::vector<Run> runs;
        Vector positionOffset{};
        Quaternion orientationOffset{};
    };

    // Null when the object's struct tells of no animation.
    static std::unique_ptr<CReplayAnimState> Load(const SavedFields& object);

    ModelState base;
    ModelState weapon;
    ModelState head;
};
