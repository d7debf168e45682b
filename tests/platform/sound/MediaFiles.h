#pragma once

// Sound and movie files, made by the ffmpeg command and packed into an archive that is mounted.

#include "kit/formats/Archive.h"
#include "platform/files/ArchiveFileSystem.h"
#include "support/TemporaryFolder.h"

#include <cstdlib>
#include <span>
#include <stdexcept>

class MediaFiles {
public:
    // The arguments say what is in the file.
    kit::Bytes Make(const std::string& name, const std::string& arguments) const {
        const std::string path = Path(name);
        if (std::system(("ffmpeg -nostdin -v error " + arguments + " " + path).c_str()) != 0)
            throw std::runtime_error("ffmpeg doesn't make " + name);
        const std::string text = ReadWholeFile(path);
        const auto bytes = std::as_bytes(std::span(text));
        return {bytes.begin(), bytes.end()};
    }

    std::string Path(const std::string& name) const { return m_folder / name; }

    void Mount(const std::vector<kit::ArchivedFile>& files) const {
        const std::string path = m_folder.Write("media.obb", kit::WriteArchive(files, 4096));
        PLX::FsApi::Obb::initVfsWithFiles(&path, 1);
    }

private:
    TemporaryFolder m_folder;
};
