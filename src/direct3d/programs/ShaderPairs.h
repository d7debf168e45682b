#pragma once

// Linked programs, found by the shaders that they are made of.

#include <unordered_map>
#include <vector>

#include "direct3d/shaders/ProgramBindings.h"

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

// A uniform that takes its value from one or more constant registers in a row.
struct ConstantUniform {
    D3DXREGISTER_SET kind;
    bool pixelShader; // Whose registers they are.
    UINT firstRegister;
    std::vector<GLint> locations; // Of each register that the program reads.
};

struct ShaderPair {
    GLuint program = 0; // 0 for a pair that doesn't link: it isn't tried again.
    AttribBindings attributes;
    std::vector<ConstantUniform> constants;
    std::vector<UniformMapping> specialUniforms;
    uint64_t uploadTime = 0; // The program has all constants that didn't change after this.
};

// The device points into the entries, which this kind of map never moves.
using ShaderPairs = std::unordered_map<ShaderPairKey, ShaderPair, ShaderPairHash, ShaderPairEq>;
