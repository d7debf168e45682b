/*
 * Gives COM-style objects a common reference count, and ties interface types to their identifiers
 * at compile time. An object starts with one reference, which belongs to its creator; a successful
 * QueryInterface adds another, and each is given back by Release. PLX_uuidof has no general
 * definition, so using it with a type that has no specialisation fails to compile.
 */
#pragma once

// The base of every COM-style object: it counts its references and deletes itself with the last one.
//
// The counts are plain integers, since these objects belong to the main thread.

#include "platform/win32/WindowsTypes.h"

class IUnknown_Mac {
public:
    IUnknown_Mac() = default;
    // A copy would take over a count of references that point to the other object.
    IUnknown_Mac(const IUnknown_Mac&) = delete;
    IUnknown_Mac& operator=(const IUnknown_Mac&) = delete;

    virtual HRESULT QueryInterface(const GUID& iid, void** out);
    virtual ULONG AddRef();
    virtual ULONG Release();
    // Virtual because Release deletes through this base class.
    virtual ~IUnknown_Mac() = default;

protected:
    ULONG m_references = 1;
    ULONG m_keepAlive = 0; // while it isn't 0, an object without references stays
};

using IUnknown = IUnknown_Mac;
using LPUNKNOWN = IUnknown*;

// Names are enough here, since these types serve only as template arguments below.
struct IStream;
struct IGameExplorer;
struct GameExplorer;
struct IXMLDOMElement;
struct IXMLDOMDocument2;
struct IBackgroundCopyCallback;
struct IWbemLocator;
struct WbemLocator;
struct INetworkListManager;

namespace PLX {

// The published identifier of an interface or class: PLX_uuidof<IStream>::uuid.
template <class T>
struct PLX_uuidof;

// IUnknown is an alias, so this is the entry of IUnknown_Mac itself.
template <>
struct PLX_uuidof<IUnknown> {
    static constexpr GUID uuid{0x00000000, 0x0000, 0x0000, {0xC0, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x46}};
};
template <>
struct PLX_uuidof<IStream> {
    static constexpr GUID uuid{0x0000000C, 0x0000, 0x0000, {0xC0, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x46}};
};
template <>
struct PLX_uuidof<IGameExplorer> {
    static constexpr GUID uuid{0xE7B2FB72, 0xD728, 0x49B3, {0xA5, 0xF2, 0x18, 0xEB, 0xF5, 0xF1, 0x34, 0x9E}};
};
template <>
struct PLX_uuidof<GameExplorer> {
    static constexpr GUID uuid{0x9A5EA990, 0x3034, 0x4D6F, {0x91, 0x28, 0x01, 0xF3, 0xC6, 0x10, 0x22, 0xBC}};
};
template <>
struct PLX_uuidof<IXMLDOMElement> {
    static constexpr GUID uuid{0x2933BF86, 0x7B36, 0x11D2, {0xB2, 0x0E, 0x00, 0xC0, 0x4F, 0x98, 0x3E, 0x60}};
};
// Differs from IXMLDOMElement only in the last byte of Data1, so a comparison has to cover the
// whole identifier.
template <>
struct PLX_uuidof<IXMLDOMDocument2> {
    static constexpr GUID uuid{0x2933BF95, 0x7B36, 0x11D2, {0xB2, 0x0E, 0x00, 0xC0, 0x4F, 0x98, 0x3E, 0x60}};
};
template <>
struct PLX_uuidof<IBackgroundCopyCallback> {
    static constexpr GUID uuid{0x97EA99C7, 0x0186, 0x4AD4, {0x8D, 0xF9, 0xC5, 0xB4, 0xE0, 0xED, 0x6B, 0x22}};
};
template <>
struct PLX_uuidof<IWbemLocator> {
    static constexpr GUID uuid{0xDC12A687, 0x737F, 0x11CF, {0x88, 0x4D, 0x00, 0xAA, 0x00, 0x4B, 0x2E, 0x24}};
};
template <>
struct PLX_uuidof<WbemLocator> {
    static constexpr GUID uuid{0x4590F811, 0x1D3A, 0x11D0, {0x89, 0x1F, 0x00, 0xAA, 0x00, 0x4B, 0x2E, 0x24}};
};
template <>
struct PLX_uuidof<INetworkListManager> {
    static constexpr GUID uuid{0xDCB00000, 0x570F, 0x4A9B, {0x8D, 0x69, 0x19, 0x9F, 0xDB, 0xA5, 0x72, 0x3B}};
};

} // namespace PLX

inline constexpr GUID IID_IUnknown = PLX::PLX_uuidof<IUnknown>::uuid;
