#pragma once

// Direct3D 9 shader assembly into byte code.

#include "direct3d/d3dx9.h"

// There are no errors: words that aren't known are skipped. Null only for a null text; the caller releases
// the buffer.
ID3DXBuffer* D3DShader_Assemble(const char* text);
