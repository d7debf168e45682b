/*
 * Gives OpenGL's numeric names as typed compile-time values, so that they match the parameter
 * types of the functions they are passed to. The API fixes the values, so none may be renumbered.
 * One number can stand for several things: 0 is GL_NONE, GL_NO_ERROR, GL_POINTS and GL_ZERO, and
 * the parameter it is passed for decides the meaning. Because the names are variables and not
 * macros, a system OpenGL header that defines them as macros must not come before this one: its
 * macros would replace the names in these declarations.
 */
#pragma once

// OpenGL's constants: all of OpenGL ES 2.0, and those of extensions, of later versions and of desktop OpenGL
// that this program uses.

#include "platform/opengl/OpenGLTypes.h"

// GLboolean has 8 bits, while status queries such as glGetProgramiv write a GLint, so their
// results need a GLint variable and not a GLboolean.
inline constexpr GLboolean GL_FALSE = 0;
inline constexpr GLboolean GL_TRUE = 1;
// Also a value in its own right, for example to turn off a texture's comparison mode.
inline constexpr GLenum GL_NONE = 0;

// Errors.
inline constexpr GLenum GL_NO_ERROR = 0;
// A call that raises one of these errors is otherwise ignored, and the error stays recorded until
// glGetError reads it. An error found late may thus come from a much earlier call.
inline constexpr GLenum GL_INVALID_ENUM = 0x0500;
inline constexpr GLenum GL_INVALID_VALUE = 0x0501;
inline constexpr GLenum GL_INVALID_OPERATION = 0x0502;
// The exception among the errors: after it the state of OpenGL is undefined, so the failed call
// can't be taken as simply ignored.
inline constexpr GLenum GL_OUT_OF_MEMORY = 0x0505;
inline constexpr GLenum GL_INVALID_FRAMEBUFFER_OPERATION = 0x0506;

// Clearing.
inline constexpr GLbitfield GL_DEPTH_BUFFER_BIT = 0x0100;
// These are separate bits, to be joined for one glClear: depth, stencil and colour together are
// 0x0100 | 0x0400 | 0x4000 = 0x4500. The write masks and the scissor box limit clearing too.
inline constexpr GLbitfield GL_STENCIL_BUFFER_BIT = 0x0400;
inline constexpr GLbitfield GL_COLOR_BUFFER_BIT = 0x4000;

// Primitives.
inline constexpr GLenum GL_POINTS = 0;
inline constexpr GLenum GL_LINES = 1;
inline constexpr GLenum GL_LINE_LOOP = 2;
inline constexpr GLenum GL_LINE_STRIP = 3;
inline constexpr GLenum GL_TRIANGLES = 4;
// After the first two vertices each further one adds a triangle: 4 vertices give 2 triangles as a
// strip or a fan, but as GL_TRIANGLES they give 1 and the last vertex is ignored.
inline constexpr GLenum GL_TRIANGLE_STRIP = 5;
inline constexpr GLenum GL_TRIANGLE_FAN = 6;
// OpenGL ES and the core profile of desktop OpenGL don't draw quads; there a quad has to become
// two triangles.
inline constexpr GLenum GL_QUADS = 7;

// Blending.
inline constexpr GLenum GL_ZERO = 0;
inline constexpr GLenum GL_ONE = 1;
inline constexpr GLenum GL_SRC_COLOR = 0x0300;
inline constexpr GLenum GL_ONE_MINUS_SRC_COLOR = 0x0301;
inline constexpr GLenum GL_SRC_ALPHA = 0x0302;
inline constexpr GLenum GL_ONE_MINUS_SRC_ALPHA = 0x0303;
inline constexpr GLenum GL_DST_ALPHA = 0x0304;
inline constexpr GLenum GL_ONE_MINUS_DST_ALPHA = 0x0305;
inline constexpr GLenum GL_DST_COLOR = 0x0306;
inline constexpr GLenum GL_ONE_MINUS_DST_COLOR = 0x0307;
inline constexpr GLenum GL_SRC_ALPHA_SATURATE = 0x0308;
// The four constant factors take their value from glBlendColor, not from the fragment or the
// framebuffer.
inline constexpr GLenum GL_CONSTANT_COLOR = 0x8001;
inline constexpr GLenum GL_ONE_MINUS_CONSTANT_COLOR = 0x8002;
inline constexpr GLenum GL_CONSTANT_ALPHA = 0x8003;
inline constexpr GLenum GL_ONE_MINUS_CONSTANT_ALPHA = 0x8004;
inline constexpr GLenum GL_FUNC_ADD = 0x8006;
// GL_MIN and GL_MAX compare the unscaled source and destination, so the blend factors have no
// effect with them.
inline constexpr GLenum GL_MIN = 0x8007;
inline constexpr GLenum GL_MAX = 0x8008;
inline constexpr GLenum GL_FUNC_SUBTRACT = 0x800A;
inline constexpr GLenum GL_FUNC_REVERSE_SUBTRACT = 0x800B;
// From here to the end of the group the names are for glGet and aren't factors or equations
// themselves.
inline constexpr GLenum GL_BLEND_COLOR = 0x8005;
inline constexpr GLenum GL_BLEND_EQUATION_RGB = 0x8009;
inline constexpr GLenum GL_BLEND_EQUATION_ALPHA = 0x883D;
inline constexpr GLenum GL_BLEND_DST_RGB = 0x80C8;
inline constexpr GLenum GL_BLEND_SRC_RGB = 0x80C9;
inline constexpr GLenum GL_BLEND_DST_ALPHA = 0x80CA;
inline constexpr GLenum GL_BLEND_SRC_ALPHA = 0x80CB;

