#pragma once

// Where the functions of OpenGLES.h find the platform's entry points.

namespace PLX::NativeOgl {

using Loader = void* (*)(const char* name);

// Takes entry points from another loader, or from SDL again when it is null. All entry points are looked up
// anew.
void SetLoader(Loader loader);

} // namespace PLX::NativeOgl
