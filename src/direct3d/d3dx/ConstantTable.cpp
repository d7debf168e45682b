/*
 * Finds the constant table that a shader carries in a comment, and answers questions about its
 * constants. PLXCreate has to succeed first: it copies the table, checks it and describes each
 * constant. Names and default values in these descriptions point into the copy, so both must live
 * equally long. Callers get handles, which Find turns back into a constant and an element for the
 * other methods.
 */
#include "direct3d/d3dx/ConstantTable.h"

#include <algorithm>
#include <cstring>
#include <optional>
#include <string_view>

#include "direct3d/shaders/ShaderTokens.h"
#include "platform/ByteReader.h"

namespace {

// Handles are numbers: the constant's index in the lowest 10 bits, its element in the 10 above them.
constexpr uint32_t HandleBits = 0xFFF00000;
constexpr uint32_t FieldBits = 10;
constexpr uint32_t FieldMask = (1u << FieldBits) - 1;
// Stands in the element field when a handle means the constant itself. For constant 2 that handle
// is 0xFFFFFC02, while its element 3 is 0xFFF00C02.
constexpr uint32_t WholeConstant = FieldMask;

D3DXHANDLE MakeHandle(uint32_t index, uint32_t element) {
    // Larger numbers would spill into the neighbouring field and name another constant.
    if (index > FieldMask || element > FieldMask)
        return nullptr;
    return reinterpret_cast<D3DXHANDLE>(uintptr_t{HandleBits | element << FieldBits | index});
}

// The text at the offset, "" when there is none. Null when it doesn't end inside the table.
const char* TextAt(std::span<const BYTE> table, uint32_t offset) {
    if (offset == 0)
        return "";
    if (offset >= table.size() || !std::memchr(&table[offset], 0, table.size() - offset))
        return nullptr;
    return reinterpret_cast<const char*>(&table[offset]);
}

// Reads the constant at the reader's position. Its default value is used only when it lies wholly inside the
// table and is aligned for floats.
bool ReadConstant(std::span<const BYTE> table, ByteReader& in, D3DXCONSTANT_DESC& desc) {
    const auto info = in.Read<D3DXSHADER_CONSTANTINFO>();
    // A second reader, so that the first stays behind this constant, where the next one begins.
    ByteReader typeIn(table.data(), table.size());
    typeIn.Seek(info.TypeInfo);
    const auto type = typeIn.Read<D3DXSHADER_TYPEINFO>();
    const char* name = TextAt(table, info.Name);
    if (!in.Ok() || !typeIn.Ok() || !name)
        return false;

    desc = {.Name = name,
            .RegisterSet = static_cast<D3DXREGISTER_SET>(info.RegisterSet),
            .RegisterIndex = info.RegisterIndex,
            .RegisterCount = info.RegisterCount,
            .Class = static_cast<D3DXPARAMETER_CLASS>(type.Class),
            .Type = static_cast<D3DXPARAMETER_TYPE>(type.Type),
            .Rows = type.Rows,
            .Columns = type.Columns,
            .Elements = type.Elements,
            .StructMembers = type.StructMembers,
            .Bytes = 0,
            .DefaultValue = nullptr};
    // Computed in 64 bits, so that large counts can't wrap and slip through the range check. Two
    // matrices of 4 by 4 take 128 bytes.
    const uint64_t size = uint64_t{type.Rows} * type.Columns * type.Elements * sizeof(float);
    const bool aligned = info.DefaultValue % sizeof(float) == 0;
    // Offset 0 means no default value. A default that can't be used doesn't make the constant
    // fail; it just stays null with 0 bytes.
    if (info.DefaultValue && aligned &&
        ByteReader(table.data(), table.size()).Part(info.DefaultValue, size).Ok()) {
        desc.Bytes = static_cast<UINT>(size);
        desc.DefaultValue = table.data() + info.DefaultValue;
    }
    return true;
}

// Takes "[3]" off the end of a name. False for brackets that hold anything but a number.
bool TakeElement(std::string_view& name, std::optional<uint32_t>& element) {
    const size_t begin = name.find('[');
    if (begin == std::string_view::npos)
        return true;
    const size_t end = name.find(']', begin);
    if (end == std::string_view::npos)
        return false;
    element = 0;
    for (const char digit : name.substr(begin + 1, end - begin - 1)) {
        if (digit < '0' || digit > '9')
            return false;
        // The cap prevents an overflow with long numbers. GetConstantElement refuses the capped
        // value, so it never passes for a real element.
        element = std::min(*element * 10 + (digit - '0'), WholeConstant);
    }
    name = name.substr(0, begin);
    return true;
}

} // namespace

