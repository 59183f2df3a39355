#include "actions/tree/BehaviourTree.h"

#include "actions/tree/SubTree.h"
#include "actions/tree/TreeOwner.h"
#include "engine/base/Debug.h"
#include "engine/content/AssetObject.h"
#include "engine/time/Time.h"

namespace Quillory {

namespace {

TreeGraph ReadGraph(const AssetSource& source) {
    std::string error = "an object is expected";
    const std::optional<Json> json = Json::Parse(source.bytes, error);
    FieldContext context{std::string(source.name)};
    TreeGraph graph;
    if (!json || !graph.Read(*json, context)) throw Error(error);
    return graph;
}

}  // namespace

BehaviourTree::BehaviourTree(TreeGraph graph, std::string name)
    : name(std::move(name)), mGraph(std::move(graph)), mNodes(MakeNodes()) {}

BehaviourTree::BehaviourTree(const AssetSource& source) : BehaviourTree(ReadGraph(source), std::string(source.title)) {}

BehaviourTree::BehaviourTree(const BehaviourTree& other) : BehaviourTree(other.mGraph, other.name) {}

BehaviourTree::~BehaviourTree() {
    Stop();
}

std::shared_ptr<BehaviourTree::Nodes> BehaviourTree::MakeNodes() const {
    auto nodes = std::make_shared<Nodes>();
    nodes->root = mGraph.MakeNodes();
    if (nodes->root) nodes->root->Collect(nodes->all);
    return nodes;
}

std::span<TreeNode* const> BehaviourTree::GetRootNodes() const {
    return GetAllNodes().first(mNodes->root ? 1 : 0);
}

// "NoConnect": the connections between nodes get no elements of their own.
std::unique_ptr<TreeElement> BehaviourTree::GetTreeNoddeElementNoConnect(const TreeNode& node) {
    auto element = std::make_unique<TreeElement>(&node);
    // Despite its name, `selfConnects` contains what belongs to an element itself: a node's task, or a task's
    // parameters.
    if (const Task* task = node.GetTask()) {
        TreeElement& taskElement = *element->selfConnects.emplace_back(std::make_unique<TreeElement>(task));
        for (const BoundParameterBase* parameter : task->Parameters()) {
            taskElement.selfConnects.push_back(std::make_unique<TreeElement>(/*reference=*/nullptr, parameter));
        }
    }
    for (const auto& child : node.GetChildren()) {
        element->children.emplace_back(GetTreeNoddeElementNoConnect(*child))->parent = element.get();
    }
    return element;
}

void BehaviourTree::RecreateNodes() {
    if (!mNodes->hasRun) return;
    // Replace the nodes first: if a task calls this function again while it is being stopped, that call does nothing.
    const std::shared_ptr<Nodes> old = mNodes;
    mNodes = MakeNodes();
    old->Stop();
    old->ReleaseNestedTrees();
}

void BehaviourTree::Nodes::ReleaseNestedTrees() {
    for (TreeNode* node : all) {
        if (auto* nested = dynamic_cast<SubTree*>(node)) nested->ClearInstance();
    }
}

// Starts the tree, or resumes it if it is paused.
void BehaviourTree::Start(TreeOwner& owner, Blackboard* blackboard) {
    const std::shared_ptr<Nodes> nodes = mNodes;
    TreeRun& run = nodes->run;
    if (nodes->running) {
        // The tree has already started. If it is paused, resume it.
        if (run.paused) run.pausedSeconds += Time::Now() - run.pauseStart;
        run.paused = false;
        return;
    }
    if (!nodes->root) return;

    // Prepare the run. Its first tick follows later.
    if (blackboard) blackboard->AddDeclaredVariables();
    nodes->runningOwner = &owner;
    run.owner = &owner;
    run.blackboard = blackboard;
    run.name = name;
    nodes->status = NodeStatus::Resting;
    nodes->hasRun = nodes->running = true;
    for (TreeNode* node : nodes->all) node->OnTreeStart();
}

void BehaviourTree::Pause() {
    const std::shared_ptr<Nodes> nodes = mNodes;
    if (!nodes->running || nodes->run.paused) return;
    nodes->run.paused = true;
    nodes->run.pauseStart = Time::Now();
    for (TreeNode* node : nodes->all) node->OnTreePause();
}

// Runs the tree for one tick.
void BehaviourTree::Tick() {
    if (!mNodes->running || mNodes->run.paused || mNodes->ticking) return;
    // Keep the nodes alive, because a task may destroy this tree.
    const std::shared_ptr<Nodes> nodes = mNodes;
    const bool repeats = mGraph.Repeats();
    nodes->ticking = true;
    const NodeStatus status = nodes->Execute();
    nodes->ticking = false;

    // If a task has stopped the tree, there is nothing left to do.
    if (nodes->run.stopped) return;
    nodes->status = status;
    if (HasEnded(status) && !repeats) nodes->Stop();
}

NodeStatus BehaviourTree::Nodes::Execute() {
    // Only read while the nodes run, that is, during this function.
    const TreeRun::Nesting outermost{.name = run.name, .outer = nullptr};
    run.nesting = &outermost;
    // Set by `Stop` if a task stops the tree.
    run.stopped = false;
    try {
        // A tree that repeats starts again if it has ended in the last tick.
        if (HasEnded(root->Status())) root->Reset();
        if (!run.stopped) return root->Execute(run);
    } catch (const std::exception& error) {
        // Tasks catch their own exceptions, so this exception comes from a node, and the run can't continue.
        Debug::LogException(error, run.name);
        if (!run.stopped) root->Reset();
    }
    return NodeStatus::Error;
}

void BehaviourTree::Stop() {
    const std::shared_ptr<Nodes> nodes = mNodes;
    nodes->Stop();
}

void BehaviourTree::Nodes::Stop() {
    if (!running) return;
    running = false;
    run.stopped = true;
    root->Reset();
    run.paused = false;
}

REGISTER_ASSET(BehaviourTree)

}  // namespace Quillory
