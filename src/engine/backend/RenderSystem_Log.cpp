// The game's log, and the names of formats for it.

#include "engine/backend/RenderSystem.h"

#include "core/base/Hooks.h"
#include "engine/backend/PlayerFiles.h"
#include "platform/files/Paths.h"
#include "platform/win32/runtime/Runtime.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>
#include <mutex>
#include <utility>

namespace {

// Both folders get the same relative names: OpenLog uses these as they are first, and then puts
// them through PlayerFile.
constexpr char LogFolder[] = "logs";
constexpr char LogFile[] = "logs\\d3d.log";
// Counted without the closing zero, for which Log adds one byte to its buffer.
constexpr size_t LongestText = 511;

struct NamedFormat {
    D3DFORMAT format;
    char const* name;
};

constexpr NamedFormat NamedFormats[] = {
    {D3DFMT_R8G8B8, "D3DFMT_R8G8B8"},
    {D3DFMT_A8R8G8B8, "D3DFMT_A8R8G8B8"},
    {D3DFMT_X8R8G8B8, "D3DFMT_X8R8G8B8"},
    {D3DFMT_R5G6B5, "D3DFMT_R5G6B5"},
    {D3DFMT_X1R5G5B5, "D3DFMT_X1R5G5B5"},
    {D3DFMT_A1R5G5B5, "D3DFMT_A1R5G5B5"},
    {D3DFMT_A4R4G4B4, "D3DFMT_A4R4G4B4"},
    {D3DFMT_R3G3B2, "D3DFMT_R3G3B2"},
    {D3DFMT_A8, "D3DFMT_A8"},
    {D3DFMT_A8R3G3B2, "D3DFMT_A8R3G3B2"},
    {D3DFMT_X4R4G4B4, "D3DFMT_X4R4G4B4"},
    {D3DFMT_A2B10G10R10, "D3DFMT_A2B10G10R10"},
    {D3DFMT_G16R16, "D3DFMT_G16R16"},
    {D3DFMT_A8P8, "D3DFMT_A8P8"},
    {D3DFMT_P8, "D3DFMT_P8"},
    {D3DFMT_L8, "D3DFMT_L8"},
    {D3DFMT_A8L8, "D3DFMT_A8L8"},
    {D3DFMT_A4L4, "D3DFMT_A4L4"},
    {D3DFMT_V8U8, "D3DFMT_V8U8"},
    {D3DFMT_L6V5U5, "D3DFMT_L6V5U5"},
    {D3DFMT_X8L8V8U8, "D3DFMT_X8L8V8U8"},
    {D3DFMT_Q8W8V8U8, "D3DFMT_Q8W8V8U8"},
    {D3DFMT_V16U16, "D3DFMT_V16U16"},
    {D3DFMT_A2W10V10U10, "D3DFMT_A2W10V10U10"},
    {D3DFMT_D16_LOCKABLE, "D3DFMT_D16_LOCKABLE"},
    {D3DFMT_D32, "D3DFMT_D32"},
    {D3DFMT_D15S1, "D3DFMT_D15S1"},
    {D3DFMT_D24S8, "D3DFMT_D24S8"},
    {D3DFMT_D24X8, "D3DFMT_D24X8"},
    {D3DFMT_D24X4S4, "D3DFMT_D24X4S4"},
    {D3DFMT_D16, "D3DFMT_D16"},
    {D3DFMT_VERTEXDATA, "D3DFMT_VERTEXDATA"},
    {D3DFMT_INDEX16, "D3DFMT_INDEX16"},
    {D3DFMT_INDEX32, "D3DFMT_INDEX32"},
    {D3DFMT_DXT1, "D3DFMT_DXT1"},
    {D3DFMT_DXT2, "D3DFMT_DXT2"},
    {D3DFMT_DXT3, "D3DFMT_DXT3"},
    {D3DFMT_DXT4, "D3DFMT_DXT4"},
    {D3DFMT_DXT5, "D3DFMT_DXT5"},
    {D3DFMT_YUY2, "D3DFMT_YUY2"},
    {D3DFMT_UYVY, "D3DFMT_UYVY"},
};

// The log lies beside the game's data, or among the player's where that folder is read-only.
FILE* OpenLog(char const* mode) {
    // The result isn't looked at, since the fopen that follows shows whether the folder can be
    // written to.
    PLX::PLX_CreateDir(LogFolder);
    if (FILE* file = std::fopen(LogFile, mode))
        return file;
    // Nothing remembers which folder worked, so each call tries the first folder again before it
    // comes here.
    PLX::PLX_CreateDir(PlayerFile(LogFolder));
    return std::fopen(PlayerFile(LogFile).c_str(), mode);
}

void WriteHeader(FILE* file) {
    constexpr char Rule[] = "====================================================\n";
    SYSTEMTIME now;
    GetLocalTime(&now);
    std::fputs(Rule, file);
    std::fputs("D3D Error Log - Brel Vandor\n", file);
    // These macros give the time at which this source file was compiled, so a build that leaves it
    // alone keeps the old time.
    std::fprintf(file, "Compile Time: %s %s\n", __DATE__, __TIME__);
    std::fprintf(file, "Run Time: %02u/%02u/%04u %02i:%02i\n", now.wMonth, now.wDay, now.wYear, now.wHour,
                 now.wMinute);
    std::fputs(Rule, file);
}

// The file is closed after every text, so that it is complete after a crash. A script that writes in each frame
// mustn't fill the disk.
void Append(char const* text) {
    constexpr long LargestFile = 64 << 20;
    // Log may be called from several threads. The lock covers the flag as well as the opening,
    // writing and closing, so texts don't mix and just one thread writes the header.
    static std::mutex mutex;
    static bool begun = false;
    const std::lock_guard lock(mutex);
    // The first text of a run opens with "w" and so empties the log of the run before; later ones
    // append.
    FILE* file = OpenLog(begun ? "a" : "w");
    if (!file)
        return;
    // The flag is set only once a file has been opened. If the first attempts fail, the next one
    // still starts a new log with its header.
    if (!std::exchange(begun, true))
        WriteHeader(file);
    // A file opened for appending may report position 0 until something is written, so it is moved
    // to the end for ftell to give the size. The size is tested before the write, so the last text
    // may carry the file past the 67,108,864 bytes.
    std::fseek(file, 0, SEEK_END);
    if (std::ftell(file) < LargestFile)
        std::fputs(text, file);
    std::fclose(file);
}

} // namespace

void RenderSystem::Log(char const* format, ...) {
    char text[LongestText + 1];
    va_list arguments;
    va_start(arguments, format);
    // A longer text is cut and still ends in a zero: of 600 characters the first 511 are kept, and
    // a line end after them is lost.
    std::vsnprintf(text, sizeof(text), format, arguments);
    va_end(arguments);
    Append(text);
    // The debugger gets the text even when the file is full or couldn't be opened.
    OutputDebugStringA(text);
}

void RenderSystem::InstallLog() {
    // The line is passed as an argument, not as the format, so a percent sign in it is printed as
    // it stands.
    g_coreHooks.log = [](char const* line) { Log("%s", line); };
}

char const* RenderSystem::FormatName(D3DFORMAT format) {
    const auto found = std::ranges::find(NamedFormats, format, &NamedFormat::format);
    return found != std::end(NamedFormats) ? found->name : "???";
}
