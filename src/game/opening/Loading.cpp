/*
 * Turns game resources into Direct3D textures, shaders and mesh buffers. Each Loader method holds
 * its resource only while it copies or assembles it, so the result doesn't depend on the resource
 * afterwards. A failure throws nothing: the method reports the name to Miss and returns an empty
 * result, and the caller can go on loading. Meshes name the materials of their parts, but loading
 * the shaders for them is left to the user of the mesh.
 */
#include "game/opening/Loading.h"

#include "core/formats/CResGFF.h"
#include "core/formats/CResTGA.h"
#include "core/resources/CResHelper.h"
#include "direct3d/d3dx9.h"

#include <algorithm>
#include <cstring>

namespace {

// A resource that stays loaded as long as this.
template <class Resource, RESTYPE type>
class Loaded : public CResHelper<Resource, type> {
public:
    explicit Loaded(const CResRef& name) {
        this->SetResRef(name);
        m_data = this->m_resource ? this->m_resource->Demand() : nullptr;
    }
    ~Loaded() override {
        // Released only if Demand gave data, so that the two calls stay paired.
        if (m_data)
            this->m_resource->Release();
    }

    Resource* operator->() const { return this->m_resource; }
    explicit operator bool() const { return m_data; }

private:
    void* m_data;
};

// Rows come from the bottom up and their pixels from blue to red.
void CopyPicture(const uint8_t* pixels, uint32_t width, uint32_t height, const D3DLOCKED_RECT& locked) {
    for (uint32_t row = 0; row < height; ++row) {
        // Output row 0 of a picture 4 rows high reads input row 3. The output steps by Pitch,
        // which can be larger than width * 4.
        const uint8_t* in = pixels + size_t{height - 1 - row} * width * 4;
        auto* out = static_cast<uint8_t*>(locked.pBits) + size_t{row} * locked.Pitch;
        for (uint32_t column = 0; column < width; ++column, in += 4, out += 4) {
            for (int channel = 0; channel < 3; ++channel)
                out[channel] = static_cast<uint8_t>(in[2 - channel] * in[3] / 255);
            out[3] = in[3];
        }
    }
}

// The result is empty if the text is missing or doesn't assemble. CodeOf can't take an empty one,
// so its callers test for that first.
Held<ID3DXBuffer> AssembleResource(const CResRef& name) {
    Held<ID3DXBuffer> code;
    const Loaded<CRes, RESTYPE_TXT> text(name);
    if (text)
        D3DXAssembleShader(static_cast<const char*>(text->GetData()), text->GetSize(), nullptr, nullptr, 0,
                           Into(code), nullptr);
    return code;
}

const DWORD* CodeOf(const Held<ID3DXBuffer>& code) {
    return static_cast<const DWORD*>(code->GetBufferPointer());
}

std::vector<BYTE> ReadBytes(const CResGFF& file, const CResStruct& part, const char* label) {
    std::vector<BYTE> bytes(file.GetFieldVOIDSize(&part, label));
    int found = 0;
    file.ReadFieldVOID(&part, bytes.data(), static_cast<uint32_t>(bytes.size()), label, found, nullptr);
    return bytes;
}

template <class Buffer>
void Fill(Held<Buffer>& buffer, const std::vector<BYTE>& bytes) {
    void* data = nullptr;
    // An empty buffer, one that couldn't be created, is skipped. The sizes 0, 0 lock all of it,
    // and LoadPart created it with exactly the size of these bytes.
    if (buffer && SUCCEEDED(buffer->Lock(0, 0, &data, 0))) {
        std::memcpy(data, bytes.data(), bytes.size());
        buffer->Unlock();
    }
}

MeshPart LoadPart(IDirect3DDevice9* device, const CResGFF& file, const CResStruct& source) {
    MeshPart part;
    int found = 0;
    part.material = file.ReadFieldCResRef(&source, "Material", found, {}).GetResRefStr();
    const auto vertices = ReadBytes(file, source, "Vertices");
    const auto indices = ReadBytes(file, source, "Indices");
    const auto vertexSize = static_cast<UINT>(vertices.size()), indexSize = static_cast<UINT>(indices.size());
    // The counts come from the sizes in bytes: 132 bytes of indices make 132 / 6 = 22 triangles.
    part.vertexCount = vertexSize / MeshPart::VertexSize;
    part.triangleCount = indexSize / (3 * sizeof(uint16_t));
    // Managed buffers outlive a reset of the device, unlike a Canvas. Indices of 16 bits let a
    // part address at most 65536 vertices.
    device->CreateVertexBuffer(vertexSize, 0, 0, D3DPOOL_MANAGED, Into(part.vertices), nullptr);
    device->CreateIndexBuffer(indexSize, 0, D3DFMT_INDEX16, D3DPOOL_MANAGED, Into(part.indices), nullptr);
    Fill(part.vertices, vertices);
    Fill(part.indices, indices);
    return part;
}

} // namespace

