#pragma once

// Assertions show a message box and let the program go on; the caller then falls back to something harmless.
// Warnings and the debug log produce nothing: only tests listen to warnings (platform/Hooks.h).

class CExoString;

class CExoDebug {
public:
    // A null message shows an empty box.
    static void Assert(int line, char const* file, char const* message);
    static void Warning(int line, char const* file, char const* message);

    void OpenLogFiles(const CExoString& name, int) {}
    void WriteToLogFile(const CExoString& text, int) {}
    void FlushLogFile(int) {}
    void CloseLogFiles() {}

    // Weekday, month, day and local time in 19 characters, then the suffix.
    static CExoString GetCurrentTimeStamp(const CExoString& suffix);
};
