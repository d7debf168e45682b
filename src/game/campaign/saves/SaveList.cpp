/*
 * Lists, names and numbers the folders of saved games. Free text becomes a folder name through
 * MakeSaveName, and IsSaveName rejects unsuitable names before they are looked up as folders.
 * ListSaves reads the disk anew on each call and orders the saves by their packed time; the most
 * recent save and the highest number are both taken from that list. A new name counts on from that
 * number until no folder has it.
 */
#include "game/campaign/saves/SaveList.h"

#include "core/base/CExoBase.h"
#include "game/campaign/saves/StagedFolder.h"
#include "platform/files/Paths.h"
#include "platform/text/Ascii.h"
#include "platform/text/Utf8.h"
#include "platform/win32/windows.h"

#include <algorithm>
#include <optional>

namespace {

// Cuts between two characters of UTF-8.
std::string CutTo(std::string text, size_t length) {
    if (text.size() > length) {
        // Looks at the first byte to be cut off. Cutting "caé", which has 4 bytes, to 3 would
        // split the "é", so the length goes back to 2 and leaves "ca".
        while (length > 0 && ContinuesCharacter(text[length]))
            --length;
        text.resize(length);
    }
    return text;
}

// A prefix may stand anywhere in the name. It is looked for as it comes out of MakeSaveName.
std::optional<int64_t> NumberAfter(const CExoString& prefix, const CExoString& name) {
    const std::string sought = AsciiLowerCase(MakeSaveName(prefix).CStr());
    const std::string text = AsciiLowerCase(name.CStr());
    const size_t position = text.find(sought);
    if (position == text.npos)
        return std::nullopt;
    // For the prefix "Save" and the name "Save 12 Village", strtoll starts at " 12 Village", skips
    // the space and stops after 12. Without digits it gives 0.
    return std::strtoll(text.c_str() + position + sought.size(), nullptr, 10);
}

// A folder's own time changes when it is copied or restored, while its archive keeps the time of the save.
FILETIME TimeOfSave(const std::filesystem::path& folder, FILETIME timeOfFolder) {
    FILETIME time = timeOfFolder;
    // Without a readable archive the folder's time stands.
    if (PLX::PLX_PathInfo archive; PLX::PLX_GetPathInfo((folder / SaveArchiveFile).c_str(), archive))
        TimetToFileTime(archive.modificationTime, &time);
    return time;
}

} // namespace

bool IsSaveName(const CExoString& name) {
    // Refusing a leading dot also rules out "." and "..".
    return !name.IsEmpty() && name[0] != '.' && name.Find('/') < 0 && name.Find('\\') < 0;
}

CExoString MakeSaveName(const CExoString& text) {
    if (text == "." || text == "..")
        return {};
    std::string name = CutTo(text.CStr(), StagedFolder::LongestName);
    const auto isRefused = [](unsigned char character) {
        constexpr char Delete = 0x7F;
        return character < ' ' || character == Delete ||
               std::string_view("/\\:*?\"<>|").find(static_cast<char>(character)) != std::string_view::npos;
    };
    std::ranges::replace_if(name, isRefused, '_');
    // Makes the result pass IsSaveName: ".old" becomes "_old".
    if (name.starts_with('.'))
        name[0] = '_';
    return name.c_str();
}

bool IsMorvMasterSave(const CExoString& name) {
    return StartsWithIgnoringCase(name.CStr(), MasterSavePrefix);
}

bool SaveExists(const CExoString& name) {
    std::error_code error;
    // The name is checked first, so an empty one never leads to the folder of all saves. With the
    // error code, a failed lookup counts as no save instead of throwing.
    return IsSaveName(name) && std::filesystem::is_directory(StagedFolder::Locate(SaveAlias, name), error);
}

