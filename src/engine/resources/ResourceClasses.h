#pragma once

// The resource classes of the engine's data. Most are just their bytes; CResTXB judges its header.

#include "core/resources/CRes.h"
#include "engine/resources/Rasters.h"

#include <optional>

class ByteReader;

// The data pointer and the size are null and 0 while the resource isn't loaded.
class CResBytes : public CRes {
public:
    int OnResourceServiced() override;
    int OnResourceFreed() override;

protected:
    void* m_bytes = nullptr;
    uint32_t m_byteCount = 0;
};

// A model.
class CResMDL : public CResBytes {
public:
    void* GetMDLDataPtr() const { return m_bytes; }
    uint32_t GetMDLSize() const { return m_byteCount; }
};

// The vertices of a model.
class CResMDX : public CResBytes {
public:
    void* GetMDXDataPtr() const { return m_bytes; }
    uint32_t GetMDXSize() const { return m_byteCount; }
};

// A material as text.
class CResMAT : public CResBytes {
public:
    void* GetMATDataPtr() const { return m_bytes; }
    uint32_t GetMATSize() const { return m_byteCount; }
};

// A binary material.
class CResMAB : public CResBytes {
public:
    void* GetMABDataPtr() const { return m_bytes; }
    uint32_t GetMABSize() const { return m_byteCount; }
};

// The settings of a texture.
class CResTXI : public CResBytes {
public:
    void* GetTXIDataPtr() const { return m_bytes; }
    uint32_t GetTXISize() const { return m_byteCount; }
};

// Which rooms see one another.
class CResVIS : public CResBytes {
public:
    void* GetVISDataPtr() const { return m_bytes; }
    uint32_t GetVISSize() const { return m_byteCount; }
};

// Raw data of the game.
class CResPVD : public CRes {};

// A processed texture: a header, the pixels, and the text of the texture's settings.
class CResTXB : public CRes {
public:
    static constexpr uint32_t HeaderSize = 128;
    // Everything but the size of the settings. Nothing for a header that is cut short.
    static std::optional<RasterAttributes> ReadHeader(ByteReader file);

    // Refuses a resource that doesn't hold the pixels which its header announces.
    int OnResourceServiced() override;
    int OnResourceFreed() override;

    // 0 and null while the resource isn't loaded.
    int GetTXBAttrib(RasterAttributes* attributes) const;
    uint8_t* GetTXBDataPtr() const {
        return m_attributes ? static_cast<uint8_t*>(GetData()) + HeaderSize : nullptr;
    }
    uint32_t GetTXBSize() const { return m_attributes ? m_attributes->StoredSize() : 0; }
    uint8_t* GetTXBTXIPtr() const { return GetTXBDataPtr() + GetTXBSize(); }
    uint32_t GetTXBTXISize() const { return m_attributes ? m_attributes->txiSize : 0; }

private:
    std::optional<RasterAttributes> m_attributes;
};
