#pragma once

#include "ecs/framework/EntitySet.h"
#include "ecs/framework/Matcher.h"
#include "engine/base/Debug.h"
#include "engine/base/StableList.h"

namespace Quillory {

/// The entities of a context that match a condition, kept current by the context.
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
    /// Tells of a member whose component changed: removed, added and updated.
    virtual void UpdateEntity(Entity& entity, int index, IComponent* previous, IComponent* next) noexcept = 0;

    /// How many handlers run right now in the context, one inside another.
    static int& HandlerCalls(const Entity& entity);

private:
    friend class ContextBase;

    /// Lets the entity in or out, as the matcher says.
    Change HandleEntity(Entity& entity);
    /// Lets the entity in or out, as the matcher says, and tells of it.
    void HandleEntity(Entity& entity, int index, IComponent* component);
    bool Wants(const Entity& entity) const;

    Matcher mMatcher;
};

/// A group with typed members and events. The index is that of the component that made the change; after the fast ways
/// to fill and to destroy an entity it is the entity's id, and there is no component.
template <class TEntity>
class Group : public GroupBase {
public:
    using GroupChanged = OwnedDelegate<void(Group&, TEntity&, int index, IComponent*)>;
    using GroupUpdated = OwnedDelegate<void(Group&, TEntity&, int index, IComponent* previous, IComponent* next)>;

    explicit Group(const Matcher& matcher) : GroupBase(matcher) {}

    StableList<GroupChanged> OnEntityAdded;
    /// Called when an entity has left the group. The component is still whole.
    StableList<GroupChanged> OnEntityRemoved;
    StableList<GroupUpdated> OnEntityUpdated;

    /// The members, to walk over. Those that leave meanwhile are not visited any more.
    EntityWalk<TEntity> GetEntities() const { return EntityWalk<TEntity>(*this); }
    /// Puts the members as they are now into the buffer, in place of what it held.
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
        const bool joined = change == Change::Joined;
        Call(joined ? OnEntityAdded : OnEntityRemoved, joined, entity, index, component);
    }
    void UpdateEntity(Entity& entity, int index, IComponent* previous, IComponent* next) noexcept override {
        Call(OnEntityRemoved, true, entity, index, previous);
        Call(OnEntityAdded, true, entity, index, next);
        Call(OnEntityUpdated, true, entity, index, previous, next);
    }

    /// A failing handler must not leave the other groups behind the entity's state. One that changes the membership
    /// again has made newer events; the rest of this one would come after them.
    template <class Handler, class... Arguments>
    void Call(StableList<Handler>& handlers, bool member, Entity& entity, Arguments... arguments) noexcept {
        handlers.Walk(Additions::Wait, [&](const Handler& handler) {
            if (!handler.Alive()) return void(handlers.Remove(handler));
            if (ContainsEntity(entity) != member) return;
            ++HandlerCalls(entity);
            try {
                handler.CallBare(*this, static_cast<TEntity&>(entity), arguments...);
            } catch (const std::exception& exception) {
                Debug::LogException(exception, ToString());
            }
            --HandlerCalls(entity);
        });
    }
};

}  // namespace Quillory
