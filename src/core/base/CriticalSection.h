#pragma once

// Recursive locks behind an untyped handle that the caller owns, null until the section is made.

void CreateCriticalSection(void** handle); // a handle that is set already is left alone
void FreeCriticalSection(void** handle);
void LockCriticalSection(void** handle);
void UnlockCriticalSection(void** handle);
