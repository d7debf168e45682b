#pragma once

// The wind of one scene, in units per second: a global wind that a travelling wave swells and turns, and
// short-lived point sources that push away from their centres.
//
// A query costs a few table look-ups and one pass over the point sources. Its time step is not used.

#include "core/base/List.h"
#include "core/base/SafePointer.h"
#include "core/math/Vector.h"

#include <array>

struct PointSourceWind {
    Vector position;
    float radius; // half the edge of the cube in which it blows
    float lifetime;
    float strength;
};

class WindManager : public SafePointerList<WindManager> {
public:
    WindManager();

    void SetGlobalWind(const Vector& wind);
    void SetMaximumDeviation(float a, float b); // radians
    void AddPointSourceWind(const Vector& position, float radius, float lifetime, float strength);

    // Advances the wave and ages the point sources, once a frame.
    void updateTimer(float dt);

    Vector GetGlobalWind(const Vector& position, float dt) const;
    Vector GetGlobalWindNoPoint(const Vector& position, float dt, bool horizontalOnly) const;
    Vector GetGlobalPointWind(const Vector& position, float dt) const;
    Vector pointSourceWindVector(const Vector& position) const;

    using NoiseField = std::array<std::array<float, 16>, 16>;

    List<PointSourceWind> m_lstPointSources;
    Vector m_vGlobalWind{};
    Vector m_vWindDirection{}; // the unit direction of its horizontal part
    std::array<NoiseField, 2> m_aNoiseFields;
    float m_fMaximumDeviation = 0; // the wind turns by up to half of this either way
    float m_fSecondDeviation = 0;
    float m_fPhaseTimer = 0;
    float m_fPhase = 0;
    float m_fUpdateInterval = 3;
    float m_fGustMaximum = 2;

private:
    float WavePeriod() const;
};

// Shared by all scenes, and drawn anew at the end of every other period of a wave.
extern float windPeriodAdjustment;
extern float windWaveModulator;

// The game's way to the wind. They act on the current scene, else on "mainscene", else on "scene"; the
// setters of the wind and of its variation pass over the current scene. Without a scene the setters give 0
// and the getters (-1, -1, -1). Angles are degrees.
int ZypSetGlobalWindUpdate(float interval);
int ZypSetGlobalWindGustMax(float gust);
int ZypSetGlobalWind(Vector wind);
Vector ZypGetGlobalWind();
int ZypSetGlobalWindVariation(float a, float b);
Vector ZypGetGlobalWindVariation();
