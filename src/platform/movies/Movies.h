#pragma once

// Full-screen movies.
//
// PLX_PlayMovie shows a movie in the current window and returns when it has ended. Meanwhile it handles the
// application's events itself. The player skips the movie by pressing and releasing any key or button.
// Main thread only, with the game's OpenGL context; the state of OpenGL is the same afterwards.

#include <cstdint>

// One line in UTF-8. Times are in milliseconds from the start of the movie.
struct PLX_MovieSub {
    const char* text;
    uint32_t start;
    uint32_t end;
};

// Asked for a subtitle when the movie's own file has none left.
using PLX_MovieSubCallback = void (*)(uint32_t time, PLX_MovieSub* subtitle, void* userData);

enum PLX_MovieFlags : int32_t {
    PLX_MOVIE_FILL_WIDTH = 1,
    PLX_MOVIE_CROP_EDGES = 2, // Fills the width too, with the outermost columns off the screen.
};

struct PLX_MoviePlayInfo {
    const char* path;
    int32_t unused;
    int32_t flags;     // PLX_MovieFlags; 0 shows the whole picture.
    int32_t skipDelay; // Milliseconds before the movie can be skipped.
    int32_t soundTrack;
    float volume;              // 0 to 1
    int32_t subtitlePlacement; // 1 for the top, else the bottom.
    PLX_MovieSubCallback subtitleCallback;
    void* userData;
    uint8_t hideSubtitles;
    uint8_t stopped; // In: end the movie at once. Out: it was ended early.
    uint8_t quit;    // Out: the player wants to leave the game.
    uint8_t played;  // Out: the movie could be opened.
};

void PLX_InitMoviePlayInfo(PLX_MoviePlayInfo* info, const char* path, float volume);
void PLX_PlayMovie(PLX_MoviePlayInfo* info);
