/*
 * Computes the wind at a point as the sum of a global part, shaped by a travelling sine wave, and
 * the pushes of short-lived point sources. updateTimer moves the wave by storing a phase, and the
 * const queries combine that phase with the position, so queries for one place agree until the
 * next update. Sines come from tables of 32 steps, so gusts and turns change in small jumps. The
 * free functions at the end pick a scene's manager and convert between degrees and radians. The
 * wave's pace and strength are globals, so an update for one scene can change the waves of the
 * others.
 */
#include "engine/animation/WindManager.h"

#include "engine/animation/Random.h"
#include "engine/scene/Scene.h"

#include <algorithm>

float windPeriodAdjustment = 1;
float windWaveModulator = 1;

namespace {

constexpr float Wavelength = 5;
constexpr float CalmestShare = 0.25f;
constexpr float LeastDeviation = 0.001f;
constexpr float ShortestUpdateInterval = 0.001f;
constexpr Vector NoScene{-1, -1, -1};

constexpr int TableSteps = 32;
constexpr float TableStep = 0.19634955f;

// Builds a full turn from a quarter of it: the second quarter mirrors the first, and the second
// half repeats the first half with the sign turned. For step 20, 20 % 16 = 4 picks 0.7071, and
// being past 16 makes it -0.7071, the sine of 225 degrees. Eight steps ahead give the cosine.
constexpr std::array<float, TableSteps> MakeSineTable(int stepsAhead) {
    constexpr float quarter[] = {
        0, 0.19509032f, 0.38268343f, 0.55557023f, 0.70710678f, 0.83146961f, 0.92387953f, 0.98078528f, 1};
    std::array<float, TableSteps> table{};
    for (int i = 0; i < TableSteps; i++) {
        const int step = (i + stepsAhead) % TableSteps;
        const float size = quarter[std::min(step % 16, 16 - step % 16)];
        table[i] = step < 16 ? size : -size;
    }
    return table;
}

constexpr auto sinLookUpTable = MakeSineTable(0);
constexpr auto cosLookUpTable = MakeSineTable(TableSteps / 4);

// The mask wraps whole turns and negative angles alike: one step below 0 gives -1 & 31 = 31. This
// relies on TableSteps being a power of two.
int TableIndex(float angle) {
    return FloatToInt(std::round(angle / TableStep)) & (TableSteps - 1);
}

// Adds up squares of ever smaller size and strength.
WindManager::NoiseField MakeNoise() {
    WindManager::NoiseField field{};
    const int side = static_cast<int>(field.size());
    for (int size = side; size >= 1; size /= 2) {
        // The squares have sides of 16, 8, 4, 2 and 1 and values below 0.5, 0.25, 0.125, 0.062 and
        // 0.031, so a cell stays below 1. A field takes 341 draws from the shared random sequence.
        const int thousandths = 500 / (side / size);
        for (int top = 0; top < side; top += size) {
            for (int left = 0; left < side; left += size) {
                const float value = static_cast<float>(rand_wincompatible() % thousandths) / 1000;
                for (int cell = 0; cell < size * size; cell++)
                    field[top + cell / size][left + cell % size] += value;
            }
        }
    }
    return field;
}

WindManager* WindOfMainScene() {
    for (const char* name : {"mainscene", "scene"}) {
        if (Scene* scene = FindScene(name))
            return scene->m_pWindManager.get();
    }
    return nullptr;
}

WindManager* WindOfCurrentScene() {
    return currentscene ? currentscene->m_pWindManager.get() : WindOfMainScene();
}

} // namespace

WindManager::WindManager()
    : m_aNoiseFields{MakeNoise(), MakeNoise()} {}

// Wind and direction must change together, because the direction places a point in the wave. The
// vertical part is left out of it, so height doesn't shift the wave.
void WindManager::SetGlobalWind(const Vector& wind) {
    m_vGlobalWind = wind;
    m_vWindDirection = normalize(Vector{wind.x, wind.y, 0});
}

void WindManager::SetMaximumDeviation(float a, float b) {
    m_fMaximumDeviation = a;
    m_fSecondDeviation = b;
}

void WindManager::AddPointSourceWind(const Vector& position, float radius, float lifetime, float strength) {
    m_lstPointSources.Add({position, radius, lifetime, strength});
}

// The adjustment lies between 0.5 and 1.5, so an interval of 3 gives periods from about 2 to 6
// seconds.
float WindManager::WavePeriod() const {
    return m_fUpdateInterval / windPeriodAdjustment;
}

void WindManager::updateTimer(float dt) {
    // Without an interval the wave stands still.
    if (m_fUpdateInterval >= ShortestUpdateInterval) {
        m_fPhaseTimer += dt;
        if (m_fPhaseTimer > WavePeriod()) {
            m_fPhaseTimer -= WavePeriod();
            // New values are drawn right after the wrap, when little is left on the timer, so that
            // the change of period hardly shifts this wave's phase.
            if (RandomBelowOne() > 0.5f) {
                windPeriodAdjustment = RandomBelowOne() + 0.5f;
                windWaveModulator = RandomBelowOne() + 1;
            }
        }
        m_fPhase = m_fPhaseTimer / WavePeriod();
    }

    // Runs backwards, so that a deletion doesn't make the loop skip an entry.
    for (int i = m_lstPointSources.count - 1; i >= 0; i--) {
        m_lstPointSources[i].lifetime -= dt;
        if (m_lstPointSources[i].lifetime < 0)
            m_lstPointSources.DelIndex(i);
    }
}

