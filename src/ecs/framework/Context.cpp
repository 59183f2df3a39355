#include "ecs/framework/Context.h"

#include <cassert>

#include "ecs/framework/Module.h"
#include "engine/base/Error.h"
#include "engine/base/IdleMemory.h"
#include "engine/base/Thread.h"

namespace Quillory {

namespace {

/// `EntitySet::mPositionSlot` of the first group. 0 is the set of all entities, and 1 is the set of all entities with
/// an ID.
constexpr int kFirstGroupSlot = 2;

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
    : mConfig(config), mModule(module), mAercFactory(aerc) {
    if (config.components.size() > ComponentSet().size()) throw Error(config.name + " has too many components");
    RequireRegistered(config.name, config.components);
    RequireRegistered(config.name, config.systems);
    mPools.resize(config.components.size());
    mSystemGroupsByComponent.resize(config.components.size());
    mGroupsByComponent.resize(config.components.size());
    MakeSystems();
    mSystems.afterSystem = Bind<&ContextBase::ReconstructPending>(this);
}

ContextBase::~ContextBase() {
    for (const ComponentPool& pool : mPools) std::ranges::for_each(pool.idle, AllowAccess);
}

void ContextBase::MakeSystems() {
    for (const auto& listed : mConfig.systems) {
        std::unique_ptr<ISystem> system = Make(*listed.make, listed.name);
        // Systems that select entities are groups, too.
        if (auto* group = dynamic_cast<GroupBase*>(system.get())) {
            // Each entity stores its position in each group, under the group's own number.
            group->mPositionSlot = NextPositionSlot();
            mSystemGroups.push_back(group);
            // Only notify the group of the components that it depends on.
            AddToLists(*group, mSystemGroupsByComponent);
        }
        mSystems.Add(std::move(system));
    }
}

int ContextBase::NextPositionSlot() const {
    return kFirstGroupSlot + static_cast<int>(mSystemGroups.size() + mGroups.size());
}

void ContextBase::AddToLists(GroupBase& group, std::vector<GroupList>& lists) {
    const ComponentSet named = group.matcher().indices();
    // Any component can be the first that a new entity gets, and so make it join such a group, or the last that a
    // destroyed entity loses.
    const bool dependsOnAll = group.matcher().MatchesEmpty();
    for (size_t index = 0; index < lists.size(); ++index) {
        if (named[index] || dependsOnAll) lists[index].push_back(&group);
    }
}

// Creates an entity without components, or reuses a destroyed one.
Entity& ContextBase::TakeEntity() {
    assert(OnMainThread());
    // Entities that were destroyed while a handler ran are kept in `mReleased`, because other handlers may still be
    // called for them. As soon as no handler is running, they can be reused.
    if (mHandlerCalls == 0 && !mReleased.empty()) {
        mReusable.insert(mReusable.end(), mReleased.begin(), mReleased.end());
        mReleased.clear();
    }

    Entity* entity;
    if (mReusable.empty()) {
        entity = &NewEntity();
        // A world can provide its own counter for the owners of an entity.
        std::unique_ptr<IAERC> ownerCounter = mAercFactory ? mAercFactory(*entity) : std::make_unique<SafeAERC>();
        entity->Initialize(*this, std::move(ownerCounter));
    } else {
        entity = mReusable.back();
        mReusable.pop_back();
    }

    entity->Reactivate(mCreationIndex++);
    entity->Retain(this);  // `OnEntityDestroy` releases it.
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

    // Create the group. Each entity stores its position in each group, under the group's own number.
    std::unique_ptr<GroupBase> group = NewGroup(matcher);
    group->mPositionSlot = NextPositionSlot();

    // Add the existing entities that match. This needs no events, because nobody can listen to the new group yet.
    for (Entity& entity : EntityRange<Entity>(mEntities)) group->HandleEntitySilently(entity);
    AddToLists(*group, mGroupsByComponent);
    return *mGroups.emplace_back(std::move(group));
}

void ContextBase::DestroyAllEntities() {
    // Repeat this until no entity is left, because handlers may create new ones. Destroy the single entity last: it
    // holds the data of the whole world, such as the scores, which handlers of the other entities may still read.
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

// Returns a component that belongs to `owner` from now on: an unused one from the pool or, if there is none, a new one.
IComponent* ContextBase::TakeComponent(int index, Entity& owner) {
    std::vector<IComponent*>& idle = mPools[index].idle;
    IComponent* component = nullptr;
    if (idle.empty()) {
        component = MakeComponent(index);
    } else {
        component = idle.back();
        idle.pop_back();
        AllowAccess(component);
    }
    component->mEntity = &owner;
    component->Reactivate(owner);
    return component;
}

// Returns a removed component to its pool, with all fields reset.
void ContextBase::ReturnComponent(int index, IComponent& component) {
    try {
        component.InternalDestroy();
    } catch (const std::exception& exception) {
        Debug::LogException(exception, mConfig.components[index].name);
    }
    if (mSystems.Running()) {
        // A function of this component may still be running, so its fields can't be reset yet. Only make all `Ref`s to
        // it null, and let `ReconstructPending` do the rest.
        component.Retire();
        component.mEntity = nullptr;
        mComponentsToReconstruct.emplace_back(index, &component);
    } else {
        component.Reconstruct();
        mPools[index].idle.push_back(&component);
        ForbidAccess(&component);
    }
}

void ContextBase::ReconstructSystems() {
    mMustReconstructSystems = true;
    ReconstructPending();
}

void ContextBase::ReconstructPending() {
    // To reconstruct an object resets all its fields. Wait until no system is running: it may be one of those to
    // reconstruct, or may be using one of the components.
    if (mSystems.Running()) return;

    // Reset the removed components, so that other entities can use them.
    while (!mComponentsToReconstruct.empty()) {
        const auto [index, component] = mComponentsToReconstruct.back();
        mComponentsToReconstruct.pop_back();
        component->Reconstruct();
        mPools[index].idle.push_back(component);
        ForbidAccess(component);
    }

    // A running handler may belong to a system.
    if (mMustReconstructSystems && mHandlerCalls == 0) ReconstructAllSystems();
}

void ContextBase::ReconstructAllSystems() {
    mMustReconstructSystems = false;
    for (const auto& system : mSystems.GetAllSystems()) ReconstructSystem(*system);
    mSystems.Initialize();

    // Add the entities that were created after the battle ended. No single component caused this, so pass null.
    for (Entity& entity : EntityRange<Entity>(mEntities)) {
        for (GroupBase* system : mSystemGroups) system->HandleEntity(entity, static_cast<int>(entity.Index()), nullptr);
    }
}

void ContextBase::ReconstructSystem(ISystem& system) {
    auto* group = dynamic_cast<GroupBase*>(&system);
    if (!group) return system.Reconstruct();

    // The system is also a group. Remove its members first: each of them stores its position in the group, and counts
    // the group as an owner. `EntityRange` allows this during the loop.
    for (Entity& entity : EntityRange<Entity>(*group)) {
        group->Remove(entity);
        entity.Release(group);
    }

    // Reconstructing the system resets this field, too.
    const int slot = group->mPositionSlot;
    system.Reconstruct();
    group->mPositionSlot = slot;
}

void ContextBase::PreWarmComponentsPool(int index, int maxCount) {
    for (int i = 0; i < maxCount; ++i) mPools[index].idle.push_back(MakeComponent(index));
}

void ContextBase::ClearComponentPool(int index) {
    ComponentPool& pool = mPools[index];
    const std::unordered_set<IComponent*> idle(pool.idle.begin(), pool.idle.end());
    std::ranges::for_each(pool.idle, AllowAccess);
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

// `destroy` is `Entity::InternalDestroy`, which removes the components one by one and raises the events of all groups,
// or `Entity::InternalDestroyFast`, which removes them at once and only raises the events of the systems.
void ContextBase::OnEntityDestroy(Entity& entity, void (Entity::*destroy)()) {
    if (!mEntities.Remove(entity)) return;
    if (mModule) mModule->OnEntityWillBeDestroyed(entity);

    const bool hasComponents = entity.GetComponentSet().any();
    if (hasComponents) {
        (entity.*destroy)();
    } else {
        // Such an entity can be in groups that only exclude components. `InternalDestroy` would leave it there, because
        // it only updates the groups when it removes a component. The fast variant always updates them.
        entity.InternalDestroyFast();
    }

    if (&entity == mSingleEntity) mSingleEntity = nullptr;
    entity.Release(this);
}

// Adds the entity to the groups that it now matches, removes it from those that it no longer matches, and raises their
// events.
void ContextBase::OnEntityComponentAddedOrRemoved(Entity& entity, int index, IComponent* component) {
    assert(OnMainThread());
    // The systems that select entities by this component come first. Each of them is updated and raises its event.
    for (GroupBase* system : mSystemGroupsByComponent[index]) system->HandleEntity(entity, index, component);

    // Update all other groups before raising their events, because the handlers may create new groups. If a handler
    // changes the entity again, `Raise` skips the events that no longer apply.
    const size_t count = mGroupsByComponent[index].size();
    // `mChanges` already contains the changes of an outer call if a handler of that call has changed an entity.
    const size_t firstOwn = mChanges.size();
    for (size_t i = 0; i < count; ++i) mChanges.push_back(mGroupsByComponent[index][i]->HandleEntitySilently(entity));
    for (size_t i = 0; i < count; ++i) {
        const GroupBase::Change change = mChanges[firstOwn + i];
        if (change != GroupBase::Change::None) mGroupsByComponent[index][i]->Raise(change, entity, index, component);
    }
    mChanges.resize(firstOwn);
}

void ContextBase::OnEntityComponentReplaced(Entity& entity, int index, IComponent* previous, IComponent* next) {
    for (GroupBase* system : mSystemGroups) system->UpdateEntity(entity, index, previous, next);
    for (size_t i = 0; i < mGroupsByComponent[index].size(); ++i) {
        mGroupsByComponent[index][i]->UpdateEntity(entity, index, previous, next);
    }
}

void ContextBase::OnEntityBatchAddComponents(Entity& entity, int entityIndex, const ComponentSet& changed) {
    for (GroupBase* system : mSystemGroups) system->HandleEntity(entity, entityIndex, nullptr);
    // `changed` is empty if an entity without components is destroyed. It then has to leave all its groups.
    const bool updatesAll = changed.none();
    for (int index = 0; index < totalComponents(); ++index) {
        if (!updatesAll && !changed[index]) continue;
        for (GroupBase* group : mGroupsByComponent[index]) group->HandleEntitySilently(entity);
    }
}

}  // namespace Quillory
