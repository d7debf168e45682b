// Turns particles into the vertices of quads, in the buffer that all emitters share.

#include "engine/particles/PartEmitter.h"

#include "engine/animation/Random.h"
#include "engine/particles/ParticleAxes.h"
#include "engine/scene/Camera.h"

namespace {

// Each channel lies between 0 and 1.
enum class Channels { Rounded, Cut };

// Packs alpha, red, green and blue from the highest byte down. Half of full is 127.5, which
// Rounded makes 128 and Cut 127. A value above 1 would spill into the neighbouring byte, so the
// looks are limited before they come here.
uint32_t VertexColor(const Vector& color, float alpha, Channels channels) {
    const float offset = channels == Channels::Rounded ? 0.5f : 0;
    const auto byte = [offset](float value) {
        return static_cast<uint32_t>(static_cast<int>(value * 255 + offset));
    };
    return byte(alpha) << 24 | byte(color.x) << 16 | byte(color.y) << 8 | byte(color.z);
}

// What is not a number becomes 0.
float WithinOne(float value) {
    return value > 0 ? std::min(value, 1.0f) : 0;
}

// The cells of a texture are numbered from its upper left corner, row by row.
class CellGrid {
public:
    struct Cell {
        float left, right, bottom, top;
    };

    explicit CellGrid(const MdlNodeEmitter& node)
        : m_columns(std::max(node.xgrid, 1))
        , m_width(1 / static_cast<float>(m_columns))
        , m_height(1 / static_cast<float>(std::max(node.ygrid, 1))) {}

    // With 4 columns and 2 rows, number 5 is in column 1 and row 1: left 0.25, right 0.5, bottom
    // 0, top 0.5. The rows are subtracted from 1 because they are counted downward while the
    // coordinate grows upward.
    Cell operator[](int number) const {
        const auto column = static_cast<float>(number % m_columns);
        const auto row = static_cast<float>(number / m_columns);
        return {column * m_width, (column + 1) * m_width, 1 - (row + 1) * m_height, 1 - row * m_height};
    }

private:
    // Has to stay ahead of m_width, which the constructor works out from it.
    int m_columns;
    float m_width;
    float m_height;
};

// The passes of frame blending: how many frames each looks ahead in the direction of play, and its weight.
constexpr struct {
    int ahead;
    float weight;
} BlendPasses[] = {{0, 0.5f}, {1, 0.5f}, {-1, 0.5f}, {2, 0.25f}, {-2, 0.25f}};

struct WeightedFrame {
    int frame;
    float weight;
};

// Pass 0 shows the present frame at a fixed weight. The others change with the progress to the
// next frame: a quarter of the way there, the next frame weighs 0.125 and the previous one 0.375.
WeightedFrame FrameOfPass(const Particle& particle, const EmitterValues& values, int pass) {
    const auto [ahead, weight] = BlendPasses[pass];
    if (ahead == 0)
        return {particle.m_nFrame, weight};

    const auto [first, last] = std::minmax(values.frameStart, values.frameEnd);
    // When play runs from a higher frameStart down to a lower frameEnd, looking ahead means a
    // lower number.
    const double frame =
        static_cast<double>(particle.m_nFrame) + (values.frameStart <= values.frameEnd ? ahead : -ahead);
    // A weight of 0 still yields a quad, with an alpha of 0, so each pass has the same number of
    // vertices.
    if (first == last || frame < first || frame > last)
        return {0, 0};
    const float progress = WithinOne((particle.m_fAge - particle.m_fFrameClock) * values.fps);
    return {FloatToInt(frame), weight * (ahead > 0 ? progress : 1 - progress)};
}

// The frame after so many steps toward the last one. Frames are counted here from the first.
int64_t Stepped(int64_t frame, int64_t steps, int64_t count, bool wraps) {
    // With 8 frames, 3 steps from frame 6 reach 9, which wraps to 1 or else is held at 7, the
    // last.
    frame += steps;
    if (frame < count)
        return frame;
    return wraps ? frame % count : count - 1;
}

} // namespace

