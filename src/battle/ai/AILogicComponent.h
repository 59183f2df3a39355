#pragma once

#include "battle/ai/AIJobHelperCheckEnemy.h"
#include "ecs/world/AIModule.h"

namespace Quillory {

class TreeOwner;

/// A bot's behaviour tree, and the searches that the nodes of the tree have started. Attached to the bot's `AIEntity`.
class AILogicComponent final : public IComponent {
public:
    /// The bot's actor in the battle. Null until the bot has a behaviour tree.
    EntityRef player;
    Ref<TreeOwner> treeOwner;

    void SetBtreeRoot(TreeOwner* owner);
    /// Creates a search, which a tree node can use until this component is destroyed.
    AIJobHelperCheckEnemy& CreateAIJobHelper();

private:
    std::vector<std::unique_ptr<AIJobHelperCheckEnemy>> m_kAIJobHelperPool;
};

}  // namespace Quillory
