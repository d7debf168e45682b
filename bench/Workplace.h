#pragma once

#include "kit/Bytes.h"

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string>

// A folder for one measurement, current while it lasts.
class Workplace {
public:
    Workplace()
        : m_before(std::filesystem::current_path()) {
        std::string name = std::filesystem::temp_directory_path() / "brelvandor-measure-XXXXXX";
        m_folder = mkdtemp(name.data());
        std::filesystem::current_path(m_folder);
    }
    ~Workplace() {
        std::filesystem::current_path(m_before);
        std::filesystem::remove_all(m_folder);
    }
    Workplace(const Workplace&) = delete;
    Workplace& operator=(const Workplace&) = delete;

    // By a path inside the folder, or a full one.
    static void Write(const std::string& path, const kit::Bytes& bytes) {
        FILE* file = std::fopen(path.c_str(), "wb");
        std::fwrite(bytes.data(), 1, bytes.size(), file);
        std::fclose(file);
    }

private:
    std::filesystem::path m_before, m_folder;
};
