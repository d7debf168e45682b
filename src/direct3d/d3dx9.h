/*
 * Gives callers matrix types that extend Direct3D's own structs, functions that fill, filter and
 * save surfaces, and interfaces for shader data. Objects such as buffers, matrix stacks and
 * constant tables derive from IUnknown and are counted by reference. Constants appear in two
 * forms: the D3DXSHADER records describe them as they lie in the byte code, with offsets, and the
 * DESC structs present them to callers, with pointers and enumerations.
 */
#pragma once

// D3DX, the helpers that come with Direct3D 9: matrices, loading and saving of surfaces, shader byte code and
// its table of constants.

#include "direct3d/d3d9.h"

// The literal is too large for a signed 32-bit number, hence the cast. The result is negative, so
// FAILED recognises it. D3DXDeclaratorFromFVF returns it for a declaration with too many elements.
inline constexpr HRESULT D3DXERR_INVALIDMESH = static_cast<HRESULT>(0x88760B55);

// D3DXFilterTexture takes this as level 0.
inline constexpr UINT D3DX_DEFAULT = 0xFFFFFFFF;

// The filters are numbers, not bits: D3DX_FILTER_NONE | D3DX_FILTER_POINT would be 3, which is
// D3DX_FILTER_LINEAR. PLXScaleImage_8BitCmp compares the whole value.
inline constexpr DWORD D3DX_FILTER_NONE = 1;
inline constexpr DWORD D3DX_FILTER_POINT = 2;
inline constexpr DWORD D3DX_FILTER_LINEAR = 3;
inline constexpr DWORD D3DX_FILTER_TRIANGLE = 4;
inline constexpr DWORD D3DX_FILTER_BOX = 5;

// Vectors and matrices. Vectors are rows and stand on the left of the matrix.

inline constexpr float D3DX_PI = 3.14159265358979323846F;

// Adds no data to D3DVECTOR, so a pointer to it serves wherever Direct3D wants its own type.
struct D3DXVECTOR3 : D3DVECTOR {
    // Leaves the components unset unless the vector is value-initialised with empty braces.
    D3DXVECTOR3() = default;
    constexpr D3DXVECTOR3(float x, float y, float z)
        : D3DVECTOR{x, y, z} {}
};

// Stands alone, without a Direct3D base or constructors, and is filled with braces.
struct D3DXVECTOR4 {
    float x;
    float y;
    float z;
    float w;
};

// Has the 16 floats of D3DMATRIX and nothing else, so arrays of either type have the same layout.
struct D3DXMATRIX : D3DMATRIX {
    // Leaves the elements unset, so a matrix declared this way must be written before it is read.
    D3DXMATRIX() = default;
    // Not explicit, so that a D3DMATRIX can be assigned or passed by value without a cast.
    D3DXMATRIX(const D3DMATRIX& matrix)
        : D3DMATRIX(matrix) {}

    // Counts from 0, while the member names count from 1: (3, 0) is _41. Indices aren't checked
    // and must be below 4.
    float& operator()(UINT row, UINT column) { return m[row][column]; }
    float operator()(UINT row, UINT column) const { return m[row][column]; }
    // Exposes the elements row by row, so element (row, column) is at row * 4 + column. Index 5 is
    // _22.
    operator float*() { return &_11; }
    operator const float*() const { return &_11; }
};

// Each writes its first argument, which may also be an input, and returns it.
D3DXVECTOR3* D3DXVec3Normalize(D3DXVECTOR3* out, const D3DXVECTOR3* vector);
D3DXMATRIX* D3DXMatrixTranspose(D3DXMATRIX* out, const D3DXMATRIX* matrix);
// As vectors stand on the left, the product a * b applies a first and b second. Swapping the
// arguments changes the result.
D3DXMATRIX* D3DXMatrixMultiply(D3DXMATRIX* out, const D3DXMATRIX* a, const D3DXMATRIX* b);
D3DXMATRIX* D3DXMatrixScaling(D3DXMATRIX* out, float x, float y, float z);
// With row vectors the offsets belong in the fourth row, _41 to _43.
D3DXMATRIX* D3DXMatrixTranslation(D3DXMATRIX* out, float x, float y, float z);
// Right-handed views look along negative z, but nearest and farthest are given as distances in
// front of the viewer.
D3DXMATRIX* D3DXMatrixOrthoOffCenterRH(D3DXMATRIX* out, float left, float right, float bottom, float top,
                                       float nearest, float farthest);
