/*
 * Draws patterns and noise into a texture, or steps through the cells of its sheet. A controller
 * that draws sizes its buffers in Init through Prepare, and its Control returns early when the
 * texture no longer matches them or the frame is already done. Those that make one height per
 * pixel hand the heights to Show, which colours or distorts; those that make whole pixels fill
 * m_output and hand it to Upload.
 */
#include "engine/textures/controllers/PatternControllers.h"

#include "engine/resources/Parse.h"
#include "engine/textures/CZypTexture.h"
#include "engine/textures/controllers/QuickAngles.h"
#include "platform/win32/runtime/Runtime.h"

using Pixel = std::array<uint8_t, 4>;

// --- Life. A cell lives while its first byte isn't 0; its third byte is its age, or its trace.

void LifeTextureController::Init() {
    // Remainders from 0 to 60 are dead, so about 61 cells in 100 start dead and 39 alive.
    constexpr int deadPercent = 60;
    Prepare();
    for (size_t at = 0; at < m_output.size(); at += m_bytesPerPixel) {
        const Pixel cell{uint8_t(rand_wincompatible() % 100 > deadPercent ? 255 : 0), 0, 0, 255};
        std::copy_n(cell.data(), m_bytesPerPixel, &m_output[at]);
    }
    std::ranges::copy(m_output, m_texture.GetImage());
}

void LifeTextureController::Control() {
    constexpr int framesPerGeneration = 5;
    // BeginFrame would store the frame number on each call, and the gap would never grow to five.
    // Here it is stored only when a generation is made.
    if (!IsPrepared() || texcurrentframe - m_lastFrame < framesPerGeneration)
        return;
    m_lastFrame = texcurrentframe;
    // The neighbours must be read from the old generation, while m_output is overwritten cell by
    // cell.
    const PixelBytes cells = m_output;
    uint8_t* out = m_output.data();
    for (int row = 0; row < m_height; ++row) {
        for (int column = 0; column < m_width; ++column)
            out = std::copy_n(NextCell(cells, row, column).data(), m_bytesPerPixel, out);
    }
    Upload(m_output);
}

Pixel LifeTextureController::NextCell(const PixelBytes& cells, int row, int column) const {
    constexpr int ageStep = 4, freshTrace = 128;
    // Adding the size before the remainder wraps the edges: with a height of 64, the row above row
    // 0 is 63.
    const auto cell = [&](int down, int across) {
        return &cells[((row + down + m_height) % m_height * m_width + (column + across + m_width) % m_width) *
                      m_bytesPerPixel];
    };
    const bool alive = *cell(0, 0) != 0;
    // The loop counts the cell itself too; starting a living cell at -1 takes that out again.
    int neighbours = alive ? -1 : 0;
    for (int down = -1; down <= 1; ++down) {
        for (int across = -1; across <= 1; ++across)
            neighbours += *cell(down, across) != 0;
    }
    const bool hasAge = m_bytesPerPixel >= 3;
    const int age = hasAge ? cell(0, 0)[2] : 0;
    if (neighbours == 3 || (alive && neighbours == 2)) {
        // A newborn cell goes on from the trace it finds, so a trace of 100 gives an age of 104.
        const uint8_t older = hasAge ? std::min(age + ageStep, 255) : 0;
        return {255, older, older, 255};
    }
    // A cell that has just died gets 128 whatever its age; if it stays dead, the trace is gone 32
    // generations later.
    return {0, 0, uint8_t(alive ? freshTrace : std::max(age - ageStep, 0)), 255};
}

// --- Layered noise.

void PerlinTextureController::Init() {
    Prepare();
    m_blend = 0;
    m_from = BuildPerlinImage();
    m_to = BuildPerlinImage();
}

