#pragma once

// Writes one line of at most 511 characters to the game's log.
void LogLine(char const* format, ...) __attribute__((format(printf, 1, 2)));
