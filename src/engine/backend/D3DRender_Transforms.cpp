// The matrix stacks, and the constants through which they reach the vertex programs.

#include "engine/backend/D3DRender.h"

#include "direct3d/Held.h"
#include "direct3d/d3dx9.h"
#include "engine/shading/VertexPrograms.h"

using namespace Zyphra;

namespace {

// A register holds four floats, so a 4x4 matrix fills four of them.
constexpr UINT RegistersPerMatrix = 4;

// The stack that may be moved, turned and scaled, if the current one may.
ID3DXMatrixStack* MovableStack() {
    // With the projection current this is null, so moving, turning and scaling silently do
    // nothing. A projection is only replaced as a whole, through LoadProjection.
    return D3DRender::cm_dwCurrentTransformState == TransformProjection ? nullptr
                                                                        : D3DRender::CurrentMatrixStack();
}

void MultiplyPose(const Vector& position, const Quaternion& orientation) {
    if (ID3DXMatrixStack* stack = MovableStack()) {
        D3DXMATRIX pose;
        MakeMatrix4x4(pose, position, orientation);
        // The local form multiplies from the left, so the newest pose acts on a vertex before
        // those already on the stack.
        stack->MultMatrixLocal(&pose);
    }
}

// Device and stack are set together, as the shader constants are computed from the stack. Without
// a device neither changes.
void LoadProjection(const D3DXMATRIX& projection) {
    if (!D3DRender::cm_lpd3dDevice)
        return;
    D3DRender::cm_lpd3dDevice->SetTransform(D3DTS_PROJECTION, &projection);
    D3DRender::cm_pProjectionStack->LoadMatrix(&projection);
}

// One matrix serves every stage that has a texture; stages without one keep their former
// transform. GetTexture adds a reference, hence the holder.
void SendTextureTransform(IDirect3DDevice9& device) {
    for (DWORD stage = 0; stage < D3DRender::TextureStageCount; stage++) {
        Held<IDirect3DBaseTexture9> texture;
        device.GetTexture(stage, Into(texture));
        if (texture)
            device.SetTransform(static_cast<D3DTRANSFORMSTATETYPE>(D3DTS_TEXTURE0 + stage),
                                D3DRender::cm_pTextureStack->GetTop());
    }
}

D3DXMATRIX WorldView() {
    D3DXMATRIX product;
    // Vectors are rows here, so the world matrix stands on the left and acts first.
    D3DXMatrixMultiply(&product, D3DRender::cm_pWorldStack->GetTop(), D3DRender::cm_pViewStack->GetTop());
    return product;
}

// Transposed, so that each coordinate of a result is the dot product with one register.
void SetMatrixConstant(UINT firstRegister, const D3DXMATRIX& matrix) {
    D3DXMATRIX transposed;
    // A shift by 5 along x sits in the fourth row. Transposed, it is the last component of the
    // first register, and the dot product with (x, y, z, 1) gives x + 5.
    D3DXMatrixTranspose(&transposed, &matrix);
    D3DRender::cm_lpd3dDevice->SetVertexShaderConstantF(firstRegister, transposed, RegistersPerMatrix);
}

} // namespace

ID3DXMatrixStack* D3DRender::CurrentMatrixStack() {
    switch (cm_dwCurrentTransformState) {
    case TransformProjection:
        return cm_pProjectionStack;
    case TransformView:
        return cm_pViewStack;
    case TransformWorld:
        return cm_pWorldStack;
    case TransformTexture:
        return cm_pTextureStack;
    default:
        return nullptr;
    }
}

// The depth is counted over all stacks together, so a push and its pop must happen under the same
// transform state.
void D3DRender::PushCurrentMatrix() {
    depthInMatrixStack++;
    if (ID3DXMatrixStack* stack = CurrentMatrixStack())
        stack->Push();
}

void D3DRender::PopCurrentMatrix() {
    depthInMatrixStack--;
    if (ID3DXMatrixStack* stack = CurrentMatrixStack())
        stack->Pop();
    // The projection goes to the device as soon as it is loaded, so the restored one has to be
    // sent again. The other stacks wait for SetTransform.
    if (cm_dwCurrentTransformState == TransformProjection)
        SetTransform(TransformProjection);
}

