/*
 * Lays out text in a box and draws it with OpenGL. Both wrapping functions decode the text into
 * whole characters and let FitIntoBox try ever smaller sizes, so the size that is reported and the
 * size that is drawn come from the same search. A drawer that belongs to the current context keeps
 * one font and its glyph pictures for each size, with a single atlas for all of them. Drawing
 * first saves the GL state, then sets up blending, places the lines from top to bottom and ends
 * with a flush. TextRows works apart from this, through the scissor box alone.
 */
#include "platform/opengl/TextDrawing.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <map>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include <SDL_video.h>

#include "platform/app/Sdl.h"
#include "platform/app/Strings.h"
#include "platform/opengl/GlyphAtlas.h"
#include "platform/opengl/OpenGLES.h"
#include "platform/opengl/SavedState.h"
#include "platform/opengl/TextFont.h"
#include "platform/text/Encodings.h"

namespace PLX {
namespace {

constexpr const char* GameFont = "font/subtitles.otf";
constexpr const char* SystemFont = "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf";

constexpr int SmallestSize = 4;
constexpr int LargestSize = 127;
// Rounding the pen to quarters limits a character to four pictures in each size, shifted by 0,
// 0.25, 0.5 or 0.75 of a pixel.
constexpr float StepsPerPixel = 4;

// The game's font, or else the system's.
const PLX_Data& FontFile() {
    // Read once and kept, because the fonts of all sizes work directly on these bytes.
    static const PLX_Data file = [] {
        PLX_Data file;
        for (const std::string& path : {PLX_FindAsset(GameFont), std::string(SystemFont)}) {
            // Reading the file isn't enough: a trial font shows whether FreeType can open it.
            if (file.ReadFile(path.c_str(), false) && TextFont(file, SmallestSize).IsUsable())
                return file;
            fprintf(stderr, "There is no font %s.\n", path.empty() ? GameFont : path.c_str());
        }
        return file;
    }();
    return file;
}

std::u32string Decode(const char* text, bool utf8) {
    std::wstring wide;
    StrCopy<wchar_t, char>(wide, text, {utf8 ? StrEnc::Utf8 : StrEnc::Cp1252, StrEnc::Wide});
    // wchar_t has 32 bits on Linux, so each element is a whole character and can be copied as it
    // is.
    std::u32string characters(wide.begin(), wide.end());
    if (!utf8) // Texts in this code page were written for a font without dashes.
        std::ranges::replace_if(
            characters, [](char32_t c) { return c == U'–' || c == U'—'; }, U'-');
    return characters;
}

using Lines = std::vector<std::u32string_view>;

// Blanks at the end of a line take no room.
std::u32string_view WithoutEnd(std::u32string_view line) {
    // When there are only blanks the search gives npos, and npos + 1 wraps to 0, which makes the
    // line empty.
    return line.substr(0, line.find_last_not_of(U" \n") + 1);
}

// Breaks the text at line feeds, at blanks and after Chinese punctuation so that no line is too wide. Nothing
// when a word alone is.
std::optional<Lines> BreakLines(std::u32string_view text, float maxWidth, TextFont& font) {
    constexpr std::u32string_view Breaks = U" \n。，？！";
    Lines lines;
    size_t start = 0; // of the line
    size_t next = 0;  // The text up to here fits.
    while (next < text.size()) {
        // The piece includes the break that ends it. In "ab cd" the first piece ends at 3, after
        // the blank; then no break is found, the minimum picks the last index, 4, and the end
        // becomes 5.
        const size_t end = std::min(text.find_first_of(Breaks, next), text.size() - 1) + 1;
        const auto line = WithoutEnd(text.substr(start, end - start));
        if (font.GetWidth(line) > maxWidth) {
            // No piece has been accepted for this line yet, so this one is too wide by itself.
            if (next == start)
                return std::nullopt;
            lines.push_back(WithoutEnd(text.substr(start, next - start)));
            // `next` stays where it is, so the same piece is measured again as the start of the
            // new line.
            start = next;
            continue;
        }
        next = end;
        // A line feed ends the line even if there is room left. Two in a row give an empty line,
        // which counts towards the height and the number of lines.
        if (text[end - 1] == U'\n') {
            lines.push_back(line);
            start = next;
        }
    }
    if (start < text.size())
        lines.push_back(WithoutEnd(text.substr(start)));
    return lines;
}

// Everything that one OpenGL context has for text.
class TextDrawer {
public:
    // Starts afresh when the context is another one: the old textures went with theirs.
    static TextDrawer& ForCurrentContext() {
        static std::optional<TextDrawer> drawer;
        static void* context = nullptr;
        static unsigned count = 0;
        // A new context may get the address of a destroyed one, so the pointer alone doesn't prove
        // that it's the same; the count is compared as well.
        if (!drawer || context != SDL_GL_GetCurrentContext() || count != SDL::GetGlContextCount()) {
            drawer.emplace();
            context = SDL_GL_GetCurrentContext();
            count = SDL::GetGlContextCount();
        }
        return *drawer;
    }

    TextFont& GetFont(int size) { return GetSize(size).font; }

    // Pictures stand on whole pixels. What the pen is off by is drawn into them, or else the gaps within a word
    // would differ by a pixel.
    void Draw(std::u32string_view line, int size, float x, float y) {
        Size& sized = GetSize(size);
        for (size_t i = 0; i < line.size(); ++i) {
            // With x at 10.3 the pen goes to 10.25, which is column 10 and a shift of 0.25. With
            // 10.9 it goes to 11, without a shift.
            const float pen = std::round(x * StepsPerPixel) / StepsPerPixel;
            const float column = std::floor(pen);
            const Glyph& glyph = GetGlyph(sized, line[i], pen - column);
            m_atlas.Draw(glyph.place, column + glyph.left, std::floor(y + glyph.top));
            // x itself is never rounded, so the rounding errors of the single characters don't add
            // up along the line.
            x += sized.font.GetAdvance(line[i], i + 1 < line.size() ? line[i + 1] : 0);
        }
    }

