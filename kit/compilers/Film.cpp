// NAME.mkv.film: a filter graph of ffmpeg with the outputs [picture] and [sound]. Lines that begin with '#' are
// comments; a line that begins with "movie=PATH" brings in a drawing.

#include "kit/baker/Ffmpeg.h"

#include <sstream>

namespace kit {

void CompileFilm(Job& job) {
    constexpr std::string_view INPUT = "movie=";
    std::map<std::string, std::string> inputs;
    std::string graph;
    std::istringstream text(job.Text());
    SourcePlace place{job.Path()};
    for (std::string line; ++place.number, std::getline(text, line);) {
        if (line.starts_with(INPUT)) {
            const size_t length = line.find(',') - INPUT.size();
            const std::filesystem::path path = line.substr(INPUT.size(), length);
            inputs[path.filename()] = job.Read(place, path).text;
            line.replace(INPUT.size(), length, path.filename());
        }
        if (!line.starts_with('#'))
            graph += line + '\n';
    }
    inputs["graph"] = graph;
    job.Write(job.Name(), RunFfmpeg(job, inputs,
                                    {"-filter_complex_script", "graph", "-map", "[picture]", "-map", "[sound]", "-c:v",
                                     "libx264", "-preset", "fast", "-crf", "19", "-c:a", "libopus", "-b:a", "112k"},
                                    "film.mkv"));
}

} // namespace kit
