#pragma once

// Where the functions of OpenGLES.h find the platform's entry points.

namespace PLX::NativeOgl {

using Loader = void* (*)(const char* name);

// Takes entry points from another source, with null from SDL again. Everything found before is looked up
// anew.
void SetLoader(Loader loader);

} // namespace PLX::NativeOgl
