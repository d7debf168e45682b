/*
 * Turns the bytes of a model's two files into a registered model. Both forms of ReadSync gather
 * the bytes, from resources or from open files, and meet in Read, which checks the header, lets
 * PointerMap build the nodes, and then finds the supermodel through FindModel. That call can come
 * back here for the supermodel, so reads nest.
 */
#include "engine/models/binary/IODispatcher.h"

#include "core/resources/CExoResMan.h"
#include "engine/backend/Zyphra.h"
#include "engine/models/ModelDiagnostics.h"
#include "engine/models/ModelRegistry.h"
#include "engine/models/binary/PointerMap.h"
#include "engine/resources/Refusals.h"
#include "engine/resources/ZypResources.h"

namespace {

// It is read straight from the first 20 bytes of the .mdl; the records follow at once, and links
// count from their start, not from that of the file.
struct ModelFileHeader {
    static constexpr uint8_t ConsoleLayoutBit = 0x80;

    uint8_t isText;
    uint8_t unused1;
    uint8_t version;
    uint8_t unused2;
    uint32_t imageSize;
    uint32_t vertexDataSizes[3];

    // The third size counts only beside one of the others.
    uint64_t VertexDataSize() const {
        // The sum is made in 64 bits, since three 32-bit sizes could wrap round and pass the check
        // against the .mdx.
        const uint64_t firstTwo = uint64_t{vertexDataSizes[0]} + vertexDataSizes[1];
        return firstTwo == 0 ? 0 : firstTwo + vertexDataSizes[2];
    }
};
static_assert(sizeof(ModelFileHeader) == 20);

// A model of another version is read all the same.
void RemarkOnVersion(const ModelFileHeader& header, const char* name) {
    constexpr int ExpectedVersion = 7;
    // The top bit tells the platform and the rest the version, so 0x87 is version 7 in the console
    // layout.
    const int version = header.version & ~ModelFileHeader::ConsoleLayoutBit;
    if (version != ExpectedVersion)
        ModelDiagnostic("Bad zyphra version in binary model.  Engine expects version %s models, but %s.mdl "
                        "is version %s.",
                        ZypGetVersionStringOfZypIOVersion(ExpectedVersion), name,
                        ZypGetVersionStringOfZypIOVersion(version));
    if (!(header.version & ModelFileHeader::ConsoleLayoutBit))
        ModelDiagnostic(
            "Bad platform version in binary model.  Engine expects %s models, but %s.mdl is for %s.", "xbox",
            name, "pc");
}

std::string MissingVertexFileText(const char* name) {
    if (!name)
        return "Missing a .mdx, but we don't have the filename.  Talk to a graphics programmer.";
    return "Missing resource " + std::string(name) +
           ".mdx.  (Note, the .mdl is present; it's the .mdx that's missing.)";
}

// Reads from the current position to the end. No file gives nullopt, which Read tells apart from a
// file that is empty.
std::optional<std::vector<std::byte>> ReadAndClose(FILE* file) {
    if (!file)
        return std::nullopt;
    const long start = std::ftell(file);
    std::fseek(file, 0, SEEK_END);
    std::vector<std::byte> bytes(std::max(std::ftell(file) - start, 0L));
    std::fseek(file, start, SEEK_SET);
    // A short read leaves only the bytes that arrived, and the size checks in Read then see the
    // true length.
    if (!bytes.empty())
        bytes.resize(std::fread(bytes.data(), 1, bytes.size(), file));
    std::fclose(file);
    return bytes;
}

} // namespace

IODispatcher& IODispatcher::GetRef() {
    static IODispatcher instance;
    return instance;
}

void IODispatcher::Clean() {
    DeleteUnreferencedModels();
}

Model* IODispatcher::ReadSync(const char* name) {
    ++g_nModelsRead;
    const ScopedResource mdl(ZypResGet(name, ".mdl"));
    if (!mdl) {
        CExoResMan::ReportMissing("model", name);
        return nullptr;
    }
    // A missing .mdx is no fault yet, because a model without vertex data needs none. Read decides
    // once it knows the header.
    const ScopedResource mdx(ZypResGet(name, ".mdx"));
    return Read(mdl->Unread(), mdx ? std::optional(mdx->Unread()) : std::nullopt, name);
}

Model* IODispatcher::ReadSync(FILE* modelFile, FILE* vertexFile, FILE* materialFile) {
    // Both files are read before either is judged, so the .mdx is closed even when there is no
    // .mdl.
    const auto mdl = ReadAndClose(modelFile), mdx = ReadAndClose(vertexFile);
    // Only model text has its materials in a file beside it.
    if (materialFile)
        std::fclose(materialFile);
    return mdl ? Read(*mdl, mdx, nullptr) : nullptr;
}

Model* IODispatcher::Read(Bytes mdl, std::optional<Bytes> mdx, const char* name) {
    const auto refuse = [&](const std::string& reason) {
        ReportRefusal(name ? name : "(open file)", ".mdl", reason.c_str());
        return nullptr;
    };

    ByteReader in(mdl);
    const auto header = in.Read<ModelFileHeader>();
    if (header.isText)
        return refuse("It is model text, which must be compiled first.");
    const Bytes records = in.Bytes(header.imageSize);
    if (!in.Ok())
        return refuse("The .mdl is cut short.");
    if (name)
        RemarkOnVersion(header, name);

    if (header.VertexDataSize() > 0 && !mdx)
        return refuse(MissingVertexFileText(name));
    const Bytes vertexFile = mdx.value_or(Bytes());
    if (header.VertexDataSize() > vertexFile.size())
        return refuse("The .mdx is cut short.");

    // Bytes of the .mdx beyond the size in the header are left out, so no link can reach them.
    ModelImage image(records, vertexFile.first(header.VertexDataSize()));
    std::unique_ptr<Model> model = PointerMap(image).CreateModel();
    if (!model)
        return refuse(image.Fault());

    // A model that names itself, directly or through others, gets null here, because FindModel
    // knows the names being read. It then goes on without a supermodel.
    model->m_supermodel = FindModel(model->m_supermodelName.c_str());
    if (model->m_supermodel)
        model->m_supermodel->AddRef(model.get());
    // Registration waits until nothing can be refused any more, so a search by name doesn't find a
    // model that is half built.
    InsertModel(model.get());
    return model.release();
}
