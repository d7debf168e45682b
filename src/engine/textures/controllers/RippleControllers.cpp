/*
 * Simulates water on grids whose edges wrap around, and turns the heights into a picture. Init
 * sizes the grids and must come before Control, which advances the simulation, turns heights into
 * bytes and passes them on to Show or Upload. One simulation keeps heights and velocities; the
 * other two keep the last two steps, write the new step over the older one and swap them.
 */
#include "engine/textures/controllers/RippleControllers.h"

#include "engine/resources/Parse.h"
#include "engine/textures/CZypTexture.h"
#include "engine/textures/controllers/QuickAngles.h"
#include "engine/textures/images/NormalMaps.h"
#include "platform/win32/runtime/Runtime.h"

namespace {

// The simulations blow up with longer steps.
constexpr float LongestStep = 0.04f;
// These limits hold the water and the waves well inside a byte, so their heights convert without
// wrapping.
constexpr float LowestHeight = 40;
constexpr float HighestHeight = 215;
constexpr int LargestGridSide = 256;

int RandomBelow(int end) {
    return rand_wincompatible() % end;
}

// Sizes come from text and may be zero, negative or huge; a width of 1000 becomes 256. Grids built
// from the same settings have equal sizes, which the simulations need, as they use one row and
// column for all their grids.
HeightGrid GridOfSettings(int width, int height, float value) {
    return HeightGrid(std::clamp(width, 1, LargestGridSide), std::clamp(height, 1, LargestGridSide), value);
}

// The push is from 0 to strength - 1, so strength must be at least 1 and the grid must not be
// empty.
void AddRandomImpulse(HeightGrid& grid, int strength) {
    if (!enablerandomimpulses)
        return;
    const int row = RandomBelow(grid.Height());
    const int column = RandomBelow(grid.Width());
    grid.At(row, column) += RandomBelow(strength);
}

} // namespace

// --- Water.

void WaterTextureController::ParseField(char* line) {
    TextureController::ParseField(line);
    ParseKeyword(line, "waterwidth", m_gridWidth);
    ParseKeyword(line, "waterheight", m_gridHeight);
    ParseKeyword(line, "forcecyclespeed", m_forceCycleSpeed);
    ParseKeyword(line, "anglecyclespeed", m_angleCycleSpeed);
}

// The surface starts flat and still. With equal heights there is no pull, so it stays flat until a
// random impulse arrives.
void WaterTextureController::Init() {
    Prepare();
    m_resting = false;
    m_heights = m_nextHeights = GridOfSettings(m_gridWidth, m_gridHeight, RestHeight);
    m_velocities = GridOfSettings(m_gridWidth, m_gridHeight, 0);
    m_heightImage.resize(PixelCount());
}

void WaterTextureController::Control() {
    // The exchange returns the old flag and flips it, so one frame simulates and the next returns.
    // It comes last, so calls turned away by the other tests don't flip it.
    if (!IsPrepared() || !BeginFrame() || std::exchange(m_resting, !m_resting))
        return;
    const float dt = Elapsed(LongestStep) * m_speed;
    TurnWind(dt);
    Simulate(dt);
    for (int y = 0; y < m_height; ++y) {
        for (int x = 0; x < m_width; ++x)
            m_heightImage[y * m_width + x] = FloatToInt(m_heights.Under(x, y, m_width, m_height));
    }
    ImageLowpassLowQualityBlur2(m_heightImage.data(), m_width, m_height);
    // With one byte per pixel the heights already are the picture. Show would squeeze them into
    // two channels of four bits.
    if (m_bytesPerPixel == 1)
        Upload(m_heightImage);
    else
        Show(m_heightImage);
}

void WaterTextureController::TurnWind(float dt) {
    const auto advance = [dt](float& phase, float degreesPerSecond) {
        phase += dt * degreesPerSecond / DegreesPerRadian;
        if (phase > FullTurn)
            phase -= FullTurn;
    };
    advance(m_forcePhase, m_forceCycleSpeed);
    advance(m_anglePhase, m_angleCycleSpeed);
}

