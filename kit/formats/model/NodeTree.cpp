/*
 * Builds a depth-first tree from a model's flat node list, in which nodes refer to their parents
 * by name. The constructor checks the list while grouping the nodes by parent, then Add lays them
 * out, and AssignNumbers comes last because it walks the finished array. Names are compared in
 * lower case. Tree nodes point into the model, which must therefore outlive the tree.
 */
#include "kit/formats/model/NodeTree.h"

#include <set>
#include <stdexcept>

namespace kit::model {

NodeTree::NodeTree(const Model& model)
    : m_model(model)
    , m_defaultRoot(std::make_unique<ModelNode>(ModelNode{.name = model.name})) {
    const std::string rootName = LowerCase(model.name);
    std::span<const ModelNode> nodes = model.nodes;
    const ModelNode* root = m_defaultRoot.get();
    // The first node is the root only if it has no parent and bears the model's name; otherwise
    // the default root stands above all the nodes.
    if (!nodes.empty() && nodes[0].parent.empty() && LowerCase(nodes[0].name) == rootName) {
        root = &nodes[0];
        nodes = nodes.subspan(1);
    }

    Children children;
    std::set<std::string> known{rootName};
    for (const ModelNode& node : nodes) {
        const std::string parent = node.parent.empty() ? rootName : LowerCase(node.parent);
        // As a parent has to be known before its child, no cycle can form and the recursion in Add
        // ends.
        if (!known.contains(parent))
            throw std::invalid_argument("node " + node.name + " stands before its parent " + node.parent);
        if (!known.insert(LowerCase(node.name)).second)
            throw std::invalid_argument("model " + model.name + " has two nodes named " + node.name);
        children[parent].push_back(&node);
    }
    Add(*root, -1, children);
    AssignNumbers();
}

void NodeTree::Add(const ModelNode& node, int parent, Children& children) {
    // Kept as an index, not a reference, because the recursion grows m_nodes and may move its
    // elements.
    const int index = Size();
    const Placement local{node.position, node.orientation};
    m_nodes.push_back(
        {.source = &node, .parent = parent, .world = parent < 0 ? local : m_nodes[parent].world * local});
    m_indices[LowerCase(node.name)] = index;
    if (parent >= 0)
        m_nodes[parent].children.push_back(index);
    for (const ModelNode* child : children[LowerCase(node.name)])
        Add(*child, index, children);
}

// A node takes the number of its namesake in a supermodel, or else the next free one. Roots are 0 whatever
// their names.
void NodeTree::AssignNumbers() {
    if (m_model.supermodel)
        m_numbers = NodeTree(*m_model.supermodel).m_numbers;
    for (TreeNode& node : std::span(m_nodes).subspan(1)) {
        // Numbers run from 1 without gaps: after a supermodel with 5 names, the first new name
        // gets 6. try_emplace leaves the number of a known name as it is.
        const int next = static_cast<int>(m_numbers.size()) + 1;
        node.number = m_numbers.try_emplace(LowerCase(node.source->name), next).first->second;
    }
}

int NodeTree::IndexOf(std::string_view name) const {
    if (name.empty())
        return 0;
    const auto found = m_indices.find(LowerCase(name));
    if (found == m_indices.end())
        throw std::invalid_argument("model " + m_model.name + " has no node " + std::string(name));
    return found->second;
}

std::vector<int> NodeTree::SkeletonOf(int skin) const {
    int top = skin;
    // Climbs to the ancestor directly below the root; a skin that is itself the root stays where
    // it is.
    while (m_nodes[top].parent > 0)
        top = m_nodes[top].parent;
    const std::string name = LowerCase(m_nodes[top].source->name);
    const bool roomObject = (m_model.flags & Model::Room) && name.size() > m_model.name.size() &&
                            (name[m_model.name.size()] == 'a' || name[m_model.name.size()] == 'b');

    std::vector<int> indices;
    if (roomObject)
        indices.push_back(0);
    AppendSubtree(roomObject ? top : 0, indices);
    return indices;
}

void NodeTree::AppendSubtree(int index, std::vector<int>& indices) const {
    indices.push_back(index);
    for (const int child : m_nodes[index].children)
        AppendSubtree(child, indices);
}

} // namespace kit::model
