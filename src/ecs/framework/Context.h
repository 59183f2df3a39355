#pragma once

#include <deque>

#include "ecs/framework/Config.h"
#include "ecs/framework/Entity.h"
#include "ecs/framework/Group.h"
#include "ecs/framework/SafeAERC.h"

namespace Quillory {

class ModuleBase;

/// Makes the counter of an entity; a `SafeAERC` unless a world has its own.
using AercFactory = std::unique_ptr<IAERC> (*)(Entity& entity);

/// Holds what a world has made: entities, components, systems and groups, and keeps the groups current. Entities and
/// components are used again; nothing of them is freed during a run.
class ContextBase {
public:
    ContextBase(const ContextBase&) = delete;
    virtual ~ContextBase();

    const Config& config() const { return mConfig; }
    Systems& systems() { return mSystems; }
    int totalComponents() const { return static_cast<int>(mConfig.components.size()); }
    bool HasEntity(const Entity& entity) const { return mEntities.ContainsEntity(entity); }

    /// The first system of that class.
    template <class TSystem>
    TSystem* GetSystem() const {
        for (const auto& system : mSystems.GetAllSystems()) {
            if (auto* found = dynamic_cast<TSystem*>(system.get())) return found;
        }
        return nullptr;
    }

    void DestroyAllEntities();
    void ResetCreationIndex() { mCreationIndex = 0; }
    void Reset();

    /// Constructs and initialises the systems anew, as soon as none of them and no handler of a group runs.
    void RenewSystems();

    /// Makes components ahead of their use.
    void PreWarmComponentsPool(int index, int maxCount);
    void ClearComponentPool(int index);
    void ClearComponentPools();
    int PooledComponents(int index) const { return static_cast<int>(mPools[index].idle.size()); }

    std::string ToString() const { return mConfig.name; }

protected:
    ContextBase(const Config& config, ModuleBase* module, AercFactory aerc);

    virtual Entity& NewEntity() = 0;
    virtual std::unique_ptr<GroupBase> NewGroup(const Matcher& matcher) const = 0;

    Entity& TakeEntity();
    Entity& TakeSingleEntity();
    GroupBase& FindGroup(const Matcher& matcher);

    EntitySet mEntities;

private:
    friend class Entity;
    friend class GroupBase;
    friend class ModuleBase;

    struct ComponentPool {
        std::vector<std::unique_ptr<IComponent>> made;
        std::vector<IComponent*> idle;
    };
    using GroupList = std::vector<GroupBase*>;

    void MakeSystems();
    static void Enlist(GroupBase& group, std::vector<GroupList>& lists);

    IComponent* MakeComponent(int index);
    IComponent* TakeComponent(int index, Entity& owner);
    void ReturnComponent(int index, IComponent& component);
    void RenewWhatWaits();
    void RenewSystem(ISystem& system);

    // The notices of the entities.
    void OnEntityReleased(Entity& entity);
    void OnEntityDestroy(Entity& entity, void (Entity::*destroy)());
    void OnEntityComponentAddedOrRemoved(Entity& entity, int index, IComponent* component);
    void OnEntityComponentReplaced(Entity& entity, int index, IComponent* previous, IComponent* next);
    void OnEntityBatchAddComponents(Entity& entity, int entityIndex, const ComponentSet& changed);

    const Config& mConfig;
    ModuleBase* mModule;
    AercFactory mAerc;
    std::vector<ComponentPool> mPools;
    /// Components that left during a system's turn, by their indices: their own code may still run.
    std::vector<std::pair<int, IComponent*>> mSpent;
    bool mSystemsSpent = false;
    std::vector<Entity*> mReusable;
    /// Entities that a handler destroyed: others may still be told of them, so they wait until no handler runs.
    std::vector<Entity*> mReleased;
    int mHandlerCalls = 0;
    Entity* mSingleEntity = nullptr;
    int mCreationIndex = 0;

    Systems mSystems;
    GroupList mSystemGroups;
    std::vector<std::unique_ptr<GroupBase>> mGroups;
    /// The groups that a change of a component can concern, by the component's index.
    std::vector<GroupList> mSystemsForIndex, mGroupsForIndex;
    /// What the running notices found out; inner ones stack on outer ones.
    std::vector<GroupBase::Change> mChanges;
};

/// The context of a world with its own entity class.
template <class TEntity>
class Context : public ContextBase {
public:
    explicit Context(const Config& config, ModuleBase* module = nullptr, AercFactory aerc = nullptr)
        : ContextBase(config, module, aerc) {}

    /// Makes an entity with the initial components.
    TEntity& CreateEntity() {
        TEntity& entity = CreateEntityNoComponent();
        entity.AddComponent(config().initComponentIndices);
        return entity;
    }
    TEntity& CreateEntityNoComponent() { return static_cast<TEntity&>(TakeEntity()); }
    /// The entity that carries the world-wide components; made when it is first asked for.
    TEntity& singleEntity() { return static_cast<TEntity&>(TakeSingleEntity()); }

    EntityWalk<TEntity> GetEntities() const { return EntityWalk<TEntity>(mEntities); }
    /// The one group of that condition.
    Group<TEntity>& GetGroup(const Matcher& matcher) { return static_cast<Group<TEntity>&>(FindGroup(matcher)); }

private:
    Entity& NewEntity() override { return mSlab.emplace_back(); }
    std::unique_ptr<GroupBase> NewGroup(const Matcher& matcher) const override {
        return std::make_unique<Group<TEntity>>(matcher);
    }

    std::deque<TEntity> mSlab;
};

}  // namespace Quillory
