#pragma once

// A texture controller makes its texture move: it computes a new picture and uploads it while the texture is
// in use.
//
// The texture makes the controller that its settings name, passes every line of them on, calls Init while its
// picture is there, and calls Control at every bind. Most kinds compute a height field, one byte per pixel,
// which either distorts the texture's own picture or is spread over the colour channels.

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
    // The picture moved about by the heights, valid until the next call for any controller.
    virtual uint8_t* Distort(std::span<const uint8_t> heights);
    // Keeps a copy of the texture's picture for Distort.
    virtual void SetImage();
    void Height2Channel(std::span<const uint8_t> heights, std::vector<uint8_t>& output) const;

    // The pace of time: the speed of the scene or of the object that is being drawn, else 1.
    static inline float externalspeed = 1;

protected:
    static constexpr uint8_t RestHeight = 127;

    // True at the first call in each frame.
    bool BeginFrame();
    // The frame's time in seconds at the external speed.
    static float Elapsed(float longestFrame = 1e10f);
    size_t PixelCount() const;
    // Uploads the picture that the heights give.
    void Show(std::span<const uint8_t> heights);

    CZypTexture& m_texture;
    int32_t m_lastFrame = 0;
    int m_distort = 0;
    int m_distortAngle = 1;
    float m_distortionAmplitude = 5;
    float m_speed = 1;
    std::vector<float> m_channelScales;
    std::vector<float> m_channelOffsets;
    std::vector<uint8_t> m_picture;
    std::vector<uint8_t> m_output;
};
