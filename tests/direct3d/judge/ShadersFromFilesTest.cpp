#include <cstdio>

#include "direct3d/DeviceBench.h"
#include "direct3d/d3dx/ShaderSize.h"
#include "support/TemporaryFolder.h"
