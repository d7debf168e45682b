#pragma once

// Models with every kind of node, for sources that deal with many of them.

#include "engine/models/Controllers.h"
#include "engine/models/MdlNodeEmitter.h"
#include "engine/models/MdlNodeKinds.h"
#include "engine/models/MdlNodeMeshKinds.h"
#include "engine/models/Model.h"