// Comparisons.
inline constexpr GLenum GL_NEVER = 0x0200;
// The low three bits say which outcomes pass: 1 for less, 2 for equal, 4 for greater. GL_LEQUAL is
// thus 0x0200 + 1 + 2 = 0x0203, and GL_NOTEQUAL 0x0200 + 1 + 4 = 0x0205. The new value stands on
// the left: GL_LESS passes a fragment whose depth is less than the stored one.
inline constexpr GLenum GL_LESS = 0x0201;
inline constexpr GLenum GL_EQUAL = 0x0202;
inline constexpr GLenum GL_LEQUAL = 0x0203;
inline constexpr GLenum GL_GREATER = 0x0204;
inline constexpr GLenum GL_NOTEQUAL = 0x0205;
inline constexpr GLenum GL_GEQUAL = 0x0206;
inline constexpr GLenum GL_ALWAYS = 0x0207;

// Stencil operations.
inline constexpr GLenum GL_KEEP = 0x1E00;
inline constexpr GLenum GL_REPLACE = 0x1E01;
// GL_INCR and GL_DECR stop at the ends of the range, while the _WRAP forms go round: in 8 bits,
// 255 stays 255 with GL_INCR and becomes 0 with GL_INCR_WRAP.
inline constexpr GLenum GL_INCR = 0x1E02;
inline constexpr GLenum GL_DECR = 0x1E03;
inline constexpr GLenum GL_INVERT = 0x150A;
inline constexpr GLenum GL_INCR_WRAP = 0x8507;
inline constexpr GLenum GL_DECR_WRAP = 0x8508;

// Faces.
inline constexpr GLenum GL_FRONT = 0x0404;
inline constexpr GLenum GL_BACK = 0x0405;
// Not the two faces joined as bits: 0x0404 | 0x0405 is 0x0405, which is just GL_BACK. Both faces
// need this value.
inline constexpr GLenum GL_FRONT_AND_BACK = 0x0408;
// The winding is judged in window coordinates, so a projection that flips the picture also swaps
// front and back.
inline constexpr GLenum GL_CW = 0x0900;
inline constexpr GLenum GL_CCW = 0x0901;
// GL_POINT, GL_LINE and GL_FILL are modes for filling polygons. GL_POINT and GL_LINE aren't the
// primitives GL_POINTS and GL_LINES, and their values differ.
inline constexpr GLenum GL_POINT = 0x1B00;
inline constexpr GLenum GL_LINE = 0x1B01;
inline constexpr GLenum GL_FILL = 0x1B02;

// Capabilities for glEnable.
inline constexpr GLenum GL_CULL_FACE = 0x0B44;
// Fixed-function state, as are the alpha test, the clip planes and the generated texture
// coordinates. OpenGL ES 2.0 doesn't know these capabilities and answers with GL_INVALID_ENUM;
// shaders do such work there.
inline constexpr GLenum GL_LIGHTING = 0x0B50;
inline constexpr GLenum GL_DEPTH_TEST = 0x0B71;
inline constexpr GLenum GL_STENCIL_TEST = 0x0B90;
inline constexpr GLenum GL_ALPHA_TEST = 0x0BC0;
// Unlike the other capabilities of OpenGL ES 2.0, this one is on in a fresh context.
inline constexpr GLenum GL_DITHER = 0x0BD0;
inline constexpr GLenum GL_BLEND = 0x0BE2;
inline constexpr GLenum GL_SCISSOR_TEST = 0x0C11;
inline constexpr GLenum GL_POLYGON_OFFSET_FILL = 0x8037;
inline constexpr GLenum GL_MULTISAMPLE = 0x809D;
inline constexpr GLenum GL_SAMPLE_ALPHA_TO_COVERAGE = 0x809E;
inline constexpr GLenum GL_SAMPLE_COVERAGE = 0x80A0;
inline constexpr GLenum GL_STENCIL_TEST_TWO_SIDE_EXT = 0x8910;
// Further planes follow by addition: plane 2 is 0x3000 + 2 = 0x3002.
inline constexpr GLenum GL_CLIP_PLANE0 = 0x3000;
inline constexpr GLenum GL_TEXTURE_GEN_S = 0x0C60;
inline constexpr GLenum GL_TEXTURE_GEN_T = 0x0C61;
inline constexpr GLenum GL_TEXTURE_GEN_R = 0x0C62;
inline constexpr GLenum GL_TEXTURE_GEN_Q = 0x0C63;

