// NAME.prop and NAME.effect: a model in the shape language, with the fittings of kit/props/Fittings.h. It is
// lit while the game runs; the trait `glow=r,g,b` makes a shape shine by itself. Further statements:
//
//     node NAME alpha=1           what stands below it moves with it; its shapes fade with its `alpha`
//     backdrop                    the model reaches far beyond its room: it is always drawn, without fog
//     solid                       the shapes below it stop walkers; this makes NAME.pwk
//     animation NAME length=      below it stand keys and events
//         keys NODE ATTRIBUTE     rows of a time and values, for the attributes in kit/formats/Model.h
//             0.5  0 0 90         positions count from the node's own, and so do orientations, in degrees
//         event NAME time=        `detonate` sets off the model's explosions

#include "kit/compilers/Table.h"
#include "kit/formats/Surfaces.h"
#include "kit/props/Fittings.h"
#include "kit/props/Parts.h"
#include "kit/rooms/WalkMeshes.h"

#include <utility>

namespace kit {

namespace {

using shapes::Call;

class PropCompiler {
public:
    PropCompiler(Job& job, uint16_t flags)
        : m_job(job)
        , m_builder(PartsFinder(job))
        , m_model{.name = job.Name(), .flags = flags} {
        AddFittingStatements(job, m_builder, m_fittings);
        m_builder.AddTrait("glow");
        m_builder.AddStatement("node", std::bind_front(&PropCompiler::ReadNode, this));
        m_builder.AddStatement("backdrop", [this](Call&) {
            m_model.fog = false;
            m_model.flags |= Model::AlwaysProcessed;
        });
        m_builder.AddStatement("solid",
                               [this](Call& call) { m_obstacles.push_back(ReadObstacle(call, m_builder)); });
        m_builder.AddStatement("animation", std::bind_front(&PropCompiler::ReadAnimation, this));
        m_builder.AddStatement("keys", std::bind_front(&PropCompiler::ReadKeys, this));
        m_builder.AddStatement("event", [this](Call& call) {
            CurrentAnimation(call).events.push_back({call.Get("time").Number(), call.Word(1).Word()});
        });
    }

    void Compile() {
        m_builder.Run({m_job.Path(), m_job.Text()});
        for (const auto& [node, placement] : m_placements)
            AddMeshes(node, placement);
        for (const Fitting& fitting : m_fittings)
            m_model.nodes.push_back(fitting.AsNode(fitting.owner, m_placements.at(fitting.owner)));
        for (ModelAnimation& animation : m_model.animations) {
            for (Track& track : animation.tracks)
                AddRestingOrientation(track);
            HandAlphasToMeshes(animation.tracks);
        }

        for (const Resource& file : ModelResources(m_model))
            m_job.Write(file.name + "." + ResourceExtension(file.type), file.data);
        if (!m_obstacles.empty()) {
            const uint32_t blocked =
                FindSurface(RowNumbers(m_job, SurfaceFile), m_job.Place(), BlockedSurface);
            const WalkMesh walls = WalkMeshOf(shapes::CutGround({}, m_obstacles, blocked).faces);
            m_job.Write(m_job.Name() + ".pwk", WriteSurfaces(walls, SurfacesOf::Placeable));
        }
    }

private:
    void ReadNode(Call& call) {
        const shapes::Value name = call.Word(1);
        const Fitting node{name.Word(), Dummy{}, call.Placement().Rigid(), call.Traits().Word(OwnerTrait),
                           call.Source()};
        if (!m_placements.try_emplace(node.name, node.placement).second)
            call.Source().Fail("the name \"" + node.name + "\" is taken");
        m_model.nodes.push_back(node.AsNode(node.owner, m_placements.at(node.owner)));
        m_alphas[node.name] = call.Number("alpha", 1);
        shapes::Values traits;
        traits.Set(OwnerTrait, name);
        call.RunChildren(traits);
    }

    void ReadAnimation(Call& call) {
        m_model.animations.push_back({.name = call.Word(1).Word(), .length = call.Get("length").Number()});
        m_job.Define("animation", m_model.animations.back().name);
        m_isInAnimation = true;
        call.RunChildren();
        m_isInAnimation = false;
    }

    ModelAnimation& CurrentAnimation(const Call& call) {
        if (!m_isInAnimation)
            call.Source().Fail("keys and events stand below an animation");
        return m_model.animations.back();
    }

    void ReadKeys(Call& call) {
        Track track{.node = call.Word(1).Word(), .attribute = call.Word(2).Word()};
        const size_t fewest = track.attribute == "orientation" ? 4 : 2;
        for (const shapes::Row& row : call.Rows(fewest, 4))
            track.keys.push_back({row.numbers[0], {row.numbers.begin() + 1, row.numbers.end()}});
        CurrentAnimation(call).tracks.push_back(std::move(track));
    }

    // Turns keys in degrees from the node's own orientation into whole rotations.
    void AddRestingOrientation(Track& track) const {
        const auto node = std::ranges::find(m_model.nodes, track.node, &ModelNode::name);
        if (track.attribute != "orientation" || node == m_model.nodes.end())
            return;
        for (TrackKey& key : track.keys) {
            const auto turn = shapes::Frame::Turned({key.values[0], key.values[1], key.values[2]});
            const Quat whole = node->orientation * turn.Orientation();
            key.values = {whole.x, whole.y, whole.z, whole.w};
        }
    }

    // Only a mesh has an alpha, and a node has a mesh for each of its materials.
    void HandAlphasToMeshes(std::vector<Track>& tracks) const {
        for (const Track& track : std::exchange(tracks, {})) {
            const size_t before = tracks.size();
            for (const ModelNode& node : m_model.nodes)
                if (track.attribute == "alpha" && node.parent == track.node &&
                    std::holds_alternative<ModelMesh>(node.content))
                    tracks.emplace_back(track).node = node.name;
            if (tracks.size() == before)
                tracks.push_back(track);
        }
    }

    void AddMeshes(const std::string& node, const Placement& placement) {
        MeshGatherer gatherer(m_job, placement);
        for (const shapes::Piece& piece : m_builder.Pieces())
            if (piece.traits.Word(OwnerTrait) == node)
                gatherer.Add(piece);
        for (ModelMesh& mesh : gatherer.Take()) {
            mesh.alpha = m_alphas.at(node);
            m_model.nodes.push_back({"mesh" + std::to_string(m_model.nodes.size()), std::move(mesh), node});
        }
    }

    Job& m_job;
    shapes::Builder m_builder;
    Model m_model;
    std::map<std::string, Placement> m_placements{{"", {}}}; // of the nodes; the root has no name here
    std::map<std::string, float> m_alphas{{"", 1}};
    std::vector<Fitting> m_fittings;
    std::vector<shapes::Obstacle> m_obstacles;
    bool m_isInAnimation = false;
};

} // namespace

void CompileProp(Job& job) {
    PropCompiler(job, 0).Compile();
}

void CompileEffect(Job& job) {
    PropCompiler(job, Model::Effect | Model::NotHitByScene).Compile();
}

} // namespace kit
