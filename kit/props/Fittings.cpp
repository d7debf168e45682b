/*
 * Turns the statements for lights, emitters, cloth and the like into fittings. Each keyword has a
 * reader that makes the content; a shared wrapper adds name, placement, owner and source place,
 * and appends the result to the caller's list. Textures and models that a reader meets are passed
 * to the job. AsNode later makes a node of a fitting, relative to its parent.
 */
#include "kit/props/Fittings.h"

namespace kit {

namespace {

using shapes::Call;

constexpr float UsualFlareReach = 40;
constexpr int32_t LightsRooms = 1, LightsRoomsAndObjects = 3;
constexpr float PinTolerance = 0.01f;
// A shadow fades once its light no longer reaches the hero. Until it is gone, he must be within this share.
constexpr float ShadowReach = 1.2f;
constexpr float ShadowDarkness = 0.5f;

ModelLight ReadLight(Job& job, Call& call) {
    ModelLight light{.color = call.Get("colour").Vector(), .radius = call.Get("reach").Number()};
    light.priority = call.Count("priority", light.priority, 1, 9);
    light.sceneAmbientOnly = call.Number("ambient", 0) != 0;
    light.fading = call.Number("fade", 1) != 0;
    // Such a light doesn't fade, whatever `fade` says, so this must follow the line that reads it.
    // Without `rooms`, affectType keeps its default.
    if (call.Number("rooms", 0) != 0) {
        light.affectType = call.Number("figures", 1) != 0 ? LightsRoomsAndObjects : LightsRooms;
        light.fading = false;
    }
    light.rimColor = call.Vector("rim", {});
    light.shadow = call.Has("shadow_colour");
    light.shadowColor = call.Vector("shadow_colour", {});
    light.shadowRadius = light.radius * ShadowReach;
    light.shadowAlpha = ShadowDarkness;
    if (call.Has("flare")) {
        light.flares = {
            {.texture = call.Get("flare").Word(), .size = call.Number("flare_size", 1), .position = 1}};
        light.flareRadius = call.Number("flare_reach", UsualFlareReach);
        job.Refer(call.Source(), "texture", light.flares[0].texture);
    }
    return light;
}

// Takes the sheet away from the builder's pieces. The node moves to its middle, where the engine looks for
// it.
Cloth ReadCloth(Job& job, Call& call, std::vector<shapes::Piece>& pieces, Placement& placement) {
    // The children append to this same list, so the old count shows whether they made exactly one
    // piece.
    const size_t before = pieces.size();
    call.RunChildren();
    if (pieces.size() != before + 1)
        call.Source().Fail("one sheet stands below \"cloth\"");
    const shapes::Piece sheet = std::move(pieces.back());
    pieces.pop_back();

    Bounds box;
    for (const shapes::Vertex& vertex : sheet.vertices)
        box.Add(vertex.position);
    // Replaces the statement's own placement. It must precede the gatherer, which uses its inverse
    // to bring the vertices into the node's space.
    placement = {Mix(box.min, box.max, 0.5f)};
    MeshGatherer gatherer(job, placement);
    gatherer.Add(sheet);
    Cloth cloth{.mesh = std::move(gatherer.Take()[0]), .windMultiplier = call.Number("wind", 1)};
    // Measured in the node's space. Of vertices at heights 0, 1.995 and 2 above the lowest, the
    // last two are within 0.01 of the top and are pinned.
    const float top = std::ranges::max(cloth.mesh.positions, {}, &Vec3::z).z;
    for (uint16_t i = 0; i < cloth.mesh.positions.size(); ++i)
        if (cloth.mesh.positions[i].z > top - PinTolerance)
            cloth.pinned.push_back(i);
    return cloth;
}

CollisionVolume ReadVolume(Call& call) {
    const float radius = call.Get("radius").Number();
    CollisionVolume volume{.radius = radius, .clothRadius = radius, .blocksLensFlares = false};
    // Without `to`, nothing is added to `points`, which marks a ball.
    if (call.Has("to"))
        volume.points.push_back(call.Get("to").Vector());
    return volume;
}

Reference ReadReference(Job& job, Call& call) {
    const Reference reference{.model = call.Word(1).Word()};
    job.Refer(call.Source(), "model", reference.model);
    return reference;
}

} // namespace

// Undoes the parent's placement first: at x = 5, below an unrotated parent at x = 2, the position
// becomes 3.
ModelNode Fitting::AsNode(const std::string& parent, const Placement& parentPlacement) const {
    const Placement local = Inverse(parentPlacement) * placement;
    return {.name = name,
            .content = content,
            .parent = parent,
            .position = local.position,
            .orientation = local.orientation};
}

void AddFittingStatements(Job& job, shapes::Builder& builder, std::vector<Fitting>& fittings) {
    const auto add = [&](const std::string& keyword, std::function<NodeContent(Call&, Placement&)> read) {
        // Runs after `add` has returned, so it holds copies of `keyword` and `read`; only
        // `fittings` is a reference.
        builder.AddStatement(keyword, [&fittings, keyword, read](Call& call) {
            Placement placement = call.Placement().Rigid();
            // Must come before the placement is stored, as ReadCloth changes it.
            NodeContent content = read(call, placement);
            // Without a name, the number counts earlier fittings of every kind: a light and then a
            // mark become light0 and mark1.
            fittings.push_back(
                {call.Has("name") ? call.Get("name").Word() : keyword + std::to_string(fittings.size()),
                 std::move(content), placement, call.Traits().Word(OwnerTrait), call.Source()});
        });
    };
    add("light", [&job](Call& call, Placement&) { return ReadLight(job, call); });
    add("emitter", [&job](Call& call, Placement&) { return ReadEmitter(job, call); });
    add("reference", [&job](Call& call, Placement&) { return ReadReference(job, call); });
    add("mark", [](Call&, Placement&) { return Dummy{}; });
    add("volume", [](Call& call, Placement&) { return ReadVolume(call); });
    add("cloth", [&job, &builder](Call& call, Placement& placement) {
        return ReadCloth(job, call, builder.Pieces(), placement);
    });
}

} // namespace kit
