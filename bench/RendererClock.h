#pragma once

// While it lives, it adds up how long the program's calls of OpenGL take. A software renderer does all its
// drawing in them, or lets glFinish wait for it, so that the rest of a frame is our own code. There is one at
// a time.
class RendererClock {
public:
    RendererClock();
    ~RendererClock();
    RendererClock(const RendererClock&) = delete;
    RendererClock& operator=(const RendererClock&) = delete;

    // In milliseconds, since the last call or the start.
    double Take();
};
