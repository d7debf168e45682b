/*
 * Keeps a list of timed posts and draws them, like single lines, on a grid of character cells.
 * ZypPostString stores a line with the current default colours and removes the posts that it
 * touches. ZypRenderStrings then sets up matrices and render states, and Post blends the colour,
 * prints the line and ages it. The colour reaches the font through g_cSavedCol, and g_nFontNum is
 * the font's index among the loaded ones.
 */
#include "engine/text/ConsoleText.h"

#include "engine/FrameGlobals.h"
#include "engine/backend/D3DRender.h"
#include "engine/backend/RenderSystem.h"
#include "engine/objects/PartDrawing.h"
#include "engine/text/FCString.h"
#include "engine/text/objects/StringGob.h"

#include <cstdio>
#include <cstring>

using namespace Zyphra;

namespace {

constexpr int CellWidth = 10, CellHeight = 14;
constexpr DWORD NarrowestViewport = 300, LowestViewport = 100;
constexpr size_t LongestPost = 1023;
constexpr ConsoleColor White{1, 1, 1, 1};

// This object is never drawn. It keeps the font loaded from ZypInitFont to ZypFreeFont.
StringGob* g_pStringObj = nullptr;
int32_t g_nFontNum = 0;

// The start and the end colour of new posts.
ConsoleColor g_cDefCol = White;
ConsoleColor g_cDefCol2 = White;

bool MayBeShown(std::string_view text) {
    return g_bEnableZypPostString ||
           (RenderSystem::r_settings.m_bShowFPS && (text.starts_with("Mou") || text.starts_with("FPS")));
}

// A row of -1 on 34 rows becomes 33, the last; one that is still outside goes to the nearest edge.
int RowOnGrid(int row, int rows) {
    return std::clamp(row < 0 ? row + rows : row, 0, rows - 1);
}

// A line is kept whole where it fits: with 64 columns and a length of 10 the last start is 54,
// which column -1 gives and to which column 60 is pulled back. A line longer than the grid starts
// at 0.
int ColumnOnGrid(int column, int columns, int length) {
    const int lastStart = columns - length;
    return std::max(std::min(column < 0 ? int64_t{column} + lastStart + 1 : column, int64_t{lastStart}),
                    int64_t{0});
}

// The columns are compared as they were given, also the negative ones.
bool Touch(const PostedString& a, const PostedString& b) {
    const auto beginsIn = [](const PostedString& post, const PostedString& other) {
        // The end counts too, so a post at column 0 with 5 characters touches one at 5, but not
        // one at 6. The 64-bit sum can't overflow.
        return post.m_column >= other.m_column && post.m_column <= int64_t{other.m_column} + other.m_length;
    };
    return a.m_row == b.m_row && (beginsIn(a, b) || beginsIn(b, a));
}

void DeletePost(int index) {
    posts[index].reset();
    posts.DelIndex(index);
}

} // namespace

// --- The font.

int ZypInitFont() {
    constexpr int OneLine = 1;
    ZypFreeFont();
    g_pStringObj = new StringGob(OneLine);
    return g_nFontNum = g_pStringObj->SetFont("fnt_console");
}

void ZypFreeFont() {
    delete std::exchange(g_pStringObj, nullptr);
}

bool IsConsoleFontLoaded() {
    return g_pStringObj != nullptr;
}

// --- Printing.

void PrintStringScreenPos_UseCacheFont(const char* text, int x, int y) {
    if (text && *text && g_nFontNum < CZypFont::s_LoadedFontList.count)
        CZypFont::s_LoadedFontList[g_nFontNum]->TextOutA(text, std::strlen(text), x, y);
}

void ZypPrintString(const char* text, int column, int row) {
    if (!MayBeShown(text))
        return;
    D3DVIEWPORT9 viewport{};
    D3DRender::cm_lpd3dDevice->GetViewport(&viewport);
    // The smallest viewport that passes has 30 columns and 7 rows, so neither division below is by
    // zero.
    if (viewport.Width < NarrowestViewport || viewport.Height < LowestViewport)
        return;
    const int columns = viewport.Width / CellWidth, rows = viewport.Height / CellHeight;

    D3DRender::Disable(EnableLighting);
    if (!IsConsoleFontLoaded())
        ZypInitFont();
    PrintStringScreenPos_UseCacheFont(
        text, g_nScreenWidth / columns * ColumnOnGrid(column, columns, std::strlen(text)),
        g_nScreenHeight / rows * RowOnGrid(row, rows));
    D3DRender::Enable(EnableLighting);
}

