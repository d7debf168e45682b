/*
 * Loads lip-sync data by name and keeps the frames that the parser produces. LoadLip demands the
 * resource, lets Parse choose the text or binary reader by type, and takes over the parser's
 * arrays. m_bLoaded records that a demand is outstanding, which UnloadLip ends.
 */
#include "core/formats/CLIP.h"

#include "core/formats/CLipParser.h"

template <>
int CLipHolder<CResLIP, RESTYPE_LIP>::Parse(CLipParser& parser, const char* data, const char* end) {
    return parser.LoadRawLipFile(data, end);
}

template <>
int CLipHolder<CResBIP, RESTYPE_BIP>::Parse(CLipParser& parser, const char* data, const char* end) {
    return parser.LoadBinaryLipFile(data, end);
}

template <class T, RESTYPE type>
int CLipHolder<T, type>::LoadLip(const CExoString& name) {
    constexpr float rest = 0.3f, millisecondsPerSecond = 1000.0f;
    // Must come before SetResRef, while m_resource is still the one to release.
    UnloadLip();
    this->SetResRef(name, 0);
    if (!this->m_resource)
        return 0;
    const auto* data = static_cast<const char*>(this->m_resource->Demand());
    if (!data)
        return 0;
    CLipParser parser;
    if (!Parse(parser, data, data + this->m_resource->GetSize())) {
        // UnloadLip would skip this release, as m_bLoaded is not set yet.
        this->m_resource->Release();
        return 0;
    }
    // The parser counts in milliseconds: 2500 becomes 2.8 seconds with the rest.
    m_fDuration = parser.m_fDuration / millisecondsPerSecond + rest;
    m_nNumVisemes = static_cast<uint32_t>(parser.GetFrameCount());
    m_aFrameBytes = std::move(parser.m_aFrameBytes);
    m_aExtraValues = std::move(parser.m_aExtraValues);
    m_bLoaded = true;
    return 1;
}

template <class T, RESTYPE type>
void CLipHolder<T, type>::UnloadLip() {
    if (!m_bLoaded)
        return;
    this->m_resource->Release();
    m_bLoaded = false;
    m_nNumVisemes = 0;
    m_aFrameBytes = {};
    m_aExtraValues = {};
}

// The member bodies are visible only here, so each type in use needs its instantiation.
template class CLipHolder<CResLIP, RESTYPE_LIP>;
template class CLipHolder<CResBIP, RESTYPE_BIP>;
