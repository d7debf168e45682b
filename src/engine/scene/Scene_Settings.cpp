/*
 * Reads and writes the scene's fog, geometry fade and ocean settings. The values are stored as
 * given, and take effect when DoFog or SetOceanConstants next reads them. None of the ocean
 * setters marks the strip for rebuilding, because their values reach the water as constants and
 * not through its vertices.
 */
#include "engine/scene/Scene.h"

#include "engine/materials/Material.h"

namespace {

constexpr int GeomFadeOn = 1;
constexpr std::array GeomFadeModes{GeomFadeOn, 2, 4};

void Unpack(const OceanParameters::PerWave& waves, float& a, float& b, float& c, float& d) {
    a = waves[0];
    b = waves[1];
    c = waves[2];
    d = waves[3];
}

} // namespace

void Scene::GetFogRange(float& start, float& end) {
    start = m_fog.start;
    end = m_fog.end;
}

void Scene::SetFogRange(float start, float end) {
    m_fog.start = start;
    m_fog.end = end;
}

// Returns 1 when the mode is accepted. For any mode but 1, 2 and 4 it returns 0 and keeps the old
// one.
int Scene::SetGeomFadeProperties(int mode) {
    if (std::ranges::find(GeomFadeModes, mode) == GeomFadeModes.end())
        return 0;
    geomFadeEnabled = mode;
    return 1;
}

// True for mode 1 only. Modes 2 and 4 can be set but give false here.
bool Scene::IsGeomFadeEnabled() {
    return geomFadeEnabled == GeomFadeOn;
}

void Scene::GetOceanWaveHeights(float& a, float& b, float& c, float& d) {
    Unpack(m_ocean.waveHeights, a, b, c, d);
}

void Scene::SetOceanWaveHeights(float a, float b, float c, float d) {
    m_ocean.waveHeights = {a, b, c, d};
}

void Scene::GetOceanWaveOffsets(float& a, float& b, float& c, float& d) {
    Unpack(m_ocean.waveOffsets, a, b, c, d);
}

void Scene::SetOceanWaveOffsets(float a, float b, float c, float d) {
    m_ocean.waveOffsets = {a, b, c, d};
}

void Scene::GetOceanWaveFreqs(float& a, float& b, float& c, float& d) {
    Unpack(m_ocean.waveFrequencies, a, b, c, d);
}

void Scene::SetOceanWaveFreqs(float a, float b, float c, float d) {
    m_ocean.waveFrequencies = {a, b, c, d};
}

void Scene::GetOceanWaveDirX(float& a, float& b, float& c, float& d) {
    Unpack(m_ocean.waveDirectionsX, a, b, c, d);
}

void Scene::SetOceanWaveDirX(float a, float b, float c, float d) {
    m_ocean.waveDirectionsX = {a, b, c, d};
}

void Scene::GetOceanWaveDirY(float& a, float& b, float& c, float& d) {
    Unpack(m_ocean.waveDirectionsY, a, b, c, d);
}

void Scene::SetOceanWaveDirY(float a, float b, float c, float d) {
    m_ocean.waveDirectionsY = {a, b, c, d};
}

void Scene::GetOceanClip(float& clipNear, float& clipFar) {
    clipNear = m_ocean.clipNear;
    clipFar = m_ocean.clipFar;
}

void Scene::SetOceanClip(float clipNear, float clipFar) {
    m_ocean.clipNear = clipNear;
    m_ocean.clipFar = clipFar;
}

// Either pointer may be null when the caller needs only the other corner.
void Scene::GetOceanBounds(Vector* min, Vector* max) {
    if (min)
        *min = m_ocean.boundsMin;
    if (max)
        *max = m_ocean.boundsMax;
}

void Scene::SetOceanBounds(const Vector& min, const Vector& max) {
    m_ocean.boundsMin = min;
    m_ocean.boundsMax = max;
}

// The scene takes ownership and deletes the material it had. Setting the same one again must do
// nothing, since the reset would delete it while it is still held. After a null, RenderOceanPlane
// has the default material made again.
void Scene::SetOceanMaterial(CBaseMaterial* material) {
    if (material != m_pOceanMaterial.get())
        m_pOceanMaterial.reset(material);
}
