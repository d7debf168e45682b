#pragma once

// Scopes that keep a resource image open.

#include "core/base/CExoString.h"

#include <memory>

class CAutoRimLoader {
public:
    CAutoRimLoader(CExoString name, bool background);
    ~CAutoRimLoader();
    CAutoRimLoader(const CAutoRimLoader&) = delete;
    CAutoRimLoader& operator=(const CAutoRimLoader&) = delete;

    // Waits for an image that was opened in the background.
    void CompleteLoad();

private:
    bool m_bBackground;
    CExoString m_sName;
};

// The large screens of the in-game menu hold one each. While any lives, their pictures are at hand and the
// effects of the frame buffer are off.
class CAutoFullscreenGuiRimLoader {
public:
    explicit CAutoFullscreenGuiRimLoader(bool background);
    ~CAutoFullscreenGuiRimLoader();

    void CompleteLoad() { m_pRimLoader->CompleteLoad(); }
    // After the settings have switched the effects: that holds when the last of these screens has closed.
    static void KeepEffectsOff();
    static void FreeFrameBufferTextures();

private:
    static inline int m_nRefCount = 0;
    static inline int m_nOldFrameBuffer = 0;

    std::unique_ptr<CAutoRimLoader> m_pRimLoader;
};
