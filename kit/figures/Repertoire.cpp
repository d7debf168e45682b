/*
 * Reads the statements about poses and animations into motions that can be built on one another.
 * An animation's statement opens the current motion, runs the statements below it, which add to
 * that motion, and then stores it. Finished motions go both to the figure's own list and to the
 * known ones, from which a later animation can start. Named poses are kept apart and copied into
 * keys as these are read, so a pose must come before its use.
 */
#include "kit/figures/Repertoire.h"

#include "kit/figures/Tracks.h"

namespace kit::figures {

namespace {

using shapes::Call;

constexpr float UsualTransition = 0.2f;
constexpr float ShortestMotion = 0.05f, LongestMotion = 255;
constexpr Gait UsualGait{.stance = 0.6f, .lift = 0.07f, .heel = 18, .toe = 40};

// Keeps a missing setting apart from 0: a key without "in" flows through, while "in" 0 makes the
// motion arrive at rest.
std::optional<float> Optional(Call& call, std::string_view setting) {
    return call.Has(setting) ? std::optional(call.Get(setting).Number()) : std::nullopt;
}

} // namespace

// The handlers hold on to this object, so it must stay in place for as long as the builder may run
// them.
void Repertoire::AddStatements(shapes::Builder& builder) {
    // The right side is worked out first, so a pose can be given anew from its own former state.
    builder.AddStatement("pose", [this](Call& call) { m_poses[call.Word(1).Word()] = ReadPoses(call, 2); });
    builder.AddStatement("animation", [this](Call& call) { ReadMotion(call, Motion::Kind::Body); });
    builder.AddStatement("layer", [this](Call& call) { ReadMotion(call, Motion::Kind::Layer); });
    builder.AddStatement("speech", [this](Call& call) { ReadMotion(call, Motion::Kind::Speech); });
    builder.AddStatement("key", std::bind_front(&Repertoire::ReadKey, this));
    builder.AddStatement("keep", [this](Call& call) {
        Current(call).kept = Overlaid(Current(call).kept, ReadPoses(call, 1));
    });
    builder.AddStatement("wave", std::bind_front(&Repertoire::ReadWave, this));
    builder.AddStatement("gait", std::bind_front(&Repertoire::ReadGait, this));
    builder.AddStatement("keys", std::bind_front(&Repertoire::ReadTrack, this));
    builder.AddStatement("event", std::bind_front(&Repertoire::ReadEvent, this));
}

// Replaces what was known, so it belongs before the figure's own statements. The own list is left
// alone: inherited motions can be copied, but don't count as this figure's.
void Repertoire::Inherit(const Repertoire& supermodel) {
    m_poses = supermodel.m_poses;
    m_known = supermodel.m_known;
}

Motion& Repertoire::Current(const Call& call) {
    if (!m_current)
        call.Source().Fail("this stands only below an animation");
    return *m_current;
}

// The poses that the words name, each over the one before, and the fields below over all of them.
Pose Repertoire::ReadPoses(Call& call, size_t firstWord) const {
    Pose pose;
    for (size_t i = firstWord; i < call.WordCount(); ++i) {
        const auto found = m_poses.find(call.Word(i).Word());
        if (found == m_poses.end())
            call.Source().Fail("there is no pose \"" + call.Word(i).Word() + "\"");
        pose = Overlaid(std::move(pose), found->second);
    }
    // The flip comes before the fields are laid on top, so it mirrors only the named poses. A
    // field for the right hand still sets the right hand.
    if (call.Number("flip", 0) != 0)
        pose = Flipped(m_skeleton, pose);
    return Overlaid(std::move(pose), ReadPose(m_skeleton, call));
}

void Repertoire::ReadMotion(Call& call, Motion::Kind kind) {
    // There is only one current motion, and an inner animation would overwrite the outer one.
    if (m_current)
        call.Source().Fail("an animation can't stand below another");
    Motion motion{.length = kind == Motion::Kind::Speech ? 1.0f : 0, .transition = UsualTransition};
    if (call.Has("like")) {
        const auto found = m_known.find(call.Get("like").Word());
        if (found == m_known.end())
            call.Source().Fail("there is no animation \"" + call.Get("like").Word() + "\"");
        // Copies everything, keys and events too, and the statements below add to that. New keys
        // must therefore come after the last copied one.
        motion = found->second;
    }
    motion.name = call.Word(1).Word();
    motion.where = call.Source();
    motion.kind = kind;
    motion.transition = call.Number("blend", motion.transition);
    if (kind != Motion::Kind::Speech) {
        motion.loops = call.Number("loop", motion.loops) != 0;
        motion.length = call.Number("length", motion.length);
    }
    // Without "length" or "like", a body or layer still has length 0 and is refused here.
    if (motion.length < ShortestMotion || motion.length > LongestMotion)
        call.Source().Fail("an animation has a length from 0.05 to 255");
    // Only own names are compared, so an animation may replace an inherited one, and even start as
    // a copy of it through "like".
    if (std::ranges::count(m_own, motion.name, &Motion::name) > 0)
        call.Source().Fail("the name \"" + motion.name + "\" is taken");

    // Must be set before the children run, as their handlers reach the motion through Current, and
    // cleared after, so that stray statements are refused.
    m_current = std::move(motion);
    call.RunChildren();
    m_own.push_back(m_known[m_current->name] = *m_current);
    m_current.reset();
}

void Repertoire::ReadKey(Call& call) {
    Motion& motion = Current(call);
    const float time = motion.kind == Motion::Kind::Speech
                           ? static_cast<float>(call.Word(1).Count(0, SpeechFrames - 1))
                           : call.Word(1).Number();
    // Equal times are refused too, since the curves between keys divide by the time from one to
    // the next.
    if (motion.keys.empty() ? time != 0 : time <= motion.keys.back().time)
        call.Source().Fail("keys begin at 0 and stand in the order of their times");
    // A speech key's time is a frame number, which has nothing to do with the length.
    if (motion.kind != Motion::Kind::Speech && time > motion.length)
        call.Source().Fail("the key lies beyond the animation's end");
    motion.keys.push_back({time, ReadPoses(call, 2), Optional(call, "in"), Optional(call, "out")});
}

void Repertoire::ReadWave(Call& call) {
    // The swing is greatest where times * time / length equals the peak: with length 1, times 2
    // and peak 0.25, first at 0.125.
    Wave wave{ReadPose(m_skeleton, call), call.Number("times", 1), call.Number("peak", 0)};
    // A field that names a grip takes hold of it, but a wave must leave that to the keys.
    for (auto& [channel, numbers] : wave.swing)
        if (channel == HoldChannel)
            numbers[slot::Held] = 0;
        else if (channel >= 0 && m_skeleton[channel].kind == Bone::Kind::Grip)
            numbers[slot::Aimed] = 0;
    Current(call).waves.push_back(std::move(wave));
}

void Repertoire::ReadGait(Call& call) {
    // A gait that was copied or given before is changed only in the settings named here, so
    // "heading" alone keeps its speed.
    Gait gait = Current(call).gait.value_or(UsualGait);
    for (const auto& [setting, number] : {std::pair{"speed", &gait.speed},
                                          {"heading", &gait.heading},
                                          {"stance", &gait.stance},
                                          {"lift", &gait.lift},
                                          {"heel", &gait.heel},
                                          {"toe", &gait.toe}})
        *number = call.Number(setting, *number);
    // Both ends are shut out because AddStride divides by the stance and by what is left of 1.
    if (gait.stance <= 0 || gait.stance >= 1)
        call.Source().Fail("a stance lies between 0 and 1");
    Current(call).gait = gait;
}

void Repertoire::ReadTrack(Call& call) {
    Track track{.node = call.Word(1).Word(), .attribute = call.Word(2).Word()};
    // Parts the first number of a row from the rest: 0.5 1 0 0 gives a key of 0.5 with the values
    // 1, 0 and 0.
    for (const shapes::Row& row : call.Rows(2, 4))
        track.keys.push_back({row.numbers[0], {row.numbers.begin() + 1, row.numbers.end()}});
    Current(call).tracks.push_back(std::move(track));
}

void Repertoire::ReadEvent(Call& call) {
    const AnimationEvent event{call.Get("time").Number(), call.Word(1).Word(),
                               call.Count("value", 0, 0, 255)};
    // The length is settled before the children run, so it can be relied on here. Both ends are
    // allowed.
    if (event.time < 0 || event.time > Current(call).length)
        call.Source().Fail("the event lies outside the animation");
    Current(call).events.push_back(event);
}

} // namespace kit::figures