// Parameters of glGet.
inline constexpr GLenum GL_LINE_WIDTH = 0x0B21;
inline constexpr GLenum GL_CULL_FACE_MODE = 0x0B45;
inline constexpr GLenum GL_FRONT_FACE = 0x0B46;
// The number of values a query writes depends on the name, and the caller's array must have room
// for them: two here and for GL_MAX_VIEWPORT_DIMS, four for GL_VIEWPORT, GL_SCISSOR_BOX,
// GL_COLOR_CLEAR_VALUE and GL_COLOR_WRITEMASK.
inline constexpr GLenum GL_DEPTH_RANGE = 0x0B70;
inline constexpr GLenum GL_DEPTH_WRITEMASK = 0x0B72;
inline constexpr GLenum GL_DEPTH_CLEAR_VALUE = 0x0B73;
inline constexpr GLenum GL_DEPTH_FUNC = 0x0B74;
inline constexpr GLenum GL_STENCIL_CLEAR_VALUE = 0x0B91;
inline constexpr GLenum GL_STENCIL_FUNC = 0x0B92;
inline constexpr GLenum GL_STENCIL_VALUE_MASK = 0x0B93;
inline constexpr GLenum GL_STENCIL_FAIL = 0x0B94;
inline constexpr GLenum GL_STENCIL_PASS_DEPTH_FAIL = 0x0B95;
inline constexpr GLenum GL_STENCIL_PASS_DEPTH_PASS = 0x0B96;
inline constexpr GLenum GL_STENCIL_REF = 0x0B97;
inline constexpr GLenum GL_STENCIL_WRITEMASK = 0x0B98;
inline constexpr GLenum GL_VIEWPORT = 0x0BA2;
inline constexpr GLenum GL_SCISSOR_BOX = 0x0C10;
inline constexpr GLenum GL_COLOR_CLEAR_VALUE = 0x0C22;
inline constexpr GLenum GL_COLOR_WRITEMASK = 0x0C23;
inline constexpr GLenum GL_MAX_CLIP_PLANES = 0x0D32;
inline constexpr GLenum GL_MAX_TEXTURE_SIZE = 0x0D33;
inline constexpr GLenum GL_MAX_VIEWPORT_DIMS = 0x0D3A;
inline constexpr GLenum GL_SUBPIXEL_BITS = 0x0D50;
inline constexpr GLenum GL_RED_BITS = 0x0D52;
inline constexpr GLenum GL_GREEN_BITS = 0x0D53;
inline constexpr GLenum GL_BLUE_BITS = 0x0D54;
inline constexpr GLenum GL_ALPHA_BITS = 0x0D55;
inline constexpr GLenum GL_DEPTH_BITS = 0x0D56;
inline constexpr GLenum GL_STENCIL_BITS = 0x0D57;
// GL_VENDOR, GL_RENDERER, GL_VERSION, GL_EXTENSIONS and GL_SHADING_LANGUAGE_VERSION are names for
// glGetString, not for glGetIntegerv.
inline constexpr GLenum GL_VENDOR = 0x1F00;
inline constexpr GLenum GL_RENDERER = 0x1F01;
inline constexpr GLenum GL_VERSION = 0x1F02;
inline constexpr GLenum GL_EXTENSIONS = 0x1F03;
// Core profiles list the extensions one by one, with this as the count, and refuse GL_EXTENSIONS
// in glGetString.
inline constexpr GLenum GL_NUM_EXTENSIONS = 0x821D;
inline constexpr GLenum GL_SHADING_LANGUAGE_VERSION = 0x8B8C;
// The texture bindings belong to the active unit, so glActiveTexture has to select a unit before
// its binding is read.
inline constexpr GLenum GL_TEXTURE_BINDING_2D = 0x8069;
inline constexpr GLenum GL_TEXTURE_BINDING_CUBE_MAP = 0x8514;
// Gives the unit as an enum and not as an index: with unit 2 active the result is 0x84C2, which
// can go straight back to glActiveTexture.
inline constexpr GLenum GL_ACTIVE_TEXTURE = 0x84E0;
inline constexpr GLenum GL_MAX_CUBE_MAP_TEXTURE_SIZE = 0x851C;
inline constexpr GLenum GL_MAX_TEXTURE_MAX_ANISOTROPY_EXT = 0x84FF;
inline constexpr GLenum GL_VERTEX_ARRAY_BINDING = 0x85B5;
inline constexpr GLenum GL_ARRAY_BUFFER_BINDING = 0x8894;
// This binding is part of the vertex array object, whereas GL_ARRAY_BUFFER_BINDING belongs to the
// context. Binding another vertex array changes the first and leaves the second.
inline constexpr GLenum GL_ELEMENT_ARRAY_BUFFER_BINDING = 0x8895;
inline constexpr GLenum GL_MAX_VERTEX_ATTRIBS = 0x8869;
inline constexpr GLenum GL_MAX_TEXTURE_IMAGE_UNITS = 0x8872;
inline constexpr GLenum GL_MAX_VERTEX_TEXTURE_IMAGE_UNITS = 0x8B4C;
inline constexpr GLenum GL_MAX_COMBINED_TEXTURE_IMAGE_UNITS = 0x8B4D;
inline constexpr GLenum GL_CURRENT_PROGRAM = 0x8B8D;
inline constexpr GLenum GL_FRAMEBUFFER_BINDING = 0x8CA6;
inline constexpr GLenum GL_RENDERBUFFER_BINDING = 0x8CA7;
inline constexpr GLenum GL_MAX_RENDERBUFFER_SIZE = 0x84E8;
// The limits in vectors count groups of four components, so 256 vectors hold 1024 floats, or 64
// matrices of 4 by 4.
inline constexpr GLenum GL_MAX_VERTEX_UNIFORM_VECTORS = 0x8DFB;
inline constexpr GLenum GL_MAX_VARYING_VECTORS = 0x8DFC;
inline constexpr GLenum GL_MAX_FRAGMENT_UNIFORM_VECTORS = 0x8DFD;
inline constexpr GLenum GL_MAX_VERTEX_OUTPUT_COMPONENTS = 0x9122;
// With the format below it names a pair that glReadPixels accepts besides GL_RGBA with
// GL_UNSIGNED_BYTE. The pair depends on the bound framebuffer.
inline constexpr GLenum GL_IMPLEMENTATION_COLOR_READ_TYPE = 0x8B9A;
inline constexpr GLenum GL_IMPLEMENTATION_COLOR_READ_FORMAT = 0x8B9B;

