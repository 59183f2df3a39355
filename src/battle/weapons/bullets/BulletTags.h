#pragma once

#include "ecs/world/GameComponents.h"

namespace Quillory {

/// Base class of the two components that mark bullets in the monster mode: one marks the bullets of monsters, the other
/// marks those of players.
struct BulletTag {
    int32_t bulletId = 0;
    /// Whether another bullet has intercepted this one.
    bool isDestroy = false;
    float bulletRadius = 0;
};

class TagMonsterBulletComponent final : public IComponent, public BulletTag {};
class TagRoleBulletComponent final : public IComponent, public BulletTag {};

}  // namespace Quillory