// The angle is the vertical one, in radians, and aspect is width divided by height.
D3DXMATRIX* D3DXMatrixPerspectiveFovRH(D3DXMATRIX* out, float fieldOfView, float aspect, float nearest,
                                       float farthest);
// Turns the other way than the usual D3DX function of this name: by minus the angle.
D3DXMATRIX* D3DXMatrixRotationAxis(D3DXMATRIX* out, const D3DXVECTOR3* axis, float angle);
// Null when a row is all zeros; the determinant may be null.
D3DXMATRIX* D3DXMatrixInverse(D3DXMATRIX* out, float* determinant, const D3DXMATRIX* matrix);

// Only the top matrix is changed by the operations. Because vectors are rows, the plain forms
// multiply on the right and act after what is already there; the Local forms multiply on the left
// and act before it.
struct ID3DXMatrixStack : IUnknown {
    virtual HRESULT Pop() = 0;
    // Duplicates the top, so that changes made afterwards can be undone by Pop.
    virtual HRESULT Push() = 0;
    virtual HRESULT LoadIdentity() = 0;
    virtual HRESULT LoadMatrix(const D3DXMATRIX* matrix) = 0;
    virtual HRESULT MultMatrix(const D3DXMATRIX* matrix) = 0;
    virtual HRESULT MultMatrixLocal(const D3DXMATRIX* matrix) = 0;
    virtual HRESULT RotateAxis(const D3DXVECTOR3* axis, float angle) = 0;
    virtual HRESULT RotateAxisLocal(const D3DXVECTOR3* axis, float angle) = 0;
    virtual HRESULT RotateYawPitchRoll(float yaw, float pitch, float roll) = 0;
    virtual HRESULT RotateYawPitchRollLocal(float yaw, float pitch, float roll) = 0;
    virtual HRESULT Scale(float x, float y, float z) = 0;
    virtual HRESULT ScaleLocal(float x, float y, float z) = 0;
    virtual HRESULT Translate(float x, float y, float z) = 0;
    virtual HRESULT TranslateLocal(float x, float y, float z) = 0;
    // Gives a pointer into the stack, not a copy. The matrix isn't an object with references, so
    // there is nothing to release.
    virtual D3DXMATRIX* GetTop() = 0;
};
using LPD3DXMATRIXSTACK = ID3DXMatrixStack*;

// The caller owns a reference to the new stack and has to release it.
HRESULT D3DXCreateMatrixStack(DWORD flags, ID3DXMatrixStack** stack);

// Surfaces and textures.

enum D3DXIMAGE_FILEFORMAT : DWORD {
    // D3DXSaveSurfaceToFileA accepts only some of these: BMP, JPG and TGA for 8888, DXT1 and DXT5
    // surfaces, and DDS for DXT1 alone. PNG is refused.
    D3DXIFF_BMP = 0,
    D3DXIFF_JPG = 1,
    D3DXIFF_TGA = 2,
    D3DXIFF_PNG = 3,
    D3DXIFF_DDS = 4,
};

// sourceRect is required, must start at 0, 0 and gives the size of the source; destRect may be
// null for the whole surface. Differing sizes are bridged with the filter.
HRESULT D3DXLoadSurfaceFromMemory(IDirect3DSurface9* destination, const PALETTEENTRY* destPalette,
                                  const RECT* destRect, const void* source, D3DFORMAT sourceFormat,
                                  UINT sourcePitch, const PALETTEENTRY* sourcePalette, const RECT* sourceRect,
                                  DWORD filter, D3DCOLOR colorKey);
// The palettes and the colour key are ignored. Either rectangle may be null for the whole surface.
// Compressing 8888 pixels to DXT needs areas of equal size, and cube texture faces can't be the
// source.
HRESULT D3DXLoadSurfaceFromSurface(IDirect3DSurface9* destination, const PALETTEENTRY* destPalette,
                                   const RECT* destRect, IDirect3DSurface9* source,
                                   const PALETTEENTRY* sourcePalette, const RECT* sourceRect, DWORD filter,
                                   D3DCOLOR colorKey);