    void Flush() { m_atlas.Flush(); }

private:
    struct Glyph {
        GlyphAtlas::Place place;
        float left;
        float top;
    };

    struct Size {
        TextFont font;
        // Quarters are exact as floats, so equal shifts find the same entry.
        std::map<std::pair<char32_t, float>, Glyph> glyphs; // by character and part of a pixel
    };

    // A map doesn't move its entries, so references to a size stay valid while others are added.
    Size& GetSize(int size) {
        const auto found = m_sizes.find(size);
        return found != m_sizes.end()
                   ? found->second
                   : m_sizes.emplace(size, Size{TextFont(FontFile(), size), {}}).first->second;
    }

    const Glyph& GetGlyph(Size& size, char32_t character, float shift) {
        const auto [found, isNew] = size.glyphs.try_emplace({character, shift});
        if (isNew) {
            // The bitmap points into the font's own buffer, which the next picture overwrites, so
            // it has to reach the atlas right away.
            const auto bitmap = size.font.Draw(character, shift);
            found->second = {m_atlas.Add(bitmap.pixels, bitmap.width, bitmap.height),
                             static_cast<float>(bitmap.left), static_cast<float>(bitmap.top)};
        }
        return found->second;
    }

    GlyphAtlas m_atlas;
    std::map<int, Size> m_sizes;
};

void PrepareBlending() {
    for (const GLenum test : {GL_CULL_FACE, GL_DEPTH_TEST, GL_STENCIL_TEST})
        glDisable(test);
    glEnable(GL_BLEND);
    glBlendEquation(GL_FUNC_ADD);
    glBlendFunc(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA);
}

// The lines are views into the text that was fitted, which has to outlive them.
struct FittedText {
    int size = 0; // 0 when no size is small enough
    Lines lines;
};

FittedText FitIntoBox(std::u32string_view text, int fontSize, int maxWidth, int maxHeight, int maxLines,
                      TextDrawer& drawer) {
    // Each line takes as many pixels in height as the size. With a fontSize of 20 and a maxHeight
    // of 40, three lines need 60 and are refused; 18 is tried next, where two lines need 36 and
    // fit.
    for (int size = std::min(fontSize, LargestSize); size >= SmallestSize; size -= 2) {
        const auto lines = BreakLines(text, static_cast<float>(maxWidth), drawer.GetFont(size));
        const int count = lines ? static_cast<int>(lines->size()) : 0;
        if (lines && count <= maxLines && count * size <= maxHeight)
            return {size, *lines};
    }
    return {};
}

} // namespace

int PLX_GLGetWrappedTextSize(const char* text, bool utf8, int fontSize, int maxWidth, int maxHeight,
                             int maxLines) {
    TextDrawer& drawer = TextDrawer::ForCurrentContext();
    return FitIntoBox(Decode(text, utf8), fontSize, maxWidth, maxHeight, maxLines, drawer).size;
}

void PLX_GLDrawTextWrapped(const char* text, bool utf8, int fontSize, int viewWidth, int viewHeight, int x,
                           int y, int maxWidth, int maxHeight, int maxLines, bool centre) {
    const std::u32string characters = Decode(text, utf8);
    const auto width = static_cast<float>(maxWidth);
    TextDrawer& drawer = TextDrawer::ForCurrentContext();
    const auto [size, lines] = FitIntoBox(characters, fontSize, maxWidth, maxHeight, maxLines, drawer);
    // True for empty text as well as for text that fits at no size; neither gets as far as
    // changing the GL state.
    if (lines.empty())
        return;

    const SavedState state;
    PrepareBlending();
    // OpenGL counts rows from the bottom. With a viewHeight of 600, y at 100 and a maxHeight of
    // 80, the middle of the box is at 460.
    const int middle = viewHeight - y - maxHeight / 2;
    // Two lines of size 20 around 460 fill the rows from 480 down to 440. The first baseline is
    // 460 - 20 + 4 + 20 = 464, four pixels above the lower edge of its line, and the second is
    // 444.
    float baseline = static_cast<float>(middle - size + 4) + static_cast<float>(lines.size() * size) * 0.5F;
    for (const auto& line : lines) {
        const float indent = centre ? (width - drawer.GetFont(size).GetWidth(line)) * 0.5F : 0;
        drawer.Draw(line, size, static_cast<float>(x) + indent, baseline);
        baseline -= static_cast<float>(size);
    }
    drawer.Flush();
}

TextRows::TextRows(int viewWidth, int viewHeight, int top, int height)
    : m_wasClipping(glIsEnabled(GL_SCISSOR_TEST)) {
    glGetIntegerv(GL_SCISSOR_BOX, m_formerBox);
    glEnable(GL_SCISSOR_TEST);
    // The scissor box wants its lower edge: a top of 100 and a height of 50 in a view of 600 give
    // 450.
    glScissor(0, viewHeight - top - height, viewWidth, height);
}

// An inner object replaces the rows of an outer one instead of narrowing them, and gives them back
// here. The box is restored even if clipping was off, as it's a state of its own.
TextRows::~TextRows() {
    const auto [x, y, width, height] = m_formerBox;
    glScissor(x, y, width, height);
    if (!m_wasClipping)
        glDisable(GL_SCISSOR_TEST);
}

} // namespace PLX
