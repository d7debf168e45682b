#include "engine/shading/VertexDeclarations.h"

#include <algorithm>

namespace {

constexpr D3DVERTEXELEMENT9 End = D3DDECL_END();

void AssignOffsets(D3DVERTEXELEMENT9* declaration) {
    // By D3DDECLTYPE.
    constexpr WORD sizes[] = {4, 8, 12, 16, 4, 4, 4, 8, 4, 4, 8, 4, 8, 4, 4, 4, 8};
    WORD offsets[ModelStreamCount] = {};
    for (D3DVERTEXELEMENT9* element = declaration; element->Stream != End.Stream; ++element) {
        element->Offset = offsets[element->Stream];
        offsets[element->Stream] += sizes[element->Type];
    }
}

} // namespace

void AdjustDeclaration(D3DVERTEXELEMENT9* declaration) {
    for (D3DVERTEXELEMENT9* element = declaration; element->Stream != End.Stream; ++element) {
        if (element->Usage == D3DDECLUSAGE_BLENDINDICES)
            element->Type = HasByteBoneIndices() ? D3DDECLTYPE_UBYTE4 : D3DDECLTYPE_SHORT4;
        else if (element->Usage == D3DDECLUSAGE_BLENDWEIGHT)
            element->Type = HasShortBoneWeights() ? D3DDECLTYPE_SHORT4N : D3DDECLTYPE_FLOAT4;
        else if (element->Usage == D3DDECLUSAGE_TANGENT)
            element->Type = HasShortTangents() ? D3DDECLTYPE_SHORT4N : D3DDECLTYPE_FLOAT3;
    }
    AssignOffsets(declaration);
}

VertexDeclarationElements MakeDeclaration(std::initializer_list<D3DVERTEXELEMENT9> elements) {
    VertexDeclarationElements declaration;
    declaration.fill(End);
    std::ranges::copy(elements, declaration.begin());
    AssignOffsets(declaration.data());
    return declaration;
}
