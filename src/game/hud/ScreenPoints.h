#pragma once

// Where points of the world are on the GUI's screen, as the campaign's camera sees them.

#include "core/math/Vector.h"

#include <optional>

class CGameObject;

// In GUI units; z means nothing. Nothing for a point behind the camera, or without a camera.
std::optional<Vector> ProjectToGui(const Vector& point);
// Whether a part of a room stands between the camera and this point of the object. Nothing hides an object
// without a model.
bool IsHiddenFromCamera(CGameObject& object, const Vector& point);
