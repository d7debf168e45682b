#pragma once

// One vertex of a mesh that is built from text, and how alike two values must be to be welded.

#include "core/math/Vector.h"

#include <array>
#include <cstdint>

struct SkinVertexWeight;

inline constexpr int TextureSetCount = 4;

struct VertexData {
    // Null stands for what the mesh doesn't have.
    VertexData(const Vector& position, const Vector& normal, const Vector* tex0, const Vector* tex1,
               const Vector* tex2, const Vector* tex3, const Vector* color, const float* alpha);

    bool HasTexCoords(int set) const { return m_presentSets & 1 << set; }

    // Within the tolerances below. An absent set equals one that holds zeros.
    bool operator==(const VertexData& other) const;

    Vector m_position;
    std::array<Vector, TextureSetCount> m_texCoords{};
    Vector m_normal;
    Vector m_color;
    float m_alpha;
    uint8_t m_presentSets = 0;
};

bool PostProcessedVertexPositionsEqual(const Vector& a, const Vector& b);
bool PostProcessedTextureCoordinatesEqual(const Vector& a, const Vector& b);
bool PostProcessedNormalsEqual(const Vector& a, const Vector& b);
bool PostProcessedColorsEqual(const Vector& a, const Vector& b);
bool PostProcessedVertexAlphasEqual(float a, float b);
bool PostProcessedSkinVertexWeightsEqual(const SkinVertexWeight& a, const SkinVertexWeight& b);
