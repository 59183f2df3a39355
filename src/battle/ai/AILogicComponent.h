#pragma once

#include "battle/ai/AIJobHelperCheckEnemy.h"
#include "ecs/world/AIModule.h"

namespace Quillory {

class TreeOwner;

/// A bot's behaviour tree, and the searches that the tree's nodes use. Attached to the bot's entity in the AI world.
class AILogicComponent final : public IComponent {
public:
    /// The bot's actor in the battle world. Null until the tree is built, like `treeOwner`.
    EntityRef player;
    Ref<TreeOwner> treeOwner;

    void SetBtreeRoot(TreeOwner* owner);
    /// Creates a search that lives as long as this component.
    AIJobHelperCheckEnemy& CreateAIJobHelper();

private:
    std::vector<std::unique_ptr<AIJobHelperCheckEnemy>> m_kAIJobHelperPool;
};

}  // namespace Quillory
