#pragma once

// Chooses the place, facing, picture and size of the blades on one face, one blade after the other.
//
// It seeds the shared random generator and draws from it in a fixed order, so nothing else may draw while a
// face is planted.

#include "engine/scene/grass/CZypGrassInfo.h"
#include "engine/scene/grass/CZypTriangleBin.h"

struct Blade {
    Vector foot;
    Vector barycentrics; // The foot's weights of the face's corners.
    Quaternion facing;
    TexCoord picture; // The first corner of its quarter of the atlas.
    float size;
};

class BladePlanter {
public:
    BladePlanter(const CZypTriangleListElem& face, const CZypGrassInfo& kind);

    Blade Next();

private:
    bool JoinsClump() const;
    void PlaceAnywhere(Blade& blade);
    void PlaceInClump(Blade& blade) const;
    TexCoord ChoosePicture() const;

    const CZypTriangleListElem& m_face;
    const CZypGrassInfo& m_kind;
    Vector m_normal;
    Vector m_clumpCentre{};
    int m_planted = 0;
};
