// NAME.mkv.film: a filter graph of ffmpeg with the outputs [picture] and [sound]. Lines that begin with '#'
// are comments; a line that begins with "movie=PATH" brings in a drawing, and a line "include PATH" the lines
// of a file NAME.graph.
//
// NAME.tga.film: the same with the output [picture] alone, of which the first frame becomes an opaque
// picture.

#include "kit/baker/Ffmpeg.h"

#include <sstream>

namespace kit {

namespace {

struct Film {
    std::string graph;
    std::map<std::string, std::string> inputs;
    std::vector<Source> drawings;
};

// Adds the drawings to the inputs, and the lines to the graph.
void ReadGraph(Job& job, const Source& source, Film& film) {
    constexpr std::string_view Input = "movie=", Include = "include ";
    std::istringstream text(source.text);
    SourcePlace place{source.path};
    for (std::string line; ++place.number, std::getline(text, line);) {
        if (line.starts_with(Input)) {
            const size_t length = line.find(',') - Input.size();
            const std::filesystem::path path = line.substr(Input.size(), length);
            film.drawings.push_back(job.Read(place, path));
            film.inputs[path.filename()] = film.drawings.back().text;
            line.replace(Input.size(), length, path.filename());
        }
        if (line.starts_with(Include) && !source.path.ends_with(".graph"))
            ReadGraph(job, job.Read(place, line.substr(Include.size())), film);
        else if (!line.starts_with('#'))
            film.graph += line + '\n';
    }
}

// Hands the film to `make`.
auto Make(Job& job, const auto& make) {
    Film film;
    ReadGraph(job, {job.Path(), job.Text()}, film);
    try {
        return make(film);
    } catch (const std::invalid_argument&) {
        // ffmpeg doesn't tell which drawing it can't read.
        for (const Source& drawing : film.drawings)
            RenderDrawing(job, drawing);
        throw;
    }
}

} // namespace

void CompileStill(Job& job) {
    const Image still = Make(job, [&](const Film& film) {
        return RenderFirstFrame(job, film.inputs, {"-filter_complex", film.graph, "-map", "[picture]"});
    });
    job.Write(job.Name() + ".tga", WriteTga(still));
}

void CompileFilm(Job& job) {
    job.Write(job.Name(), Make(job, [&](const Film& film) {
                  return RunFfmpeg(job, film.inputs,
                                   {"-filter_complex", film.graph, "-map", "[picture]", "-map", "[sound]",
                                    "-c:v", "libx264", "-preset", "fast", "-crf", "19", "-c:a", "libopus",
                                    "-b:a", "112k"},
                                   "film.mkv");
              }));
}

} // namespace kit