// Makes the levels below the given one.
HRESULT D3DXFilterTexture(IDirect3DBaseTexture9* texture, const PALETTEENTRY* palette, UINT sourceLevel,
                          DWORD filter);
// The palette is ignored, and a null rect saves the whole surface. An unsuitable pair of surface
// format and file format gives D3DERR_INVALIDCALL.
HRESULT D3DXSaveSurfaceToFileA(LPCSTR file, D3DXIMAGE_FILEFORMAT format, IDirect3DSurface9* surface,
                               const PALETTEENTRY* palette, const RECT* rect);
// Saves level 0 only, and only of plain textures.
HRESULT D3DXSaveTextureToFileA(LPCSTR file, D3DXIMAGE_FILEFORMAT format, IDirect3DBaseTexture9* texture,
                               const PALETTEENTRY* palette);
// Hands its arguments to the device as they are, so limits and errors are the device's own.
HRESULT D3DXCreateCubeTexture(IDirect3DDevice9* device, UINT size, UINT levels, DWORD usage, D3DFORMAT format,
                              D3DPOOL pool, IDirect3DCubeTexture9** texture);

// Shaders.

struct ID3DXBuffer : IUnknown {
    // The pointer is untyped and the size is in bytes. For an ARB program stored by
    // D3DXAssembleShader, the size includes the terminating zero.
    virtual void* GetBufferPointer() = 0;
    virtual DWORD GetBufferSize() = 0;
};
using LPD3DXBUFFER = ID3DXBuffer*;

// D3DXAssembleShader accepts these but replaces nothing in the text.
struct D3DXMACRO {
    LPCSTR Name;
    LPCSTR Definition;
};
// Declared without a body, so pointers to it can be passed on but nothing can be called through
// them.
struct ID3DXInclude;

// These are single bits and can be combined: debug without optimization is 1 | 4 = 5.
// D3DXAssembleShader ignores them.
inline constexpr DWORD D3DXSHADER_DEBUG = 1;
inline constexpr DWORD D3DXSHADER_SKIPVALIDATION = 2;
inline constexpr DWORD D3DXSHADER_SKIPOPTIMIZATION = 4;

// Only text, length and shader are used. errors isn't written even when given, so the caller's
// pointer keeps its value and should be set to null beforehand. Null text gives
// D3DERR_NOTAVAILABLE.
HRESULT D3DXAssembleShader(LPCSTR text, UINT length, const D3DXMACRO* defines, ID3DXInclude* include,
                           DWORD flags, ID3DXBuffer** shader, ID3DXBuffer** errors);
// S_FALSE when the shader has no comment with the tag. The data begins behind the tag.
HRESULT D3DXFindShaderComment(const DWORD* function, DWORD tag, const void** data, UINT* size);
// Taking the array by reference lets the compiler reject one of another length.
HRESULT D3DXDeclaratorFromFVF(DWORD fvf, D3DVERTEXELEMENT9 (&elements)[MAX_FVF_DECL_SIZE]);

// A handle is a number in its low 32 bits and points to nothing.
using D3DXHANDLE = LPCSTR;

// These numbers also stand in the RegisterSet field of D3DXSHADER_CONSTANTINFO, so they are fixed
// by the byte code and can't be renumbered.
enum D3DXREGISTER_SET : DWORD {
    D3DXRS_BOOL = 0,
    D3DXRS_INT4 = 1,
    D3DXRS_FLOAT4 = 2,
    D3DXRS_SAMPLER = 3,
    D3DXRS_FORCE_DWORD = 0x7FFFFFFF,
};

// Matches the Class field of D3DXSHADER_TYPEINFO. For matrices it tells whether a register holds a
// row or a column, which decides whether data must be transposed before it is uploaded.
enum D3DXPARAMETER_CLASS : DWORD {
    D3DXPC_SCALAR = 0,
    D3DXPC_VECTOR = 1,
    D3DXPC_MATRIX_ROWS = 2,
    D3DXPC_MATRIX_COLUMNS = 3,
    D3DXPC_OBJECT = 4,
    D3DXPC_STRUCT = 5,
    D3DXPC_FORCE_DWORD = 0x7FFFFFFF,
};

