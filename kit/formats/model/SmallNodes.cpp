/*
 * Turns the smaller kinds of node into the fields of their records. Each WriteContent appends to
 * out.fields in the fixed order of the record and returns the type that goes with it. Lists and
 * strings go into the image at once, and the record keeps just their offset and counts. The
 * keyword table drives both the emitter's record and the codes that EmitterValueCode gives out, so
 * the two agree only while every keyword takes up the space counted for it.
 */
#include "kit/formats/model/Records.h"

#include <stdexcept>

namespace kit::model {

namespace {

// In the order of the record. A value's code is its place in the record of a running emitter.
constexpr std::string_view EmitterValueKeywords[] = {"alphaStart",
                                                     "alphaMid",
                                                     "alphaEnd",
                                                     "sizeStart",
                                                     "sizeMid",
                                                     "sizeEnd",
                                                     "sizeStart_y",
                                                     "sizeMid_y",
                                                     "sizeEnd_y",
                                                     "percentStart",
                                                     "percentMid",
                                                     "percentEnd",
                                                     "colorStart",
                                                     "colorEnd",
                                                     "colorMid",
                                                     "frameStart",
                                                     "frameEnd",
                                                     "birthrate",
                                                     "bounce_co",
                                                     "combinetime",
                                                     "drag",
                                                     "fps",
                                                     "mass",
                                                     "grav",
                                                     "lifeExp",
                                                     "p2p_bezier2",
                                                     "p2p_bezier3",
                                                     "particleRot",
                                                     "randvel",
                                                     "spread",
                                                     "threshold",
                                                     "velocity",
                                                     "xsize",
                                                     "ysize",
                                                     "blurlength",
                                                     "lightningDelay",
                                                     "lightningRadius",
                                                     "lightningScale",
                                                     "lightningSubDiv",
                                                     "lightningZigzag",
                                                     "m_fRandomBirthRate",
                                                     "targetsize",
                                                     "numcontrolpts",
                                                     "controlptradius",
                                                     "controlptdelay",
                                                     "tangentspread",
                                                     "tangentlength",
                                                     "detonate"};
// The code of the first keyword; the others follow from the sizes of the values before them.
constexpr uint32_t FirstEmitterValueCode = 72;

// Tells the values of three floats from those of one, by the start of the keyword. A new keyword
// that begins with "color" would be counted as 12 bytes.
bool IsColor(std::string_view keyword) {
    return keyword.starts_with("color");
}

// Goes through the table rather than the map, so that the order of the record doesn't depend on
// the order of the map. A value that the emitter doesn't give is written as 0, unless it has a
// default here.
void WriteEmitterValues(Record& fields, const Emitter& emitter) {
    std::map<std::string, float> values = emitter.values;
    // insert leaves existing entries alone, so these defaults apply only to values the emitter
    // doesn't set.
    values.insert({{"percentStart", 255},
                   {"percentMid", 255},
                   {"percentEnd", 255},
                   {"blurlength", 1},
                   {"numcontrolpts", 1}});
    for (const auto& [keyword, value] : values)
        if (!EmitterValueCode(keyword) || IsColor(keyword))
            throw std::invalid_argument("an emitter has no number named " + keyword);

    for (const std::string_view keyword : EmitterValueKeywords) {
        // Writes all three colours at the first of their keywords, in the order of the table. The
        // other two keywords then match no branch and add nothing.
        if (keyword == "colorStart")
            fields.Vector(emitter.colorStart).Vector(emitter.colorEnd).Vector(emitter.colorMid);
        else if (keyword == "detonate")
            fields.U32(values["detonate"] != 0);
        else if (!IsColor(keyword))
            fields.F32(values[std::string(keyword)]);
    }
}

} // namespace

// Adds up the sizes of the values before the keyword: alphaStart is 72 and alphaMid 76. After
// twelve floats colorStart is 120, and as a colour takes 12 bytes, colorEnd is 132. The comparison
// is exact, including upper and lower case.
std::optional<uint32_t> EmitterValueCode(std::string_view keyword) {
    uint32_t code = FirstEmitterValueCode;
    for (const std::string_view known : EmitterValueKeywords) {
        if (known == keyword)
            return code;
        code += IsColor(known) ? sizeof(Vec3) : sizeof(float);
    }
    return std::nullopt;
}

NodeType WriteContent(NodeOutput& out, const Emitter& emitter) {
    Record& fields = out.fields;
    fields.F32(emitter.deadSpace).F32(emitter.blastRadius).F32(emitter.blastLength);
    fields.U32(emitter.branches).U32(emitter.controlPointSmoothing);
    fields.U32(emitter.xGrid).U32(emitter.yGrid).U32(emitter.spawnType);
    fields.Name(emitter.update)
        .Name(emitter.render)
        .Name(emitter.blend)
        .Name(emitter.texture)
        .Name(emitter.chunkModel, 16);
    // The 16-bit order, the 8-bit flag and a zero byte together fill four bytes, which keeps the
    // following fields aligned.
    fields.U32(emitter.twoSided).U32(emitter.loop).U16(emitter.renderOrder).U8(emitter.frameBlending).U8(0);
    fields.U32(emitter.detonateCode).F32(emitter.initialRandomRotation);
    WriteEmitterValues(fields, emitter);
    out.image.List(fields, emitter.batchPositions);
    fields.U32(emitter.flags);
    return NodeType::Emitter;
}

// Splits the flares into parallel arrays, in which the same index means the same flare. A light
// without flares gets five lists with offset 0 and count 0.
NodeType WriteContent(NodeOutput& out, const ModelLight& light) {
    std::vector<float> sizes, positions;
    std::vector<Vec3> colorShifts;
    std::vector<std::string> textures;
    for (const LensFlare& flare : light.flares) {
        sizes.push_back(flare.size);
        positions.push_back(flare.position);
        colorShifts.push_back(flare.colorShift);
        textures.push_back(flare.texture);
    }

    Record& fields = out.fields;
    fields.F32(light.flareRadius);
    // Holds one zero of 32 bits for each flare, so its count matches that of the texture names.
    out.image.List(fields, std::vector<uint32_t>(textures.size())); // room for the loaded textures
    out.image.List(fields, sizes);
    out.image.List(fields, positions);
    out.image.List(fields, colorShifts);
    // Each text goes into the image with its terminator, followed by the array of their offsets,
    // which is what the record points to.
    out.image.StringList(fields, textures);
    fields.U32(light.priority).U32(light.ambientOnly).U32(light.affectType).U32(light.shadow);
    fields.U32(light.flareHitCheck).U32(light.fading).U32(light.sceneAmbientOnly);
    fields.Vector(light.color).Vector(light.shadowColor).Vector(light.rimColor);
    fields.F32(light.radius).F32(light.shadowRadius).F32(light.verticalDisplacement).F32(light.multiplier);
    fields.F32(light.shadowFadeStart).F32(light.shadowFadeEnd).F32(light.shadowAlpha);
    return NodeType::Light;
}

NodeType WriteContent(NodeOutput& out, const Reference& reference) {
    out.fields.Name(reference.model).U32(reference.reattachable);
    out.fields.Name(reference.animation)
        .F32(reference.randomSpeed)
        .F32(reference.randomStartTime)
        .F32(reference.scale);
    out.fields.Name(reference.lightmapPrefix);
    return NodeType::Reference;
}

NodeType WriteContent(NodeOutput& out, const GobNode& gob) {
    // The two flags and the 16-bit zero fill four bytes, so the floats after them stay aligned.
    out.fields.U8(gob.movesObject).U8(gob.billboard).U16(0);
    out.fields.Vector(gob.billboardAxis)
        .F32(gob.frictionMultiplier)
        .F32(gob.accuracyMultiplier)
        .F32(gob.gravityMultiplier);
    return NodeType::Gob;
}

// The number of points decides the type and the length of the record: 24 bytes for none or one, 36
// for two and 48 for three.
NodeType WriteContent(NodeOutput& out, const CollisionVolume& volume) {
    // Indexed by the number of points, so the order matters: none is Collision, one Sphere, two
    // Capsule and three Lozenge.
    constexpr NodeType Types[] = {NodeType::Collision, NodeType::Sphere, NodeType::Capsule,
                                  NodeType::Lozenge};
    if (volume.points.size() >= std::size(Types))
        throw std::invalid_argument("a collision volume has at most three points");

    // The first point has its place in every volume's record, even in that of a volume without
    // points.
    out.fields.Vector(volume.points.empty() ? Vec3{} : volume.points[0])
        .F32(volume.radius)
        .F32(volume.clothRadius);
    out.fields.U8(volume.roomsOnly).U8(volume.blocksLensFlares).U16(0);
    // Further points stand behind the flags, so that the start of the record is the same for all
    // four types.
    for (size_t point = 1; point < volume.points.size(); ++point)
        out.fields.Vector(volume.points[point]);
    return Types[volume.points.size()];
}

NodeType WriteContent(NodeOutput& out, const DanglyBone& bone) {
    const float cone = bone.coneDegrees * RadiansPerDegree;
    Record& fields = out.fields;
    fields.F32(bone.length).F32(bone.mass).F32(bone.radius).F32(bone.damping);
    // The cosine of the cone's angle, and how far the end of the bone is from the axis at that
    // angle: 30 degrees and a length of 2 give about 0.866 and 1.
    fields.F32(std::cos(cone)).F32(std::sin(cone) * bone.length);
    // The inverse of the mass is stored beside the mass: 4 gives 0.25. A mass of 0 gives 0 instead
    // of a division by zero.
    fields.F32(bone.dampingVariance).F32(bone.mass == 0 ? 0 : 1 / bone.mass).U32(bone.localCollisions);
    fields.Vector(bone.localGravity).Vector(bone.globalGravity);
    // The colliders are stored as names of 32 bytes each, one after another, not as offsets to
    // strings.
    out.image.NameList(fields, bone.colliders);
    return NodeType::DanglyBone;
}

} // namespace kit::model
