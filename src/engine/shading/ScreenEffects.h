#pragma once

// The single effects of D3DRender::FrameBufferModifications, which sets the states and matrices for them.
//
// Each takes a copy of the frame and draws over the current render target. Afterwards no texture and no pixel
// shader is bound.

struct IDirect3DTexture9;

// Blends the frame with the result of the frames before.
void RenderAccumulationBlur(IDirect3DTexture9* frame, IDirect3DTexture9* accumulated);
// Sends each channel through its brighten curve, and advances a fade between curves by DeltaT.
void RenderOverlayOverbrighten(IDirect3DTexture9* frame);
// The bloom: what is brighter than the thresholds is blurred and added.
void RenderOverlayConvolution(IDirect3DTexture9* frame);
// Blends the frame with a copy that is shifted a little.
void RenderDepthOfField(IDirect3DTexture9* frame);
void RenderSaturationAdjustment(IDirect3DTexture9* frame);

// Both draw the source over all of the destination. The size is that of the source.
void RenderFrameToTexture(IDirect3DTexture9* source, IDirect3DTexture9* destination);
void RenderOverlayHelper(IDirect3DTexture9* destination, IDirect3DTexture9* source, int width, int height);