// Hints.
inline constexpr GLenum GL_DONT_CARE = 0x1100;
inline constexpr GLenum GL_FASTEST = 0x1101;
inline constexpr GLenum GL_NICEST = 0x1102;
inline constexpr GLenum GL_GENERATE_MIPMAP_HINT = 0x8192;
inline constexpr GLenum GL_MULTISAMPLE_FILTER_HINT_NV = 0x8534;

// Types of data.
inline constexpr GLenum GL_BYTE = 0x1400;
inline constexpr GLenum GL_UNSIGNED_BYTE = 0x1401;
inline constexpr GLenum GL_SHORT = 0x1402;
inline constexpr GLenum GL_UNSIGNED_SHORT = 0x1403;
inline constexpr GLenum GL_INT = 0x1404;
inline constexpr GLenum GL_UNSIGNED_INT = 0x1405;
inline constexpr GLenum GL_FLOAT = 0x1406;
inline constexpr GLenum GL_HALF_FLOAT = 0x140B;
// Signed numbers with 16 bits after the point: 0x00018000 is 1.5.
inline constexpr GLenum GL_FIXED = 0x140C;
// Means the same data as GL_HALF_FLOAT under another number. OpenGL ES 2.0 with the OES extension
// takes this one, desktop OpenGL the other, so they can't be exchanged.
inline constexpr GLenum GL_HALF_FLOAT_OES = 0x8D61;
// In the packed types the first component has the highest bits: opaque red as GL_RGBA is 0xF00F
// here, 0xF801 in 5_5_5_1, and red as GL_RGB is 0xF800 in 5_6_5.
inline constexpr GLenum GL_UNSIGNED_SHORT_4_4_4_4 = 0x8033;
inline constexpr GLenum GL_UNSIGNED_SHORT_5_5_5_1 = 0x8034;
inline constexpr GLenum GL_UNSIGNED_SHORT_5_6_5 = 0x8363;
// The _REV types put the first component in the lowest bits. With GL_BGRA, 8_8_8_8_REV holds a
// pixel as 0xAARRGGBB, which lies in a little-endian memory as the bytes B, G, R, A.
inline constexpr GLenum GL_UNSIGNED_SHORT_4_4_4_4_REV = 0x8365;
inline constexpr GLenum GL_UNSIGNED_SHORT_1_5_5_5_REV = 0x8366;
inline constexpr GLenum GL_UNSIGNED_INT_8_8_8_8_REV = 0x8367;
// Depth fills the upper 24 bits and stencil the lower 8: 0xFFFFFF01 is the greatest depth with
// stencil 1.
inline constexpr GLenum GL_UNSIGNED_INT_24_8 = 0x84FA;

// Formats of pixels.
inline constexpr GLenum GL_DEPTH_COMPONENT = 0x1902;
inline constexpr GLenum GL_RED = 0x1903;
inline constexpr GLenum GL_GREEN = 0x1904;
inline constexpr GLenum GL_BLUE = 0x1905;
inline constexpr GLenum GL_ALPHA = 0x1906;
inline constexpr GLenum GL_RGB = 0x1907;
inline constexpr GLenum GL_RGBA = 0x1908;
// Sampling gives the one value as red, green and blue, with alpha 1. GL_RED gives green and blue
// as 0, so replacing this format by it needs a swizzle or another shader.
inline constexpr GLenum GL_LUMINANCE = 0x1909;
inline constexpr GLenum GL_LUMINANCE_ALPHA = 0x190A;
inline constexpr GLenum GL_BGR = 0x80E0;
inline constexpr GLenum GL_BGRA = 0x80E1;
inline constexpr GLenum GL_RG = 0x8227;
inline constexpr GLenum GL_DEPTH_STENCIL = 0x84F9;

