#pragma once

// Direct3D 9 shader assembly into byte code.

#include "direct3d/d3dx9.h"

// The assembler reports no errors: unknown words are skipped. Returns null only for a null text; the caller
// releases the buffer.
ID3DXBuffer* D3DShader_Assemble(const char* text);
