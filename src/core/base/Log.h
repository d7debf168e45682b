#pragma once

// Writes one line to the game's log, and ends it. What is longer than 511 characters is cut.
void LogLine(char const* format, ...) __attribute__((format(printf, 1, 2)));
