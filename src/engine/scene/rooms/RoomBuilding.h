#pragma once

// Turns a room's model into its content: free-standing parts in world placement, grass, and objects for the
// pieces that animate or refer to other models.

#include "core/math/Vector.h"

class CZypRoom;
class PartTriMesh;
class Scene;

// The room has its model and no content yet. Its objects join the scene.
void BuildRoomContent(CZypRoom& room, Scene& scene);

// Stores the box in the world of a mesh that has no parent. Without vertices the box is inside out.
void ComputePartBBox(PartTriMesh* mesh);

// Gives the textures a place in the order in which static meshes are drawn.
void RegisterStaticMaterials(PartTriMesh* mesh);
void RegisterStaticMaterials(CZypRoom* room);

// Each component to the nearest multiple of the step.
Vector Round(const Vector& v, float step);
