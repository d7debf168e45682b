/*
 * Forwards the free cloud functions to one CloudManager, which exists only once PLX_CloudInit has
 * found a cloud folder that could be opened. Until then the other calls do nothing, and those with
 * a result return false.
 */
#include "platform/services/CloudSaves.h"

#include "platform/app/Folders.h"
#include "platform/app/Preferences.h"
#include "platform/host/Identity.h"
#include "platform/services/CloudFolder.h"
#include "platform/services/CloudManager.h"

#include <cstdio>

using namespace PLX;

// Lives until the process ends, since changes in the cloud may be reported until then.
static CloudManager* sManager = nullptr;

// Only the first successful call counts. After one that failed, the pointer is still null, so the
// call may be repeated.
void PLX_CloudInit(const char* unzipRoot, bool deleteRoot) {
    if (sManager) {
        std::fputs("PLX_CloudInit: s_manager is already set\n", stderr);
        return;
    }
    // An unset preference is no error, so this case stays silent, unlike a folder that can't be
    // opened.
    const std::string folder = PLX_GetPrefString(Host::PreferenceCloudFolder, "");
    if (folder.empty())
        return;
    auto store = std::make_unique<CloudFolder>(folder);
    if (!store->Open()) {
        std::fprintf(stderr, "The cloud folder %s can't be used.\n", folder.c_str());
        return;
    }
    sManager = new CloudManager(std::move(store), PLX_GetAppDataParentPath() + "/cloud.zip",
                                PLX_GetAppDataPath() + "/" + unzipRoot, deleteRoot);
}

bool PLX_CloudAvailable() {
    return sManager;
}

bool PLX_CloudWriteDirectory(const char* folder, const char*, int) {
    return PLX_CloudWrite(folder);
}

bool PLX_CloudWrite(const char* folder) {
    return sManager && sManager->Write(folder);
}

void PLX_CloudWriteZip() {
    if (sManager)
        sManager->WriteZip();
}

void PLX_CloudDelete() {
    if (sManager)
        sManager->Delete();
}
