// The order of materials by their content.

#include "engine/materials/MaterialLibrary.h"

#include "platform/win32/runtime/Runtime.h"

namespace {

// Comparing instead of subtracting can't overflow, and it serves bool as well, with false below
// true.
template <class T>
int Compare(T a, T b) {
    return (a > b) - (a < b);
}

// Numbers that differ by a ten-thousandth or less are equal.
int Compare(float a, float b) {
    // The difference is measured against the sum, about twice the value, so the factor is the
    // square of half a ten-thousandth. For 1 and 1.00005 the sides are about 2.5e-9 and 1e-8:
    // equal. For 1 and 1.001 the left is 1e-6: different.
    constexpr float tolerance = 2.5e-9f;
    if ((a < 0) == (b < 0) && (a - b) * (a - b) <= (a + b) * (a + b) * tolerance)
        return 0;
    return a - b < 0 ? -1 : 1;
}

int Compare(const Vector& a, const Vector& b) {
    // Vectors are equal when all three components are. Otherwise their lengths decide, not their
    // directions.
    if (!Compare(a.x, b.x) && !Compare(a.y, b.y) && !Compare(a.z, b.z))
        return 0;
    return magnitudesqr(a) < magnitudesqr(b) ? -1 : 1;
}

} // namespace

int DefaultCompareNodeMaterial(const CNodeMaterial* a, const CNodeMaterial* b) {
    const CZypMaterialLibrary* library = CZypMaterialLibrary::MaterialLibraryInstance;
    // As signed numbers, NoId is -1 and comes before id 0. Binarize mode passes over the ids, so
    // that a text material without one can match a numbered material of the same content.
    if (a->m_id != b->m_id && !(library && library->m_binarize))
        return Compare(static_cast<int32_t>(a->m_id), static_cast<int32_t>(b->m_id));
    // The first difference decides, so the sequence of this list is part of the sort order.
    for (const int order :
         {Compare(a->RenderPathID, b->RenderPathID), Compare(a->BumpMapIsSpecular, b->BumpMapIsSpecular),
          Compare(a->CubeMultiplier, b->CubeMultiplier), Compare(a->WaterAlpha, b->WaterAlpha),
          Compare(a->Falloff, b->Falloff), Compare(a->Opacity1, b->Opacity1),
          Compare(a->Opacity2, b->Opacity2), Compare(a->BumpCoordMultiplier, b->BumpCoordMultiplier),
          Compare(a->Diffuse, b->Diffuse), Compare(a->Ambient, b->Ambient),
          Compare(a->DoubleSided, b->DoubleSided),
          Compare(a->TerrainCoordMultiplier, b->TerrainCoordMultiplier)}) {
        if (order)
            return order;
    }
    for (int i = 0; i < CNodeMaterial::NameCount; ++i) {
        // Case doesn't count in names. They are compared instead of the textures, so materials can
        // be ordered before these are loaded.
        if (const int order = _stricmp(a->m_textureNames[i], b->m_textureNames[i]))
            return order;
    }
    return 0;
}
