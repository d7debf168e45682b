#pragma once

// The files on which the bench's game runs: the baked sample as its data, and the test data and a test's own
// sources in the player's override folder.

#include "support/TemporaryFolder.h"

struct BenchSource;

class BenchFiles {
public:
    BenchFiles();

    // Empties the player's folder, and fills it for a game. The platform must have been started.
    void PrepareHome() const;
    // The same without the test data, and with the sample's own settings for what is shown. With a folder of
    // movies, it is the home of somebody who has never started the game.
    void PrepareHomeAsShipped(const std::filesystem::path& movies = {}) const;
    // Throws for a source that the kit refuses. True when the talk tables have changed.
    bool Bake(const std::vector<BenchSource>& sources);

    static std::filesystem::path Home();

    // When this isn't empty, the next bench starts with it as the text of its settings file.
    static inline std::string nextSettings;

private:
    TemporaryFolder m_earlierSources;
};
