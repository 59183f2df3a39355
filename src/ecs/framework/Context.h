#pragma once

#include <deque>

#include "ecs/framework/Config.h"
#include "ecs/framework/Entity.h"
#include "ecs/framework/Group.h"
#include "ecs/framework/SafeAERC.h"

namespace Quillory {

class ModuleBase;

/// Creates the reference counter of an entity. Worlds without a factory use `SafeAERC`.
using AercFactory = std::unique_ptr<IAERC> (*)(Entity& entity);

/// Owns a world's entities, components, systems and groups, and keeps the groups up to date. Entities and components
/// are pooled and reused.
class ContextBase {
public:
    ContextBase(const ContextBase&) = delete;
    virtual ~ContextBase();

    const Config& config() const { return mConfig; }
    Systems& systems() { return mSystems; }
    int totalComponents() const { return static_cast<int>(mConfig.components.size()); }
    bool HasEntity(const Entity& entity) const { return mEntities.ContainsEntity(entity); }

    /// Returns the first system of type `TSystem`, or null.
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

    /// Reconstructs and initialises all systems as soon as no system or group handler is running.
    void ReconstructSystems();

    /// Adds `maxCount` new components to the pool.
    void PreWarmComponentsPool(int index, int maxCount);
    void ClearComponentPool(int index);
    void ClearComponentPools();
    int IdleComponentCount(int index) const { return static_cast<int>(mPools[index].idle.size()); }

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
        std::vector<std::unique_ptr<IComponent>> all;
        std::vector<IComponent*> idle;
    };
    using GroupList = std::vector<GroupBase*>;

    /// Creates the systems that are listed for this world.
    void MakeSystems();
    /// Returns the `EntitySet::mPositionSlot` for the next system or group that is created.
    int NextPositionSlot() const;
    /// Adds the group to the lists of all components whose changes can affect it.
    static void AddToLists(GroupBase& group, std::vector<GroupList>& lists);

    IComponent* MakeComponent(int index);
    IComponent* TakeComponent(int index, Entity& owner);
    void ReturnComponent(int index, IComponent& component);

    // To reconstruct a component or system means to destroy it and construct it again at the same address, which resets
    // all its fields; see `ReusableObject`.

    /// Reconstructs the components and systems that are waiting for it. Does nothing for objects that may still be
    /// running: this function is called again after each system, and before each battle.
    void ReconstructPending();
    /// Resets all systems for the next battle.
    void ReconstructAllSystems();
    void ReconstructSystem(ISystem& system);

    // Called by the entities when they change.
    void OnEntityReleased(Entity& entity);
    void OnEntityDestroy(Entity& entity, void (Entity::*destroy)());
    void OnEntityComponentAddedOrRemoved(Entity& entity, int index, IComponent* component);
    void OnEntityComponentReplaced(Entity& entity, int index, IComponent* previous, IComponent* next);
    void OnEntityBatchAddComponents(Entity& entity, int entityIndex, const ComponentSet& changed);

    const Config& mConfig;
    ModuleBase* mModule;
    AercFactory mAercFactory;
    std::vector<ComponentPool> mPools;
    /// Components that were removed while a system was running, with their indices. They are reset for reuse as soon as
    /// no system is running. Until then, functions of the removed components may still be running.
    std::vector<std::pair<int, IComponent*>> mComponentsToReconstruct;
    bool mMustReconstructSystems = false;
    /// Destroyed entities that can be used again.
    std::vector<Entity*> mReusable;
    /// Entities that were destroyed while a handler ran. They aren't reused until no handler is running, because other
    /// handlers may still be called for them.
    std::vector<Entity*> mReleased;
    /// Number of group handlers that are currently running.
    int mHandlerCalls = 0;
    Entity* mSingleEntity = nullptr;
    int mCreationIndex = 0;

    Systems mSystems;
    /// The systems that select entities, which are groups, too.
    GroupList mSystemGroups;
    /// All other groups.
    std::vector<std::unique_ptr<GroupBase>> mGroups;
    /// Indexed by component: those of the `mSystemGroups` and of the `mGroups` that may change when an entity gains
    /// or loses that component.
    std::vector<GroupList> mSystemGroupsByComponent, mGroupsByComponent;
    /// Stack of pending changes for `OnEntityComponentAddedOrRemoved`, whose calls can be nested: each call pushes its
    /// own changes, and pops them before it returns.
    std::vector<GroupBase::Change> mChanges;
};

/// A `ContextBase` whose functions return entities as `TEntity`.
template <class TEntity>
class Context : public ContextBase {
public:
    explicit Context(const Config& config, ModuleBase* module = nullptr, AercFactory aerc = nullptr)
        : ContextBase(config, module, aerc) {}

    /// Creates an entity with the components listed in `Config::initComponentIndices`.
    TEntity& CreateEntity() {
        TEntity& entity = CreateEntityNoComponent();
        entity.AddComponent(config().initComponentIndices);
        return entity;
    }
    TEntity& CreateEntityNoComponent() { return static_cast<TEntity&>(TakeEntity()); }
    /// Returns the single entity, which holds the data of the whole world, such as the scores of a battle. Created on
    /// first use.
    TEntity& singleEntity() { return static_cast<TEntity&>(TakeSingleEntity()); }

    EntityRange<TEntity> GetEntities() const { return EntityRange<TEntity>(mEntities); }
    /// Returns the group for this matcher. Equal matchers share one group.
    Group<TEntity>& GetGroup(const Matcher& matcher) { return static_cast<Group<TEntity>&>(FindGroup(matcher)); }

private:
    Entity& NewEntity() override { return mSlab.emplace_back(); }
    std::unique_ptr<GroupBase> NewGroup(const Matcher& matcher) const override {
        return std::make_unique<Group<TEntity>>(matcher);
    }

    std::deque<TEntity> mSlab;
};

}  // namespace Quillory
