#pragma once

// Meshes whose texture coordinates move by a fixed step in every frame, however long it is.
//
// The coordinates belong to the model, so a mesh that several objects share scrolls once in a frame of the
// current scene.

class Part;

void ProceduralAnimateHierarchy(Part* root, float dt);
