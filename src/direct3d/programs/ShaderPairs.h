#pragma once

// Linked programs, found by the shaders that they are made of.

#include <unordered_map>

#include "direct3d/shaders/ProgramBindings.h"
#include "direct3d/shaders/ShaderNeeds.h"

// A name is 0 where a program has no shader of the kind.
struct ShaderPairKey {
    GLuint vertexShader;
    GLuint pixelShader;
};

struct ShaderPairHash {
    size_t operator()(const ShaderPairKey& key) const { return key.vertexShader ^ key.pixelShader; }
};

struct ShaderPairEq {
    bool operator()(const ShaderPairKey& a, const ShaderPairKey& b) const {
        return a.vertexShader == b.vertexShader && a.pixelShader == b.pixelShader;
    }
};

struct ShaderPair {
    GLuint program = 0; // 0 for a pair that doesn't link: it isn't tried again.
    AttribBindings attributes;
    UniformMap uniforms;
    UniformMap specialUniforms;
    VSSamplerMappings samplerMappings;
};

// Shader objects point into the entries, which this kind of map never moves.
using ShaderPairs = std::unordered_map<ShaderPairKey, ShaderPair, ShaderPairHash, ShaderPairEq>;
