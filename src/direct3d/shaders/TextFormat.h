#pragma once

// Text with numbers in it. These have a decimal point whatever the locale says.

#include <string>

// Formats as printf does, at any length.
[[gnu::format(printf, 1, 2)]] std::string stringf(const char* format, ...);

// The number that the text begins with; leaves the value as it was when there is none.
void ReadNumber(const std::string& text, float& value);
void ReadNumber(const std::string& text, int& value);

// Shader languages have no literals for infinity and NaN.
float MakeFinite(float value);
