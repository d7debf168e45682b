/*
 * Ties each emitter attribute to the member of EmitterValues that holds it. One table does the
 * work: an attribute's distance from FirstEmitterValue is its index there, and the entry's member
 * pointer leads to the value in a given object. FindFloat and FindVector both go this way and
 * differ only in the pointer that they accept. The same table, handed out as a span, gives
 * GetOffset64 the sizes from which it counts the file codes.
 */
#include "engine/models/MdlNodeEmitter.h"

namespace {

// The position of an entry fixes both its attribute and its file code, so inserting, removing or
// swapping entries changes what loaded controllers drive. Note that colorEnd stands before
// colorMid, unlike the alpha, size and percent groups, where the middle value comes second.
constexpr EmitterValueField Fields[] = {
    {"alphaStart", &EmitterValues::alphaStart, nullptr},
    {"alphaMid", &EmitterValues::alphaMid, nullptr},
    {"alphaEnd", &EmitterValues::alphaEnd, nullptr},
    {"sizeStart", &EmitterValues::sizeStart, nullptr},
    {"sizeMid", &EmitterValues::sizeMid, nullptr},
    {"sizeEnd", &EmitterValues::sizeEnd, nullptr},
    {"sizeStart_y", &EmitterValues::sizeStart_y, nullptr},
    {"sizeMid_y", &EmitterValues::sizeMid_y, nullptr},
    {"sizeEnd_y", &EmitterValues::sizeEnd_y, nullptr},
    {"percentStart", &EmitterValues::percentStart, nullptr},
    {"percentMid", &EmitterValues::percentMid, nullptr},
    {"percentEnd", &EmitterValues::percentEnd, nullptr},
    {"colorStart", nullptr, &EmitterValues::colorStart},
    {"colorEnd", nullptr, &EmitterValues::colorEnd},
    {"colorMid", nullptr, &EmitterValues::colorMid},
    {"frameStart", &EmitterValues::frameStart, nullptr},
    {"frameEnd", &EmitterValues::frameEnd, nullptr},
    {"birthrate", &EmitterValues::birthrate, nullptr},
    {"bounce_co", &EmitterValues::bounce_co, nullptr},
    {"combinetime", &EmitterValues::combinetime, nullptr},
    {"drag", &EmitterValues::drag, nullptr},
    {"fps", &EmitterValues::fps, nullptr},
    {"mass", &EmitterValues::mass, nullptr},
    {"grav", &EmitterValues::grav, nullptr},
    {"lifeExp", &EmitterValues::lifeExp, nullptr},
    {"p2p_bezier2", &EmitterValues::p2p_bezier2, nullptr},
    {"p2p_bezier3", &EmitterValues::p2p_bezier3, nullptr},
    {"particleRot", &EmitterValues::particleRot, nullptr},
    {"randvel", &EmitterValues::randvel, nullptr},
    {"spread", &EmitterValues::spread, nullptr},
    {"threshold", &EmitterValues::threshold, nullptr},
    {"velocity", &EmitterValues::velocity, nullptr},
    {"xsize", &EmitterValues::xsize, nullptr},
    {"ysize", &EmitterValues::ysize, nullptr},
    {"blurlength", &EmitterValues::blurlength, nullptr},
    {"lightningDelay", &EmitterValues::lightningDelay, nullptr},
    {"lightningRadius", &EmitterValues::lightningRadius, nullptr},
    {"lightningScale", &EmitterValues::lightningScale, nullptr},
    {"lightningSubDiv", &EmitterValues::lightningSubDiv, nullptr},
    {"lightningZigzag", &EmitterValues::lightningZigzag, nullptr},
    {"m_fRandomBirthRate", &EmitterValues::m_fRandomBirthRate, nullptr},
    {"targetsize", &EmitterValues::targetsize, nullptr},
    {"numcontrolpts", &EmitterValues::numcontrolpts, nullptr},
    {"controlptradius", &EmitterValues::controlptradius, nullptr},
    {"controlptdelay", &EmitterValues::controlptdelay, nullptr},
    {"tangentspread", &EmitterValues::tangentspread, nullptr},
    {"tangentlength", &EmitterValues::tangentlength, nullptr},
    {"detonate", nullptr, nullptr},
};
// Holds only while the table has 48 entries. It checks the count, not the order.
static_assert(EmitterAttribute(std::size(Fields) - 1) == PartAttribute::EmitterDetonate);

const EmitterValueField* FindField(PartAttribute attribute) {
    // For an attribute below FirstEmitterValue the unsigned subtraction wraps to a huge index, so
    // the single comparison below refuses both ends of the range.
    const size_t index =
        static_cast<size_t>(attribute) - static_cast<size_t>(PartAttribute::FirstEmitterValue);
    return index < std::size(Fields) ? &Fields[index] : nullptr;
}

} // namespace

// The table is static, so the span stays valid for the whole run.
std::span<const EmitterValueField> EmitterValueFields() {
    return Fields;
}

// The pointer leads into this object: writing through it changes the value, and it is valid only
// as long as the object.
float* EmitterValues::FindFloat(PartAttribute attribute) {
    const EmitterValueField* field = FindField(attribute);
    return field && field->number ? &(this->*field->number) : nullptr;
}

Vector* EmitterValues::FindVector(PartAttribute attribute) {
    const EmitterValueField* field = FindField(attribute);
    return field && field->vector ? &(this->*field->vector) : nullptr;
}
