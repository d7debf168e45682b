#pragma once

// Draws translated shaders with one point for each test vector, into pixels of whole floats, and compares
// them with what the interpreter makes of the byte code.

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "direct3d/judge/ShaderInterpreter.h"
#include "pictures/PictureBench.h"
#include "tests/direct3d/TranslatedShaders.h"

namespace judge {

// The texture coordinates 0 to 3 of a vertex. The third are within 0 and 1 and also the first colour, the
// fourth are above 0.
using Vertex = std::array<Float4, 4>;

// How the shaders of a version begin and end. Registers A and B of the texts hold values of any sign, U is
// within 0 and 1, P is above 0.
struct Version {
    std::string start;
    std::string end;
    std::string a, b, u, p;
};
extern const Version Vertex11, Vertex20, Vertex30, Pixel11, Pixel14, Pixel20, Pixel30;

class PointBench {
public:
    PointBench()
        : PointBench(PictureBench::Kind::ES) {}
    virtual ~PointBench();

    // False where OpenGL has no such pixels.
    bool IsReady() const { return m_isReady; }

    // Pieces of assembly that each leave their result in r0. All are drawn at once, since what costs time is
    // a program and not its length; those that go wrong alone too are named.
    void Judge(const Version& version, const std::vector<std::string>& pieces);

    // A whole shader. Vertex shaders are judged by their first texture coordinates.
    testing::AssertionResult Agrees(const std::vector<DWORD>& code,
                                    const PLXShaderMapKey& key = {.textureTypes = AllSamplers},
                                    const Texture& texture = {});

    // What the interpreter leaves behind for each vertex.
    std::vector<Registers> Interpret(const std::vector<DWORD>& code, const Texture& texture = {}) const;

    Constants constants; // c0 is 0.
    std::vector<Vertex> vertices;

protected:
    explicit PointBench(PictureBench::Kind kind, float tolerance = 1e-4F);

    virtual std::optional<std::string> Translate(std::vector<DWORD> code, const PLXShaderMapKey& key) const;
    virtual std::vector<Float4> Draw(const std::string& vertexText, const std::string& pixelText) const;
    // With the program in use; gets the attribute for the number of each input, -1 for none.
    std::vector<Float4> DrawPoints(const std::function<int(int)>& findAttribute) const;

private:
    const float m_tolerance;
    std::unique_ptr<PictureBench> m_context;
    const PlainDisplay m_display;
    unsigned m_framebuffer = 0;
    unsigned m_texture = 0;
    bool m_isReady = false;
};

} // namespace judge
