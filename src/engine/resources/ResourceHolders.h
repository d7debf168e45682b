#pragma once

// A holder keeps one resource of the engine demanded, from its load to its unload or its end.
//
// Each load answers 1 or 0, and demands only once however often it is called. While nothing is loaded the
// getters give null and 0.

#include "core/formats/CLYT.h"
#include "core/formats/CResTGA.h"
#include "core/resources/CResHelper.h"
#include "engine/resources/ResourceClasses.h"

template <class T, RESTYPE type>
class ResourceHolder : public CResHelper<T, type> {
public:
    static constexpr RESTYPE Type = type;

    explicit ResourceHolder(const CResRef& name, int request = 0) { this->SetResRef(name, request); }
    ~ResourceHolder() override { Unload(); }

    int Load() {
        if (!m_loaded && this->m_resource)
            m_loaded = this->m_resource->Demand() != nullptr;
        return m_loaded;
    }

    void Unload() {
        if (m_loaded)
            this->m_resource->Release();
        m_loaded = false;
    }

protected:
    template <class Result, class Owner>
    Result Ask(Result (Owner::*getter)() const) const {
        return m_loaded ? (this->m_resource->*getter)() : Result{};
    }

    bool m_loaded = false;
};

class CZyphraModel : public ResourceHolder<CResMDL, RESTYPE_MDL> {
public:
    using ResourceHolder::ResourceHolder;
    int LoadModel() { return Load(); }
    void UnloadModel() { Unload(); }
    void* GetModelDataPtr() const { return Ask(&CResMDL::GetMDLDataPtr); }
    uint32_t GetModelDataSize() const { return Ask(&CResMDL::GetMDLSize); }
};

class CZyphraModelX : public ResourceHolder<CResMDX, RESTYPE_MDX> {
public:
    using ResourceHolder::ResourceHolder;
    void* GetModelDataPtr() const { return Ask(&CResMDX::GetMDXDataPtr); }
    uint32_t GetModelDataSize() const { return Ask(&CResMDX::GetMDXSize); }
};

class CZyphraMAT : public ResourceHolder<CResMAT, RESTYPE_MAT> {
public:
    using ResourceHolder::ResourceHolder;
    int LoadMAT() { return Load(); }
    void UnloadMAT() { Unload(); }
    void* GetMATDataPtr() const { return Ask(&CResMAT::GetMATDataPtr); }
    uint32_t GetMATDataSize() const { return Ask(&CResMAT::GetMATSize); }
};

class CZyphraMAB : public ResourceHolder<CResMAB, RESTYPE_MAB> {
public:
    using ResourceHolder::ResourceHolder;
    int LoadMAB() { return Load(); }
    void UnloadMAB() { Unload(); }
    void* GetMABDataPtr() const { return Ask(&CResMAB::GetMABDataPtr); }
    uint32_t GetMABDataSize() const { return Ask(&CResMAB::GetMABSize); }
};

class CZyphraTXI : public ResourceHolder<CResTXI, RESTYPE_TXI> {
public:
    using ResourceHolder::ResourceHolder;
    int LoadTXI() { return Load(); }
    void UnloadTXI() { Unload(); }
    void* GetTXIDataPtr() const { return Ask(&CResTXI::GetTXIDataPtr); }
    uint32_t GetTXIDataSize() const { return Ask(&CResTXI::GetTXISize); }
};

class CZyphraLayout : public ResourceHolder<CResLYT, RESTYPE_LYT> {
public:
    using ResourceHolder::ResourceHolder;
    void* GetLayoutDataPtr() const { return Ask(&CRes::GetData); }
    uint32_t GetLayoutDataSize() const { return Ask(&CRes::GetSize); }
};

class CZyphraVisibility : public ResourceHolder<CResVIS, RESTYPE_VIS> {
public:
    using ResourceHolder::ResourceHolder;
    int LoadVisibility() { return Load(); }
    // Also forgets the name.
    void UnloadVisibility() {
        Unload();
        SetResRef(CResRef());
    }
    void* GetVisibilityDataPtr() const { return Ask(&CResVIS::GetVISDataPtr); }
    uint32_t GetVisibilityDataSize() const { return Ask(&CResVIS::GetVISSize); }
};

// Raw data, which the game also reads for itself. It expects to be the only user of its resource.
class BinaryDataResource : public ResourceHolder<CResPVD, RESTYPE_PVD> {
public:
    explicit BinaryDataResource(const CResRef& name)
        : ResourceHolder(name) {}
    int LoadBytes();
    void UnloadBytes() { Unload(); }
    void* GetDataBytes() const { return Ask(&CRes::GetData); }
    uint32_t GetDataSize() const { return Ask(&CRes::GetSize); }
};

class CZyphraProcessedTexture : public ResourceHolder<CResTXB, RESTYPE_TXB> {
public:
    using ResourceHolder::ResourceHolder;
    // Refuses a texture of an unknown pixel size.
    int LoadTexture();
    void UnloadTexture() { Unload(); }
    // Reads the header without loading the texture.
    int ReadProcessedTextureHeader(RasterAttributes* attributes);

    int GetProcessedTextureAttrib(RasterAttributes* attributes) const;
    uint8_t* GetProcessedTextureDataPtr() const { return Ask(&CResTXB::GetTXBDataPtr); }
    uint32_t GetProcessedTextureDataSize() const { return Ask(&CResTXB::GetTXBSize); }
    uint8_t* GetProcessedTextureTXIPtr() const { return Ask(&CResTXB::GetTXBTXIPtr); }
    uint32_t GetProcessedTextureTXISize() const { return Ask(&CResTXB::GetTXBTXISize); }
};

class CZyphraTexture : public ResourceHolder<CResTGA, RESTYPE_TGA> {
public:
    using ResourceHolder::ResourceHolder;
    // Refuses a picture that is cut short, or has other than 8, 24 or 32 bits per pixel.
    int LoadTexture();
    void UnloadTexture() { Unload(); }
    // Reads the header without loading the picture.
    int ReadTextureHeader(int32_t* width, int32_t* height, int32_t* bytesPerPixel);

    int GetTextureAttrib(int32_t* width, int32_t* height, int32_t* bytesPerPixel) const;
    uint8_t* GetTextureDataPtr() const { return m_loaded ? m_resource->GetTGADataPtr() : nullptr; }
    uint32_t GetTextureDataSize() const { return Ask(&CResTGA::GetTGASize); }
};
