#pragma once

#include "platform/win32/WindowsTypes.h"

// The bytes of shader byte code or of an ARB program's text, the end included; 0 for anything else. Nothing
// beyond limit bytes is read: a shader without an end inside them counts as anything else.
UINT _D3DXGetShaderSize(const DWORD* function, size_t limit = SIZE_MAX);
