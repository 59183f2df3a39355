#pragma once

#include <cstdint>
#include <unordered_map>

#include "ecs/framework/Context.h"

namespace Quillory {

/// Owns one world: runs the phases of its systems and finds entities by ID.
class ModuleBase {
public:
    ModuleBase(const ModuleBase&) = delete;
    virtual ~ModuleBase() = default;

    /// Whether the world runs. If false, all phases except `InitializeSystems` and `SetUpSystems` are skipped.
    bool isActive = true;
    /// Whether the world is being shut down. If true, `InternalDestroy` doesn't reconstruct the systems for another
    /// battle.
    bool isClosed = false;

    void InitializeSystems();
    void SetUpSystems();
    void FixedExecuteSystems();
    void ExecuteSystems();
    void Cleanup();
    void TearDown();
    void OnPauseFixedUpdate();

    void DestroyAllEntities();
    /// Ends a battle: destroys all entities, tears down the systems and reconstructs them for the next battle.
    void InternalDestroy();

protected:
    friend class ContextBase;

    ModuleBase();

    /// Called before the components of an entity are removed. Returns whether the entity had an ID.
    virtual bool OnEntityWillBeDestroyed(Entity& entity);

    Entity* Find(uint64_t id) const;
    /// Makes `Find` return the entity for this ID. Does nothing if the entity has been destroyed.
    Entity& AssignId(uint64_t id, Entity& entity);

    ContextBase* mBase = nullptr;
    EntitySet mEntitiesWithId;

private:
    std::unordered_map<uint64_t, Entity*> mEntityMap;
};

/// A `ModuleBase` whose functions return entities as `TEntity`.
template <class TEntity, class TContext, class TConfig>
class Module : public ModuleBase {
public:
    Module() : mContext(mConfig, this) { mBase = &mContext; }

    /// Returns the entity with this ID, or null.
    TEntity* FindEntity(uint64_t id) const { return static_cast<TEntity*>(Find(id)); }
    /// Returns the entity with this ID, creating it if necessary.
    TEntity& CreateEntity(uint64_t id) {
        TEntity* found = FindEntity(id);
        return found ? *found : static_cast<TEntity&>(AssignId(id, mContext.CreateEntity()));
    }
    /// Creates an entity without an ID. `FindEntity` and `GetEntities` don't return it, but `DestroyAllEntities`
    /// destroys it.
    TEntity& CreateEntity() { return mContext.CreateEntity(); }
    /// Returns the single entity, which holds the data of the whole world, such as the scores of a battle. Created on
    /// first use.
    TEntity& GetSingleEntity() { return mContext.singleEntity(); }

    /// Returns the entities that have an ID.
    EntityRange<TEntity> GetEntities() const { return EntityRange<TEntity>(mEntitiesWithId); }
    Group<TEntity>& GetGroup(const Matcher& matcher) { return mContext.GetGroup(matcher); }
    TContext& context() { return mContext; }

private:
    const TConfig mConfig;
    TContext mContext;
};

}  // namespace Quillory