Vector WindManager::GetGlobalWindNoPoint(const Vector& position, float, bool horizontalOnly) const {
    const Vector& wind = m_vGlobalWind;
    if (wind == Vector{})
        return {};

    // Light wind is below 1 along both horizontal axes. Its wave is placed by the square of the
    // distance, so the crests crowd together away from the origin: 5 units downwind are 1 wave, 10
    // units are 4.
    const bool light = horizontalOnly && wind.x * wind.x < 1 && wind.y * wind.y < 1;
    const float downwind = dot(position, m_vWindDirection);
    const float waves = light ? downwind * downwind / (Wavelength * Wavelength) : downwind / Wavelength;
    // Taking the phase away moves the crests downwind as it grows. The result may be negative,
    // which TableIndex wraps.
    const float placeInWave = waves - std::trunc(waves) - m_fPhase;
    const float gust = (sinLookUpTable[TableIndex(placeInWave * 2 * HalfTurn)] + 1) * 0.5f;

    // The gust runs from 0 to 1, so with a modulator of 1.5 the horizontal wind swings between
    // 0.25 and 1.75 times its set strength. The vertical part leaves the modulator out and swings
    // between 0.25 and 1.25 times.
    const float swing = gust * windWaveModulator + CalmestShare;
    const Vector result{wind.x * swing, wind.y * swing, horizontalOnly ? 0 : wind.z * (gust + CalmestShare)};
    if (light || m_fMaximumDeviation <= LeastDeviation)
        return result;

    // Gusts above the middle turn the wind one way, weaker ones the other. With a deviation of 1
    // radian a full gust gives 0.5 / 0.196 = 2.55, rounded to step 3. A deviation below one table
    // step, 11.25 degrees, is rounded away.
    const int turn = TableIndex((gust - 0.5f) * m_fMaximumDeviation);
    const float sine = sinLookUpTable[turn];
    const float cosine = cosLookUpTable[turn];
    return {cosine * result.x - sine * result.y, sine * result.x + cosine * result.y, result.z};
}

Vector WindManager::pointSourceWindVector(const Vector& position) const {
    Vector sum{};
    for (const PointSourceWind& source : m_lstPointSources) {
        const Vector away = position - source.position;
        // The largest of the three axis distances makes the reach a cube, while the push points
        // straight away from the centre and fades evenly to 0 at the faces. With radius 10 and
        // strength 4, a distance of 2.5 gives 7.5 * 4 / 10 = 3. A radius of 0 fails the test
        // below, so it is not divided by.
        const float distance = std::max({std::abs(away.x), std::abs(away.y), std::abs(away.z)});
        if (distance < source.radius)
            sum += normalize(away) * ((source.radius - distance) * source.strength / source.radius);
    }
    return sum;
}

Vector WindManager::GetGlobalPointWind(const Vector& position, float) const {
    return pointSourceWindVector(position);
}

// Passes false for horizontalOnly, so the vertical wind is kept and the special wave for light
// wind isn't used.
Vector WindManager::GetGlobalWind(const Vector& position, float dt) const {
    return pointSourceWindVector(position) + GetGlobalWindNoPoint(position, dt, false);
}

Vector Scene::GetWindVector(Vector position, float dt) {
    return m_pWindManager->GetGlobalWind(position, dt);
}

// The running timer is kept, and the next updateTimer measures it against the new period, so the
// phase may jump.
int ZypSetGlobalWindUpdate(float interval) {
    WindManager* manager = WindOfCurrentScene();
    if (manager)
        manager->m_fUpdateInterval = interval;
    return manager != nullptr;
}

int ZypSetGlobalWindGustMax(float gust) {
    WindManager* manager = WindOfCurrentScene();
    if (manager)
        manager->m_fGustMaximum = std::max(gust, 1.0f);
    return manager != nullptr;
}

int ZypSetGlobalWind(Vector wind) {
    WindManager* manager = WindOfMainScene();
    if (manager)
        manager->SetGlobalWind(wind);
    return manager != nullptr;
}

Vector ZypGetGlobalWind() {
    const WindManager* manager = WindOfCurrentScene();
    return manager ? manager->m_vGlobalWind : NoScene;
}

int ZypSetGlobalWindVariation(float a, float b) {
    WindManager* manager = WindOfMainScene();
    if (manager)
        manager->SetMaximumDeviation(DegToRad(a), DegToRad(b));
    return manager != nullptr;
}

Vector ZypGetGlobalWindVariation() {
    const WindManager* manager = WindOfCurrentScene();
    if (!manager)
        return NoScene;
    return {manager->m_fMaximumDeviation / RadiansPerDegree, manager->m_fSecondDeviation / RadiansPerDegree,
            0};
}
