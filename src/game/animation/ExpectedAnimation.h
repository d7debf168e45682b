#pragma once

class CZypObject;

// PlayAnimation for an animation that a table names, so that a model which lacks it is reported. Elsewhere
// the game plays an animation to find out whether the model has it.
bool PlayExpectedAnimation(CZypObject& model, const char* name, float speed, int flags, float start,
                           float transition);
