/*
 * Lists the comment blocks of shaders and preshaders as text. Each D3DShader_Disassemble function
 * checks the block's tag first and returns false without writing if it is another one, so callers
 * can simply try them in turn. D3DShader_DisassemblePRES walks a whole preshader and sends the
 * comments nested in it through ListPreshaderBlock to the other listers. Counts and offsets come
 * from the data itself, so the loops also stop where the block ends or a read fails.
 */
#include <cstring>

#include "direct3d/resources/Formats.h"
#include "direct3d/shaders/Disassembler.h"
#include "direct3d/shaders/ListingLines.h"
#include "direct3d/shaders/TextFormat.h"
#include "platform/ByteReader.h"
#include "platform/app/Preferences.h"

namespace {

const char* Tab(bool tabbed) {
    return tabbed ? "\t" : "";
}

// Once this is true the block has at least one word, which the listers rely on when they step over
// the tag.
bool HasTag(ShaderTokens block, DWORD tag) {
    return !block.empty() && block[0] == tag;
}

// Lists a constant table. A damaged structure could contain itself, so depth and number of members are
// limited.
class ConstantLister {
public:
    ConstantLister(ShaderTokens table, std::string& text, const char* tab)
        : m_table(table.data(), table.size_bytes())
        , m_text(text)
        , m_tab(tab) {}

    void List();

private:
    static constexpr int MaximumNesting = 16;

    // Offsets count from the first byte behind the tag. A failed read isn't reported here; callers
    // ask m_table.Ok() before they use what they got.
    template <class Record>
    Record ReadAt(uint32_t offset) {
        m_table.Seek(offset);
        return m_table.Read<Record>();
    }
    std::string NameAt(uint32_t offset);
    void ListType(const D3DXSHADER_TYPEINFO& type, const char* indentation);
    void ListMembers(const D3DXSHADER_TYPEINFO& type, int nesting);