// A result of 0 stands for no animation, and updateParticleFrame then leaves the frames alone.
float PartEmitter::FrameTime() const {
    return m_Values.fps != 0 ? 1 / m_Values.fps : 0;
}

float PartEmitter::ObjectAlpha() const {
    return m_object ? WithinOne(m_object->GetTotalAlpha()) : 1;
}

void PartEmitter::updateParticleFrame(float frameTime) {
    const int64_t first = FloatToInt(std::round(m_Values.frameStart));
    const int64_t last = FloatToInt(std::round(m_Values.frameEnd));
    // Written this way round so that a frame time that is not a number stops here too, along with
    // 0 and negative ones.
    if (!(frameTime > 0) || first == last)
        return;
    const int64_t count = std::abs(last - first) + 1;
    const int direction = first < last ? 1 : -1;

    for (Particle* particle : m_lstParticles) {
        const int steps = FloatToInt((particle->m_fAge - particle->m_fFrameClock) / frameTime);
        if (steps < 1)
            continue;
        // Places are counted from the first frame in the direction of play. From 7 down to 3 there
        // are 5, and frame 5 is place 2; one step makes it place 3, which is frame 4. RandomOrder
        // draws any place instead, and RandomStart lets the play go round.
        const int64_t place = EmitterNode().HasFlag(EmitterFlag::RandomOrder)
                                  ? rand_wincompatible() % count
                                  : Stepped((particle->m_nFrame - first) * direction, steps, count,
                                            EmitterNode().HasFlag(EmitterFlag::RandomStart));
        particle->m_nFrame = static_cast<int32_t>(first + place * direction);
        // Only whole frames are added, so the rest counts for the next call: 0.25 since the clock
        // with a frame time of 0.1 gives 2 steps and leaves 0.05.
        particle->m_fFrameClock += static_cast<float>(steps) * frameTime;
        particle->m_fFrameChangeAge = particle->m_fAge;
    }
}

PartEmitter::Looks PartEmitter::InterpolateRenderedVariables(const Particle& particle, int index,
                                                             bool splat) const {
    const EmitterValues& v = m_Values;
    const Looks start{v.colorStart, v.alphaStart, v.sizeStart, v.sizeStart_y};
    const Looks middle{v.colorMid, v.alphaMid, v.sizeMid, v.sizeMid_y};
    const Looks end{v.colorEnd, v.alphaEnd, v.sizeEnd, v.sizeEnd_y};

    // Without heights a quad is square.
    const auto between = [](const Looks& a, const Looks& b, float share) {
        const auto mix = [share](auto from, auto to) { return from * (1 - share) + to * share; };
        const float sizeX = mix(a.sizeX, b.sizeX);
        return Looks{mix(a.color, b.color), mix(a.alpha, b.alpha), sizeX,
                     a.sizeY == 0 && b.sizeY == 0 ? sizeX : mix(a.sizeY, b.sizeY)};
    };
    const auto only = [](Looks looks) {
        looks.sizeY = looks.sizeY != 0 ? looks.sizeY : looks.sizeX;
        return looks;
    };

    Looks looks = start;
    if (v.lifeExp > 0) {
        // A bolt changes along its length instead of over time.
        const float life = m_nUpdateType == EmitterUpdate::Lightning
                               ? static_cast<float>(index) / static_cast<float>(m_lstParticles.count)
                               : particle.m_fAge / v.lifeExp;
        // The order of these strict tests keeps the divisors above 0, since a blend is reached
        // only when life lies between two different limits. With a percentStart of 0.2 and a
        // percentMid of 0.6, a life of 0.3 gives a share of 0.25.
        if (life < v.percentStart)
            looks = only(start);
        else if (life < v.percentMid)
            looks = between(start, middle, (life - v.percentStart) / (v.percentMid - v.percentStart));
        else if (life < v.percentEnd)
            looks = between(middle, end, (life - v.percentMid) / (v.percentEnd - v.percentMid));
        else
            looks = only(end);
    } else if (middle.sizeY == 0 && end.sizeY == 0) {
        looks = only(start);
    }

    // A splat has its start size in flight and its end size once it has landed, while colour and
    // alpha still follow its age.
    const Looks sized = splat ? only(particle.m_bLanded ? end : start) : looks;
    return {{WithinOne(looks.color.x), WithinOne(looks.color.y), WithinOne(looks.color.z)},
            WithinOne(looks.alpha),
            sized.sizeX,
            sized.sizeY};
}