void D3DRender::LoadIdentity() {
    ID3DXMatrixStack* stack = CurrentMatrixStack();
    if (!stack)
        return;
    stack->LoadIdentity();
    // A fresh view starts with the viewport factors instead of a pure identity. Scale works on the
    // current stack, which is the view here.
    if (cm_dwCurrentTransformState == TransformView)
        Scale(cm_fViewPortXShift, cm_fViewPortYShift, 1);
}

void D3DRender::Transform(const Vector& position, const Quaternion& orientation) {
    counttrans++;
    MultiplyPose(position, orientation);
}

void D3DRender::Translate(const Vector& offset) {
    if (ID3DXMatrixStack* stack = MovableStack())
        stack->TranslateLocal(offset.x, offset.y, offset.z);
}

void D3DRender::Rotate(const Vector& axis, float angle) {
    MultiplyPose({}, Quaternion(normalize(axis), angle));
}

void D3DRender::Scale(float x, float y, float z) {
    if (ID3DXMatrixStack* stack = MovableStack(); stack && (x != 1 || y != 1 || z != 1))
        stack->ScaleLocal(x, y, z);
}

// The angle is vertical and in degrees: 90 becomes pi/2. The D3DX function returns the matrix it
// was given, so the result can be dereferenced directly.
void D3DRender::SetPerspectiveTransform(double fov, double aspect, double nearest, double farthest) {
    D3DXMATRIX projection;
    LoadProjection(*D3DXMatrixPerspectiveFovRH(&projection, DegToRad(fov), aspect, nearest, farthest));
}

void D3DRender::SetOrthoTransform(double left, double right, double bottom, double top, double nearest,
                                  double farthest) {
    D3DXMATRIX projection;
    LoadProjection(*D3DXMatrixOrthoOffCenterRH(&projection, left, right, bottom, top, nearest, farthest));
}

// Undoes the camera's pose. The translation is multiplied last and therefore acts first: with the
// camera at x = 10, a point at x = 12 moves to 2 before it is turned. The view stays the current
// state afterwards, and the device gets it only through SetTransform.
void D3DRender::SetViewTransform(const Vector& position, const Quaternion& orientation) {
    cm_dwCurrentTransformState = TransformView;
    LoadIdentity();
    MultiplyPose({}, -orientation);
    Translate(-position);
}

// Sends the top of the stack that the mode names, whichever stack is current.
void D3DRender::SetTransform(ZyphraTransStates mode) {
    if (!cm_lpd3dDevice)
        return;
    switch (mode) {
    case TransformProjection:
        cm_lpd3dDevice->SetTransform(D3DTS_PROJECTION, cm_pProjectionStack->GetTop());
        break;
    case TransformView:
        cm_lpd3dDevice->SetTransform(D3DTS_VIEW, cm_pViewStack->GetTop());
        break;
    case TransformWorld:
        cm_lpd3dDevice->SetTransform(D3DTS_WORLD, cm_pWorldStack->GetTop());
        break;
    case TransformTexture:
        SendTextureTransform(*cm_lpd3dDevice);
        break;
    }
}

// Reads the stacks and not the device, so it must be called again after they change. It needs a
// device.
void D3DRender::SetUpMatrixConstantsForShaders() {
    const D3DXMATRIX worldView = WorldView();
    D3DXMATRIX toClipSpace;
    D3DXMatrixMultiply(&toClipSpace, &worldView, cm_pProjectionStack->GetTop());
    SetMatrixConstant(VertexRegister::ClipTransform, toClipSpace);
    SetMatrixConstant(VertexRegister::ModelView, worldView);
}

// Fills four registers from the given one; without an inverse they keep their former values.
void D3DRender::SetInverseModelviewMatrix(int firstRegister) {
    const D3DXMATRIX worldView = WorldView();
    D3DXMATRIX inverse;
    // What is scaled to nothing has no inverse, and shows no pixel either.
    if (D3DXMatrixInverse(&inverse, nullptr, &worldView))
        SetMatrixConstant(firstRegister, inverse);
}
