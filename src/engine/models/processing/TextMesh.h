#pragma once

// The lists of a mesh that is read from model text, from its first line until it has been built.

struct MdlNodeTriMesh_PostProcess {};
