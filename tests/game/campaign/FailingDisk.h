#pragma once

// Stands between this test program and the C library's functions that change the disk, and spoils one call.

namespace FailingDisk {

enum class Fault {
    Once,   // that call fails
    Always, // that call and all later ones fail
    Death,  // the process ends in that call, with DeathCode
};
inline constexpr int DeathCode = 42;

// Calls count from 0. A spoilt write still gets half of its bytes through.
void Arm(Fault fault, int call);
// Whether the call was reached.
bool Disarm();

} // namespace FailingDisk
