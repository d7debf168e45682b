#pragma once

// One model with every kind of node, told twice: to the kit and as model text. Its numbers all differ, so
// that a field that is read in another's place shows.

#include "kit/formats/Model.h"

kit::Model EveryKindModel();

// The nodes below the root, and the animation "act".
extern const char* const EveryKindNodes;
extern const char* const EveryKindAnimation;
