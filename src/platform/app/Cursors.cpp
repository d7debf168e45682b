#include "platform/app/Cursors.h"

#include "platform/app/Sdl.h"

#include <SDL_events.h>
#include <SDL_timer.h>

#include <mutex>
#include <utility>

namespace PLX {

namespace {
// Windows cursor ids and the system's cursors for them.
constexpr std::pair<int, SDL_SystemCursor> kSystemCursors[] = {
    {32512, SDL_SYSTEM_CURSOR_ARROW},     {32513, SDL_SYSTEM_CURSOR_IBEAM},
    {32514, SDL_SYSTEM_CURSOR_WAIT},      {32515, SDL_SYSTEM_CURSOR_CROSSHAIR},
    {32516, SDL_SYSTEM_CURSOR_ARROW},     {32640, SDL_SYSTEM_CURSOR_SIZEALL},
    {32641, SDL_SYSTEM_CURSOR_ARROW},     {32642, SDL_SYSTEM_CURSOR_SIZENWSE},
    {32643, SDL_SYSTEM_CURSOR_SIZENESW},  {32644, SDL_SYSTEM_CURSOR_SIZEWE},
    {32645, SDL_SYSTEM_CURSOR_SIZENS},    {32646, SDL_SYSTEM_CURSOR_SIZEALL},
    {32648, SDL_SYSTEM_CURSOR_NO},        {32649, SDL_SYSTEM_CURSOR_HAND},
    {32650, SDL_SYSTEM_CURSOR_WAITARROW}, {32651, SDL_SYSTEM_CURSOR_ARROW},
};

std::mutex sCursorsMutex;
std::vector<Cursor*> sCursors;

// The cursor being animated and its timer. Never held while waiting for the UI thread.
std::mutex sAnimMutex;
Cursor* spAnimData = nullptr;
SDL_TimerID sAnimTimer = 0;
} // namespace

Cursor::Cursor(Data&& data)
    : m_data(std::move(data)) {
    const std::lock_guard lock(sCursorsMutex);
    sCursors.push_back(this);
}

Cursor* Cursor::Create(int id) {
    if (id == 0)
        return nullptr;
    {
        const std::lock_guard lock(sCursorsMutex);
        for (Cursor* cursor : sCursors)
            if (cursor->m_data.id == id)
                return cursor;
    }
    for (const auto& [windowsId, systemId] : kSystemCursors) {
        if (windowsId != id)
            continue;
        SDL_Cursor* const image = SDL::Internal::CreateSystemCursor(systemId);
        return image ? new Cursor({id, 0, {image}, {0}, {}}) : nullptr;
    }
    return nullptr;
}

void Cursor::Activate() {
    const bool animated = m_data.sequence.size() > 1;
    {
        const std::lock_guard lock(sAnimMutex);
        spAnimData = animated ? this : nullptr;
    }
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
    if (sAnimTimer)
        SDL_RemoveTimer(sAnimTimer);
    sAnimTimer = on ? SDL_AddTimer(0, OnTimer, nullptr) : 0;
}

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
        data.position = (data.position + 1) % static_cast<int>(data.sequence.size());
    }
    SDL::Internal::SetCursor(frame);
    return delay;
}

} // namespace PLX