    ByteReader m_table;
    std::string& m_text;
    const char* m_tab;
    // Shared by all constants of the table. Depth alone isn't enough: a structure with two members
    // of its own type would list 2 + 4 + ... + 131072 = 262142 members within the 17 levels
    // allowed.
    int m_membersLeft = 4096;
};

std::string ConstantLister::NameAt(uint32_t offset) {
    constexpr size_t maximumLength = 1024;
    // Offset 0 is the table's header, so it stands for a missing name.
    if (offset == 0)
        return {};
    m_table.Seek(offset);
    // The length is cut to what is left and to the maximum, so a name without a terminating zero
    // ends there.
    const auto rest = m_table.Text(std::min(m_table.Left(), maximumLength));
    return std::string(rest.substr(0, rest.find('\0')));
}

void ConstantLister::ListType(const D3DXSHADER_TYPEINFO& type, const char* indentation) {
    m_text += stringf("%s;%sClass: %s  Type: %s\n", m_tab, indentation,
                      D3DUtils::D3DXPARAMETER_CLASStoString(static_cast<D3DXPARAMETER_CLASS>(type.Class)),
                      D3DUtils::D3DXPARAMETER_TYPEtoString(static_cast<D3DXPARAMETER_TYPE>(type.Type)));
    m_text += stringf("%s;%sRows: %d  Columns: %d  Elements: %d  StructMembers: %d\n", m_tab, indentation,
                      type.Rows, type.Columns, type.Elements, type.StructMembers);
}

void ConstantLister::ListMembers(const D3DXSHADER_TYPEINFO& type, int nesting) {
    if (type.Class != D3DXPC_STRUCT || nesting > MaximumNesting)
        return;
    // A member is taken off the budget only after its own members were listed. The count can
    // therefore pass below zero while the recursion unwinds, which is why it is signed and
    // compared with > 0.
    for (uint32_t i = 0; i < type.StructMembers && m_membersLeft > 0; ++i, --m_membersLeft) {
        const auto member = ReadAt<D3DXSHADER_STRUCTMEMBERINFO>(
            type.StructMemberInfo + i * static_cast<uint32_t>(sizeof(D3DXSHADER_STRUCTMEMBERINFO)));
        const auto memberType = ReadAt<D3DXSHADER_TYPEINFO>(member.TypeInfo);
        const std::string name = NameAt(member.Name);
        // One test covers the three reads above. It comes before any output, so no half-read
        // member is listed.
        if (!m_table.Ok())
            return;
        // Nested members get the same indentation as their parents; only the numbering, which
        // starts at 0 again for each structure, shows where one begins.
        m_text += stringf("%s;\tStructMember %u: \"%s\"\n", m_tab, i, name.c_str());
        ListType(memberType, "\t\t");
        ListMembers(memberType, nesting + 1);
    }
}

void ConstantLister::List() {
    const auto header = ReadAt<D3DXSHADER_CONSTANTTABLE>(0);
    m_text += stringf("%s; Constants: %u\n", m_tab, header.Constants);
    // The number of constants isn't checked beforehand. If it is too large, the loop ends at the
    // first record that can't be read. Records lie back to back: with ConstantInfo 28 and records
    // of 20 bytes, constant 2 is read at 68.
    for (uint32_t i = 0; i < header.Constants; ++i) {
        const auto info = ReadAt<D3DXSHADER_CONSTANTINFO>(
            header.ConstantInfo + i * static_cast<uint32_t>(sizeof(D3DXSHADER_CONSTANTINFO)));
        const auto type = ReadAt<D3DXSHADER_TYPEINFO>(info.TypeInfo);
        const std::string name = NameAt(info.Name);
        if (!m_table.Ok())
            return;
        m_text += stringf("%s; Constant %u: \"%s\"\n", m_tab, i, name.c_str());
        m_text += stringf("%s;\tRegisterSet: %s  RegisterIndex: %d  RegisterCount: %d\n", m_tab,
                          D3DUtils::D3DXREGISTER_SETtoString(static_cast<D3DXREGISTER_SET>(info.RegisterSet)),
                          info.RegisterIndex, info.RegisterCount);
        ListType(type, "\t");
        ListMembers(type, 0);
    }
}

// The instructions of a preshader.
std::string OperationName(unsigned operation) {
    static constexpr struct {
        unsigned operation;
        const char* name;
    } names[] = {
        {0x1000, "MOV"},        {0x1010, "NEG"},       {0x1030, "RCP"},        {0x1040, "FRC"},
        {0x1050, "EXP"},        {0x1060, "LOG"},       {0x1070, "RSQ"},        {0x1080, "SIN"},
        {0x1090, "COS"},        {0x2010, "CWZ2"},      {0x2020, "LT"},         {0x2030, "GE"},
        {0x2040, "ADD"},        {0x2050, "MUL"},       {0x3000, "CWZ3"},       {0x5000, "DOT"},
        {0xA020, "LT-SCALAR"},  {0xA030, "GE-SCALAR"}, {0xA040, "ADD-SCALAR"}, {0xA050, "MUL-SCALAR"},
        {0xD000, "DOT-SCALAR"},
    };
    for (const auto& row : names)
        if (row.operation == operation)
            return row.name;
    // Operations without a row keep their number, so 0x2060 is listed as "<UNK-2060>".
    return stringf("<UNK-%04x>", operation);
}

const char* OperandKind(DWORD kind) {
    switch (kind) {
    case 1:
        return "literal";
    case 2:
        return "param";
    case 4:
        return "result";
    case 7:
        return "temp";
    default:
        return "<unknown>";
    }
}

void ListPreshaderBlock(ShaderTokens block, std::string& text) {
    text += CommentHeader(block, "\t");
    if (block.size() < 2)
        return;
    // The four tags differ, so at most one of these calls writes anything.
    D3DShader_DisassembleCTAB(block, text, true);
    D3DShader_DisassembleFXLC(block, text, true);
    D3DShader_DisassemblePRSI(block, text, true);
    D3DShader_DisassembleCLIT(block, text, true);
}

} // namespace

bool D3DShader_DisassembleCTAB(ShaderTokens block, std::string& text, bool tabbed) {
    if (!HasTag(block, CommentCTAB))
        return false;
    ConstantLister(block.subspan(1), text, Tab(tabbed)).List();
    return true;
}

bool D3DShader_DisassembleCLIT(ShaderTokens block, std::string& text, bool tabbed) {
    if (!HasTag(block, CommentCLIT))
        return false;
    ByteReader in(block.data() + 1, block.size_bytes() - sizeof(DWORD));
    const auto count = in.Read<uint32_t>();
    text += stringf("%s; Count: %u\n", Tab(tabbed), count);
    constexpr uint32_t valuesInLine = 4;
    // The stored count may exceed the block, so the bytes left are checked before each value.
    for (uint32_t i = 0; i < count && in.Left() >= sizeof(double); ++i) {
        const auto value = in.Read<double>();
        // The label counts rows, not values: value 5 is the second one in the row labelled 1.
        if (i % valuesInLine == 0)
            text += stringf("%s;%4u: %10lg", Tab(tabbed), i / valuesInLine, value);
        else
            text += stringf("  %12lg", value);
        if (i % valuesInLine == valuesInLine - 1 || i + 1 == count)
            text += '\n';
    }
    return true;
}

