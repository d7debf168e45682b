#pragma once

// Functions that only other desktop systems need. Here they do nothing or return false.

namespace PLX {
inline void PLX_OpenGLInit() {}
} // namespace PLX

// Whether the system is recent enough to be free of certain driver bugs.
inline bool Is_SLGU_Or_Later() {
    return false;
}
