#pragma once

// Remarks on a model that is used all the same. They go to the debugger's output, not to the game's log.

void ModelDiagnostic(const char* format, ...) __attribute__((format(printf, 1, 2)));
