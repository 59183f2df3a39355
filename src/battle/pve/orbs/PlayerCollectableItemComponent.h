#pragma once

#include <map>
#include <vector>

#include "assets/pools/Loan.h"
#include "battle/pve/orbs/CollectableItemJobs.h"
#include "ecs/world/GameComponents.h"
#include "engine/scene/Component.h"

namespace Quillory {

/// On a dropped item that the jobs move.
class CollectableItemAuthoring final : public Component {
public:
    int32_t DropActorID = 0, DropItemID = 0;
    /// The experience that the item gives; 0 for one whose worth the server knows.
    int32_t Exp = 0;
    bool inMotion = false;
    /// Where the last fixed step has put the item, and the seconds in which it is to be seen there.
    Vector3 nextPos;
    float lerpTime = 0;
    float elapsedTime = 0;

    void Reset() {
        inMotion = false;
        elapsedTime = 0;
    }
};

struct NewItemCreationRequest {
    int32_t dropActorId = 0, dropItemId = 0, dropExp = 0;
    Vector3 initPos;
    float initScale = 1;
};

/// The dropped items that the jobs move; on the scene entity.
class PlayerCollectableItemComponent final : public IComponent {
public:
    using Items = std::vector<Ref<CollectableItemAuthoring>>;

    /// How all items fly, for the whole run.
    static ItemMotionParams& GetMotionParams();

    /// Adds an item, which appears with the next call of the second.
    void AddItem(const NewItemCreationRequest& request) { newItemRequests.push_back(request); }
    void CheckPendingCreationQueue();
    /// Gives an item that has arrived back to its pool and claims it.
    void RemoveActiveItem(CollectableItemAuthoring& item);
    /// Lists the items that fly, or those that lie: by their item, then by their age.
    void GetActiveItemTransformList(bool inMotion, Items& items) const;

private:
    struct Active {
        LentObject object;
        Ref<CollectableItemAuthoring> item;
    };

    void _createItemFromPool(const NewItemCreationRequest& request);

    std::map<int32_t, std::vector<Active>> activeItemGODict;
    std::vector<NewItemCreationRequest> newItemRequests;
};

}  // namespace Quillory
