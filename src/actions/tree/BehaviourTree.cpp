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

std::unique_ptr<TreeElement> BehaviourTree::GetTreeNoddeElementNoConnect(const TreeNode& node) {
    auto element = std::make_unique<TreeElement>(&node);
    if (const Task* task = node.GetTask()) {
        TreeElement& ofTask = *element->selfConnects.emplace_back(std::make_unique<TreeElement>(task));
        for (const BoundParameterBase* parameter : task->Parameters()) {
            ofTask.selfConnects.push_back(std::make_unique<TreeElement>(nullptr, parameter));
        }
    }
    for (const auto& child : node.GetChildren()) {
        element->children.emplace_back(GetTreeNoddeElementNoConnect(*child))->parent = element.get();
    }
    return element;
}

void BehaviourTree::RecreateNodes() {
    if (!mNodes->hasRun) return;
    const std::shared_ptr<Nodes> old = std::exchange(mNodes, MakeNodes());
    old->Stop();
    for (TreeNode* node : old->all) {
        if (auto* nested = dynamic_cast<SubTree*>(node)) nested->ClearInstance();
    }
}

void BehaviourTree::Start(TreeOwner& owner, Blackboard* blackboard) {
    const std::shared_ptr<Nodes> nodes = mNodes;
    TreeRun& run = nodes->run;
    if (nodes->running) {
        if (std::exchange(run.paused, false)) run.pausedSeconds += Time::Now() - run.pauseStart;
        return;
    }
    if (!nodes->root) return;
    if (blackboard) blackboard->Declare();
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
    if (!nodes->running || std::exchange(nodes->run.paused, true)) return;
    nodes->run.pauseStart = Time::Now();
    for (TreeNode* node : nodes->all) node->OnTreePause();
}

void BehaviourTree::Tick() {
    if (!mNodes->running || mNodes->run.paused || mNodes->ticking) return;
    // Keep the nodes alive, because a task may destroy this tree.
    const std::shared_ptr<Nodes> nodes = mNodes;
    const bool repeats = mGraph.Repeats();
    TreeRun& run = nodes->run;
    const TreeRun::Nesting outermost{run.name, nullptr};
    run.nesting = &outermost;
    run.stopped = false;
    nodes->ticking = true;
    NodeStatus status = NodeStatus::Error;
    try {
        if (HasEnded(nodes->root->Status())) nodes->root->Reset();
        if (!run.stopped) status = nodes->root->Execute(run);
    } catch (const std::exception& error) {
        // Tasks catch their own exceptions, so this exception comes from a node, and the run can't continue.
        Debug::LogException(error, run.name);
        if (!run.stopped) nodes->root->Reset();
    }
    nodes->ticking = false;
    if (run.stopped) return;
    nodes->status = status;
    if (HasEnded(status) && !repeats) nodes->Stop();
}

void BehaviourTree::Stop() {
    std::shared_ptr<Nodes>(mNodes)->Stop();
}

void BehaviourTree::Nodes::Stop() {
    if (!std::exchange(running, false)) return;
    run.stopped = true;
    root->Reset();
    run.paused = false;
}

REGISTER_ASSET(BehaviourTree)

}  // namespace Quillory