// Matches the Type field of D3DXSHADER_TYPEINFO, so order and values have to stay. The last
// enumerator doesn't fit into that 16-bit field and is no type of its own.
enum D3DXPARAMETER_TYPE : DWORD {
    D3DXPT_VOID = 0,
    D3DXPT_BOOL = 1,
    D3DXPT_INT = 2,
    D3DXPT_FLOAT = 3,
    D3DXPT_STRING = 4,
    D3DXPT_TEXTURE = 5,
    D3DXPT_TEXTURE1D = 6,
    D3DXPT_TEXTURE2D = 7,
    D3DXPT_TEXTURE3D = 8,
    D3DXPT_TEXTURECUBE = 9,
    D3DXPT_SAMPLER = 10,
    D3DXPT_SAMPLER1D = 11,
    D3DXPT_SAMPLER2D = 12,
    D3DXPT_SAMPLER3D = 13,
    D3DXPT_SAMPLERCUBE = 14,
    D3DXPT_PIXELSHADER = 15,
    D3DXPT_VERTEXSHADER = 16,
    D3DXPT_PIXELFRAGMENT = 17,
    D3DXPT_VERTEXFRAGMENT = 18,
    D3DXPT_UNSUPPORTED = 19,
    D3DXPT_FORCE_DWORD = 0x7FFFFFFF,
};

// Creator is a string here, whereas the record in the byte code has an offset to it.
struct D3DXCONSTANTTABLE_DESC {
    LPCSTR Creator;
    DWORD Version;
    UINT Constants;
};

// Joins what the byte code spreads over a D3DXSHADER_CONSTANTINFO and its D3DXSHADER_TYPEINFO.
// RegisterIndex and RegisterCount form a range within RegisterSet: index 4 and count 3 cover
// registers 4, 5 and 6.
struct D3DXCONSTANT_DESC {
    LPCSTR Name;
    D3DXREGISTER_SET RegisterSet;
    UINT RegisterIndex;
    UINT RegisterCount;
    D3DXPARAMETER_CLASS Class;
    D3DXPARAMETER_TYPE Type;
    UINT Rows;
    UINT Columns;
    UINT Elements;
    UINT StructMembers;
    UINT Bytes;
    LPCVOID DefaultValue;
};

// The table as it stands in a shader's "CTAB" comment. Offsets count from the start of the first record.
struct D3DXSHADER_CONSTANTTABLE {
    // ConstantInfo is the offset of an array of Constants records. With 20 bytes each, an array at
    // offset 28 has its third record at 28 + 2 * 20 = 68. Creator and Target are offsets of
    // strings.
    DWORD Size;
    DWORD Creator;
    DWORD Version;
    DWORD Constants;
    DWORD ConstantInfo;
    DWORD Flags;
    DWORD Target;
};

// Name, TypeInfo and DefaultValue are offsets, not values. The register fields have 16 bits here
// and are widened in D3DXCONSTANT_DESC.
struct D3DXSHADER_CONSTANTINFO {
    DWORD Name;
    WORD RegisterSet;
    WORD RegisterIndex;
    WORD RegisterCount;
    WORD Reserved;
    DWORD TypeInfo;
    DWORD DefaultValue;
};

// StructMemberInfo is the offset of an array with StructMembers entries, and matters only for
// structs.
struct D3DXSHADER_TYPEINFO {
    WORD Class;
    WORD Type;
    WORD Rows;
    WORD Columns;
    WORD Elements;
    WORD StructMembers;
    DWORD StructMemberInfo;
};

// TypeInfo leads to another D3DXSHADER_TYPEINFO, so structs can contain structs and a reader has
// to follow them recursively.
struct D3DXSHADER_STRUCTMEMBERINFO {
    DWORD Name;
    DWORD TypeInfo;
};
// The records mirror bytes in the shader, so padding or a changed field would shift everything
// read after it. D3DXSHADER_CONSTANTINFO is 4 + 4 * 2 + 2 * 4 = 20 bytes.
static_assert(sizeof(D3DXSHADER_CONSTANTTABLE) == 28 && sizeof(D3DXSHADER_CONSTANTINFO) == 20);
static_assert(sizeof(D3DXSHADER_TYPEINFO) == 16 && sizeof(D3DXSHADER_STRUCTMEMBERINFO) == 8);

