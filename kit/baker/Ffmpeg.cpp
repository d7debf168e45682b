/*
 * Runs ffmpeg as a child process and makes bytes or pictures of its results. RunFfmpeg joins the
 * whole command and all inputs into a recipe and asks the job's cache for it; only if nothing is
 * kept there does it fill a scratch folder, run the command inside and read the result back.
 * RenderFirstFrame has one frame written as PAM and turns it into an Image. RenderDrawing does
 * this for an SVG, then takes the opacity out of the colours and puts the drawing's path before
 * any complaint.
 */
#include "kit/baker/Ffmpeg.h"

#include "kit/Files.h"

#include <algorithm>
#include <cerrno>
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
        // Replaces the X's within `name` itself and makes a new folder, so runs at the same time
        // don't meet in one.
        if (!mkdtemp(name.data()))
            throw std::runtime_error("no temporary folder can be made");
        m_folder = name;
    }
    ~Scratch() {
        // A destructor must not throw, so a folder that can't be removed stays behind.
        std::error_code ignored;
        fs::remove_all(m_folder, ignored);
    }
    // A copy would remove the folder while the other still uses it.
    Scratch(const Scratch&) = delete;
    Scratch& operator=(const Scratch&) = delete;

    const fs::path& Folder() const { return m_folder; }

private:
    fs::path m_folder;
};

// The cause stands in the first line, behind the address of whatever complains:
// "[librsvg @ 0x55d9] Error parsing svg!".
std::string FirstComplaint(std::string_view log) {
    // In the example above, the bracket is found at 17 and the text begins at 19. A line without
    // an address is given whole.
    const std::string_view line = log.substr(0, log.find('\n'));
    const size_t address = line.starts_with('[') ? line.find("] ") : line.npos;
    return std::string(line.substr(address == line.npos ? 0 : address + 2));
}

// Runs a command in the folder. Throws with its first complaint when it fails.
void Run(const fs::path& folder, std::vector<std::string> command) {
    const std::string log = folder / "log";
    std::vector<char*> pointers;
    // The pointers lead into the strings of `command`, which therefore must not change until the
    // process is started.
    for (auto& word : command)
        pointers.push_back(word.data());
    pointers.push_back(nullptr);

    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    // Changes the folder of the child alone. The baker's own belongs to all its threads, and
    // others may be running a command too.
    posix_spawn_file_actions_addchdir_np(&actions, folder.c_str());
    posix_spawn_file_actions_addopen(&actions, STDERR_FILENO, log.c_str(), O_WRONLY | O_CREAT, 0600);
    pid_t process = 0;
    const int error = posix_spawnp(&process, pointers[0], &actions, nullptr, pointers.data(), environ);
    posix_spawn_file_actions_destroy(&actions);
    // posix_spawnp returns its error and doesn't set errno.
    if (error)
        throw std::invalid_argument("the command " + command[0] + " can't be started");
    int status = 0;
    // A signal may interrupt the waiting, which then simply goes on.
    while (waitpid(process, &status, 0) < 0)
        if (errno != EINTR)
            throw std::runtime_error("the end of " + command[0] + " can't be awaited");
    // Zero means a normal end with exit code 0; another code or a death by signal both give
    // something else.
    if (status != 0)
        throw std::invalid_argument(command[0] + " says: " + FirstComplaint(ReadFile(log).value_or("")));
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
    // Reading stops right behind "ENDHDR", and one line break follows before the pixels.
    const size_t start = static_cast<size_t>(in.tellg()) + 1;
    // The sides must fit into the 16 bits that Image has for them, and the pixels must fill the
    // rest of the file exactly: 2 by 3 pixels take 24 bytes.
    if (width == 0 || width > 0xFFFF || height > 0xFFFF || file.size() - start != width * height * 4)
        throw std::invalid_argument("the drawing has no size that a picture can have");
    Image image{static_cast<uint16_t>(width), static_cast<uint16_t>(height), 32, {}};
    ByteWriter pixels;
    // Turns the rows upside down and RGBA into BGRA. With 2 by 3 pixels, the first byte written is
    // the blue at 2 * 2 * 4 + 2 = 18 behind the start.
    for (size_t row = height; row-- > 0;)
        for (size_t column = 0; column < width; ++column)
            for (const size_t channel : {2, 1, 0, 3})
                pixels.U8(file[start + (row * width + column) * 4 + channel]);
    image.pixels = pixels.Take();
    return image;
}

// ffmpeg renders a drawing with its colours multiplied by their opacity, and whoever blends it would do so
// again.
void Unpremultiply(Image& image) {
    constexpr size_t Colours = 3, PixelSize = 4;
    for (size_t at = 0; at < image.pixels.size(); at += PixelSize) {
        // The opacity stands behind the three colours, so their count is also its offset.
        const int alpha = static_cast<int>(image.pixels[at + Colours]);
        // Nothing can be divided by zero, and a pixel that can't be seen needs no colour.
        if (alpha == 0)
            continue;
        for (std::byte& channel : std::span(image.pixels).subspan(at, Colours))
            channel =
                static_cast<std::byte>(std::min((static_cast<int>(channel) * 255 + alpha / 2) / alpha, 255));
    }
}

} // namespace

Bytes RunFfmpeg(const Job& job, const std::map<std::string, std::string>& inputs,
                std::vector<std::string> arguments, const std::string& result) {
    // ffmpeg must not read the baker's own input. With errors alone in the log, its first line is
    // a complaint.
    arguments.insert(arguments.begin(), {"ffmpeg", "-nostdin", "-v", "error"});
    arguments.push_back(result);
    std::string recipe;
    // The null behind each part keeps "ab", "c" apart from "a", "bc".
    for (const auto& argument : arguments)
        recipe += argument + '\0';
    for (const auto& [name, contents] : inputs)
        recipe += name + '\0' + contents + '\0';

    return job.Remember(recipe, [&] {
        const Scratch scratch;
        for (const auto& [name, contents] : inputs)
            WriteFile(scratch.Folder() / name, contents);
        Run(scratch.Folder(), arguments);
        const auto made = ReadFile(scratch.Folder() / result);
        // Throwing here also keeps an empty result out of the cache.
        if (!made || made->empty())
            throw std::invalid_argument("ffmpeg has made nothing of it");
        return ToBytes(*made);
    });
}

Image RenderFirstFrame(const Job& job, const std::map<std::string, std::string>& inputs,
                       std::vector<std::string> arguments) {
    // Comes behind the caller's arguments and right before the result's name, so that it applies
    // to the output. ReadPam counts on the four bytes per pixel of rgba.
    arguments.insert(arguments.end(), {"-frames:v", "1", "-pix_fmt", "rgba"});
    return ReadPam(ToText(RunFfmpeg(job, inputs, std::move(arguments), "picture.pam")));
}

Image RenderDrawing(const Job& job, const Source& drawing) try {
    Image image = RenderFirstFrame(job, {{"drawing.svg", drawing.text}}, {"-i", "drawing.svg"});
    Unpremultiply(image);
    return image;
} catch (const std::invalid_argument& error) {
    throw SourceError(drawing.path + ": " + error.what());
}

} // namespace kit
