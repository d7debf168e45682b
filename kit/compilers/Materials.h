#pragma once

// NAME.materials: materials by name, for all sources of the game. The lines below a name describe it.
//
//     wet_stone
//         like stone               # begins as a copy of that one; only as the first line
//         path lightmapped         # decal unless it is said; Materials.cpp has the list
//         textures stone moss      # up to four; - leaves a slot empty
//         bump stone_relief
//         environment night_sky
//         blend opaque             # or alpha, or additive; opaque cuts out the texels of low alpha
//         diffuse 0.5 0.5 0.5      # also ambient
//         reflection 0.3           # also falloff, water_alpha, bump_repeat, terrain_repeat
//         opacity 1 0              # the two switches that the render paths read
//         double_sided             # also specular_bump
//         named                    # the game can put it on an object by its name
//
// Each material becomes the resource "<id>.mab", and a named one "<name>.mab" too. Its id follows from its
// name alone, so the compiler of a model needs no table.

#include "kit/baker/Compiler.h"
#include "kit/formats/Material.h"

namespace kit {

// Above 0, and the same for a name in any case.
int32_t MaterialId(std::string_view name);

// The id for a mesh. The baker complains, naming the place, if no source has the material.
int32_t UseMaterial(Job& job, const SourcePlace& namedAt, const std::string& name);

// The materials of all sources, for a compiler that must know more of them than their id.
class MaterialBook {
public:
    explicit MaterialBook(Job& job);
    const Material& Find(const SourcePlace& namedAt, const std::string& name);

private:
    struct Entry {
        SourceLine source;
        std::optional<Material> material{};
        bool beingRead = false;
    };

    std::map<std::string, Entry> m_entries;
};

// What the render path asks of a mesh.
bool NeedsTangents(const Material& material);
bool NeedsLightmap(const Material& material);

} // namespace kit