// Only tells what a shader's constants are. The setters do nothing: constants reach the device through its
// own methods.
struct ID3DXConstantTable : ID3DXBuffer {
    virtual HRESULT GetDesc(D3DXCONSTANTTABLE_DESC* desc) = 0;
    virtual HRESULT GetConstantDesc(D3DXHANDLE constant, D3DXCONSTANT_DESC* desc, UINT* count) = 0;
    virtual UINT GetSamplerIndex(D3DXHANDLE constant) = 0;
    // Walks the constants by position, from 0 to one less than the Constants field of
    // D3DXCONSTANTTABLE_DESC.
    virtual D3DXHANDLE GetConstant(D3DXHANDLE parent, UINT index) = 0;
    virtual D3DXHANDLE GetConstantByName(D3DXHANDLE parent, LPCSTR name) = 0;
    virtual D3DXHANDLE GetConstantElement(D3DXHANDLE constant, UINT element) = 0;
    virtual HRESULT SetDefaults(IDirect3DDevice9* device) = 0;
    virtual HRESULT SetValue(IDirect3DDevice9* device, D3DXHANDLE constant, LPCVOID data, UINT bytes) = 0;
    virtual HRESULT SetBool(IDirect3DDevice9* device, D3DXHANDLE constant, BOOL value) = 0;
    virtual HRESULT SetBoolArray(IDirect3DDevice9* device, D3DXHANDLE constant, const BOOL* values,
                                 UINT count) = 0;
    virtual HRESULT SetInt(IDirect3DDevice9* device, D3DXHANDLE constant, INT value) = 0;
    virtual HRESULT SetIntArray(IDirect3DDevice9* device, D3DXHANDLE constant, const INT* values,
                                UINT count) = 0;
    virtual HRESULT SetFloat(IDirect3DDevice9* device, D3DXHANDLE constant, float value) = 0;
    virtual HRESULT SetFloatArray(IDirect3DDevice9* device, D3DXHANDLE constant, const float* values,
                                  UINT count) = 0;
    virtual HRESULT SetVector(IDirect3DDevice9* device, D3DXHANDLE constant, const D3DXVECTOR4* vector) = 0;
    virtual HRESULT SetVectorArray(IDirect3DDevice9* device, D3DXHANDLE constant, const D3DXVECTOR4* vectors,
                                   UINT count) = 0;
    virtual HRESULT SetMatrix(IDirect3DDevice9* device, D3DXHANDLE constant, const D3DXMATRIX* matrix) = 0;
    virtual HRESULT SetMatrixArray(IDirect3DDevice9* device, D3DXHANDLE constant, const D3DXMATRIX* matrices,
                                   UINT count) = 0;
    // Takes an array of pointers, so the matrices may lie apart; SetMatrixArray expects them side
    // by side.
    virtual HRESULT SetMatrixPointerArray(IDirect3DDevice9* device, D3DXHANDLE constant,
                                          const D3DXMATRIX** matrices, UINT count) = 0;
    virtual HRESULT SetMatrixTranspose(IDirect3DDevice9* device, D3DXHANDLE constant,
                                       const D3DXMATRIX* matrix) = 0;
    virtual HRESULT SetMatrixTransposeArray(IDirect3DDevice9* device, D3DXHANDLE constant,
                                            const D3DXMATRIX* matrices, UINT count) = 0;
    virtual HRESULT SetMatrixTransposePointerArray(IDirect3DDevice9* device, D3DXHANDLE constant,
                                                   const D3DXMATRIX** matrices, UINT count) = 0;
};

// The table reaches the caller with a reference that has to be released.
HRESULT D3DXGetShaderConstantTable(const DWORD* function, ID3DXConstantTable** table);

// The order of the members in ID3DXConstantTable belongs to this identifier, because callers reach
// the methods by their position in the virtual table.
inline constexpr GUID IID_ID3DXConstantTable{
    0xAB3C758F, 0x093E, 0x4356, {0xB7, 0x62, 0x4D, 0xB1, 0x8F, 0x1B, 0x3A, 0x01}};
