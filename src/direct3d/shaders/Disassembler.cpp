/*
 * Turns shader byte code into assembly text. D3DShader_Disassemble measures the code and copies it
 * into the machine's byte order, then hands it item by item to a Listing, which picks a method by
 * the item's opcode and appends to one growing string. Register operands go through
 * D3DShader_DasmOperand, which puts the space before the register itself, so instruction names are
 * appended without one. Comments go on to the listers for constant tables and preshaders, and
 * EndShaderLine closes each item.
 */
#include "direct3d/shaders/Disassembler.h"

#include <bit>

#include "direct3d/d3dx/Buffer.h"
#include "direct3d/shaders/ListingLines.h"
#include "direct3d/shaders/ShaderTables.h"
#include "direct3d/shaders/TextFormat.h"
#include "platform/app/Preferences.h"

namespace {

constexpr char Components[] = "xyzw";

// What stands before a source's register, and behind it.
struct SourceModifier {
    const char* prefix;
    const char* suffix;
    const char* end = ""; // Behind the swizzle.
};
// The modifier number in a source token is the index here, so the rows must keep the order of
// Direct3D's D3DSPSM values. Row 12 with register r0 and swizzle .x gives "-abs(r0.x)", row 3
// gives "-r0_bias.x".
constexpr SourceModifier SourceModifiers[] = {
    {"", ""},      {"-", ""},         {"", "_bias"},      {"-", "_bias"}, {"", "_bx2"},
    {"-", "_bx2"}, {"1-", ""},        {"", "_x2"},        {"-", "_x2"},   {"", "_dz"},
    {"", "_dw"},   {"abs(", "", ")"}, {"-abs(", "", ")"}, {"!", ""},
};

std::string ModifiersOfResult(DWORD token) {
    std::string text;
    const DWORD shift = (token & D3DSP_DSTSHIFT_MASK) >> D3DSP_DSTSHIFT_SHIFT;
    // The shift is one number that picks at most one row, while the result modifiers below are
    // separate bits that can each add a word.
    if (const auto* row = FindShaderWord(sDstShiftDX9, shift))
        text += "_" + std::string(row->name);
    for (const auto& row : sDstModDX9)
        if (token & row.value)
            text += "_" + std::string(row.name);
    return text;
}

// The register that a relative operand adds. Before version 2 there is only one.
std::string AddressText(unsigned version, DWORD addressToken) {
    // Such code has no address token behind the operand, so addressToken must not be looked at
    // here.
    if (MajorVersion(version) < 2)
        return "a0.x";
    if (RegisterType(addressToken) == D3DSPR_LOOP)
        return "aL";
    return stringf("a0.%c", Components[SwizzleComponent(addressToken, 0)]);
}

std::string RegisterText(unsigned version, DWORD token, DWORD nextToken) {
    const int number = static_cast<int>(RegisterNumber(token));
    registerEntry_t row;
    D3DShader_FindRegisterDesc(version, RegisterType(token), number, &row);
    // A row with a number of its own stands for a single register and holds its whole name. Other
    // rows hold only the letters that go before the number.
    if (row.number >= 0)
        return row.name;
    if (!IsRelative(token))
        return stringf("%s%d", row.name, number);
    const std::string address = AddressText(version, nextToken);
    // Constants show their number before the brackets, as in "c5[a0.x]"; other registers show it
    // as an offset inside them, as in "v[aL + 5]".
    if (row.type == D3DSPR_CONST)
        return stringf("%s%d[%s]", row.name, number, address.c_str());
    return stringf("%s[%s + %d]", row.name, address.c_str(), number);
}

// The lines of one shader.
class Listing {
public:
    Listing(DWORD version, bool withComments)
        : m_version(version)
        , m_withComments(withComments)
        , m_hexDump(PLX::PLX_GetPrefBool("PLXDisassemblyHexDump", false)) {}

    void Add(ShaderTokens item);
    const std::string& Text() const { return m_text; }

private:
    void AddDeclaration(ShaderTokens item);
    void AddDefinition(ShaderTokens item);
    void AddInstruction(ShaderTokens item);
    void AddOperands(ShaderTokens item, size_t count);
    bool AddComment(ShaderTokens item);
    std::string InstructionName(DWORD instruction, const shaderOpcode_t& row) const;
    std::string Destination(DWORD token) const {
        return D3DShader_DasmOperand(m_version, token, 0, true, nullptr);
    }

