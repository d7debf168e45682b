// NAME.mkv.film: a filter graph of ffmpeg with the outputs [picture] and [sound]. Lines that begin with '#'
// are comments; a line that begins with "movie=PATH" brings in a drawing, and a line "include PATH" the lines
// of a file NAME.graph.
//
// NAME.tga.film: the same with the output [picture] alone, of which the first frame becomes an opaque
// picture.

#include "kit/baker/Ffmpeg.h"

#include <sstream>

namespace kit {

using Inputs = std::map<std::string, std::string>;

// Adds the drawings to the inputs, and the lines to the input "graph".
static void ReadGraph(Job& job, const Source& source, Inputs& inputs) {
    constexpr std::string_view INPUT = "movie=", INCLUDE = "include ";
    std::istringstream text(source.text);
    SourcePlace place{source.path};
    for (std::string line; ++place.number, std::getline(text, line);) {
        if (line.starts_with(INPUT)) {
            const size_t length = line.find(',') - INPUT.size();
            const std::filesystem::path path = line.substr(INPUT.size(), length);
            inputs[path.filename()] = job.Read(place, path).text;
            line.replace(INPUT.size(), length, path.filename());
        }
        if (line.starts_with(INCLUDE) && !source.path.ends_with(".graph"))
            ReadGraph(job, job.Read(place, line.substr(INCLUDE.size())), inputs);
        else if (!line.starts_with('#'))
            inputs["graph"] += line + '\n';
    }
}

void CompileStill(Job& job) {
    Inputs inputs;
    ReadGraph(job, {job.Path(), job.Text()}, inputs);
    const Image still =
        RenderFirstFrame(job, inputs, {"-filter_complex_script", "graph", "-map", "[picture]"});
    job.Write(job.Name() + ".tga", WriteTga(still));
}

void CompileFilm(Job& job) {
    Inputs inputs;
    ReadGraph(job, {job.Path(), job.Text()}, inputs);
    job.Write(job.Name(),
              RunFfmpeg(job, inputs,
                        {"-filter_complex_script", "graph", "-map", "[picture]", "-map", "[sound]", "-c:v",
                         "libx264", "-preset", "fast", "-crf", "19", "-c:a", "libopus", "-b:a", "112k"},
                        "film.mkv"));
}

} // namespace kit
