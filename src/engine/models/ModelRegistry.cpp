#include "engine/models/ModelRegistry.h"

#include "engine/models/Model.h"
#include "engine/models/binary/IODispatcher.h"
#include "engine/models/processing/PostProcess.h"
#include "engine/resources/Refusals.h"
#include "platform/text/Ascii.h"
#include "platform/win32/runtime/Runtime.h"

#include <vector>

ModelParsingFlags g_ModelParsingFlags;

namespace {

List<Model*> g_models;

// A model is registered only once it has been read, so a loop of supermodels is recognised by these names.
std::vector<std::string> g_namesBeingRead;

// One load, which has the parsing context to itself.
class LoadScope {
public:
    explicit LoadScope(const char* name)
        : m_outerContext(std::exchange(g_ModelParsingFlags, {})) {
        g_namesBeingRead.push_back(AsciiLowerCase(name));
    }
    ~LoadScope() {
        g_namesBeingRead.pop_back();
        g_ModelParsingFlags.Copy(m_outerContext);
    }

private:
    ModelParsingFlags m_outerContext;
};

bool IsBeingRead(const char* name) {
    return std::ranges::count(g_namesBeingRead, AsciiLowerCase(name)) > 0;
}

// Deletes the new model if another of its name is registered, and returns the one that stays.
Model* KeepOneCopy(Model* model) {
    for (Model* other : g_models) {
        if (other == model || !EqualsIgnoringCase(other->m_name, model->m_name))
            continue;
        // The other may be a supermodel of the new one, and must not die with it.
        ++other->m_referenceCount;
        delete model;
        --other->m_referenceCount;
        return other;
    }
    return model;
}

} // namespace

Model* FindModel(const char* name) {
    if (!name || !*name || EqualsIgnoringCase(name, "NULL"))
        return nullptr;
    if (Model* loaded = BinaryFindModel(name))
        return loaded;
    if (IsBeingRead(name))
        return nullptr;

    const LoadScope scope(name);
    Model* model = IODispatcher::GetRef().ReadSync(name);
    if (!model)
        return nullptr;
    if (!EqualsIgnoringCase(model->m_name, name)) {
        const std::string reason = "Model name is different from file name: filename=" + std::string(name) +
                                   ", modelname=" + model->m_name;
        ReportRefusal(name, ".mdl", reason.c_str());
        KeepOneCopy(model);
        return nullptr;
    }
    PostProcessModel(model);
    return model;
}

Model* LoadModel(FILE* modelFile, FILE* vertexFile, FILE* materialFile) {
    const LoadScope scope("");
    Model* model = IODispatcher::GetRef().ReadSync(modelFile, vertexFile, materialFile);
    if (!model)
        return nullptr;
    if (Model* kept = KeepOneCopy(model); kept != model)
        return kept;
    PostProcessModel(model);
    return model;
}

Model* BinaryFindModel(const char* name) {
    return BinarySearchModel(name, 0, g_models.count - 1);
}

Model* BinarySearchModel(const char* name, int lo, int hi) {
    while (lo <= hi) {
        const int middle = (lo + hi) / 2;
        const int order = _stricmp(name, g_models[middle]->m_name.c_str());
        if (order == 0)
            return g_models[middle];
        if (order < 0)
            hi = middle - 1;
        else
            lo = middle + 1;
    }
    return nullptr;
}

void InsertModel(Model* model) {
    BinaryInsertModel(model, 0, g_models.count - 1);
}

void BinaryInsertModel(Model* model, int lo, int hi) {
    const auto comesFirst = [](const Model* a, const Model* b) {
        return _stricmp(a->m_name.c_str(), b->m_name.c_str()) < 0;
    };
    Model** first = g_models.begin();
    const auto place = std::upper_bound(first + lo, first + std::max(lo, hi + 1), model, comesFirst) - first;
    g_models.Insert(model, static_cast<int>(place));
}

void RemoveModel(Model* model) {
    g_models.Remove(model);
    if (g_models.count == 0)
        g_models.allocate(0);
}

const List<Model*>& Models() {
    return g_models;
}

void DeleteUnreferencedModels() {
    // A model may take its supermodels with it, so each search starts anew.
    for (;;) {
        const auto unused = std::ranges::find_if(
            g_models, [](const Model* model) { return model->IsBinary() && model->m_referenceCount == 0; });
        if (unused == g_models.end())
            return;
        delete *unused;
    }
}
