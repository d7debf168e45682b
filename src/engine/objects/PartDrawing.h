#pragma once

// What the drawing of all kinds of part shares: switches, statistics and the scaling of the current matrix.

#include <cstdint>

class CBaseMaterial;
class PartTriMesh;

// The walk over a tree of parts goes no deeper than this.
inline int32_t rendermaxdepth = 999999;

inline constexpr int32_t renderskin = 1;
inline constexpr int32_t renderaabb = 0;
inline constexpr int32_t rendercollisionvolumes = 0;

// Meshes with this render path aren't drawn.
inline int32_t g_OmitRenderPath = 0;

// Objects drawn, draws of render paths, faces sent and texture binds since countreset.
inline int32_t countgobs = 0, countparts = 0, countfaces = 0, countbinds = 0;
void countreset();

// Scales the top of the current matrix stack in its own space. A scale of exactly 1 costs nothing.
void ScaleCurrentMatrix(float scale);

// Shows both sides of the faces for its lifetime when the material, which may be null, is double-sided.
class ScopedSidedness {
public:
    explicit ScopedSidedness(const CBaseMaterial* material);
    ~ScopedSidedness();
    ScopedSidedness(const ScopedSidedness&) = delete;
    ScopedSidedness& operator=(const ScopedSidedness&) = delete;

private:
    bool m_doubleSided;
};

// Draws the mesh through the render path with that number. A number without a path draws nothing.
void DrawThroughPath(PartTriMesh* mesh, int32_t path);
