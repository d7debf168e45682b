// NAME.paint: textures made of formulas, which kit/paint/Painting.h describes.
//
//     use night                             takes the formulas at the left edge of night.paint
//     let grime=noise(at,4,5,1)             for all pictures that have none of that name themselves
//     picture plaster size=256              one number, or width and height
//         let colour=(0.5,0.5,0.45)*grime   and perhaps `alpha`
//
// A picture may have `clamp=1`, which keeps it from repeating; `mipmaps=0`; `normals=1`, which marks a normal
// map; `cube=1`; and `like=`, an earlier picture of the file, whose formulas it takes where it has none.

#include "kit/Parallel.h"
#include "kit/baker/Ffmpeg.h"
#include "kit/formats/Texture.h"
#include "kit/paint/Painting.h"
#include "kit/props/Parts.h"

#include <bit>

namespace kit {

namespace {

using shapes::Statement;

constexpr int LongestSide = 4096;
constexpr int CubeFaces = 6;
constexpr std::string_view PictureSettings[] = {"size", "clamp", "mipmaps", "normals", "cube", "like"};

// Keeps a pointer to the formula, so the statement must outlive the definitions. A name may occur
// once in a set; a picture can still redefine a shared one, because DefinitionsOf joins the two
// sets later.
void Define(paint::Definitions& definitions, const Statement& line) {
    if (line.Name() != "let" || line.words.size() > 1 || !line.children.empty())
        line.where.Fail("\"let\" and formulas are expected here");
    for (const auto& [name, formula] : line.settings)
        if (!definitions.try_emplace(name, &formula, line.where).second)
            line.where.Fail("\"" + name + "\" is defined twice");
}

shapes::Values ReadSettings(const Statement& picture) {
    if (picture.Name(1).empty() || picture.words.size() > 2)
        picture.where.Fail("one name follows \"picture\"");
    shapes::Values settings;
    // Starts at 0 in each call. Paint and DefinitionsOf both read the settings of the same
    // picture.
    uint32_t chance = 0;
    for (const auto& [name, formula] : picture.settings) {
        if (std::ranges::count(PictureSettings, name) == 0)
            picture.where.Fail("a picture has no setting \"" + name + "\"");
        settings.Set(name, Evaluate(formula, {}, chance, picture.where));
    }
    if (!settings.Find("size"))
        picture.where.Fail("\"size\" must be set");
    return settings;
}

// The range is tested first, since converting a float that doesn't fit an unsigned is undefined.
// 256 has a single bit set and passes; 300 has several and fails.
int Side(float texels, const SourcePlace& where) {
    if (texels < 1 || texels > LongestSide || !std::has_single_bit(static_cast<unsigned>(texels)))
        where.Fail("the sides of a picture are powers of two, up to " + std::to_string(LongestSide));
    return static_cast<int>(texels);
}

// Reads all statements in the constructor, then paints the pictures in parallel. From then on the
// threads share the statements and definitions without a lock, as nothing changes them; the
// drawings, which are added on demand, have the mutex.
class PaintCompiler {
public:
    explicit PaintCompiler(Job& job)
        : m_job(job) {
        m_pictures = Read(job.Path(), job.Text());
    }

    void PaintAll() {
        std::vector<Bytes> files(m_pictures.size());
        // Each task fills its own slot, so the results need no lock. The job gets the files
        // afterwards, in the order of the pictures.
        ParallelFor(files.size(), [&](size_t i) { files[i] = WriteTexture(Paint(*m_pictures[i])); });
        for (size_t i = 0; i < files.size(); ++i)
            m_job.Write(std::string(m_pictures[i]->Name(1)) + ".txb", files[i]);
    }

private:
    // Takes in the formulas at the left edge, and gives the file's pictures.
    std::vector<const Statement*> Read(const std::string& path, const std::string& text) {
        std::vector<const Statement*> pictures;
        const auto [file, isNew] = m_files.try_emplace(path, shapes::ReadStatements(path, text));
        // The file is entered before its "use" lines are followed. If two files use each other,
        // the inner call finds the path taken and returns, and no formula is defined twice.
        if (!isNew)
            return pictures;
        for (const Statement& line : file->second)
            if (line.Name() == "picture") {
                pictures.push_back(&line);
            } else if (line.Name() == "use") {
                const Source used = FindSource(m_job, std::string(line.Name(1)) + ".paint", line.where);
                // The pictures of a used file are dropped here; its formulas go to m_shared, as do
                // those of the files it uses in turn.
                Read(used.path, used.text);
            } else {
                Define(m_shared, line);
            }
        return pictures;
    }

