#include "platform/host/InstanceLock.h"

#include <cerrno>

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

namespace Host {

bool TakeInstanceLock(const std::string& folder) {
    // The lock goes with the descriptor, which stays open on purpose but isn't handed on to a relaunched
    // program.
    const int file = open((folder + "/lock").c_str(), O_CREAT | O_RDWR | O_CLOEXEC, 0600);
    if (file < 0 || flock(file, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK)
        return true;
    close(file);
    return false;
}

} // namespace Host