    const DWORD m_version;
    const bool m_withComments;
    const bool m_hexDump;
    unsigned m_nesting = 0;
    std::string m_text;
};

void Listing::Add(ShaderTokens item) {
    const DWORD token = item[0];
    bool dumped = false;
    // The size is tested too, so that only a word standing alone can be taken for a version.
    if (item.size() == 1 && IsShaderVersion(token))
        m_text +=
            stringf("%s_%u_%u", IsPixelShader(token) ? "ps" : "vs", MajorVersion(token), MinorVersion(token));
    else if (Opcode(token) == D3DSIO_COMMENT)
        dumped = m_withComments && AddComment(item);
    else if (Opcode(token) == D3DSIO_DCL)
        AddDeclaration(item);
    else if (Opcode(token) == D3DSIO_DEF || Opcode(token) == D3DSIO_DEFI || Opcode(token) == D3DSIO_DEFB)
        AddDefinition(item);
    else
        AddInstruction(item);
    // A preshader's listing has already written its words and ended its last line. With hexDump
    // the empty span then adds nothing, where the item itself would be dumped twice.
    EndShaderLine(m_text, dumped ? ShaderTokens() : item, m_hexDump);
}

void Listing::AddDeclaration(ShaderTokens item) {
    const DWORD declaration = item[1];
    const auto type = RegisterType(item[2]);
    m_text += "dcl";
    // Pixel shader inputs of version 2 carry no usage. Their zero bits would otherwise be read as
    // D3DDECLUSAGE_POSITION, which is 0.
    const bool plainInput = type == D3DSPR_INPUT && IsPixelShader(m_version) && MajorVersion(m_version) == 2;
    usageMappingDX9_t usage;
    if (type == D3DSPR_SAMPLER) {
        if (const auto* row = FindShaderWord(sTextureTypeMappingDX9, declaration & D3DSP_TEXTURETYPE_MASK))
            m_text += "_" + std::string(row->name);
    } else if (!plainInput && type != D3DSPR_TEXTURE && type != D3DSPR_MISCTYPE &&
               D3DShader_FindUsageDesc(static_cast<D3DDECLUSAGE>(declaration & D3DSP_DCL_USAGE_MASK),
                                       &usage)) {
        // The index is written even when it is 0, so a usage named "position" becomes
        // "_position0".
        const DWORD index = (declaration & D3DSP_DCL_USAGEINDEX_MASK) >> D3DSP_DCL_USAGEINDEX_SHIFT;
        m_text += stringf("_%s%d", usage.name, static_cast<int>(index));
    }
    m_text += Destination(item[2]);
}

void Listing::AddDefinition(ShaderTokens item) {
    const std::string name = Destination(item[1]);
    if (Opcode(item[0]) == D3DSIO_DEFB) {
        m_text += stringf("defb%s, %s", name.c_str(), item[2] ? "true" : "false");
        return;
    }
    // Both forms store plain 32-bit words, and only the opcode tells how to read them. The bits
    // are reinterpreted, not converted: 0x3F800000 is 1.000000 after def but 1065353216 after
    // defi.
    const bool floats = Opcode(item[0]) == D3DSIO_DEF;
    m_text += (floats ? "def" : "defi") + name;
    for (const DWORD value : item.subspan(2))
        m_text += floats ? stringf(", %f", std::bit_cast<float>(value))
                         : stringf(", %d", std::bit_cast<int>(value));
}

std::string Listing::InstructionName(DWORD instruction, const shaderOpcode_t& row) const {
    // Projection and bias are flags in the instruction word, not opcodes of their own, so the
    // table's one row can't tell the three loads apart.
    if (row.opcode == D3DSIO_TEX && MajorVersion(m_version) >= 2) {
        if (instruction & D3DSI_TEXLD_BIAS)
            return "texldb";
        if (instruction & D3DSI_TEXLD_PROJECT)
            return "texldp";
    }
    // These are the same bits that hold the flags of texture loads, so the word found here is used
    // only for the three opcodes that compare.
    const DWORD comparison = (instruction & D3DSHADER_COMPARISON_MASK) >> D3DSHADER_COMPARISON_SHIFT;
    const auto* word = FindShaderWord(sConditionalMappingDX9, comparison);
    const char* suffix = word ? word->name.data() : "";
    switch (row.opcode) {
    case D3DSIO_IFC:
        return stringf("if_%s", suffix);
    case D3DSIO_BREAKC:
        return stringf("break_%s", suffix);
    case D3DSIO_SETP:
        return stringf("setp_%s", suffix);
    default:
        return row.name;
    }
}

void Listing::AddInstruction(ShaderTokens item) {
    const unsigned opcode = Opcode(item[0]);
    // The level drops before the indentation is written and rises after it, so rep and its endrep
    // stand in the same column with the body two spaces further in. The test keeps a stray endrep
    // from wrapping the unsigned level.
    if (opcode == D3DSIO_ENDREP && m_nesting > 0)
        --m_nesting;
    m_text.append(2 * m_nesting, ' ');
    if (opcode == D3DSIO_REP)
        ++m_nesting;
    if (item[0] & D3DSI_COISSUE)
        m_text += '+';
    shaderOpcode_t row;
    if (D3DShader_FindOpcodeDesc(m_version, opcode, &row))
        m_text += InstructionName(item[0], row);
    // From version 2 on the item's own length bounds the operands; before that the opcode's table
    // row gives their number. The length also counts address tokens: "mov r0, c5[a0.x]" has three
    // words behind the instruction but two operands, so AddOperands also stops when no words are
    // left.
    AddOperands(item, MajorVersion(m_version) >= 2 ? item.size() - 1 : row.operands);
}

void Listing::AddOperands(ShaderTokens item, size_t count) {
    const unsigned opcode = Opcode(item[0]);
    // These write no register, so even their first operand needs a source's modifiers and swizzle
    // instead of a write mask.
    const bool onlySources =
        opcode == D3DSIO_REP || opcode == D3DSIO_IF || opcode == D3DSIO_IFC || opcode == D3DSIO_BREAKC;
    ShaderTokenReader in(item.subspan(1));
    for (size_t i = 0; i < count && in.Left() > 0; ++i) {
        const DWORD token = in.Read();
        bool usedNextToken = false;
        if (i > 0)
            m_text += ',';
        m_text += D3DShader_DasmOperand(m_version, token, in.Peek(), i == 0 && !onlySources, &usedNextToken);
        // The address token is already part of the text. Left in place, it would be listed as an
        // operand of its own.
        if (usedNextToken)
            in.Read();
    }
}

// True when the comment's words are dumped already.
bool Listing::AddComment(ShaderTokens item) {
    const auto block = item.subspan(1);
    m_text += CommentHeader(block);
    if (block.size() < 2)
        return false;
    // Each lister checks the tag and leaves the text alone for other blocks, so both can be tried.
    // Only the preshader's result is returned, because a constant table's words still have to be
    // dumped by Add.
    D3DShader_DisassembleCTAB(block, m_text, false);
    return D3DShader_DisassemblePRES(block, m_text);
}

} // namespace

