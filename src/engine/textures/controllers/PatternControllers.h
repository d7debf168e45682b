#pragma once

// The texture controllers that draw patterns and noise, and the one that turns the pages of a sheet.

#include "engine/textures/controllers/TextureController.h"

#include <array>

// "life": the cellular automaton, one generation every fifth frame. Cells whiten with age and leave a fading
// trace.
class LifeTextureController : public TextureController {
public:
    using TextureController::TextureController;
    void Init() override;
    void Control() override;

private:
    std::array<uint8_t, 4> NextCell(const PixelBytes& cells, int row, int column) const;
};

// "perlin": fades from one picture of layered noise to the next, four times a second.
class PerlinTextureController : public TextureController {
public:
    using TextureController::TextureController;
    void Init() override;
    void Control() override;

private:
    PixelBytes BuildPerlinImage() const;

    PixelBytes m_from;
    PixelBytes m_to;
    float m_blend = 0;
};

// "cycle": shows the cells of a sheet one after another.
class CycleTIDTextureController : public TextureController {
public:
    using TextureController::TextureController;
    void Init() override {}
    void Control() override;
    void ParseField(char* line) override;

private:
    float m_framesPerSecond = 1;
    bool m_loop = true;
    int m_frame = 0;
    float m_elapsed = 0;
    bool m_finished = false;
};

// "random": new white noise in every frame.
class RandomTextureController : public TextureController {
public:
    using TextureController::TextureController;
    void Init() override { Prepare(); }
    void Control() override;
    bool UsesPicture() const override { return false; }
};

// "ringtexdistort": rings that run toward the middle, as offsets in the green and red channels.
class RingDistortTextureController : public TextureController {
public:
    using TextureController::TextureController;
    void Init() override { Prepare(); }
    void Control() override;
    bool IsLinear() const override { return true; }
    bool UsesPicture() const override { return false; }

private:
    std::array<uint8_t, 4> RingPixel(int row, int column) const;

    float m_phase = 0;
};
