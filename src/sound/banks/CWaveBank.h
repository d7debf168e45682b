#pragma once

// A wave bank: the list of the Ogg files in one folder, read from the description NAME_xwb.txt beside it.

#include "sound/banks/BankRecords.h"

class CWaveBank {
public:
    explicit CWaveBank(CExoString name)
        : m_sName(std::move(name)) {}
    ~CWaveBank() { ShutDown(); }
    CWaveBank(const CWaveBank&) = delete;
    CWaveBank& operator=(const CWaveBank&) = delete;

    // Reads the description anew. `folder` lies below the sound folder, and is empty or ends in a backslash.
    int Activate(int streamed, const CExoString& folder);
    // Unloads and forgets the waves.
    void ShutDown();

    const CExoString& GetName() const { return m_sName; }
    _PCWaveBank& GetContents() { return m_contents; }

private:
    CExoString m_sName;
    _PCWaveBank m_contents;
};
