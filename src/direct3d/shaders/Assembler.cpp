/*
 * Translates shader assembly text into Direct3D 9 tokens in one pass. D3DShader_Assemble takes a
 * word at a time, and the part before the first "_" or "." decides who parses it; that function
 * then takes the further words it needs from the same parser_t and appends its tokens. Line breaks
 * carry no meaning beyond ending words and comments: the tables say how many operands an
 * instruction has. The version has to come first, because the lookups depend on it and so do the
 * length fields and the tokens for relative addresses.
 */
#include "direct3d/shaders/Assembler.h"

#include <bit>
#include <cstring>
#include <optional>
#include <string>
#include <vector>

#include "direct3d/d3dx/Buffer.h"
#include "direct3d/shaders/ShaderTables.h"
#include "direct3d/shaders/ShaderTokens.h"
#include "direct3d/shaders/TextFormat.h"

namespace {

// Bit 31 tells a parameter token from an instruction token.
constexpr DWORD Parameter = 0x80000000;
constexpr DWORD AddressRegister = 0xB0000000; // The register a0; its component goes into bits 16 and 17.
constexpr DWORD LoopRegister = 0xF0E40800;    // The register aL.
// Sets every bit of the register type, so an operand with an unknown name still takes up its
// token.
constexpr DWORD UnknownRegisterType = 0xFF;

constexpr std::string_view Digits = "0123456789";
constexpr std::string_view Letters = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ";

struct parser_t {
    // Only a view: the caller's text must outlive the parser.
    std::string_view text;
    size_t position = 0;
    bool pixelShader = false;
    unsigned major = 0;
    unsigned minor = 0;
    DWORD version = 0;
    std::vector<DWORD> tokens;

