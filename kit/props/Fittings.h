#pragma once

// What a model holds besides meshes, as statements of the shape language. Each may have `name=`, by which
// animations find it.
//
//     light colour= reach=       lights figures and props while the game runs
//         rim=r,g,b                  the colour that it gives their edges from behind
//         shadow_colour=r,g,b        it casts their shadows
//         priority=5                 of the three lights that reach a figure, low numbers come first
//         ambient=1                  its colour is the light that comes from everywhere
//         fade=0                     it is there in full at once, also in the first picture of an area
//         rooms=1                    it adds to the baked light of rooms too, and comes on without a fade;
//                                    with figures=0, to that alone
//         flare=TEXTURE              with flare_size=1 and flare_reach=40
//     emitter                    sends particles along z; below it stand its fields, by the engine's names:
//         texture spark
//         birthrate 12
//     cloth wind=1               the sheet below it hangs from its highest corners and moves in the wind
//     volume radius=             what a blow can hit, or a projectile hits with: a ball, or with
//                                to=x,y,z a capsule
//     reference MODEL            another model, which plays its animation `default`
//     mark name=                 a point that the game looks for, such as `lookat` in a menu's room

#include "kit/props/Meshes.h"

namespace kit {

// The trait by which a compiler's own statement marks all that stands below it.
constexpr const char* OwnerTrait = "owner";

struct Fitting {
    std::string name;
    NodeContent content;
    Placement placement; // in the space of the whole source
    std::string owner;
    SourcePlace where;

    // As the child of a node that stands at `parentPlacement`.
    ModelNode AsNode(const std::string& parent = {}, const Placement& parentPlacement = {}) const;
};

// The builder then adds to `fittings`, which must live as long as it does.
void AddFittingStatements(Job& job, shapes::Builder& builder, std::vector<Fitting>& fittings);

// From the fields below the statement.
Emitter ReadEmitter(Job& job, shapes::Call& call);

} // namespace kit
