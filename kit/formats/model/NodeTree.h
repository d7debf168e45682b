#pragma once

// The nodes of a model as a tree, in the order of the file: depth first, with the root at index 0.

#include "kit/formats/Model.h"

#include <memory>

namespace kit::model {

struct TreeNode {
    const ModelNode* source = nullptr;
    int parent = -1;
    std::vector<int> children{};
    int number = 0;    // what animations know it by
    Placement world{}; // at rest, in the model's frame, without any scale
};

class NodeTree {
public:
    explicit NodeTree(const Model& model);

    int Size() const { return static_cast<int>(m_nodes.size()); }
    const TreeNode& operator[](int index) const { return m_nodes[index]; }

    // Throws when there is no such node. The empty name means the root.
    int IndexOf(std::string_view name) const;

    // The nodes that a skin's bone map has entries for: all of them or, below an object of a room, the root
    // and that object.
    std::vector<int> SkeletonOf(int skin) const;

private:
    using Children = std::map<std::string, std::vector<const ModelNode*>>;

    void Add(const ModelNode& node, int parent, Children& children);
    void AssignNumbers();
    void AppendSubtree(int index, std::vector<int>& indices) const;

    const Model& m_model;
    std::unique_ptr<ModelNode> m_defaultRoot;
    std::vector<TreeNode> m_nodes;
    std::map<std::string, int> m_indices;

    // Of its own nodes and those of all its supermodels.
    std::map<std::string, int> m_numbers;
};

} // namespace kit::model
