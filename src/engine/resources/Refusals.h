#pragma once

// Damaged resources are asked for again and again, so the log names each of them only once.

// Logs "<name><extension> is refused: <reason>", unless that resource was reported before.
void ReportRefusal(const char* name, const char* extension, const char* reason);
void ForgetRefusals();
