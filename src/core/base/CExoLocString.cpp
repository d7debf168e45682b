/*
 * Resolves talk table references to texts and sound names through g_pExoBase, which must exist by
 * then. Without a talk table the fetched record keeps its initial values.
 */
#include "core/base/CExoLocString.h"

#include "core/base/CExoBase.h"
#include "core/formats/CTlkTable.h"

static STR_RES Fetch(const CExoLocString& string, unsigned char gender, int parseTokens) {
    STR_RES fetched;
    if (CTlkTable* table = g_pExoBase->m_pTalkTable) {
        // The gender is state of the shared table, so it has to be set before each fetch.
        table->m_nGender = gender;
        table->FetchInternal(string.m_dwStringReference, fetched, parseTokens, string.m_bCache);
    }
    return fetched;
}

CExoString CExoLocString::GetString(unsigned char gender) const {
    return m_dwStringReference == NoReference ? m_sText : Fetch(*this, gender, 1).m_sText;
}

CExoString CExoLocString::GetSound(unsigned char gender) const {
    CExoString sound;
    if (m_dwStringReference == NoReference)
        return sound;
    // Sound 42 becomes "000042"; -1 stands for none.
    if (const int number = Fetch(*this, gender, 0).m_nSound; number != -1)
        sound.Format("%06d", number);
    return sound;
}
