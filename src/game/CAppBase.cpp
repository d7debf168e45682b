/*
 * Brings the game's base services up and takes them down. The constructor only publishes the
 * global pointers and hooks; StartServices then loads the data in a fixed order and stops at the
 * first file that fails, after ReportMissingData has told the player. The destructor unloads the
 * data while the globals still point to the services.
 */
#include "game/CAppBase.h"

#include "core/base/Hooks.h"
#include "platform/app/Folders.h"
#include "platform/app/Languages.h"
#include "platform/app/Strings.h"
#include "platform/files/ArchiveFileSystem.h"
#include "platform/files/Paths.h"
#include "platform/services/Achievements.h"

#include <cstdio>

CAppBase* g_pAppBase = nullptr;

// Loaded whole at the start.
static constexpr const char* ResourceImages[] = {"opening"};

static const char* GetLocalizationFolderName() {
    // The name is fixed at the first call. Being static, it keeps the returned pointer valid
    // afterwards.
    static const std::string name = PLX::Internal::PLX_LanguageFolder(PLX_GetLanguage());
    return name.c_str();
}

CAppBase::CAppBase() {
    g_pAppBase = this;
    g_pExoBase = &m_base;
    g_pExoResMan = &m_resources;
    g_coreHooks.localizationFolderName = GetLocalizationFolderName;
    g_coreHooks.evaluateAchievement = Achievements::EvaluateAchievement;
}

// The tables release their resources, so they are unloaded before the resource manager is cleared.
CAppBase::~CAppBase() {
    m_rules.Unload2DArrays();
    m_resources.DumpAll();
    // The members are destroyed after this body, so their destructors run with these globals
    // already null.
    g_pExoResMan = nullptr;
    g_pExoBase = nullptr;
    g_pAppBase = nullptr;
}

bool CAppBase::StartServices() {
    // The aliases are taken from this file, so it must be loaded before them.
    m_debugIni.LoadFile("debug.ini");
    m_base.LoadAliases(m_debugIni);
    m_resources.AddResourceDirectory("OVERRIDE4:");
    for (const char* image : ResourceImages) {
        const std::string name = std::string("data/") + image;
        const std::string file = name + ".rim";
        // The file is looked for with its extension, but the resource manager gets the name
        // without it.
        if (PLX::PLX_GetPathType(file) != PLX::PLX_PATH_FILE ||
            !m_resources.AddResourceImageFile(("HD0:" + name).c_str(), 0, 0, 0))
            return ReportMissingData(file.c_str());
    }
    if (!m_resources.AddFixedKeyTableFile("HD0:CHITIN"))
        return ReportMissingData("chitin.key");
    if (!OpenTalkTable())
        return ReportMissingData("dialog.tlk");
    if (!m_rules.Load2DArrays())
        return ReportMissingData("2das.2da");
    return true;
}

// Other languages than English have their texts in a folder of their own.
bool CAppBase::OpenTalkTable() {
    const CExoString ofLanguage = CExoString("HD0:") + GetLocalizationFolderName() + "\\dialog";
    const bool isEnglish = PLX_GetLanguage() == PLX::PLX_LANGUAGE_ENGLISH;
    // Another language's table is tried first; if it doesn't open, the common one serves, so a
    // missing translation alone doesn't stop the start.
    return (!isEnglish && m_talkTable.OpenFile(ofLanguage)) || m_talkTable.OpenFile("HD0:dialog");
}

// A file is usually missing because its archive is. Data with a key table of its own needs no archive.
static std::string PathToBlame(const char* file) {
    using namespace PLX::FsApi::Obb;
    // An archive that is there but can't be read explains the failure best, so it comes before the
    // file itself.
    if (!unreadableArchive().empty())
        return unreadableArchive();
    // With an archive mounted or a key table on disk, the named file is to blame; with neither,
    // the whole archive is.
    const bool hasData = anyArchiveMounted() || PLX::PLX_GetPathType("chitin.key") == PLX::PLX_PATH_FILE;
    return PLX::PLX_GetAppAssetsPath() + "/" + (hasData ? file : "brelvandor.obb");
}

bool CAppBase::ReportMissingData(const char* file) {
    constexpr const char* Message = "The game can't read this file:";
    const std::string text = PLX_GetAssetStr(Message, Message) + " " + PathToBlame(file);
    std::fprintf(stderr, "%s\n", text.c_str());
    PLX_Dialog(text.c_str(), PLX::PLX_DIALOG_ERROR);
    // The fixed result lets a failing step report and return in one statement.
    return false;
}
