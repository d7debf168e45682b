#pragma once

#include <filesystem>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// A folder of its own for one test, removed at the end. The test's current folder is left alone unless it
// asks to enter.
class TemporaryFolder {
public:
    TemporaryFolder();
    ~TemporaryFolder();
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;

    const std::filesystem::path& Path() const { return m_path; }
    std::string operator/(std::string_view name) const { return (m_path / name).string(); }

    // Makes this the current folder until the object dies.
    void Enter();

    // Folders on the way are made. Both give the file's full path.
    std::string Write(std::string_view name, std::string_view text) const;
    std::string Write(std::string_view name, std::span<const std::byte> bytes) const;

private:
    std::filesystem::path m_path;
    std::filesystem::path m_before;
};

// The whole file, or nothing for one that can't be read. Goes past the file layer under test.
std::string ReadWholeFile(const std::filesystem::path& path);
