// Vertex layouts from their flags, half floats, registers of constants, and names for reports.

#include <cmath>
#include <cstring>
#include <iterator>

#include "direct3d/resources/Formats.h"

namespace {

// Appends elements, one directly after the other.
class LayoutBuilder {
public:
    // Relies on the types FLOAT1 to FLOAT4 being consecutive, so the count must be from 1 to 4.
    // Three floats give FLOAT3 and 12 bytes.
    void AddFloats(int count, D3DDECLUSAGE usage, int index = 0) {
        Add(D3DDECLTYPE_FLOAT1 + count - 1, 4 * count, usage, index);
    }
    void Add(int type, int size, D3DDECLUSAGE usage, int index = 0) {
        // The element starts where the previous one ended, always in stream 0. After a position of
        // three floats the next offset is 12.
        m_elements.push_back({0, static_cast<WORD>(m_offset), static_cast<BYTE>(type), D3DDECLMETHOD_DEFAULT,
                              static_cast<BYTE>(usage), static_cast<BYTE>(index)});
        m_offset += size;
    }
    // Ends the use of the builder, since its elements are moved out.
    std::vector<D3DVERTEXELEMENT9> Finish() {
        m_elements.push_back(D3DDECL_END());
        // A member isn't moved implicitly on return, so without std::move the vector would be
        // copied.
        return std::move(m_elements);
    }

private:
    std::vector<D3DVERTEXELEMENT9> m_elements;
    int m_offset = 0;
};

// The last blend weight of an FVF layout may hold the matrix indices.
void AddBlendData(LayoutBuilder& layout, int betas, DWORD fvf) {
    // Without either flag, all the betas are weights and no indices are added.
    if (!(fvf & (D3DFVF_LASTBETA_UBYTE4 | D3DFVF_LASTBETA_D3DCOLOR))) {
        layout.Add(D3DDECLTYPE_FLOAT1 + betas - 1, 4 * betas, D3DDECLUSAGE_BLENDWEIGHT);
        return;
    }
    // The last beta becomes 4 bytes of indices and the others stay weights. With three betas after
    // a position of 12 bytes, two weights start at 12 and the indices at 20. With one beta there
    // are only indices.
    if (betas >= 2)
        layout.AddFloats(betas - 1, D3DDECLUSAGE_BLENDWEIGHT);
    // UBYTE4 wins if both flags are set.
    layout.Add(fvf & D3DFVF_LASTBETA_UBYTE4 ? D3DDECLTYPE_UBYTE4 : D3DDECLTYPE_D3DCOLOR, 4,
               D3DDECLUSAGE_BLENDINDICES);
}

// Has to come before the other parts, as a vertex starts with its position. Without a known
// position nothing is added, and the next element starts at offset 0.
void AddPosition(LayoutBuilder& layout, DWORD fvf) {
    const DWORD position = fvf & D3DFVF_POSITION_MASK;
    if (position == D3DFVF_XYZRHW) {
        layout.AddFloats(4, D3DDECLUSAGE_POSITIONT);
    } else if (position == D3DFVF_XYZW) {
        layout.AddFloats(4, D3DDECLUSAGE_POSITION);
    } else if (position == D3DFVF_XYZ) {
        layout.AddFloats(3, D3DDECLUSAGE_POSITION);
    } else if (position >= D3DFVF_XYZB1 && position <= D3DFVF_XYZB5) {
        layout.AddFloats(3, D3DDECLUSAGE_POSITION);
        // The codes from XYZB1 to XYZB5 are two apart. XYZB3 is 4 above XYZB1, and 4 / 2 + 1 gives
        // three betas.
        AddBlendData(layout, static_cast<int>(position - D3DFVF_XYZB1) / 2 + 1, fvf);
    }
}

template <typename Vector>
bool CopyAndCompare(Vector* destination, const Vector* source, int count) {
    // Also keeps a negative count from turning into a huge size in the cast below.
    if (count <= 0)
        return false;
    const size_t size = sizeof(Vector) * static_cast<size_t>(count);
    // Compares bits, not numbers: 0.0 and -0.0 count as a change, while a NaN with the same bits
    // doesn't.
    if (std::memcmp(destination, source, size) == 0)
        return false;
    std::memcpy(destination, source, size);
    return true;
}

// Names are found by position, so each array must follow the numbering of its enum without gaps.
// The value 0x7FFFFFFF is the one that the D3DX enums use to force their width.
template <size_t count>
const char* NameOf(const char* const (&names)[count], DWORD value, const char* forced, const char* unknown) {
    if (value < count)
        return names[value];
    return value == 0x7FFFFFFF ? forced : unknown;
}

} // namespace

