/*
 * Keeps a stack of GUI viewports, each with an opacity, and sets the device states and matrices
 * that GUI drawing needs. Setting up a viewport pushes an entry placed relative to the current
 * one, and closing it pops that entry. CurrentViewport and Opacity read the stack for the code
 * that draws strings and quads; while it is empty, at index -1, the device's own viewport stands
 * in. Starting a layer pushes the projection matrix, so each start needs its stop. The render
 * viewport remembers a single old rectangle, so its setup and close can't be nested.
 */
#include "engine/gui/ZypGUI.h"

#include "engine/FrameGlobals.h"
#include "engine/backend/D3DRender.h"
#include "engine/shading/VertexPrograms.h"

using namespace Zyphra;

std::array<ZypGUIViewport, ZypGUIGlobals::StackSize> ZypGUIGlobals::cm_nViewportStack;

namespace {

D3DVIEWPORT9 DeviceViewport() {
    D3DVIEWPORT9 viewport{};
    D3DRender::cm_lpd3dDevice->GetViewport(&viewport);
    return viewport;
}

// The same formula converts both ways. On a screen 480 high, a top of 100 with a height of 200
// gives 180, and 180 gives 100 again.
int DistanceFromBottom(int top, int height) {
    return g_nScreenHeight - top - height;
}

ZypGUIViewport MakeEntry(int x, int y, int width, int height, bool testsDepth) {
    return {static_cast<int16_t>(x), static_cast<int16_t>(y), static_cast<int16_t>(width),
            static_cast<int16_t>(height), testsDepth};
}

// The mode stays current afterwards, and callers rely on that.
void ResetMatrix(ZyphraTransStates mode) {
    D3DRender::cm_dwCurrentTransformState = mode;
    D3DRender::LoadIdentity();
}

// The corners are fractions of the current viewport, so its entry must be on the stack before this
// is called. The colour sits in the vertices, which is why the colour argument below is 0.
void FillViewport(const Vector& color, float alpha) {
    const uint32_t packed = PackRoundedColor(color, alpha);
    const RenderVertexVTC quad[] = {{{0, 0, 0}, packed, 0, 0},
                                    {{1, 0, 0}, packed, 0, 0},
                                    {{1, 1, 0}, packed, 0, 0},
                                    {{0, 1, 0}, packed, 0, 0}};
    D3DRender::DrawGuiElement(true, quad, std::size(quad), nullptr, nullptr, 0, nullptr);
}

// Without rectangles, Clear works on the whole viewport of the device, not on the GUI's box. The
// flags leave out the colour target, so the picture stays and the colour passed here has no
// effect.
void ClearDepthAndStencil() {
    const auto& [red, green, blue, alpha] = D3DRender::cm_pfClearColor;
    D3DRender::cm_lpd3dDevice->Clear(0, nullptr, D3DCLEAR_ZBUFFER | D3DCLEAR_STENCIL,
                                     PackColor(red, green, blue, alpha), 1, D3DRender::cm_dwClearStencil);
}

// The device gets the part of the rectangle that is on the screen, and the view matrix starts afresh.
void SetRenderViewport(int x, int y, int width, int height) {
    // An x of -20 with a width of 100 gives 0 to 80. A rectangle wholly off the screen ends up
    // with a size of 0, because the far edge is never less than the near one; a negative size
    // would wrap round in the unsigned fields.
    const int left = std::max(x, 0), right = std::max(left, std::min(x + width, g_nScreenWidth));
    const int top = std::max(y, 0), bottom = std::max(top, std::min(y + height, g_nScreenHeight));
    const D3DVIEWPORT9 viewport{DWORD(left), DWORD(top), DWORD(right - left), DWORD(bottom - top), 0, 1};
    D3DRender::cm_lpd3dDevice->SetViewport(&viewport);
    ResetMatrix(TransformView);
}

} // namespace

ZypGUIViewport ZypGUIGlobals::CurrentViewport() {
    if (cm_nCurrentViewport >= 0)
        return cm_nViewportStack[cm_nCurrentViewport];
    const D3DVIEWPORT9 device = DeviceViewport();
    return MakeEntry(device.X, device.Y, device.Width, device.Height, false);
}

// Opacities multiply down the stack, so a viewport of 0.5 inside another of 0.5 draws at 0.25. An
// empty stack gives 1.
float ZypGUIGlobals::Opacity() {
    float product = 1;
    for (int entry = 0; entry <= cm_nCurrentViewport; entry++)
        product *= cm_fViewportAlpha[entry];
    return product;
}

void ZypGUIPerFrameSetup() {
    const D3DVIEWPORT9 device = DeviceViewport();
    ZypGUIGlobals::cm_nViewportStack[0] =
        MakeEntry(device.X, DistanceFromBottom(device.Y, device.Height), device.Width, device.Height, false);
    // With no viewport open the index is -1, so the opacity of entry 0 is the one that is reset.
    ZypGUIGlobals::cm_fViewportAlpha[std::max<int>(ZypGUIGlobals::cm_nCurrentViewport, 0)] = 1;
    VertexProgram::EnableCache(false);
    VertexProgram::EnableNullShader();
}

