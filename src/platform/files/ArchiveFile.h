#pragma once

#include "platform/files/Archive.h"
#include "platform/files/FileSystem.h"

#include <vector>

namespace PLX::FsApi::Obb {

// An open file of a mounted archive. Its data is opened by the first read, so that a program may look at many
// files cheaply.
//
// End of file is reported as soon as the last byte was read. A read that fails before the end reports an
// error.
class File : public FsApi::File {
public:
    File(FsApi::Vfs& owner, const ObbVfs::ReadVfs& archive, const ObbVfs::FileMetadata& metadata);
    ~File() override;

    // Gives the file a stream object. False when there is no memory for it.
    bool OpenStream();

    void clearerr() override { m_state = State::None; }
    int feof() override { return m_state == State::EndOfFile; }
    int ferror() override { return m_state == State::Error; }
    int getc() override;
    // Steps back; the next read gives the file's own byte.
    int ungetc(int c) override;
    size_t fread(void* buffer, size_t size, size_t count) override;
    int fseek(int64_t offset, int whence) override;
    int64_t ftell() override { return m_position; }

    int close() override;
    // Stops at the end. A place before the start fails.
    int64_t lseek(int64_t offset, int whence) override;
    ssize_t read(void* buffer, size_t count) override;
    ssize_t write(const void*, size_t) override { return 0; }
    int fstat(struct stat* out) override;
    std::string_view buffered() override;

private:
    enum class State { None, Error, EndOfFile };

    size_t ReadFromArchive(void* buffer, size_t count);
    size_t ReadBuffered(void* buffer, size_t count);

    const ObbVfs::ReadVfs& m_archive;
    const ObbVfs::FileMetadata& m_metadata;
    std::unique_ptr<ObbVfs::Streams::Stream> m_data;
    State m_state = State::None;
    int64_t m_position = 0;
    // Bytes read ahead for small reads, and where in the file they begin.
    std::vector<char> m_ahead;
    int64_t m_aheadBegin = 0;
};

} // namespace PLX::FsApi::Obb
