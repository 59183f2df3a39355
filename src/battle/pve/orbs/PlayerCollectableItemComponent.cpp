/*
 * Turns queued drop requests into pooled scene objects and keeps them, grouped by item ID, until
 * the player collects them. A request only waits in `newItemRequests` until
 * `CheckPendingCreationQueue` runs. The resulting entry owns the pooled object, so erasing the
 * entry in `RemoveActiveItem` gives the object up, and the experience then goes to the
 * `CollectableItemManager`.
 */
#include "battle/pve/orbs/PlayerCollectableItemComponent.h"

#include "battle/pve/orbs/CollectableItemManager.h"
#include "ecs/world/GameEntity.h"
#include "engine/scene/ComponentClass.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/profile/TableValues.h"

namespace Quillory {

ItemMotionParams& PlayerCollectableItemComponent::GetMotionParams() {
    return Runtime::State<ItemMotionParams>();
}

void PlayerCollectableItemComponent::CheckPendingCreationQueue() {
    // The list is emptied before the loop, so a request is tried once, even if it yields no item,
    // and one added meanwhile waits for the next call.
    for (const NewItemCreationRequest& request : std::exchange(newItemRequests, {})) _createItemFromPool(request);
}

void PlayerCollectableItemComponent::_createItemFromPool(const NewItemCreationRequest& request) {
    const auto* row = Tables().GetActorInfoByItemID(request.dropItemId);
    if (!row || row->renderModel_path.empty()) return;
    PooledObject object(row->renderModel_path);
    auto* item = object ? object->GetComponent<CollectableItemAuthoring>() : nullptr;
    if (!item) return;
    object->GetTransform().SetPosition(request.initPos);
    object->GetTransform().SetLocalScale(Vector3::One() * request.initScale);
    // An object from the pool may still carry the flight state of its previous use.
    item->Reset();
    item->DropActorID = request.dropActorId;
    item->DropItemID = request.dropItemId;
    item->Exp = request.dropExp;
    activeItemGODict[request.dropItemId].push_back({std::move(object), item});
}

void PlayerCollectableItemComponent::RemoveActiveItem(CollectableItemAuthoring& item) {
    // Copied first, because erasing the entry below releases the object that `item` belongs to.
    const int32_t dropper = item.DropActorID, exp = item.Exp;
    item.Reset();
    std::erase_if(activeItemGODict[item.DropItemID],
                  [gone = &item](const Active& active) { return active.item == gone; });
    if (auto* manager = CollectableItemManager::Instance()) manager->CollectExperience(dropper, exp);
}

void PlayerCollectableItemComponent::GetActiveItemTransformList(bool inMotion, Items& items) const {
    items.clear();
    for (const auto& [id, ofItem] : activeItemGODict) {
        for (const Active& active : ofItem) {
            if (active.item && active.item->inMotion == inMotion) items.push_back(active.item);
        }
    }
}

REGISTER_COMPONENT(CollectableItemAuthoring)
REGISTER_ENTITY_COMPONENT(PlayerCollectableItemComponent)

}  // namespace Quillory
