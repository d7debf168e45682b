#pragma once

// The section "Render" of the settings file as one record. RenderSystem::ApplySettings makes it take effect.

#include <cstdint>

class RenderSettings {
public:
    void Load();
    // Also confines the mouse cursor to the size of the settings.
    void Save() const;

    int32_t m_nAdapter = 0;
    int32_t m_nWidth = 640;
    int32_t m_nHeight = 480;
    int32_t m_nDisplayFormat = 1; // 0 is 16-bit colour, 1 is 32-bit colour.
    int32_t m_nRefreshRate = 60;
    bool m_bWindowed = false;
    bool m_bShowFPS = false;
    bool m_bSoftwareSkinning = false;
    bool m_bSoftShadows = true;
    bool m_bWidescreen = false;
    int32_t m_nFSAA = 0; // A position in the display mode's list of multisample types; 0 is none.
    bool m_bBloomLighting = true;
    bool m_bFrameBufferEffects = true;
    bool m_bFocusTrails = true;
    bool m_bAllowAtiFSAA = false;
};

// Grass takes its light from the lightmap under it, and isn't drawn without.
inline int32_t enablelightmap = 1;

// Shadows are blurred.
inline int32_t enableshadowblur = 1;

// The full-screen effects run. Some screens clear it while they draw.
inline int32_t doframebuffer = 1;
