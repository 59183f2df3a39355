#pragma once

#include <cstdint>
#include <unordered_map>

#include "ecs/framework/Context.h"

namespace Quillory {

/// Owns one world: runs its systems' phases and knows its entities by their ids.
class ModuleBase {
public:
    ModuleBase(const ModuleBase&) = delete;
    virtual ~ModuleBase() = default;

    /// Whether the world runs; while it does not, only `InitializeSystems` and `SetUpSystems` do anything.
    bool isActive = true;
    /// Whether the world is closed: no battle will follow.
    bool isClosed = false;

    void InitializeSystems();
    void SetUpSystems();
    void FixedExecuteSystems();
    void ExecuteSystems();
    void Cleanup();
    void TearDown();
    void OnPauseFixedUpdate();

    void DestroyAllEntities();
    /// Ends a battle: the entities go, then the systems are torn down and made anew for the next one.
    void InternalDestroy();

protected:
    friend class ContextBase;

    ModuleBase();

    /// Called before the first component of an entity goes. True when the entity had an id.
    virtual bool OnEntityWillBeDestroyed(Entity& entity);

    Entity* Find(uint64_t id) const;
    Entity& Map(uint64_t id, Entity& entity);

    ContextBase* mBase = nullptr;
    EntitySet mListed;

private:
    std::unordered_map<uint64_t, Entity*> mEntityMap;
};

/// A world with its own entity class, context and configuration.
template <class TEntity, class TContext, class TConfig>
class Module : public ModuleBase {
public:
    Module() : mContext(mConfig, this) { mBase = &mContext; }

    /// The entity with that id; none for an id that no living entity has.
    TEntity* FindEntity(uint64_t id) const { return static_cast<TEntity*>(Find(id)); }
    /// The entity of this id, made when it is first asked for.
    TEntity& CreateEntity(uint64_t id) {
        TEntity* found = FindEntity(id);
        return found ? *found : static_cast<TEntity&>(Map(id, mContext.CreateEntity()));
    }
    /// Makes an entity without an id: neither found nor listed, but destroyed with all others.
    TEntity& CreateEntity() { return mContext.CreateEntity(); }
    /// The entity that carries the world-wide components; made when it is first asked for.
    TEntity& GetSingleEntity() { return mContext.singleEntity(); }

    /// The entities that have an id.
    EntityWalk<TEntity> GetEntities() const { return EntityWalk<TEntity>(mListed); }
    Group<TEntity>& GetGroup(const Matcher& matcher) { return mContext.GetGroup(matcher); }
    TContext& context() { return mContext; }

private:
    const TConfig mConfig;
    TContext mContext;
};

}  // namespace Quillory
