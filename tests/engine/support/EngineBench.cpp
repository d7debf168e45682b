/*
 * Starts the engine on an emulated desktop in a temporary game folder, feeds it files, and draws
 * and reads frames. The constructor keeps a fixed order: desktop, current folder, settings and
 * shaders, and the window last. A frame runs from BeginFrame to EndFrame, and Frame reads the
 * picture in between. The helpers at the top pack a picture as a PNG for SavePng.
 */
#include "engine/support/EngineBench.h"

#include "core/base/Hooks.h"
#include "core/base/SettingsSerializer.h"
#include "direct3d/device/Device.h"
#include "direct3d/resources/Surface.h"
#include "engine/backend/D3DRender.h"
#include "engine/backend/RenderSystem.h"
#include "engine/backend/Zyphra.h"
#include "engine/backend/ZyphraWindow.h"
#include "engine/resources/CZyphraInterface.h"
#include "kit/formats/Model.h"
#include "pictures/EmulatedDesktop.h"

#include <zlib.h>

#include <fstream>
#include <stdexcept>

namespace {

constexpr char ResourceFolder[] = "resources";

void CopyShaders(const std::filesystem::path& gameFolder) {
    const auto baked = std::filesystem::path(BAKED_SHADERS) / "shaderpc";
    if (std::filesystem::exists(baked))
        std::filesystem::copy(baked, gameFolder / "shaderpc");
}

std::string BigEndian(uint32_t value) {
    return {static_cast<char>(value >> 24), static_cast<char>(value >> 16), static_cast<char>(value >> 8),
            static_cast<char>(value)};
}

const Bytef* BytesOf(const std::string& text) {
    return reinterpret_cast<const Bytef*>(text.data());
}

std::string PngChunk(char const* type, const std::string& contents) {
    const std::string checked = type + contents;
    // The length counts the contents alone, whereas the checksum also covers the type. "IEND"
    // without contents thus has length 0 but still a checksum.
    return BigEndian(contents.size()) + checked + BigEndian(crc32(0, BytesOf(checked), checked.size()));
}

std::string Deflate(const std::string& plain) {
    // The bound is the worst case for this length; compress replaces it with the real size, to
    // which the string is then cut.
    uLongf size = compressBound(plain.size());
    std::string packed(size, '\0');
    compress(reinterpret_cast<Bytef*>(packed.data()), &size, BytesOf(plain), plain.size());
    packed.resize(size);
    return packed;
}

} // namespace

// The log hook is remembered before the engine starts, and the destructor puts it back.
EngineBench::EngineBench(int width, int height, std::string_view settings)
    : m_interface(std::make_unique<CZyphraInterface>())
    , m_formerLog(g_coreHooks.log) {
    // The application object goes to the bundle's folder when it starts.
    StartEmulatedDesktop();
    PLX::PLX_SetCurrentDir(data.Path());

    data.Write("Brelvandor.ini", settings);
    SettingsSerializer::Init(data.Path().c_str());
    CopyShaders(data.Path());

    SetScreenSize(width, height);
    // The first tick of the window may take the frame time for too short, and change it.
    const float frameTime = DeltaT;
    if (!ZypCreateWindow("", 0, ZypWndProc))
        throw std::runtime_error("The engine didn't start:\n" + Log());
    DeltaT = frameTime;
}

EngineBench::~EngineBench() {
    // The window closes while the interface and the folder still exist, since members and base are
    // destroyed after this body.
    ZypCloseWindow();
    g_coreHooks.log = m_formerLog;
}

void EngineBench::AddResource(std::string_view fileName, std::span<const std::byte> bytes) {
    data.Write((std::filesystem::path(ResourceFolder) / fileName).string(), bytes);
    // The folder is registered again after each file, so resources can also be added while the
    // engine runs.
    resources.AddResourceDirectory(CExoString("HD0:") + ResourceFolder);
}

void EngineBench::AddResource(std::string_view fileName, std::string_view text) {
    AddResource(fileName, std::as_bytes(std::span(text)));
}

void EngineBench::Add(const kit::Resource& file) {
    AddResource(file.name + "." + kit::ResourceExtension(file.type), file.data);
}

void EngineBench::Add(const kit::Model& model) {
    AddResources(kit::ModelResources(model));
}

void EngineBench::AddResources(const std::vector<kit::Resource>& files) {
    for (const kit::Resource& file : files)
        Add(file);
}

void EngineBench::BeginFrame(Color background) {
    ZypMakeCurrent();
    D3DRender::BeginScene();
    Device()->Clear(0, nullptr, D3DCLEAR_TARGET | D3DCLEAR_ZBUFFER | D3DCLEAR_STENCIL,
                    D3DCOLOR_ARGB(background.a, background.r, background.g, background.b), 1, 0);
}

void EngineBench::EndFrame() {
    D3DRender::EndScene();
    D3DRender::SwapBuffers();
    ZypIncrementGlobalFrameCounter();
}

Picture EngineBench::Read() const {
    auto* device = static_cast<IDirect3DDevice_Mac*>(Device());
    // The device's pending choice of target has to take effect before pixels are read. The size
    // comes from that target and not from the window.
    device->PLXSyncRenderTargets();
    return ReadPicture(device->m_renderTarget->m_width, device->m_renderTarget->m_height);
}

Picture EngineBench::Frame(const std::function<void()>& draw, Color background) {
    BeginFrame(background);
    draw();
    // Reading comes before EndFrame presents the frame, while the target still holds what was
    // drawn.
    Picture picture = Read();
    EndFrame();
    return picture;
}

void EngineBench::ResetDevice() {
    RenderSystem::RequestReset();
    RenderSystem::CheckDevice();
}

IDirect3DDevice9* EngineBench::Device() const {
    return D3DRender::cm_lpd3dDevice;
}

std::string EngineBench::Log() const {
    return ReadWholeFile(data / "logs/d3d.log");
}

void SavePng(const Picture& picture, const std::string& path) {
    constexpr char NoFilter = 0;
    // Bit depth 8, colour type 2 for red, green and blue without alpha, and zeros for compression,
    // filter method and interlacing.
    const std::string eightBitsTrueColor = {8, 2, 0, 0, 0};
    std::string rows;
    for (int y = 0; y < picture.height; y++) {
        // Each row starts with its filter byte, so a width of 64 takes 1 + 64 * 3 = 193 bytes.
        rows += NoFilter;
        for (int x = 0; x < picture.width; x++) {
            const Color& color = picture.At(x, y);
            rows += {static_cast<char>(color.r), static_cast<char>(color.g), static_cast<char>(color.b)};
        }
    }
    std::ofstream(path, std::ios::binary)
        << "\x89PNG\r\n\x1A\n"
        << PngChunk("IHDR", BigEndian(picture.width) + BigEndian(picture.height) + eightBitsTrueColor)
        << PngChunk("IDAT", Deflate(rows)) << PngChunk("IEND", "");
}
