#pragma once

// Room layouts: the models that an area is built from, with their positions.

#include "core/math/Quaternion.h"
#include "core/math/Vector.h"
#include "core/resources/CResHelper.h"

#include <optional>
#include <vector>

class ByteReader;

struct RoomLayout {
    struct Model {
        CResRef name;
        Vector position;
    };
    struct ArtPlaceable {
        CExoString name; // as written
        Vector position;
        Quaternion orientation; // the text gives none
    };

    std::vector<Model> rooms;
    std::vector<Model> tracks;
    std::vector<Model> obstacles;
    std::vector<ArtPlaceable> artPlaceables;
};

// Nothing when one of the four lists is missing or broken.
std::optional<RoomLayout> ReadRoomLayout(ByteReader text);

class CResLYT : public CRes {
public:
    int OnResourceServiced() override { return GetData() != nullptr; }
    const char* GetLYTDataPtr() const { return static_cast<const char*>(GetData()); }
};

class CLYT : public CResHelper<CResLYT, RESTYPE_LYT> {
public:
    ~CLYT() override { UnloadLayout(); }

    // 1 on success, 0 when the resource is missing or bad.
    int LoadLayout(const CExoString& name);
    // Gives the resource back. What was read from it stays.
    void UnloadLayout();
    void ClearParsedData() { m_layout = {}; }

    int GetRoomCount() const { return static_cast<int>(m_layout.rooms.size()); }
    CResRef GetRoomName(int index) const { return m_layout.rooms.at(index).name; }
    Vector GetRoomPosition(int index) const { return m_layout.rooms.at(index).position; }
    const RoomLayout& GetLayout() const { return m_layout; }

private:
    bool m_bLoaded = false;
    RoomLayout m_layout;
};