    const Image& FindDrawing(const std::string& name, const SourcePlace& where) {
        // Held while the drawing is rendered, so a second thread that wants it waits and then
        // finds it done. The reference outlives the lock because entries of the map neither move
        // nor go away.
        const std::lock_guard lock(m_mutex);
        if (!m_drawings.contains(name))
            m_drawings.emplace(name, RenderDrawing(m_job, FindSource(m_job, name, where)));
        return m_drawings.at(name);
    }

    // Gathers the picture's own formulas, then those of its "like" and so on up the chain, and
    // last the shared ones. What is already there wins in a merge.
    paint::Definitions DefinitionsOf(const Statement& picture) const {
        paint::Definitions definitions;
        for (const Statement& line : picture.children)
            Define(definitions, line);
        const std::string like = ReadSettings(picture).Word("like");
        const auto model =
            std::ranges::find(m_pictures, like, [](const Statement* other) { return other->Name(1); });
        // Catches a name that isn't found, the picture itself and any picture below it, since all
        // of these lie at or after its own position. Each step thus leads upwards, which ends the
        // recursion.
        if (!like.empty() && model >= std::ranges::find(m_pictures, &picture))
            picture.where.Fail("no picture \"" + like + "\" stands above");
        // Merging moves entries out of its source, so the shared formulas are copied first; other
        // pictures and threads need them too.
        definitions.merge(like.empty() ? paint::Definitions(m_shared) : DefinitionsOf(**model));
        return definitions;
    }

    Texture Paint(const Statement& picture) {
        const shapes::Values settings = ReadSettings(picture);
        const Vec2 size = settings.Find("size")->Pair();
        const bool isCube = settings.Number("cube", 0) != 0;
        const paint::Definitions definitions = DefinitionsOf(picture);

        Texture texture{
            .pictures = {}, .levels = 0, .layout = isCube ? Texture::Layout::Cube : Texture::Layout::Sheet};
        for (int face = 0; face < (isCube ? CubeFaces : 1); ++face) {
            paint::Painting painting(Side(size.x, picture.where), Side(size.y, picture.where), definitions,
                                     std::bind_front(&PaintCompiler::FindDrawing, this));
            if (isCube)
                painting.SetCubeFace(face);
            texture.pictures.push_back(painting.Paint(picture.where));
        }
        if (settings.Number("mipmaps", 1) == 0) {
            texture.levels = 1;
            // Each setting ends its own line, so they can be combined: `mipmaps=0 clamp=1` gives
            // "mipmap 0" and "clamp 1" on two lines.
            texture.settings += "mipmap 0\n";
        }
        if (settings.Number("clamp", 0) != 0)
            texture.settings += "clamp 1\n";
        if (settings.Number("normals", 0) != 0)
            texture.settings += "isbumpmap 2\n";
        return texture;
    }

    Job& m_job;
    // Owns the statements that m_pictures and the definitions point into. Adding a file doesn't
    // move the others.
    std::map<std::string, std::vector<Statement>> m_files;
    // In the order of the file, on which the check of "like" relies.
    std::vector<const Statement*> m_pictures;
    paint::Definitions m_shared;
    std::mutex m_mutex;
    std::map<std::string, Image> m_drawings;
};

} // namespace

void CompilePaint(Job& job) {
    PaintCompiler(job).PaintAll();
}

} // namespace kit
