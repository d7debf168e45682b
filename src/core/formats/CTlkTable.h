#pragma once

// The talk table: every text that the player reads, with the sound that belongs to it, by string reference.
//
// Texts come from a file for male characters and, where they differ, one for female characters. Other texts
// may stand in for them, depending on how the player controls the game. Tokens such as <PlayerName> in a text
// are replaced on demand: the game's own table gives their values, "<CUSTOM7>" the text set for the number 7.

#include "core/base/CExoString.h"

#include <map>
#include <memory>
#include <string_view>
#include <unordered_map>
#include <vector>

class CIniParser;
class CTlkFile;

struct STR_RES {
    CExoString m_sText;
    int32_t m_nSound = -1; // -1: none
};

// A row of the table "StringTokens".
struct CTlkTableToken {
    uint32_t m_nHash;
    CExoString m_sName;
    int32_t m_nActionCode;
    int32_t m_aArguments[5]; // columns 2 to 6; what they mean depends on the action
};

class CTlkTable {
public:
    enum eInputDevice { INPUTDEVICE_TOUCH = 0, INPUTDEVICE_CONTROLLER = 1 };

    explicit CTlkTable(CIniParser&);
    virtual ~CTlkTable();

    // Opens "NAME.tlk" and "NAMEF.tlk", which may be missing. 1 on success.
    int OpenFile(const CExoString& name);

    // The text for the current gender. 1 when there is one, which may be empty. A text that only the male
    // file has leaves the gender at male.
    int FetchInternal(uint32_t stringReference, STR_RES& out, int parseTokens, int useCache);
    // Leaves tokens as they are, and the table set to the gender.
    CExoString GetSimpleString(uint32_t stringReference, int useCache, unsigned char gender);
    // Replaces the tokens in a text.
    void ParseStrInternal(CExoString& text);
    // Negative numbers are ignored.
    void SetCustomToken(int number, const CExoString& value);
    // The text that stands in for another with the player's controls. 0, mostly with the text as it was, when
    // there is none.
    int GetOverrideString(uint32_t stringReference, CExoString& text) const;

    void SetEvade(int evade) { m_nEvade = evade; }
    void SetDevice(eInputDevice device) { m_eInputDevice = device; }
    eInputDevice GetDevice() const { return m_eInputDevice; }
    // The language that the open file names in its header; 0 without a file.
    uint32_t GetLanguageId() const;

    uint8_t m_nGender = 0; // 0 male, 1 female; set before each fetch

protected:
    // Asks the game for a token's value. An unknown token leaves the value as it is.
    virtual void GetTokenValue(const CTlkTableToken& token, CExoString& value) {}
    virtual int GetGameVersion() { return 0; }
    virtual int GetCombatStatus() { return 0; }
    virtual char const* GetAreaName() { return nullptr; }
    virtual int GetAreaId() { return 0; }
    virtual int GetInputClass() { return 0; }

    // While a token's value has set this, the text between tokens is left out.
    bool m_bSuppress = false;

private:
    using Replacements = std::unordered_map<uint32_t, CExoString>;

    static void ReadReplacements(const CExoString& path, Replacements& out);
    void BuildTokens();
    CExoString GetTokenText(std::string_view name);

    std::unique_ptr<CTlkFile> m_pMaleFile, m_pFemaleFile; // the female one is null when there is no such file
    Replacements m_mobile, m_touch, m_expert;
    std::vector<CTlkTableToken> m_tokens; // by hash
    std::map<uint32_t, CExoString> m_customTokens;
    int32_t m_nEvade = 0;
    eInputDevice m_eInputDevice = INPUTDEVICE_TOUCH;
};
