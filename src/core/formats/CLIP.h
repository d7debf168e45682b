#pragma once

// The lip-sync data of one voiced line, loaded by name: CLIP from the text form, CBIP from the binary one.

#include "core/resources/CResHelper.h"

#include <vector>

class CLipParser;

class CResLIP : public CRes {
public:
    int OnResourceServiced() override { return GetData() != nullptr; }
};

class CResBIP : public CRes {
public:
    int OnResourceServiced() override { return GetData() != nullptr; }
};

// What both have in common. The resource stays demanded until UnloadLip.
template <class T, RESTYPE type>
class CLipHolder : public CResHelper<T, type> {
public:
    ~CLipHolder() override { UnloadLip(); }

    // 1 when loaded, 0 when the resource is missing or broken.
    int LoadLip(const CExoString& name);
    void UnloadLip();

    uint32_t GetNumVisemes() const { return m_nNumVisemes; }
    float GetDuration() const { return m_fDuration; } // seconds, with a short rest at the end
    // Nine bytes and seven values a frame, as CLipParser describes them.
    const uint8_t* GetVisemes() const { return m_aFrameBytes.data(); }
    const float* GetExtraValues() const { return m_aExtraValues.data(); }

private:
    static int Parse(CLipParser& parser, const char* data, const char* end);

    bool m_bLoaded = false;
    uint32_t m_nNumVisemes = 0;
    float m_fDuration = 0;
    std::vector<uint8_t> m_aFrameBytes;
    std::vector<float> m_aExtraValues;
};

class CLIP : public CLipHolder<CResLIP, RESTYPE_LIP> {};
class CBIP : public CLipHolder<CResBIP, RESTYPE_BIP> {};
