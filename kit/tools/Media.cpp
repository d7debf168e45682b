/*
 * Turns one source file into finished bytes by running ffmpeg as a child process. Each call has
 * its own temporary folder for the output, the error log and a film's graph. The child runs in the
 * source's folder, so that relative names resolve there, and its result is read only after it has
 * ended. A drawing then goes from PAM to TGA, while a film's bytes stay as ffmpeg wrote them.
 */
#include "kit/tools/Media.h"

#include "kit/formats/Image.h"

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <sstream>
#include <stdexcept>

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

namespace kit {

namespace {

namespace fs = std::filesystem;

// A folder for the files of one run, gone afterwards.
class Scratch {
public:
    Scratch() {
        std::string name = fs::temp_directory_path() / "bake-XXXXXX";
        // mkdtemp overwrites the six X's in place, so the name must be a writable string. After a
        // throw here the destructor doesn't run, and there is no folder to remove.
        if (!mkdtemp(name.data()))
            throw std::runtime_error("no temporary folder can be made");
        m_folder = name;
    }
    ~Scratch() {
        std::error_code ignored;
        fs::remove_all(m_folder, ignored);
    }
    // A copy would delete the folder while the other object still uses it.
    Scratch(const Scratch&) = delete;
    Scratch& operator=(const Scratch&) = delete;

    fs::path operator/(const char* name) const { return m_folder / name; }

private:
    fs::path m_folder;
};

std::string ReadAll(const fs::path& path) {
    std::ifstream in(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(in), {}};
}

// Runs ffmpeg in the folder and gives the file that it writes.
std::string Run(const fs::path& folder, std::vector<std::string> arguments, const Scratch& scratch,
                const char* result) {
    const std::string log = scratch / "log", output = scratch / result;
    arguments.insert(arguments.begin(), {"ffmpeg", "-nostdin", "-v", "error"});
    arguments.push_back(output);
    std::vector<char*> pointers;
    for (auto& argument : arguments)
        pointers.push_back(argument.data());
    pointers.push_back(nullptr);

    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_addchdir_np(&actions, folder.c_str());
    posix_spawn_file_actions_addopen(&actions, STDERR_FILENO, log.c_str(), O_WRONLY | O_CREAT, 0600);
    pid_t process = 0;
    const int error = posix_spawnp(&process, "ffmpeg", &actions, nullptr, pointers.data(), environ);
    posix_spawn_file_actions_destroy(&actions);
    if (error)
        throw std::invalid_argument("the command ffmpeg can't be started");
    int status = 0;
    waitpid(process, &status, 0);
    auto bytes = ReadAll(output);
    // A missing output reads as an empty string, so this also catches a run that ends with status
    // 0 but writes nothing.
    if (status != 0 || bytes.empty())
        throw std::invalid_argument("ffmpeg says: " + ReadAll(log));
    return bytes;
}

void CopyWithoutNotes(const fs::path& source, const fs::path& target) {
    std::ifstream in(source);
    std::ofstream out(target);
    for (std::string line; std::getline(in, line);)
        if (!line.starts_with('#'))
            out << line << '\n';
}

// From PAM, the plainest format with transparency: a few lines of text, then the pixels from the top down.
Image ReadPam(const std::string& file) {
    std::istringstream in(file);
    size_t width = 0, height = 0;
    for (std::string word; in >> word && word != "ENDHDR";)
        if (word == "WIDTH")
            in >> width;
        else if (word == "HEIGHT")
            in >> height;
    // Reading stops right behind ENDHDR. The one newline after it is skipped, and the pixels begin
    // there.
    const size_t start = static_cast<size_t>(in.tellg()) + 1;
    if (width == 0 || width > 0xFFFF || height > 0xFFFF || file.size() - start != width * height * 4)
        throw std::invalid_argument("the drawing has no size that a picture can have");
    Image image{static_cast<uint16_t>(width), static_cast<uint16_t>(height), 32, {}};
    ByteWriter pixels;
    // Rows go from the bottom up, and RGBA becomes BGRA. In a picture 2 wide and 2 high the first
    // pixel written starts at offset 8, with its bytes taken from 10, 9, 8 and 11.
    for (size_t row = height; row-- > 0;)
        for (size_t column = 0; column < width; ++column)
            for (const size_t channel : {2, 1, 0, 3})
                pixels.U8(file[start + (row * width + column) * 4 + channel]);
    image.pixels = pixels.Take();
    return image;
}

} // namespace

Bytes CompileMedia(const fs::path& source) {
    const Scratch scratch;
    // A bare name such as quay.svg has an empty parent path, to which the child couldn't change,
    // so the path is made absolute first.
    const auto folder = fs::absolute(source).parent_path();
    if (source.extension() == ".svg")
        return WriteTga(ReadPam(Run(folder, {"-i", source.filename(), "-frames:v", "1", "-pix_fmt", "rgba"},
                                    scratch, "picture.pam")));
    const auto graph = scratch / "graph";
    CopyWithoutNotes(source, graph);
    return ToBytes(Run(folder,
                       {"-filter_complex_script", graph, "-map", "[picture]", "-map", "[sound]", "-c:v",
                        "libx264", "-preset", "fast", "-crf", "19", "-c:a", "libopus", "-b:a", "112k"},
                       scratch, "film.mkv"));
}

} // namespace kit
