// The vertex arrays that OpenGL reads the streams with.

#include <algorithm>
#include <array>
#include <cstring>
#include <limits>
#include <span>

#include "direct3d/device/Device.h"
#include "direct3d/resources/VertexBuffer.h"
#include "direct3d/shaders/ShaderTranslation.h"
#include "platform/opengl/OpenGLES.h"

// Points the attributes of the current program at the vertex streams, and works out how many
// vertices the buffers can supply. MacEnableArrays matches the elements of the layout to the
// program's inputs by usage, SetAttribute sets each pointer and lowers the vertex limits, and
// arrays left without data are switched off. The base vertex is built into the pointers, so a new
// one means setting them again, as does m_vertexArraysDirty.
void IDirect3DDevice_Mac::MacSetVertexAttribArrayEnabled(UINT index, bool enable) {
    if (index >= m_maxAttributes || m_gl.vertexAttribArrayEnabled[index] == enable)
        return;
    m_gl.vertexAttribArrayEnabled[index] = enable;
    if (enable)
        glEnableVertexAttribArray(index);
    else
        glDisableVertexAttribArray(index);
}

namespace {

// The OpenGL format of a vertex element. A component count of 0 marks a type that OpenGL can't read.
struct ElementFormat {
    GLint components = 0;
    GLenum type = 0;
    GLboolean normalized = GL_FALSE;
    // In bytes. It stands in for a stride of 0 and tells how far the last vertex reaches.
    UINT size = 0;
};

constexpr std::array<ElementFormat, D3DDECLTYPE_UNUSED> ElementFormats = [] {
    // Types not listed below keep a component count of 0, and SetAttribute turns them down.
    std::array<ElementFormat, D3DDECLTYPE_UNUSED> formats{};
    formats[D3DDECLTYPE_FLOAT1] = {1, GL_FLOAT, GL_FALSE, 4};
    formats[D3DDECLTYPE_FLOAT2] = {2, GL_FLOAT, GL_FALSE, 8};
    formats[D3DDECLTYPE_FLOAT3] = {3, GL_FLOAT, GL_FALSE, 12};
    formats[D3DDECLTYPE_FLOAT4] = {4, GL_FLOAT, GL_FALSE, 16};
    formats[D3DDECLTYPE_D3DCOLOR] = {4, GL_UNSIGNED_BYTE, GL_TRUE, 4};
    formats[D3DDECLTYPE_UBYTE4] = {4, GL_UNSIGNED_BYTE, GL_FALSE, 4};
    formats[D3DDECLTYPE_SHORT2] = {2, GL_SHORT, GL_FALSE, 4};
    formats[D3DDECLTYPE_SHORT4] = {4, GL_SHORT, GL_FALSE, 8};
    formats[D3DDECLTYPE_UBYTE4N] = {4, GL_UNSIGNED_BYTE, GL_TRUE, 4};
    formats[D3DDECLTYPE_SHORT2N] = {2, GL_SHORT, GL_TRUE, 4};
    formats[D3DDECLTYPE_SHORT4N] = {4, GL_SHORT, GL_TRUE, 8};
    formats[D3DDECLTYPE_USHORT2N] = {2, GL_UNSIGNED_SHORT, GL_TRUE, 4};
    formats[D3DDECLTYPE_USHORT4N] = {4, GL_UNSIGNED_SHORT, GL_TRUE, 8};
    // The half floats are entered as normalized shorts, for drivers that can't read halves.
    // GetFormat changes type and normalization where they can; the size is the same, as both take
    // two bytes.
    formats[D3DDECLTYPE_FLOAT16_2] = {2, GL_UNSIGNED_SHORT, GL_TRUE, 4};
    formats[D3DDECLTYPE_FLOAT16_4] = {4, GL_UNSIGNED_SHORT, GL_TRUE, 8};
    return formats;
}();

// 0 where OpenGL can't read them.
GLenum GetHalfFloatType() {
    // Asked once. The first answer is kept for the rest of the run, even if there was no extension
    // string yet.
    static const GLenum type = [] {
        const char* extensions = MacGetGLExtensionsString();
        const bool known = extensions && std::strstr(extensions, "GL_OES_vertex_half_float");
        return known ? GL_HALF_FLOAT_OES : 0;
    }();
    return type;
}

ElementFormat GetFormat(BYTE type) {
    // The table ends before D3DDECLTYPE_UNUSED, so that type and anything above it gets the empty
    // format.
    if (type >= ElementFormats.size())
        return {};
    ElementFormat format = ElementFormats[type];
    // Without the swizzle in the shader, OpenGL has to know that blue comes first.
    if (type == D3DDECLTYPE_D3DCOLOR && !D3DShader_GetSwizzleD3DCOLOR())
        format.components = GL_BGRA;
    if ((type == D3DDECLTYPE_FLOAT16_2 || type == D3DDECLTYPE_FLOAT16_4) && GetHalfFloatType()) {
        format.type = GetHalfFloatType();
        format.normalized = GL_FALSE;
    }
    return format;
}

} // namespace