void WaterTextureController::Simulate(float dt) {
    constexpr float damping = 0.025f;
    constexpr int impulse = 127;
    // The force swings between -0.05 and 0.45.
    const float force = 0.25f * QuickCosine(m_forcePhase) + 0.2f;
    const float angle = QuickCosine(m_anglePhase);
    // Opposite corners lie half a turn apart, so what one gains the other loses. With a force of
    // 0.45 and an angle of 0, corner(1) is about 0.82 and corner(5) about 0.18.
    const auto corner = [&](int eighths) {
        return 0.5f + force * QuickCosine(angle - eighths * FullTurn / 8);
    };
    const float coupling[3][3] = {{corner(1), 1, corner(3)}, {1, 0, 1}, {corner(7), 1, corner(5)}};

    // Each neighbour pulls the cell toward its own height. A still cell 10 above all its
    // neighbours has a pull of -60, as the weights add up to 6; a step of 0.04 lowers it by 0.048
    // and leaves a velocity of -2.4.
    m_heights.ForEachCell([&](int row, int column) {
        const float height = m_heights.At(row, column);
        float& velocity = m_velocities.At(row, column);
        float pull = -damping * velocity;
        for (int down = 0; down < 3; ++down) {
            for (int across = 0; across < 3; ++across)
                pull += coupling[down][across] *
                        (m_heights.Wrapped(row + down - 1, column + across - 1) - height);
        }
        // The new heights go to a second grid, so that later cells still see the old ones. The
        // height must be computed before the velocity changes, as it uses the old velocity.
        m_nextHeights.At(row, column) = height + dt * velocity + 0.5f * dt * dt * pull;
        velocity += dt * pull;
    });
    AddRandomImpulse(m_velocities, impulse);
    // A cell that hits a limit also loses its velocity, or it would go on pushing against the
    // limit.
    m_heights.ForEachCell([&](int row, int column) {
        const float next = m_nextHeights.At(row, column);
        m_heights.At(row, column) = std::clamp(next, LowestHeight, HighestHeight);
        if (next < LowestHeight || next > HighestHeight)
            m_velocities.At(row, column) = 0;
    });
}

// --- Waves.

void WaveTextureController::Init() {
    Prepare();
    m_current = m_previous = HeightGrid(m_width, m_height, RestHeight);
    // Only the current step is random. The previous one stays flat, so the surface is in motion
    // from the first frame.
    std::ranges::generate(m_current.Cells(), [] { return RandomBelow(256); });
}

void WaveTextureController::Control() {
    constexpr int impulse = 32;
    if (!IsPrepared() || !BeginFrame())
        return;
    const float coupling = Elapsed(LongestStep) * Elapsed(LongestStep);
    // The new step may overwrite m_previous in place, because a cell needs only its own older
    // value from there; the neighbours come from m_current. A flat surface stays flat: 4ch + (2 -
    // 4c)h - h = h.
    m_current.ForEachCell([&](int row, int column) {
        float& cell = m_previous.At(row, column);
        cell = coupling * m_current.SumOfEdgeNeighbours(row, column) +
               (2 - 4 * coupling) * m_current.At(row, column) - cell;
    });
    std::swap(m_current, m_previous);
    // The older step is subtracted in the next one, so adding 10 here makes the cell 10 lower
    // then.
    AddRandomImpulse(m_previous, impulse);

    PixelBytes heights(PixelCount());
    // The cell is taken by reference, so the limited height also enters the next step.
    std::ranges::transform(m_current.Cells(), heights.begin(), [](float& cell) {
        cell = std::clamp(cell, LowestHeight, HighestHeight);
        return FloatToInt(cell);
    });
    Show(heights);
}

// --- The pond.

VindelTextureController::VindelTextureController(CZypTexture& texture)
    : TextureController(texture) {
    // BeginFrame then accepts the first frame, whatever its number, unless that is -1 too.
    m_lastFrame = -1;
}

void VindelTextureController::ParseField(char* line) {
    TextureController::ParseField(line);
    ParseKeyword(line, "vindelwidth", m_gridWidth);
    ParseKeyword(line, "vindelheight", m_gridHeight);
}