std::string D3DShader_GetWritemaskString(DWORD destination) {
    if ((destination & D3DSP_WRITEMASK_ALL) == D3DSP_WRITEMASK_ALL)
        return {};
    std::string text = ".";
    for (int i = 0; i < 4; ++i)
        if (destination & D3DSP_WRITEMASK_0 << i)
            text += Components[i];
    return text;
}

std::string D3DShader_GetSwizzleString(DWORD source) {
    if ((source & D3DSP_SWIZZLE_MASK) == D3DSP_NOSWIZZLE)
        return {};
    std::string text;
    for (int i = 0; i < 4; ++i)
        text += Components[SwizzleComponent(source, i)];
    // One letter is enough when all four agree: "yyyy" becomes ".y". Anything else is written in
    // full, so "xyzz" stays ".xyzz".
    const bool repeated = text.find_first_not_of(text[0]) == std::string::npos;
    return "." + text.substr(0, repeated ? 1 : 4);
}

std::string D3DShader_DasmOperand(unsigned version, DWORD token, DWORD nextToken, bool destination,
                                  bool* usedNextToken) {
    if (usedNextToken)
        *usedNextToken = false;
    if (!IsParameter(token))
        return {};
    // Tells the caller to skip the address token. It is set before the text is built and stays
    // false for older versions, whose relative operands take one word.
    if (usedNextToken)
        *usedNextToken = IsRelative(token) && MajorVersion(version) >= 2;
    const std::string name = RegisterText(version, token, nextToken);
    if (destination)
        return ModifiersOfResult(token) + " " + name + D3DShader_GetWritemaskString(token);

    // The field can hold 0 to 15 but the table ends at 13, so 14 and 15 are listed without a
    // modifier.
    const DWORD index = (token & D3DSP_SRCMOD_MASK) >> D3DSP_SRCMOD_SHIFT;
    const auto modifier = index < std::size(SourceModifiers) ? SourceModifiers[index] : SourceModifiers[0];
    // Booleans have no components, whatever the bits say.
    const auto swizzle =
        RegisterType(token) == D3DSPR_CONSTBOOL ? std::string() : D3DShader_GetSwizzleString(token);
    // The brackets make the first addition one of a std::string, since two character pointers
    // can't be added.
    return " " + (modifier.prefix + name) + modifier.suffix + swizzle + modifier.end;
}

bool D3DShader_Disassemble(const DWORD* byteCode, ID3DXBuffer** out, bool withComments, size_t limit) {
    if (out)
        *out = nullptr;
    // The copy lets the rest work in one byte order and leaves the caller's code untouched. It
    // must outlive the reader below, which only views it.
    const auto code = CopyInNativeOrder(MeasureShader(byteCode, limit));
    if (code.empty() || !IsShaderVersion(code[0]))
        return false;
    Listing listing(code[0], withComments);
    for (ShaderTokenReader in(code); !in.AtEnd();)
        listing.Add(in.ReadItem());
    // The size includes the terminating zero, so the buffer can be used as a C string. Without out
    // the result still tells whether the code could be listed.
    if (out)
        *out = new ID3DXBuffer_Mac(listing.Text().c_str(), listing.Text().size() + 1);
    return true;
}