// The noise is a square of the texture's width, which repeats down a taller texture.
PixelBytes PerlinTextureController::BuildPerlinImage() const {
    constexpr int coarsest = 4;
    std::vector<PixelBytes> layers;
    // A width of 64 gives layers with sides 4, 8, 16 and 32, and second arguments 1, 0.5, 0.25 and
    // 0.125. The test for an empty list keeps one layer for widths below 8.
    for (int side = coarsest; layers.empty() || 2 * side <= m_width; side *= 2)
        layers.push_back(ImageBuildPerlin(side, float{coarsest} / side));
    PixelBytes image(PixelCount());
    for (int row = 0; row < m_height; ++row) {
        for (int column = 0; column < m_width; ++column)
            image[row * m_width + column] =
                ImageGetPerlinPixel(layers, row % m_width, column, coarsest, m_width);
    }
    return image;
}

void PerlinTextureController::Control() {
    constexpr float picturesPerSecond = 4;
    if (!IsPrepared() || !BeginFrame())
        return;
    m_blend += Elapsed() * picturesPerSecond;
    if (m_blend > 1) {
        // The picture just reached becomes the start of the next fade, so nothing jumps: a blend
        // of 1.15 goes on as 0.15.
        m_from = std::exchange(m_to, BuildPerlinImage());
        m_blend -= std::floor(m_blend);
    }
    PixelBytes heights(PixelCount());
    std::ranges::transform(m_from, m_to, heights.begin(), [this](uint8_t from, uint8_t to) {
        return FloatToInt((1 - m_blend) * from + m_blend * to);
    });
    Show(heights);
}

// --- The cells of a sheet.

void CycleTIDTextureController::ParseField(char* line) {
    ParseKeyword(line, "fps", m_framesPerSecond);
    ParseKeyword(line, "loop", m_loop);
    TextureController::ParseField(line);
}

void CycleTIDTextureController::Control() {
    // The order matters: BeginFrame lets time count once per frame, and a rate of 0 stops the
    // sheet before the division. IsPrepared isn't asked, since it refuses a texture with several
    // cells.
    if (m_finished || !BeginFrame() || m_framesPerSecond == 0 ||
        (m_elapsed += Elapsed()) <= 1 / m_framesPerSecond)
        return;
    m_elapsed = 0;
    m_frame = (m_frame + 1) % (m_texture.GetNumX() * m_texture.GetNumY());
    // Without the loop, a sheet of four cells ends on cell 3, because the return to 0 is never
    // shown.
    m_finished = m_frame == 0 && !m_loop;
    if (!m_finished)
        m_texture.SetTIDIndex(m_frame);
}

// --- White noise.

void RandomTextureController::Control() {
    if (!IsPrepared() || !BeginFrame())
        return;
    PixelBytes heights(PixelCount());
    std::ranges::generate(heights, rand_wincompatible);
    Show(heights);
}

// --- Rings.

void RingDistortTextureController::Control() {
    constexpr float longestPhase = 100;
    if (!IsPrepared() || !BeginFrame())
        return;
    uint8_t* out = m_output.data();
    for (int row = 0; row < m_height; ++row) {
        for (int column = 0; column < m_width; ++column)
            out = std::copy_n(RingPixel(row, column).data(), m_bytesPerPixel, out);
    }
    Upload(m_output);
    m_phase += Elapsed();
    // RingPixel multiplies the phase by 25, a whole number, so dropping full turns leaves the
    // rings where they are.
    m_phase = m_phase > longestPhase ? 0 : std::fmod(m_phase, FullTurn);
}

Pixel RingDistortTextureController::RingPixel(int row, int column) const {
    constexpr float radiansAcross = 60, radiansPerSecond = 25, largestOffset = 0.03f;
    // The row is divided by the width too, which keeps the rings round on a texture that isn't
    // square.
    const float y = (row + 1.0f) / m_width - 0.5f;
    const float x = (column + 1.0f) / m_width - 0.5f;
    const float radius = std::sqrt(x * x + y * y);
    // Dividing by the radius makes (x, y) a unit direction, so the shift is at most 0.03 long and
    // its bytes stay between 120 and 135. The middle has no direction and gets no shift.
    const float offset = radius == 0 ? 0
                                     : QuickCosine(radiansAcross * radius + radiansPerSecond * m_phase) *
                                           largestOffset / radius;
    const auto encode = [offset](float along) {
        return static_cast<uint8_t>(std::clamp(RoundToInt(255 * (0.5f + along * offset)), 0, 255));
    };
    return {255, encode(y), encode(x), 255};
}
