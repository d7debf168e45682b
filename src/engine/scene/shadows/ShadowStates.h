#pragma once

// The steps that the scene's three ways of drawing shadows share.

class PartLight;

// How far a light's shadows reach.
float ShadowReach(const PartLight& light);

// Fills the stencil buffer with the back end's clear value, and leaves all its bits writable.
void ClearStencilBuffer();

// Sets the constants and states with which volumes go into the stencil buffer and stay out of the picture. A
// beaming mesh changes them, so each object needs them anew. The volumes move away from the light by `offset`.
void BeginShadowVolumes(const PartLight& light, float offset);

// From now on only pixels inside a volume are drawn, blended and without a depth test.
void BeginDarkening(int stencilBits);
