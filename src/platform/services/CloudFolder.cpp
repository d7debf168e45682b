/*
 * Uses the files of one folder as the cloud's documents and watches the folder with inotify. Each
 * successful Observe starts a thread of its own, and the callback runs on that thread, not on the
 * caller's.
 */
#include "platform/services/CloudFolder.h"

#include "platform/files/Paths.h"

#include <cstdio>
#include <thread>

#include <sys/inotify.h>
#include <unistd.h>

namespace PLX {

CloudFolder::CloudFolder(std::filesystem::path folder)
    : m_folder(std::move(folder)) {}

bool CloudFolder::Open() const {
    std::error_code error;
    // The error is ignored here, because the check below decides whether there is a usable folder.
    std::filesystem::create_directory(m_folder, error);
    return m_folder.is_absolute() && std::filesystem::is_directory(m_folder, error);
}

std::optional<CloudDate> CloudFolder::ChangeDate(const std::string& name) {
    std::error_code error;
    const CloudDate date = std::filesystem::last_write_time(m_folder / name, error);
    return error ? std::nullopt : std::optional(date);
}

bool CloudFolder::Retrieve(const std::string& name, PLX_Data& data) {
    return data.ReadFile((m_folder / name).c_str(), false);
}

bool CloudFolder::Save(const std::string& name, const PLX_Data& data) {
    return PLX_ReplaceFile(m_folder / name, data.Data(), data.Size());
}

void CloudFolder::Delete(const std::string& name) {
    PLX_DeleteFile(m_folder / name);
}

// Waits for changes in the watched folder. Returns true when the file is among them, or when the event queue
// overflowed.
static bool WaitForChange(int watch, const std::string& name) {
    // The events are read in place, so the buffer needs their alignment.
    alignas(inotify_event) char buffer[4096];
    const ssize_t size = read(watch, buffer, sizeof buffer);
    bool found = false;
    // One read can bring several events of different lengths, yet they lead to a single callback.
    // A failed read gives -1 and skips the loop.
    for (ssize_t position = 0; position < size;) {
        const auto* event = reinterpret_cast<const inotify_event*>(buffer + position);
        // The event for an overflow has no name; the file may be among the lost ones, so it counts
        // as changed.
        found |= event->len == 0 || name == event->name;
        position += static_cast<ssize_t>(sizeof(inotify_event) + event->len);
    }
    return found;
}

void CloudFolder::Observe(const std::string& name, std::function<void()> changed) {
    const int watch = inotify_init1(IN_CLOEXEC);
    // These events come when a writer closes the file or a finished one is moved in, not at each
    // write in between.
    if (inotify_add_watch(watch, m_folder.c_str(), IN_CLOSE_WRITE | IN_MOVED_TO) < 0) {
        std::perror(m_folder.c_str());
        return;
    }
    // The thread never ends, so whatever the callback refers to has to live as long as the
    // program.
    std::thread([watch, name, changed = std::move(changed)] {
        for (;;)
            if (WaitForChange(watch, name))
                changed();
    }).detach();
}

} // namespace PLX
