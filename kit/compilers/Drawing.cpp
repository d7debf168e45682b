// NAME.tga.svg: a drawing, which becomes a picture of the size that the drawing gives.

#include "kit/baker/Ffmpeg.h"

namespace kit {

void CompileDrawing(Job& job) {
    job.Write(job.Name() + ".tga", WriteTga(RenderDrawing(job, {job.Path(), job.Text()})));
}

} // namespace kit
