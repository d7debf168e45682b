/*
 * Reads and writes the settings through a single list of sections, keys and members, so that Load
 * and Save can't disagree about a key. Each passes its own action to that list. Save also renews
 * the confinement of the mouse cursor.
 */
#include "engine/backend/RenderSettings.h"

#include "core/base/SettingsSerializer.h"
#include "engine/Hooks.h"
#include "platform/win32/user/User.h"

namespace {

// Calls the visitor with the section, the key and the member of every setting.
template <class Visitor>
void ForEachSetting(Visitor visit) {
    // The members are integers and booleans, so the visitor must accept pointers to members of
    // either type.
    visit("Render", "D3DAdapter", &RenderSettings::m_nAdapter);
    visit("Render", "ScrW", &RenderSettings::m_nWidth);
    visit("Render", "ScrH", &RenderSettings::m_nHeight);
    visit("Render", "DispFmt", &RenderSettings::m_nDisplayFormat);
    visit("Render", "RefreshRate", &RenderSettings::m_nRefreshRate);
    visit("Render", "Windowed", &RenderSettings::m_bWindowed);
    visit("Debug", "ShowFPS", &RenderSettings::m_bShowFPS);
    visit("Render", "SkinSW", &RenderSettings::m_bSoftwareSkinning);
    visit("Render", "SoftShadows", &RenderSettings::m_bSoftShadows);
    visit("Render", "Widescreen", &RenderSettings::m_bWidescreen);
    visit("Render", "FSAA", &RenderSettings::m_nFSAA);
    visit("Render", "BloomLighting", &RenderSettings::m_bBloomLighting);
    visit("Render", "FrameBufferFx", &RenderSettings::m_bFrameBufferEffects);
    visit("Render", "FocusTrails", &RenderSettings::m_bFocusTrails);
    visit("Render", "AllowAtiFSAA", &RenderSettings::m_bAllowAtiFSAA);
}

} // namespace

void RenderSettings::Load() {
    // The fallback values come from a fresh record, not from this one, so loading again doesn't
    // keep earlier changes as defaults.
    const RenderSettings defaults;
    ForEachSetting([&](char const* section, char const* key, auto member) {
        this->*member = SettingsSerializer::GetSetting(section, key, defaults.*member);
    });
}

void RenderSettings::Save() const {
    ForEachSetting([&](char const* section, char const* key, auto member) {
        SettingsSerializer::WriteSetting(section, key, this->*member);
    });
    // The cursor is freed before the hook runs and confined again afterwards. The rectangle is in
    // screen coordinates and starts at 0, 0, where the window is placed.
    ClipCursor(nullptr);
    g_engineHooks.refreshMouseCursor();
    const RECT screen{0, 0, m_nWidth, m_nHeight};
    ClipCursor(&screen);
}
