// The fields of an emitter. Besides the engine's names, `alpha`, `size`, `size_y` and `percent` give their
// start, middle and end in one line.

#include "kit/formats/model/Records.h"
#include "kit/props/Fittings.h"

namespace kit {

namespace {

using shapes::Value;

template <class Member>
using Field = std::pair<std::string_view, Member>;

// Each name stands for a bit of `flags`. ReadNumbers only adds bits, so a field given as 0 leaves
// its bit as it was.
constexpr Field<uint32_t> Flags[] = {
    {"p2p", Emitter::PointToPoint},
    {"p2p_sel", Emitter::BezierPath},
    {"affectedByWind", Emitter::AffectedByWind},
    {"bounce", Emitter::Bounce},
    {"random", Emitter::RandomStartFrame},
    {"inherit", Emitter::Inherit},
    {"inheritvel", Emitter::InheritVelocity},
    {"inherit_local", Emitter::InheritLocal},
    {"inherit_part", Emitter::InheritPart},
    {"splat", Emitter::Splat},
    {"bIsDistortion", Emitter::Distortion},
    {"emitteralwaysanimates", Emitter::AlwaysAnimates},
};
// Members are named by pointer, so another field of this kind needs only a line here.
constexpr Field<int32_t Emitter::*> Counts[] = {
    {"spawntype", &Emitter::spawnType},  {"xgrid", &Emitter::xGrid},
    {"ygrid", &Emitter::yGrid},          {"nDetonateCode", &Emitter::detonateCode},
    {"numBranches", &Emitter::branches},
};
constexpr Field<float Emitter::*> Numbers[] = {
    {"fInitialRandomRotation", &Emitter::initialRandomRotation},
    {"blastRadius", &Emitter::blastRadius},
    {"blastLength", &Emitter::blastLength},
};
constexpr Field<bool Emitter::*> Switches[] = {{"loop", &Emitter::loop}, {"twosidedtex", &Emitter::twoSided}};
constexpr Field<Vec3 Emitter::*> Colours[] = {
    {"colorStart", &Emitter::colorStart}, {"colorMid", &Emitter::colorMid}, {"colorEnd", &Emitter::colorEnd}};
// The three names are keys of `values`, in the order of the numbers in the line: `alpha 1,0.5,0`
// sets alphaStart to 1, alphaMid to 0.5 and alphaEnd to 0.
constexpr Field<std::array<const char*, 3>> Courses[] = {
    {"alpha", {"alphaStart", "alphaMid", "alphaEnd"}},
    {"size", {"sizeStart", "sizeMid", "sizeEnd"}},
    {"size_y", {"sizeStart_y", "sizeMid_y", "sizeEnd_y"}},
    {"percent", {"percentStart", "percentMid", "percentEnd"}},
};

// Gives a pointer to the second half of the pair, or null for an unknown name, so that ReadNumbers
// can ask one table after another.
template <class Member, size_t Count>
const Member* Find(const Field<Member> (&fields)[Count], std::string_view name) {
    const auto found = std::ranges::find(fields, name, &Field<Member>::first);
    return found == std::end(fields) ? nullptr : &found->second;
}

// The engine takes any other word for one of these without a complaint.
std::string OneOf(const Value& value, std::initializer_list<std::string_view> words) {
    if (std::ranges::count(words, value.Word()) > 0)
        return value.Word();
    std::string list;
    for (const std::string_view word : words)
        list += (list.empty() ? "" : ", ") + std::string(word);
    // Nothing is returned after this, so the code relies on Fail not coming back.
    value.where.Fail("\"" + value.Word() + "\" is none of " + list);
}

// Takes the fields whose value is a word; false leaves the name to ReadNumbers. Textures and
// models are also passed to the job, with the place where they are named.
bool ReadWord(Job& job, Emitter& emitter, const std::string& name, const Value& value) {
    if (name == "update")
        emitter.update = OneOf(value, {"Fountain", "Explosion", "Single", "Lightning"});
    else if (name == "blend")
        emitter.blend = OneOf(value, {"Normal", "PunchThrough", "Lighten"});
    else if (name == "render")
        emitter.render = OneOf(value, {"Normal", "Billboard_to_Local_Z", "Billboard_to_World_Z", "Linked",
                                       "Aligned_to_World_Z", "Aligned_to_Particle_Dir", "Motion_Blur"});
    else if (name == "texture")
        job.Refer(value.where, "texture", emitter.texture = value.Word());
    else if (name == "chunkName")
        job.Refer(value.where, "model", emitter.chunkModel = value.Word());
    else
        return false;
    return true;
}

// The first table that knows the name decides how the value is read: counts from 0 to 255,
// switches where anything but 0 is on, colours, or three numbers at once. Other names need a code
// from EmitterValueCode, or reading fails. In `emitter.** count`, the second star reads the
// pointer to a member out of the table, and `.*` applies it.
void ReadNumbers(Emitter& emitter, const std::string& name, const Value& value) {
    if (const auto* flag = Find(Flags, name))
        emitter.flags |= value.Number() != 0 ? *flag : 0;
    else if (const auto* count = Find(Counts, name))
        emitter.** count = value.Count(0, 255);
    else if (const auto* number = Find(Numbers, name))
        emitter.** number = value.Number();
    else if (const auto* on = Find(Switches, name))
        emitter.** on = value.Number() != 0;
    else if (const auto* colour = Find(Colours, name))
        emitter.** colour = value.Vector();
    else if (const auto* course = Find(Courses, name))
        for (int i = 0; i < 3; ++i)
            emitter.values[(*course)[i]] = value.Vector()[i];
    else if (model::EmitterValueCode(name))
        emitter.values[name] = value.Number();
    else
        value.where.Fail("an emitter has no field \"" + name + "\"");
}

} // namespace

Emitter ReadEmitter(Job& job, shapes::Call& call) {
    // These percentages hold until a field replaces them.
    Emitter emitter{.values = {{"percentStart", 0}, {"percentMid", 0.5f}, {"percentEnd", 1}}};
    for (const auto& [name, value] : call.Fields())
        if (!ReadWord(job, emitter, name, value))
            ReadNumbers(emitter, name, value);
    // Checked after all fields, since they may come in any order. A `chunkName` alone is enough.
    if (emitter.texture.empty() && emitter.chunkModel.empty())
        call.Source().Fail("an emitter needs a texture");
    return emitter;
}

} // namespace kit
