#pragma once

#include "ecs/world/GameComponents.h"

namespace Quillory {

/// Marks a bullet of the monster mode with the side that has fired it.
struct BulletTag {
    int32_t bulletId = 0;
    /// Whether another bullet has withstood this one.
    bool isDestroy = false;
    float bulletRadius = 0;
};

class TagMonsterBulletComponent final : public IComponent, public BulletTag {};
class TagRoleBulletComponent final : public IComponent, public BulletTag {};

}  // namespace Quillory
