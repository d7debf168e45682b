/*
 * Ties a resource image to the lifetime of an object, and lets the open full-screen menus share
 * one count: the first switches the frame buffer effects off, and the last puts the saved setting
 * back.
 */
#include "game/hud/CAutoRimLoader.h"

#include "core/resources/CExoResMan.h"
#include "engine/backend/D3DRender.h"
#include "engine/backend/RenderSettings.h"
#include "engine/backend/Zyphra.h"
#include "engine/scene/CZypCamera.h"
#include "game/Game.h"

CAutoRimLoader::CAutoRimLoader(CExoString name, bool background)
    : m_bBackground(background)
    , m_sName(std::move(name)) {
    g_pExoResMan->AddResourceImageFile(m_sName, background, false, 1);
}

CAutoRimLoader::~CAutoRimLoader() {
    g_pExoResMan->RemoveResourceImageFile(m_sName);
}

void CAutoRimLoader::CompleteLoad() {
    // The flag is cleared at once, so a second call does nothing.
    if (std::exchange(m_bBackground, false))
        g_pExoResMan->AddResourceImageFile(m_sName, false, false, 1);
}

CAutoFullscreenGuiRimLoader::CAutoFullscreenGuiRimLoader(bool background) {
    // Only the first screen saves the setting. With it at 1, a second would save the 0 set here,
    // and the effects would stay off for good.
    if (m_nRefCount++ == 0) {
        m_nOldFrameBuffer = std::exchange(doframebuffer, 0);
        FreeFrameBufferTextures();
    }
    m_pRimLoader = std::make_unique<CAutoRimLoader>("HD0:\\Data\\InGameMenu-a", background);
}

CAutoFullscreenGuiRimLoader::~CAutoFullscreenGuiRimLoader() {
    // The image of a screen that isn't the last still closes, through the member's own destructor.
    if (--m_nRefCount > 0)
        return;
    doframebuffer = m_nOldFrameBuffer;
    ZypDumpAllDelayFreedTextures();
    m_pRimLoader.reset();
    D3DRender::SetFrameBufferTexturesLoaded(true);
}

void CAutoFullscreenGuiRimLoader::KeepEffectsOff() {
    // The value that the settings have just written becomes the one to restore. With no screen
    // open it simply stays in force.
    if (m_nRefCount > 0)
        m_nOldFrameBuffer = std::exchange(doframebuffer, 0);
}

// A frame that is under way may be drawing into these textures.
void CAutoFullscreenGuiRimLoader::FreeFrameBufferTextures() {
    if (CZypCamera* camera = MainCamera())
        camera->FinishMultistageRender();
    D3DRender::SetFrameBufferTexturesLoaded(false);
}
