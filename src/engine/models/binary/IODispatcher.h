#pragma once

// Reads the pair of files of a model: the .mdl with its records and the .mdx with its vertices.
//
// The model comes back registered, with its supermodel, materials and buffer pools, and holds on to neither
// file. A damaged model leaves nothing behind but one line in the log. Everybody but the registry asks
// FindModel instead. Main thread only.

#include <cstddef>
#include <cstdint>
#include <cstdio>
#include <optional>
#include <span>

class Model;

// Requests to read a model by name, whatever came of them.
inline int32_t g_nModelsRead = 0;

class IODispatcher {
public:
    static IODispatcher& GetRef();
    // The renderer calls it when it shuts down. It deletes the models that nobody holds.
    static void Clean();

    // Null for a missing or damaged model, and for model text, which the game doesn't load.
    Model* ReadSync(const char* name);
    // Closes the files. Any of them may be null.
    Model* ReadSync(FILE* modelFile, FILE* vertexFile, FILE* materialFile);

private:
    using Bytes = std::span<const std::byte>;

    Model* Read(Bytes mdl, std::optional<Bytes> mdx, const char* name);
};
