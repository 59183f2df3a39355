#pragma once

#include <vector>

#include "battle/PauseFlag.h"
#include "core/managers/MonoSingletion.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

class CollectableItemProxy;

/// Makes dropped items near the local player fly to the player, and claims their experience from the server.
class CollectableItemManager final : public MonoSingletion<CollectableItemManager> {
public:
    /// Call `Init` at the start and `Clear` at the end of each battle. Experience that hasn't been claimed by then is
    /// lost.
    void Init();
    void Clear();

    /// Returns the ID of the item that represents this amount of experience.
    int32_t GetDynamicDropItemId(int32_t exp) const;
    /// Returns the table row that lists what this elite or boss drops. Null if there is none.
    static const PbProtocol::DynamicDropData* GetDynamicDropDataFromRoleId(int32_t roleId);

    void AddItem(CollectableItemProxy& item);
    void RemoveItem(const CollectableItemProxy& item);
    size_t LyingCount() const { return m_kSceneDropItemList.size() + m_kEliteDropItemList.size(); }
    /// Collects items with `SupportMagnet` within this horizontal distance, and other items within their own
    /// `PickUpDistance`. If `distance` is more than 50 metres, collects all items with `SupportMagnet` instead,
    /// wherever they are.
    void BatchCollectItemRequest(float distance);

    /// Makes the next call of `GetPickUpdateDistance` return a distance that covers the whole map. As a result, all
    /// items of the `PlayerCollectableItemComponent` fly to the player.
    void SetFullMapPick() { m_bFullMapPickup = true; }
    float GetPickUpdateDistance();

    /// Claims an item that has reached the player. Experience is sent with the next batch. An item without experience
    /// is reported immediately.
    void CollectExperience(int32_t dropActorId, int32_t exp);

protected:
    void FixedUpdate() override;

private:
    struct ExpItemData {
        int32_t itemId, min, max;
    };
    struct PendingOrbs {
        int32_t exp, count;
    };
    using Items = std::vector<Ref<CollectableItemProxy>>;

    void ReadExpItems();
    void OnUpdateProperty(const Event& event);
    void CollectWholeMap(const Vector3& player);
    void AddPendingItem(int32_t exp);
    void ProcessPendingItem();
    static void SendAddExpMsg(int32_t dropActorId);
    static void SendBatchAddExpMsg(int32_t exp, int32_t count);
    void OnPickUpItem() const;

    Items m_kSceneDropItemList, m_kEliteDropItemList;
    /// Collected items whose experience hasn't been claimed from the server yet. Each entry counts the items that give
    /// the same amount of experience.
    std::vector<PendingOrbs> m_kPendingExpDict;
    std::vector<ExpItemData> expItemIdMap;
    float m_fPlayerPickupDistance = 2, m_fBasePickupDistance = 2;
    int32_t m_nPickUpActionId = 0;
    double m_fLastBatchSendTime = 0;
    bool m_bFullMapPickup = false;
    PauseFlag m_bGamePause;
    Subscriptions mEvents;
};

}  // namespace Quillory
