#pragma once

#include "ecs/world/GameComponents.h"

namespace Quillory {

/// Data of the tags that mark bullets in monster mode as fired by a monster or by a player.
struct BulletTag {
    int32_t bulletId = 0;
    /// Whether another bullet has intercepted this one.
    bool isDestroy = false;
    float bulletRadius = 0;
};

class TagMonsterBulletComponent final : public IComponent, public BulletTag {};
class TagRoleBulletComponent final : public IComponent, public BulletTag {};

}  // namespace Quillory
