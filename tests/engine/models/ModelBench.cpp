/*
 * Turns bytes and model text into what the tests work on: an open file, or a model whose text went
 * line by line through the tree's own field parser and was then post-processed.
 */
#include "engine/models/ModelBench.h"

#include "engine/models/processing/PostProcess.h"
#include "engine/models/text/ModelText.h"
#include "engine/resources/ZypResources.h"

FILE* OpenBytes(std::span<const std::byte> bytes) {
    // One byte more leaves room for the zero that fmemopen puts after the data, and keeps the size
    // above 0 when there are no bytes.
    FILE* file = fmemopen(nullptr, bytes.size() + 1, "w+");
    if (!bytes.empty())
        std::fwrite(bytes.data(), 1, bytes.size(), file);
    std::rewind(file);
    return file;
}

void ReadText(MaxTree& tree, std::string_view text) {
    const ScopedResource resource(ZypResOpenText(text));
    while (const char* next = ZypResGetNextLine()) {
        std::string line = SkipBlanks(next);
        tree.m_parseField(&tree, line.data());
    }
}

std::unique_ptr<Model> ModelFromText(const std::string& name, const std::string& nodes) {
    auto model = std::make_unique<Model>(name);
    ReadText(*model, "node dummy " + name + "\nparent NULL\nendnode\n" + nodes);
    PostProcessModel(model.get());
    return model;
}

testing::AssertionResult Near(const Vector& expected, const Vector& actual, float tolerance) {
    if (magnitude(expected - actual) <= tolerance)
        return testing::AssertionSuccess();
    return testing::AssertionFailure() << "it is " << actual.x << ' ' << actual.y << ' ' << actual.z;
}
