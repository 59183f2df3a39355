#pragma once

#include "ecs/world/GameComponents.h"

namespace Quillory {

/// Attached to actors that weapons and skills can hurt.
class TagCanBeHurtComponent final : public TagComponent {};

class TagRoleTypeComponent final : public TagComponent {};
class TagMonsterTypeComponent final : public TagComponent {};
class TagDoorTypeComponent final : public TagComponent {};
class RenderRotateComponent final : public TagComponent {};

}  // namespace Quillory
