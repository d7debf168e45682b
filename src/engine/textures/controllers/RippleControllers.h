#pragma once

// The texture controllers that simulate a surface of water.

#include "engine/textures/controllers/HeightGrid.h"
#include "engine/textures/controllers/TextureController.h"

// "water": a coarse grid of springs, whose coupling slowly turns like a wind. It steps every second frame.
class WaterTextureController : public TextureController {
public:
    using TextureController::TextureController;
    void Init() override;
    void Control() override;
    void ParseField(char* line) override;

private:
    void TurnWind(float dt);
    void Simulate(float dt);

    int m_gridWidth = 31;
    int m_gridHeight = 31;
    float m_forceCycleSpeed = 57.295776f; // both in degrees per second
    float m_angleCycleSpeed = 2.8647888f;
    float m_forcePhase = 0;
    float m_anglePhase = 0;
    bool m_resting = false;
    HeightGrid m_heights;
    HeightGrid m_nextHeights;
    HeightGrid m_velocities;
    PixelBytes m_heightImage;
};

// "wave": the wave equation, with one cell for each pixel.
class WaveTextureController : public TextureController {
public:
    using TextureController::TextureController;
    void Init() override;
    void Control() override;

private:
    HeightGrid m_current;
    HeightGrid m_previous;
};

// "vindel": a pond with rings. The picture glides from one step of a coarse grid to the next, and is made
// over three frames: its upper half, its lower half, the upload.
class VindelTextureController : public TextureController {
public:
    explicit VindelTextureController(CZypTexture& texture);
    void Init() override;
    void Control() override;
    void ParseField(char* line) override;

private:
    void BuildVindelImage();
    void Glide();
    void Resample(int firstRow, int endRow);
    void ShowHeights();

    int m_gridWidth = 15;
    int m_gridHeight = 15;
    float m_blend = 0;
    float m_waited = 0;
    int m_phase = 0;
    HeightGrid m_current;
    HeightGrid m_previous;
    PixelBytes m_heightImage;
};