// Formats of storage.
inline constexpr GLenum GL_ALPHA8 = 0x803C;
inline constexpr GLenum GL_LUMINANCE8 = 0x8040;
inline constexpr GLenum GL_LUMINANCE16 = 0x8042;
inline constexpr GLenum GL_LUMINANCE4_ALPHA4 = 0x8043;
inline constexpr GLenum GL_LUMINANCE8_ALPHA8 = 0x8045;
inline constexpr GLenum GL_RGB5 = 0x8050;
inline constexpr GLenum GL_RGB8 = 0x8051;
inline constexpr GLenum GL_RGBA4 = 0x8056;
inline constexpr GLenum GL_RGB5_A1 = 0x8057;
inline constexpr GLenum GL_RGBA8 = 0x8058;
inline constexpr GLenum GL_RGBA16 = 0x805B;
inline constexpr GLenum GL_RGB565 = 0x8D62;
inline constexpr GLenum GL_R8 = 0x8229;
inline constexpr GLenum GL_R16 = 0x822A;
inline constexpr GLenum GL_RG8 = 0x822B;
inline constexpr GLenum GL_R16F = 0x822D;
inline constexpr GLenum GL_R32F = 0x822E;
inline constexpr GLenum GL_RGBA32F = 0x8814;
inline constexpr GLenum GL_RGBA16F = 0x881A;
inline constexpr GLenum GL_DEPTH_COMPONENT16 = 0x81A5;
inline constexpr GLenum GL_DEPTH_COMPONENT24 = 0x81A6;
inline constexpr GLenum GL_DEPTH_COMPONENT32 = 0x81A7;
inline constexpr GLenum GL_DEPTH24_STENCIL8 = 0x88F0;
inline constexpr GLenum GL_DEPTH32F_STENCIL8 = 0x8CAD;
inline constexpr GLenum GL_STENCIL_INDEX8 = 0x8D48;
// In the sRGB formats the colour is converted to linear when sampled; alpha is stored linear and
// stays as it is.
inline constexpr GLenum GL_SRGB = 0x8C40;
inline constexpr GLenum GL_SRGB8 = 0x8C41;
inline constexpr GLenum GL_SRGB_ALPHA = 0x8C42;
inline constexpr GLenum GL_SRGB8_ALPHA8 = 0x8C43;
inline constexpr GLenum GL_SLUMINANCE_ALPHA = 0x8C44;
inline constexpr GLenum GL_SLUMINANCE8_ALPHA8 = 0x8C45;
inline constexpr GLenum GL_SLUMINANCE = 0x8C46;
inline constexpr GLenum GL_SLUMINANCE8 = 0x8C47;
// DXT1 takes 8 bytes for each block of 4 by 4 pixels, DXT3 and DXT5 take 16. Sizes round up to
// whole blocks: 256 by 256 in DXT1 is 64 * 64 * 8 = 32768 bytes, and a level of 1 by 1 still takes
// 8.
inline constexpr GLenum GL_COMPRESSED_RGB_S3TC_DXT1_EXT = 0x83F0;
inline constexpr GLenum GL_COMPRESSED_RGBA_S3TC_DXT1_EXT = 0x83F1;
inline constexpr GLenum GL_COMPRESSED_RGBA_S3TC_DXT3_EXT = 0x83F2;
inline constexpr GLenum GL_COMPRESSED_RGBA_S3TC_DXT5_EXT = 0x83F3;
inline constexpr GLenum GL_COMPRESSED_SRGB_S3TC_DXT1_EXT = 0x8C4C;
inline constexpr GLenum GL_COMPRESSED_SRGB_ALPHA_S3TC_DXT1_EXT = 0x8C4D;
inline constexpr GLenum GL_COMPRESSED_SRGB_ALPHA_S3TC_DXT3_EXT = 0x8C4E;
inline constexpr GLenum GL_COMPRESSED_SRGB_ALPHA_S3TC_DXT5_EXT = 0x8C4F;

