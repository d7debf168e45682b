// NAME.EXTENSION.fields: any GFF file, field by field, in the form that kit/formats/Gff.h describes.

#include "kit/baker/Compiler.h"
#include "kit/formats/Gff.h"

namespace kit {

void CompileFieldTree(Job& job) {
    const GffFile file = ParseGffText(job.Text());
    job.Write(job.Name(), WriteGff(file.fileType, file.top));
}

} // namespace kit
