/*
 * Finds and draws the subtitle for a moment of a movie. The constructor splits the text file in
 * place and reads the times, so the lines point into m_text and depend on its buffer. Draw gets
 * its text from GetLineToRender, which keeps one current line and looks for another when that has
 * ended, first in the file, then through the callback. The play info is held by reference and must
 * outlive the object.
 */
#include "platform/movies/Subtitles.h"

#include "platform/app/Languages.h"
#include "platform/opengl/OpenGLES.h"
#include "platform/opengl/TextDrawing.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstring>
#include <string>
#include <utility>

namespace {
constexpr int s_subtitleFontSize = 26;
}

BinkSubtitles::BinkSubtitles(const PLX_MoviePlayInfo& info, const char* moviePath)
    : m_request(info) {
    const std::string path = std::string(moviePath) + "." + PLX_LanguageToCode(PLX_GetLanguage()) + "sub.txt";
    if (m_text.ReadFile(path.c_str(), true))
        SplitLines();
    size_t timed = 0;
    for (uint32_t start, end; ParseTimeOnLine(timed, start, end); ++timed)
        m_lines[timed] = {m_lines[timed].text, start, end};
    m_lines.resize(timed); // A line without a time ends the subtitles.
}

// The text ends at its first '<', if it has one.
void BinkSubtitles::SplitLines() {
    bool atStart = true;
    for (char* c = m_text.Data(); *c; ++c) {
        if (*c == '<') {
            *c = 0;
            return;
        }
        // An empty line is stored too, as an empty text; having no time, it ends the subtitles.
        if (std::exchange(atStart, *c == '\n'))
            m_lines.push_back({c, 0, 0});
        if (*c == '\r')
            *c = ' ';
        else if (*c == '\n')
            *c = 0;
    }
}

bool BinkSubtitles::ParseTimeOnLine(size_t index, uint32_t& start, uint32_t& end) const {
    if (index >= m_lines.size())
        return false;
    unsigned minutes[2], seconds[2];
    // Only the four numbers count, not the skipped word: "00:05 - 00:09 Text" gives 5000 and 9000.
    if (sscanf(m_lines[index].text, "%u:%u - %u:%u %*s", &minutes[0], &seconds[0], &minutes[1],
               &seconds[1]) != 4)
        return false;
    start = (minutes[0] * 60 + seconds[0]) * 1000;
    end = (minutes[1] * 60 + seconds[1]) * 1000;
    return true;
}

const char* BinkSubtitles::GetLineToRender(uint32_t time) {
    if (m_current.text && *m_current.text && time <= m_current.end)
        return time >= m_current.start ? m_current.text : nullptr;

    m_current = {"", 0, 0};
    // The first line in the file that hasn't ended wins, even if a later one overlaps it. With a
    // single line from 5000 to 9000, time 0 finds it, 5000 to 9000 show it, and 9001 turns to the
    // callback.
    const auto line =
        std::ranges::find_if(m_lines, [&](const PLX_MovieSub& line) { return line.end >= time; });
    if (line != m_lines.end())
        m_current = *line;
    else if (m_request.subtitleCallback)
        m_request.subtitleCallback(time, &m_current, m_request.userData);
    return nullptr;
}

void BinkSubtitles::Draw(uint32_t time) {
    const char* text = GetLineToRender(time);
    if (!text)
        return;
    text += strspn(text, " 0123456789:-");

    GLint viewport[4] = {};
    glGetIntegerv(GL_VIEWPORT, viewport);
    const auto [x, y, width, height] = viewport;
    constexpr double UsualDiagonal = 1280;
    constexpr int LargestSize = 127;
    // A viewport of 1024 x 768 has the diagonal 1280: scale 1, font size 26, box height 100.
    double scale = std::hypot(width, height) / UsualDiagonal;
    int fontSize = static_cast<int>(s_subtitleFontSize * scale);
    if (fontSize > LargestSize) {
        scale = scale * LargestSize / fontSize;
        fontSize = LargestSize;
    }

    const double margin = height * 0.1;
    const double boxHeight = scale * 100;
    const double top = m_request.subtitlePlacement == 1 ? margin : height - margin - boxHeight;
    // Text counts from the bottom of the framebuffer, which the viewport may stand above.
    PLX::PLX_GLDrawTextWrapped(text, true, fontSize, width, y + height, static_cast<int>(x + width * 0.1),
                               static_cast<int>(top), static_cast<int>(width * 0.8),
                               static_cast<int>(boxHeight), 3, true);
}
