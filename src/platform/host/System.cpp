/*
 * Keeps one System for the whole program, created as a LinuxSystem on first use; replacing it
 * destroys the old one, so earlier references dangle.
 */
#include "platform/host/System.h"

#include "platform/host/LinuxSystem.h"

namespace Host {

static std::unique_ptr<System>& Slot() {
    static std::unique_ptr<System> system = std::make_unique<LinuxSystem>();
    return system;
}

System& CurrentSystem() {
    return *Slot();
}

void ReplaceSystem(std::unique_ptr<System> system) {
    Slot() = std::move(system);
}

} // namespace Host