uint32_t packFileTime(const FILETIME& time) {
    constexpr uint32_t FirstYear = 2006;
    SYSTEMTIME universal{}, local{};
    FileTimeToSystemTime(&time, &universal);
    SystemTimeToTzSpecificLocalTime(nullptr, &universal, &local);
    // The largest unit comes first and the widths add up to 32 bits, so comparing two packed
    // numbers compares their times. Year 18 and month 3 begin as 18 << 4 | 3 = 291, and each
    // further field shifts that up.
    const struct {
        uint32_t value;
        int bits;
    } fields[] = {{local.wYear - FirstYear, 6}, {local.wMonth, 4}, {local.wDay, 5}, {local.wHour, 5},
                  {local.wMinute, 6},           {local.wSecond, 6}};
    uint32_t packed = 0;
    for (const auto& [value, bits] : fields)
        packed = packed << bits | value;
    return packed;
}

std::vector<SavedGame> ListSaves(bool ascending) {
    const CExoString pattern =
        g_pExoBase->m_aliasList.ResolveFileName(CExoString(SaveAlias) + "\\*", RESTYPE_NONE);
    std::vector<SavedGame> saves;
    WIN32_FIND_DATAA found;
    const HANDLE search = FindFirstFileA(pattern.CStr(), &found);
    if (search == INVALID_HANDLE_VALUE)
        return saves;
    do {
        if (!(found.dwFileAttributes & FILE_ATTRIBUTE_DIRECTORY) || !IsSaveName(found.cFileName))
            continue;
        // Deleting a row whose name leads to another folder would delete that other save.
        const std::filesystem::path folder = StagedFolder::Locate(SaveAlias, found.cFileName);
        if (folder.filename() == found.cFileName)
            saves.push_back({found.cFileName, packFileTime(TimeOfSave(folder, found.ftCreationTime))});
    } while (FindNextFileA(search, &found));
    FindClose(search);

    // Saves of the same second keep the order of the search, or its reverse when the newest come
    // first.
    std::ranges::stable_sort(saves, {}, &SavedGame::time);
    if (!ascending)
        std::ranges::reverse(saves);
    return saves;
}

CExoString FindMostRecentSave(const CExoString& remembered) {
    if (SaveExists(remembered))
        return remembered;
    const std::vector<SavedGame> saves = ListSaves();
    // The list starts with the newest, so the first that isn't a master save is the one.
    const auto newest = std::ranges::find_if_not(saves, IsMorvMasterSave, &SavedGame::name);
    return newest == saves.end() ? CExoString() : newest->name;
}

int64_t GetHighestSaveNumber(const CExoString& prefix, const CExoString& autoSavePrefix) {
    // Leaves room to count on from any number.
    constexpr int64_t HighestCounted = INT64_MAX / 2;
    // Without any numbered save this stays 0, and the first new save gets number 1.
    int64_t highest = 0;
    for (const SavedGame& save : ListSaves()) {
        for (const CExoString& candidate : {prefix, autoSavePrefix, CExoString(MasterSavePrefix)}) {
            if (const auto number = NumberAfter(candidate, save.name)) {
                // strtoll gives INT64_MAX for a number that is too long, and adding 1 to that
                // would overflow.
                highest = std::max(highest, std::min(*number, HighestCounted));
                // The first prefix found in a name decides, even if no number follows it.
                break;
            }
        }
    }
    return highest;
}

CExoString MakeNewSaveName(const CExoString& prefix, const CExoString& autoSavePrefix,
                           const CExoString& details) {
    // A long name is cut in its details, never in its number.
    const std::string start = CutTo(prefix.CStr(), StagedFolder::LongestName / 2) + " ";
    // The joined text is a temporary that lives to the end of this statement, by when the
    // std::string has its own copy.
    const std::string end = details.IsEmpty() ? "" : (" " + details).CStr();
    // The highest number alone isn't enough: it is capped, so the number after it may already be
    // taken.
    for (int64_t number = GetHighestSaveNumber(prefix, autoSavePrefix) + 1;; ++number) {
        CExoString name = MakeSaveName((start + std::to_string(number) + end).c_str());
        if (!SaveExists(name))
            return name;
    }
}