// Textures.
inline constexpr GLenum GL_TEXTURE_1D = 0x0DE0;
inline constexpr GLenum GL_TEXTURE_2D = 0x0DE1;
inline constexpr GLenum GL_TEXTURE_3D = 0x806F;
// Rectangle textures are addressed in pixels instead of 0 to 1, and have no mipmaps and no
// repeating. The _ARB name has the same value.
inline constexpr GLenum GL_TEXTURE_RECTANGLE = 0x84F5;
inline constexpr GLenum GL_TEXTURE_RECTANGLE_ARB = 0x84F5;
inline constexpr GLenum GL_TEXTURE_CUBE_MAP = 0x8513;
// The six faces are consecutive, so a face can be reached by its index: 0x8515 + 3 = 0x8518 is
// negative Y. Images are uploaded to a face, but binding takes GL_TEXTURE_CUBE_MAP.
inline constexpr GLenum GL_TEXTURE_CUBE_MAP_POSITIVE_X = 0x8515;
inline constexpr GLenum GL_TEXTURE_CUBE_MAP_NEGATIVE_X = 0x8516;
inline constexpr GLenum GL_TEXTURE_CUBE_MAP_POSITIVE_Y = 0x8517;
inline constexpr GLenum GL_TEXTURE_CUBE_MAP_NEGATIVE_Y = 0x8518;
inline constexpr GLenum GL_TEXTURE_CUBE_MAP_POSITIVE_Z = 0x8519;
inline constexpr GLenum GL_TEXTURE_CUBE_MAP_NEGATIVE_Z = 0x851A;
// Selects the matrix of texture coordinates, next to GL_MODELVIEW and GL_PROJECTION, and is also
// the type reported for a framebuffer attachment that is a texture. It is no target for binding.
inline constexpr GLenum GL_TEXTURE = 0x1702;
// Units are consecutive, so GL_TEXTURE0 + unit works beyond the names given here. A sampler
// uniform takes the bare index instead, 2 and not 0x84C2.
inline constexpr GLenum GL_TEXTURE0 = 0x84C0;
inline constexpr GLenum GL_TEXTURE1 = 0x84C1;
inline constexpr GLenum GL_TEXTURE2 = 0x84C2;
inline constexpr GLenum GL_TEXTURE3 = 0x84C3;
inline constexpr GLenum GL_TEXTURE_BORDER_COLOR = 0x1004;
// Magnification takes GL_NEAREST or GL_LINEAR; the mipmap filters are valid for minification
// alone.
inline constexpr GLenum GL_TEXTURE_MAG_FILTER = 0x2800;
inline constexpr GLenum GL_TEXTURE_MIN_FILTER = 0x2801;
inline constexpr GLenum GL_TEXTURE_WRAP_S = 0x2802;
inline constexpr GLenum GL_TEXTURE_WRAP_T = 0x2803;
inline constexpr GLenum GL_TEXTURE_WRAP_R = 0x8072;
inline constexpr GLenum GL_TEXTURE_MIN_LOD = 0x813A;
inline constexpr GLenum GL_TEXTURE_MAX_LOD = 0x813B;
inline constexpr GLenum GL_TEXTURE_BASE_LEVEL = 0x813C;
// The levels up to this one must exist for a mipmap filter to work. Lowering it lets a texture
// with a shorter chain count as complete.
inline constexpr GLenum GL_TEXTURE_MAX_LEVEL = 0x813D;
inline constexpr GLenum GL_TEXTURE_MAX_ANISOTROPY_EXT = 0x84FE;
// The target of glTexEnv under which GL_TEXTURE_LOD_BIAS is set for a whole unit.
inline constexpr GLenum GL_TEXTURE_FILTER_CONTROL = 0x8500;
inline constexpr GLenum GL_TEXTURE_LOD_BIAS = 0x8501;
inline constexpr GLenum GL_DEPTH_TEXTURE_MODE = 0x884B;
inline constexpr GLenum GL_TEXTURE_COMPARE_MODE = 0x884C;
inline constexpr GLenum GL_TEXTURE_COMPARE_FUNC = 0x884D;
inline constexpr GLenum GL_COMPARE_REF_TO_TEXTURE = 0x884E;
inline constexpr GLenum GL_TEXTURE_SWIZZLE_R = 0x8E42;
inline constexpr GLenum GL_TEXTURE_SWIZZLE_G = 0x8E43;
inline constexpr GLenum GL_TEXTURE_SWIZZLE_B = 0x8E44;
inline constexpr GLenum GL_TEXTURE_SWIZZLE_A = 0x8E45;
inline constexpr GLenum GL_TEXTURE_SWIZZLE_RGBA = 0x8E46;
// Chooses between the two values below whether an sRGB texture is converted when sampled, without
// uploading it again.
inline constexpr GLenum GL_TEXTURE_SRGB_DECODE_EXT = 0x8A48;
inline constexpr GLenum GL_DECODE_EXT = 0x8A49;
inline constexpr GLenum GL_SKIP_DECODE_EXT = 0x8A4A;
inline constexpr GLenum GL_NEAREST = 0x2600;
inline constexpr GLenum GL_LINEAR = 0x2601;
// The first word is the filter within a level, the last the choice between levels.
// GL_LINEAR_MIPMAP_NEAREST thus smooths within one level, and GL_LINEAR_MIPMAP_LINEAR also blends
// two levels. A texture without its mipmaps is incomplete with any of these four.
inline constexpr GLenum GL_NEAREST_MIPMAP_NEAREST = 0x2700;
inline constexpr GLenum GL_LINEAR_MIPMAP_NEAREST = 0x2701;
inline constexpr GLenum GL_NEAREST_MIPMAP_LINEAR = 0x2702;
inline constexpr GLenum GL_LINEAR_MIPMAP_LINEAR = 0x2703;
inline constexpr GLenum GL_REPEAT = 0x2901;
inline constexpr GLenum GL_CLAMP_TO_BORDER = 0x812D;
// In plain OpenGL ES 2.0, textures whose sides aren't powers of two need this wrapping in both
// directions and a filter without mipmaps.
inline constexpr GLenum GL_CLAMP_TO_EDGE = 0x812F;
inline constexpr GLenum GL_MIRRORED_REPEAT = 0x8370;
inline constexpr GLenum GL_MIRROR_CLAMP_EXT = 0x8743;

