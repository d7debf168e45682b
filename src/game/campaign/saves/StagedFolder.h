#pragma once

// Replaces a folder of files as a whole, or not at all, even when the disk fills up or the program dies.
//
// The new files are written into ".NAME.tmp", beside the folder, and flushed to the disk. Then the folder
// becomes ".NAME.old" and the new one takes its name. So a ".tmp" is never worth keeping, and an ".old" is
// always whole: it is the folder's last state for as long as the folder itself is missing.
//
// Folders are named by the alias of their parent ("SAVE:") and a name, which must be a plain one.

#include "core/base/CExoString.h"

#include <filesystem>
#include <span>

class StagedFolder {
public:
    // So long a name still fits the file system with what is put around it.
    static constexpr size_t LongestName = 250;

    // Makes an empty folder for the new files.
    StagedFolder(const CExoString& parent, const CExoString& name);
    // Discards the new files, unless they were committed.
    ~StagedFolder();
    StagedFolder(const StagedFolder&) = delete;
    StagedFolder& operator=(const StagedFolder&) = delete;

    bool IsOpen() const { return m_open; }
    // Where the new files go, with an alias and a closing '\'.
    const CExoString& GetName() const { return m_stagedName; }
    bool Write(const std::string& file, std::span<const std::byte> contents) const;
    // Whether the name of every new file passes the test.
    bool AllFileNames(bool (*test)(const std::string& name)) const;
    // Takes over the files of the present folder that have no new version. Nothing may be written after this.
    bool KeepOtherFiles() const;
    // A new folder gets its name in lower case, unless it is given here once more.
    void KeepCaseOf(const CExoString& name);
    // After false the folder is as it was.
    bool Commit();

    // Undoes or completes what an earlier run of the program left half done under an alias. No StagedFolder
    // may be at work there.
    static void RecoverAll(const CExoString& parent);
    // The folder is either gone or, after false, whole.
    static bool Remove(const CExoString& parent, const CExoString& name);
    // Where the folder is on this system, in whatever case it has there.
    static std::filesystem::path Locate(const CExoString& parent, const CExoString& name);

private:
    struct Places {
        Places(const CExoString& parent, const CExoString& name);
        bool Recover() const;
        bool Discard(const std::filesystem::path& whole) const;

        std::filesystem::path folder;
        std::filesystem::path staged;
        std::filesystem::path old;
    };

    Places m_places;
    CExoString m_stagedName;
    bool m_open;
};
