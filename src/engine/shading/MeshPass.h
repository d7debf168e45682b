#pragma once

// What the render paths share: the facts about the mesh that choose a program, and the steps of a draw.

#include "engine/backend/D3DRender.h"
#include "engine/materials/Material.h"
#include "engine/models/MdlNodeTriMesh.h"
#include "engine/objects/PartTriMesh.h"
#include "engine/scene/Scene.h"
#include "engine/shading/PixelEffects.h"
#include "engine/shading/VertexPrograms.h"
#include "engine/textures/CZypTexture.h"

#include <initializer_list>

struct MeshPass {
    enum Skinning { MayBeSkinned, NeverSkinned };

    explicit MeshPass(PartTriMesh* part, Skinning skinning = MayBeSkinned);

    bool Has(VertexComponent component) const { return node.HasComponent(component); }
    CZypTexture* Texture(int slot) const { return material.m_textures[slot]; }
    // Vertex colours take the place of a lightmap.
    CZypTexture* Lightmap() const { return vertexColors ? nullptr : part->m_lightmap; }
    // The material's tint as a factor, less 1.
    Vector TintOffset() const { return 2 * material.Diffuse - Vector{1, 1, 1}; }

    VertexProgram* Choose(VertexProgram* forSkins, VertexProgram* lightMapped, VertexProgram* colored) const {
        return skinned ? forSkins : vertexColors ? colored : lightMapped;
    }

    // Binds the program, and tells the scene of it and of the path.
    void Begin(int path, VertexProgram* program) const;
    // An object loads its own rim light; the geometry of rooms has none.
    void ClearRimWithoutObject() const;
    // A pixel constant that tells how much of a reflection shows, and at which angles.
    void SetFalloffConstant(unsigned reg) const;
    // Draws the mesh with the effect switched on.
    void Draw(PixelEffect effect, CZypTexture* stage0 = nullptr, CZypTexture* stage1 = nullptr,
              CZypTexture* stage2 = nullptr, CZypTexture* stage3 = nullptr) const;

    PartTriMesh* const part;
    const MdlNodeTriMesh& node;
    const CBaseMaterial& material; // The defaults for a mesh that has none.
    const float alpha;
    const bool skinned; // The vertex program has to blend the bones.
    const bool vertexColors;
};

// Vertex programs are on for as long as this lives, and off afterwards.
struct ScopedVertexPrograms {
    ScopedVertexPrograms() { D3DRender::cm_bEnabledVertexProgram = true; }
    ~ScopedVertexPrograms() { D3DRender::cm_bEnabledVertexProgram = false; }
};

// Both are null without a current scene.
CZypTexture* RimLightMap();
LightManager* CurrentLights();

void ForgetRenderPath();
void SetNumbersConstant();
void SetFogConstant();
void SetRimConstants(const Vector& color, const Vector& position, float w);

// These act only while g_LogRenderPaths is set.
void LogRenderPath(const char* name);
void SaveTexturesWhileLogging(std::initializer_list<CZypTexture*> textures);