// Transfers of pixels.
inline constexpr GLenum GL_UNPACK_ROW_LENGTH = 0x0CF2;
// Each row starts at a multiple of this, which is 4 at first: a row of 3 RGB pixels has 9 bytes
// and is read as 12. Tightly packed rows of that kind need 1.
inline constexpr GLenum GL_UNPACK_ALIGNMENT = 0x0CF5;
inline constexpr GLenum GL_PACK_ROW_LENGTH = 0x0D02;
inline constexpr GLenum GL_PACK_ALIGNMENT = 0x0D05;
// Lets OpenGL use the caller's memory instead of a copy, so the memory must outlive the texture's
// use of it.
inline constexpr GLenum GL_UNPACK_CLIENT_STORAGE_APPLE = 0x85B2;

// Buffers.
inline constexpr GLenum GL_ARRAY_BUFFER = 0x8892;
inline constexpr GLenum GL_ELEMENT_ARRAY_BUFFER = 0x8893;
inline constexpr GLenum GL_UNIFORM_BUFFER = 0x8A11;
// Belongs to a different extension from GL_UNIFORM_BUFFER and has another value, so one can't
// replace the other.
inline constexpr GLenum GL_UNIFORM_BUFFER_EXT = 0x8DEE;
inline constexpr GLenum GL_READ_ONLY = 0x88B8;
inline constexpr GLenum GL_WRITE_ONLY = 0x88B9;
inline constexpr GLenum GL_READ_WRITE = 0x88BA;
inline constexpr GLenum GL_STREAM_DRAW = 0x88E0;
inline constexpr GLenum GL_STATIC_DRAW = 0x88E4;
inline constexpr GLenum GL_STATIC_COPY = 0x88E6;
inline constexpr GLenum GL_DYNAMIC_DRAW = 0x88E8;
// Both _APPLE parameters are on at first. Turned off, this one lets mapping go ahead without
// waiting for drawing, and the caller has to keep clear of data in use; the next one leaves
// flushing the changed ranges to the caller.
inline constexpr GLenum GL_BUFFER_SERIALIZED_MODIFY_APPLE = 0x8A12;
inline constexpr GLenum GL_BUFFER_FLUSHING_UNMAP_APPLE = 0x8A13;

// Framebuffers.
inline constexpr GLenum GL_FRAMEBUFFER = 0x8D40;
inline constexpr GLenum GL_RENDERBUFFER = 0x8D41;
inline constexpr GLenum GL_READ_FRAMEBUFFER_APPLE = 0x8CA8;
inline constexpr GLenum GL_DRAW_FRAMEBUFFER_APPLE = 0x8CA9;
// Equal to GL_FRAMEBUFFER_BINDING: where reading and drawing have separate framebuffers, the plain
// query reports the one for drawing.
inline constexpr GLenum GL_DRAW_FRAMEBUFFER_BINDING_APPLE = 0x8CA6;
inline constexpr GLenum GL_COLOR_ATTACHMENT0 = 0x8CE0;
inline constexpr GLenum GL_DEPTH_ATTACHMENT = 0x8D00;
inline constexpr GLenum GL_STENCIL_ATTACHMENT = 0x8D20;
inline constexpr GLenum GL_FRAMEBUFFER_UNDEFINED = 0x8219;
// The one status that permits drawing. A result of 0 from glCheckFramebufferStatus is an error of
// the call itself, so compare with this value and not with zero.
inline constexpr GLenum GL_FRAMEBUFFER_COMPLETE = 0x8CD5;
inline constexpr GLenum GL_FRAMEBUFFER_INCOMPLETE_ATTACHMENT = 0x8CD6;
inline constexpr GLenum GL_FRAMEBUFFER_INCOMPLETE_MISSING_ATTACHMENT = 0x8CD7;
inline constexpr GLenum GL_FRAMEBUFFER_INCOMPLETE_DIMENSIONS = 0x8CD9;
inline constexpr GLenum GL_FRAMEBUFFER_UNSUPPORTED = 0x8CDD;
// Ask for the type first: it tells whether the name below is that of a texture or a renderbuffer,
// and GL_NONE means that nothing is attached.
inline constexpr GLenum GL_FRAMEBUFFER_ATTACHMENT_OBJECT_TYPE = 0x8CD0;
inline constexpr GLenum GL_FRAMEBUFFER_ATTACHMENT_OBJECT_NAME = 0x8CD1;
inline constexpr GLenum GL_FRAMEBUFFER_ATTACHMENT_TEXTURE_LEVEL = 0x8CD2;
inline constexpr GLenum GL_FRAMEBUFFER_ATTACHMENT_TEXTURE_CUBE_MAP_FACE = 0x8CD3;
inline constexpr GLenum GL_RENDERBUFFER_WIDTH = 0x8D42;
inline constexpr GLenum GL_RENDERBUFFER_HEIGHT = 0x8D43;
inline constexpr GLenum GL_RENDERBUFFER_INTERNAL_FORMAT = 0x8D44;

