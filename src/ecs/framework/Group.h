#pragma once

#include "ecs/framework/EntitySet.h"
#include "ecs/framework/Matcher.h"
#include "engine/base/Debug.h"
#include "engine/base/StableList.h"

namespace Quillory {

/// The entities that match a condition. Kept up to date by the context.
class GroupBase : public EntitySet {
public:
    virtual ~GroupBase() = default;

    const Matcher& matcher() const { return mMatcher; }
    virtual void RemoveAllEventHandlers() = 0;

    std::string ToString() const { return "Group(" + mMatcher.ToString() + ")"; }

protected:
    explicit GroupBase(const Matcher& matcher) : mMatcher(matcher) {}

    enum class Change { None, Joined, Left };

    virtual void Raise(Change change, Entity& entity, int index, IComponent* component) noexcept = 0;
    /// Raises the events for a replaced component: removed, added, updated. Does nothing if the entity isn't a member.
    virtual void UpdateEntity(Entity& entity, int index, IComponent* previous, IComponent* next) noexcept = 0;

    /// Returns a reference to the number of group handlers that are currently running in the entity's context. While
    /// it isn't 0, the context doesn't reuse destroyed entities and doesn't reconstruct systems.
    static int& HandlerCalls(const Entity& entity);

private:
    friend class ContextBase;

    /// Adds or removes the entity, depending on whether it matches. Doesn't raise the event.
    Change HandleEntitySilently(Entity& entity);
    /// The same, but raises the event, with these parameters.
    void HandleEntity(Entity& entity, int index, IComponent* component);
    bool ShouldContain(const Entity& entity) const;

    Matcher mMatcher;
};

/// A group of entities of the type `TEntity`. The parameters `index` and `component` of its events say which component
/// has changed. After `AddComponentFast` and `DestroyFast`, `index` is the entity's own index and `component` is null.
template <class TEntity>
class Group : public GroupBase {
public:
    using GroupChanged = OwnedDelegate<void(Group&, TEntity&, int index, IComponent*)>;
    using GroupUpdated = OwnedDelegate<void(Group&, TEntity&, int index, IComponent* previous, IComponent* next)>;

    explicit Group(const Matcher& matcher) : GroupBase(matcher) {}

    StableList<GroupChanged> OnEntityAdded;
    /// Called after an entity has left the group. The removed component can still be read.
    StableList<GroupChanged> OnEntityRemoved;
    StableList<GroupUpdated> OnEntityUpdated;

    /// Returns the members for a range-based `for` loop. Members that leave the group during the loop are skipped.
    EntityRange<TEntity> GetEntities() const { return EntityRange<TEntity>(*this); }
    /// Replaces the buffer's contents with the current members.
    void GetEntities(std::vector<TEntity*>& buffer) const {
        buffer.clear();
        for (TEntity& entity : GetEntities()) buffer.push_back(&entity);
    }

    void RemoveAllEventHandlers() override {
        OnEntityAdded.Clear();
        OnEntityRemoved.Clear();
        OnEntityUpdated.Clear();
    }

private:
    void Raise(Change change, Entity& entity, int index, IComponent* component) noexcept override {
        if (change == Change::Joined) CallWhile(Membership::Member, OnEntityAdded, entity, index, component);
        else CallWhile(Membership::NotMember, OnEntityRemoved, entity, index, component);
    }
    void UpdateEntity(Entity& entity, int index, IComponent* previous, IComponent* next) noexcept override {
        // These events are only raised if the entity is in the group, and replacing a component doesn't remove it.
        CallWhile(Membership::Member, OnEntityRemoved, entity, index, previous);
        CallWhile(Membership::Member, OnEntityAdded, entity, index, next);
        CallWhile(Membership::Member, OnEntityUpdated, entity, index, previous, next);
    }

    enum class Membership { NotMember, Member };

    /// Calls the handlers of an event about `entity`. Exceptions are logged, so that the other handlers and groups are
    /// still notified.
    ///
    /// Handlers are only called while the entity has the given membership. If a handler adds the entity to the group or
    /// removes it, this raises a new event, and the remaining handlers of the old event are skipped.
    template <class Handler, class... Arguments>
    void CallWhile(Membership membership, StableList<Handler>& handlers, Entity& entity,
                   Arguments... arguments) noexcept {
        handlers.ForEach([&](const Handler& handler) {
            // The object that registered the handler was destroyed.
            if (!handler.Alive()) return void(handlers.Remove(handler));

            const Membership current = ContainsEntity(entity) ? Membership::Member : Membership::NotMember;
            if (current != membership) return;

            ++HandlerCalls(entity);
            try {
                handler.CallUnchecked(*this, static_cast<TEntity&>(entity), arguments...);
            } catch (const std::exception& exception) {
                Debug::LogException(exception, ToString());
            }
            --HandlerCalls(entity);
        });
    }
};

}  // namespace Quillory
