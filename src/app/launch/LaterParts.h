#pragma once

#include "core/managers/MonoSingletion.h"
#include "core/managers/Singleton.h"

namespace Quillory {

/// What the start makes but that has no work yet. The real class takes the name and the line here goes.
class CollectableItemManager final : public MonoSingletion<CollectableItemManager> {};

/// The movements of skills.
class SkillStateModifierLocator final : public Singleton<SkillStateModifierLocator> {
public:
    void Init() {}
};

/// The developers' tools.
class DebugConsole final : public Component {};
class Sample final : public Component {};
class Hud final : public Component {};

}  // namespace Quillory