void ZypGUIStartLayer() {
    D3DRender::cm_dwCurrentTransformState = TransformProjection;
    D3DRender::PushCurrentMatrix();
    // This makes the GUI's coordinates fractions from 0 to 1 across the viewport.
    D3DRender::SetOrthoTransform(0, 1, 0, 1, -1, 1);
    // The world matrix comes last so that it stays current for the drawing that follows. Neither
    // matrix is pushed, so what they held before is lost.
    for (const ZyphraTransStates mode : {TransformView, TransformWorld}) {
        ResetMatrix(mode);
        D3DRender::SetTransform(mode);
    }
    ZypGUIRestoreSettings();
}

void ZypGUIStopLayer() {
    // Popping works on the current mode, so the projection must be chosen first. The world is then
    // made current again.
    D3DRender::cm_dwCurrentTransformState = TransformProjection;
    D3DRender::PopCurrentMatrix();
    D3DRender::cm_dwCurrentTransformState = TransformWorld;
    D3DRender::Enable(EnableLighting);
    D3DRender::Enable(EnableDepthTest);
}

void ZypGUIRestoreSettings() {
    D3DRender::Disable(EnableLighting);
    D3DRender::Disable(EnableDepthTest);
    D3DRender::Enable(EnableBlend);
    D3DRender::SetBlendMode(BlendSrcAlpha, BlendInvSrcAlpha);
}

// A size under 1 or a full stack returns 0 and pushes nothing. The caller must not close the
// viewport then, since that would pop the entry of an outer one.
int ZypGUISetupViewport(int x, int y, int width, int height, const Vector& color, bool clearDepth,
                        float alpha) {
    if (width < 1 || height < 1 || ZypGUIGlobals::cm_nCurrentViewport + 1 >= ZypGUIGlobals::StackSize)
        return 0;
    // The parent has to be read before the index moves on to the new entry.
    const ZypGUIViewport parent = ZypGUIGlobals::CurrentViewport();
    const int entry = ++ZypGUIGlobals::cm_nCurrentViewport;
    // Places are scaled and then added to the parent's corner. With a scale of 2 and a parent at
    // 50, an x of 10 becomes 70 and a width of 100 becomes 200. The box isn't cut to fit the
    // parent.
    ZypGUIGlobals::cm_nViewportStack[entry] =
        MakeEntry(static_cast<int16_t>(FloatToInt(x * g_ScrXScale)) + parent.x,
                  static_cast<int16_t>(FloatToInt(y * g_ScrYScale)) + parent.y,
                  RoundToInt(width * g_ScrXScale), RoundToInt(height * g_ScrYScale), clearDepth);
    ZypGUIGlobals::cm_fViewportAlpha[entry] = alpha;

    if (color != NoGuiColor)
        FillViewport(color, alpha);
    if (clearDepth) {
        ClearDepthAndStencil();
        D3DRender::Enable(EnableDepthTest);
    }
    return 1;
}

void ZypGUICloseViewport() {
    if (ZypGUIGlobals::cm_nCurrentViewport >= 0)
        ZypGUIGlobals::cm_nCurrentViewport--;
    // The depth test goes back to what the viewport below asked for. When none is left, the
    // device's entry turns it off.
    D3DRender::Enable(EnableDepthTest, ZypGUIGlobals::CurrentViewport().testsDepth);
}

int ZypGUISetupRenderViewport() {
    const ZypGUIViewport box = ZypGUIGlobals::CurrentViewport();
    // A box that only touches an edge of the screen passes, and the device then gets an empty
    // viewport. When this returns 0, no old rectangle has been saved.
    if (box.x + box.width < 0 || box.y + box.height < 0 || box.x > g_nScreenWidth || box.y > g_nScreenHeight)
        return 0;
    const D3DVIEWPORT9 device = DeviceViewport();
    g_bGUIRenderViewportSet = true;
    g_rgnGUIRenderOldViewport = {int32_t(device.X), DistanceFromBottom(device.Y, device.Height),
                                 int32_t(device.Width), int32_t(device.Height)};
    SetRenderViewport(box.x, box.y, box.width, box.height);
    return 1;
}

void ZypGUICloseRenderViewport() {
    g_bGUIRenderViewportSet = false;
    const auto [x, fromBottom, width, height] = g_rgnGUIRenderOldViewport;
    // The saved distance from the bottom becomes a top again. The view matrix is reset here too,
    // not restored.
    SetRenderViewport(x, g_nScreenHeight - fromBottom - height, width, height);
}

float GetFontUnstretchWidth() {
    // Widths are multiplied by this before the horizontal scale, so that letters keep their shape.
    // With scales of 2 across and 1.5 down it is 0.75, and a width of 10 becomes 15 on the screen,
    // just as a height of 10 does.
    return g_ScrYScale / g_ScrXScale;
}
