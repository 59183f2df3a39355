#include "actions/tree/TreeOwner.h"

#include "engine/scene/ComponentClass.h"

namespace Quillory {

TreeOwner::~TreeOwner() {
    Stop();
}

void TreeOwner::OnDestroy() {
    Stop();
}

BehaviourTree& TreeOwner::Tree() {
    if (!mTree) mTree = std::make_shared<BehaviourTree>(mGraph, Object().Name());
    return *mTree;
}

void TreeOwner::SetTree(const PoolItem& tree) {
    const PoolItem given = tree.As<BehaviourTree>() ? tree : nullptr;
    const LifeHandle life = GetLifeHandle();
    Stop();
    if (!life.Alive()) return;
    mPooledTree = given;
    mTree = given ? std::static_pointer_cast<BehaviourTree>(given.Asset()->Value()) : nullptr;
}

Blackboard* TreeOwner::GetBlackboard() const {
    return mBlackboard ? mBlackboard.Get() : GetComponent<Blackboard>();
}

void TreeOwner::StartTree() {
    // Don't start a tree that is already running for another owner. This can happen if the tree was returned to the
    // pool without this owner's knowledge.
    if (IsRunning() || !Tree().mNodes->running) mTree->Start(*this, GetBlackboard());
}

void TreeOwner::Pause() {
    if (IsRunning()) mTree->Pause();
}

void TreeOwner::Tick() {
    if (IsRunning()) mTree->Tick();
}

void TreeOwner::Stop() {
    if (IsRunning()) mTree->Stop();
}

bool TreeOwner::IsRunning() const {
    return mTree && mTree->mNodes->running && mTree->mNodes->runningOwner == this;
}

NodeStatus TreeOwner::RootStatus() const {
    return mTree ? mTree->mNodes->status : NodeStatus::Resting;
}

REGISTER_COMPONENT(TreeOwner)

}  // namespace Quillory
