// NAME.gff.mesh: the opening's lamp, in the form that kit/formats/Mesh.h describes.

#include "kit/formats/Mesh.h"
#include "kit/baker/Compiler.h"

namespace kit {

void CompileMesh(Job& job) {
    job.Write(job.Name(), WriteMesh(ParseMeshText(job.Text())));
}

} // namespace kit
