#pragma once

// A file named by alias and resource type.
//
// A file that can't be opened is logged once; every operation on it then gives 0. Besides plain reads and
// writes there is one way to read in the background: the whole file at once, into a buffer of
// GetSizeSectorAligned() bytes that must live until the read is complete or CloseAsync() has been called.

#include "core/base/CExoString.h"
#include "core/base/ResourceTypes.h"

#include <memory>

class CExoFile {
public:
    static constexpr uint32_t ACCESSMODE_READ = 0x80000000;
    static constexpr uint32_t ACCESSMODE_WRITE = 0x40000000;  // creates or empties the file
    static constexpr uint32_t ACCESSMODE_APPEND = 0xFFFFFFFF; // creates a missing file and starts at the end

    CExoFile(const CExoString& name, RESTYPE type, uint32_t access, int sequential = 0, int async = 0);
    ~CExoFile();
    CExoFile(const CExoFile&) = delete;
    CExoFile& operator=(const CExoFile&) = delete;

    bool IsOpen() const;
    const CExoString& GetFileName() const { return m_sFileName; } // the resolved path

    int64_t GetSize() const;              // -1 when the file isn't open
    int64_t GetSizeSectorAligned() const; // raised to a multiple of 1,024

    // Both give the number of bytes.
    uint32_t Read(void* buffer, uint32_t size, uint32_t count);
    uint32_t Write(const void* buffer, uint32_t size, uint32_t count);

    bool Seek(int64_t offset, int origin); // 0 from the start, 1 from here, 2 from the end
    bool SeekBeginning() { return Seek(0, 0); }

    void ReadAsync(void* buffer);

    // Returns true once the read has ended; after a failure, only from the second call on. ReadAsyncFailed()
    // tells whether data is missing. The rest of the buffer is zeroed.
    bool ReadAsyncComplete(int wait);
    bool ReadAsyncFailed() const;

    // Both close the file. Close() is false when something that was written may be lost.
    bool CloseAsync();
    bool Close();

private:
    struct AsyncRead;

    void* m_hFile;
    bool m_bWrite;
    std::unique_ptr<AsyncRead> m_pAsync; // null for a synchronous file
    CExoString m_sFileName;
};
