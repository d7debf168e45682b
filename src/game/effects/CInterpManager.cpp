/*
 * Holds the running changes in one list, searched by setter and target pointer together.
 */
#include "game/effects/CInterpManager.h"

#include "core/base/CExoDebug.h"

void CInterpManager::AddOrReplace(std::unique_ptr<CInterpNodeBase> node) {
    if (!node->GetSetFunction()) {
        CExoDebug::Assert(__LINE__, __FILE__, "CInterpManager::AddOrReplace(): the node has no setter");
        return;
    }
    Cancel(node->GetSetFunction(), node->GetDataPointer());
    m_nodes.push_back(std::move(node));
}

void CInterpManager::Cancel(CInterpNodeBase::AnySetter setter, const void* target) {
    std::erase_if(m_nodes, [&](const auto& node) {
        return node->GetSetFunction() == setter && node->GetDataPointer() == target;
    });
}

void CInterpManager::Update(float dt) {
    // Goes from the back, so that an erase shifts only nodes already advanced: when node 1 of
    // three ends, node 2 takes its place and node 0 is next.
    for (auto i = std::ssize(m_nodes) - 1; i >= 0; --i)
        if (m_nodes[i]->Update(dt) >= 1)
            m_nodes.erase(m_nodes.begin() + i);
}