void PartEmitter::GetRenderTypeNormal(Vector& normal, Quaternion& q, Vector& up) const {
    switch (m_nRenderType) {
    case EmitterRender::AlignedToWorldZ:
        // Turned over when the camera's own up axis points below the horizon, so that the picture
        // is not drawn upside down.
        up = (CurrentCamera->GetOrientation() * yaxis).z >= 0 ? zaxis : -zaxis;
        [[fallthrough]];
    case EmitterRender::Normal:
        q = CurrentCamera->GetOrientation();
        break;
    case EmitterRender::BillboardToLocalZ:
        q = m_qWorldOrientation;
        break;
    case EmitterRender::BillboardToWorldZ:
        q = {};
        break;
    default:
        // The other types leave all three arguments as the caller set them.
        return;
    }
    normal = q * zaxis;
}

// Each pass starts again at the front of the shared buffer, so its quads have to be submitted
// before the next pass is written. RenderQuads must have made room for four vertices a particle.
void PartEmitter::WriteStandardQuads(int pass) {
    const MdlNodeEmitter& node = EmitterNode();
    const bool splat = node.HasFlag(EmitterFlag::Splat);
    const float objectAlpha = ObjectAlpha();
    const CellGrid cells(node);

    Facing facing{.type = m_nRenderType, .splat = splat};
    Quaternion orientation;
    GetRenderTypeNormal(facing.normal, orientation, facing.up);
    facing.right = orientation * xaxis;

    RenderVertexVTC* vertex = cm_pvParticlePoolBuffer.data();
    for (int i = 0; i < m_lstParticles.count; i++) {
        const Particle& particle = *m_lstParticles[i];
        const Looks looks = InterpolateRenderedVariables(particle, i, splat);
        const auto [frame, weight] = node.m_bFrameBlending ? FrameOfPass(particle, m_Values, pass)
                                                           : WeightedFrame{particle.m_nFrame, 1};
        const uint32_t color =
            VertexColor(looks.color, objectAlpha * weight * looks.alpha, Channels::Rounded);
        const CellGrid::Cell cell = cells[frame];

        const QuadAxes axes = GetParticleAxes(particle, facing);
        const Vector across = axes.across * (looks.sizeX / 2);
        const Vector along = axes.along * (looks.sizeY / 2);
        const Vector centre = particle.m_vPosition;
        *vertex++ = {centre - across - along, color, cell.left, cell.bottom};
        *vertex++ = {centre + across - along, color, cell.right, cell.bottom};
        *vertex++ = {centre + across + along, color, cell.right, cell.top};
        *vertex++ = {centre - across + along, color, cell.left, cell.top};
    }
}

