#pragma once

#include "ecs/framework/Group.h"
#include "ecs/framework/Systems.h"

namespace Quillory {

/// Base class of a world's systems. Each system is also the group of entities that it processes.
template <class TEntity>
class CommonSystem : public ISystem, public Group<TEntity> {
protected:
    using Group<TEntity>::Group;
};

}  // namespace Quillory
