#pragma once

#include "ecs/framework/Group.h"
#include "ecs/framework/Systems.h"

namespace Quillory {

/// Base of the systems of a world: the group of the entities that it works on.
template <class TEntity>
class CommonSystem : public ISystem, public Group<TEntity> {
protected:
    using Group<TEntity>::Group;
};

}  // namespace Quillory
