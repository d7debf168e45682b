#pragma once

// The subtitles of one movie: a text file beside it, and after the file's last line whatever the caller of
// the movie supplies.
//
// Each line of the file starts with its time, "00:05 - 00:09 Text", in minutes and seconds.

#include "platform/files/Data.h"
#include "platform/movies/Movies.h"

#include <vector>

class BinkSubtitles {
public:
    // Reads the file in the player's language. The path is the movie's own.
    BinkSubtitles(const PLX_MoviePlayInfo& info, const char* moviePath);

    // Draws the line for the time, if there is one, over the current viewport.
    void Draw(uint32_t time);

    // Null for none. A line that has just been found shows from the next call on.
    const char* GetLineToRender(uint32_t time);

private:
    void SplitLines();
    // False past the last line, and for a line that doesn't start with its time.
    bool ParseTimeOnLine(size_t index, uint32_t& start, uint32_t& end) const;

    PLX::PLX_Data m_text;
    std::vector<PLX_MovieSub> m_lines;
    PLX_MovieSub m_current = {"", 0, 0};
    const PLX_MoviePlayInfo& m_request;
};
