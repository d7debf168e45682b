#pragma once

// Text in the game's TrueType font, drawn straight on the framebuffer: subtitles and the labels of touch
// controls.

namespace PLX {

// Draws white text into a box, broken into lines at blanks and centred between top and bottom. Text that
// needs more room or more lines is drawn smaller, and not at all when even that doesn't help.
//
// The box is given in pixels by its left edge, its top edge counted down from a height of viewHeight, and its
// size. Coordinates are those of the framebuffer, not of the viewport, which only cuts off what lies outside.
// The text is in UTF-8, or else in the Windows-1252 code page. `centre` centres each line by itself. Needs
// the current OpenGL context and leaves its state as it was.
void PLX_GLDrawTextWrapped(const char* text, bool utf8, int fontSize, int viewWidth, int viewHeight, int x,
                           int y, int maxWidth, int maxHeight, int maxLines, bool centre);

// The size at which that text is drawn into such a box; 0 when it isn't drawn.
int PLX_GLGetWrappedTextSize(const char* text, bool utf8, int fontSize, int maxWidth, int maxHeight,
                             int maxLines);

// While one lives, text is drawn only into these rows of the framebuffer. The top is counted as above.
class TextRows {
public:
    TextRows(int viewWidth, int viewHeight, int top, int height);
    ~TextRows();
    TextRows(const TextRows&) = delete;
    TextRows& operator=(const TextRows&) = delete;

private:
    bool m_wasClipping;
    int m_formerBox[4];
};

} // namespace PLX
