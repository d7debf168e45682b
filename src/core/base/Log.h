#pragma once

// Writes one line to the game's log. What is longer than 511 characters is cut, and still ends its line.
void LogLine(char const* format, ...) __attribute__((format(printf, 1, 2)));
