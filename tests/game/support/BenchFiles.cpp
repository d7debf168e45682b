/*
 * Lays out the files that a bench's game reads: links to the sample in the bundle's assets, and
 * settings and test data in the player's home. The constructor fills the assets, then one of the
 * two Prepare methods empties and fills the home. Bake must come after that, since what it writes
 * to the override folder would be deleted with the rest. It can be called again while the game
 * runs, and remembers earlier sources for later ones to build on.
 */
#include "game/support/BenchFiles.h"

#include "game/support/GameBench.h"
#include "kit/Files.h"
#include "kit/baker/Baker.h"
#include "platform/app/Folders.h"

#include <utility>

namespace fs = std::filesystem;

namespace {

// Ends inside the [Feedback] section, so a line that a caller appends belongs to that section.
const std::string Settings = "[Render]\nSoftShadows=0\nNoMovies=1\n[Feedback]\n";

fs::path Assets() {
    return fs::path(std::getenv("BRELVANDOR_BUNDLE")) / "assets";
}

// The talk tables and resource images lie among the game's own data. All else is a resource.
fs::path PlaceFor(const fs::path& baked) {
    // Own files keep their relative path, while a resource loses its folders: "a/b.x" becomes
    // "override/b.x". Two resources with the same file name therefore replace each other.
    const std::string extension = baked.extension().string();
    const bool isOwnFile = extension.starts_with(".tlk") || extension == ".rim";
    const fs::path place = isOwnFile ? Assets() / baked : BenchFiles::Home() / "override" / baked.filename();
    fs::create_directories(place.parent_path());
    // What lies here may be a link to a source file. Writing through it would change that file,
    // and a new link can't be made over an old one.
    fs::remove(place);
    return place;
}

// For each file, place gets the path relative to the folder and returns where the link goes. It
// must leave that spot free and its parent folder in place.
template <class Place>
void LinkFiles(const fs::path& folder, Place place) {
    for (const auto& entry : fs::recursive_directory_iterator(folder))
        if (entry.is_regular_file())
            fs::create_symlink(entry.path(), place(entry.path().lexically_relative(folder)));
}

} // namespace

BenchFiles::BenchFiles() {
    LinkFiles(SAMPLE_FILES, [](const fs::path& file) {
        fs::create_directories((Assets() / file).parent_path());
        fs::remove(Assets() / file);
        return Assets() / file;
    });
    // Conversations are written in the platform's font.
    const fs::path fonts = Assets().parent_path() / "tovanassets/global/font";
    fs::create_directories(fonts);
    fs::copy_file(SUBTITLE_FONT, fonts / "subtitles.otf", fs::copy_options::skip_existing);
}

fs::path BenchFiles::Home() {
    return PLX::PLX_GetAppDataPath();
}

void BenchFiles::PrepareHome() const {
    PrepareHomeAsShipped();
    // Replaces the settings just written for the shipped game. The exchange empties nextSettings,
    // so a test's own settings serve a single bench.
    kit::WriteFile(Home() / "brelvandor.ini",
                   nextSettings.empty() ? Settings + "ShowTutorials=0\n" : std::exchange(nextSettings, {}));
    LinkFiles(TEST_FILES, PlaceFor);
}

void BenchFiles::PrepareHomeAsShipped(const fs::path& movies) const {
    // Without an archive, the game's data is what lies in the current folder.
    fs::current_path(Assets());
    // Links are removed as links, so the test data that they point to stays.
    for (const auto& entry : fs::directory_iterator(Home()))
        fs::remove_all(entry.path());
    // With movies no settings file is written at all, which is what a first start finds.
    if (movies.empty())
        kit::WriteFile(Home() / "brelvandor.ini", Settings + "Subtitles=0\n");
    else
        fs::create_directory_symlink(movies, Assets() / "movies");
}

bool BenchFiles::Bake(const std::vector<BenchSource>& sources) {
    const TemporaryFolder folder;
    for (const auto& [name, text] : sources)
        folder.Write(name, text);
    const kit::BakeOptions options{
        .foundations = {m_earlierSources.Path(), SOURCES "/tests/game/data", SOURCES "/sample"}};

    bool newTalk = false;
    for (const auto& [path, bytes] : kit::Bake(folder.Path(), options)) {
        kit::WriteFile(PlaceFor(path), kit::ToText(bytes));
        newTalk |= path.ends_with(".tlk");
    }
    // Reached only when the kit has accepted everything. A refused source throws earlier, and so
    // never becomes a foundation for later bakes.
    for (const auto& [name, text] : sources)
        m_earlierSources.Write(name, text);
    return newTalk;
}
