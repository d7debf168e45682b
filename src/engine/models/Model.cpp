/*
 * Builds and tears down models and animations, and ends a model's life with its last reference.
 * The constructors set the kind and the line parser that tell the two sorts of tree apart. A named
 * model joins the registry at once but starts with no references, so it lives on until a later
 * release brings the count to 0.
 */
#include "engine/models/Model.h"

#include "engine/backend/D3DRender.h"
#include "engine/models/Controllers.h"
#include "engine/models/ModelRegistry.h"

int32_t animationfootprint = 0;

MaxTree::MaxTree(std::string_view name)
    : m_parseField(MaxTreeParseField)
    , m_name(name.substr(0, MaxNameLength)) {}

MaxTree::~MaxTree() {
    DeleteNodes();
    for (const uint32_t pool : m_freeTokens)
        D3DRender::DeletePool(pool);
}

void MaxTree::DeleteNodes() {
    delete std::exchange(m_root, nullptr);
}

Animation::Animation(std::string_view name, Model* model)
    : MaxTree(name)
    , m_model(model) {
    m_kind = MAXTREE_ANIMATION_ID;
    m_parseField = AnimationParseField;
}

void Animation::UpdateFootprint(int sign) const {
    constexpr int AnimationBytes = 184, EventBytes = 40;
    // An animation with 3 events counts 184 + 3 * 40 = 304 bytes before its nodes. Events and
    // nodes must be the same when it is taken away, or the total drifts.
    animationfootprint += sign * (AnimationBytes + EventBytes * m_events.count);
    if (m_root)
        UpdateAnimFootprint(m_root->AsMdlNodeAnim(), sign);
}

Model::Model()
    : MaxTree("") {
    m_kind = MAXTREE_MODEL_ID;
    m_parseField = ModelParseField;
    for (auto& pools : m_pools)
        pools.fill(NoModelPool);
}

Model::Model(std::string_view name)
    : Model() {
    m_name = name.substr(0, MaxNameLength);
    InsertModel(this);
    D3DRender::RequestPool(Zyphra::VertexPool, EmptyPoolSize, Zyphra::UsageDynamic, 0, &m_vertexPool);
    AddToFreeTokenList(m_vertexPool);
}

Model::~Model() {
    RemoveModel(this);
    if (m_supermodel)
        m_supermodel->DelRef(this);
    if (IsBinary())
        for (const auto& animation : m_animations)
            animation->UpdateFootprint(-1);
    // The nodes go while the model's members still exist, since a mesh node can reach its model.
    // The base destructor's second call then finds a null root and does nothing.
    DeleteNodes();
}

int Model::Release() {
    // The count is kept in a local because the member is gone once the model has deleted itself.
    const int left = --m_referenceCount;
    if (left == 0)
        delete this;
    return left;
}
