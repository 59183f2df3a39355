#pragma once

#include "actions/tree/TreeGraph.h"

namespace Quillory {

struct AssetSource;

/// A node, task or bound parameter, together with everything below it. Used to examine a tree without running it.
struct TreeElement {
    /// The node or task. Null for a bound parameter.
    const TreePart* reference = nullptr;
    const BoundParameterBase* parameter = nullptr;
    /// The element whose `children` contain this one.
    const TreeElement* parent = nullptr;
    std::vector<std::unique_ptr<TreeElement>> children;
    /// For a node: its task. For a task: its bound parameters.
    std::vector<std::unique_ptr<TreeElement>> selfConnects;
};

/// A runnable copy of a graph, run by a `TreeOwner`.
class BehaviourTree {
public:
    static constexpr std::string_view kAssetKind = "tree";

    explicit BehaviourTree(TreeGraph graph, std::string name = {});
    /// Reads the graph from an asset. Throws `Error` if it is malformed.
    explicit BehaviourTree(const AssetSource& source);
    /// Creates a new tree from the same graph.
    BehaviourTree(const BehaviourTree& other);
    BehaviourTree& operator=(const BehaviourTree&) = delete;
    ~BehaviourTree();

    /// Returns a list that contains only the root. Empty if there is no root.
    std::span<TreeNode* const> GetRootNodes() const;
    /// Returns all nodes in file order, except those of nested trees.
    std::span<TreeNode* const> GetAllNodes() const { return mNodes->all; }
    /// Returns elements for a node, its task, the task's parameters, and everything below the node. Used to find the
    /// assets that an action needs before it runs.
    static std::unique_ptr<TreeElement> GetTreeNoddeElementNoConnect(const TreeNode& node);

    /// If the tree has run, stops it, releases its nested trees, and replaces all its nodes and tasks with new ones.
    void RecreateNodes();

    /// Asset path of the tree. It also identifies the tree in the pool of behaviour trees.
    std::string name;

private:
    friend class SubTree;
    friend class TreeOwner;

    /// The nodes and their state. A task may replace this object while the nodes are running, so each function that
    /// runs them keeps its own `shared_ptr` to it.
    struct Nodes {
        std::unique_ptr<TreeNode> root;
        std::vector<TreeNode*> all;
        TreeRun run;
        /// The owner that runs the tree. Only used for comparisons. Not a `Ref`, because that would already be null
        /// when the owner's destructor stops the tree.
        const TreeOwner* runningOwner = nullptr;
        /// Result of the last tick.
        NodeStatus status = NodeStatus::Resting;
        /// Whether the tree has ever been started. The nodes may then have kept some state.
        bool hasRun = false;
        /// Whether the tree is started, even if it is paused.
        bool running = false;
        /// Whether the nodes are running right now. A task can't tick its own tree.
        bool ticking = false;

        /// Runs the root for one tick, and returns its status. Ignore the status if `run.stopped` is set afterwards.
        NodeStatus Execute();
        void Stop();
        void ReleaseNestedTrees();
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
