#pragma once

#include "battle/ai/AIJobHelperCheckEnemy.h"
#include "ecs/world/AIModule.h"

namespace Quillory {

class TreeOwner;

/// The tree of a bot, and what its nodes search with; on his entity of the AI world.
class AILogicComponent final : public IComponent {
public:
    /// The actor of the battle and his tree; both none until the tree is built.
    EntityRef player;
    Ref<TreeOwner> treeOwner;

    void SetBtreeRoot(TreeOwner* owner);
    /// Makes a search, which ends with this component.
    AIJobHelperCheckEnemy& CreateAIJobHelper();

private:
    std::vector<std::unique_ptr<AIJobHelperCheckEnemy>> m_kAIJobHelperPool;
};

}  // namespace Quillory
