#include "ecs/framework/Group.h"

#include "ecs/framework/Entity.h"

namespace Quillory {

bool GroupBase::Wants(const Entity& entity) const {
    // A destroyed entity joins nothing, and leaves with the component that the group asked for; at the latest with its
    // last one.
    if (!entity.isEnabled() && (!ContainsEntity(entity) || entity.Present().none())) return false;
    return mMatcher.Matches(entity);
}

GroupBase::Change GroupBase::HandleEntity(Entity& entity) {
    if (Wants(entity)) {
        if (!Add(entity)) return Change::None;
        entity.Retain(this);
        return Change::Joined;
    }
    if (!Remove(entity)) return Change::None;
    entity.Release(this);
    return Change::Left;
}

void GroupBase::HandleEntity(Entity& entity, int index, IComponent* component) {
    if (Wants(entity)) {
        if (!Add(entity)) return;
        entity.Retain(this);
        Raise(Change::Joined, entity, index, component);
    } else if (Remove(entity)) {
        Raise(Change::Left, entity, index, component);
        entity.Release(this);
    }
}

void GroupBase::UpdateEntity(Entity& entity, int index, IComponent* previous, IComponent* next) {
    if (!ContainsEntity(entity)) return;
    Raise(Change::Left, entity, index, previous);
    Raise(Change::Joined, entity, index, next);
    RaiseUpdated(entity, index, previous, next);
}

}  // namespace Quillory
