#include "ecs/framework/Group.h"

#include "ecs/framework/Context.h"

namespace Quillory {

bool GroupBase::ShouldContain(const Entity& entity) const {
    // A destroyed entity can't join a group. If it is already a member, it leaves when it no longer matches or loses
    // its last component.
    if (!entity.isEnabled() && (!ContainsEntity(entity) || entity.GetComponentSet().none())) return false;
    return mMatcher.Matches(entity);
}

int& GroupBase::HandlerCalls(const Entity& entity) {
    return entity.context().mHandlerCalls;
}

GroupBase::Change GroupBase::HandleEntitySilently(Entity& entity) {
    if (ShouldContain(entity)) {
        if (!Add(entity)) return Change::None;
        entity.Retain(this);
        return Change::Joined;
    }
    if (!Remove(entity)) return Change::None;
    entity.Release(this);
    return Change::Left;
}

void GroupBase::HandleEntity(Entity& entity, int index, IComponent* component) {
    const Change change = HandleEntitySilently(entity);
    if (change != Change::None) Raise(change, entity, index, component);
}

}  // namespace Quillory