    bool AtEnd() const { return position >= text.size(); }
};

// Commas count as blanks, and so do the characters that begin a comment, so "r0;" ends its word at
// the semicolon. A single slash is enough for a comment.
bool D3DShader_IsWhiteSpace(char letter) {
    return std::strchr(" \t\n\v\f\r#,/;", letter);
}

void D3DShader_SkipRestOfLine(parser_t& parser) {
    // Stops at the line break, which the caller's loop skips as a blank; without one it stops at
    // the end of the text.
    parser.position = std::min(parser.text.find_first_of("\r\n", parser.position), parser.text.size());
}

void D3DShader_SkipWhiteSpace(parser_t& parser) {
    while (!parser.AtEnd() && D3DShader_IsWhiteSpace(parser.text[parser.position])) {
        const char letter = parser.text[parser.position++];
        if (letter == '#' || letter == '/' || letter == ';')
            D3DShader_SkipRestOfLine(parser);
    }
}

// Empty at the end of the text. An address in brackets belongs to its word, and loses its blanks.
std::string D3DShader_GetNextWord(parser_t& parser) {
    D3DShader_SkipWhiteSpace(parser);
    std::string word;
    bool inBrackets = false;
    for (; !parser.AtEnd(); ++parser.position) {
        const char letter = parser.text[parser.position];
        if (D3DShader_IsWhiteSpace(letter)) {
            if (inBrackets)
                continue;
            break;
        }
        if (letter == '[' || letter == ']')
            inBrackets = letter == '[';
        word += letter;
    }
    return word;
}

// The text up to the next "_" or ".", behind which the position moves. Empty once the word is used up.
std::string D3DShader_GetNextSubToken(const std::string& word, size_t& position) {
    // The value npos marks a word that is used up. "mov_sat" yields "mov", then "sat", and then
    // empty strings.
    if (position == std::string::npos)
        return {};
    const size_t begin = position;
    const size_t end = word.find_first_of("_.", begin);
    position = end == std::string::npos ? end : end + 1;
    return word.substr(begin, end - begin);
}

std::string FirstRun(std::string_view word, std::string_view letters) {
    // Without a match begin is the word's length, and the result is empty.
    const size_t begin = std::min(word.find_first_of(letters), word.size());
    const size_t end = word.find_first_not_of(letters, begin);
    return std::string(word.substr(begin, end - begin));
}

unsigned D3DShader_GetNumber(std::string_view word) {
    // The digits may stand anywhere: "texcoord3" gives 3.
    int number = 0;
    ReadNumber(FirstRun(word, Digits), number);
    return static_cast<unsigned>(number);
}

// The component that a letter of a swizzle or mask stands for.
std::optional<DWORD> Component(char letter) {
    const size_t index = std::string_view("xyzwrgba").find(letter);
    // The colour letters follow the coordinates, so "b" at index 6 gives 2, like "z".
    return index == std::string_view::npos ? std::nullopt : std::optional<DWORD>(index % 4);
}

std::vector<DWORD> D3DShader_GetSwizzle(const std::string& word) {
    std::vector<DWORD> components;
    // Reads behind the last dot and stops at the first letter that is no component; without a dot
    // nothing is read.
    for (size_t i = word.rfind('.'); i != std::string::npos && ++i < word.size();) {
        const auto component = Component(word[i]);
        if (!component)
            break;
        components.push_back(*component);
    }
    return components;
}

// The bits of a destination's mask or of a source's swizzle, whose last letter repeats.
DWORD D3DShader_CalculateSwizzle(const std::string& word, bool isDestination) {
    const auto components = D3DShader_GetSwizzle(word);
    if (components.empty())
        return isDestination ? D3DSP_WRITEMASK_ALL : D3DSP_NOSWIZZLE;
    DWORD bits = 0;
    if (isDestination) {
        for (const DWORD component : components)
            bits |= D3DSP_WRITEMASK_0 << component;
    } else {
        // Two bits for each channel: ".xy" is read as x, y, y, y, that is 0, 1, 1, 1, or 0x54
        // before the shift.
        for (size_t i = 0; i < 4; ++i)
            bits |= components[std::min(i, components.size() - 1)] << (D3DSP_SWIZZLE_SHIFT + 2 * i);
    }
    return bits;
}

struct Address {
    std::optional<DWORD> token; // The register that is added to the number.
    unsigned offset = 0;
};

// Takes the brackets out of the word: "c[a0.x+5]" is read as "c5[a0.x]".
Address D3DShader_GetAddressReg(std::string& word) {
    Address address;
    const size_t begin = word.find('[');
    if (begin == std::string::npos)
        return address;
    // Without a closing bracket the end is npos, and the rest of the word counts as the address.
    const size_t end = std::max(word.rfind(']'), begin + 1);
    std::string expression = word.substr(begin + 1, end - begin - 1);
    word.erase(begin, end == std::string::npos ? end : end + 1 - begin);
    while (!expression.empty()) {
        const size_t plus = std::min(expression.find('+'), expression.size());
        const std::string term = expression.substr(0, plus);
        expression.erase(0, plus + 1);
        const auto swizzle = D3DShader_GetSwizzle(term);
        // Numbers add up, so "c[aL+2+3]" has an offset of 5. Of a swizzle only the first component
        // counts.
        if (Digits.find(term[0]) != std::string_view::npos)
            address.offset += D3DShader_GetNumber(term);
        else if (term == "aL")
            address.token = LoopRegister;
        else if (!swizzle.empty())
            address.token = AddressRegister | swizzle[0] << D3DSP_SWIZZLE_SHIFT;
    }
    return address;
}

// Takes the sign, the logical not or the complement off a source, and returns it as the table of modifiers
// writes it. A sign may stand apart from its operand.
std::string TakePrefix(parser_t& parser, std::string& word) {
    if (word.starts_with("1-")) {
        word.erase(0, 2);
        return "1-";
    }
    if (word.empty() || !std::strchr("-!+", word[0]))
        return {};
    const std::string prefix = word.substr(0, 1);
    word.erase(0, 1);
    if (word.empty())
        word = D3DShader_GetNextWord(parser);
    return prefix == "+" ? std::string() : prefix;
}

DWORD RegisterBits(const parser_t& parser, const std::string& word, unsigned offset) {
    registerEntry_t row;
    const bool known = D3DShader_FindRegisterDesc(parser.version, FirstRun(word, Letters), &row);
    const DWORD type = known ? static_cast<DWORD>(row.type) : UnknownRegisterType;
    // A register whose table row has a number of its own ignores the digits and the offset.
    const unsigned number = known && row.number >= 0 ? row.number : D3DShader_GetNumber(word) + offset;
    // The type's five bits are split: the lower three go to bits 28 to 30, the upper two to bits
    // 11 and 12. Type 10 gives 0x20000000 and 0x800.
    return (type << D3DSP_REGTYPE_SHIFT & D3DSP_REGTYPE_MASK) |
           (type << D3DSP_REGTYPE_SHIFT2 & D3DSP_REGTYPE_MASK2) | (number & D3DSP_REGNUM_MASK);
}

void D3DShader_ParseOperand(parser_t& parser, bool isDestination, DWORD destinationModifiers = 0) {
    std::string word = D3DShader_GetNextWord(parser);
    const std::string prefix = TakePrefix(parser, word);
    // The address comes out first, since its own dot, as in "c[a0.x]", would pass for the start of
    // the operand's swizzle.
    const Address address = D3DShader_GetAddressReg(word);

    DWORD token = Parameter | D3DShader_CalculateSwizzle(word, isDestination);
    word.resize(std::min(word.find('.'), word.size()));
    token |= RegisterBits(parser, word, address.offset);
    if (address.token)
        token |= D3DSHADER_ADDRMODE_RELATIVE;

    size_t position = 0;
    D3DShader_GetNextSubToken(word, position);
    // The prefix goes behind the suffix: "-r0_bias" is looked up as "bias-".
    const std::string modifier = D3DShader_GetNextSubToken(word, position) + prefix;
    if (const auto* row = FindShaderWord(sSrcModMappingDX9, modifier))
        token |= row->value << D3DSP_SRCMOD_SHIFT;
    if (isDestination)
        token |= destinationModifiers;

    parser.tokens.push_back(token);
    // The address token follows its operand directly. Version 1 has no such token; there the
    // relative bit implies a0.x.
    if (address.token && parser.major > 1)
        parser.tokens.push_back(*address.token);
}

// The version, as in "vs_1_1" or "ps.2.x".
void D3DShader_ParseType(parser_t& parser, const std::string& word) {
    size_t position = 0;
    parser.pixelShader = D3DShader_GetNextSubToken(word, position) == "ps";
    parser.major = D3DShader_GetNumber(D3DShader_GetNextSubToken(word, position));
    const std::string minor = D3DShader_GetNextSubToken(word, position);
    if ((minor == "x" || minor == "a") && parser.major == 2)
        parser.minor = 1;
    else if (minor == "sw" && parser.major >= 2)
        parser.minor = 255;
    else
        parser.minor = D3DShader_GetNumber(minor);
    // "ps.2.x" gives 0xFFFF0201, "vs_1_1" gives 0xFFFE0101, and a minor of "sw" ends in FF.
    parser.version = (parser.pixelShader ? 0xFFFF0000 : 0xFFFE0000) | parser.major << 8 | parser.minor;
    parser.tokens.push_back(parser.version);
}

// Writes the first token of a declaration or definition. Versions before 2 have no length field.
void D3DShader_AddInstLength(parser_t& parser, unsigned opcode) {
    shaderOpcode_t row;
    D3DShader_FindOpcodeDesc(parser.version, opcode, &row);
    // Taken from the table's operand count, whereas ParseInstruction counts the tokens it has
    // written.
    const DWORD length = parser.major > 1 ? row.operands : 0;
    parser.tokens.push_back(opcode | length << D3DSI_INSTLENGTH_SHIFT);
}

// What one part of a declaration's name says, such as "texcoord3" or "2d".
DWORD D3DShader_GetDecl(const std::string& part) {
    if (const auto* type = FindShaderWord(sTextureTypeMappingDX9, part))
        return type->value;
    usageMappingDX9_t usage;
    // The digits are cut off for the search: "texcoord3" is looked up as "texcoord", and 3 becomes
    // the usage index.
    if (D3DShader_FindUsageDesc(part.substr(0, part.find_first_of(Digits)), &usage))
        return usage.usage |
               (D3DShader_GetNumber(part) << D3DSP_DCL_USAGEINDEX_SHIFT & D3DSP_DCL_USAGEINDEX_MASK);
    return 0;
}

void D3DShader_ParseDCL(parser_t& parser, const std::string& word) {
    D3DShader_AddInstLength(parser, D3DSIO_DCL);
    DWORD declaration = Parameter;
    size_t position = 0;
    // Passes over "dcl" itself. A plain "dcl" has no more parts, so its token holds nothing but
    // the parameter bit.
    D3DShader_GetNextSubToken(word, position);
    while (position != std::string::npos)
        declaration |= D3DShader_GetDecl(D3DShader_GetNextSubToken(word, position));
    parser.tokens.push_back(declaration);
    D3DShader_ParseOperand(parser, true);
}

template <class Number>
void ParseFourNumbers(parser_t& parser) {
    Number value{};
    for (int i = 0; i < 4; ++i) {
        ReadNumber(D3DShader_GetNextWord(parser), value);
        // Tokens hold the number's bits unchanged: 1.0f becomes 0x3F800000.
        parser.tokens.push_back(std::bit_cast<DWORD>(value));
    }
}

void D3DShader_ParseDEF(parser_t& parser) {
    D3DShader_AddInstLength(parser, D3DSIO_DEF);
    D3DShader_ParseOperand(parser, true);
    ParseFourNumbers<float>(parser);
}

void D3DShader_ParseDEFI(parser_t& parser) {
    D3DShader_AddInstLength(parser, D3DSIO_DEFI);
    D3DShader_ParseOperand(parser, true);
    ParseFourNumbers<int>(parser);
}

void D3DShader_ParseDEFB(parser_t& parser) {
    D3DShader_AddInstLength(parser, D3DSIO_DEFB);
    D3DShader_ParseOperand(parser, true);
    // Anything but "true" counts as false.
    parser.tokens.push_back(D3DShader_GetNextWord(parser) == "true");
}

// The suffixes of an instruction: a comparison, or what happens to the result. Returns the bits for the
// instruction's own token.
DWORD D3DShader_ParseConditional(const std::string& word, size_t position, DWORD& destinationModifiers) {
    std::string suffix = D3DShader_GetNextSubToken(word, position);
    // Only the first suffix can be a comparison, and then the rest of the word is ignored.
    if (const auto* comparison = FindShaderWord(sConditionalMappingDX9, suffix))
        return comparison->value << D3DSHADER_COMPARISON_SHIFT;
    for (; !suffix.empty(); suffix = D3DShader_GetNextSubToken(word, position)) {
        if (const auto* shift = FindShaderWord(sDstShiftDX9, suffix))
            destinationModifiers |= shift->value << D3DSP_DSTSHIFT_SHIFT;
        else if (const auto* modifier = FindShaderWord(sDstModDX9, suffix))
            destinationModifiers |= modifier->value;
    }
    return 0;
}

// Finds the instruction and its control bits. Comparisons and the special ways to load a texture have opcodes
// that their names alone don't tell.
bool FindInstruction(const parser_t& parser, std::string name, bool compares, shaderOpcode_t& row,
                     DWORD& control) {
    if (name == "texldp" || name == "texldb") {
        control |= name == "texldp" ? D3DSI_TEXLD_PROJECT : D3DSI_TEXLD_BIAS;
        // Both names become "texld"; the control bits keep the difference.
        name.pop_back();
    }
    // Plain "if" and "break" are instructions of their own, so the comparing ones are looked up
    // under a longer name.
    if (compares && (name == "if" || name == "break"))
        name += "_comp";
    return D3DShader_FindOpcodeDesc(parser.version, name, &row);
}

// These instructions write no result, so their first operand is read as a source, with a swizzle
// in place of a mask.
bool BeginsWithSource(unsigned opcode) {
    return opcode == D3DSIO_REP || opcode == D3DSIO_IFC || opcode == D3DSIO_BREAKC;
}

void ParseInstruction(parser_t& parser, std::string word) {
    DWORD instruction = 0;
    // A plus sign pairs the instruction with the one before it in pixel shaders of version 1. It
    // may stand apart from the name.
    if (word[0] == '+' && parser.pixelShader && parser.major <= 1) {
        instruction = D3DSI_COISSUE;
        word.erase(0, 1);
        if (word.empty())
            word = D3DShader_GetNextWord(parser);
    }
    size_t position = 0;
    const std::string name = D3DShader_GetNextSubToken(word, position);
    DWORD destinationModifiers = 0;
    const DWORD comparison = D3DShader_ParseConditional(word, position, destinationModifiers);
    instruction |= comparison;

    shaderOpcode_t row;
    // Writes nothing for an unknown name; its operands then return to the main loop as words of
    // their own.
    if (!FindInstruction(parser, name, comparison != 0, row, instruction))
        return;
    // An index, because the vector may move as it grows.
    const size_t begin = parser.tokens.size();
    parser.tokens.push_back(instruction | row.opcode);
    for (int i = 0; i < row.operands; ++i)
        D3DShader_ParseOperand(parser, i == 0 && !BeginsWithSource(row.opcode), destinationModifiers);
    // The length leaves out the instruction's own token but counts address tokens: "add r0, r1,
    // c[a0.x]" in version 2 has 4.
    if (parser.major > 1)
        parser.tokens[begin] |= (parser.tokens.size() - begin - 1) << D3DSI_INSTLENGTH_SHIFT;
}

} // namespace

ID3DXBuffer* D3DShader_Assemble(const char* text) {
    if (!text)
        return nullptr;
    parser_t parser{.text = text};
    for (std::string word; !(word = D3DShader_GetNextWord(parser)).empty();) {
        size_t position = 0;
        const std::string kind = D3DShader_GetNextSubToken(word, position);
        if (kind == "vs" || kind == "ps")
            D3DShader_ParseType(parser, word);
        else if (kind == "dcl")
            D3DShader_ParseDCL(parser, word);
        else if (kind == "def")
            D3DShader_ParseDEF(parser);
        else if (kind == "defi")
            D3DShader_ParseDEFI(parser);
        else if (kind == "defb")
            D3DShader_ParseDEFB(parser);
        else
            ParseInstruction(parser, std::move(word));
    }
    // Text without a version gets no end marker.
    if (parser.version)
        parser.tokens.push_back(D3DSIO_END);
    return new ID3DXBuffer_Mac(parser.tokens.data(), parser.tokens.size() * sizeof(DWORD));
}
