#pragma once

// Questions and calls of desktop systems. Here there is nothing to prepare, and the answer is no.

namespace PLX {
inline void PLX_OpenGLInit() {}
} // namespace PLX

// Whether the system is late enough to have certain faults of drivers mended.
inline bool Is_SLGU_Or_Later() {
    return false;
}
