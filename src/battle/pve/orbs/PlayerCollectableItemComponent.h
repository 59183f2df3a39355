#pragma once

#include <map>
#include <vector>

#include "assets/pools/PoolHandle.h"
#include "battle/pve/orbs/CollectableItemJobs.h"
#include "ecs/world/GameComponents.h"
#include "engine/scene/Component.h"

namespace Quillory {

/// Attached to a dropped item that can fly to the player. Jobs on other threads calculate its flight.
class CollectableItemAuthoring final : public Component {
public:
    int32_t DropActorID = 0, DropItemID = 0;
    /// Experience for picking up the item; 0 if the server decides.
    int32_t Exp = 0;
    bool inMotion = false;
    /// `nextPos`: the item's position after the last fixed step. The visible item moves there within `lerpTime`
    /// seconds.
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

/// All dropped items with a `CollectableItemAuthoring`. Attached to the scene entity.
class PlayerCollectableItemComponent final : public IComponent {
public:
    using Items = std::vector<Ref<CollectableItemAuthoring>>;

    /// Parameters of the path on which these items fly to the player. They apply to all of them, and are kept until the
    /// game exits.
    static ItemMotionParams& GetMotionParams();

    /// Adds an item. It appears with the next call of `CheckPendingCreationQueue`.
    void AddItem(const NewItemCreationRequest& request) { newItemRequests.push_back(request); }
    void CheckPendingCreationQueue();
    /// Claims an item that has reached the player, and returns it to its pool.
    void RemoveActiveItem(CollectableItemAuthoring& item);
    /// Lists the flying items or, if `inMotion` is false, the items on the ground. They are sorted by item ID and age.
    void GetActiveItemTransformList(bool inMotion, Items& items) const;

private:
    struct Active {
        PooledObject object;
        Ref<CollectableItemAuthoring> item;
    };

    /// Shows a dropped item in the scene. Does nothing if it has no model.
    void _createItemFromPool(const NewItemCreationRequest& request);

    std::map<int32_t, std::vector<Active>> activeItemGODict;
    std::vector<NewItemCreationRequest> newItemRequests;
};

}  // namespace Quillory
