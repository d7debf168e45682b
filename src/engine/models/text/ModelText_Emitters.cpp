// The fields of an emitter in the model text.

#include "engine/models/processing/PostProcess.h"
#include "engine/models/text/ModelText.h"
#include "platform/text/Ascii.h"

namespace {

// Characters that are kept of a chunk name; the other names here use the default limit of
// ParseName.
constexpr size_t MaxChunkNameLength = 15;

// A word for "true" sets the flag, and no word clears it.
constexpr std::pair<std::string_view, void (MdlNodeEmitter::*)()> FlagKeywords[] = {
    {"p2p", &MdlNodeEmitter::EnablePointToPoint},
    {"affectedByWind", &MdlNodeEmitter::EnableAffectedByWind},
    {"m_isTinted", &MdlNodeEmitter::EnableTinted},
    {"bounce", &MdlNodeEmitter::EnableBouncing},
    {"inherit", &MdlNodeEmitter::EnableInheriting},
    {"inheritvel", &MdlNodeEmitter::EnableInheritingVelocity},
    {"inherit_local", &MdlNodeEmitter::EnableInheritingLocal},
    {"splat", &MdlNodeEmitter::EnableSplat},
    {"inherit_part", &MdlNodeEmitter::EnableInheritingPart},
    {"bIsDistortion", &MdlNodeEmitter::EnableDistortion},
    {"emitteralwaysanimates", &MdlNodeEmitter::EnableAlwaysAnimating},
};

// Zero also stands for a line with another keyword, so callers can test the result on any line
// without first asking whether the keyword was there.
int IntegerOrZero(const char* line, std::string_view keyword) {
    int value = 0;
    ParseKeyword(line, keyword, value);
    return value;
}

// Tries each keyword on the line, and one that doesn't match changes nothing. "p2p_sel" must be
// exactly 1, while "random" is a set of bits: 1 asks for a random start, 2 for a random order and
// 3 for both. A value of 0 doesn't undo an earlier line.
void ParseFlags(const char* line, MdlNodeEmitter& emitter) {
    constexpr int RandomStartBit = 1, RandomOrderBit = 2;
    for (const auto& [keyword, enable] : FlagKeywords)
        if (SaysTrue(line, keyword))
            (emitter.*enable)();
    if (IntegerOrZero(line, "p2p_sel") == 1)
        emitter.EnablePointToPointSel();
    const int random = IntegerOrZero(line, "random");
    if (random & RandomStartBit)
        emitter.EnableRandomStart();
    if (random & RandomOrderBit)
        emitter.EnableRandomOrder();
}

// Unlike the flags above, a known word here sets both switches, so a later line replaces an
// earlier one: "gob" turns the first on and the second off, and "emitter" turns both off. The word
// stays empty for a line with another keyword, and an empty or unknown word leaves the switches
// alone.
void ParseSortType(const char* line, MdlNodeEmitter& emitter) {
    std::string word;
    ParseKeyword(line, "sorttype", word);
    const bool asObject = EqualsIgnoringCase(word, "gob"), asParticles = EqualsIgnoringCase(word, "particle");
    if (asObject || asParticles || EqualsIgnoringCase(word, "emitter")) {
        emitter.EnableSortedAsRenderable(asObject);
        emitter.EnableSortedAsParticle(asParticles);
    }
}

// A table entry points to a number or to a vector of the values. An entry with neither is read
// into `detonate`, so a new entry must set one of the two pointers or it would overwrite that
// field. The keywords are the same ones that drive an emitter's controllers in an animation.
void ParseValues(const char* line, EmitterValues& values) {
    for (const EmitterValueField& field : EmitterValueFields()) {
        if (field.number)
            ParseKeyword(line, field.keyword, values.*field.number);
        else if (field.vector)
            ParseKeyword(line, field.keyword, values.*field.vector);
        else
            ParseKeyword(line, field.keyword, values.detonate);
    }
}

} // namespace

// The texture and chunk names are read even while post-processing is disabled; the rest of the
// emitter's own fields are skipped then. The base call comes in both cases, since the node has to
// find its parent.
void MdlNodeEmitter::InternalParseField(char* line) {
    ParseName(line, "texture", texture);
    ParseName(line, "chunkName", chunkName, MaxChunkNameLength);
    if (!disablepostprocessing) {
        ParseFlags(line, *this);
        ParseSortType(line, *this);
        ParseKeyword(line, "renderorder", renderorder);
        ParseKeyword(line, "spawntype", spawntype);
        ParseName(line, "update", update);
        ParseName(line, "render", render);
        ParseName(line, "blend", blend);
        ParseKeyword(line, "xgrid", xgrid);
        ParseKeyword(line, "ygrid", ygrid);
        ParseKeyword(line, "loop", loop);
        ParseKeyword(line, "deadspace", deadspace);
        ParseKeyword(line, "twosidedtex", twosidedtex);
        ParseKeyword(line, "blastRadius", blastRadius);
        ParseKeyword(line, "blastLength", blastLength);
        ParseKeyword(line, "m_bFrameBlending", m_bFrameBlending);
        ParseKeyword(line, "nDetonateCode", nDetonateCode);
        ParseKeyword(line, "fInitialRandomRotation", fInitialRandomRotation);
        ParseKeyword(line, "numBranches", numBranches);
        ParseKeyword(line, "controlptsmoothing", controlptsmoothing);
        ParseValues(line, m_values);
        ParseKeyword(line, "batchpositions", batchpositions);
    }
    MdlNode::InternalParseField(line);
}