// The ribbon runs from the first particle through the midpoints between neighbours to the last one. Each quad
// begins where the one before it ends, unless that one had no length on the screen.
void PartEmitter::WriteRibbon() {
    const ScreenAxes screen(*CurrentCamera);
    const bool splat = EmitterNode().HasFlag(EmitterFlag::Splat);
    const float objectAlpha = ObjectAlpha();
    const CellGrid cells(EmitterNode());
    const int last = m_lstParticles.count - 1;

    RenderVertexVTC* quad = cm_pvParticlePoolBuffer.data();
    bool joined = false;
    for (int i = 0; i <= last; i++, quad += 4) {
        const Particle& particle = *m_lstParticles[i];
        const Looks looks = InterpolateRenderedVariables(particle, i, splat);
        const uint32_t color = VertexColor(looks.color, objectAlpha * looks.alpha, Channels::Cut);
        const CellGrid::Cell cell = cells[particle.m_nFrame];

        // The last particle has no neighbour ahead and takes the link before it again: of 4
        // particles, index 3 uses the link from 2 to 3. A single particle would give an index of
        // -1, which RenderLinked rules out by its minimum of 2.
        const Vector& from = m_lstParticles[std::min(i, last - 1)]->m_vPosition;
        const Vector& to = m_lstParticles[std::min(i + 1, last)]->m_vPosition;
        const QuadAxes axes = GetLinkedParticleAxes(from, to, screen);
        const Vector across = axes.across * (looks.sizeX / 2);
        const Vector backward = axes.along * (axes.length / 2);

        const Vector& centre = particle.m_vPosition;
        // Used only where the quad is not joined to another: at the first particle, or after a
        // link without length.
        const Vector front = i == 0 ? centre : centre + backward + screen.look * dot(from - to, screen.look);
        const Vector back = i == last ? centre : centre - backward;
        // The fourth and third corners of the quad before become the first and second of this one,
        // so no gap opens where the ribbon bends. At the first quad joined is still false, which
        // keeps these indices inside the buffer.
        quad[0] = {joined ? quad[-1].position : front - across, color, cell.left, cell.bottom};
        quad[1] = {joined ? quad[-2].position : front + across, color, cell.right, cell.bottom};
        quad[2] = {back + across, color, cell.right, cell.top};
        quad[3] = {back - across, color, cell.left, cell.top};
        joined = axes.length != 0;
    }
}

// The longer a streak is for its width, the fainter its tail.
void PartEmitter::WriteStreaks() {
    // Keeps the tail's alpha from being divided by 0 when head and tail coincide.
    constexpr float ShortestStreak = 1e-7f;
    const ScreenAxes screen(*CurrentCamera);
    const bool splat = EmitterNode().HasFlag(EmitterFlag::Splat);
    const float objectAlpha = ObjectAlpha();
    const CellGrid cells(EmitterNode());

    RenderVertexVTC* vertex = cm_pvParticlePoolBuffer.data();
    for (int i = 0; i < m_lstParticles.count; i++) {
        const Particle& particle = *m_lstParticles[i];
        const Looks looks = InterpolateRenderedVariables(particle, i, splat);
        const CellGrid::Cell cell = cells[particle.m_nFrame];
        const Vector& head = particle.m_vPosition;
        const Vector& tail = particle.m_vOldPosition;

        const QuadAxes axes = GetMotionBlurredParticleAxes(head - tail, screen);
        const Vector across = axes.across * (looks.sizeX / 2);
        // Added beyond the head and the tail alike, so the quad is longer than the streak by
        // sizeY.
        const Vector along = axes.along * (looks.sizeY / 2);
        const float alpha = objectAlpha * looks.alpha;
        // A streak 0.4 long and 0.1 wide has a quarter of the head's alpha at its tail. One that
        // is no longer than it is wide does not fade.
        const float tailAlpha = alpha * WithinOne(looks.sizeX / std::max(axes.length, ShortestStreak));
        const uint32_t headColor = VertexColor(looks.color, alpha, Channels::Cut);
        const uint32_t tailColor = VertexColor(looks.color, tailAlpha, Channels::Cut);
        *vertex++ = {head + across + along, headColor, cell.right, cell.top};
        *vertex++ = {head - across + along, headColor, cell.left, cell.top};
        *vertex++ = {tail - across - along, tailColor, cell.left, cell.bottom};
        *vertex++ = {tail + across - along, tailColor, cell.right, cell.bottom};
    }
}
