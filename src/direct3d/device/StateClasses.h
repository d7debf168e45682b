/*
 * Builds tables, at compile time, that are indexed by the number of a render, sampler or texture
 * stage state and tell which types of state block contain it. The render states are written as
 * runs and spread out into an array, the other two tables are filled directly. The state block
 * walks such a table and asks Covers about its entries. Numbers that nothing here mentions stay
 * StateClass::None and get no record.
 */
#pragma once

// Which states belong to the pixel pipeline and which to the vertex pipeline.

#include <array>

#include "direct3d/resources/Formats.h"

// Bit n tells whether state blocks of type n cover the state. Bit 0 is set for every number that is a state.
enum class StateClass : uint8_t {
    // Has to be 0, because the tables start out zeroed and the numbers left alone must read as
    // None.
    None = 0,
    Neither = 1,
    // D3DSBT_PIXELSTATE is 2 and D3DSBT_VERTEXSTATE is 3, so Pixel is 1 | 4 = 5, Vertex is 1 | 8 =
    // 9 and Both is 13.
    Pixel = 1 | 1 << D3DSBT_PIXELSTATE,
    Vertex = 1 | 1 << D3DSBT_VERTEXSTATE,
    Both = Pixel | Vertex,
};

constexpr bool Covers(D3DSTATEBLOCKTYPE type, StateClass stateClass) {
    // The shift comes before the &. Vertex in a pixel block gives 9 >> 2 = 2, whose lowest bit is
    // 0; in a vertex block it gives 9 >> 3 = 1. D3DSBT_ALL accepts None too, so callers have to
    // rule that out themselves.
    return type == D3DSBT_ALL || (static_cast<int>(stateClass) >> type & 1);
}

// Both ends belong to the run, so a single state is its own first and last.
struct RenderStateRun {
    D3DRENDERSTATETYPE first;
    D3DRENDERSTATETYPE last;
    StateClass stateClass;
};
// The gaps between runs count: 10 to 13, between D3DRS_SHADEMODE and D3DRS_ZWRITEENABLE, stay
// None.
inline constexpr RenderStateRun RenderStateRuns[] = {
    {D3DRS_ZENABLE, D3DRS_SHADEMODE, StateClass::Pixel},
    {D3DRS_ZWRITEENABLE, D3DRS_LASTPIXEL, StateClass::Pixel},
    {D3DRS_SRCBLEND, D3DRS_DESTBLEND, StateClass::Pixel},
    {D3DRS_CULLMODE, D3DRS_CULLMODE, StateClass::Vertex},
    {D3DRS_ZFUNC, D3DRS_ALPHABLENDENABLE, StateClass::Pixel},
    {D3DRS_FOGENABLE, D3DRS_FOGENABLE, StateClass::Neither},
    {D3DRS_SPECULARENABLE, D3DRS_SPECULARENABLE, StateClass::Pixel},
    {D3DRS_FOGCOLOR, D3DRS_FOGTABLEMODE, StateClass::Vertex},
    {D3DRS_FOGSTART, D3DRS_FOGDENSITY, StateClass::Both},
    {D3DRS_RANGEFOGENABLE, D3DRS_RANGEFOGENABLE, StateClass::Vertex},
    {D3DRS_STENCILENABLE, D3DRS_TEXTUREFACTOR, StateClass::Pixel},
    {D3DRS_WRAP0, D3DRS_WRAP7, StateClass::Pixel},
    {D3DRS_CLIPPING, D3DRS_LIGHTING, StateClass::Vertex},
    {D3DRS_AMBIENT, D3DRS_COLORVERTEX, StateClass::Vertex},
    {D3DRS_LOCALVIEWER, D3DRS_LOCALVIEWER, StateClass::Both},
    {D3DRS_NORMALIZENORMALS, D3DRS_NORMALIZENORMALS, StateClass::Neither},
    {D3DRS_DIFFUSEMATERIALSOURCE, D3DRS_EMISSIVEMATERIALSOURCE, StateClass::Both},
    {D3DRS_VERTEXBLEND, D3DRS_CLIPPLANEENABLE, StateClass::Vertex},
    {D3DRS_POINTSIZE, D3DRS_PATCHEDGESTYLE, StateClass::Vertex},
    {D3DRS_POINTSIZE_MAX, D3DRS_INDEXEDVERTEXBLENDENABLE, StateClass::Vertex},
    {D3DRS_COLORWRITEENABLE, D3DRS_COLORWRITEENABLE, StateClass::Pixel},
    {D3DRS_TWEENFACTOR, D3DRS_TWEENFACTOR, StateClass::Vertex},
    {D3DRS_BLENDOP, D3DRS_BLENDOP, StateClass::Pixel},
    {D3DRS_POSITIONDEGREE, D3DRS_NORMALDEGREE, StateClass::Vertex},
    {D3DRS_SCISSORTESTENABLE, D3DRS_ANTIALIASEDLINEENABLE, StateClass::Pixel},
    {D3DRS_MINTESSELLATIONLEVEL, D3DRS_ENABLEADAPTIVETESSELLATION, StateClass::Vertex},
    {D3DRS_TWOSIDEDSTENCILMODE, D3DRS_DEPTHBIAS, StateClass::Pixel},
    {D3DRS_WRAP8, D3DRS_BLENDOPALPHA, StateClass::Pixel},
};

inline constexpr auto RenderStateClasses = [] {
    std::array<StateClass, D3DUtils::RenderStateCount> classes{};
    for (const auto& [first, last, stateClass] : RenderStateRuns) {
        // This runs in a constant expression, so a state beyond the end of the array is a compile
        // error and not a stray write.
        for (DWORD state = first; state <= last; ++state)
            classes[state] = stateClass;
    }
    return classes;
}();

inline constexpr auto SamplerStateClasses = [] {
    std::array<StateClass, D3DUtils::SamplerStateCount> classes{};
    // D3DSAMP_ADDRESSU is 1, so entry 0 stays None.
    for (DWORD state = D3DSAMP_ADDRESSU; state < D3DSAMP_DMAPOFFSET; ++state)
        classes[state] = StateClass::Pixel;
    classes[D3DSAMP_DMAPOFFSET] = StateClass::Vertex;
    return classes;
}();

inline constexpr auto StageStateClasses = [] {
    std::array<StateClass, D3DUtils::StageStateCount> classes{};
    for (DWORD state = D3DTSS_COLOROP; state <= D3DTSS_BUMPENVMAT11; ++state)
        classes[state] = StateClass::Pixel;
    // Listed one by one because a loop from the lowest to the highest would also take in
    // D3DTSS_TEXTURETRANSFORMFLAGS, which is Both, and numbers that aren't states.
    for (const int state :
         {D3DTSS_BUMPENVLSCALE, D3DTSS_BUMPENVLOFFSET, D3DTSS_COLORARG0, D3DTSS_ALPHAARG0, D3DTSS_RESULTARG})
        classes[state] = StateClass::Pixel;
    classes[D3DTSS_TEXCOORDINDEX] = classes[D3DTSS_TEXTURETRANSFORMFLAGS] = StateClass::Both;
    // Neither keeps the state in blocks of type D3DSBT_ALL. None would drop it from those as well.
    classes[D3DTSS_CONSTANT] = StateClass::Neither;
    return classes;
}();
