/*
 * Turns Windows cursor ids or raw pixels into SDL cursors, keeps them in a process-wide list and
 * shows one of them, still or animated. Activate picks the current cursor. If that has several
 * steps, Animate starts a timer, and OnTimer then sets one frame after another from the cursor in
 * spAnimData. One mutex guards the list, another the animation.
 */
#include "platform/app/Cursors.h"

#include "platform/app/Application.h"
#include "platform/app/Sdl.h"
#include "platform/win32/window/Window.h"

#include <SDL_events.h>
#include <SDL_timer.h>
#include <SDL_video.h>

#include <mutex>
#include <utility>

namespace PLX {

namespace {
// SDL has no counterpart for IDC_UPARROW, IDC_ICON and IDC_HELP, so these fall back to the arrow.
constexpr std::pair<int, SDL_SystemCursor> SystemCursors[] = {
    {IDC_ARROW, SDL_SYSTEM_CURSOR_ARROW},
    {IDC_IBEAM, SDL_SYSTEM_CURSOR_IBEAM},
    {IDC_WAIT, SDL_SYSTEM_CURSOR_WAIT},
    {IDC_CROSS, SDL_SYSTEM_CURSOR_CROSSHAIR},
    {IDC_UPARROW, SDL_SYSTEM_CURSOR_ARROW},
    {IDC_SIZE, SDL_SYSTEM_CURSOR_SIZEALL},
    {IDC_ICON, SDL_SYSTEM_CURSOR_ARROW},
    {IDC_SIZENWSE, SDL_SYSTEM_CURSOR_SIZENWSE},
    {IDC_SIZENESW, SDL_SYSTEM_CURSOR_SIZENESW},
    {IDC_SIZEWE, SDL_SYSTEM_CURSOR_SIZEWE},
    {IDC_SIZENS, SDL_SYSTEM_CURSOR_SIZENS},
    {IDC_SIZEALL, SDL_SYSTEM_CURSOR_SIZEALL},
    {IDC_NO, SDL_SYSTEM_CURSOR_NO},
    {IDC_HAND, SDL_SYSTEM_CURSOR_HAND},
    {IDC_APPSTARTING, SDL_SYSTEM_CURSOR_WAITARROW},
    {IDC_HELP, SDL_SYSTEM_CURSOR_ARROW},
};

std::mutex sCursorsMutex;
std::vector<Cursor*> sCursors;

// Guards the cursor being animated and its timer. It is never held while waiting for the UI thread.
std::mutex sAnimMutex;
// Null while the current cursor is a still one. A timer left running then finds nothing to show
// and ends itself.
Cursor* spAnimData = nullptr;
SDL_TimerID sAnimTimer = 0;

// The surface keeps pointing to the pixels. Null without any.
SDL_Surface* WrapPixels(std::span<const uint32_t> pixels, int width) {
    if (width < 1)
        return nullptr;
    // The height follows from the pixel count: 1024 pixels at width 32 make 32 rows of 128 bytes.
    // A last row that isn't full is dropped.
    return SDL_CreateRGBSurfaceWithFormatFrom(
        const_cast<uint32_t*>(pixels.data()), width, static_cast<int>(pixels.size()) / width, 32,
        width * static_cast<int>(sizeof(uint32_t)), SDL_PIXELFORMAT_ARGB8888);
}
} // namespace

Cursor::Cursor(Data&& data)
    : m_data(std::move(data)) {
    const std::lock_guard lock(sCursorsMutex);
    sCursors.push_back(this);
}

Cursor* Cursor::Create(int id) {
    // Cursors made from pixels are listed with id 0, so a search for 0 could return one of them.
    if (id == 0)
        return nullptr;
    {
        // The lock must end with this block: the constructor takes the same mutex, which one
        // thread can't lock twice.
        const std::lock_guard lock(sCursorsMutex);
        for (Cursor* cursor : sCursors)
            if (cursor->m_data.id == id)
                return cursor;
    }
    for (const auto& [windowsId, systemId] : SystemCursors) {
        if (windowsId != id)
            continue;
        SDL_Cursor* const image = SDL::Internal::CreateSystemCursor(systemId);
        return image ? new Cursor({id, 0, {image}, {0}, {}}) : nullptr;
    }
    return nullptr;
}

Cursor* Cursor::Create(std::span<const uint32_t> pixels, int width) {
    SDL_Surface* const picture = WrapPixels(pixels, width);
    SDL_Cursor* const image =
        picture ? PLX_OnUIThread([=] { return SDL_CreateColorCursor(picture, 0, 0); }) : nullptr;
    SDL_FreeSurface(picture);
    return image ? new Cursor({0, 0, {image}, {0}, {}}) : nullptr;
}

void Cursor::Activate() {
    const bool animated = m_data.sequence.size() > 1;
    {
        const std::lock_guard lock(sAnimMutex);
        spAnimData = animated ? this : nullptr;
    }
    // A still cursor is set once, from its first step, so the sequence must not be empty.
    if (!animated)
        SDL::Internal::SetCursor(m_data.frames[m_data.sequence.front()]);
    else if (Visible())
        Animate(true);
}

bool Cursor::Visible() {
    return SDL::Internal::ShowCursor(SDL_QUERY) == SDL_ENABLE;
}

int Cursor::Show(bool show) {
    Animate(show);
    return SDL::Internal::ShowCursor(show ? SDL_ENABLE : SDL_DISABLE);
}

void Cursor::Animate(bool on) {
    const std::lock_guard lock(sAnimMutex);
    if (!spAnimData)
        return;
    // The old timer goes first, or two would advance the same sequence.
    if (sAnimTimer)
        SDL_RemoveTimer(sAnimTimer);
    sAnimTimer = on ? SDL_AddTimer(0, OnTimer, nullptr) : 0;
}

// SDL calls this from its timer thread and waits the returned number of milliseconds before the
// next call; 0 ends the timer.
unsigned int Cursor::OnTimer(unsigned int, void*) {
    SDL_Cursor* frame = nullptr;
    int delay = 0;
    {
        const std::lock_guard lock(sAnimMutex);
        if (!spAnimData) {
            sAnimTimer = 0;
            return 0;
        }
        Data& data = spAnimData->m_data;
        const int index = data.sequence[data.position];
        frame = data.frames[index];
        delay = data.delays[index];
        // Wraps at the end: three steps run 0, 1, 2, 0.
        data.position = (data.position + 1) % static_cast<int>(data.sequence.size());
    }
    SDL::Internal::SetCursor(frame);
    return delay;
}

void PLX_SetWindowIcon(std::span<const uint32_t> pixels, int width) {
    SDL_Surface* const picture = WrapPixels(pixels, width);
    SDL_Window* const window = PLX_Window::GetMain();
    if (picture && window)
        PLX_OnUIThread([=] { SDL_SetWindowIcon(window, picture); });
    SDL_FreeSurface(picture);
}

} // namespace PLX
