#pragma once

// Amp effects recolour the whole picture through a lookup curve for each colour channel.
//
// Rooms, visual effects and scripts push the names of curve files (.amp) onto one stack. The picture always
// shows the newest entry, and unchanged colours while the stack is empty. Main thread only.
//
// A file of 768 or 772 bytes holds the red, green and blue curves. One of 1024 to 1280 bytes starts with a
// master curve, through which the three others are mapped.

#include "core/resources/CResRef.h"

#include <cstdint>
#include <vector>

class CZypScene;

class CAmpEffect {
public:
    static constexpr size_t MaxEntries = 7;

    // Fades to the curves over that many seconds. The scene is that of the active area. 0 without a scene,
    // with a full stack, or when the file can't be used: nothing changes then.
    static int Create(CZypScene* scene, const CResRef& name, float blendTime);
    // Removes the oldest entry of that name.
    static void Remove(CResRef name);
    static void RemoveTop();
    static void ClearAll();

    // Each curve has 256 bytes. 1 when they were filled.
    static int LoadAmpFileToArrays(const CResRef& name, uint8_t* red, uint8_t* green, uint8_t* blue);

private:
    struct Entry {
        CResRef name;
        float blendTime;
    };

    static bool Show(const Entry& entry);

    static inline std::vector<Entry> m_rrEffectStack;
};