namespace D3DUtils {

// The flags only tell which parts exist; their order in the vertex is fixed, so the calls below
// mustn't be rearranged. XYZ, DIFFUSE and one set of two coordinates give the offsets 0, 12 and
// 16, then the end marker.
std::vector<D3DVERTEXELEMENT9> ConvertFVFToDeclaration(DWORD fvf) {
    LayoutBuilder layout;
    AddPosition(layout, fvf);
    if (fvf & D3DFVF_NORMAL)
        layout.AddFloats(3, D3DDECLUSAGE_NORMAL);
    if (fvf & D3DFVF_PSIZE)
        layout.AddFloats(1, D3DDECLUSAGE_PSIZE);
    if (fvf & D3DFVF_DIFFUSE)
        layout.Add(D3DDECLTYPE_D3DCOLOR, 4, D3DDECLUSAGE_COLOR, 0);
    if (fvf & D3DFVF_SPECULAR)
        layout.Add(D3DDECLTYPE_D3DCOLOR, 4, D3DDECLUSAGE_COLOR, 1);

    // Two bits for each set of coordinates tell how many floats it has. Above the eighth set there are none.
    constexpr int FloatsByCode[] = {2, 3, 4, 1};
    // The field has four bits, so up to 15 sets can be asked for.
    const int sets = static_cast<int>((fvf & D3DFVF_TEXCOUNT_MASK) >> D3DFVF_TEXCOUNT_SHIFT);
    for (int set = 0; set < sets; ++set) {
        // Set 14 needs a shift by 44, which is undefined for a 32-bit value, hence the wider type.
        // Sets past the eighth read zeros and get two floats. For set 1 the code is in bits 18 and
        // 19, where a 1 means three floats.
        const uint64_t code = uint64_t{fvf} >> (16 + 2 * set) & 3;
        layout.AddFloats(FloatsByCode[code], D3DDECLUSAGE_TEXCOORD, set);
    }
    return layout.Finish();
}

float HalfToFloat(uint16_t half) {
    const int exponent = half >> 10 & 0x1F;
    // The exponent is stored with 15 added, and the leading 1 of the fraction is implied. 0x3E00
    // has exponent 15 and fraction 512, so it gives 1.5 * 2^0 = 1.5. An exponent of 0 gives zero
    // whatever the fraction, and 31 is treated like any other.
    const float magnitude =
        exponent ? std::ldexp(1 + static_cast<float>(half & 0x3FF) / 1024, exponent - 15) : 0.0f;
    // The sign is applied last, so 0x8000 gives -0.0.
    return half & 0x8000 ? -magnitude : magnitude;
}

bool CopyVectorsAndCheckForDiff(D3D_SHADER_VECTOR* destination, const D3D_SHADER_VECTOR* source, int count) {
    return CopyAndCompare(destination, source, count);
}

bool CopyVectorsAndCheckForDiff(D3D_SHADER_VECTOR_INT* destination, const D3D_SHADER_VECTOR_INT* source,
                                int count) {
    return CopyAndCompare(destination, source, count);
}

const char* D3DXREGISTER_SETtoString(D3DXREGISTER_SET set) {
    static constexpr const char* Names[] = {"D3DXRS_BOOL", "D3DXRS_INT4", "D3DXRS_FLOAT4", "D3DXRS_SAMPLER"};
    return NameOf(Names, set, "D3DXRS_FORCE_DWORD", "Unknown D3DXREGISTER_SET");
}

const char* D3DXPARAMETER_CLASStoString(D3DXPARAMETER_CLASS parameterClass) {
    static constexpr const char* Names[] = {"D3DXPC_SCALAR",         "D3DXPC_VECTOR", "D3DXPC_MATRIX_ROWS",
                                            "D3DXPC_MATRIX_COLUMNS", "D3DXPC_OBJECT", "D3DXPC_STRUCT"};
    return NameOf(Names, parameterClass, "D3DXPC_FORCE_DWORD", "Unknown D3DXPARAMETER_CLASS");
}

const char* D3DXPARAMETER_TYPEtoString(D3DXPARAMETER_TYPE type) {
    static constexpr const char* Names[] = {
        "D3DXPT_VOID",           "D3DXPT_BOOL",         "D3DXPT_INT",
        "D3DXPT_FLOAT",          "D3DXPT_STRING",       "D3DXPT_TEXTURE",
        "D3DXPT_TEXTURE1D",      "D3DXPT_TEXTURE2D",    "D3DXPT_TEXTURE3D",
        "D3DXPT_TEXTURECUBE",    "D3DXPT_SAMPLER",      "D3DXPT_SAMPLER1D",
        "D3DXPT_SAMPLER2D",      "D3DXPT_SAMPLER3D",    "D3DXPT_SAMPLERCUBE",
        "D3DXPT_PIXELSHADER",    "D3DXPT_VERTEXSHADER", "D3DXPT_PIXELFRAGMENT",
        "D3DXPT_VERTEXFRAGMENT", "D3DXPT_UNSUPPORTED"};
    return NameOf(Names, type, "D3DXPT_FORCE_DWORD", "Unknown D3DXPARAMETER_TYPE");
}

} // namespace D3DUtils
