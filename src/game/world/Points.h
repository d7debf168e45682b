#pragma once

#include "game/world/SavedFields.h"
#include "game/world/ground/WalkMeshFile.h"

// A list of structs with the fields X, Y and Z. A point that lies outside the world is left out.
inline std::vector<Vector> ReadPoints(const SavedFields& fields, GffLabel list) {
    std::vector<Vector> points;
    for (const SavedFields& entry : fields.GetList(list))
        if (const Vector point{entry.Value<float>("X"), entry.Value<float>("Y"), entry.Value<float>("Z")};
            IsInWorld(point))
            points.push_back(point);
    return points;
}