bool D3DShader_DisassembleFXLC(ShaderTokens block, std::string& text, bool tabbed) {
    if (!HasTag(block, CommentFXLC))
        return false;
    ShaderTokenReader in(block.subspan(1));
    const DWORD count = in.Read();
    text += stringf("%s; Count: %u\n", Tab(tabbed), count);
    constexpr size_t operandSize = 3;
    for (DWORD i = 0; i < count; ++i) {
        const DWORD token = in.Read();
        // The stored number is one less than the operands that follow, so 2 means three operands
        // or nine words. Widening it before the addition keeps 0xFFFFFFFF from wrapping to 0 where
        // size_t has 64 bits.
        const size_t operands = size_t{in.Read()} + 1;
        // Dividing what is left avoids a product that could overflow. An instruction that is cut
        // off ends the list before any of it is written.
        if (!in.Ok() || operands > in.Left() / operandSize)
            break;
        // The upper half of the word is the operation and the lowest byte is shown in brackets:
        // 0x20400004 gives "ADD(4)".
        text += stringf("%s; %3u: %s(%u)", Tab(tabbed), i, OperationName(token >> 16).c_str(), token & 0xFF);
        for (size_t k = 0; k < operands; ++k) {
            const auto operand = in.Read(operandSize);
            // The third word holds the register times four plus the component. For 9 that is
            // register 2 and component 1, listed as "[2].y". The operand's first word isn't shown.
            text += stringf("%s%s[%u].%c", k == 0 ? " " : ", ", OperandKind(operand[1]), operand[2] >> 2,
                            "xyzw"[operand[2] & 3]);
        }
        text += '\n';
    }
    return true;
}

bool D3DShader_DisassemblePRSI(ShaderTokens block, std::string& text, bool tabbed) {
    if (!HasTag(block, CommentPRSI))
        return false;
    ShaderTokenReader in(block.subspan(1));
    for (const char* what : {"Index", "Count"}) {
        // C++ doesn't fix the order in which arguments are evaluated, so no call below contains
        // more than one read. The first two words are taken beforehand to keep them in order.
        const DWORD value = in.Read();
        const DWORD first = in.Read();
        text += stringf("%s; INPUT Register%s: %3u  Unknown: %08x %08x\n", Tab(tabbed), what, value, first,
                        in.Read());
    }
    const DWORD ranges = in.Read();
    text += stringf("%s; OUTPUT ranges: %u\n", Tab(tabbed), ranges);
    for (DWORD i = 0; i < ranges && in.Left() >= 2; ++i) {
        const auto range = in.Read(2);
        text += stringf("%s;\tRange %u: RegisterIndex: %3u  RegisterCount: %3u\n", Tab(tabbed), i, range[0],
                        range[1]);
    }
    const DWORD last = in.Read();
    text += stringf("%s; Unknown: %08x %08x\n", Tab(tabbed), last, in.Read());
    return true;
}

bool D3DShader_DisassemblePRES(ShaderTokens block, std::string& text) {
    // The size is tested before block[1] is touched. A block with the right tag but no preshader
    // version behind it is refused as well.
    if (!HasTag(block, CommentPRES) || block.size() < 2 || !IsPreshaderVersion(block[1]))
        return false;
    const bool hexDump = PLX::PLX_GetPrefBool("PLXDisassemblyHexDump", false);
    ShaderTokenReader in(block.subspan(1));
    while (!in.AtEnd()) {
        const auto item = in.ReadItem();
        if (item.empty())
            break;
        // Instructions aren't comments here: they lie inside an FXLC block. Items that are neither
        // comment nor version add no text, only their words when hexDump is on.
        if (Opcode(item[0]) == D3DSIO_COMMENT)
            ListPreshaderBlock(item.subspan(1), text);
        else if (IsPreshaderVersion(item[0]))
            text += stringf("\tfx_%u_%u", MajorVersion(item[0]), MinorVersion(item[0]));
        EndShaderLine(text, item, hexDump, "\t");
    }
    // The loop can end with a word still unread. It is shown as the end of the preshader, and only
    // if all reads before it succeeded.
    if (in.Ok() && in.Left() > 0) {
        text += "\t; [end of PRES shader]";
        EndShaderLine(text, in.Read(1), hexDump, "\t");
    }
    return true;
}
