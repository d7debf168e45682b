#pragma once

// The whole engine without a screen: platform, base library, resources, settings, window and device, with the
// sample's shaders. The game's data is a temporary folder, which is the current one. One bench at a time.
//
//     EngineBench bench(32, 32);
//     bench.AddResource("quad.mdl", bytes);
//     const Picture picture = bench.Frame([&] { ... });
//
// Objects, scenes and cameras are destroyed before the bench. For comparing pictures there is SamePicture in
// "pictures/PictureBench.h".

#include "kit/Resource.h"
#include "pictures/Picture.h"
#include "support/ResourceLibrary.h"

#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>

class CZyphraInterface;
struct IDirect3DDevice9;

namespace kit {
struct Model;
}

class EngineBench : public ResourceLibrary {
public:
    // The settings are the text of the settings file, such as "[Render]\nSkinSW=1\n". Throws without a
    // device.
    explicit EngineBench(int width = 64, int height = 64, std::string_view settings = {});
    ~EngineBench();

    // A resource by its file name, such as "quad.mdl". It replaces one of the same name.
    void AddResource(std::string_view fileName, std::span<const std::byte> bytes);
    void AddResource(std::string_view fileName, std::string_view text);
    void Add(const kit::Resource& file);
    // The model's files. They don't hold its materials and textures.
    void Add(const kit::Model& model);
    void AddResources(const std::vector<kit::Resource>& files);
    // A loose file below the game's folder, such as "fonts/small.ini".
    void AddFile(std::string_view path, std::span<const std::byte> bytes) { data.Write(path, bytes); }
    void AddFile(std::string_view path, std::string_view text) { data.Write(path, text); }

    // Builds the waiting textures, opens the scene and clears colour, depth and stencil.
    void BeginFrame(Color background = {});
    // Closes the scene, presents it and counts the frame.
    void EndFrame();
    // What the current render target holds.
    Picture Read() const;
    // One whole frame, and what it showed.
    Picture Frame(const std::function<void()>& draw, Color background = {});

    // Takes the road of a lost device, at once.
    void ResetDevice();

    IDirect3DDevice9* Device() const;
    // All that was logged since the bench was made.
    std::string Log() const;

private:
    std::unique_ptr<CZyphraInterface> m_interface;
    void (*m_formerLog)(char const*);
};

// For looking at. The path is one of the host, and had better be absolute.
void SavePng(const Picture& picture, const std::string& path);
