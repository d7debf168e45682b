#pragma once

#include <string>

// Text of any length, formatted as printf does it. Numbers have a decimal point whatever the locale says.
[[gnu::format(printf, 1, 2)]] std::string stringf(const char* format, ...);
