#pragma once

#include "actions/tree/TreeGraph.h"

namespace Quillory {

struct AssetSource;

/// A node, a task or a bound parameter with what lies below it, for readers that run nothing.
struct TreeElement {
    /// The node or task itself; none for a bound parameter.
    const TreePart* reference = nullptr;
    const BoundParameterBase* parameter = nullptr;
    /// The element that has this one among its `children`.
    const TreeElement* parent = nullptr;
    std::vector<std::unique_ptr<TreeElement>> children;
    /// The node's task, or the task's bound parameters.
    std::vector<std::unique_ptr<TreeElement>> selfConnects;
};

/// A graph with nodes of its own that can run. Its `TreeOwner` drives it.
class BehaviourTree {
public:
    static constexpr std::string_view kAssetKind = "tree";

    explicit BehaviourTree(TreeGraph graph, std::string name = {});
    /// Reads the graph. Throws `Error` for a text that is none.
    explicit BehaviourTree(const AssetSource& source);
    /// A new tree on the same graph.
    BehaviourTree(const BehaviourTree& other);
    BehaviourTree& operator=(const BehaviourTree&) = delete;
    ~BehaviourTree();

    /// The root, as a list of one or none.
    std::span<TreeNode* const> GetRootNodes() const;
    /// All nodes in the order of the file, without those of nested trees.
    std::span<TreeNode* const> GetAllNodes() const { return mNodes->all; }
    static std::unique_ptr<TreeElement> GetTreeNoddeElementNoConnect(const TreeNode& node);

    /// Stops, gives the nested trees back and, if the tree has run, takes new tasks that know nothing of that.
    void Renew();

    /// The path of a tree in its pool.
    std::string name;

private:
    friend class SubTree;
    friend class TreeOwner;

    /// Whoever calls into the nodes holds them, since a task may have them replaced.
    struct Nodes {
        std::unique_ptr<TreeNode> root;
        std::vector<TreeNode*> all;
        TreeRun run;
        /// The owner that runs the tree. Only compared: it still stops its tree when references to it read as gone.
        const TreeOwner* driver = nullptr;
        NodeStatus status = NodeStatus::Resting;
        bool used = false;
        bool running = false;
        bool ticking = false;

        void Stop();
    };

    std::shared_ptr<Nodes> MakeNodes() const;
    void Start(TreeOwner& owner, Blackboard* blackboard);
    void Pause();
    void Tick();
    void Stop();

    TreeGraph mGraph;
    std::shared_ptr<Nodes> mNodes;
};

}  // namespace Quillory
