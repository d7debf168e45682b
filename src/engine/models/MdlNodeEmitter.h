/*
 * Holds an emitter's settings in two groups: the values that controllers can drive, gathered in
 * EmitterValues, and the rest, which are plain members and flag bits of the node. A drivable value
 * is reached by number: EmitterAttribute turns a field's index into its attribute, and FindFloat
 * or FindVector turns the attribute back into a pointer to the value. The order of the fields
 * therefore links the members, the enum and the file codes, and has to change in all of them
 * together.
 */
#pragma once

// The description of a particle emitter.

#include "engine/models/Controllers.h"
#include "engine/models/MdlNode.h"

#include <span>
#include <string>

// What animations can change. The node holds the starting values, and each emitter part the current ones.
struct EmitterValues {
    // Null for an attribute of another shape or of another kind of part, and for the flag `detonate`.
    float* FindFloat(PartAttribute attribute);
    // Only the three colors are vectors; other attributes give null.
    Vector* FindVector(PartAttribute attribute);

    float alphaStart = 0, alphaMid = 0, alphaEnd = 0;
    float sizeStart = 0, sizeMid = 0, sizeEnd = 0;
    float sizeStart_y = 0, sizeMid_y = 0, sizeEnd_y = 0;
    float percentStart = 255, percentMid = 255, percentEnd = 255;
    Vector colorStart{}, colorEnd{}, colorMid{};
    float frameStart = 0, frameEnd = 0;
    float birthrate = 0;
    float bounce_co = 0;
    float combinetime = 0;
    float drag = 0;
    float fps = 0;
    float mass = 0;
    float grav = 0;
    float lifeExp = 0;
    float p2p_bezier2 = 0, p2p_bezier3 = 0;
    float particleRot = 0;
    float randvel = 0;
    float spread = 0;
    float threshold = 0;
    float velocity = 0;
    float xsize = 0, ysize = 0;
    float blurlength = 1;
    float lightningDelay = 0, lightningRadius = 0, lightningScale = 0, lightningSubDiv = 0,
          lightningZigzag = 0;
    float m_fRandomBirthRate = 0;
    float targetsize = 0;
    float numcontrolpts = 1, controlptradius = 0, controlptdelay = 0;
    float tangentspread = 0, tangentlength = 0;
    // Its table entry has neither pointer, so code that handles this attribute has to set the flag
    // itself.
    bool detonate = false;
};

// One of the values above: a float, a vector or, with neither, the flag.
struct EmitterValueField {
    const char* keyword;
    // At most one of the two pointers is set. The code count in Controllers.cpp takes a field
    // without a vector as the size of one float, the flag included.
    float EmitterValues::*number;
    Vector EmitterValues::*vector;
};

// In the order of the members, which is also that of the attributes and of the model files.
std::span<const EmitterValueField> EmitterValueFields();

// The inverse of the lookup in FindFloat and FindVector: index 12 gives the attribute of
// colorStart. The index isn't checked, and one past the last field gives a number that is no
// member of the enum.
constexpr PartAttribute EmitterAttribute(size_t fieldIndex) {
    return static_cast<PartAttribute>(static_cast<size_t>(PartAttribute::FirstEmitterValue) + fieldIndex);
}

// Each member is a single bit of m_flags, so they combine freely. 0x800 has no name here, and
// SetFlag leaves it as it is.
enum class EmitterFlag : uint32_t {
    PointToPoint = 0x1,
    PointToPointSel = 0x2, // A Bezier path instead of attraction.
    AffectedByWind = 0x4,
    Tinted = 0x8,
    Bouncing = 0x10,
    RandomStart = 0x20,
    Inheriting = 0x40,
    InheritingVelocity = 0x80,
    InheritingLocal = 0x100,
    Splat = 0x200,
    InheritingPart = 0x400,
    RandomOrder = 0x1000,
    Distortion = 0x2000,
    AlwaysAnimating = 0x4000,
    SortedAsRenderable = 0x8000,
    SortedAsParticle = 0x10000,
};

