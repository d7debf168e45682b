#pragma once

// Where the functions of OpenGLES.h find the platform's entry points.

namespace PLX {

// To be called when a context is destroyed. What it offered is forgotten; entry points that were found stay.
void shutDownOglIntercepts();

namespace NativeOgl {

using Loader = void* (*)(const char* name);

// Takes entry points from another source, with null from SDL again. Everything found before is looked up
// anew.
void SetLoader(Loader loader);

} // namespace NativeOgl
} // namespace PLX