void VindelTextureController::Init() {
    Prepare();
    m_blend = 0;
    m_heightImage.assign(PixelCount(), RestHeight);
    m_current = m_previous = GridOfSettings(m_gridWidth, m_gridHeight, 0);
    m_current.ForEachCell([&](int row, int column) {
        // The distance is 0 in the middle and 1 at the middle of an edge. The sine makes a crest
        // halfway out, at 0.5, and falls below zero beyond 1, toward the corners.
        const float distance =
            std::hypot(2.0f * column / m_current.Width() - 1, 2.0f * row / m_current.Height() - 1);
        m_current.At(row, column) = RestHeight * std::sin((1 - distance) * HalfTurn);
    });
    // Two steps replace both grids, so the first glide runs between two limited steps and not from
    // the raw starting shape.
    BuildVindelImage();
    BuildVindelImage();
}

void VindelTextureController::BuildVindelImage() {
    constexpr float lowest = -127, highest = 128;
    const int impulseColumn = RandomBelow(m_current.Width());
    const int impulseRow = RandomBelow(m_current.Height());
    m_current.ForEachCell([&](int row, int column) {
        // These heights lie around 0. With four neighbours at 10 and an older value of 8, the next
        // height is 20 - 8 = 12.
        float next = m_current.SumOfEdgeNeighbours(row, column) * 0.5f - m_previous.At(row, column);
        if (enablerandomimpulses && row == impulseRow && column == impulseColumn)
            next += RandomBelow(256) - 128;
        m_previous.At(row, column) = std::clamp(next, lowest, highest);
    });
    std::swap(m_current, m_previous);
}

void VindelTextureController::Control() {
    enum Phase { UpperHalf, LowerHalf, Showing, PhaseCount };
    constexpr float interval = 0.03f;
    if (!IsPrepared() || (m_waited += Elapsed()) <= interval)
        return;
    // The remainder carries over: after 0.07 seconds, 0.01 is kept and a single phase runs.
    m_waited = std::fmod(m_waited, interval);
    if (!BeginFrame())
        return;
    // Glide runs only before the upper half, so both halves are drawn with the same blend and the
    // same grids.
    switch (std::exchange(m_phase, (m_phase + 1) % PhaseCount)) {
    case UpperHalf:
        Glide();
        return Resample(0, m_height / 2);
    case LowerHalf:
        return Resample(m_height / 2, m_height);
    case Showing:
        return ShowHeights();
    }
}

void VindelTextureController::Glide() {
    constexpr float stepsPerSecond = 1.5f;
    m_blend += m_speed * Elapsed() * stepsPerSecond;
    // The step that was being approached becomes m_previous, so the picture goes on without a
    // jump. The blend stays above 0 and up to 1: 1.2 becomes 0.2, and 2 becomes 1.
    if (m_blend > 1) {
        BuildVindelImage();
        m_blend -= std::ceil(m_blend) - 1;
    }
}

void VindelTextureController::Resample(int firstRow, int endRow) {
    for (int y = firstRow; y < endRow; ++y) {
        for (int x = 0; x < m_width; ++x) {
            const float mixed = m_previous.Under(x, y, m_width, m_height) * (1 - m_blend) +
                                m_current.Under(x, y, m_width, m_height) * m_blend;
            // The grid lies around 0; adding RestHeight brings it to the level the picture was
            // filled with in Init.
            m_heightImage[y * m_width + x] = RoundToInt(mixed + RestHeight);
        }
    }
}

// A bump map takes the heights themselves, and a normal map their normals.
void VindelTextureController::ShowHeights() {
    if (m_texture.IsBumpMap()) {
        for (size_t pixel = 0; pixel < PixelCount(); ++pixel)
            std::fill_n(&m_output[pixel * m_bytesPerPixel], m_bytesPerPixel, m_heightImage[pixel]);
    } else if (m_texture.IsNormalMap()) {
        const PixelBytes normals = convertHeightFieldToNormalMap(
            m_heightImage.data(), m_width, m_height, m_width, m_height, m_texture.GetBumpMapScaling());
        // The normals come with four bytes per pixel, of which a smaller pixel takes the first
        // ones.
        for (size_t pixel = 0; pixel < PixelCount(); ++pixel)
            std::copy_n(&normals[pixel * 4], m_bytesPerPixel, &m_output[pixel * m_bytesPerPixel]);
    } else {
        // Show does its own upload, so this branch must not reach the one below.
        return Show(m_heightImage);
    }
    Upload(m_output);
}
