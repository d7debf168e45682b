#pragma once

// A texture controller makes its texture move: it computes a new picture and uploads it while the texture is
// in use.
//
// The texture makes the controller that its settings name, passes every line of them on, and calls Control at
// every bind. It calls Init while its picture is there, if that is one uncompressed cell; without Init a
// controller draws nothing. Most kinds compute a height field, one byte per pixel, which either distorts the
// texture's own picture or is spread over the colour channels.

#include "engine/textures/images/Image.h"

#include <cstdint>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

class CZypTexture;

// Counts the frames; a controller does its work at most once in each.
inline int32_t texcurrentframe = 0;
// Lets the simulations disturb themselves, so that they never come to rest.
inline int enablerandomimpulses = 1;

class TextureController {
public:
    // Null for a word that names no kind. The case counts.
    static std::unique_ptr<TextureController> Create(std::string_view procedureType, CZypTexture& texture);

    explicit TextureController(CZypTexture& texture)
        : m_texture(texture) {}
    virtual ~TextureController() = default;

    virtual void Control() = 0;
    virtual void Init() = 0;
    virtual void ParseField(char* line);
    // The texture gets one level and is clamped.
    virtual bool IsLinear() const { return false; }
    // False for the kinds whose texture doesn't load a picture.
    virtual bool UsesPicture() const { return true; }

    // The pace of time: the speed of the scene or of the object that is being drawn, else 1.
    static inline float externalspeed = 1;

protected:
    static constexpr uint8_t RestHeight = 127;

    // The first step of Init: takes the texture's measures, and its picture if that is to be distorted.
    void Prepare();
    // Init has run, and the texture still has the measures that it had then.
    bool IsPrepared() const;
    // True at the first call in each frame.
    bool BeginFrame();
    // The frame's time in seconds at the external speed.
    static float Elapsed(float longestFrame = 1e10f);
    size_t PixelCount() const { return size_t(m_width) * m_height; }

    // Uploads the picture that the heights give.
    void Show(std::span<const uint8_t> heights);
    // Uploads pixels of the texture's own size.
    void Upload(PixelBytes& pixels);

    CZypTexture& m_texture;
    int m_width = 0;
    int m_height = 0;
    int m_bytesPerPixel = 0;
    int32_t m_lastFrame = 0;
    float m_speed = 1;
    PixelBytes m_output;

private:
    void SetImage();
    // Both fill the output.
    void Distort(std::span<const uint8_t> heights);
    void Height2Channel(std::span<const uint8_t> heights);
    int ChannelValue(size_t channel, int height, int fullValue) const;

    int m_distort = 0;
    int m_distortAngle = 1;
    float m_distortionAmplitude = 5;
    std::vector<float> m_channelScales;
    std::vector<float> m_channelOffsets;
    PixelBytes m_picture;
};