void Loader::Miss(const CResRef& name, const char* extension) {
    // Only the first miss is kept; later ones don't overwrite it.
    if (m_missing.empty())
        m_missing = std::string(CExoString(name.GetResRefStr()).LowerCase().CStr()) + extension;
}

Held<IDirect3DTexture9> Loader::Picture(const CResRef& name) {
    Held<IDirect3DTexture9> texture;
    const Loaded<CResTGA, RESTYPE_TGA> image(name);
    uint32_t width = 0, height = 0;
    uint8_t bits = 0;
    // The size is checked before the texture exists, because CopyPicture reads four bytes for
    // every pixel and would run past a shorter picture. An unfit image leaves the texture empty
    // and ends in the same Miss below.
    if (image && image->GetTGAAttrib(&width, &height, &bits) && bits == 32 &&
        image->GetTGASize() >= size_t{width} * height * 4)
        m_device->CreateTexture(width, height, 0, D3DUSAGE_AUTOGENMIPMAP, D3DFMT_A8B8G8R8, D3DPOOL_MANAGED,
                                Into(texture), nullptr);
    D3DLOCKED_RECT locked{};
    if (!texture || FAILED(texture->LockRect(0, &locked, nullptr, 0))) {
        Miss(name, ".tga");
        return nullptr;
    }
    CopyPicture(image->GetTGADataPtr(), width, height, locked);
    texture->UnlockRect(0);
    return texture;
}

Held<IDirect3DVertexShader9> Loader::VertexShader(const CResRef& name) {
    Held<IDirect3DVertexShader9> shader;
    const auto code = AssembleResource(name);
    // The order matters: the test for empty code keeps CodeOf from being called on it.
    if (!code || FAILED(m_device->CreateVertexShader(CodeOf(code), Into(shader))))
        Miss(name, ".txt");
    return shader;
}

Held<IDirect3DPixelShader9> Loader::PixelShader(const CResRef& name) {
    Held<IDirect3DPixelShader9> shader;
    const auto code = AssembleResource(name);
    if (!code || FAILED(m_device->CreatePixelShader(CodeOf(code), Into(shader))))
        Miss(name, ".txt");
    return shader;
}

std::vector<MeshPart> Loader::Mesh(const CResRef& name) {
    std::vector<MeshPart> parts;
    const CResGFF file(RESTYPE_GFF, "MESH", name);
    CResStruct top;
    CResList list;
    if (file.GetTopLevelStruct(&top) && file.GetList(&list, &top, "Parts"))
        for (uint32_t i = 0; i < file.GetListCount(&list); ++i) {
            CResStruct part;
            file.GetListElement(&part, &list, i);
            parts.push_back(LoadPart(m_device, file, part));
        }
    // A file that can't be read, one without the list and one with an empty list all end here as a
    // miss.
    if (parts.empty())
        Miss(name, ".gff");
    return parts;
}
