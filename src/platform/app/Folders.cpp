#include "platform/app/Folders.h"

#include "platform/app/Strings.h"
#include "platform/files/Paths.h"
#include "platform/host/Identity.h"
#include "platform/host/System.h"

#include <filesystem>

#include <unistd.h>

namespace fs = std::filesystem;

namespace PLX {

static const std::string& BundleFolder() {
    static const std::string folder = Host::CurrentSystem().BundleFolder();
    return folder;
}

const std::string& PLX_GetAppAssetsPath() {
    static const std::string path = [] {
        const std::string folder = BundleFolder() + PLX_NormalizePath("/Assets");
        std::error_code error;
        const fs::path real = fs::canonical(folder, error);
        return error ? folder : real.string();
    }();
    return path;
}

const std::string& PLX_GetTovanAssetsPath() {
    static const std::string path = BundleFolder() + PLX_NormalizePath("/TovanAssets");
    return path;
}

const std::string& PLX_GetAppDataParentPath() {
    static const std::string path = Host::CurrentSystem().DocumentsFolder();
    return path;
}

const std::string& PLX_GetAppDataPath() {
    static const std::string path =
        PLX_GetAppDataParentPath() + "/" +
        PLX_NormalizePath(PLX_GetAssetStr("App.PathSafeName", Host::PathSafeName).c_str());
    return path;
}

const std::string& PLX_GetTovanDataPath() {
    static const std::string path = PLX_GetAppDataPath() + PLX_NormalizePath("/Tovan");
    return path;
}

namespace {
// The temporary folder of this process. Exit removes it with the file layer; a process that ends in the usual
// way removes it here. A forked child leaves it to its parent.
struct TemporaryFolder {
    std::string path = Host::CurrentSystem().MakeTemporaryFolder();
    pid_t owner = getpid();

    TemporaryFolder() {
        // No file can exist below this name, so every use fails with an error of its own.
        if (path.empty())
            path = "/dev/null/no-temporary-folder";
    }
    ~TemporaryFolder() {
        std::error_code error;
        if (owner == getpid())
            fs::remove_all(path, error);
    }
};
} // namespace

const std::string& PLX_GetAppTempPath() {
    static const TemporaryFolder folder;
    return folder.path;
}

const std::string& PLX_GetTovanTempPath() {
    static const std::string path = PLX_GetAppTempPath() + PLX_NormalizePath("/Tovan");
    return path;
}

} // namespace PLX
