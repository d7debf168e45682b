#pragma once

// The game's talk table: it gives the tokens in a text their values, such as the hero's name, a word that
// depends on a gender, or the key or button for an action on the device that the player used last.

#include "core/formats/CTlkTable.h"
#include "game/world/CObjectId.h"

class CVorTlkTable : public CTlkTable {
public:
    using CTlkTable::CTlkTable;

    // Of the token object; 0 without one.
    uint8_t GetObjectGender() const;

    // Whom the tokens about "the object" mean, usually the speaker of a line.
    CObjectId m_oidTokenObject;

protected:
    void GetTokenValue(const CTlkTableToken& token, CExoString& value) override;
    int GetCombatStatus() override;
    int GetInputClass() override;

private:
    CExoString GetArgumentText(const CTlkTableToken& token, size_t argument);
};
