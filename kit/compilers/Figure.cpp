// NAME.figure: a model with a skeleton, in the shape language. It may be a person, a weapon, or only the
// animations that others share. kit/figures/README.md describes it.

#include "kit/figures/Repertoire.h"
#include "kit/figures/Skin.h"
#include "kit/figures/Tracks.h"
#include "kit/props/Fittings.h"
#include "kit/props/Parts.h"

#include <memory>

namespace kit {

namespace {

using shapes::Call;

// Builds a character model from a source in the shape language and writes it with its animations.
// The constructor of Figure does all the reading: it runs the statements, then lays down the
// bones, the skins and the fittings as nodes, in that order. A supermodel is built the same way,
// as a Figure within the Figure, and hands down its skeleton and repertoire. Only the outermost
// Figure is written, by a call to Write after construction.
constexpr int DeepestSupermodel = 8;
// The box of a figure reaches this share of its size to all sides, so that it also holds one who lunges or
// lies.
constexpr float RoomToMove = 0.6f;
// The engine draws the trail's picture on the weapon too, this wide.
constexpr float BladeWidth = 0.02f;

class Figure {
public:
    Figure(Job& job, std::string name, const shapes::Builder::File& file, int depth = 0)
        : m_job(job)
        , m_depth(depth)
        , m_model{.name = std::move(name), .flags = Model::Character} {
        // The builder lives only in this constructor. Its statements are bound to this object and
        // fill its members, so all must be added before Run.
        shapes::Builder builder(PartsFinder(job));
        m_skeleton.AddStatements(builder);
        m_repertoire.AddStatements(builder);
        AddFittingStatements(job, builder, m_fittings);
        for (const char* trait : figures::SkinTraits)
            builder.AddTrait(trait);
        builder.AddStatement("supermodel", std::bind_front(&Figure::ReadSupermodel, this));
        builder.AddStatement("trail", std::bind_front(&Figure::ReadTrail, this));
        builder.Run(file);

        // This assignment replaces the whole list, so it must precede AddSkins and AddFittings,
        // which append to it.
        m_model.nodes = m_skeleton.Nodes();
        AddSkins(builder.Pieces());
        AddFittings();
    }

    // Call it once, as it appends the animations to the model. It asks the repertoire for Own()
    // only and leaves the inherited motions to the supermodel's own file.
    void Write() {
        for (const figures::Motion& motion : m_repertoire.Own()) {
            m_model.animations.push_back(MakeAnimation(m_skeleton, motion));
            m_job.Define("animation", motion.name);
        }
        for (const Resource& file : ModelResources(m_model))
            m_job.Write(file.name + "." + ResourceExtension(file.type), file.data);
    }

private:
    void ReadSupermodel(Call& call) {
        // The skeleton is replaced as a whole below, which would throw away any bones read before.
        if (m_supermodel || m_skeleton.Size() > 0)
            call.Source().Fail("a figure names one supermodel, before its own bones");
        // A figure that leads back to itself would be built without end. The outermost has depth
        // 0, so eight supermodels may stand above it, and the one at depth 8 may not name another.
        if (m_depth == DeepestSupermodel)
            call.Source().Fail("a figure is its own supermodel");
        const std::string name = call.Word(1).Word();
        const Source source = FindSource(m_job, name + ".figure", call.Source());
        m_supermodel = std::make_unique<Figure>(m_job, name, shapes::Builder::File{source.path, source.text},
                                                m_depth + 1);
        m_model.supermodel = &m_supermodel->m_model;
        m_skeleton = m_supermodel->m_skeleton;
        m_repertoire.Inherit(m_supermodel->m_repertoire);
    }

    void ReadTrail(Call& call) {
        // The span runs along the Z axis: from 0.1 to 0.9 it gives two corners at x = 0 and two at
        // x = 0.02, at those heights.
        const Vec2 span = call.Get("span").Pair();
        WeaponTrail trail{
            .points = {{{0, 0, span.x}, {0, 0, span.y}, {BladeWidth, 0, span.x}, {BladeWidth, 0, span.y}}},
            .material = UseMaterial(m_job, call.Source(), call.Word(1).Word()),
            .additive = true};
        trail.taper = call.Number("taper", trail.taper);
        trail.segmentLife = call.Number("life", trail.segmentLife);
        // A trail without a name is numbered by all the fittings so far, so after two others it is
        // "trail2".
        m_fittings.push_back(
            {call.Has("name") ? call.Get("name").Word() : "trail" + std::to_string(m_fittings.size()), trail,
             call.Placement().Rigid(), call.Traits().Word(OwnerTrait), call.Source()});
    }

    void AddSkins(const std::vector<shapes::Piece>& pieces) {
        Bounds bounds;
        int glowing = 0;
        for (ModelMesh& skin : MakeSkins(m_job, m_skeleton, pieces)) {
            for (const Vec3 point : skin.positions)
                bounds.Add(point);
            const std::string name = Length(skin.selfIllumination) > 0
                                         ? "glow" + std::to_string(glowing++)
                                         : "skin" + std::to_string(m_model.nodes.size());
            m_model.nodes.push_back({name, std::move(skin)});
        }
        // A figure without skins, such as one that only holds animations, keeps the model's usual
        // bounds.
        if (bounds.Empty())
            return;
        // Taken before the box grows. Skins that measure 1 by 2 by 2 have a diagonal of 3, so the
        // box reaches at least 1.8 from the origin along X and Y, while its height only grows to
        // take in the ground at 0.
        const float reach = Length(bounds.max - bounds.min) * RoomToMove;
        bounds.Add({-reach, -reach, 0});
        bounds.Add({reach, reach, 0});
        m_model.bounds = bounds;
    }

    // Runs after the whole source is read, so a fitting may name a bone that comes later. One
    // without a bone becomes a node by itself.
    void AddFittings() {
        for (const Fitting& fitting : m_fittings) {
            shapes::Values traits;
            traits.Set(OwnerTrait, {{}, fitting.owner, fitting.where});
            const int bone = m_skeleton.Owner(traits, fitting.where);
            m_model.nodes.push_back(bone < 0 ? fitting.AsNode()
                                             : fitting.AsNode(m_skeleton[bone].node, m_skeleton[bone].rest));
        }
    }

    Job& m_job;
    int m_depth;
    Model m_model;
    // Owns the model to which m_model.supermodel points, so it must live as long as m_model is in
    // use.
    std::unique_ptr<Figure> m_supermodel;
    figures::Skeleton m_skeleton;
    // Made from m_skeleton, which must therefore be declared before it.
    figures::Repertoire m_repertoire{m_skeleton};
    std::vector<Fitting> m_fittings;
};

} // namespace

void CompileFigure(Job& job) {
    Figure(job, job.Name(), {job.Path(), job.Text()}).Write();
}

} // namespace kit
