#include "kit/formats/Script.h"
#include "kit/baker/Compiler.h"

namespace kit {

void CompileScript(Job& job) {
    job.Write(job.Name() + ".ncs", AssembleScript(job.Text()));
}

} // namespace kit
