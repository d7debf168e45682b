#pragma once

// Tests against the view volume, whose planes have their normals outward. A body is outside when it lies
// wholly beyond one of the planes.

#include "core/base/List.h"
#include "core/math/Plane.h"

class CZypTriangleBin;
class Gob;
class PartCloth;
class PartEmitter;
class PartTrigger;
class PartTriMesh;

bool SphereOutside(const Vector& centre, float radius, const List<Plane>& planes);
bool PartOutside(PartTriMesh* mesh, const List<Plane>& planes);
bool PartOutside(PartEmitter* emitter, const List<Plane>& planes);
bool PartOutside(PartCloth* cloth, const List<Plane>& planes);
bool PartOutside(PartTrigger* trigger, const List<Plane>& planes);
bool BinOutside(const CZypTriangleBin* bin, const List<Plane>& planes);

enum class ViewVolumeTest { Outside = 0, ConservativelyInside = 1, Inside = 2 };

// An object that was marked earlier in the frame keeps that result.
ViewVolumeTest GobInViewVolume(Gob* object, const List<Plane>& planes);
