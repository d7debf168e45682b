/*
 * Keeps a thread's waiting window messages and hands them out by priority, not strictly by age.
 * AddToQueue stamps a message with the time and the emulated mouse's position, drops a repeated
 * timer, and has Add append it to the target thread's queue, where GetNext later looks for it. The
 * queue's methods lock its mutex themselves, and that mutex isn't recursive, so none of them may
 * call another while it holds the lock.
 */
#include "platform/win32/window/Messages.h"

#include "platform/win32/input/EmulatedMouse.h"
#include "platform/win32/runtime/Runtime.h"
#include "platform/win32/threads/Threads.h"

#include <algorithm>

namespace {

// A mouse that moves over the window while the game stands still would fill the queue. So a move and the request
// for a cursor that goes with it give way to the next move, unless something has happened in between.
void DropLastMove(std::deque<MSG_Mac_t>& messages, HWND window) {
    const auto isInput = [&](const MSG_Mac_t& entry, UINT message) {
        return !entry.posted && entry.hwnd == window && entry.message == message;
    };
    const size_t count = messages.size();
    // The size is tested first, since count - 2 would wrap with fewer than two entries. A button
    // press queued after the pair is then the last entry, so the older move stays.
    if (count >= 2 && isInput(messages[count - 2], WM_MOUSEMOVE) &&
        isInput(messages[count - 1], WM_SETCURSOR))
        messages.erase(messages.end() - 2, messages.end());
}

} // namespace

void CWin32MSGQueue::Add(const MSG& message, bool posted) {
    std::lock_guard lock(m_mutex);
    if (message.message == WM_MOUSEMOVE && !posted)
        DropLastMove(m_messages, message.hwnd);
    m_messages.push_back({message, posted});
}

bool CWin32MSGQueue::Holds(const MSG& message) {
    std::lock_guard lock(m_mutex);
    return std::ranges::any_of(m_messages, [&](const MSG& other) {
        return other.message == message.message && other.hwnd == message.hwnd &&
               other.wParam == message.wParam;
    });
}

bool CWin32MSGQueue::GetNext(MSG* out, HWND window, UINT min, UINT max, bool remove) {
    // Both 0 give 1 to 0xFFFF, and min 0 with max 0x200 gives 1 to 0x200. Min 0x100 with max 0 is
    // an empty range, which leaves only the last search below.
    const UINT last = min == 0 && max == 0 ? 0xFFFF : max;
    const UINT first = min == 0 ? 1 : min;
    const auto inRange = [&](const MSG& m) { return m.message >= first && m.message <= last; };

    std::lock_guard lock(m_mutex);
    const auto find = [&](auto&& eligible) { return std::ranges::find_if(m_messages, eligible); };
    auto found = find([&](const MSG_Mac_t& m) { return m.posted && inRange(m); });
    if (found == m_messages.end())
        found =
            find([&](const MSG& m) { return inRange(m) && m.message != WM_QUIT && m.message != WM_TIMER; });
    if (found == m_messages.end())
        found = find([&](const MSG& m) { return inRange(m) && m.message == WM_TIMER; });
    // The range isn't asked here, so a caller that filters for other messages still learns of the
    // end.
    if (found == m_messages.end())
        found = find([](const MSG& m) { return m.message == WM_QUIT; });
    if (found == m_messages.end())
        return false;

    *out = *found;
    if (remove)
        m_messages.erase(found);
    return true;
}

void CWin32MSGQueue::Purge(HWND window) {
    std::lock_guard lock(m_mutex);
    std::erase_if(m_messages, [&](const MSG& m) { return !window || m.hwnd == window; });
}

void MSG_Mac::AddToQueue(MSG& message, DWORD threadId, bool posted) {
    message.time = GetTickCount();
    message.pt = EmulatedMouse::LogicalPosition();
    CWin32MSGQueue& queue = *PLX::GetMsgQueueByThreadID(threadId);
    if (message.message == WM_TIMER && queue.Holds(message))
        return;
    queue.Add(message, posted);
}

// Reaches only the calling thread's queue. A null window would empty it.
void MSG_Mac::PurgeHWNDFromQueue(HWND window) {
    PLX::GetCurrentThreadMsgQueue()->Purge(window);
}