class MdlNodeEmitter : public MdlNode {
public:
    // GetOffset64 looks for emitter codes only when the whole id equals this one, so a kind with
    // further bits would not find them.
    MdlNodeEmitter()
        : MdlNode(MDLNODE_EMITTER_ID) {}

    // True if any bit of the argument is set, which is exact because each flag has one bit.
    bool HasFlag(EmitterFlag flag) const { return m_flags & static_cast<uint32_t>(flag); }
    bool IsAlwaysAnimating() const { return HasFlag(EmitterFlag::AlwaysAnimating); }
    bool IsSortedAsRenderable() const { return HasFlag(EmitterFlag::SortedAsRenderable); }
    bool IsSortedAsParticle() const { return HasFlag(EmitterFlag::SortedAsParticle); }

    void EnablePointToPoint() { SetFlag(EmitterFlag::PointToPoint); }
    void EnablePointToPointSel() { SetFlag(EmitterFlag::PointToPointSel); }
    void EnableAffectedByWind() { SetFlag(EmitterFlag::AffectedByWind); }
    void EnableTinted() { SetFlag(EmitterFlag::Tinted); }
    void EnableBouncing() { SetFlag(EmitterFlag::Bouncing); }
    void EnableRandomStart() { SetFlag(EmitterFlag::RandomStart); }
    void EnableRandomOrder() { SetFlag(EmitterFlag::RandomOrder); }
    void EnableInheriting() { SetFlag(EmitterFlag::Inheriting); }
    void EnableInheritingLocal() { SetFlag(EmitterFlag::InheritingLocal); }
    void EnableInheritingPart() { SetFlag(EmitterFlag::InheritingPart); }
    void EnableInheritingVelocity() { SetFlag(EmitterFlag::InheritingVelocity); }
    void EnableSplat() { SetFlag(EmitterFlag::Splat); }
    void EnableDistortion() { SetFlag(EmitterFlag::Distortion); }
    void EnableAlwaysAnimating() { SetFlag(EmitterFlag::AlwaysAnimating); }
    // The two sort flags can also be switched off. They are independent bits: setting one doesn't
    // clear the other.
    void EnableSortedAsRenderable(bool on) { SetFlag(EmitterFlag::SortedAsRenderable, on); }
    void EnableSortedAsParticle(bool on) { SetFlag(EmitterFlag::SortedAsParticle, on); }

    Part* InternalCreateInstance();
    // This and the two methods below hide those of MdlNode, which are not virtual. A call through
    // an MdlNode pointer runs the base version, so downcast first.
    void InternalParseField(char* line);
    static void InternalParseControl(char* line, ControllerStores stores);
    void InternalPostProcess(int pass, MdlNode* roomObject);

    // From here on, the members outside m_values have no PartAttribute, so no controller can
    // address them.
    float deadspace = 0;
    float blastRadius = 0;
    float blastLength = 0;
    int32_t numBranches = 0;
    int32_t controlptsmoothing = 0;
    int32_t xgrid = 0;
    int32_t ygrid = 0;
    int32_t spawntype = 0;
    std::string update;
    std::string render;
    std::string blend;
    std::string texture;
    std::string chunkName;
    int32_t twosidedtex = 0;
    int32_t loop = 0;
    int16_t renderorder = 0;
    bool m_bFrameBlending = false;
    int32_t nDetonateCode = -1;
    float fInitialRandomRotation = 0;
    EmitterValues m_values;
    List<Vector> batchpositions;
    uint32_t m_flags = 0;

private:
    // Changes one flag and keeps the others: with 0x9 set, switching off Tinted (0x8) leaves 0x1.
    void SetFlag(EmitterFlag flag, bool on = true) {
        m_flags = on ? m_flags | static_cast<uint32_t>(flag) : m_flags & ~static_cast<uint32_t>(flag);
    }
};
