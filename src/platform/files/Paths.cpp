#include "platform/files/Paths.h"

#include "platform/app/Folders.h"
#include "platform/text/Ascii.h"
#include "platform/text/Encodings.h"

#include <algorithm>
#include <atomic>
#include <unordered_map>
#include <vector>

namespace PLX {
namespace {

std::atomic<bool> sInit = false;

char NormalizedCharacter(char c) {
    if (c == '\\')
        return '/';
    return AsciiLower(c);
}

bool IsInFolder(std::string_view path, std::string_view folder) {
    return !folder.empty() && path.starts_with(folder) &&
           (path.size() == folder.size() || path[folder.size()] == '/');
}

// The emulated roots and where they lie. Never changed once built.
class Roots {
public:
    static const Roots& Inst() {
        static const Roots roots;
        return roots;
    }

    static constexpr std::string_view Prefix = "c:/emu/";

    // Null for a name that is no root.
    const std::string* Native(const std::string& normalizedRoot) const {
        const auto found = m_targets.find(normalizedRoot);
        return found == m_targets.end() ? nullptr : &found->second;
    }

    std::string_view FolderOf(std::string_view nativePath) const {
        for (const std::string& folder : m_folders)
            if (IsInFolder(nativePath, folder))
                return folder;
        return {};
    }

private:
    Roots() {
        // The game's data is the current folder itself, the archives a subfolder of it.
        Add("C:\\Emu\\AppAssets", ".", PLX_GetAppAssetsPath());
        Add("C:\\Emu\\AppData", PLX_GetAppDataPath());
        Add("C:\\Emu\\AppDataParent", PLX_GetAppDataParentPath());
        Add("C:\\Emu\\AppTemp", PLX_GetAppTempPath());
        Add("C:\\Emu\\TovanAssets", "./tovanassets", PLX_GetTovanAssetsPath());
        Add("C:\\Emu\\TovanData", PLX_GetTovanDataPath());
        Add("C:\\Emu\\TovanTemp", PLX_GetTovanTempPath());
    }

    void Add(std::string_view emulated, const std::string& folder) { Add(emulated, folder, folder); }
    void Add(std::string_view emulated, const std::string& target, const std::string& folder) {
        m_targets.emplace(PLX_NormalizePath(emulated), target);
        m_folders.push_back(folder);
    }

    std::unordered_map<std::string, std::string> m_targets;
    std::vector<std::string> m_folders;
};

bool IsAbsolute(std::string_view path) {
    if (path.empty() || path[0] == '/')
        return true;
    const char drive = NormalizedCharacter(path[0]);
    return drive >= 'a' && drive <= 'z' && path.size() > 1 && path[1] == ':';
}

bool HasCapitals(std::string_view path) {
    return std::any_of(path.begin(), path.end(), [](char c) { return c >= 'A' && c <= 'Z'; });
}

std::string WithSlashes(std::string_view path) {
    std::string result(path);
    std::replace(result.begin(), result.end(), '\\', '/');
    return result;
}

} // namespace

std::string PLX_ToNativePath(std::string_view path) {
    std::string plain = WithSlashes(path);
    if (!sInit)
        return plain;

    if (!IsAbsolute(plain)) {
        if (HasCapitals(plain) && !PLX_GetRootOf(PLX_GetCurrentDir()).empty())
            PLX_NormalizePath(plain);
        return plain;
    }

    constexpr auto prefix = Roots::Prefix;
    if (plain.size() <= prefix.size() ||
        PLX_NormalizePath(std::string_view(plain).substr(0, prefix.size())) != prefix)
        return plain;
    const std::string normalized = PLX_NormalizePath(std::string_view(plain));
    const size_t end = std::min(normalized.find('/', prefix.size()), normalized.size());
    const std::string* target = Roots::Inst().Native(normalized.substr(0, end));
    return target ? *target + normalized.substr(end) : plain;
}

std::string_view PLX_GetRootOf(std::string_view nativePath) {
    return sInit ? Roots::Inst().FolderOf(nativePath) : std::string_view();
}

void PLX_NormalizePath(std::string& path) {
    std::transform(path.begin(), path.end(), path.begin(), NormalizedCharacter);
}

std::string PLX_NormalizePath(std::string_view path) {
    std::string result(path);
    PLX_NormalizePath(result);
    return result;
}

void PLX_FileInit() {
    Roots::Inst();
    for (const auto& folder :
         {PLX_GetAppDataPath(), PLX_GetTovanDataPath(), PLX_GetAppTempPath(), PLX_GetTovanTempPath()})
        PLX_CreateDir(folder);
    sInit = true;
}

void PLX_FileQuit() {
    if (!sInit)
        return;
    // Both folders belong to this process alone: PLX_GetAppTempPath always creates a new one.
    PLX_DeleteDir(PLX_GetTovanTempPath(), true);
    PLX_DeleteDir(PLX_GetAppTempPath(), true);
}

} // namespace PLX

char* PLX_EmuToNativePath(char* buffer, size_t size, const char* path) {
    PLX::StrCopy(buffer, size, path ? PLX::PLX_ToNativePath(path) : std::string());
    return buffer;
}

bool DOS2POSIXPath(const char* path, char* out) {
    constexpr size_t BufferSize = 1024;
    const std::string native = PLX::PLX_ToNativePath(path);
    const bool fits = native.size() < BufferSize;
    PLX::StrCopy(out, BufferSize, fits ? native : std::string());
    return fits;
}

bool DOS2MacPath(const char* path, char* out) {
    return DOS2POSIXPath(path, out);
}
