#include "ecs/framework/Context.h"

#include <cassert>

#include "ecs/framework/Module.h"
#include "engine/base/Error.h"
#include "engine/base/Thread.h"

namespace Quillory {

namespace {

/// `EntitySet::mNumber` of the first group. 0 is the set of all entities, and 1 is the set of all entities with an ID.
constexpr int kFirstGroupNumber = 2;

/// Calls the factory. If it throws, logs the error with the class name and rethrows it.
template <class Factory>
auto Make(Factory factory, const std::string& name) {
    try {
        return factory();
    } catch (const std::exception& exception) {
        Debug::LogError("Creating an instance failed ({0}) error!!!\n{1}", name, exception.what());
        throw;
    }
}

}  // namespace

ContextBase::ContextBase(const Config& config, ModuleBase* module, AercFactory aerc)
    : mConfig(config), mModule(module), mAerc(aerc) {
    if (config.components.size() > ComponentSet().size()) throw Error(config.name + " has too many components");
    RequireRegistered(config.name, config.components);
    RequireRegistered(config.name, config.systems);
    mPools.resize(config.components.size());
    mSystemsForIndex.resize(config.components.size());
    mGroupsForIndex.resize(config.components.size());
    MakeSystems();
    mSystems.afterSystem = Bind<&ContextBase::ReconstructPending>(this);
}

ContextBase::~ContextBase() = default;

void ContextBase::MakeSystems() {
    for (const auto& listed : mConfig.systems) {
        std::unique_ptr<ISystem> system = Make(*listed.make, listed.name);
        if (auto* group = dynamic_cast<GroupBase*>(system.get())) {
            group->mNumber = kFirstGroupNumber + static_cast<int>(mSystemGroups.size());
            mSystemGroups.push_back(group);
            AddToLists(*group, mSystemsForIndex);
        }
        mSystems.Add(std::move(system));
    }
}

void ContextBase::AddToLists(GroupBase& group, std::vector<GroupList>& lists) {
    const ComponentSet named = group.matcher().indices();
    for (size_t index = 0; index < lists.size(); ++index) {
        if (named[index] || group.matcher().MatchesEmpty()) lists[index].push_back(&group);
    }
}

Entity& ContextBase::TakeEntity() {
    assert(OnMainThread());
    if (mHandlerCalls == 0 && !mReleased.empty()) {
        mReusable.insert(mReusable.end(), mReleased.begin(), mReleased.end());
        mReleased.clear();
    }
    Entity* entity;
    if (mReusable.empty()) {
        entity = &NewEntity();
        entity->Initialize(*this, mAerc ? mAerc(*entity) : std::make_unique<SafeAERC>());
    } else {
        entity = mReusable.back();
        mReusable.pop_back();
    }
    entity->Reactivate(mCreationIndex++);
    entity->Retain(this);
    mEntities.Add(*entity);
    return *entity;
}

Entity& ContextBase::TakeSingleEntity() {
    if (mSingleEntity) return *mSingleEntity;
    Entity& entity = TakeEntity();
    mSingleEntity = &entity;
    entity.AddComponent(mConfig.singleComponentIndices);
    return entity;
}

GroupBase& ContextBase::FindGroup(const Matcher& matcher) {
    for (const auto& group : mGroups) {
        if (group->matcher() == matcher) return *group;
    }
    GroupBase& group = *mGroups.emplace_back(NewGroup(matcher));
    group.mNumber = kFirstGroupNumber + static_cast<int>(mSystemGroups.size() + mGroups.size()) - 1;
    for (Entity& entity : EntityRange<Entity>(mEntities)) group.HandleEntity(entity);
    AddToLists(group, mGroupsForIndex);
    return group;
}

void ContextBase::DestroyAllEntities() {
    // Repeat this until no entity is left, because handlers may create new ones. Destroy the single entity last,
    // because code that runs while other entities are destroyed still reads its components.
    constexpr int kRounds = 10;
    for (int round = 0; mEntities.count() > 0; ++round) {
        if (round == kRounds)
            return Debug::LogError("{0}: destroying the entities creates new ones again and again", mConfig.name);
        for (Entity& entity : EntityRange<Entity>(mEntities)) {
            if (&entity != mSingleEntity || mEntities.count() == 1) entity.Destroy();
        }
    }
}

void ContextBase::Reset() {
    DestroyAllEntities();
    ResetCreationIndex();
}

IComponent* ContextBase::MakeComponent(int index) {
    const auto& listed = mConfig.components[index];
    return mPools[index].all.emplace_back(Make(*listed.make, listed.name)).get();
}

IComponent* ContextBase::TakeComponent(int index, Entity& owner) {
    std::vector<IComponent*>& idle = mPools[index].idle;
    IComponent* component = nullptr;
    if (idle.empty()) {
        component = MakeComponent(index);
    } else {
        component = idle.back();
        idle.pop_back();
    }
    component->mEntity = &owner;
    component->Reactivate(owner);
    return component;
}

void ContextBase::ReturnComponent(int index, IComponent& component) {
    try {
        component.InternalDestroy();
    } catch (const std::exception& exception) {
        Debug::LogException(exception, mConfig.components[index].name);
    }
    if (mSystems.Running()) {
        component.Retire();
        component.mEntity = nullptr;
        mComponentsToReconstruct.emplace_back(index, &component);
    } else {
        component.Reconstruct();
        mPools[index].idle.push_back(&component);
    }
}

void ContextBase::ReconstructSystems() {
    mMustReconstructSystems = true;
    ReconstructPending();
}

void ContextBase::ReconstructPending() {
    if (mSystems.Running()) return;
    while (!mComponentsToReconstruct.empty()) {
        const auto [index, component] = mComponentsToReconstruct.back();
        mComponentsToReconstruct.pop_back();
        component->Reconstruct();
        mPools[index].idle.push_back(component);
    }
    if (mHandlerCalls > 0 || !std::exchange(mMustReconstructSystems, false)) return;
    for (const auto& system : mSystems.GetAllSystems()) ReconstructSystem(*system);
    mSystems.Initialize();
    // Notify the new systems of entities that were created after the battle ended.
    for (Entity& entity : EntityRange<Entity>(mEntities)) {
        for (GroupBase* system : mSystemGroups) system->HandleEntity(entity, static_cast<int>(entity.Index()), nullptr);
    }
}

void ContextBase::ReconstructSystem(ISystem& system) {
    auto* group = dynamic_cast<GroupBase*>(&system);
    if (!group) return system.Reconstruct();
    for (Entity& entity : EntityRange<Entity>(*group)) {
        group->Remove(entity);
        entity.Release(group);
    }
    const int number = group->mNumber;
    system.Reconstruct();
    group->mNumber = number;
}

void ContextBase::PreWarmComponentsPool(int index, int maxCount) {
    for (int i = 0; i < maxCount; ++i) mPools[index].idle.push_back(MakeComponent(index));
}

void ContextBase::ClearComponentPool(int index) {
    ComponentPool& pool = mPools[index];
    const std::unordered_set<IComponent*> idle(pool.idle.begin(), pool.idle.end());
    pool.idle.clear();
    std::erase_if(pool.all, [&](const auto& component) { return idle.contains(component.get()); });
}

void ContextBase::ClearComponentPools() {
    for (int index = 0; index < totalComponents(); ++index) ClearComponentPool(index);
}

void ContextBase::OnEntityReleased(Entity& entity) {
    if (entity.mEnabled) return;
    entity.mCallOnReleased = false;
    (mHandlerCalls > 0 ? mReleased : mReusable).push_back(&entity);
}

void ContextBase::OnEntityDestroy(Entity& entity, void (Entity::*destroy)()) {
    if (!mEntities.Remove(entity)) return;
    if (mModule) mModule->OnEntityWillBeDestroyed(entity);
    // `InternalDestroy` only updates the groups when it removes a component. An entity without components would
    // therefore stay in its groups, so use the fast variant.
    if (entity.GetComponentSet().none()) destroy = &Entity::InternalDestroyFast;
    (entity.*destroy)();
    if (&entity == mSingleEntity) mSingleEntity = nullptr;
    entity.Release(this);
}

void ContextBase::OnEntityComponentAddedOrRemoved(Entity& entity, int index, IComponent* component) {
    assert(OnMainThread());
    for (GroupBase* system : mSystemsForIndex[index]) system->HandleEntity(entity, index, component);

    // Update all groups before raising events, because the handlers may create new groups.
    const size_t count = mGroupsForIndex[index].size(), first = mChanges.size();
    for (size_t i = 0; i < count; ++i) mChanges.push_back(mGroupsForIndex[index][i]->HandleEntity(entity));
    for (size_t i = 0; i < count; ++i) {
        const GroupBase::Change change = mChanges[first + i];
        if (change != GroupBase::Change::None) mGroupsForIndex[index][i]->Raise(change, entity, index, component);
    }
    mChanges.resize(first);
}

void ContextBase::OnEntityComponentReplaced(Entity& entity, int index, IComponent* previous, IComponent* next) {
    for (GroupBase* system : mSystemGroups) system->UpdateEntity(entity, index, previous, next);
    for (size_t i = 0; i < mGroupsForIndex[index].size(); ++i) {
        mGroupsForIndex[index][i]->UpdateEntity(entity, index, previous, next);
    }
}

void ContextBase::OnEntityBatchAddComponents(Entity& entity, int entityIndex, const ComponentSet& changed) {
    for (GroupBase* system : mSystemGroups) system->HandleEntity(entity, entityIndex, nullptr);
    for (int index = 0; index < totalComponents(); ++index) {
        if (changed.any() && !changed[index]) continue;
        for (GroupBase* group : mGroupsForIndex[index]) group->HandleEntity(entity);
    }
}

}  // namespace Quillory