// Shaders and programs.
inline constexpr GLenum GL_FRAGMENT_SHADER = 0x8B30;
inline constexpr GLenum GL_VERTEX_SHADER = 0x8B31;
inline constexpr GLenum GL_SHADER_TYPE = 0x8B4F;
// True once deletion was asked for, though the shader or program lives on while it is attached or
// in use.
inline constexpr GLenum GL_DELETE_STATUS = 0x8B80;
inline constexpr GLenum GL_COMPILE_STATUS = 0x8B81;
inline constexpr GLenum GL_LINK_STATUS = 0x8B82;
inline constexpr GLenum GL_VALIDATE_STATUS = 0x8B83;
// The length includes the terminating zero, and is 0 when there is no log.
inline constexpr GLenum GL_INFO_LOG_LENGTH = 0x8B84;
inline constexpr GLenum GL_ATTACHED_SHADERS = 0x8B85;
inline constexpr GLenum GL_ACTIVE_UNIFORMS = 0x8B86;
inline constexpr GLenum GL_SHADER_SOURCE_LENGTH = 0x8B88;
inline constexpr GLenum GL_ACTIVE_ATTRIBUTES = 0x8B89;
inline constexpr GLenum GL_VERTEX_ATTRIB_ARRAY_ENABLED = 0x8622;
inline constexpr GLenum GL_VERTEX_ATTRIB_ARRAY_SIZE = 0x8623;
// A stride of 0 is reported as it was set and means tightly packed: three floats then lie 12 bytes
// apart.
inline constexpr GLenum GL_VERTEX_ATTRIB_ARRAY_STRIDE = 0x8624;
inline constexpr GLenum GL_VERTEX_ATTRIB_ARRAY_TYPE = 0x8625;
// Read with glGetVertexAttribPointerv, unlike its neighbours. For an attribute that reads from a
// buffer the pointer is an offset in bytes.
inline constexpr GLenum GL_VERTEX_ATTRIB_ARRAY_POINTER = 0x8645;
inline constexpr GLenum GL_VERTEX_ATTRIB_ARRAY_NORMALIZED = 0x886A;
inline constexpr GLenum GL_VERTEX_ATTRIB_ARRAY_BUFFER_BINDING = 0x889F;
inline constexpr GLenum GL_VERTEX_PROGRAM_ARB = 0x8620;
inline constexpr GLenum GL_FRAGMENT_PROGRAM_ARB = 0x8804;
inline constexpr GLenum GL_PROGRAM_FORMAT_ASCII_ARB = 0x8875;
inline constexpr GLenum GL_PROGRAM_BINDING_ARB = 0x8677;
// Is -1 after a program text has loaded well, since 0 is a valid position of an error.
inline constexpr GLenum GL_PROGRAM_ERROR_POSITION_ARB = 0x864B;
inline constexpr GLenum GL_PROGRAM_ERROR_STRING_ARB = 0x8874;

// Queries and debug output.
inline constexpr GLenum GL_QUERY_RESULT = 0x8866;
inline constexpr GLenum GL_QUERY_RESULT_AVAILABLE = 0x8867;
inline constexpr GLenum GL_SAMPLES_PASSED = 0x8914;
inline constexpr GLenum GL_ANY_SAMPLES_PASSED = 0x8C2F;
inline constexpr GLenum GL_DEBUG_SOURCE_API = 0x8246;
inline constexpr GLenum GL_DEBUG_TYPE_ERROR = 0x824C;
inline constexpr GLenum GL_DEBUG_SEVERITY_HIGH = 0x9146;

// Fixed-function matrices, lights and materials.
inline constexpr GLenum GL_MODELVIEW = 0x1700;
inline constexpr GLenum GL_PROJECTION = 0x1701;
// Lights are numbered by addition, so light 3 is 0x4003. The value equals GL_COLOR_BUFFER_BIT, but
// the two go to different functions.
inline constexpr GLenum GL_LIGHT0 = 0x4000;
inline constexpr GLenum GL_AMBIENT = 0x1200;
inline constexpr GLenum GL_DIFFUSE = 0x1201;
inline constexpr GLenum GL_SPECULAR = 0x1202;
// The position is transformed by the modelview matrix current at the call, so the matrix has to be
// set first. A fourth component of 0 makes it a direction.
inline constexpr GLenum GL_POSITION = 0x1203;
inline constexpr GLenum GL_SPOT_DIRECTION = 0x1204;
inline constexpr GLenum GL_SPOT_EXPONENT = 0x1205;
// An angle from 0 to 90 degrees, or 180 for a light that shines all round.
inline constexpr GLenum GL_SPOT_CUTOFF = 0x1206;
// The light is divided by constant + linear * d + quadratic * d * d: with 1, 0 and 0.25 at
// distance 2 that is 2, so half the light arrives.
inline constexpr GLenum GL_CONSTANT_ATTENUATION = 0x1207;
inline constexpr GLenum GL_LINEAR_ATTENUATION = 0x1208;
inline constexpr GLenum GL_QUADRATIC_ATTENUATION = 0x1209;
inline constexpr GLenum GL_EMISSION = 0x1600;
inline constexpr GLenum GL_SHININESS = 0x1601;
inline constexpr GLenum GL_VERTEX_ARRAY = 0x8074;
inline constexpr GLenum GL_TEXTURE_COORD_ARRAY = 0x8078;
inline constexpr GLenum GL_TEXTURE_ENV = 0x2300;
