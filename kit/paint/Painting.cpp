/*
 * Computes an image from named formulas. Paint asks Find for "colour" and "alpha", Find evaluates
 * a definition on first use and keeps its layer in m_known, and Evaluate and Call work through the
 * formula, coming back to Find for each name in it. Channels stay one texel wide or high for as
 * long as they can, and Combine stretches them where they meet larger ones. If a cube face is
 * wanted, SetCubeFace has to come before Paint, so that formulas find "way".
 */
#include "kit/paint/Painting.h"

#include "kit/paint/Patterns.h"
#include "kit/shapes/Space.h"

namespace kit::paint {

namespace {

using shapes::Formula;

// Where blue, green, red and alpha of an image stand among the channels of a layer, and the reverse.
constexpr size_t SwapRedAndBlue[] = {2, 1, 0, 3};

// The middle of each face of a cube, and the directions in which u and v run on it.
constexpr Vec3 CubeFaces[6][3] = {
    {{1, 0, 0}, {0, 0, -1}, {0, -1, 0}}, {{-1, 0, 0}, {0, 0, 1}, {0, -1, 0}},
    {{0, 1, 0}, {1, 0, 0}, {0, 0, 1}},   {{0, -1, 0}, {1, 0, 0}, {0, 0, -1}},
    {{0, 0, 1}, {1, 0, 0}, {0, -1, 0}},  {{0, 0, -1}, {-1, 0, 0}, {0, -1, 0}},
};

// Of 4 texels, the first has its middle at 0.125 and the last at 0.875.
float MiddleOfTexel(int index, int count) {
    return (static_cast<float>(index) + 0.5f) / static_cast<float>(count);
}

// A layer of one channel stands for as many as the others have.
Layer ApplyToEachChannel(const shapes::Arithmetic& arithmetic, std::vector<Layer> operands) {
    // Fills up to three operands with a single channel of 0, because the function is called with
    // three numbers whatever it uses.
    operands.resize(3, Layer(1));
    const size_t count = std::ranges::max({operands[0].size(), operands[1].size(), operands[2].size()});
    Layer result;
    for (size_t k = 0; k < count; ++k) {
        const auto channel = [&](size_t operand) -> const Channel& {
            const Layer& layer = operands[operand];
            // With a count of 3, a layer of one channel is used three times, while one of two
            // channels is refused.
            if (layer.size() != 1 && layer.size() != count)
                throw std::invalid_argument("lists of different lengths meet");
            return layer[layer.size() == 1 ? 0 : k];
        };
        result.push_back(Combine(arithmetic.apply, channel(0), channel(1), channel(2)));
    }
    return result;
}

float Sample(const Image& image, size_t byte, float u, float v) {
    // Written as a negation so that a place that is no number also gives 0, before it could be
    // turned into an index.
    if (!(u >= 0 && u <= 1 && v >= 0 && v <= 1))
        return 0;
    // Texel middles fall on whole numbers: with a width of 4, u = 0.125 gives x = 0 and needs no
    // mixing. At u = 0, x is -0.5, and the clamping below makes both columns the first.
    const float x = u * image.width - 0.5f, y = v * image.height - 0.5f;
    const float left = std::floor(x), bottom = std::floor(y);
    const auto texel = [&](int dx, int dy) {
        const size_t column = std::clamp(static_cast<int>(left) + dx, 0, image.width - 1);
        const size_t row = std::clamp(static_cast<int>(bottom) + dy, 0, image.height - 1);
        return static_cast<float>(image.pixels[(row * image.width + column) * 4 + byte]) / 255;
    };
    return Mix(Mix(texel(0, 0), texel(1, 0), x - left),
                       Mix(texel(0, 1), texel(1, 1), x - left), y - bottom);
}

Layer SampleDrawing(const Image& image, const Layer& at) {
    if (at.size() != 2)
        throw std::invalid_argument("a drawing needs a place of two numbers");
    Layer layer;
    // Reads bytes 2, 1, 0 and 3 of each pixel, so the layer comes out as red, green, blue and
    // alpha.
    for (const size_t byte : SwapRedAndBlue)
        layer.push_back(Combine([&](float u, float v) { return Sample(image, byte, u, v); }, at[0], at[1]));
    return layer;
}

} // namespace

Painting::Painting(int width, int height, const Definitions& definitions, DrawingFinder findDrawing)
    : m_width(width)
    , m_height(height)
    , m_definitions(definitions)
    , m_findDrawing(std::move(findDrawing)) {
    const Channel u = MakeChannel(width, 1, [&](int x, int) { return MiddleOfTexel(x, width); });
    const Channel v = MakeChannel(1, height, [&](int, int y) { return MiddleOfTexel(y, height); });
    // Find looks here first, so a definition named u, v or at is never evaluated.
    m_known = {{"u", {u}}, {"v", {v}}, {"at", {u, v}}};
}

// Adds the three components of the unit direction through each texel as "way". Since it appends,
// it may be called only once for a painting. In the middle of face 0, where u and v are 0.5, the
// direction is (1, 0, 0).
void Painting::SetCubeFace(int face) {
    const auto& axes = CubeFaces[face];
    for (int k = 0; k < 3; ++k) {
        const auto way = [&](float u, float v) {
            return Unit(axes[0] + axes[1] * (2 * u - 1) + axes[2] * (2 * v - 1))[k];
        };
        m_known["way"].push_back(Combine(way, m_known["u"][0], m_known["v"][0]));
    }
}

Image Painting::Paint(const SourcePlace& where) {
    // A copy, so that adding alpha leaves the known layer of "colour" as it was.
    Layer layer = Find("colour", where);
    if (layer.size() == 1)
        layer = Layer(3, layer[0]);
    layer.push_back(m_definitions.contains("alpha") ? Find("alpha", where)[0] : Channel{.values = {1}});
    // Checked with alpha already added: three numbers make four channels, while a colour of two
    // makes three and fails.
    if (layer.size() != 4)
        where.Fail("a colour is one number or three");

    Image image{static_cast<uint16_t>(m_width), static_cast<uint16_t>(m_height), 32, {}};
    for (int y = 0; y < m_height; ++y)
        for (int x = 0; x < m_width; ++x)
            for (const size_t channel : SwapRedAndBlue) {
                const float value = layer[channel].At(x, y);
                // Has to come before the clamping, which doesn't remove such a value; converting
                // it to a byte would be undefined.
                if (std::isnan(value))
                    where.Fail("a formula comes to no number");
                // Adding 0.5 rounds to the nearest step: 0.5 becomes 127.5 + 0.5 = 128.
                image.pixels.push_back(static_cast<std::byte>(std::clamp(value, 0.0f, 1.0f) * 255 + 0.5f));
            }
    return image;
}

const Layer& Painting::Find(const std::string& name, const SourcePlace& where) {
    if (const auto known = m_known.find(name); known != m_known.end())
        return known->second;
    const auto definition = m_definitions.find(name);
    if (definition == m_definitions.end())
        where.Fail("\"" + name + "\" isn't defined");
    // A finished name was already returned above, so one that has begun but isn't known is still
    // being evaluated: if a needs b and b needs a, the second request for a fails here.
    if (!m_begun.insert(name).second)
        where.Fail("\"" + name + "\" depends on itself");
    try {
        // The right side is evaluated first, so the name enters m_known only with its finished
        // layer. An earlier, empty entry would hide a formula that depends on itself.
        return m_known[name] = Evaluate(*definition->second.formula, definition->second.where);
    } catch (const SourceError&) {
        // Such an error passes on unchanged; the handler below gives the others the place of the
        // definition.
        throw;
    } catch (const std::invalid_argument& error) {
        definition->second.where.Fail(error.what());
    }
}

Layer Painting::Evaluate(const Formula& formula, const SourcePlace& where) {
    Layer layer;
    switch (formula.kind) {
    case Formula::Kind::Number:
        return {Channel{.values = {formula.number}}};
    case Formula::Kind::Name:
        return Find(formula.name, where);
    case Formula::Kind::Text:
        where.Fail("a text stands where a number is needed");
    case Formula::Kind::List:
        // Lists are flattened: a list of u and at has three channels.
        for (const Formula& operand : formula.operands)
            std::ranges::move(Evaluate(operand, where), std::back_inserter(layer));
        return layer;
    case Formula::Kind::Component:
        layer = Evaluate(formula.operands[0], where);
        // Components count from 0, so a list of three has 0, 1 and 2.
        if (static_cast<size_t>(formula.number) >= layer.size())
            where.Fail("the list is too short for that component");
        return {std::move(layer[static_cast<size_t>(formula.number)])};
    case Formula::Kind::Call:
        break;
    }
    return Call(formula, where);
}

Layer Painting::Call(const Formula& call, const SourcePlace& where) {
    // Handled before the operands are evaluated, because Evaluate refuses a text. A drawing called
    // in another way goes on below like any other function.
    if (call.name == "drawing" && call.operands.size() == 2 && call.operands[0].kind == Formula::Kind::Text)
        return SampleDrawing(m_findDrawing(call.operands[0].name, where), Evaluate(call.operands[1], where));

    std::vector<Layer> operands;
    for (const Formula& operand : call.operands)
        operands.push_back(Evaluate(operand, where));
    // Arithmetic works channel by channel and goes before a pattern of the same name; a pattern
    // gets whole layers and needs exactly its number of operands.
    if (const auto* arithmetic = shapes::FindArithmetic(call))
        return ApplyToEachChannel(*arithmetic, std::move(operands));
    const Pattern* pattern = FindPattern(call.name);
    if (!pattern || pattern->operands != operands.size())
        where.Fail("there is no function \"" + call.name + "\" of " + std::to_string(operands.size()) +
                   " values");
    return pattern->apply(operands);
}

} // namespace kit::paint