// For the program of the last PLXSyncShaders. The layout is that of the first stream with a buffer; it speaks
// of all streams.
HRESULT IDirect3DDevice_Mac::MacEnableArrays(INT baseVertex) {
    if (!m_vertexArraysDirty && baseVertex == m_lastBaseVertex)
        return S_OK;

    const auto first =
        std::ranges::find_if(m_streams, [](const StreamSource& source) { return source.buffer; });
    // Without a buffer there is no layout to read.
    if (first == m_streams.end())
        return D3DERR_INVALIDCALL;
    first->buffer->PLXSetDecl(m_fvf, m_declaration);
    UINT count = 0;
    const D3DVERTEXELEMENT9* elements = first->buffer->PLXGetDeclaration(&count);
    if (!elements)
        return D3DERR_INVALIDCALL;

    // Start values for SetAttribute, which lowers them element by element. If no element is used,
    // the limit stays at the maximum.
    m_vertexLimit = std::numeric_limits<GLsizei>::max();
    m_memoryVertexLimit.reset();
    uint32_t enabled = 0;
    const AttribBindings& attributes = m_program->attributes;
    // The last element is the end marker of the declaration, and is left out.
    for (const D3DVERTEXELEMENT9& element : std::span(elements, count - 1)) {
        // Elements that the program doesn't read are passed over.
        const auto input = attributes.find({element.Usage, element.UsageIndex, 0});
        if (input == attributes.end() || input->location < 0)
            continue;
        if (SetAttribute(input->location, element, baseVertex))
            enabled |= 1u << input->location;
    }
    // Also switches off what an earlier program used, since OpenGL would go on reading those
    // arrays through old pointers. With enabled at binary 101, indices 0 and 2 stay on.
    for (UINT index = 0; index < m_maxAttributes; ++index)
        MacSetVertexAttribArrayEnabled(index, enabled >> index & 1);
    // Reached on success alone, so after a failure the next draw tries again.
    m_vertexArraysDirty = false;
    m_lastBaseVertex = baseVertex;
    return S_OK;
}

bool IDirect3DDevice_Mac::SetAttribute(GLuint location, const D3DVERTEXELEMENT9& element, INT baseVertex) {
    if (element.Stream >= StreamCount || !m_streams[element.Stream].buffer)
        return false;
    const StreamSource& source = m_streams[element.Stream];
    const ElementFormat format = GetFormat(element.Type);
    if (!format.components)
        return false;

    // Offsets into an OpenGL buffer can't be negative, those into its copy in memory can.
    const BufferStorage& storage = source.buffer->GetStorage();
    const int64_t firstVertex = int64_t{source.offset} + element.Offset;
    // With stream offset 0, element offset 12 and stride 32, base vertex 10 gives 332, while -1
    // gives -20 and so needs the copy in memory. 64 bits keep the product from overflowing.
    const int64_t offset = firstVertex + int64_t{source.stride} * baseVertex;
    const bool inOpenGL = storage.GetName() && offset >= 0;
    const auto start = inOpenGL ? 0 : reinterpret_cast<intptr_t>(storage.GetBytes().data());
    // glVertexAttribPointer takes the buffer bound at this moment, so the binding comes first.
    // With 0 bound, the pointer is an address instead of an offset.
    BindArrayBuffer(inOpenGL ? storage.GetName() : 0);
    glVertexAttribPointer(location, format.components, format.type, format.normalized,
                          static_cast<GLsizei>(source.stride), reinterpret_cast<const void*>(start + offset));

    // OpenGL reads a stride of 0 as tightly packed, so the count does too.
    const int64_t stride = source.stride ? source.stride : format.size;
    // The last vertex needs room for this element, not for a whole stride. With 100 bytes, first
    // vertex at 12, size 12 and stride 32, room is 76 and the result 3: elements at 12, 44 and 76.
    // The base vertex isn't counted in.
    const int64_t room = storage.GetSize() - firstVertex - format.size;
    // The test for negative room is needed because division rounds toward zero: -1 / 32 + 1 would
    // give 1.
    const int64_t vertices = room < 0 ? 0 : room / stride + 1;
    m_vertexLimit = std::min(m_vertexLimit, vertices);
    // Stays empty unless some attribute is read from memory.
    if (!inOpenGL)
        m_memoryVertexLimit = std::min(m_memoryVertexLimit.value_or(vertices), vertices);
    return true;
}