HRESULT ID3DXConstantTable_Mac::PLXCreate(const DWORD* byteCode) {
    const auto comment = FindShaderComment(MeasureShader(byteCode), CommentCTAB);
    if (!comment || comment->empty())
        return D3DERR_NOTFOUND;
    const auto* bytes = reinterpret_cast<const BYTE*>(comment->data());
    // A copy, so the table doesn't depend on the caller's byte code.
    std::vector<BYTE> table(bytes, bytes + comment->size_bytes());

    ByteReader in(table.data(), table.size());
    const auto header = in.Read<D3DXSHADER_CONSTANTTABLE>();
    const char* creator = TextAt(table, header.Creator);
    in.Seek(header.ConstantInfo);
    // Checks the count against the bytes left before memory is allocated for it. Dividing avoids
    // the overflow that multiplying the count could cause.
    if (!in.Ok() || !creator || header.Constants > in.Left() / sizeof(D3DXSHADER_CONSTANTINFO))
        return D3DERR_INVALIDCALL;
    std::vector<D3DXCONSTANT_DESC> constants(header.Constants);
    for (auto& constant : constants)
        if (!ReadConstant(table, in, constant))
            return D3DERR_INVALIDCALL;

    // Members change only after everything has been read, so a failure leaves them as they were.
    // Moving a vector keeps its memory, and the pointers in the descriptions stay valid; copying
    // would leave them dangling.
    m_table = std::move(table);
    m_desc = {creator, header.Version, header.Constants};
    m_constants = std::move(constants);
    return S_OK;
}

HRESULT ID3DXConstantTable_Mac::QueryInterface(REFIID iid, void** out) {
    if (iid != IID_IUnknown && iid != IID_ID3DXConstantTable)
        return E_NOINTERFACE;
    AddRef();
    *out = static_cast<ID3DXConstantTable*>(this);
    return S_OK;
}

HRESULT ID3DXConstantTable_Mac::GetDesc(D3DXCONSTANTTABLE_DESC* desc) {
    // Empty until PLXCreate has succeeded.
    if (m_table.empty())
        return D3DERR_INVALIDCALL;
    *desc = m_desc;
    return S_OK;
}

const D3DXCONSTANT_DESC* ID3DXConstantTable_Mac::Find(D3DXHANDLE constant, uint32_t& element) const {
    const auto handle = static_cast<uint32_t>(reinterpret_cast<uintptr_t>(constant));
    const uint32_t index = handle & FieldMask;
    element = handle >> FieldBits & FieldMask;
    // A handle has all its upper 12 bits set, which rules out null. The element isn't checked
    // here; that is up to the caller.
    return handle >= HandleBits && index < m_constants.size() ? &m_constants[index] : nullptr;
}

HRESULT ID3DXConstantTable_Mac::GetConstantDesc(D3DXHANDLE constant, D3DXCONSTANT_DESC* desc, UINT* count) {
    uint32_t element = 0;
    const auto* found = Find(constant, element);
    // The count must hold at least 1 on entry and is set to 1 on success.
    if (!count || *count == 0 || !found || (element != WholeConstant && element >= found->Elements))
        return D3DERR_INVALIDCALL;
    *desc = *found;
    if (element != WholeConstant) {
        // The registers are shared evenly among the elements. With 8 registers from 4 on and 2
        // elements, element 1 has 4 registers from 8 on. The check above rules out 0 elements, and
        // the count must be divided before the index uses it.
        desc->RegisterCount /= found->Elements;
        desc->RegisterIndex += desc->RegisterCount * element;
        desc->Elements = 1;
    }
    *count = 1;
    return S_OK;
}

UINT ID3DXConstantTable_Mac::GetSamplerIndex(D3DXHANDLE constant) {
    D3DXCONSTANT_DESC desc;
    UINT count = 1;
    // 0 is also a valid sampler register, so the result alone doesn't tell failure from the first
    // sampler.
    if (FAILED(GetConstantDesc(constant, &desc, &count)) || desc.RegisterSet != D3DXRS_SAMPLER)
        return 0;
    return desc.RegisterIndex;
}

D3DXHANDLE ID3DXConstantTable_Mac::GetConstant(D3DXHANDLE parent, UINT index) {
    // Only constants at the top level are found; with a parent the result is null.
    return !parent && index < m_constants.size() ? MakeHandle(index, WholeConstant) : nullptr;
}

D3DXHANDLE ID3DXConstantTable_Mac::GetConstantByName(D3DXHANDLE, LPCSTR text) {
    if (!text)
        return nullptr;
    std::string_view name = text;
    std::optional<uint32_t> element;
    if (!TakeElement(name, element))
        return nullptr;
    for (UINT i = 0; i < m_constants.size(); ++i) {
        if (m_constants[i].Name != name)
            continue;
        const auto constant = GetConstant(nullptr, i);
        // "Lights[2]" is looked up as "Lights", and then its element 2 is taken.
        return element ? GetConstantElement(constant, *element) : constant;
    }
    return nullptr;
}

D3DXHANDLE ID3DXConstantTable_Mac::GetConstantElement(D3DXHANDLE constant, UINT element) {
    uint32_t ignored = 0;
    const auto* found = Find(constant, ignored);
    // An element number equal to WholeConstant would yield a handle to the constant itself.
    if (!found || element >= found->Elements || element >= WholeConstant)
        return nullptr;
    return MakeHandle(static_cast<uint32_t>(found - m_constants.data()), element);
}

HRESULT D3DXGetShaderConstantTable(const DWORD* function, ID3DXConstantTable** table) {
    auto* created = new ID3DXConstantTable_Mac;
    const HRESULT result = created->PLXCreate(function);
    // On failure the new object is released and the caller's pointer stays untouched.
    if (FAILED(result))
        created->Release();
    else
        *table = created;
    return result;
}
