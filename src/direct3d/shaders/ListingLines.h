#pragma once

// What the listings of shaders and of their comments have in common.

#include <string>

#include "direct3d/shaders/ShaderTokens.h"

// Ends a line; with hexDump by the words that it stands for, each row of them behind the indentation.
void EndShaderLine(std::string& text, ShaderTokens words, bool hexDump, const char* indentation = "");

// The two lines above a comment's list. The block begins with the comment's tag.
std::string CommentHeader(ShaderTokens block, const char* indentation = "");