// --- Posts.

int SetConsoleFontColor(const char* text) {
    ConsoleColor &start = g_cDefCol, &end = g_cDefCol2;
    // Numbers that aren't read stay 1: "1 0 0" gives opaque red for start and end. An empty text
    // gives -1 and leaves both white.
    start = end = White;
    const int count = std::sscanf(text, "%f %f %f %f %f %f %f %f", &start[0], &start[1], &start[2], &start[3],
                                  &end[0], &end[1], &end[2], &end[3]);
    if (count <= std::ssize(start))
        end = start;
    return count;
}

PostedString* ZypPostString(const char* text, int column, int row, float seconds) {
    auto post = std::make_unique<PostedString>();
    post->m_text = std::string_view(text).substr(0, LongestPost);
    post->m_length = std::strlen(text);
    post->m_secondsLeft = post->m_totalSeconds = seconds;
    post->m_startColor = g_cDefCol;
    post->m_endColor = g_cDefCol2;
    post->m_column = column;
    post->m_row = row;

    // Runs from the end, so a deletion doesn't disturb the indexes still to come. The new post is
    // added afterwards and can't meet itself.
    for (int i = posts.count - 1; i >= 0; i--)
        if (Touch(*posts[i], *post))
            DeletePost(i);
    posts.Add(std::move(post));
    return posts[posts.count - 1].get();
}

void PostedString::Post() {
    const bool expires = m_totalSeconds > 0;
    // With 4 seconds in all and 3 left the fade is 0.25, so three quarters of the start colour
    // remain. A post without a time keeps its start colour.
    const float fade = expires ? (m_totalSeconds - m_secondsLeft) / m_totalSeconds : 0;
    ConsoleColor color;
    for (size_t channel = 0; channel < color.size(); channel++)
        color[channel] = m_startColor[channel] * (1 - fade) + m_endColor[channel] * fade;

    D3DRender::SetColorv(color.data());
    const ConsoleColor outer = std::exchange(g_cSavedCol, color);
    ZypPrintString(m_text.c_str(), m_column, m_row);
    g_cSavedCol = outer;

    // Ages after drawing, and deletes last, since nothing of this object may be touched once it is
    // gone.
    m_secondsLeft -= DeltaT;
    if (expires && m_secondsLeft < 0)
        DeletePost(std::ranges::find(posts, this, &std::unique_ptr<PostedString>::get) - posts.begin());
}

void ZypRenderStrings() {
    // Posts don't age while the HUD is hidden.
    if (!g_wqkShowHud)
        return;
    D3DRender::cm_dwCurrentTransformState = TransformProjection;
    D3DRender::PushCurrentMatrix();
    D3DRender::SetOrthoTransform(0, 1, 0, 1, -1, 1);
    D3DRender::cm_dwCurrentTransformState = TransformWorld;
    D3DRender::LoadIdentity();

    // Every line that is drawn saves the states too, over those that are saved here.
    CFCStringBase::SetRenderStates(D3DRender::cm_lpd3dDevice, 1);
    const auto statesOfFrame = CFCStringBase::ms_adwSavedState;
    // From the newest down, because a post may delete itself.
    for (int i = posts.count - 1; i >= 0; i--)
        posts[i]->Post();
    CFCStringBase::ms_adwSavedState = statesOfFrame;
    CFCStringBase::RestoreRenderStates(D3DRender::cm_lpd3dDevice);

    countreset();
    // The world matrix is the current one by now, so the projection is selected again for its pop.
    D3DRender::cm_dwCurrentTransformState = TransformProjection;
    D3DRender::PopCurrentMatrix();
}

void ZypStringsFree() {
    posts = {};
}
